// The risks of a client. Each fiscal year has its own, with what they change in the plan: when they occur,
// and by the measures against them. Those of both units lie with the year of "KOST 1". Figures change only in
// a plan alternative that counts them in, see risikosimulation.h.
#pragma once

#include "planning/risikodaten.h"
#include "project/export.h"

#include <algorithm>

inline namespace zerna {

class TBasisKostKreis;
class TKostProjectImp;
class TKostWJ;

class ZERNA_API TKostRisikoKategorie : public TDatensatz<Risikokategorie> {
    using TDatensatz::TDatensatz;
};

class ZERNA_API TKostRisikoKategorien : public TRisikoliste<TKostRisikoKategorie, Risikokategorie> {
public:
    explicit TKostRisikoKategorien(TKostProjectImp& project);

    // With the first free number from the given one on.
    Status CreateKategorie(TKostRisikoKategorie*& out, std::int32_t& nummer) const {
        return CreateNaechstes(out, nummer);
    }
};

// What a risk changes in the plan of one row and cost centre, some months after each other.
class ZERNA_API TKostRisikoAuswirkung : public TDatensatz<Risikoauswirkung> {
public:
    using TDatensatz::TDatensatz;

    // A percentage of the plan, else an amount each time.
    bool IsProzentual() const { return m_record->m_nBetragsArt == 1; }
    void SetProzentual(bool prozentual) { m_record->m_nBetragsArt = prozentual; }
    // Months from one time to the next; 0 for an unknown rhythm, which has all of them in the first month.
    std::int32_t GetMonatsOffset() const { return MonatsOffsetOf(*m_record); }
    // At least once.
    std::int32_t GetAnzahl() const { return AnzahlOf(*m_record); }
    // How often a stored one happens in a month.
    static std::int32_t MaleIn(const Risikoauswirkung& record, const PtDate& monat);
    // It happens in a month of the fiscal year.
    static bool IsIn(const Risikoauswirkung& record, const TKostWJ& wj);
    // What all times come to, also in later fiscal years, on the plan or on an alternative. A risk simulation
    // counts as the alternative that it builds on, a model has none. Amounts on a row that is planned in a
    // foreign currency are in that.
    double BerechneGesamtBetrag(TBasisKostKreis* kreis, std::int32_t alternative) const;

private:
    static std::int32_t MonatsOffsetOf(const Risikoauswirkung& record);
    static std::int32_t AnzahlOf(const Risikoauswirkung& record) { return std::max(record.m_nAnzahl, 1); }
};

class TKostRisiko;

class ZERNA_API TKostRisikoAuswirkungContainer
    : public TRisikoliste<TKostRisikoAuswirkung, Risikoauswirkung> {
public:
    // Of the occurrence, or of the measures.
    enum Typ : std::uint32_t { Eintritt = 0, Massnahmen = 1 };

    TKostRisikoAuswirkungContainer(const TKostRisiko& risiko, Typ typ);

    // With the first free number from the given one on, which is not 0.
    Status CreateAuswirkung(TKostRisikoAuswirkung*& out, std::int32_t& nummer) const {
        return nummer ? CreateNaechstes(out, nummer) : Status(Status::Failed);
    }
    // A copy, with a number of its own.
    Status AddKopie(const Risikoauswirkung& vorlage) const;
    // Gives all of them to a year of the other unit, when the units change places.
    Status SwitchWJ(const TKostWJ& wj);
};

class ZERNA_API TKostRisiko : public TDatensatz<Risiko> {
public:
    using TDatensatz::TDatensatz;

    // In memory. What it changes in the plan stays with the former number.
    void SetNummer(std::uint32_t nummer) { m_record->m_ulNummer = nummer; }

    // A new list each time.
    Status GetAuswirkungenRisikoEintritt(TKostRisikoAuswirkungContainer*& out) const;
    Status GetAuswirkungenRisikoMassnahmen(TKostRisikoAuswirkungContainer*& out) const;

    // With its impacts, and out of all simulations.
    Status DeleteDBObj(TransKontext* = nullptr) override;

    // That of a fiscal year, which is made where it is missing. Simulations that count the number in another
    // year count it there, too.
    static Status GetOrCreate(TKostRisiko*& out, const TKostWJ& wj, std::int32_t nummer);
};

class ZERNA_API TKostRisikoContainer : public TRisikoliste<TKostRisiko, Risiko> {
public:
    explicit TKostRisikoContainer(const TKostWJ& wj);

    // With the first free number from the given one on.
    Status CreateRisiko(TKostRisiko*& out, std::int32_t& nummer) const {
        return CreateNaechstes(out, nummer);
    }
};

// Each fiscal year has risks of its own: what reaches the last of these years is entered there, too.
Status SetzeRisikenFort(const std::vector<Ref<TKostWJ>>& jahre);

// What damage each level of a risk stands for in a fiscal year.
class ZERNA_API TKostRisikoSchadensSkala : public TDatensatz<Risikoschadensskala> {
public:
    static constexpr std::int32_t LetzteStufe = 10;

    using TDatensatz::TDatensatz;

    // -1 for a level that there is not.
    double GetSchaden(std::int32_t stufe) const { return IsStufe(stufe) ? m_record->m_dSchaden[stufe] : -1; }
    void SetSchaden(std::int32_t stufe, double schaden) {
        if (IsStufe(stufe)) m_record->m_dSchaden[stufe] = schaden;
    }

private:
    static bool IsStufe(std::int32_t stufe) { return stufe >= 0 && stufe <= LetzteStufe; }
};

} // namespace zerna

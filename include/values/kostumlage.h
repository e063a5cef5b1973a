// An allocation row. Its values are not posted but computed: it takes those of a source row at a source cost
// centre and spreads them over others. A manual one stands aside from that: people post on it.
#pragma once

#include "rows/kostzeile.h"
#include "values/verteilregel.h"

inline namespace zerna {

// People post on it: a cost type, or a manual allocation row.
ZERNA_API bool IsBebuchbar(const TKostZeile& zeile);

class ZERNA_API TKostUmlage : public TKostZeile {
public:
    enum Verfahren : std::int32_t {
        NachBezugswerten = 0,
        NachProzent = 1,
        Simultan = 2,
        Manuell = 3,
        Verrechnungspreis = 4
    };

    // The unit outlives its rows.
    TKostUmlage(Kostumlage* record, TBasisKostKreis& kreis)
        : TKostZeile(record)
        , m_kreis(kreis) {}

    // Failed, with a message, for a shared row that names cost centres which only this unit has: no month
    // could be allocated by those who share it.
    Status SaveDBObj(TransKontext* = nullptr) override;
    // A manual row sets its source cost centre free.
    Status DeleteDBObj(TransKontext* = nullptr) override;

    std::int32_t GetUmlVerfahren() const { return m_record ? VerfahrenOf(*m_record) : NachBezugswerten; }
    static std::int32_t VerfahrenOf(const KostZeile& umlage);
    void SetUmlVerfahren(std::int32_t verfahren);
    // Rows run by level and number, the simultaneous ones behind all others.
    std::int32_t GetStufe() const;
    void SetStufe(std::uint32_t stufe);

    // What is allocated, 0 for none and for what does not exist.
    std::uint32_t GetQuelleKstNr() const;
    // Also one that only others have who share the row.
    std::uint32_t GetGenannteQuelle() const { return Read(&Kostumlage::m_ulQuelleKSt); }
    // A cost centre is the source of one manual row at most, and is told so at once. Failed with a message
    // for one that serves another row.
    Status SetQuelleKstNr(std::uint32_t nummer);
    std::uint32_t GetQuelleZeileNr() const;
    void SetQuelleZeileNr(std::uint32_t nummer) { Change(&Kostumlage::m_ulQuelleZeile, nummer); }

    // The internal price of a quantity unit.
    double GetIBL() const { return Read(&Kostumlage::m_dIBL); }
    void SetIBL(double preis) { Change(&Kostumlage::m_dIBL, preis); }

    // As its source row does.
    bool GetVorzUmkehr() const override;

    // --- how it spreads what it takes, stored with the row. With the empty date these are the settings that
    // it begins with, others take their place from a month on

    static constexpr std::int32_t SummeDerMonate = 3; // period: the whole year, whichever month runs

    Verteilregel GetUmlageProps(const PtDate& datum) const;
    void SetUmlageProps(const PtDate& datum, const Verteilregel& regel);
    // It is to give percentages, but nobody said which: each receiver would get the one percent that is
    // preset. A single one may be meant to.
    bool IsOhneProzente(const PtDate& datum) const;
    bool IsInaktiv(const PtDate& datum) const { return GetUmlageProps(datum).inaktiv; }
    // As they are stored, by number.
    std::vector<Empfaenger> GetKstBezuege(const PtDate& datum) const { return Regeln().GetEmpfaenger(datum); }
    void SetKstBezuege(const std::vector<Empfaenger>& empfaenger, const PtDate& datum);
    // Cost centre by cost centre: those of intervals, without the source, and those of an area.
    std::vector<Empfaenger> GetKStBezuegeVerteilung(const PtDate& datum) const;
    // From some month on nobody would receive without this cost centre, or its percentage would stay where it
    // is. What is too much by then, as with a new one in an interval, would not.
    bool BrauchtEmpfaenger(std::uint32_t kst) const;
    bool NenntEmpfaenger(std::uint32_t kst) const { return Regeln().NenntEmpfaenger(kst); }
    void EntferneEmpfaenger(std::uint32_t kst) { m_changed |= Regeln().EntferneEmpfaenger(kst); }
    // Ascending.
    std::vector<PtDate> GetUmlValidityDates() const { return Regeln().GetBeginne(); }
    // Takes the place of settings that began in the same month. Empty ones, or those that hold at `von`.
    void CreateNewValidityPerDate(const PtDate& ab, const PtDate* von = nullptr);
    // Failed where none begin then.
    Status DeleteValidityPerDate(const PtDate& ab);

    // As all of it is stored, also what means nothing for the row's procedure.
    Regelwerk<Kostumlage, KostUmlValidity> Regeln() const {
        auto& record = static_cast<Kostumlage&>(*m_record);
        return {record, record.m_setUmlValidity};
    }

private:
    // Source, areas and receivers that the row rests on.
    std::vector<Empfaenger> GetGenannte() const;
    Status GibFrei(std::uint32_t kst) const;

    TBasisKostKreis& m_kreis;
};

} // namespace zerna

// Column schemes: which columns a report has, and how each is computed and headed. Users keep theirs under
// numbers below 1000; those from 1000 on are built in.
#pragma once

#include "ledgerstore/auswschema.h"
#include "reportdefs/schemen.h"
#include "reportdefs/spaltenworte.h"

inline namespace zerna {

class ZERNA_API TKostSpaltenSchema : public TSchema<AuswSchemaSpalten> {
public:
    // One value that a column is computed from.
    struct Operand {
        static constexpr std::int32_t EigeneAlternative = -1; // the one that the report runs on

        std::int32_t wertart = Wertart::Ist; // perhaps with Wertart::Marken
        std::int32_t alternative = EigeneAlternative;
        std::uint16_t betrag = BetragGesamt;
        std::uint16_t zeitraum = ZeitMonat;
        std::uint16_t monat = MonatAuswertung;
        std::int16_t offset = 0; // months, or quarters, behind that

        std::int32_t Grundart() const { return wertart & ~Wertart::Marken; }
    };
    struct sSpalte {
        std::uint16_t art = ArtWert;
        Operand op[2];
        std::uint16_t vorkomma = 8;
        std::uint16_t nachkomma = 0;
        std::uint16_t potenz = 0; // divided by 10 to this power
        std::uint16_t grafik = 0;
        PtString titel[2];
        PtTexte fremdtitel1; // by language
        PtTexte fremdtitel2;
        PtString stdTitel[2];      // lines 3 and 4; when set, the heading is exactly these four
        bool nurTitel = false;     // the heading is the first title, and nothing else
        bool titelAlsName = false; // the first title says what the column shows, in place of the usual words
        PtString text[2];          // kept, unused
        std::uint32_t basisBereich = 0; // 100 % for ArtGesamtProzent
        std::uint32_t bezugsZeile = 0;  // of ArtZweiteZeile and ArtDurchschnitt

        // In a language, -1 the main one.
        PtString Titel(std::int32_t zeile, std::int32_t sprache) const;
    };

    // A built-in one; the number of months counts for those that have a column for each.
    explicit TKostSpaltenSchema(std::uint32_t nummer, std::int32_t monate = 12);
    explicit TKostSpaltenSchema(AuswSchemaSpalten& record)
        : TSchema(&record) {}

    // With its columns as they are now, for a report, which may change them.
    Ref<TKostSpaltenSchema> Kopie() const;

    PtString GetBezeichnung() const { return Read(&AuswSchemaSpalten::m_strBezeichnung); }
    void SetBezeichnung(const PtString& name) { Change(&AuswSchemaSpalten::m_strBezeichnung, name); }
    // Paper: 0 A4 landscape, 1 A4 portrait, 2 and 3 the same in A3.
    std::int32_t GetFormat() const { return Read(&AuswSchemaSpalten::m_nFormat); }
    void SetFormat(std::int32_t format) { Change(&AuswSchemaSpalten::m_nFormat, format); }
    std::uint32_t GetBasisBereich() const { return Read(&AuswSchemaSpalten::m_ulBasisBereich); }
    void SetBasisBereich(std::uint32_t kst) { Change(&AuswSchemaSpalten::m_ulBasisBereich, kst); }
    std::uint32_t GetVergleichsZeile() const { return Read(&AuswSchemaSpalten::m_ulVergleichsZeile); }
    void SetVergleichsZeile(std::uint32_t zeile) { Change(&AuswSchemaSpalten::m_ulVergleichsZeile, zeile); }
    std::uint32_t GetDurchschnittZeile() const { return Read(&AuswSchemaSpalten::m_ulDurchschnittZeile); }
    void SetDurchschnittZeile(std::uint32_t zeile) {
        Change(&AuswSchemaSpalten::m_ulDurchschnittZeile, zeile);
    }
    // Cost centres that show nothing are left out. In lists the first column that is not blank tells.
    bool IsWaechter() const { return Has(Waechter); }
    void SetWaechter(bool an) { SetFlag(Waechter, an); }
    // The numbers of lines are shown.
    bool IsNrSpalte() const { return !Has(OhneNummern); }
    void SetNrSpalte(bool an) { SetFlag(OhneNummern, !an); }

    // With what the scheme says for all of them.
    const std::vector<sSpalte>& Spalten() const;

    // --- changes, in memory until SaveDBObj. Positions from 0; Failed for one that there is not

    sSpalte& AddSpalte();
    Status RemoveSpalte(std::int32_t position);
    // `delta` places up (below 0) or down, at most to the end.
    Status MoveSpalte(std::int32_t position, std::int32_t delta);
    template<class F> Status ChangeSpalte(std::int32_t position, F change) {
        if (position < 0 || position >= std::ssize(Spalten())) return Status::Failed;
        change(Eigene()[static_cast<std::size_t>(position)]);
        return Status::Done;
    }
    // By the texts of the choice lists; an unknown text stands for the first code.
    Status SetWert(std::int32_t col, const PtString& text);
    Status SetIstPlan(std::int32_t col, const PtString& text, std::int32_t operand);
    Status SetBetragMenge(std::int32_t col, const PtString& text, std::int32_t operand);
    Status SetPeriode(std::int32_t col, const PtString& text, std::int32_t operand);
    Status SetMonat(std::int32_t col, const PtString& text, std::int32_t operand);
    Status SetPotenz(std::int32_t col, const PtString& text);
    Status SetGrafik(std::int32_t col, const PtString& text);
    // Every forecast column shows this forecast. No change that would be stored.
    void SetIstPlan(std::int32_t prognose);

    // The next column behind `start` that shows the actual values of a running or whole year: 1, or 0 for
    // none. What belongs to a month (any other `zeitraum`) stays where it is: 2.
    std::int32_t GetColIdxPerProp(std::uint16_t zeitraum, std::int32_t start, std::int32_t& position) const;

    // The columns are wider than the paper.
    bool CheckWidth() const;

    Status SaveDBObj(TransKontext* = nullptr);
    // Adds the columns of another stored scheme, and takes over its settings: built-in ones have headings
    // that none keeps. The area that is 100 % is one of its unit: another unit takes it with `ganz` only.
    Status CopyData(const TKostSpaltenSchema& quelle, bool ganz);

private:
    static constexpr std::uint32_t Waechter = 0x1, OhneNummern = 0x2, MitGrafik = 0x4;

    std::vector<sSpalte>& Eigene();
    void ReadRecord() const;

    mutable std::vector<sSpalte> m_spalten;
};

// The columns of a built-in scheme.
std::vector<TKostSpaltenSchema::sSpalte> EingebauteSpalten(std::uint32_t nummer, std::int32_t monate);

class ZERNA_API TKostSpaltenSchemen : public TSchemen<TKostSpaltenSchema, AuswSchemaSpalten> {
public:
    explicit TKostSpaltenSchemen(TBasisKostKreis& kreis)
        : TSchemen(kreis, StammSpaltenSchemata, 8) {}

    // NotFound for a stored one that there is not.
    Status Get(std::uint32_t nummer, TKostSpaltenSchema*& out, std::int32_t monate = 12) const;
    Status CreateSpaltenSchema(std::uint32_t nummer, TKostSpaltenSchema*& out) { return Create(nummer, out); }
    // Three that every unit begins with: plan and actual values, and the months of each. One whose number is
    // taken stays away.
    Status CreateStandardSchemen();

    // The plan alternatives that columns may name, with the report's own first. None where there is no
    // choice.
    struct AlternativPlan {
        std::int32_t id = TKostSpaltenSchema::Operand::EigeneAlternative;
        PtString kurzBez = " ";
    };
    std::vector<AlternativPlan> GetAlternativPlaene() const;

private:
    Ref<TKostSpaltenSchema> Make(AuswSchemaSpalten& record) const override {
        return MakeRef<TKostSpaltenSchema>(record);
    }
};

} // namespace zerna

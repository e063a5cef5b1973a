// The accounts that feed the cost types of a unit, as ranges. A fiscal year may have ranges of its own in
// their place. Under the unit's fine control ranges may overlap: each takes only some kinds of postings, or
// those of some sub-accounts.
#pragma once

#include "rows/kostintervalle.h"

inline namespace zerna {

class TAbstractBWA;
class TKontenbereiche;

// Which postings on its accounts a range takes.
struct Feinsteuerung {
    enum Art : std::int32_t { Soll = 1, Haben = 2, Anfangsbestand = 4, AlleArten = 7 };

    std::int32_t arten = AlleArten;
    bool mitUnterkonten = false; // only those of `unterkonten`
    PtString unterkonten;        // "100; 200-210; "

    bool operator==(const Feinsteuerung&) const = default;
};

class ZERNA_API TKontenbereich : public TIntervall<KostKontenbereich> {
public:
    explicit TKontenbereich(KostKontenbereich& record);

    // Where the accounts are kept: 0 FIBU, 1 LOHN, 2 EXTERN, 3 KANZLEI.
    std::int32_t GetIKz() const { return m_record->m_nIntegrationsKz; }
    double GetVon() const { return m_record->m_dKontoVon; }
    double GetBis() const { return m_record->m_dKontoBis; }
    // The cost type.
    std::uint32_t GetKlaNr() const { return m_record->m_ulNummer; }

    // "FIBU 4000 - 4999"
    PtString GetText() const;

    // Stored at once, with all that was changed in memory, unless ranges are in the way.
    Status SetVon(double konto, TKontenbereiche* bereiche);
    Status SetBis(double konto, TKontenbereiche* bereiche);
    Status ValidateBereich(TKontenbereiche* bereiche);

    // --- fine control: changed in memory, until one of the above or SaveDBObj stores it

    bool GetSoll() const { return m_fein.arten & Feinsteuerung::Soll; }
    bool GetHaben() const { return m_fein.arten & Feinsteuerung::Haben; }
    bool GetAnfangsBestand() const { return m_fein.arten & Feinsteuerung::Anfangsbestand; }
    bool GetMitUnterKonten() const { return m_fein.mitUnterkonten; }
    PtString GetUnterKonten() const { return m_fein.unterkonten; }
    void SetSoll(bool an) { SetArt(Feinsteuerung::Soll, an); }
    void SetHaben(bool an) { SetArt(Feinsteuerung::Haben, an); }
    void SetAnfangsBestand(bool an) { SetArt(Feinsteuerung::Anfangsbestand, an); }
    void SetMitUnterKonten(bool an) { m_fein.mitUnterkonten = an; }
    // Numbers and intervals, separated by ",", ";", blanks or line ends.
    void SetUnterKonten(const PtString& liste) { m_fein.unterkonten = liste; }

    const Feinsteuerung& Fein() const { return m_fein; }
    // Takes every posting on its accounts.
    bool IsUneingeschraenkt() const {
        return m_fein.arten == Feinsteuerung::AlleArten && !m_fein.mitUnterkonten;
    }
    // Takes postings that name no sub-account.
    bool TakesHauptkonto() const { return m_fein.arten && !m_fein.mitUnterkonten; }
    bool ContainsUnterKonto(double unterkonto) const;
    // 1 where both lists have a sub-account in common, -1 where only one of them names any.
    std::int32_t CompareUnterKonten(const PtString& liste) const;
    // Joins what follows each other without gap.
    void CompressUnterKonten();

    Status SaveDBObj(TransKontext* = nullptr) override;

    // For TIntervalle.
    static constexpr auto Reihe = &KostKontenbereich::m_nIntegrationsKz;
    static constexpr auto Von = &KostKontenbereich::m_dKontoVon;
    static constexpr auto Bis = &KostKontenbereich::m_dKontoBis;
    static constexpr auto HatEigene = &TKostWJ::HasKontoZuordnung;
    static constexpr const char* Name = "Kontenbereich FIBU";
    static constexpr const char* Mehrzahl = "Kontenbereiche";
    static constexpr double ZuLang = 1e15;
    static void MeldeUeberschneidung(const KostKontenbereich& neu, const KostKontenbereich& andere);
    // Both take the same postings.
    bool Widerspricht(const TKontenbereich& andere) const;

private:
    friend class TKontenbereiche;

    void SetArt(std::int32_t art, bool an) { m_fein.arten = an ? m_fein.arten | art : m_fein.arten & ~art; }
    // The fine control as it is stored; empty for none.
    PtString Extra();

    Feinsteuerung m_fein;
    bool m_unlesbar = false; // what is stored of it, which then stays as it is
};

class ZERNA_API TKontenbereiche : public TIntervalle<TKontenbereich> {
public:
    static constexpr double LetztesKonto = 999'999'999'999'999;

    // Without fiscal year those of the unit, which outlives it.
    explicit TKontenbereiche(TBasisKostKreis& kreis, TKostWJ* wj = nullptr)
        : TIntervalle(kreis, wj) {}

    // The fiscal year by position, -1 none. One without ranges of its own counts as none.
    void SetWjIndex(std::int32_t position);
    std::int32_t GetWjIndex() const { return m_wj ? m_wj->GetNummer() - 1 : -1; }
    bool IsFeinSteuerung() const { return m_kreis.IsKontozuordnungFeinsteuerung(); }

    // The cost type that a posting belongs to; asked for each one. Failed, with 0, where there is none; 1
    // where the accounts up to `bisKonto` belong to several. `arten` are those of Feinsteuerung, -1 all.
    Status GetZeilenNummer(std::uint32_t& zeile, double konto, double unterkonto, std::int32_t quelle,
                           std::int32_t arten, double bisKonto);
    // The cost type with an unrestricted range for an account, 0 none.
    std::uint32_t IsFreeFirst(std::int32_t quelle, double konto);
    // Those of a cost type; for 0 the accounts of the financial accounting that none has yet.
    Status GetListByNumber(std::uint32_t zeile, std::vector<Ref<TKontenbereich>>& out);
    // The first and the last of the accounts of the financial accounting, for each range of a cost type.
    std::vector<std::pair<double, double>> GetFibukonten(std::uint32_t zeile);

    // Must not touch another range. Under fine control it may, unless `streng`: the one that begins later, or
    // ends earlier, then takes the postings.
    Status CreateKontenbereich(std::uint32_t zeile, std::int32_t quelle, double von, double bis,
                               TKontenbereich*& out, bool streng = false, const Feinsteuerung& fein = {});
    // Checks a changed range, and stores it.
    Status Validate(TKontenbereich* bereich);

    // --- many at once

    // Gives accounts whose ranges take only postings with sub-accounts, or none, a range for the others.
    // Answers the cost type of the last one made, 0 for none, -2 without fine control.
    std::int32_t AutoComplete();
    // The same with a line for each.
    PtString AutoCompleteRetList();
    // Whether there are restricted ranges. Tells of each unless `leise`.
    bool CheckForFeinsteuerung(bool leise);
    // For accounts that get more digits: 4000 to 4999 become 40000 to 49999.
    Status ConvertBereiche(std::int32_t faktor, bool melden);
    // Joins ranges that follow each other.
    Status Verdichte();
    // Adds the ranges of another set for the cost types that the unit has.
    Status CreateCopy(TKontenbereiche* quelle);
    // Takes the ranges of another set in place of its own, or keeps those.
    Status ReplaceWith(TKontenbereiche& quelle);
    // The same for the cost types that a model or an evaluation scheme has. Accounts that feed others here go
    // on to do so, which the log tells.
    Status GleicheAb(TKontenbereiche& modell);
    // Whether that leaves accounts of a model's range to others.
    bool HatAndere(const TKontenbereich& vorlage, const TKontenbereiche& modell) const;
    Status CreateCopy(TAbstractBWA& schema);
    Status DeleteBereichePerNummer(std::uint32_t zeile, TransKontext* = nullptr);
    // Takes one account out of its range, and names the cost type that it belonged to.
    Status DeleteBereichPerKonto(std::int32_t quelle, double konto, std::uint32_t& zeile);
    // Gives one account to another cost type. Failed where it belongs to that one.
    Status MoveKonto(std::int32_t quelle, double konto, std::uint32_t zeile);

private:
    friend class TKontenbereich;

    Status SetGrenzen(TKontenbereich& bereich, double von, double bis);
    Status TakeOut(KostKontenbereich& record, double konto);
    template<class F> std::vector<Strecke> Luecken(const Strecke& strecke, F covers) const;
    Status Complete(std::vector<Ref<TKontenbereich>>& neue);
    // Failed, with a message, where only one of both has the fine control.
    Status LiesQuelle(TKontenbereiche& quelle) const;
    std::vector<Eintrag> BereicheOf(TAbstractBWA& schema) const;
    // A new range like that of another set, for these of its accounts.
    Status Kopiere(const Eintrag& bereich, const Strecke& konten);
    bool HatGleichen(const Eintrag& bereich) const;
    // Accounts of a range that feed no cost type yet. The log tells of the others.
    std::vector<Strecke> FreieOf(const Eintrag& bereich) const;
    // "03.2023-12.2023", empty for the ranges of the unit.
    PtString Zeitraum() const;
    bool IsKostenart(std::uint32_t zeile) const;
    void MarkChanged(std::uint32_t zeile) const;
};

} // namespace zerna

// The ad-hoc report: the rows of one cost centre, with columns that users put together from a few choices in
// place of a definition. The overview shows values of successive periods. The comparison shows two values
// side by side, of two kinds, years or cost centres, and how far they differ.
#pragma once

#include "reportdefs/flexreport.h"

inline namespace zerna {

// The choices, which the unit remembers together with the cost centre and the row scheme.
struct ZERNA_API TKostAdHocInfo {
    struct Optionen {
        std::int32_t planIdx = 0; // a plan alternative; 0 is the plan itself
        std::int32_t wertart = Wertart::Ist;
        std::uint16_t zeitraum = ZeitMonat;
        bool vorjahr = false; // only in comparisons

        bool operator==(const Optionen&) const = default;
    };

    Optionen kst, vgl{0, Wertart::Plan, ZeitLaufendesJahr};
    std::uint32_t vglKst = 0; // 0 compares the cost centre with itself
    bool vergleich = false;
    std::int32_t perioden = 1; // of the overview
    PtString titel;

    // As the unit keeps them, and as a document asks for them.
    static TKostAdHocInfo Read(const QZXMLItem& einstellungen);
    void Schreibe(QZXMLItem& einstellungen) const;
};

class ZERNA_API TKostAdHocReportDescr : public TKostFlexReportDescr {
public:
    using Optionen = TKostAdHocInfo::Optionen;

    // Begins with what the unit remembers.
    TKostAdHocReportDescr(TKostKreis& kreis, const PtDate& datum, std::int32_t simulation);

    // --- what it shows, for the next Init

    void SetVergleichModus(bool an) { m_info.vergleich = an; }
    void SetPerioden(std::int32_t anzahl) { m_info.perioden = anzahl; }
    // Values of the cost centre, and those that they are compared with.
    void SetKStOptionen(const Optionen& optionen) { m_info.kst = optionen; }
    const Optionen& GetKStOptionen() const { return m_info.kst; }
    void SetVglOptionen(const Optionen& optionen) { m_info.vgl = optionen; }
    const Optionen& GetVglOptionen() const { return m_info.vgl; }
    // The cost centre to compare with; null for none.
    void SetVglKSt(const TKostStelle* stelle) { m_info.vglKst = stelle ? stelle->GetNummer() : 0; }
    Status GetVglKSt(TKostStelle*& out) const;
    // Null for all rows.
    void SetZeilenLayout(TKostLayoutSchema* schema);
    // Failed for all rows.
    Status GetZeilenLayout(TKostLayoutSchema*& out) const override;
    // Without one the title says which of the two it is.
    void SetUeberschrift(const PtString& titel) { m_info.titel = titel; }
    // For the unit, also while a task of the host configures the report: it has no part in these choices.
    Status SaveChanges() { return SpeichereEinstellungen(); }

    // Rows and cost centre as for other reports. The choices are those of the unit, unless the document has
    // some, which then count alone.
    Status FillReportByXML(const QZXMLItem* wunsch) override;

    // --- how it is shown

    std::int32_t PrintAllCols() override { return 1; }
    std::int32_t ShowInfoCol() override { return 1; }
    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                               bool gesperrt) override;
    PtString GetStdReportName(std::int32_t sprache) override;
    Status GetUeberschrift(PtString& text) override;
    PtString GetUeberschriftGraphik() override;
    // The overview in a few letters, "Plan lfdJ. A2"; empty for comparisons.
    PtString GetSpecification() const;
    // Comparisons name their alternatives above the columns.
    std::int32_t InSimulation(PtString& name) override;

private:
    using Operand = TKostSpaltenSchema::Operand;

    Status BereiteVor() override;
    const TKostLayoutSchema* Zeilenquelle() const override { return m_zeilenwahl.Get(); }
    const TKostLayoutSchema* Stellenquelle() const override { return nullptr; }
    const TKostSpaltenSchema* Spaltenquelle() const override { return m_spaltenwahl.Get(); }
    Status BaueSpalten() override;
    std::int32_t BeginneZeilen() override { return static_cast<std::int32_t>(Reihen().size()); }
    void BaueWeiter(std::int32_t schritt) override;
    Zelladresse AdresseOf(const Zeile& zeile, std::size_t wertspalte) const override;
    void RechneZellen(Zeile& zeile) override;
    void ReadEinstellungen(const QZXMLTree& einstellungen) override;
    void SchreibeEinstellungen(QZXMLItem& einstellungen) const override;
    bool StrukturBrauchtWerte() const override { return true; }
    bool HatBelege() const override { return false; }
    bool KuerztUeberschriften() const override { return true; }

    std::int32_t Alternative(const Optionen& optionen) const;
    bool HatZweiStellen() const;
    bool HatZweiZeitraeume() const;
    void BuildCols();
    void AddPerioden();
    void AddVergleich(const Optionen& kstZeit, const Optionen& vglZeit);
    void AddSpalte(std::uint16_t art, const Operand& op, const Operand& zweiter = {});
    Operand MakeOperand(const Optionen& was, std::uint16_t zeitraum, std::int32_t offset) const;
    // Two lines above a column.
    using Kopf = std::pair<PtString, PtString>;
    Kopf Zeitkopf(const Wertspalte& spalte) const;
    Kopf Vergleichskopf(const Wertspalte& spalte) const;
    PtDate Spaltendatum(const Wertspalte& spalte) const;
    PtString Quartal(const Wertspalte& spalte) const;
    void SetStelle(Wertspalte& spalte, std::uint32_t kst) const;
    PtString Stellenname() const;
    void SetZweitenTitel();

    TKostAdHocInfo m_info;
    Ref<TKostLayoutSchema> m_zeilenwahl;
    Ref<TKostSpaltenSchema> m_spaltenwahl; // made of the choices
};

} // namespace zerna

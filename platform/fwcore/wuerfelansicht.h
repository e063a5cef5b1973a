// A view of the data cube: rows against columns. A cell is what a data interface answers for its row and
// column, or what a formula makes of other cells. Views are stored by users, or laid out by the interface
// that they are about.
//
//     auto ansicht = MakeRef<TWuerfelAnsicht>(wuerfel, bereich);
//     ansicht->LoadAnsicht("Kost 1", "Istwerte");
//     ansicht->GetWert(0, 1, wert);
#pragma once

#include "fwcore/ansichtsformel.h"
#include "fwcore/datainterface.h"
#include "fwcore/xmltree.h"

#include <array>

inline namespace zerna {

class TWuerfel;

class PLATFORM_API TWuerfelAnsicht : public TObject {
public:
    struct ColumnDef {
        enum Art : std::int32_t { Wert = 0, Leer = 6, Text = 7 };

        WerteDefinition definition;
        std::int32_t art = Wert;
        std::int32_t vorkomma = 11;
        std::int32_t nachkomma = 2;
        std::int32_t potenz = 0; // divided by 10 to this power
        std::array<PtString, 4> titel = {};
        PtString formel = {};
    };
    struct RowDef {
        TIdentifikation zelle;           // without row: a heading, an empty line or the end of a page
        WerteDefinition definition = {}; // what it says counts before the column
        PtString bezeichnung = {};       // in place of that of its cell
        PtString format = {};
        PtString formel = {}; // ... or the cells that columns compare with, see Ansichtsformel
    };

    // A chart of the view: some of its columns and rows.
    struct Grafikvariante {
        PtString name;
        PtString art = {}; // as "3D Balkendiagramm"
        std::vector<std::int32_t> spalten = {}, zeilen = {};
    };

    // The cube outlives its views.
    TWuerfelAnsicht(TWuerfel& wuerfel, std::uint32_t bereich)
        : m_wuerfel(wuerfel)
        , m_bereich(bereich) {}

    // The one that a user stored for the source, else the predefined one. Failed for a view that there is
    // not.
    Status LoadAnsicht(const PtString& quelle, const PtString& name);

    // What a predefined view is to show, below the root; empty at first.
    QZXMLTree& Einstellungen() { return m_einstellungen; }
    void SetReportName(const PtString& name) { m_name = name; }
    const PtString& GetReportName() const { return m_name; }
    void SetReportDesc(const PtString& text) { m_beschreibung = text; }
    // What rows and columns without cost centre show.
    void SetDefaultKSt(KontoNummer kst, std::int32_t kreis) {
        m_kst = kst;
        m_kreis = kreis;
        m_einfache.clear();
    }
    void GetDefaultKSt(KontoNummer& kst, std::int32_t& kreis) const {
        kst = m_kst;
        kreis = m_kreis;
    }

    void SetColCount(std::int32_t anzahl) {
        m_spalten.resize(static_cast<std::size_t>(anzahl));
        m_einfache.clear();
    }
    void SetRowCount(std::int32_t anzahl) { m_zeilen.resize(static_cast<std::size_t>(anzahl)); }
    std::int32_t GetColCount() const { return static_cast<std::int32_t>(m_spalten.size()); }
    std::int32_t GetRowCount() const { return static_cast<std::int32_t>(m_zeilen.size()); }
    // Makes room for it. From 0.
    void SetColumnFormat(std::int32_t spalte, const ColumnDef& definition);
    void SetRowFormat(std::int32_t zeile, RowDef definition);
    const ColumnDef& GetColumnFormat(std::int32_t spalte) const {
        return m_spalten[static_cast<std::size_t>(spalte)].definition;
    }
    const RowDef& GetRowFormat(std::int32_t zeile) const {
        return m_zeilen[static_cast<std::size_t>(zeile)].definition;
    }

    // --- its texts as people read them. Those that were set may have in them
    //
    //     {KSt:Nr}, {KSt:Bez}     the cost centre that rows without one show
    //     {Per:mm.jjjj}, {Per:mm.jj}, {Per:MM jjjj}     06.2024, 06.24, Jun 2024: the month of the column, or
    //                                                   the last one of its time; "2.Q 2024" for a quarter.
    //                                                   A description has that of the first column with
    //                                                   values
    //     {orig}                  the name of the row's cell

    PtString GetReportDesc() const;
    // Line 0 to 3 above the column.
    PtString GetTitel(std::int32_t spalte, std::int32_t linie) const;
    PtString GetBezeichnung(std::int32_t zeile) const;

    Grafikvariante& CreateGrafikVariante(const PtString& name) { return m_grafiken.emplace_back(name); }
    std::int32_t GetGrafikVarianteCount() const { return static_cast<std::int32_t>(m_grafiken.size()); }
    Grafikvariante& GetGrafikVarianteAt(std::int32_t position) {
        return m_grafiken[static_cast<std::size_t>(position)];
    }

    // As TDataInterface::GetWert.
    Status GetWert(std::int32_t zeile, std::int32_t spalte, double& wert) const;
    // All of a row, by column, which costs less.
    void GetZeile(std::int32_t zeile, std::vector<TDataInterface::Antwort>& werte);

private:
    using Bezug = Ansichtsformel::Bezug;

    struct Spalte {
        ColumnDef definition;
        Ansichtsformel formel;
    };
    struct Zeile {
        RowDef definition;
        Ansichtsformel formel;
        bool eigene = false;                             // it has a definition
        mutable std::vector<TIdentifikation> vergleiche; // VglZ, VglB and DurchZ, when a column asks for one
    };

    PtString TextOf(const TIdentifikation& zelle, TDataInterface::TextSpaltenDefinition welcher) const;
    PtString MitZeit(PtString text, const WerteDefinition& definition) const;
    PtString Zeitname(const WerteDefinition& definition, std::int32_t stil) const;
    static bool IsEinfach(const Spalte& spalte) {
        return spalte.definition.art == ColumnDef::Wert && spalte.formel.IsEmpty();
    }
    void TeileSpaltenMit();
    static const TIdentifikation& VergleichOf(const Zeile& zeile, Bezug::Art art);
    Status Frage(TIdentifikation zelle, const Zeile& zeile, const Spalte& spalte, double& wert) const;
    Status Operand(Bezug bezug, std::int32_t zeile, std::int32_t spalte, double& wert) const;

    TWuerfel& m_wuerfel;
    std::uint32_t m_bereich;
    Ref<TDataInterface> m_quelle;
    QZXMLTree m_einstellungen;
    PtString m_name, m_beschreibung;
    KontoNummer m_kst;
    std::int32_t m_kreis = 0;
    std::vector<Spalte> m_spalten;
    // Those that show what is asked for, as the interface has them.
    std::vector<std::int32_t> m_einfache;
    std::vector<TDataInterface::Antwort> m_antworten;
    std::vector<Zeile> m_zeilen;
    std::vector<Grafikvariante> m_grafiken;
};

} // namespace zerna

// A figure is the same wherever an accountant reads it: thousands of cells are compared in a document, a
// report and the data cube.

#include "berichtsdatei.h"
#include "hostitems/kddeitem.h"
#include "reports/berichte.h"
#include "utilbox/numbers.h"
#include "wuerfel.h"

#include <map>
#include <random>

namespace {

// Fills the accounts with random figures and draws random columns, which DefinitionOf translates
// into questions to the cube. Bericht computes the report directly, the test reads the same one
// through the document's items, and ZeigtDerWuerfel tells which columns can be compared with the
// cube at all. The draws come from one generator with a fixed seed, so runs repeat, but one more
// draw shifts those after it.
class Zellenvergleich : public MitWuerfel<Berichtsdatei> {
protected:
    using Operand = TKostSpaltenSchema::Operand;
    using Zelle = TKostFlexReportLine::Zelle;
    using Ort = std::pair<std::uint32_t, std::uint32_t>; // row and cost centre

    // Yields 0 to grenze - 1, so Bis(5) is 0 about once in five calls. grenze must be positive, as
    // 0 would divide by zero.
    std::int32_t Bis(std::int32_t grenze) {
        return static_cast<std::int32_t>(m_zufall() % static_cast<std::uint32_t>(grenze));
    }
    // Returns a reference into viele, which therefore has to outlive it, and must not be empty.
    template<class C> const auto& Eines(const C& viele) {
        return viele[static_cast<std::size_t>(Bis(static_cast<std::int32_t>(std::size(viele))))];
    }

    void Aufbau() {
        Alternativplan vorsicht;
        ASSERT_EQ(host.Project().CreateSimulation(vorsicht, 3), 0);
        Aendere(Zeile(400, TKostZeile::Kostenart), [](TKostArt& neu) { neu.SetVorzUmkehr(true); });
        Aendere(Zeile(500, TKostZeile::Statistik),
                [](TKostArt& neu) { neu.SetKumulierungsverbotJahr(true); });
        Kennzahl(910, "Division(Z200,Z100)", "<neurechnen>true</neurechnen>");
        for (const std::uint32_t kst : {10u, 20u}) {
            for (const std::uint32_t zeile : {100u, 200u, 300u, 400u, 500u}) {
                for (const std::int32_t index : {std::int32_t{Wertindex::Ist}, std::int32_t{Wertindex::Plan},
                                                 Wertindex::OfAlternative(3)}) {
                    for (const std::int32_t art : {0, 1, 2}) {
                        Monate monate;
                        // About a fifth of the months are 0, so empty cells are compared, too. The
                        // others are whole cents up to 999.99.
                        for (int i = 0; i < 12; ++i) monate.push_back(Bis(5) ? Bis(100'000) / 100.0 : 0);
                        // The year is drawn for each series of months, so a row can have new
                        // actual figures in 2024 and new plans in 2023. The year not drawn keeps
                        // what it had.
                        Setze(kst, zeile, monate, index, Bis(2) ? 2024 : 2023, art);
                    }
                }
            }
        }
        Definition(5, {100, 200, 300, 400, 500, 900, 910}, {10, 20, 90});
    }

    // A column that the cube can be asked for, too.
    sSpalte NeueSpalte() {
        static constexpr std::int32_t wertarten[] = {Wertart::Ist,
                                                     Wertart::Plan,
                                                     Wertart::Soll,
                                                     Wertart::NegativePrognose,
                                                     Wertart::PositivePrognose,
                                                     Wertart::LinearerTrend,
                                                     Wertart::Fortschreibung,
                                                     0x2000 | Wertart::NegativePrognose,
                                                     0x2000 | Wertart::PositivePrognose};
        sSpalte spalte;
        spalte.nachkomma = 2;
        spalte.vorkomma = 12;
        Operand& op = spalte.op[0];
        op.wertart = Eines(wertarten);
        op.betrag = static_cast<std::uint16_t>(Bis(4));
        op.zeitraum = static_cast<std::uint16_t>(Bis(6));
        // Two of three columns follow the alternative of the report, the others insist on
        // alternative 3.
        op.alternative = Bis(3) ? Operand::EigeneAlternative : 3;
        // A whole year moves by 0 or -12 months, because DefinitionOf divides its offset by 12.
        // Other periods move by -6 to 2.
        op.offset = static_cast<std::int16_t>(op.zeitraum == ZeitJahr ? -12 * Bis(2) : Bis(9) - 6);
        return spalte;
    }
    // What asks the cube for the same.
    static WerteDefinition DefinitionOf(const Operand& op, std::int32_t alternative) {
        // Must have each kind that NeueSpalte draws, since at() throws for a missing one. With
        // 0x2000 added, a forecast becomes its isolated counterpart.
        static const std::map<std::int32_t, AddWertart> wertarten = {
            {Wertart::Ist, AddWertart::Ist},
            {Wertart::Plan, AddWertart::Plan},
            {Wertart::Soll, AddWertart::Soll},
            {Wertart::NegativePrognose, AddWertart::NegativePrognose},
            {Wertart::PositivePrognose, AddWertart::PositivePrognose},
            {Wertart::LinearerTrend, AddWertart::Trend},
            {Wertart::Fortschreibung, AddWertart::Planfortschreibung},
            {0x2000 | Wertart::NegativePrognose, AddWertart::NegativePrognoseIsoliert},
            {0x2000 | Wertart::PositivePrognose, AddWertart::PositivePrognoseIsoliert}};
        // Both tables are indexed by the numbers in the column, betraege by 0 to 3 and perioden by
        // 0 to 5. They have to grow together with the limits drawn in NeueSpalte.
        static constexpr std::int32_t betraege[] = {1, 3, 2, 4};
        static constexpr std::pair<std::int32_t, std::int32_t> perioden[] = {{0, 4}, {2, 4}, {2, 4},
                                                                             {2, 0}, {1, 0}, {2, 1}};
        WerteDefinition frage;
        frage.wertArt = static_cast<std::int32_t>(wertarten.at(op.wertart));
        frage.betragsArt = betraege[op.betrag];
        std::tie(frage.periodenModus, frage.unterModus) = perioden[op.zeitraum];
        frage.planIndex = op.alternative == Operand::EigeneAlternative ? alternative : op.alternative;
        // A whole year is asked for as the running year up to month 12, so an offset of -12
        // becomes year -1 and month 12. Other offsets are passed on unchanged; without one the
        // period stays unset, which means the month of the cube.
        if (op.zeitraum == ZeitJahr) {
            frage.jahrVersatz = op.offset / 12;
            frage.periode = {0, 12, 0};
        } else if (op.offset) {
            frage.periode = {0, op.offset, WerteDefinition::TagVersatz};
        }
        return frage;
    }

    // The cube leaves out what belongs to the other side of the forecast date.
    bool ZeigtDerWuerfel(const Operand& op, const PtDate& datum, const PtDate& prognose) {
        // GetDateAW yields the month that the column stands for when the report is of this date;
        // that month, not the report's, is compared with the forecast date.
        PtDate monat(0);
        (void)TKostSpaltenCalc(host.Kreis(), datum).GetDateAW(monat, op);
        const bool kommtNoch = prognose < monat.Monat();
        const std::int32_t art = op.Grundart();
        if (art == Wertart::Ist) return op.zeitraum != ZeitMonat || !kommtNoch;
        // Relies on the order of the constants: kinds below NegativePrognose are shown on both
        // sides of the forecast date, those from there on without condition only for what is still
        // to come.
        if (kommtNoch || art < Wertart::NegativePrognose) return true;
        if (op.zeitraum == ZeitMonat) return art == Wertart::Fortschreibung;
        // A running year that is over has a forecast only if it reaches December. The remaining
        // periods, such as quarters and averages, are shown in any case.
        return op.zeitraum != ZeitLaufendesJahr || monat.m_bMonat == 12;
    }

    std::map<Ort, std::vector<Zelle>> Bericht(const PtDate& datum, std::int32_t alternative) {
        std::map<Ort, std::vector<Zelle>> zellen;
        Ref<TKostAuswertung> auswertung;
        Ref<TKostFlexReportDescr> bericht;
        EXPECT_EQ(TKostAuswertungen(host.Kreis()).Get(5, auswertung.Out()), 0);
        EXPECT_EQ(CreateBericht(host.Kreis(), Kostenstellenliste, auswertung.Get(), datum, alternative,
                                bericht.Out()),
                  0);
        EXPECT_EQ(bericht->Init(), 0);
        // Only lines with both a row and a cost centre can be asked for in the cube. Their cells
        // are copied, because the report is held only inside this function.
        for (const auto& zeile : bericht->Zeilen()) {
            if (zeile->zeile && zeile->kst)
                zellen[{zeile->zeile, zeile->kst}] = {zeile->Zellen().begin(), zeile->Zellen().end()};
        }
        return zellen;
    }

    std::mt19937 m_zufall{25};
};

} // namespace

TEST_F(Zellenvergleich, DocumentReportAndCubeShowTheSameFigure) {
    Aufbau();
    std::int32_t verglichen = 0, nichtBerechenbar = 0;
    for (int runde = 0; runde < 60; ++runde) {
        const PtDate datum(Bis(3) ? 2024 : 2023, 1 + Bis(12), 0);
        // About a quarter of the rounds get December outright, besides those that draw it, because
        // a finished year has its own rule in ZeigtDerWuerfel.
        const PtDate prognose(2024, Bis(4) ? 1 + Bis(12) : 12, 0);
        const std::int32_t alternative = Bis(2) ? 0 : 3;
        ASSERT_EQ(host.Project().SetPrognoseDatum(2, prognose), 0);
        std::vector<sSpalte> spalten;
        while (spalten.size() < 8) spalten.push_back(NeueSpalte());
        Ref<TKostSpaltenSchema> schema;
        ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).Get(15, schema.Out()), 0);
        Aendere(schema, [&](TKostSpaltenSchema& neu) {
            // Removing the first column until that fails empties the schema. Afterwards cell col
            // of a line belongs to spalten[col], on which the comparison below depends.
            while (neu.RemoveSpalte(0).Ok()) {
            }
            for (const sSpalte& spalte : spalten) neu.AddSpalte() = spalte;
            neu.SetWaechter(false);
        });

        // Forecast date and columns have to be in place by now, as the report is computed here.
        // The document then gets the same definition, month and alternative.
        const auto imBericht = Bericht(datum, alternative);
        Item("<auswahl>0</auswahl><auswertungsnummer>5</auswertungsnummer><datum>01." +
             PtString(datum.m_bMonat) + "." + datum.m_sJahr + "</datum><simulation>" + alternative +
             "</simulation>");
        Frage("ControlViewInit", "Kost 1-Kostenstellenliste-PropID=17");
        // The lines of the document's report only tell which index has which row and cost centre;
        // its figures are read as text, as a document would show them.
        const auto& zeilen = daten.As<KDDEItem>()->GetBericht()->Zeilen();
        const auto kost = Open(datum);
        for (std::size_t i = 0; i < zeilen.size(); ++i) {
            const Ort ort(zeilen[i]->zeile, zeilen[i]->kst);
            if (!ort.first || !ort.second) continue;
            const PtString zeile = PtString(static_cast<std::int32_t>(i)) + "-";
            (void)Frage("ControlViewRowCol", zeile + "0");
            ASSERT_TRUE(imBericht.contains(ort)) << ort.first << " " << ort.second;
            for (std::size_t col = 0; col < spalten.size(); ++col) {
                const Operand& op = spalten[col].op[0];
                if (!ZeigtDerWuerfel(op, datum, prognose)) continue;
                const Zelle& zelle = imBericht.at(ort)[col];
                // The figures start at column 1 in the document, hence col + 1.
                const PtString text = Frage("ControlViewRowCol", zeile + static_cast<std::int32_t>(col + 1));
                const auto [status, wert] = Wert(kost, ort.first, ort.second, DefinitionOf(op, alternative));
                const PtString was = "row " + PtString(ort.first) + " of " + ort.second + ", kind " +
                                     op.wertart + ", amount " + op.betrag + ", period " + op.zeitraum +
                                     ", offset " + op.offset + ", alternative " + op.alternative + "/" +
                                     alternative + ", on " + datum.m_bMonat + "/" + datum.m_sJahr +
                                     ", forecast from " + prognose.m_bMonat + ", \"" + text + "\"";
                // Reports leave quantities of 0 empty, also where they can't be added up.
                const bool leer = zelle.IsNichtBerechenbar() || !zelle.ZeigtEtwas();
                // One side refusing is enough to get here, but then the cube must have refused and
                // the report must show no figure. A cell that is merely empty in the cube goes on
                // below and counts as 0.
                if (zelle.IsNichtBerechenbar() || status == TDataInterface::Unmoeglich) {
                    EXPECT_TRUE(leer && status == TDataInterface::Unmoeglich) << was;
                    ++nichtBerechenbar;
                    continue;
                }
                const double gezeigt = zelle.HasWert() ? zelle.wert : 0;
                // The cube answers with more decimals than the column's two, so it is rounded
                // before the comparison.
                EXPECT_DOUBLE_EQ(GerundetAuf(wert, 2), gezeigt) << was;
                // Text has German separators: "1.234,50" is read as 1234.5, and what can't be
                // read, such as an empty cell, counts as 0.
                EXPECT_DOUBLE_EQ(ParseAmount(text.Utf8(), ',', '.').value_or(0), gezeigt) << was;
                verglichen += gezeigt != 0;
            }
        }
    }
    // Without these limits the test would also pass if all cells were skipped or empty.
    EXPECT_GT(verglichen, 2000);
    EXPECT_GT(nichtBerechenbar, 10);
}

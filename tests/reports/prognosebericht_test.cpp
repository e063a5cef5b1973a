#include "reports/prognosebericht.h"

#include "betrieb.h"
#include "fwcore/xmltree.h"
#include "utilbox/graphlist.h"

using testing::ElementsAre;

namespace {

// Costs of 110 a month up to March, where 100 were planned for each month of the year.
class Prognosen : public Berichtstest {
protected:
    using Berichtstest::Berichtstest;

    void MakeKosten(std::int32_t prognosemonat = 3, std::int32_t jahr = 2024) {
        Kostenarten({400});
        Stelle(10);
        Setze(10, 400, Monate(static_cast<std::size_t>(prognosemonat), 110), Wertindex::Ist, jahr);
        Setze(10, 400, Monate(12, 100), Wertindex::Plan, jahr);
        SetPrognose(TMonatJahr::Verschoben(Wj(jahr)->GetBeginn(), prognosemonat - 1));
    }
    void SetPrognose(const PtDate& monat) {
        ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, TMonatJahr::LetzterTag(monat)), 0);
    }
    template<class Bericht> Ref<Bericht> Neuer(const char* zeilen = "400", const char* stellen = "10") {
        return MakeRef<Bericht>(host.Kreis(), Auswertung(zeilen, stellen, nullptr).Get(), PtDate(2023, 5, 31),
                                0);
    }
    // "lfd. Ist 110 220 . ." of each line that is seen, with a dot for a cell that shows nothing.
    static std::vector<PtString> Zeilen(TKostFlexReportDescr& bericht) {
        std::vector<PtString> texte;
        for (const auto& zeile : bericht.Zeilen()) {
            if (zeile->IsGruppenkopf() || zeile->IsHide() || zeile->IsEmpty()) continue;
            PtString& text = texte.emplace_back(zeile->GetBezeichnung());
            for (const auto& zelle : zeile->Zellen())
                text += " " + (!zelle.HasWert() ? PtString(zelle.IsNichtBerechenbar() ? "***" : ".")
                                                : PtString(zelle.wert) +
                                                      (zelle.status & TKostFlexReportLine::Zelle::Prozent
                                                           ? "%"
                                                           : ""));
        }
        return texte;
    }
    static std::vector<PtString> Zeilen(const Ref<TPrognosezeilenReportDescr>& bericht) {
        EXPECT_EQ(bericht->Init(), 0);
        return Zeilen(*bericht);
    }
    // Both lines of each value column.
    static std::vector<PtString> Koepfe(TKostFlexReportDescr& bericht) {
        std::vector<PtString> koepfe;
        for (std::int32_t col = bericht.GetAnzahlTextSpalten(); col < bericht.GetAnzahlSpalten(); ++col) {
            PtString oben, unten;
            EXPECT_EQ(bericht.GetHeadLine(2, col, oben), 0);
            EXPECT_EQ(bericht.GetHeadLine(3, col, unten), 0);
            koepfe.push_back(oben + " " + unten);
        }
        return koepfe;
    }
    static PtString Titel(TKostFlexReportDescr& bericht) {
        PtString text;
        EXPECT_EQ(bericht.GetUeberschrift1(text), 0);
        return text;
    }
};

class PrognosenAbJuli : public Prognosen {
protected:
    PrognosenAbJuli()
        : Prognosen(7) {}
};

// Four months, and a whole year.
class PrognosenNachKurzemJahr : public Prognosen {
protected:
    PrognosenNachKurzemJahr()
        : Prognosen(Wirtschaftsjahre{{{2023, 9, 1}, {2023, 12, 31}}, GanzesJahr({2024, 1, 1})}) {}
};

} // namespace

TEST_F(Prognosen, ShowWhatWasAndWhatMayBecome) {
    MakeKosten();
    const auto bericht = Neuer<TKostPrognoseReportDescr>();
    EXPECT_THAT(Zeilen(bericht), ElementsAre());
}

// A report file that asks the client's data item, as the host's documents do.
#pragma once

#include "fwcore/ddeitem.h"
#include "fwcore/xmltree.h"
#include "reports/betrieb.h"

class Berichtsdatei : public Betrieb {
protected:
    Berichtsdatei() {
        EXPECT_EQ(host.Project().SetBuMonate({2024, 3, 1}, PtDate(0)), 0);
        EXPECT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateStandardSchemen(), 0);
        Definition(3, {100, 200, 900}, {10, 20});
        EXPECT_EQ(host.Project().GetInterface({18, 0, 41}, daten.OutObject()), 0);
        daten->SetBericht(&datei);
    }

    // A stored one, with the month's actual and plan value and their difference in percent.
    void Definition(std::uint32_t nummer, std::initializer_list<std::uint32_t> zeilen,
                    std::initializer_list<std::uint32_t> stellen) {
        const auto auswertung = Speichere(nummer, zeilen, stellen,
                                          {Spalte(ArtWert, Wertart::Ist), Spalte(ArtWert, Wertart::Plan),
                                           Spalte(ArtIstAbweichung, Wertart::Ist)});
        Benenne(auswertung, "Ergebnis");
        Aendere(Ref<TKostSpaltenSchema>::Hold(auswertung->Spalten()),
                [](TKostSpaltenSchema& spalten) { spalten.SetWaechter(true); });
    }

    // What the file holds below its root.
    void Schreibe(const PtString& inhalt) {
        ASSERT_EQ(datei.ReadText("<bericht>" + inhalt + "</bericht>"), 0);
    }
    // With one item, number 17, and these settings.
    void Item(const PtString& eigenschaften) {
        Schreibe("<velmora-bericht><item PropertyID=\"17\"><Property>" + eigenschaften +
                 "</Property></item></velmora-bericht>");
    }

    void GespeichertesItem(const PtString& eigenschaften) {
        Item(eigenschaften);
        SchreibeDatei();
    }
    // As a file in the folder.
    void SchreibeDatei() {
        const Path bericht = ordner.Folder() / "bericht.xml";
        ASSERT_EQ(datei.WriteFile(bericht), 0);
        ASSERT_EQ(datei.ReadFile(bericht), 0);
    }

    // The answer, "-" for none.
    PtString Frage(const PtString& name, const PtString& anfrage = {}) {
        StrmFmt antwort;
        EXPECT_NE(daten->Ask(name, anfrage, antwort), Status::NotFound) << name;
        return antwort.IsSet() ? antwort.Text() : PtString("-");
    }
    std::int32_t Zahl(const PtString& name, const PtString& anfrage = {}) {
        return Frage(name, anfrage).ToInt();
    }

    // The headings and lines of the report that a request makes, as a document shows them. A line begins with
    // its format, shortened to what follows "Formatkombination".
    std::vector<PtString> Raster(const PtString& anfrage) {
        Frage("ControlViewInit", anfrage);
        return RasterOf(anfrage);
    }
    std::vector<PtString> RasterOf(const PtString& anfrage) {
        const std::int32_t spalten = Zahl("ControlViewColCount", anfrage);
        std::vector<PtString> text;
        const auto reihe = [&](PtString anfang, const auto& feld) {
            for (std::int32_t col = 0; col < spalten; ++col) anfang += "|" + feld(col);
            text.push_back(anfang);
        };
        const std::int32_t koepfe = Zahl("ControlViewTitleCount");
        for (std::int32_t kopf = 1; kopf <= koepfe; ++kopf) {
            const PtString name = "ControlViewColTitle" + (kopf > 1 ? PtString(kopf) : PtString());
            reihe("", [&](std::int32_t col) { return Frage(name, col); });
        }
        const std::int32_t zeilen = Zahl("ControlViewRowCount");
        for (std::int32_t zeile = 0; zeile < zeilen; ++zeile) {
            const auto ort = [&](std::int32_t col) { return PtString(zeile) + "-" + col; };
            PtString format = Frage("ControlViewColFormat", ort(0));
            format.Remove("Formatkombination");
            reihe(format, [&](std::int32_t col) { return Frage("ControlViewRowCol", ort(col)); });
        }
        return text;
    }

    TemporaryFolder ordner;
    QZXMLTree datei;
    Ref<QZDDEItem> daten;
};

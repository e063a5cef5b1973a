// A small company with two cost centres in an area, some rows and a key figure, and what reports need:
// schemes and definitions. It is 15 March 2024.
#pragma once

#include "reportdefs/auswertung.h"
#include "reportdefs/flexreport.h"
#include "utilbox/temporaryfolder.h"
#include "utilbox/textfile.h"
#include "values/jahr.h"

// What tests of reports have in common.
class Berichtstest : public Jahr {
protected:
    using Jahr::Jahr;
    using sSpalte = TKostSpaltenSchema::sSpalte;

    template<class T> void Benenne(const Ref<T>& objekt, const char* name) {
        Aendere(objekt, [&](T& neu) { neu.SetBezeichnung(name); });
    }

    static sSpalte Spalte(std::uint16_t art, std::int32_t wertart, std::uint16_t zeitraum = ZeitMonat,
                          std::int16_t offset = 0) {
        sSpalte spalte;
        spalte.art = art;
        spalte.op[0].wertart = wertart;
        spalte.op[0].zeitraum = spalte.op[1].zeitraum = zeitraum;
        spalte.op[0].offset = offset;
        spalte.op[1].wertart = Wertart::Plan;
        return spalte;
    }
    Ref<TKostSpaltenSchema> Spalten(const std::vector<sSpalte>& spalten) {
        auto schema = MakeRef<TKostSpaltenSchema>(1000u, 0);
        for (const sSpalte& spalte : spalten) schema->AddSpalte() = spalte;
        return schema;
    }
    // A definition of rows and cost centres, as a user writes them.
    Ref<TKostAuswertung> Auswertung(const char* zeilen, const char* stellen,
                                    const Ref<TKostSpaltenSchema>& spalten) {
        const auto schema = [&](std::int32_t typ, const char* text) {
            auto neu = MakeRef<TKostLayoutSchema>(0u, typ, host.Kreis());
            neu->FillIntervalleByString(text);
            return neu;
        };
        return MakeRef<TKostAuswertung>(schema(TKostLayoutSchema::Zeilen, zeilen).Get(),
                                        schema(TKostLayoutSchema::Stellen, stellen).Get(), spalten.Get(),
                                        host.Kreis());
    }

    // Stores one for users to choose, with schemes of the same number; that of the columns is 10 higher,
    // behind the standard ones. Row 900 is bold.
    Ref<TKostAuswertung> Speichere(std::uint32_t nummer, std::initializer_list<std::uint32_t> zeilen,
                                   std::initializer_list<std::uint32_t> stellen,
                                   const std::vector<sSpalte>& spalten) {
        const auto schema = [&](std::int32_t typ, std::initializer_list<std::uint32_t> nummern) {
            Ref<TKostLayoutSchema> neu;
            EXPECT_EQ(TKostLayoutSchemen(host.Kreis(), typ).CreateLayoutSchema(nummer, neu.Out()), 0);
            Aendere(neu, [&](TKostLayoutSchema& leer) {
                for (const std::uint32_t eine : nummern)
                    leer.AddTail({eine, eine == 900 ? std::uint32_t{TKostLayoutSchema::Fett} : 0, 0});
            });
            return neu;
        };
        Ref<TKostSpaltenSchema> neue;
        EXPECT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateSpaltenSchema(nummer + 10, neue.Out()), 0);
        Aendere(neue, [&](TKostSpaltenSchema& leer) {
            for (const sSpalte& spalte : spalten) leer.AddSpalte() = spalte;
        });
        Ref<TKostAuswertung> auswertung;
        EXPECT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(nummer, auswertung.Out()), 0);
        Aendere(auswertung, [&](TKostAuswertung& neu) {
            neu.SetSchemen(schema(TKostLayoutSchema::Zeilen, zeilen).Get(),
                           schema(TKostLayoutSchema::Stellen, stellen).Get(), neue.Get());
        });
        return auswertung;
    }

    // Logs in a user who may see these cost centres only.
    void LogInBerta(std::initializer_list<std::int32_t> stellen) {
        for (const std::int32_t nummer : stellen) {
            Ref<TKostStelle> stelle;
            ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), nummer), 0);
            ASSERT_EQ(stelle->SetAllowedUsers({"Berta"}), 0);
        }
        host.users.LogIn("Berta");
        host.users.Grant("Berta", "KOST");
    }

    // Of all columns.
    static std::vector<std::int32_t> Breiten(TKostFlexReportDescr& bericht) {
        std::vector<std::int32_t> breiten;
        for (std::int32_t col = 0; col < bericht.GetAnzahlSpalten(); ++col) {
            std::int32_t dezimalen = 0, stil = 0;
            bericht.GetSpaltenFormat(col, breiten.emplace_back(), dezimalen, stil);
        }
        return breiten;
    }
    // How its lines stand out: heads of groups (G), bold (F), italic (K), with a gap behind them (A), hidden
    // (-), and the end of a page (=).
    static std::vector<std::string> Marken(TKostFlexReportDescr& bericht) {
        std::vector<std::string> marken;
        for (const auto& zeile : bericht.Zeilen()) {
            std::string& marke = marken.emplace_back();
            if (zeile->IsGruppenkopf()) marke += "G";
            if (zeile->IsBold()) marke += "F";
            if (zeile->IsItalic()) marke += "K";
            if (zeile->IsExtra()) marke += "A";
            if (!zeile->IsGruppenkopf() && zeile->IsHide()) marke += "-";
            if (zeile->IsChangePage()) marke += "=";
        }
        return marken;
    }
    // The rows of a deviation analysis: "100 3 !!3300 !1000 1100 !!1200" has mark 3, and exclamation marks
    // for yellow and red cells.
    static std::vector<PtString> Geprueft(TKostFlexReportDescr& bericht) {
        constexpr const char* farben[] = {"", "!", "!!"};
        std::vector<PtString> reihen;
        for (const auto& zeile : bericht.Zeilen()) {
            if (!zeile->IsReihe()) continue;
            PtString& text = reihen.emplace_back(PtString(zeile->nummer) + " " + (zeile->format & 0xFFF));
            for (const auto& zelle : zeile->Zellen())
                if (zelle.HasWert())
                    text +=
                        " " + PtString(farben[static_cast<std::uint32_t>(zelle.status) >> 30]) + zelle.wert;
        }
        return reihen;
    }
    // What its text file holds.
    static std::vector<PtString> Text(TKostFlexReportDescr& bericht) {
        const TemporaryFolder ordner;
        const Path datei = ordner.Folder() / "bericht.csv";
        EXPECT_EQ(bericht.WriteFile(datei), 0);
        TextReader gelesen;
        EXPECT_EQ(gelesen.Open(datei), 0);
        std::vector<PtString> zeilen;
        for (PtString zeile; gelesen.ReadLine(zeile);) zeilen.push_back(zeile);
        return zeilen;
    }
};

class Betrieb : public Berichtstest {
protected:
    Betrieb() {
        Benenne(Zeile(100, TKostZeile::Kostenart), "Umsatz");
        Benenne(Zeile(200, TKostZeile::Kostenart), "Material");
        Benenne(Zeile(300, TKostZeile::Statistik), "Mitarbeiter");
        Kennzahl(900, "Subtraktion(Z100,Z200)");
        Ref<TKostZeile> kennzahl;
        EXPECT_EQ(host.Kreis().GetZeile(kennzahl.Out(), 900), 0);
        Benenne(kennzahl.As<TKostKennZahl>(), "Rohertrag");
        Benenne(Stelle(10), "Fertigung");
        Benenne(Stelle(20), "Vertrieb");
        Benenne(Stelle(90, {10, 20}), "Werk");

        Setze(10, 100, {1000, 1100, 1200});
        Setze(20, 100, {50, 60, 70});
        Setze(10, 200, {400, 500, 600});
        Setze(10, 100, {900, 1000, 1000, 1000}, Wertindex::Plan);
        Setze(10, 200, {500, 500, 500, 500}, Wertindex::Plan);
        Setze(10, 100, {0, 0, 800}, Wertindex::Ist, 2023);
        Setze(10, 300, {7, 7, 8}, Wertindex::Ist, 2024, 2);
    }
};

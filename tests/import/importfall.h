// A unit into which files are imported, with a format for each.
#pragma once

#include "import/buchungimport.h"
#include "postings/belege.h"
#include "utilbox/filesystemtool.h"
#include "values/jahr.h"

// Cost types 400 (30 % fixed), 410 and 420 (shown with the opposite sign), statistics row 900, cost centres
// 10 and 20, area 30.
class Import : public Jahr {
protected:
    // The cost types must exist before Art() can look them up, and centres 10 and 20 before area
    // 30 names them. The body can already use einstellungen, although it is declared further down,
    // because member initialisers run before the constructor body.
    explicit Import(std::int32_t ersterMonat = 1)
        : Jahr(ersterMonat) {
        Kostenarten({400, 410, 420});
        Aendere(Art(400), [](TKostArt& art) { art.SetFix(30); });
        Aendere(Art(400), [](TKostArt& art) { art.SetFixPercent(true); });
        Aendere(Art(420), [](TKostArt& art) { art.SetVorzUmkehr(true); });
        Zeile(900, TKostZeile::Statistik);
        Stelle(10);
        Stelle(20);
        Stelle(30, {10, 20});
        EXPECT_EQ(TFileSystemTool::WriteBytes(einstellungen, PtBlob::FromText("x")), 0);
    }

    // A number without a row is reported, yet the test goes on, since a function that returns a
    // value cannot use ASSERT_EQ.
    Ref<TKostArt> Art(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        return zeile.As<TKostArt>();
    }

    // A format with these columns, separated by blanks, and settings as "Key=Value".
    void Format(const std::string& spalten, std::initializer_list<const char*> weitere = {}) {
        // Each call opens a new section, Format1, Format2 and so on, so keys of an earlier format
        // cannot leak into a later one. Lade() imports with the section opened last, so Format()
        // has to come first.
        abschnitt = "Format" + PtString(++formate);
        std::istringstream namen(spalten);
        // Positions count from 1, and "-" takes a position without getting a key: "Konto - Betrag"
        // stores Konto=1, Betrag=3 and MaxPos=3.
        std::int32_t nummer = 0;
        for (std::string name; namen >> name;)
            if (++nummer; name != "-") host.settings.Set(einstellungen, abschnitt, name, nummer);
        host.settings.Set(einstellungen, abschnitt, "MaxPos", nummer);
        host.settings.Set(einstellungen, abschnitt, "Separator", ";");
        host.settings.Set(einstellungen, abschnitt, "Dezimal", ",");
        host.settings.Set(einstellungen, abschnitt, "Datumformat", "dd.mm.yyyy");
        // These come after the defaults, so "Separator=|" takes the place of the semicolon. The
        // split is at the first "=", which lets a value contain further ones.
        for (const std::string zeile : weitere)
            host.settings.Set(einstellungen, abschnitt, zeile.substr(0, zeile.find('=')),
                              zeile.substr(zeile.find('=') + 1));
    }

    Status Lade(std::string_view bytes, std::int32_t alternative = -1, const PtDate& datum = PtDate(0),
                const char* bezeichnung = "Lauf") {
        EXPECT_EQ(TFileSystemTool::WriteBytes(datei, {bytes.data(), bytes.size()}), 0);
        // The import gets these members as its counters; resetting them keeps the numbers of a
        // previous Lade() out of this result.
        zeilen = saetze = 0;
        const auto import = MakeRef<TKostBuchungImport>();
        const Status result = import->ImportBuchungen(datei, bezeichnung, datum, einstellungen, abschnitt, 0,
                                                      alternative, zeilen, saetze);
        // The import object is new in each call, so this count belongs to this file alone.
        fehlerhafte = import->GetFehlerhafte();
        return result;
    }

    // Names of the batches with the number of their vouchers and their control sum.
    std::vector<PtString> Stapel(std::int32_t jahr = 2024) {
        std::vector<PtString> stapel;
        TKostBuchungsstapelWJ liste(*Wj(jahr), TKostBuchungsstapelWJ::Alle);
        for (const auto& each : Walk<TKostBuchungsstapel>(liste))
            stapel.push_back(each->GetRecord().m_ObjektBezeichnung + ": " + PtString(each->GetCountBelege()) +
                             ", " + PtString(each->GetRecord().m_Kontrollsumme));
        return stapel;
    }
    // Text and day of its vouchers.
    std::vector<PtString> Belege(const char* stapelname) {
        std::vector<PtString> belege;
        Ref<TKostBuchungsstapel> stapel;
        EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(stapel.Out(), stapelname), 0);
        // A missing batch has already failed the expectation above; the empty list keeps the loop
        // from using a null reference.
        if (!stapel) return belege;
        for (const Ref<KostBeleg>& beleg : stapel->GetRecord().m_setKostBelege)
            belege.push_back(beleg->m_BuchungsText + " " + PtString(beleg->m_BelegDatum.m_bTag));
        return belege;
    }
    // The status of the query is dropped, so a failure shows in the returned months and nowhere
    // else.
    Monate Menge(std::uint32_t zeile, std::uint32_t kst, std::int32_t wertart = Wertart::Ist) {
        Ref<TKostErgebnis> ergebnis;
        (void)Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, {.wertart = wertart});
        return Betraege(ergebnis, {TKostElementWerte::ZeileMenge});
    }

    const Path einstellungen = host.folders.Folder(19) / "import.ini";
    const Path datei = host.folders.Folder(19) / "buchungen.csv";
    PtString abschnitt;
    // Counts the formats of one test and gives each section its name.
    std::int32_t formate = 0;
    std::int32_t zeilen = 0, saetze = 0, fehlerhafte = 0;
};

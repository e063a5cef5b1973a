// A small company whose vouchers, batches and values agree, and what a failing disk or program may do to its
// file. Each kind of damage names what a check says about it.
#pragma once

#include "postings/buchungen.h"
#include "reconciliation/kostabstimm.h"
#include "values/kostumlage.h"

class Abstimmung : public Buchungen {
protected:
    // 400 has 30 % fixed costs, 420 has fixed costs up to 500 a month. Cost centre 20 gives by row 200.
    Abstimmung() {
        Kostenarten({420});
        Aendere(Art(420), [](TKostArt& art) {
            art.SetFixPercent(false);
            art.SetFix(500);
        });
        Stelle(90, {10, 20});
        Kennzahl(9000, "Addition(Z400,Z410)");
        Zeile(700, TKostZeile::Statistik);
        Aendere(Zeile<TKostUmlage>(200, TKostZeile::Umlage), [](TKostUmlage& zeile) {
            zeile.SetUmlVerfahren(TKostUmlage::Manuell);
            EXPECT_EQ(zeile.SetQuelleKstNr(20), 0);
        });

        Erfasse("R1", Eingabe({400, 10, 1000}));
        Erfasse("R2", Eingabe({410, 20, 500}));
        Erfasse("R3", Eingabe({420, 10, 700}));
        Erfasse("R4", Eingabe({410, 10, 8, Belegwert::Menge}));
        Erfasse("P1", Umbuchung({410, 10, 60}, 20));
        stapel = Stapel("Umbuchungen", TKostBuchungsstapelWJ::Umgekehrte);
        Erfasse("P2", Umbuchung({400, 20, 50}, 10));
        stapel = Stapel("Umlagen", TKostBuchungsstapelWJ::Umlagen);
        Erfasse("P3", Umlagezeile());
        stapel = Stapel("Januar", TKostBuchungsstapelWJ::Buchbare, {2024, 1, 1});
        Erfasse("J1", Eingabe({410, 10, 300}));
        Erfasse("J2", Eingabe({400, 20, 80}));
        EXPECT_EQ(stapel->Journalisiere(), 0);
        stapel = Stapel("Offene", TKostBuchungsstapelWJ::Buchbare, {2024, 4, 1});
        KostEingabePuffer offen = Eingabe({410, 10, 70});
        offen.BelegNr.Aendere("W1");
        EXPECT_EQ(Neu(offen)->Buche(), 0);
        stapel = Stapel("Miete", TKostBuchungsstapelWJ::Dauer);
        Erfasse("D1", Eingabe({410, 10, 900}));
        stapel.Clear();
    }

    void Erfasse(const char* nummer, KostEingabePuffer eingabe) {
        eingabe.BelegNr.Aendere(nummer);
        EXPECT_EQ(Neu(eingabe)->BucheUndAktualisiere(), 0) << nummer;
    }
    static KostEingabePuffer Umlagezeile() {
        KostEingabePuffer eingabe(false, true);
        eingabe.BelegDatum.Aendere({2024, 3, 5});
        eingabe.UmlageKSt.Aendere(20);
        eingabe.KostenStelle.Aendere(10);
        eingabe.Wertart.Aendere(static_cast<std::int32_t>(Belegwert::MengeMalPreis));
        eingabe.Menge.Aendere(5);
        eingabe.Preis.Aendere(12);
        return eingabe;
    }

    // Runs the statements of a damage on the closed file.
    void Beschaedige(const std::vector<std::string>& sql) {
        for (const std::string& each : sql) (void)host.Sql(each);
    }

    struct Antwort {
        std::int32_t code = 0;
        std::vector<std::string> zeilen; // of the log
    };
    Antwort Stimme(bool korrigieren = false, bool zahlen = true) {
        const auto vorher = std::ssize(host.log.Texts());
        Antwort antwort{KostAbstimm(host.Kreis(), korrigieren).DoWJs(zahlen, KostAbstimm::AlleJahre), {}};
        const std::vector<PtString> texte = host.log.Texts();
        for (auto text = texte.begin() + vorher; text != texte.end(); ++text)
            if (!text->StartsWith("Beim Abstimmprogramm")) antwort.zeilen.push_back(text->Utf8());
        return antwort;
    }
};

// --- damages. Each voucher has a number of its own, which its counter voucher shares

struct Schaden {
    const char* name;
    std::vector<std::string> sql;
    std::vector<std::string> meldungen; // a piece of each line
    std::int32_t antwort = KostAbstimm::Behebbar;

    friend void PrintTo(const Schaden& schaden, std::ostream* out) { *out << schaden.name; }
};

// The stored values of 2024 by cost centre, row and kind (see KostZeileWert).
inline std::string Werte(std::int32_t kst, std::int32_t zeile, std::int32_t art, const std::string& neue) {
    return "UPDATE KostWerteKSt_m_setZeileWert SET " + neue + " WHERE m_ulZeile = " + std::to_string(zeile) +
           " AND m_wArt = " + std::to_string(art) +
           " AND owner = (SELECT max(id) FROM KostWerteKSt WHERE m_ulKSt = " + std::to_string(kst) + ")";
}
inline std::string Beleg(const char* nummer, const std::string& neue) {
    return "UPDATE KostBeleg SET " + neue + " WHERE m_BuchungsNr > 0 AND m_BelegNr = '" + nummer + "'";
}
inline std::string Gegenbeleg(const char* nummer, const std::string& neue) {
    return "UPDATE KostBeleg SET " + neue + " WHERE m_BuchungsNr = 0 AND m_BelegNr = '" + nummer + "'";
}
inline std::string Stapelsatz(const char* name, const std::string& neue) {
    return "UPDATE KostBuchungsStapel SET " + neue + " WHERE m_ObjektBezeichnung = '" + name + "'";
}

// A client into which a file of a million postings is imported.
#pragma once

#include "mandantenjahr.h"

#include "import/buchungexport.h"
#include "import/buchungimport.h"
#include "postings/buchungsstapel.h"

#include <fstream>
#include <memory>

// That makes 150,000 pairs of cost centre and cost type, with six to seven postings for each on
// average.
constexpr std::int32_t Buchungen = 1'000'000, Stellen = 500, Kostenarten = 300;
constexpr std::int32_t ErsteNummer = 100; // of both: all lines of the file are equally long

// As Nummer fills it: koa is 100 to 399, kst 100 to 599, monat 1 to 12, and betrag 1,000.25 to
// 9,999.25.
struct Buchung {
    std::int32_t koa, kst, monat;
    double betrag;
};
// Every pair of cost type and cost centre occurs, in no order.
inline Buchung Nummer(std::int32_t i) {
    // Depends on i alone, so the file and the rows written by hand agree. The product is unsigned
    // because it is meant to wrap. i = 1 gives cost type 389, cost centre 351, January and
    // 1,001.25. A month has 83,334 postings, the last one slightly fewer.
    const auto streuung = static_cast<std::uint32_t>(i) * 2654435761u;
    return {static_cast<std::int32_t>((streuung >> 8) % Kostenarten) + ErsteNummer,
            static_cast<std::int32_t>((streuung >> 17) % Stellen) + ErsteNummer, i / (Buchungen / 12 + 1) + 1,
            i % 9'000 + 1000.25};
}

// A client with rows, cost centres and a planned fiscal year without postings.
class Importmandant : public Mandant2024 {
public:
    Importmandant() {
        UnitOfWork unit(m_host.Base());
        for (std::uint32_t i = 0; i < Kostenarten; ++i) (void)NeueZeile(ErsteNummer + i);
        for (std::uint32_t i = 0; i < Stellen; ++i) {
            (void)NeueStelle(ErsteNummer + i);
            Plane(ErsteNummer + i);
        }
        Check(unit.Commit().Ok(), "the unit of work");
    }

    void NimmZurueck() {
        UnitOfWork unit(m_host.Base());
        // Finds the batches by the name under which Importiere made them.
        const auto stapel = TKostBuchungImport::GetStapel(Wj(), "Messung");
        Check(TKostBuchungsstapelWJ(Wj()).DeleteBuchungsstapel(stapel).Ok(), "deleting the batches");
        Check(unit.Commit().Ok(), "taking the import back");
    }

    void Importiere() {
        const Path einstellungen = Einstellungen();
        // The temporary stream closes at the end of this statement, so the file is complete before
        // the import starts.
        std::ofstream(einstellungen.Native()) << "read through the settings of the host";
        // Column numbers, separator, decimal comma and date format describe the lines that Datei
        // writes; change them together.
        for (const auto& [key, wert] :
             std::initializer_list<std::pair<const char*, const char*>>{{"Kostenart", "1"},
                                                                        {"Kostenstelle", "2"},
                                                                        {"Betrag", "3"},
                                                                        {"DatumBuch", "4"},
                                                                        {"BelegNummer", "5"},
                                                                        {"Text", "6"},
                                                                        {"MaxPos", "6"},
                                                                        {"Separator", ";"},
                                                                        {"Dezimal", ","},
                                                                        {"Datumformat", "dd.mm.yyyy"}})
            m_host.settings.Set(einstellungen, "Test", key, wert);
        std::int32_t zeilen = 0, saetze = 0;
        const Status imported = MakeRef<TKostBuchungImport>()->ImportBuchungen(
            Datei(), "Messung", PtDate(0), einstellungen, "Test", 0, -1, zeilen, saetze);
        // An import stopped by its display is accepted as it is, since Importteil ends that way. A
        // complete one must have read every posting.
        Check(imported == Status::Stopped || (imported.Ok() && saetze == Buchungen), "the import");
    }

    void Exportiere(const Path& ziel) {
        const auto neuer = MakeRef<TKostBuchungExport>();
        Check(neuer->Export(ziel, {2024, 12, 31}, true, Einstellungen(), "Test", false, 0).Ok() &&
                  neuer->GetZeilen() == Buchungen,
              "the export");
    }

private:
    Path Einstellungen() const { return m_host.folders.Folder(19) / "import.ini"; }

    void Plane(std::uint32_t kst) {
        const auto werte = NeueWerte(kst);
        for (std::uint32_t i = 0; i < Kostenarten; ++i) {
            double monate[12];
            // Whole quarters again, which keeps the totals exact: cost centre 100 with its first
            // cost type runs from 100 in January to 102.75 in December.
            for (int monat = 0; monat < 12; ++monat) monate[monat] = kst + i + monat * 0.25;
            werte->SetValueRange(ErsteNummer + i, Wertindex::Art(Wertindex::Plan, 1), monate, 12, "anna", 0);
        }
        Check(werte->Store().Ok(), "storing the plan");
    }

    static Path Datei() {
        // Both statics are set up once, on the first import, and shared by all clients. Their
        // initialisation is thread-safe, which matters because Importteil imports on a thread of
        // its own. The folder comes first, as the path lies inside it.
        static const TemporaryFolder folder;
        static const Path datei = [] {
            const Path neu = folder.Folder() / "buchungen.csv";
            std::ofstream text(neu.Native());
            for (std::int32_t i = 0; i < Buchungen; ++i) {
                const Buchung each = Nummer(i);
                // The cast cuts off the .25 and the text puts it back with a comma, which is right
                // only while all amounts end in .25. The line for i = 1 is
                // "389;351;1001,25;15.01.2024;R1000001;Rechnung Nr. 1000001".
                text << each.koa << ';' << each.kst << ';' << static_cast<std::int32_t>(each.betrag) << ",25;"
                     << (each.monat < 10 ? "15.0" : "15.") << each.monat << ".2024;R" << Buchungen + i
                     << ";Rechnung Nr. " << Buchungen + i << '\n';
            }
            return neu;
        }();
        return datei;
    }
};

// With all of them.
inline Importmandant& Gebucht() {
    // Filled on first use and then shared by all callers for the rest of the process, so they may
    // read from it but must not change it.
    static const auto mandant = [] {
        auto neu = std::make_unique<Importmandant>();
        neu->Importiere();
        return neu;
    }();
    return *mandant;
}

// A file of a million postings, imported, booked and posted, against the same vouchers, batch members and
// values written by hand; and whether the last of them cost more than the first.

#include "comparison.h"
#include "hand.h"

#include "corestore/mandant.h"
#include "costcentres/stellenverwaltung.h"
#include "import/buchungimport.h"
#include "project/entry.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/zeilenverwaltung.h"
#include "testing/testhost.h"

#include <array>
#include <fstream>
#include <memory>
#include <semaphore>
#include <thread>

namespace {

constexpr std::int32_t Buchungen = 1'000'000, Stellen = 500, Zeilen = 300;
constexpr std::int32_t ErsteNummer = 100; // of both: all lines of the file are equally long

struct Buchung {
    std::int32_t koa, kst, monat;
    double betrag;
};
// Every pair of cost type and cost centre occurs, in no order.
Buchung Nummer(std::int32_t i) {
    const auto streuung = static_cast<std::uint32_t>(i) * 2654435761u;
    return {static_cast<std::int32_t>((streuung >> 8) % Zeilen) + ErsteNummer,
            static_cast<std::int32_t>((streuung >> 17) % Stellen) + ErsteNummer, i / (Buchungen / 12 + 1) + 1,
            i % 9'000 + 1000.25};
}

// A client with rows, cost centres and an empty fiscal year.
class Mandant2024 {
public:
    Mandant2024() {
        InitQZExtentDll();
        Check(m_host.Mandant().GetProject(18, m_project.Out()).Ok(), "opening the project");
        PtBase& base = m_host.Base();
        UnitOfWork unit(base);
        TKostKreis& kreis = *m_project->GetKostKreis(0);
        Ref<Topf> topf;
        Check(TopfManager(base).CreateTopf(m_host.Mandant().GetRecord(), topf).Ok(), "a partition");
        const auto record = MakeRef<KostWj>(base);
        record->m_dateBeginn = {2024, 1, 1};
        record->m_dateEnde = {2024, 12, 31};
        record->m_odTopf.SetReference(topf.Get());
        kreis.GetRecord()->m_setWJ.Append(*record);
        Check(kreis.GetRecord()->Store().Ok() && record->Store().Ok(), "the fiscal year");
        m_topf = record->m_odTopf.Id().id;
        for (std::int32_t i = 0; i < Zeilen; ++i) {
            Ref<TKostZeile> zeile;
            Check(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), ErsteNummer + i, 0).Ok(), "a row");
        }
        for (std::int32_t i = 0; i < Stellen; ++i) {
            Ref<TKostStelle> stelle;
            Check(kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), ErsteNummer + i).Ok(),
                  "a cost centre");
        }
        Check(unit.Commit().Ok(), "the unit of work");
    }

    void Importiere() {
        const Path einstellungen = m_host.folders.Folder(19) / "import.ini";
        std::ofstream(einstellungen.Native()) << "read through the settings of the host";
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
        Check(imported == Status::Stopped || (imported.Ok() && saetze == Buchungen), "the import");
    }

    std::string File() { return m_host.Base().File().Native(); }
    std::int64_t Jahr() const { return m_topf; }

private:
    static Path Datei() {
        static const TemporaryFolder folder;
        static const Path datei = [] {
            const Path neu = folder.Folder() / "buchungen.csv";
            std::ofstream text(neu.Native());
            for (std::int32_t i = 0; i < Buchungen; ++i) {
                const Buchung each = Nummer(i);
                text << each.koa << ';' << each.kst << ';' << static_cast<std::int32_t>(each.betrag) << ",25;"
                     << (each.monat < 10 ? "15.0" : "15.") << each.monat << ".2024;R" << Buchungen + i
                     << ";Rechnung Nr. " << Buchungen + i << '\n';
            }
            return neu;
        }();
        return datei;
    }

    TestHost m_host;
    Ref<TKostProjectImp> m_project;
    std::int64_t m_topf = 0;
};

void VonHand(Mandant2024& mandant) {
    Hand hand(mandant.File());
    const std::int64_t topf = mandant.Jahr();
    sqlite3_stmt* const beleg = hand.Prepare("INSERT INTO KostBeleg VALUES (?1, 1, ?2, ?3, ?4, 0, '', 0, 0, "
                                             "?5, ?6, ?7, ?8, ?9, 0, 0, 0, 0, 0, 0, 1, 1, "
                                             "?10, 18, 0, '')");
    sqlite3_stmt* const mitglied =
        hand.Prepare("INSERT INTO KostBuchungsStapel_m_setKostBelege VALUES (?1, ?2, ?3)");
    sqlite3_stmt* const stelle = hand.Prepare("INSERT INTO KostWerteKSt VALUES (?1, 1, ?2, ?3)");
    sqlite3_stmt* const wert = hand.Prepare("INSERT INTO KostWerteKSt_m_setZeileWert VALUES (?1, ?2, 1, "
                                            "'2024-03-15', '2024-03-15', '', 0, ?3, ?4, ?5, "
                                            "?6, ?7, ?8, ?9, ?10, ?11, ?12, ?13, ?14, 0)");
    const auto run = [](sqlite3_stmt* statement) {
        Check(sqlite3_step(statement) == SQLITE_DONE, "a step by hand");
        sqlite3_reset(statement);
    };
    const auto text = [](sqlite3_stmt* statement, int place, const std::string& value) {
        sqlite3_bind_text(statement, place, value.data(), static_cast<int>(value.size()), SQLITE_STATIC);
    };
    constexpr std::int64_t ersteStelle = 100'000, ersterStapel = 200'000, ersterBeleg = 1'000'000;
    // The values are added up in memory, as ours are.
    std::vector<std::array<std::array<double, 12>, Zeilen>> summen(Stellen);
    hand.Run("BEGIN IMMEDIATE");
    for (std::int32_t kst = ErsteNummer; kst < ErsteNummer + Stellen; ++kst) {
        sqlite3_bind_int64(stelle, 1, ersteStelle + kst);
        sqlite3_bind_int64(stelle, 2, topf);
        sqlite3_bind_int64(stelle, 3, kst);
        run(stelle);
    }
    for (std::int32_t i = 0; i < Buchungen; ++i) {
        const Buchung each = Nummer(i);
        const std::string monat = (each.monat < 10 ? "2024-0" : "2024-") + std::to_string(each.monat);
        const std::string buchungsdatum = monat + "-00", belegdatum = monat + "-15",
                          nummer = "R" + std::to_string(Buchungen + i),
                          was = "Rechnung Nr. " + std::to_string(Buchungen + i);
        sqlite3_bind_int64(beleg, 1, ersterBeleg + i);
        sqlite3_bind_int64(beleg, 2, topf);
        sqlite3_bind_int64(beleg, 3, each.koa);
        sqlite3_bind_int64(beleg, 4, each.kst);
        sqlite3_bind_int64(beleg, 5, i + 1);
        text(beleg, 6, buchungsdatum);
        text(beleg, 7, belegdatum);
        text(beleg, 8, nummer);
        sqlite3_bind_double(beleg, 9, each.betrag);
        text(beleg, 10, was);
        run(beleg);
        sqlite3_bind_int64(mitglied, 1, ersterStapel + each.monat);
        sqlite3_bind_double(mitglied, 2, i + 1);
        sqlite3_bind_int64(mitglied, 3, ersterBeleg + i);
        run(mitglied);
        summen[static_cast<std::size_t>(each.kst - ErsteNummer)]
              [static_cast<std::size_t>(each.koa - ErsteNummer)][static_cast<std::size_t>(each.monat - 1)] +=
            each.betrag;
    }
    for (std::size_t kst = 0; kst < Stellen; ++kst) {
        for (std::size_t koa = 0; koa < Zeilen; ++koa) {
            sqlite3_bind_int64(wert, 1, ersteStelle + ErsteNummer + static_cast<std::int64_t>(kst));
            sqlite3_bind_int64(wert, 2, ErsteNummer + static_cast<std::int64_t>(koa));
            for (std::size_t monat = 0; monat < 12; ++monat)
                sqlite3_bind_double(wert, static_cast<int>(monat) + 3, summen[kst][koa][monat]);
            run(wert);
        }
    }
    hand.Run("COMMIT");
}

// Each time with a new client.
Side MitNeuemMandanten(void (*run)(Mandant2024&)) {
    const auto mandant = std::make_shared<std::unique_ptr<Mandant2024>>();
    return {[=] { run(**mandant); }, Buchungen,
            [=] {
                mandant->reset();
                *mandant = std::make_unique<Mandant2024>();
            }};
}

const Comparison vonHand(
    "importing a million postings, against writing them by hand", 3,
    [] { return MitNeuemMandanten([](Mandant2024& mandant) { mandant.Importiere(); }); },
    [] { return MitNeuemMandanten(VonHand); });

// Halts an import at two percentages, and stops it behind the second.
class Halt : public ProgressDisplay {
public:
    Halt(std::int32_t von, std::int32_t bis)
        : m_bei{von, bis} {}

    void Show(const PtString& text, std::int32_t prozent) override {
        if (text.IsEmpty() || m_naechster == 2 || prozent < m_bei[m_naechster]) return;
        ++m_naechster;
        da.release();
        weiter.acquire();
    }
    bool IsStopWanted() const override { return m_naechster == 2; }

    std::binary_semaphore da{0}, weiter{0};

private:
    std::int32_t m_bei[2];
    std::int32_t m_naechster = 0;
};

// A part of an import, ready to run.
class Importteil {
public:
    Importteil(std::int32_t von, std::int32_t bis)
        : m_halt(von, bis)
        , m_import([this] { m_mandant.Importiere(); }) {
        m_halt.da.acquire();
    }
    ~Importteil() {
        m_halt.weiter.release();
        m_import.join();
    }
    Importteil(const Importteil&) = delete;
    Importteil& operator=(const Importteil&) = delete;

    void Run() {
        m_halt.weiter.release();
        m_halt.da.acquire();
    }

private:
    Mandant2024 m_mandant;
    Halt m_halt;
    std::thread m_import;
};

Side Zehntel(std::int32_t von) {
    const auto teil = std::make_shared<std::unique_ptr<Importteil>>();
    return {[=] { (*teil)->Run(); }, Buchungen / 10.0,
            [=] {
                teil->reset();
                *teil = std::make_unique<Importteil>(von, von + 10);
            }};
}

const Comparison wachstum(
    "the last 100,000 of a million postings, against the first", 1.3, [] { return Zehntel(88); },
    [] { return Zehntel(0); });

} // namespace

// Questions for values: a report of all rows and cost centres, month by month, actual and planned.

#include "comparison.h"

#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "project/change.h"
#include "project/entry.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostkennzahl.h"
#include "rows/wertart.h"
#include "rows/zeilenverwaltung.h"
#include "testing/testhost.h"
#include "values/wertecontent.h"

#include <sqlite3.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <unordered_map>

namespace {

using Block = TKostElementWerte::Block;

constexpr std::uint32_t Zeilen = 500; // every tenth is a key figure
constexpr std::uint32_t Bereiche = 5;
constexpr std::uint32_t ErsterBereich = 100'000;
constexpr std::int32_t Wertarten[] = {Wertart::Ist, Wertart::Plan};

void Check(bool holds, const char* what) {
    if (holds) return;
    std::fprintf(stderr, "%s failed\n", what);
    std::exit(2);
}

// A client with one fiscal year. 40 % of the pairs of cost type and cost centre have values.
class Mandantenjahr {
public:
    explicit Mandantenjahr(std::uint32_t stellen)
        : m_stellen(stellen) {
        InitQZExtentDll();
        Check(m_host.Mandant().GetProject(18, m_project.Out()).Ok(), "opening the project");
        UnitOfWork unit(m_host.Base());
        MakeJahr();
        MakeZeilen();
        MakeStellen();
        MakeWerte();
        Check(unit.Commit().Ok(), "the unit of work");
    }

    TKostKreis& Kreis() { return *m_project->GetKostKreis(0); }
    TKostWJ& Wj() { return *m_wj; }
    TKostWerteContent& Werte() { return *m_wj->GetWerteContent(); }
    const std::vector<std::uint32_t>& Stellen() const { return m_nummern; }
    std::string File() { return m_host.Base().File().Native(); }
    double Fragen() const { return static_cast<double>(Zeilen * m_nummern.size() * 24); }

private:
    void MakeJahr() {
        PtBase& base = m_host.Base();
        Ref<Topf> topf;
        Check(TopfManager(base).CreateTopf(m_host.Mandant().GetRecord(), topf).Ok(), "a partition");
        const auto record = MakeRef<KostWj>(base);
        record->m_dateBeginn = {2024, 1, 1};
        record->m_dateEnde = {2024, 12, 31};
        record->m_odTopf.SetReference(topf.Get());
        Kreis().GetRecord()->m_setWJ.Append(*record);
        Check(Kreis().GetRecord()->Store().Ok() && record->Store().Ok(), "the fiscal year");
        Check(Kreis().GetKostWJ(0, m_wj.Out()).Ok(), "opening the fiscal year");
    }

    // A key figure adds or divides two rows before it, which may be key figures as well.
    void MakeZeilen() {
        for (std::uint32_t nummer = 1; nummer <= Zeilen; ++nummer) {
            const bool kennzahl = nummer % 10 == 0;
            Ref<TKostZeile> zeile;
            Check(Kreis()
                      .GetZeilenVerwaltung()
                      ->CreateZeile(zeile.Out(), static_cast<std::int32_t>(nummer), kennzahl)
                      .Ok(),
                  "a row");
            if (!kennzahl) continue;
            const auto operand = [](std::uint32_t of) {
                return "<Term><Operation>Wert</Operation><Definition><Typ>Zeile</Typ><Zeile>" +
                       std::to_string(of) + "</Zeile></Definition></Term>";
            };
            const std::string formel = std::string("<Formeldefinition><Formel><Term><Operation>") +
                                       (nummer % 20 ? "Addition" : "Division") + "</Operation><Operanden>" +
                                       operand(nummer - 1) + operand(nummer > 10 ? nummer - 10 : 1) +
                                       "</Operanden></Term></Formel></Formeldefinition>";
            Check(ChangeRecord(
                      zeile->GetRecord(),
                      [&] { return zeile.As<TKostKennZahl>()->SetXmlFormelBlob(PtBlob::FromText(formel)); })
                      .Ok(),
                  "a formula");
        }
    }

    void MakeStellen() {
        TKostStellenVerwaltung& verwaltung = *Kreis().GetStellenVerwaltung();
        Ref<TKostStelle> stelle;
        for (std::uint32_t kst = 1; kst <= m_stellen; ++kst) {
            Check(verwaltung.CreateKostStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok(),
                  "a cost centre");
            m_nummern.push_back(kst);
        }
        for (std::uint32_t bereich = 0; bereich < Bereiche; ++bereich) {
            Check(
                verwaltung.CreateKostStelle(stelle.Out(), static_cast<std::int32_t>(ErsterBereich + bereich))
                    .Ok(),
                "an area");
            Check(ChangeRecord(stelle->GetKostenstelle(),
                               [&] {
                                   stelle->SetBereich(true);
                                   for (std::uint32_t i = 0; i < 200; ++i) {
                                       Ref<TKostStelle> teil;
                                       const std::uint32_t kst = (bereich * 200 + i) % m_stellen + 1;
                                       (void)verwaltung.Get(teil.Out(), static_cast<std::int32_t>(kst));
                                       stelle->GetKostenstelle()->m_setChildKST.Append(
                                           *teil->GetKostenstelle());
                                   }
                               })
                      .Ok(),
                  "its members");
            m_nummern.push_back(ErsterBereich + bereich);
        }
    }

    void MakeWerte() {
        for (std::uint32_t kst = 1; kst <= m_stellen; ++kst) {
            const auto record = MakeRef<KostWerteKSt>(m_host.Base());
            record->m_ulTopfWj = m_wj->TopfId();
            record->m_ulKSt = kst;
            double werte[12];
            for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
                if (zeile % 10 == 0 || (zeile * 7 + kst * 13) % 5 >= 2) continue;
                for (std::int32_t index : {Wertindex::Ist, Wertindex::Plan}) {
                    for (int monat = 0; monat < 12; ++monat)
                        werte[monat] = kst + zeile * 0.01 + monat + index;
                    for (const std::int32_t art : {0, 1})
                        record->SetValueRange(zeile, Wertindex::Art(index, art), werte, 12, "anna", 0);
                }
            }
            Check(record->Store().Ok(), "storing values");
        }
    }

    TestHost m_host;
    Ref<TKostProjectImp> m_project;
    Ref<TKostWJ> m_wj;
    std::uint32_t m_stellen;
    std::vector<std::uint32_t> m_nummern;
};

Mandantenjahr& Jahr(std::uint32_t stellen = 1000) {
    static std::map<std::uint32_t, std::unique_ptr<Mandantenjahr>> jahre;
    std::unique_ptr<Mandantenjahr>& jahr = jahre[stellen];
    if (!jahr) jahr = std::make_unique<Mandantenjahr>(stellen);
    return *jahr;
}

// Every cell by itself.
double Bericht(Mandantenjahr& jahr) {
    TKostWerteContent& werte = jahr.Werte();
    double summe = 0, wert = 0;
    Ref<TKostErgebnis> ergebnis;
    for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
        for (const std::uint32_t kst : jahr.Stellen()) {
            for (std::int32_t monat = 0; monat < 12; ++monat) {
                for (const std::int32_t wertart : Wertarten) {
                    (void)werte.GetErgebnisWerte(ergebnis.Out(), zeile, kst, 0, PeriodeWert::Monat, wertart);
                    if (ergebnis &&
                        ergebnis->GetElementWert(wert, TKostElementWerte::ZeileVariabel, monat).Ok())
                        summe += wert;
                }
            }
        }
    }
    return summe;
}

// One row for all cost centres at a time.
double Bericht(TKostWerteContent& werte, const std::vector<std::uint32_t>& stellen) {
    double summe = 0;
    std::vector<const Block*> bloecke(stellen.size());
    for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
        for (const std::int32_t wertart : Wertarten) {
            werte.GetErgebnisWerte(zeile, stellen, 0, PeriodeWert::Monat, wertart, bloecke);
            for (const Block* block : bloecke) {
                for (std::size_t monat = 0; block && monat < 12; ++monat)
                    summe += (*block)[TKostElementWerte::ZeileVariabel][monat];
            }
        }
    }
    return summe;
}

struct Schluessel {
    std::uint32_t zeile, kst;
    std::int32_t wertart;
    bool operator==(const Schluessel&) const = default;
};
struct Streuung {
    std::size_t operator()(const Schluessel& key) const {
        return std::hash<std::uint64_t>()((std::uint64_t{key.zeile} << 34) ^ (std::uint64_t{key.kst} << 2) ^
                                          static_cast<std::uint64_t>(key.wertart));
    }
};
using Tabelle = std::unordered_map<Schluessel, Block, Streuung>;

Tabelle Fertige(Mandantenjahr& jahr) {
    Tabelle tabelle;
    std::vector<const Block*> bloecke(jahr.Stellen().size());
    for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
        for (const std::int32_t wertart : Wertarten) {
            jahr.Werte().GetErgebnisWerte(zeile, jahr.Stellen(), 0, PeriodeWert::Monat, wertart, bloecke);
            for (std::size_t i = 0; i < bloecke.size(); ++i) {
                if (bloecke[i]) tabelle[{zeile, jahr.Stellen()[i], wertart}] = *bloecke[i];
            }
        }
    }
    return tabelle;
}

Side Zellenweise(std::uint32_t stellen) {
    Mandantenjahr& jahr = Jahr(stellen);
    benchmark::DoNotOptimize(Bericht(jahr));
    return {[&jahr] { benchmark::DoNotOptimize(Bericht(jahr)); }, jahr.Fragen()};
}

const Comparison zellen(
    "a report cell by cell, against a table of finished results", 1.5, [] { return Zellenweise(1000); },
    []() -> Side {
        Mandantenjahr& jahr = Jahr();
        auto tabelle = std::make_shared<Tabelle>(Fertige(jahr));
        return {[&jahr, tabelle] {
                    double summe = 0;
                    for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
                        for (const std::uint32_t kst : jahr.Stellen()) {
                            for (std::size_t monat = 0; monat < 12; ++monat) {
                                for (const std::int32_t wertart : Wertarten) {
                                    const auto found = tabelle->find({zeile, kst, wertart});
                                    if (found != tabelle->end())
                                        summe += found->second[TKostElementWerte::ZeileVariabel][monat];
                                }
                            }
                        }
                    }
                    benchmark::DoNotOptimize(summe);
                },
                jahr.Fragen()};
    });

Side Zeilenweise() {
    Mandantenjahr& jahr = Jahr();
    benchmark::DoNotOptimize(Bericht(jahr.Werte(), jahr.Stellen()));
    return {[&jahr] { benchmark::DoNotOptimize(Bericht(jahr.Werte(), jahr.Stellen())); }};
}

const Comparison zeilen("a report row by row, against a loop over the same numbers", 5, Zeilenweise,
                        []() -> Side {
                            auto bloecke = std::make_shared<std::vector<Block>>();
                            for (const auto& [key, block] : Fertige(Jahr())) bloecke->push_back(block);
                            return {[bloecke] {
                                double summe = 0;
                                for (const Block& block : *bloecke) {
                                    for (std::size_t monat = 0; monat < 12; ++monat)
                                        summe += block[TKostElementWerte::ZeileVariabel][monat];
                                }
                                benchmark::DoNotOptimize(summe);
                            }};
                        });

// The sums of cost centres, areas and months that a report shows, as a database computes them.
Side Datenbank() {
    Mandantenjahr& jahr = Jahr();
    std::shared_ptr<sqlite3> database;
    sqlite3* opened = nullptr;
    Check(sqlite3_open_v2(jahr.File().c_str(), &opened, SQLITE_OPEN_READONLY, nullptr) == SQLITE_OK,
          "opening by hand");
    database.reset(opened, sqlite3_close);
    return {[database] {
        sqlite3_stmt* rows = nullptr;
        Check(sqlite3_prepare_v2(
                  database.get(),
                  "SELECT m_ulZeile, m_ulKSt, m_wArt / 16, SUM(m_dWerte_0), SUM(m_dWerte_1), "
                  "SUM(m_dWerte_2), SUM(m_dWerte_3), SUM(m_dWerte_4), SUM(m_dWerte_5), SUM(m_dWerte_6), "
                  "SUM(m_dWerte_7), SUM(m_dWerte_8), SUM(m_dWerte_9), SUM(m_dWerte_10), "
                  "SUM(m_dWerte_11) FROM KostWerteKSt JOIN KostWerteKSt_m_setZeileWert ON owner = id "
                  "GROUP BY m_ulZeile, m_ulKSt, m_wArt / 16",
                  -1, &rows, nullptr) == SQLITE_OK,
              "the question");
        double summe = 0;
        while (sqlite3_step(rows) == SQLITE_ROW) {
            for (int monat = 0; monat < 12; ++monat) summe += sqlite3_column_double(rows, monat + 3);
        }
        sqlite3_finalize(rows);
        benchmark::DoNotOptimize(summe);
    }};
}

const Comparison geladen("a report of a loaded year, against the database", 0.05, Zeilenweise, Datenbank);

const Comparison laden(
    "a report with loading the year, against the database", 1,
    []() -> Side {
        Mandantenjahr& jahr = Jahr();
        return {[&jahr] {
            TKostWerteContent werte(jahr.Wj());
            benchmark::DoNotOptimize(Bericht(werte, jahr.Stellen()));
        }};
    },
    Datenbank);

const Comparison buchung(
    "a report after one posting, against one without", 2,
    []() -> Side {
        Mandantenjahr& jahr = Jahr();
        Side side = Zellenweise(1000);
        side.prepare = [&jahr] {
            Ref<TKostWerteKSt> werte;
            Check(jahr.Werte().LockQZWerteKSt(7, werte.Out(), false).Ok(), "locking values");
            (void)werte->SetVal(1, 1, 0, 1, true, "anna", DestBuchung);
            Check(jahr.Werte().SaveQZWerteKSt(7).Ok(), "saving values");
            (void)jahr.Werte().UnLockQZWerteKSt(werte.Get());
        };
        return side;
    },
    [] { return Zellenweise(1000); });

// All cost centres carry their values into a second year.
Mandantenjahr& MitFolgejahr() {
    static Mandantenjahr jahr(1000);
    static const bool isReady = [] {
        TKostKreis& kreis = jahr.Kreis();
        UnitOfWork unit(*kreis.GetMandantBase());
        for (const Ref<TKostStelle>& stelle : std::vector(kreis.GetStellenVerwaltung()->Alle()))
            Check(ChangeRecord(stelle->GetKostenstelle(), [&] { stelle->SetVortrag(true); }).Ok(),
                  "a cost centre");
        Check(kreis.CreateWJ({2025, 1, 1}, {2025, 12, 31}, false, false).Ok(), "the second year");
        return unit.Commit().Ok();
    }();
    Check(isReady, "the second year");
    return jahr;
}

const Comparison vortrag(
    "bringing a year forward, against storing what it brings", 1.5,
    []() -> Side {
        TKostKreis& kreis = MitFolgejahr().Kreis();
        return {[&kreis] { Check(kreis.UpdateVortrag2(0, false, true).Ok(), "the carry-forward"); }};
    },
    []() -> Side {
        TKostKreis& kreis = MitFolgejahr().Kreis();
        Check(kreis.UpdateVortrag2(0, false, true).Ok(), "the carry-forward");
        TKostWerteKStContent& werte = kreis.AlleWJ()[1]->GetWerteContent()->Werte();
        auto vortraege = std::make_shared<std::unordered_map<std::uint32_t, std::vector<KostZeileWert>>>();
        Check(werte
                  .ChangeAll([&](TKostWerteKSt& each) {
                      const auto& record = *each.GetRecord();
                      (*vortraege)[record.m_ulKSt] = {record.m_setZeileWert.begin(),
                                                      record.m_setZeileWert.end()};
                      return Status();
                  })
                  .Ok(),
              "reading the carry-forward");
        return {[&werte, vortraege] {
            Check(werte
                      .ChangeAll([&](TKostWerteKSt& each) {
                          (void)each.ResetVortrag();
                          for (const KostZeileWert& wert : (*vortraege)[each.GetRecord()->m_ulKSt])
                              (void)each.SetVortrag(wert.m_ulZeile, wert.m_wArt,
                                                    wert.m_dWerte[TKostElementWerte::Vortrag]);
                          return Status();
                      })
                      .Ok(),
                  "storing the carry-forward");
        }};
    });

const Comparison wachstum(
    "a cell among 5,000 cost centres, against one among 100", 1.5, [] { return Zellenweise(5000); },
    [] { return Zellenweise(100); });

} // namespace

// A client with one fiscal year: empty, or full of values.
#pragma once

#include "hand.h"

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

#include <map>
#include <memory>

// Builds a client in the database of a test host and leaves it ready to be measured. The base
// constructor opens the project and creates the year 2024; the derived one then writes rows, cost
// centres, areas and values in one unit of work. The accessors hand out references into what the
// object holds, so they are good only while it lives. Jahr keeps finished clients in a static map,
// so callers that ask for the same size share one client and see one another's changes.
constexpr std::uint32_t Zeilen = 500; // every tenth is a key figure
constexpr std::uint32_t Bereiche = 5;
// Cost centres are numbered from 1 on and areas come from the same NeueStelle, so the two stay
// apart as long as there are fewer than 100,000 cost centres.
constexpr std::uint32_t ErsterBereich = 100'000;
constexpr std::int32_t Wertarten[] = {Wertart::Ist, Wertart::Plan};

// Its rows, cost centres and values come from those who derive from it.
class Mandant2024 {
public:
    // The order is fixed: Kreis() goes through m_project, so the project must be open first, and
    // the year must exist before it can be fetched into m_wj. The && skips the fetch if creating
    // the year fails.
    Mandant2024() {
        InitQZExtentDll();
        Check(m_host.Mandant().GetProject(18, m_project.Out()).Ok(), "opening the project");
        Check(Kreis().CreateWJ({2024, 1, 1}, {2024, 12, 31}, false, false).Ok() &&
                  Kreis().GetKostWJ(0, m_wj.Out()).Ok(),
              "the fiscal year");
    }

    TKostKreis& Kreis() { return *m_project->GetKostKreis(0); }
    TKostWJ& Wj() { return *m_wj; }
    TKostWerteContent& Werte() { return *m_wj->GetWerteContent(); }
    PtBase& Base() { return m_host.Base(); }
    std::string File() { return m_host.Base().File().Native(); }

protected:
    Ref<TKostZeile> NeueZeile(std::uint32_t nummer, bool kennzahl = false) {
        Ref<TKostZeile> zeile;
        Check(Kreis()
                  .GetZeilenVerwaltung()
                  ->CreateZeile(zeile.Out(), static_cast<std::int32_t>(nummer), kennzahl)
                  .Ok(),
              "a row");
        return zeile;
    }
    Ref<TKostStelle> NeueStelle(std::uint32_t nummer) {
        Ref<TKostStelle> stelle;
        Check(Kreis()
                  .GetStellenVerwaltung()
                  ->CreateKostStelle(stelle.Out(), static_cast<std::int32_t>(nummer))
                  .Ok(),
              "a cost centre");
        return stelle;
    }
    // Only prepares the record in memory, stamped with the year and the cost centre. The caller
    // fills it and calls Store, as MakeWerte does.
    Ref<KostWerteKSt> NeueWerte(std::uint32_t kst) {
        const auto record = MakeRef<KostWerteKSt>(m_host.Base());
        record->m_ulTopfWj = m_wj->TopfId();
        record->m_ulKSt = kst;
        return record;
    }

    // Declared before the references below, so it is destroyed after they have let go of their
    // objects.
    TestHost m_host;

private:
    Ref<TKostProjectImp> m_project;
    Ref<TKostWJ> m_wj;
};

// 40 % of the pairs of cost type and cost centre have values.
class Mandantenjahr : public Mandant2024 {
public:
    // The number must be at least 1, because AddBereich takes a remainder by it.
    explicit Mandantenjahr(std::uint32_t stellen)
        : m_stellen(stellen) {
        UnitOfWork unit(m_host.Base());
        MakeZeilen();
        MakeStellen();
        MakeWerte();
        Check(unit.Commit().Ok(), "the unit of work");
    }

    // Key figures have no values of their own. For the other rows the remainder decides: row 1 and
    // cost centre 1 give 7 + 13 = 20, remainder 0, so values; row 2 gives 27, remainder 2, so
    // none.
    static bool HatWerte(std::uint32_t zeile, std::uint32_t kst) {
        return zeile % 10 != 0 && (zeile * 7 + kst * 13) % 5 < 2;
    }
    const std::vector<std::uint32_t>& Stellen() const { return m_nummern; }
    // An area of so many cost centres, from one on, which is counted from 0.
    void AddBereich(std::uint32_t nummer, std::uint32_t erste, std::uint32_t anzahl) {
        const Ref<TKostStelle> bereich = NeueStelle(nummer);
        const auto add = [&] {
            bereich->SetBereich(true);
            // The remainder keeps the number looked up between 1 and m_stellen, where MakeStellen
            // has created a cost centre. With 1,000 of them, erste 800 and i 199 give 1000; one
            // step further would start again at 1.
            for (std::uint32_t i = 0; i < anzahl; ++i) {
                Ref<TKostStelle> teil;
                (void)Kreis().GetStelle(teil.Out(), static_cast<std::int32_t>((erste + i) % m_stellen + 1));
                bereich->GetKostenstelle()->m_setChildKST.Append(*teil->GetKostenstelle());
            }
        };
        Check(ChangeRecord(bereich->GetKostenstelle(), add).Ok(), "its members");
        m_nummern.push_back(nummer);
    }
    double Fragen() const { return static_cast<double>(Zeilen * m_nummern.size() * 24); }

private:
    // A key figure adds or divides two rows before it, which may be key figures as well.
    void MakeZeilen() {
        // Ascending order matters, since a formula names only rows with smaller numbers, which
        // exist by then. Row 10 adds rows 9 and 1, row 20 divides rows 19 and 10, row 30 adds rows
        // 29 and 20, so the key figures form a chain fifty long.
        for (std::uint32_t nummer = 1; nummer <= Zeilen; ++nummer) {
            const bool kennzahl = nummer % 10 == 0;
            const Ref<TKostZeile> zeile = NeueZeile(nummer, kennzahl);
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
        for (std::uint32_t kst = 1; kst <= m_stellen; ++kst) {
            (void)NeueStelle(kst);
            m_nummern.push_back(kst);
        }
        // Comes after the loop, since an area looks up its members. With 1,000 cost centres the
        // areas cover 1 to 200, 201 to 400 and so on up to 1000, without overlap.
        for (std::uint32_t i = 0; i < Bereiche; ++i) AddBereich(ErsterBereich + i, i * 200, 200);
    }

    // One record for each cost centre collects the values of its rows and is stored once.
    void MakeWerte() {
        for (std::uint32_t kst = 1; kst <= m_stellen; ++kst) {
            const auto record = NeueWerte(kst);
            double werte[12];
            for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
                if (!HatWerte(zeile, kst)) continue;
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

    std::uint32_t m_stellen;
    std::vector<std::uint32_t> m_nummern;
};

// Made once for each number of cost centres.
inline Mandantenjahr& Jahr(std::uint32_t stellen = 1000) {
    static std::map<std::uint32_t, std::unique_ptr<Mandantenjahr>> jahre;
    // A reference to the entry, so that the assignment below fills the map. If the constructor
    // throws, the entry stays null and the next call tries again.
    std::unique_ptr<Mandantenjahr>& jahr = jahre[stellen];
    if (!jahr) jahr = std::make_unique<Mandantenjahr>(stellen);
    return *jahr;
}

// A client with one fiscal year that is full of values.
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

constexpr std::uint32_t Zeilen = 500; // every tenth is a key figure
constexpr std::uint32_t Bereiche = 5;
constexpr std::uint32_t ErsterBereich = 100'000;
constexpr std::int32_t Wertarten[] = {Wertart::Ist, Wertart::Plan};

// 40 % of the pairs of cost type and cost centre have values.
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

// Made once for each number of cost centres.
inline Mandantenjahr& Jahr(std::uint32_t stellen = 1000) {
    static std::map<std::uint32_t, std::unique_ptr<Mandantenjahr>> jahre;
    std::unique_ptr<Mandantenjahr>& jahr = jahre[stellen];
    if (!jahr) jahr = std::make_unique<Mandantenjahr>(stellen);
    return *jahr;
}

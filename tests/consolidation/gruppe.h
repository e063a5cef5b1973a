// A group and its companies, filled by a few lines: client 10010 adds up the clients 4711 and 4712. It is 15
// March 2024.
#pragma once

#include "consolidation/konsolidierung.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/monatjahr.h"
#include "kosthost.h"
#include "postings/belege.h"
#include "project/change.h"
#include "project/kostwj.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"

#include <gmock/gmock.h>

// Months of a fiscal year, its first one first; what is missing is 0.
using Monate = std::vector<double>;

// A unit of a client. Months and years are asked for by any date in them.
class Firma {
public:
    // Keeps just the host and two numbers and looks up the client, unit or year with each call. So
    // a Firma can be made before its client is added to the host, and a const one can still change
    // what the client has. Units count from 0: 1 is the second one.
    Firma(TestHost& host, std::uint32_t nummer, std::int32_t kreisNr = 0)
        : m_host(host)
        , m_nummer(nummer)
        , m_kreisNr(kreisNr) {}

    std::uint32_t Nummer() const { return m_nummer; }
    std::int32_t KreisNr() const { return m_kreisNr; }
    // Lent: the client keeps its project.
    TKostProjectImp& Projekt() const {
        Ref<TMandant> mandant;
        Ref<TKostProjectImp> projekt;
        EXPECT_EQ(m_host.Manager().GetMandant(m_nummer, mandant.Out()), 0);
        EXPECT_EQ(mandant->GetProject(18, projekt.Out()), 0);
        return *projekt;
    }
    TKostKreis& Kreis() const { return *Projekt().GetKostKreis(m_kreisNr); }
    Ref<TKostWJ> Wj(const PtDate& datum) const {
        Ref<TKostWJ> wj;
        EXPECT_EQ(Kreis().GetKostWJAt(datum, wj.Out()), 0);
        return wj;
    }

    // A fiscal year behind the others, of both units.
    void Jahr(const PtDate& beginn, std::int32_t monate = 12) const {
        // The last day of the last month: 12 months from 1 January 2024 move the start by 11 to 1
        // December, which gives 31 December 2024.
        const PtDate ende = TMonatJahr::LetzterTag(TMonatJahr::Verschoben(beginn, monate - 1));
        // Goes through the project and not the unit, so a Firma for the second unit needs no Jahr
        // of its own.
        EXPECT_EQ(Projekt().CreateWj(beginn, ende, nullptr, 0, 0, false), 0);
    }
    void Zeile(
        std::int32_t nummer, std::int32_t art = TKostZeile::Kostenart,
        const std::function<void(TKostArt&)>& change = [](TKostArt&) {}) const {
        EXPECT_EQ(Kreis().GetZeilenVerwaltung()->CreateZeile(static_cast<std::uint32_t>(nummer), art,
                                                             [&](TKostZeile& zeile) {
                                                                 // Rows of another kind are no TKostArt: the cast
                                                                 // gives null and `change` is not called for them.
                                                                 if (auto* const neu =
                                                                         dynamic_cast<TKostArt*>(&zeile))
                                                                     change(*neu);
                                                                 return Status();
                                                             }),
                  0);
    }
    void Stelle(
        std::uint32_t nummer, const std::function<void(TKostStelle&)>& change = [](TKostStelle&) {}) const {
        EXPECT_EQ(Kreis().GetStellenVerwaltung()->CreateKostStelle(nummer,
                                                                   [&](TKostStelle& stelle) {
                                                                       change(stelle);
                                                                       return Status();
                                                                   }),
                  0);
    }

    // A posted voucher, in a batch of its own.
    void Buche(const PtDate& monat, std::uint32_t kst, std::uint32_t zeile, double betrag,
               std::int32_t wertart = Belegwert::Variabel) const {
        const Ref<TKostWJ> wj = Wj(monat);
        TKostBuchungsstapelWJ alle(*wj);
        Ref<TKostBuchungsstapel> stapel;
        // The number of batches so far goes into the name, which sets the batches of one year
        // apart. An ASSERT leaves only this method; the test itself goes on after the failure.
        ASSERT_EQ(alle.AddBuchungsstapel(stapel.Out(), "Stapel " + PtString(alle.GetNum()),
                                         wj->PeriodeOf(monat), Kostenrechnung),
                  0);
        KostEingabePuffer eingabe;
        // The voucher is dated on the first of the month, whichever day was passed in.
        eingabe.BelegDatum.Aendere({monat.m_sJahr, monat.m_bMonat, 1});
        eingabe.KostenArt.Aendere(zeile);
        eingabe.KostenStelle.Aendere(kst);
        eingabe.Wertart.Aendere(wertart);
        eingabe.SetBetrag(betrag);
        Ref<TKostBelegI> beleg;
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*stapel)->GetNew(beleg.Out()), 0);
        // The input has to be taken over before posting, since BucheUndAktualisiere is given
        // nothing itself.
        ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
        ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    }
    // Values without vouchers: variable amounts, or others (0 fixed, 2 quantities).
    void Setze(const PtDate& jahr, std::uint32_t kst, std::uint32_t zeile, const Monate& monate,
               std::int32_t index = Wertindex::Plan, std::uint16_t art = 1) const {
        const Ref<TKostWJ> wj = Wj(jahr);
        Wertelauf lauf(*wj);
        TKostWerteKSt* const werte = lauf.Werte(kst);
        ASSERT_TRUE(werte);
        // Hands over as many months as the list has, beginning with the first of the fiscal year:
        // {90, 90} sets two.
        EXPECT_EQ(werte->SetValRange(zeile, art, index, monate.data(),
                                     static_cast<std::int32_t>(monate.size()), DestBuchung),
                  0);
        EXPECT_EQ(lauf.Commit(), 0);
    }

    // What reports show: whole amounts, or quantities, up to the last month that has some.
    Monate Betraege(const PtDate& jahr, std::uint32_t kst, std::uint32_t zeile,
                    const Wertfrage& frage = {}) const {
        return Frage(jahr, kst, zeile, frage,
                     {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel});
    }
    Monate Mengen(const PtDate& jahr, std::uint32_t kst, std::uint32_t zeile,
                  const Wertfrage& frage = {}) const {
        return Frage(jahr, kst, zeile, frage, {TKostElementWerte::ZeileMenge});
    }
    Monate Plan(const PtDate& jahr, std::uint32_t kst, std::uint32_t zeile,
                std::int32_t alternative = 0) const {
        return Betraege(jahr, kst, zeile, {.alternative = alternative, .wertart = Wertart::Plan});
    }

private:
    // Adds up the asked rows month by month and cuts the zeros at the end. Zeros before a value
    // stay, so -7 in March alone reads {0, 0, -7}, while 100 and 20 in the first two months read
    // {100, 20}. A year without any values gives an empty list, the same as one full of zeros.
    Monate Frage(const PtDate& jahr, std::uint32_t kst, std::uint32_t zeile, const Wertfrage& frage,
                 std::initializer_list<std::int32_t> zeilen) const {
        Ref<TKostErgebnis> ergebnis;
        (void)Wj(jahr)->GetWerteContent()->GetErgebnisWerte(ergebnis.Out(), zeile, kst, frage);
        Monate monate;
        // A missing result ends the loop before its first round. The status of the query is
        // dropped above, so a failed query looks like no values here.
        for (std::int32_t monat = 0; ergebnis && ergebnis->HasWerte() && monat < 12; ++monat) {
            monate.push_back(0);
            for (const std::int32_t each : zeilen) {
                double wert = 0;
                EXPECT_EQ(ergebnis->GetElementWert(wert, each, monat), 0);
                monate.back() += wert;
            }
        }
        while (!monate.empty() && monate.back() == 0) monate.pop_back();
        return monate;
    }

    // A reference, so the host has to outlive the Firma.
    TestHost& m_host;
    std::uint32_t m_nummer;
    std::int32_t m_kreisNr;
};

// The clients have nothing yet. `Beginne` gives one a fiscal year, cost types 400 and 410 and cost centres
// 100 and 200; `Nimm` makes it a member, until `Entferne`.
class Gruppe : public testing::Test {
protected:
    Gruppe() {
        for (const Firma* const firma : {&a, &b}) host.AddMandant(firma->Nummer(), "Tochter GmbH");
    }

    static void Beginne(const Firma& firma, const PtDate& beginn = {2024, 1, 1}, std::int32_t monate = 12) {
        firma.Jahr(beginn, monate);
        // Group and members get the same numbers, so with KStZuordnung::Gleich a value finds its
        // row and its cost centre in the group.
        for (const std::int32_t zeile : {400, 410}) firma.Zeile(zeile);
        for (const std::uint32_t kst : {100u, 200u}) firma.Stelle(kst);
    }
    // All three for 2024, with all cost centres of the members.
    void BeginneAlle() {
        for (const Firma* const firma : {&gruppe, &a, &b}) Beginne(*firma);
        Nimm(a);
        Nimm(b);
    }
    // The defaults take in the whole range of numbers up to nine digits and leave them as they
    // are. May be called again for another unit of the same client, which adds a range to the
    // member who is already there.
    void Nimm(const Firma& firma, std::uint32_t von = 1, std::uint32_t bis = 999'999'999,
              std::uint32_t ziel = 0, KStZuordnung zuordnung = KStZuordnung::Gleich) {
        EXPECT_EQ(EditObject(gruppe.Kreis(), [&] { (void)gruppe.Kreis().SetKonsolidiert(true); }), 0);
        // Lives only until the end of this method. Settings can be saved by the object that was
        // opened first, so one that stayed alive would keep the next Nimm or Entferne from saving.
        TKostKonsolidierung einstellungen(gruppe.Kreis());
        Ref<TKostKonsMandant> mandant;
        EXPECT_GE(einstellungen.AddMandant(mandant.Out(), firma.Nummer()), 0);
        // The way of mapping belongs to the member and not to the range: another Nimm for the same
        // client changes it for his earlier ranges, too.
        mandant->SetKStMapping(zuordnung);
        KostKonEntry* eintrag = nullptr;
        EXPECT_GE(mandant->AddEntry(eintrag), 1);
        // Unit, then start, then end. A second unit set too late would be held against the ranges
        // of unit 0, and an end without a start is refused.
        EXPECT_EQ(eintrag->SetKreis(firma.KreisNr()), 0);
        EXPECT_EQ(eintrag->SetVonKSt(von), 0);
        EXPECT_EQ(eintrag->SetBisKSt(bis), 0);
        if (ziel) {
            EXPECT_EQ(eintrag->SetDestKSt(ziel), 0);
        }
        EXPECT_EQ(einstellungen.Save2DB(false), 0);
    }
    void Entferne(const Firma& firma) {
        TKostKonsolidierung einstellungen(gruppe.Kreis());
        Ref<TKostKonsMandant> ehemaliger;
        ASSERT_EQ(einstellungen.GetMandant(ehemaliger.Out(), firma.Nummer()), 0);
        // The entries behind move up, so position 0 is removed until there is none left. A member
        // saved without ranges is no member any more.
        while (ehemaliger->RemoveEntry(0).Ok()) {
        }
        ASSERT_EQ(einstellungen.Save2DB(false), 0);
    }
    Status Konsolidiere(const Konsolidierungsauftrag& auftrag = {.von = {2024, 1, 0}, .bis = {2024, 12, 0}}) {
        // A new settings object for the run, so it works with the members as they were last saved.
        return TKostKonsolidierung(gruppe.Kreis()).Konsolidiere(auftrag);
    }

    // Declared before the companies, which keep a reference to it: members are made in this order
    // and destroyed in the reverse one.
    KostHost host;
    const Firma gruppe{host, 10010}, a{host, 4711}, b{host, 4712};
};

// Days at random: ten things that people do, half of them at other workstations, while a host has everything
// open. After each of them it shows what a new host shows, and what was undone or done again has left all
// else as it was.
//
// Other days: `KETTEN=5000 build/release/tests/test_workstations --gtest_filter=*Zufallstag*` tries the first
// 5000, and `--gtest_filter=*/4711` one of them.

#include "arbeitstag.h"
#include "planning/detailplandatei.h"
#include "project/tkostprojectimp.h"
#include "reconciliation/abstimmung.h"

#include <random>

namespace {

// The parameter is the seed of a whole day and also picks the kind of client, so one number is
// enough to repeat a failing day.
class Zufallstag : public Arbeitstag, public testing::WithParamInterface<std::uint32_t> {
protected:
    // What shows behind it: something else, perhaps; what was there before; the same when it is done again.
    enum Folge { Neues, WieVorher, BeimZweitenMalGleich };
    // With Neues, the open host merely has to agree with a new one. The other two values add a
    // second comparison, made at the end of each step of the test.
    struct Handlung {
        const char* name;
        void (Zufallstag::*tue)();
        Folge folge = Neues;
    };
    // A deed is sent to a colleague as its index in this table, and drawn by index as well. A new
    // entry therefore changes which days the seeds give. The three that need the other client must
    // stay last, because Anzahl cuts them off the end.
    static std::span<const Handlung> Handlungen() {
        static constexpr Handlung alle[] = {
            {"posts", &Zufallstag::Bucht},
            {"posts a quantity", &Zufallstag::BuchtMenge},
            {"posts an allocation", &Zufallstag::BuchtUmlage},
            {"corrects a voucher", &Zufallstag::Korrigiere},
            {"deletes a voucher", &Zufallstag::Loesche},
            {"plans a month", &Zufallstag::PlaneMonat},
            {"plans a year", &Zufallstag::PlaneJahr},
            {"changes the detail plan", &Zufallstag::PlaneLeim},
            {"names a row", &Zufallstag::BenenneZeile},
            {"names a cost centre", &Zufallstag::BenenneStelle},
            {"changes formulas", &Zufallstag::TauscheFormeln},
            {"changes the fixed share", &Zufallstag::AendereFixanteil},
            {"settles a cost centre", &Zufallstag::RechneAb},
            {"changes an area", &Zufallstag::AendereBereich},
            {"moves the forecast date", &Zufallstag::SetzePrognose},
            {"closes months", &Zufallstag::Schliesse},
            {"enters what recurs", &Zufallstag::BuchtDauernd},
            {"changes a loan", &Zufallstag::AendereKredit},
            {"changes a risk", &Zufallstag::AendereRisiko},
            {"makes or deletes an alternative", &Zufallstag::AendereAlternative},
            {"makes the alternative the plan", &Zufallstag::UebernimmAlternative},
            {"plans the next year anew", &Zufallstag::RechnePlan, BeimZweitenMalGleich},
            {"lets a cost centre carry forward", &Zufallstag::AendereVortrag},
            {"plans a row in percent or no longer", &Zufallstag::StelleUm},
            {"journalises a month and opens it", &Zufallstag::Journalisiere},
            {"makes the next year shorter, and long again", &Zufallstag::KuerzeJahr},
            {"checks all", &Zufallstag::Pruefe, WieVorher},
            {"allocates", &Zufallstag::LegeUm, BeimZweitenMalGleich},
            {"brings all forward again", &Zufallstag::BringeVor, WieVorher},
            {"posts and undoes it", &Zufallstag::BucheUndNimmZurueck, WieVorher},
            {"posts what recurs and undoes it", &Zufallstag::BucheMonat, WieVorher},
            {"copies the plan and deletes the copy", &Zufallstag::KopierePlan, WieVorher},
            {"makes a cost centre and deletes it", &Zufallstag::LegeStelleAn, WieVorher},
            {"makes a row and deletes it", &Zufallstag::LegeZeileAn, WieVorher},
            {"makes a year and deletes it", &Zufallstag::LegeJahrAn, WieVorher},
            {"exchanges the units twice", &Zufallstag::TauscheKreise, WieVorher},
            {"exports the detail plan and imports it", &Zufallstag::ReicheLeimWeiter, WieVorher},
            // Where there is another client:
            {"posts there", &Zufallstag::BuchtInTochter},
            {"plans there", &Zufallstag::PlaneTochter},
            {"consolidates", &Zufallstag::Konsolidiere, BeimZweitenMalGleich},
        };
        return alle;
    }

    Zufallstag()
        : Arbeitstag(Mandant()) {
        // This runs in the colleague's process. The order "7 123" means entry 7 of the table with
        // seed 123, and Tue then does just what it would have done in the host.
        Beginne([this](const std::string& auftrag) {
            std::istringstream text(auftrag);
            std::size_t welche = 0;
            std::uint32_t zufall = 0;
            text >> welche >> zufall;
            Tue(Handlungen()[welche], zufall);
        });
    }

    // Seeds 1, 2 and 3 give the kinds 1, 2 and 0, so three days in a row cover all three.
    static Mandantenart Mandant() { return static_cast<Mandantenart>(GetParam() % 3); }
    // Of the 40 entries, a client that does not consolidate draws from the first 37.
    static std::size_t Anzahl() { return Handlungen().size() - (Mandant() == Konsolidierend ? 0 : 3); }

    // Gives 0 to grenze - 1. A grenze of 0 would divide by zero, so whoever draws from something
    // that may be empty has to check first. The plain remainder is used instead of a standard
    // distribution, whose results may differ between libraries.
    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    // Returns a copy, so a temporary array may be passed in.
    template<class C> auto Eines(const C& viele) {
        return *std::next(std::begin(viele), Bis(std::size(viele)));
    }
    // From 0.01 to 200.00, so an amount is not zero.
    double Betrag() { return (1 + Bis(20'000)) / 100.0; }
    // January to June. July stays free for the deeds that post there and undo it.
    std::int32_t Monat() { return static_cast<std::int32_t>(1 + Bis(6)); }
    std::uint32_t Kst() { return Eines(std::array{Werk, Lager, Laden}); }
    std::uint32_t Kostenart() { return Eines(std::array{Umsatz, Provision, Lizenzen, Leim, Lohn}); }
    Ref<TKostStelle> FindStelle(std::uint32_t nummer) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)), 0);
        return stelle;
    }

    // Whoever does it, the same happens.
    void Tue(const Handlung& handlung, std::uint32_t zufall) {
        // Seeding anew for each deed makes its details depend on the number passed in and not on
        // earlier draws. That is why host and colleague do the same thing, and why a deed done a
        // second time draws the same values again.
        m_zufall.seed(zufall);
        (this->*handlung.tue)();
    }

    // --- vouchers

    PtDate Datum() { return {Bis(4) ? 2024 : 2023, Monat(), 5}; }
    // The result is dropped here and in many deeds below: a posting may be refused, for instance.
    // What counts is that the open host and a new one agree afterwards.
    void Bucht() { (void)Buche({Betrag(), Kst(), Kostenart(), Datum()}); }
    void BuchtMenge() { (void)Buche({Betrag(), Kst(), Stunden, Datum(), 4}); }
    void BuchtUmlage() {
        KostEingabePuffer eingabe(false, true);
        eingabe.BelegDatum.Aendere({2024, 2, 5});
        eingabe.Betrag.Aendere(Betrag());
        eingabe.UmlageKSt.Aendere(std::uint32_t{Lager});
        // Lager is left out of this draw because it already stands in UmlageKSt; the two are thus
        // different cost centres.
        eingabe.KostenStelle.Aendere(std::uint32_t{Eines(std::array{Werk, Laden})});
        eingabe.Wertart.Aendere(7);
        (void)Buche(Stapel({2024, 2, 1}, TKostBuchungsstapelWJ::Umlagen), eingabe);
    }
    // Comes back empty when the month has no batch or the batch has no vouchers, and callers must
    // test for that. The check on anzahl also keeps Bis from being called with 0.
    Ref<TKostBelegI> FindBeleg() {
        const Ref<TKostBuchungsstapel> stapel = Stapel(Datum());
        Ref<TKostBelegI> beleg;
        const auto anzahl = static_cast<std::size_t>(stapel ? stapel->GetCountBelege() : 0);
        if (anzahl)
            (void)MakeRef<TKostBuchBelege>(*stapel)->GetAt(beleg.OutObject(),
                                                           static_cast<std::int32_t>(Bis(anzahl)));
        return beleg;
    }
    // Each step depends on the one before: the voucher is opened for change, then takes over the
    // new amount, and is posted only if both went well.
    void Korrigiere() {
        const Ref<TKostBelegI> beleg = FindBeleg();
        if (!beleg || !beleg->Aendere().Ok()) return;
        KostEingabePuffer eingabe;
        eingabe.SetBetrag(Betrag());
        if (beleg->UpdateEingabe(eingabe).Ok()) (void)beleg->BucheUndAktualisiere();
    }
    void Loesche() {
        if (const Ref<TKostBelegI> beleg = FindBeleg()) (void)beleg->Loesche();
    }
    void BucheUndNimmZurueck() {
        const Ref<TKostBuchungsstapel> stapel = Stapel({2024, 7, 1});
        // Datum goes no further than June, so the random postings above do not land in the batch
        // that is deleted here with its three vouchers.
        for (int i = 0; i < 3; ++i) (void)Buche({Betrag(), Kst(), Kostenart(), {2024, 7, 5}});
        EXPECT_EQ(TKostBuchungsstapelWJ(*Wj()).DeleteBuchungsstapel(*stapel), 0);
    }

    void BuchtDauernd() { EXPECT_EQ(BucheDauernd({Betrag(), Kst(), Kostenart()}), 0); }
    void BucheMonat() {
        TPeriode juli;
        juli.SetPeriode({2024, 7, 1}, Wj()->GetBeginn());
        Ref<TKostBuchungsstapel> neuer;
        TKostBuchungsstapelWJ dauernde(*Wj(), TKostBuchungsstapelWJ::Dauer);
        (void)dauernde.DoDauerbuchungsstapel(juli, neuer.Out(), 0);
        // If nothing was due, neuer stays empty and there is nothing to take back.
        if (neuer) (void)TKostBuchungsstapelWJ(*Wj()).DeleteBuchungsstapel(*neuer);
    }

    // --- the other client

    PtDate TochterMonat() { return {2024, Monat(), 1}; }
    void BuchtInTochter() {
        tochter.Buche(TochterMonat(), Bis(2) ? Werk : Laden, Bis(2) ? Umsatz : Lohn, Betrag());
    }
    void PlaneTochter() {
        tochter.Setze({2024, 1, 1}, Bis(2) ? Werk : Laden, Bis(2) ? Umsatz : Lohn, Monate(12, Betrag()));
    }
    // Done again with the same seed, it draws the same month and the same choice of plan or actual
    // values, so the second run has to end in the same figures.
    void Konsolidiere() {
        const PtDate bis = TochterMonat();
        (void)TKostKonsolidierung(host.Kreis())
            .Konsolidiere(
                {.von = {2024, 1, 0}, .bis = bis.Monat(), .plan = Bis(2) == 1, .alternativen = {0}});
    }

    // --- plans

    void Plane(std::int32_t periode) {
        // Three times in four a cost type is planned with an amount, otherwise Stunden with a
        // quantity. The alternative is a possible target only while it exists; without it the last
        // draw is skipped.
        const std::uint32_t zeile = Bis(4) ? Kostenart() : std::uint32_t{Stunden};
        const std::int32_t jahr = static_cast<std::int32_t>(Bis(3));
        (void)TKostInfoPlan(host.Kreis())
            .SetPlanErfassWert(Betrag(), zeile == Stunden ? Planwert::Menge : Planwert::Betrag,
                               {zeile, Kst(), jahr, periode, host.Project().HasAlternative(1) && Bis(2)});
    }
    // Periods count from 0 here, so 0 to 11 are the twelve months.
    void PlaneMonat() { Plane(static_cast<std::int32_t>(Bis(12))); }
    void PlaneJahr() { Plane(Planzelle::Jahr); }
    // Works as a switch on one of the positions 1 to 3: what is there is removed, what is missing
    // is created. Over a day the plan thus grows and shrinks.
    void PlaneLeim() {
        const Ref<TKostDetailKosten> leim = Leimplan();
        const std::uint32_t nummer = 1 + Bis(3);
        if (leim->Get(nummer))
            (void)leim->Remove(nummer);
        else
            (void)leim->CreateDummy(nummer, "Leim " + PtString(nummer), {Betrag(), Betrag(), 0, 0, Betrag()});
        // Two times in three the change ends with Uebernimm, otherwise with DeInit. Results above
        // zero are accepted too.
        EXPECT_GE(Bis(3) ? leim->Uebernimm() : leim->DeInit(), 0);
    }
    void ReicheLeimWeiter() {
        const TemporaryFolder ordner;
        const Path datei = ordner.Folder() / "leim.csv";
        const Ref<TKostDetailKosten> leim = Leimplan();
        // An empty plan is left alone, as there would be nothing to export.
        if (leim->Items().empty()) return;
        EXPECT_EQ(Detailplandatei::Export(*leim, datei), 0);
        Ref<TKostDetailPlan> neuer;
        EXPECT_EQ(Detailplandatei::Import(neuer, datei, *Wj(), {.ersetzen = true}), 0);
    }
    void StelleUm() {
        const Ref<TKostArt> provision = Art(Provision);
        // Read before the change, because it decides both steps: the row gets its new way of
        // planning first, then its existing plan values are converted in the same direction.
        // Reading it again in between would turn the second step round.
        const bool inProzent = !provision->IsProzPlanung();
        Aendere(provision, [&](TKostArt& art) {
            const std::int32_t planart = inProzent ? TKostArt::Prozentual : TKostArt::OhneBasis;
            EXPECT_EQ(art.SetBaseLineDep(planart, inProzent ? std::uint32_t{Umsatz} : 0, &host.Kreis()), 0);
        });
        (void)host.Kreis().KonvertiereProzentplandaten(
            Provision, Umsatz, inProzent ? Planumstellung::InProzent : Planumstellung::InBetraege);
    }
    void AendereKredit() { PlaneKredit(1 + Bis(9)); }
    void AendereRisiko() {
        Ref<TKostRisikoAuswirkung> auswirkung;
        TKostRisikoAuswirkungContainer alle(*Risiko(1), Typ::Eintritt);
        // An assertion that leaves the method, since the next step cannot do without auswirkung.
        // The test sees the failure and ends the day.
        ASSERT_EQ(alle.GetFirst(auswirkung.OutObject()), 0);
        Setze(auswirkung,
              {.wert = Betrag(), .prozentual = Bis(2) == 1, .anzahl = 6, .zeile = Lohn, .kst = Kst()});
    }
    // Makes alternative 1 if it is missing and deletes it if it is there. Plane and
    // UebernimmAlternative ask for it before they use it.
    void AendereAlternative() {
        if (host.Project().HasAlternative(1))
            EXPECT_EQ(host.Project().DeleteSimulation(1), 0);
        else
            EXPECT_EQ(host.Project().CreateSimulation({}, 1, {.von = 0}), 0);
    }
    void UebernimmAlternative() {
        if (!host.Project().HasAlternative(1)) return;
        // The third of these values runs from -1 to 2. The cast has to come before the
        // subtraction: in unsigned arithmetic, 0 - 1 would become 4294967295.
        EXPECT_EQ(host.Project().Simulation2Original(1, static_cast<std::int32_t>(Bis(4)) - 1, false), 0);
    }
    void RechnePlan() { EXPECT_EQ(host.Kreis().BerechnePlanzahlen(2), 0); }
    void KopierePlan() {
        Alternativplan kopie;
        kopie.abhaengig = Bis(2);
        // The copy gets number 6, so that an alternative 1 made earlier in the day is not touched.
        EXPECT_EQ(host.Project().CreateSimulation(kopie, 6, {.von = 0, .abPrognose = Bis(2) == 1}), 0);
        EXPECT_EQ(host.Project().DeleteSimulation(6), 0);
    }

    // --- master data

    void BenenneZeile() {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), static_cast<std::int32_t>(Kostenart())), 0);
        // With three names to choose from, the row may well get the one it already has.
        Benenne(zeile, Eines(std::array{"Kosten", "Aufwand", "Erlös"}));
    }
    void BenenneStelle() { Benenne(FindStelle(Kst()), Eines(std::array{"Halle", "Büro", "Hof"})); }
    void TauscheFormeln() {
        const std::array zeilen{Eines(std::array{Summe, Produkt}), Quotient};
        std::array<Ref<TKostZeile>, 2> kennzahlen;
        std::array<PtBlob, 2> formeln;
        // Both formulas are read before either is written. In a single loop, the second row would
        // be given back its own formula, which the first had just received.
        for (std::size_t i = 0; i < 2; ++i) {
            EXPECT_EQ(host.Kreis().GetZeile(kennzahlen[i].Out(), zeilen[i]), 0);
            EXPECT_EQ(kennzahlen[i].As<TKostKennZahl>()->GetXmlFormelBlob(formeln[i]), 0);
        }
        for (std::size_t i = 0; i < 2; ++i)
            Aendere(kennzahlen[i].As<TKostKennZahl>(),
                    [&](TKostKennZahl& neu) { EXPECT_EQ(neu.SetXmlFormelBlob(formeln[1 - i]), 0); });
    }
    void AendereFixanteil() {
        // Shares from 0 to 100 in steps of 10.
        Aendere(Art(Lohn), [&](TKostArt& art) { art.SetFix(10.0 * Bis(11)); });
    }
    void RechneAb() {
        // Switches between settled and not settled, so a later turn can open the cost centre
        // again.
        Aendere(FindStelle(Eines(std::array{Lager, Laden})), [&](TKostStelle& stelle) {
            stelle.SetAbgerechnet(!stelle.IsAbgerechnet(), {2024, 2, 1});
        });
    }
    void AendereVortrag() {
        Aendere(FindStelle(Kst()), [&](TKostStelle& stelle) { stelle.SetVortrag(!stelle.IsVortrag()); });
    }
    void AendereBereich() {
        const Ref<TKostStelle> bereich = FindStelle(Bereich);
        TKostStellen menge(host.Kreis(), TKostStellen::AlleArten, PtDate(0));
        const std::uint32_t kst = Kst();
        // The refusal chooses the direction: if the cost centre cannot be added to the area, it is
        // taken out instead.
        if (!menge.ExtendBereich(bereich.Get(), kst).Ok()) (void)menge.KontractBereich(bereich.Get(), kst);
    }
    // What belongs to a model is deleted there, and not while it has values.
    void LegeStelleAn() {
        if (Mandant() == MitModell) return;
        const Ref<TKostStelle> stelle = Stelle(5);
        // Gives the cost centre plan values, so that the deletion has to take these along for the
        // old picture to return.
        Setze(5, Lohn, {100, 200}, Wertindex::Plan);
        EXPECT_EQ(host.Kreis().DeleteStelle(stelle.Get()), 0);
    }
    void LegeZeileAn() {
        if (Mandant() == MitModell) return;
        // The same for a row, with a number of its own and values on an existing cost centre.
        Kostenarten({60});
        Setze(Werk, 60, {100, 200}, Wertindex::Plan);
        EXPECT_EQ(host.Kreis().DeleteZeile(Art(60).Get()), 0);
    }

    // --- the unit

    void SetzePrognose() {
        // The last day of a month from January to June.
        EXPECT_GE(host.Project().SetPrognoseDatum(2, TMonatJahr::LetzterTag({2024, Monat(), 1})), 0);
    }
    void Schliesse() {
        // Kept in a variable because a second call would draw another month. With 3, the two dates
        // are 1 March 2024 and the last day of September 2023.
        const std::int32_t monat = Monat();
        EXPECT_GE(host.Project().SetBuMonate(
                      {2024, monat, 1}, TMonatJahr::LetzterTag(TMonatJahr::Verschoben({2024, monat, 1}, -6))),
                  0);
    }
    void LegeUm() {
        std::vector<KUmlProtoEintr> protokoll;
        bool periodenSumme = false;
        (void)TKostUmlagen(host.Kreis())
            .Do(protokoll, {2024, Monat(), 1}, Bis(2) ? Wertindex::Ist : Wertindex::Plan, periodenSumme);
    }
    // This deed also judges the figures themselves: whatever was done before it, the
    // reconciliation must not report a single line.
    void Pruefe() { EXPECT_THAT(Stimme(host, host.Kreis()).zeilen, testing::IsEmpty()); }
    void BringeVor() {
        // Marked as outdated first, so that the update has something to bring forward. The result
        // must equal what was shown before.
        EXPECT_EQ(host.Kreis().SetVortraegeVeraltet(), 0);
        EXPECT_EQ(host.Project().UpdateVortrag(0, 0), 0);
    }
    void Journalisiere() {
        const PtDate datum = Datum();
        const Ref<TKostBuchungsstapel> stapel = Stapel(datum);
        // The month is opened again only if it could be journalised. The year comes from the drawn
        // date, which may lie in 2023.
        if (stapel && stapel->Journalisiere().Ok())
            (void)TKostBuchungsstapelWJ(*Wj(datum.m_sJahr)).OpenJournalisierteBuchStapel(datum.Monat());
    }
    void KuerzeJahr() {
        // Two separate changes, the second of which restores the end of the year. The table does
        // not claim that all looks as before.
        for (const PtDate& ende : {PtDate(2025, 9, 30), PtDate(2025, 12, 31)})
            EXPECT_EQ(host.Project().ChangeWJ(2, PtDate(0), ende), 0);
    }
    void TauscheKreise() {
        // The second exchange cancels the first; the project is unlocked after both.
        for (int i = 0; i < 2; ++i) EXPECT_EQ(host.Project().ExchangeKostKreis(), 0);
        EXPECT_EQ(host.Project().UnLockProject(0), 0);
    }
    void LegeJahrAn() {
        EXPECT_EQ(host.Project().CreateWj({2026, 1, 1}, {2026, 12, 31}, nullptr, 1, 0, false), 0);
        // Year 2 is the one that ends in 2025, as in KuerzeJahr, so the year just made for 2026 is
        // number 3.
        EXPECT_EQ(host.Project().DeleteWJ(3), 0);
    }

private:
    // Serves the details within a deed. The test picks the deeds with a generator of its own, so
    // the number of draws a deed makes does not change what comes next.
    std::mt19937 m_zufall;
};

// Five days if nothing is set. A text that is not a number makes stoul throw.
std::uint32_t Ketten() {
    const char* const gewuenscht = std::getenv("KETTEN");
    return gewuenscht ? static_cast<std::uint32_t>(std::stoul(gewuenscht)) : 5;
}
// Range leaves out its end, hence the 1 +: five days are the seeds 1 to 5. The seed becomes the
// end of the test's name, which is how a filter finds a single day, provided KETTEN reaches that
// far.
INSTANTIATE_TEST_SUITE_P(Tage, Zufallstag, testing::Range(1u, 1 + Ketten()),
                         testing::PrintToStringParamName());

} // namespace

TEST_P(Zufallstag, LeavesAnOpenHostUpToDate) {
    std::mt19937 zufall(GetParam());
    // Looking at everything before the first deed fills the open host with values that may go
    // stale.
    Bild bisher = Blicke();
    std::string verlauf;
    // Stops after the first step that fails, since later steps would build on a wrong state.
    for (int schritt = 0; schritt < 10 && !HasFailure(); ++schritt) {
        const std::size_t welche = zufall() % Anzahl();
        const Handlung& handlung = Handlungen()[welche];
        // Drawn here and handed over as a number, so that the deed can be repeated exactly, here
        // or at the other workstation.
        const std::uint32_t wie = zufall();
        const bool hier = zufall() % 2;
        // The story grows with each step, and the trace adds it to a failure, which then tells all
        // that was done up to that point.
        verlauf += std::string(hier ? "\nthe host " : "\na colleague ") + handlung.name;
        SCOPED_TRACE(verlauf);
        const auto tue = [&] {
            if (hier)
                Tue(handlung, wie);
            else
                Bitte(std::to_string(welche) + " " + std::to_string(wie));
        };
        tue();
        const Bild danach = Blicke();
        // Compares the host that was open all along with one that reads everything afresh; a
        // difference means that the open one has kept something old.
        Vergleiche(danach, BlickeEinesNeuen());
        if (handlung.folge == BeimZweitenMalGleich) tue();
        // WieVorher is measured against the picture before the step, BeimZweitenMalGleich against
        // the one after the first time. The host is looked at anew for this, after any repetition.
        if (handlung.folge != Neues) Vergleiche(Blicke(), handlung.folge == WieVorher ? bisher : danach);
        // Holds after a repetition too, because the second picture has just been compared with
        // this one.
        bisher = danach;
    }
}

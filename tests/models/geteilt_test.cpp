// Two clients, and both units of one, share a model. One of them changes whatever it can, and after each step
// the figures of the others are as they were, unless the change holds for all.
#include "consolidation/gruppe.h"
#include "costcentres/kostenstellen.h"
#include "liquidity/cash.h"
#include "liquidity/liquiditaet.h"
#include "liquidity/liquiditaetszeilen.h"
#include "modell.h"
#include "models/kostschema.h"
#include "models/modellende.h"
#include "planning/artikelplan.h"
#include "planning/detailplanmngr.h"
#include "planning/infoplan.h"
#include "planning/planschluessel.h"
#include "reportdefs/auswertung.h"
#include "rows/kontenbereiche.h"
#include "rows/kostkstzuschlaege.h"
#include "utilbox/temporaryfolder.h"
#include "values/jahr.h"
#include "values/kostumlagen.h"

using testing::AllOf;
using testing::AnyOf;
using testing::Contains;
using testing::Each;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::MatchesRegex;

namespace {

// What a unit shows, each figure or series under its name, as "Plan 500 in 10".
using Bild = std::map<std::string, Monate>;

// The expected outcome decides what Pruefe() demands: the status, the messages, and whose figures
// may differ from those before the step.
enum class Ausgang {
    Abgelehnt, // because others share it, who are named
    FuerAlle,  // what changes for who does it changes for the others in the same way
    Unbemerkt, // nobody's figures change
    NurEigene, // the others don't notice
    Mandant,   // concerns both units of the client, and nobody else
};

// The name shows up in the trace of a failure. The pattern has to match the whole name of a
// figure; if it is left out, no figure may differ for those it applies to.
struct Schritt {
    const char* name;
    Ausgang ausgang;
    std::function<Status()> tue;
    const char* was =
        ""; // the names of what it changes for the others, or if it is unnoticed for who does it
};

// Zeige() puts each of these questions for each row and cost centre. The name becomes the
// beginning of the figure's name, and patterns such as "Vorgetragen.*" depend on it, so renaming
// one means checking the steps.
const struct {
    const char* name;
    Wertfrage frage;
} wertfragen[] = {
    {"Ist", {}},
    {"Vorgetragenes Ist", {.sicht = PeriodeWert::Gesamt}},
    {"Plan", {.wertart = Wertart::Plan}},
    {"Vorgetragener Plan", {.sicht = PeriodeWert::Gesamt, .wertart = Wertart::Plan}},
    {"Alternative", {.alternative = 1, .wertart = Wertart::Plan}},
    {"Soll", {.wertart = Wertart::Soll}},
    {"Fortschreibung", {.wertart = Wertart::Fortschreibung}},
    {"Trend", {.wertart = Wertart::LinearerTrend}},
};

// Three units follow one model. The first one acts, and Pruefe() watches what that does to all
// three. Row and cost centre numbers are fixed in Stammdaten(), figures in Werte(), and Zeige()
// reads them back in comparable form.
class GeteiltesModell : public Jahr {
protected:
    // All units have the same figures, times a factor of their own.
    struct Einheit {
        Firma firma;
        // Werte() multiplies by it and Zeige() divides by it. A figure taken from the wrong unit
        // is therefore off by the ratio of the factors, while right ones are the same for all.
        double faktor;
    };

    // The order matters: years and projects first, then the model, then the first unit follows it,
    // and only then are the master data made, so that they end up in the model.
    GeteiltesModell() {
        host.AddMandant(4711, "Schwester GmbH");
        for (const std::int32_t jahr : {2023, 2024}) einheiten[2].firma.Jahr({jahr, 1, 1});
        for (const Einheit& einheit : einheiten) {
            // The project belongs to the client and is shared by both its units, so it is set up
            // once, with the first of them.
            if (einheit.firma.KreisNr() == 0) Projektdaten(einheit.firma.Projekt());
            EXPECT_TRUE(einheit.firma.Kreis().AddPlanschluessel(true));
        }
        const Ref<TModellKostKreis> modell = NeuesModell(host);
        Folge(Kreis(), *modell);
        Stammdaten();
        for (const Einheit& einheit : einheiten) {
            Werte(einheit);
            // The next unit in the array joins only after this one has its figures, so it always
            // comes to a model that is already in use. The last one has no successor, which the
            // condition guards.
            if (&einheit != &einheiten.back()) Folge((&einheit)[1].firma.Kreis(), *modell);
        }
    }
    using Jahr::Werte;

    TKostKreis& Kreis() { return host.Kreis(); }

    void Stammdaten();
    static void Projektdaten(TKostProjectImp& projekt);
    static void Werte(const Einheit& einheit);
    // A line of the preview with values of its own.
    static Ref<TKostLiqSonst> Beteiligung(TKostKreis& kreis) {
        // The only line of its kind, so the first one is the right one. It is looked up through
        // the unit given, because each unit stores its own values for it.
        Ref<TKostLiqSonst> zeile;
        EXPECT_EQ(TKostLiqZeilen(kreis, TKostLiqSonst::Finanzposten).GetFirst(zeile.OutObject()), 0);
        return zeile;
    }

    Bild Zeige(const Einheit& einheit);
    // Same order as einheiten: index 0 is the unit that acts, 1 the other unit of that client, 2
    // the other client.
    std::array<Bild, 3> ZeigeAlle() {
        return {Zeige(einheiten[0]), Zeige(einheiten[1]), Zeige(einheiten[2])};
    }
    void Pruefe(const Schritt& schritt);
    std::vector<Schritt> Schritte();

    // 7 is the number that NeuesModell() gives by default; the file name in Ersetze() depends on
    // it, too.
    Ref<TModellKostKreis> Modell() {
        Ref<TModellKostKreis> modell;
        EXPECT_EQ(TModellSuche(host.Kanzlei()).Get(modell.Out(), 7), 0);
        return modell;
    }
    // Puts its file in the place of the model, with something else in it.
    Status Ersetze(const PtString& was, const PtString& durch);

    // --- what one client can do to rows and cost centres

    template<class T = TKostArt, class F> Status Zeile(std::int32_t nummer, F change) {
        // Loads the row afresh through the first unit, changes it and stores it. What counts is
        // the status of EditObject, so the steps may ignore what the setters return. A row of
        // another type than T makes the cast throw std::bad_cast.
        Ref<TKostZeile> zeile;
        if (const Status found = Kreis().GetZeile(zeile.Out(), nummer); !found.Ok()) return found;
        T& objekt = dynamic_cast<T&>(*zeile);
        return EditObject(objekt, [&] { change(objekt); });
    }
    template<class F> Status Stelle(std::int32_t nummer, F change) {
        Ref<TKostStelle> stelle;
        if (const Status found = Kreis().GetStelle(stelle.Out(), nummer); !found.Ok()) return found;
        return EditObject(*stelle, [&] { change(*stelle); });
    }

    // Members are initialised before the constructor body runs, and only that body adds client
    // 4711. Nothing may therefore be asked of the last unit before then.
    const std::array<Einheit, 3> einheiten{
        {{{host, 10010, 0}, 1}, {{host, 10010, 1}, 3}, {{host, 4711, 0}, 2}}};
    std::array<Bild, 3> bilder; // after the last step
};

// Runs through the first unit, but as it follows the model already, everything made here is there
// for the others as well.
void GeteiltesModell::Stammdaten() {
    Jahr::Zeile(300, TKostZeile::Statistik);
    Kostenarten({400, 410, 500, 510, 520, 530});
    Kennzahl(900, "Subtraktion(Z400,Z500)");
    Kennzahl(910, "Addition(Z400,Z500)");
    // Cost centre 30 gets no figures and is in no area, so the steps can add it to area 90 and try
    // to delete it.
    for (const std::int32_t kst : {10, 20, 30}) Jahr::Stelle(kst);
    Jahr::Stelle(90, {10, 20});
    // Only 20 carries forward. Cost centre 10 does not, so that a later step can switch it on and
    // change figures.
    EXPECT_EQ(Stelle(20, [](TKostStelle& stelle) { stelle.SetVortrag(true); }), 0);
    for (const Ref<TKostZeile>& zeile : Kreis().GetZeilenVerwaltung()->Alle())
        EXPECT_EQ(EditObject(*zeile, [] {}), 0);
    for (const Ref<TKostStelle>& stelle : Kreis().GetStellenVerwaltung()->Alle())
        EXPECT_EQ(EditObject(*stelle, [] {}), 0);
    // Only the first of the twelve entries is 50, the rest are zero. The plan thus has 50 and 50,
    // and alternative 1 has 100 and nothing later. As they differ, a step can change one and leave
    // the other's preview alone.
    const double spaeter[12] = {50};
    EXPECT_EQ(Zeile(400,
                    [&](TKostArt& art) {
                        art.SetErloes(true);
                        art.SetSteuersatz(19);
                        art.SetLiquidKey(50, spaeter, 0, 0);
                        art.SetLiquidKey(100, Monate(12).data(), 0, 1);
                    }),
              0);
    // Row 520 is planned in percent of row 500. Its stored values mean something only together
    // with this setting, which is why the steps that change it have to be refused.
    EXPECT_EQ(
        Zeile(520,
              [&](TKostArt& art) { EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 500, &Kreis()), 0); }),
        0);
    const auto umlage = Jahr::Zeile<TKostUmlage>(600, TKostZeile::Umlage);
    // Computed: all of row 500 at cost centre 10 goes to 20. Row 610 below is filled by hand
    // instead, and Werte() posts on it.
    Aendere(umlage, [](TKostUmlage& neu) {
        neu.SetUmlVerfahren(TKostUmlage::NachProzent);
        EXPECT_EQ(neu.SetQuelleKstNr(10), 0);
        neu.SetQuelleZeileNr(500);
        neu.SetKstBezuege({{20, 0, 100}}, PtDate(0));
    });
    Aendere(Jahr::Zeile<TKostUmlage>(610, TKostZeile::Umlage),
            [](TKostUmlage& neu) { neu.SetUmlVerfahren(TKostUmlage::Manuell); });
    EXPECT_EQ(Zeile(530, [](TKostArt& art) { art.SetStatZeileSaison(205); }), 0);
    Ref<TKontenbereich> konten;
    EXPECT_EQ(TKontenbereiche(Kreis()).CreateKontenbereich(530, 0, 4000, 4099, konten.Out()), 0);
    Ref<TKostLiqSonst> pacht;
    // Two kinds of preview line: this one shows row 530, while "Beteiligung" refers to no row and
    // lives on the values each unit enters for it.
    TKostLiqZeilen zahlungen(Kreis(), TKostLiqSonst::Zahlung);
    EXPECT_EQ(zahlungen.CreateLiqZeile(pacht.OutObject(), "Pacht"), 0);
    Aendere(pacht, [](TKostLiqSonst& neu) { neu.SetRefZeile(true, 530, 0); });
    Ref<TKostLiqSonst> beteiligung;
    EXPECT_EQ(TKostLiqZeilen(Kreis(), TKostLiqSonst::Finanzposten)
                  .CreateLiqZeile(beteiligung.OutObject(), "Beteiligung"),
              0);
    EXPECT_EQ(TKostAuswertungen(Kreis()).CreateStandard(), 0);
}

void GeteiltesModell::Projektdaten(TKostProjectImp& projekt) {
    EXPECT_EQ(projekt.SetPrognoseDatum(2, {2024, 2, 29}), 0);
    // An alternative that does not depend on the plan, so its amounts are stored separately and
    // can differ from those of the plan.
    Alternativplan alternative;
    alternative.abhaengig = false;
    EXPECT_EQ(projekt.CreateSimulation(alternative, 1), 0);
}

void GeteiltesModell::Werte(const Einheit& einheit) {
    // Sets the same amount in all twelve months of both years, times the unit's factor.
    const auto setze = [&](std::uint32_t kst, std::uint32_t zeile, double betrag, std::int32_t index,
                           std::uint16_t art = 1) {
        for (const std::int32_t jahr : {2023, 2024})
            einheit.firma.Setze({jahr, 1, 1}, kst, zeile, Monate(12, betrag * einheit.faktor), index, art);
    };
    for (const std::uint32_t kst : {10u, 20u}) {
        // The amounts depend on the index, so plan, actual values and alternative cannot be mixed
        // up unnoticed: an index one higher gives 100 less in row 400 and 10 more in row 500.
        for (const std::int32_t index : {Wertindex::Ist, Wertindex::Plan, Wertindex::OfAlternative(1)}) {
            setze(kst, 400, -9000 - 100 * index, index);
            setze(kst, 500, 4000 + 10 * index, index);
            setze(kst, 530, 700, index);
        }
        setze(kst, 300, 8, Wertindex::Ist, 2);
    }
    // No factor here, since it is a percentage. A base of 4000 is stored as 12000 in the unit with
    // factor 3; 5 percent of that is 600, and divided by 3 it is 200 as in the first unit.
    for (const std::int32_t jahr : {2023, 2024})
        einheit.firma.Setze({jahr, 1, 1}, 10, 520, Monate(12, 5)); // percent
    EXPECT_EQ(TKostInfoPlan(einheit.firma.Kreis())
                  .SetPlanErfassWert(50 * einheit.faktor, Planwert::Betrag,
                                     {Beteiligung(einheit.firma.Kreis())->GetNummerOrig(), 0, 1, 5, 0}),
              0);
    // Posted by hand in the manual allocation row, so there are values that switching the row to a
    // computed one would touch.
    einheit.firma.Setze({2024, 1, 1}, 20, 610, Monate(12, 60 * einheit.faktor), Wertindex::Ist);

    // A detail plan for row 410 at cost centre 10 that also feeds the cost of goods in row 510.
    const auto umsatz =
        MakeRef<TKostDetailUmsatz>(*einheit.firma.Wj({2024, 1, 1}), TKostDetailPlan::Ort{410, 10, 0});
    EXPECT_EQ(umsatz->Init(), 0);
    EXPECT_EQ(umsatz->SetZeileWE(510), 0);
    const auto stuhl = umsatz->CreateAbstract(1).As<TKostDetailProdukt>();
    for (std::int32_t monat = 0; monat < 12; ++monat) {
        // Only the quantity has the factor. With factor 3 that is 30 times 50, or 1500, and
        // divided by 3 it is 500 again; a factor on the price as well would count twice.
        stuhl->SetMenge(monat, 10 * einheit.faktor);
        stuhl->SetPreis(monat, 50);
        stuhl->SetWE(monat, 40);
    }
    // Comes last, when all months are filled, because it takes the plan over into the values.
    EXPECT_EQ(umsatz->Uebernimm(), 0);
}

// Gives one unit's figures by name, with the unit's factor taken out, so that pictures can be
// compared between units and between steps.
Bild GeteiltesModell::Zeige(const Einheit& einheit) {
    TKostKreis& kreis = einheit.firma.Kreis();
    Bild bild;
    const auto merke = [&](const std::string& name, Monate monate) {
        // Zeros at the end are cut off and a series of nothing but zeros is not kept. A missing
        // figure and one that is zero throughout therefore count as the same.
        for (double& wert : monate) wert /= einheit.faktor;
        while (!monate.empty() && IsNull(monate.back())) monate.pop_back();
        if (!monate.empty()) bild[name] = std::move(monate);
    };
    // Brought up to date first, since a step may have changed what is carried forward, and the
    // questions below ask for carried figures, too.
    EXPECT_EQ(kreis.UpdateVortrag2(0, false, false), 0);
    for (const auto& [name, frage] : wertfragen)
        for (const std::uint32_t kst : {10u, 20u, 90u})
            for (const std::uint32_t zeile : {300u, 400u, 410u, 500u, 510u, 520u, 530u, 600u, 610u, 900u}) {
                // This form of the name is what the patterns rely on: ".* 900 in .*" means one row
                // everywhere, ".* in 90.*" one cost centre with all rows.
                const std::string wo = std::to_string(zeile) + " in " + std::to_string(kst);
                merke(name + (" " + wo), einheit.firma.Betraege({2024, 1, 1}, kst, zeile, frage));
                merke(name + (" " + wo + ", Mengen"), einheit.firma.Mengen({2024, 1, 1}, kst, zeile, frage));
            }
    // Once for the plan and once for alternative 1. The number is part of the name, so a step can
    // say that only "Vorschau 0" changes.
    for (const std::int32_t alternative : {0, 1}) {
        Liquiditaet vorschau(kreis, {.alternative = alternative});
        EXPECT_EQ(vorschau.Rechne(), 0);
        for (const Liquiditaetszeile& zeile : vorschau.Zeilen())
            merke("Vorschau " + std::to_string(alternative) + ", Zeile " +
                      std::to_string(static_cast<int>(zeile.art)) + "/" + std::to_string(zeile.nummer),
                  zeile.monate);
    }
    const std::int32_t banken = TKostCashKontenVerwaltung(kreis).GetNum();
    // Written directly and not through merke(), because a count must not be divided by the factor.
    if (banken) bild["Banken"] = {double(banken)};
    for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle()) {
        const auto art = zeile.As<TKostArt>();
        // Rows of other types have no planning settings and are left out.
        if (!art) continue;
        std::int32_t planart = 0, detail = 0;
        std::uint32_t basis = 0, abhaengige = 0;
        (void)art->GetPlanInfo(planart, basis, detail, abhaengige, 0);
        // Settings packed as numbers, again without the factor. They make a change of how a row is
        // planned visible even where no amount moves.
        bild["Planung " + std::to_string(art->GetNummer())] = {double(planart), double(detail), double(basis),
                                                               double(abhaengige),
                                                               double(art->GetStatZeileSaison())};
    }
    // What the next allocation would make of them.
    const UnitOfWork probe(*kreis.GetMandantBase());
    // The allocation works inside the unit of work opened above, which is never committed here. It
    // has to come last, as it changes the very values that are read before it.
    std::vector<KUmlProtoEintr> protokoll;
    bool periodenSumme = false;
    EXPECT_EQ(TKostUmlagen(kreis).Do(protokoll, {2024, 6, 30}, Wertindex::Ist, periodenSumme), 0);
    for (const std::uint32_t kst : {10u, 20u})
        for (const std::uint32_t zeile : {600u, 610u})
            merke("Umlage " + std::to_string(zeile) + " in " + std::to_string(kst),
                  einheit.firma.Betraege({2024, 1, 1}, kst, zeile));
    return bild;
}

// The steps build on one another, so their order is part of the test. Those that hold for all
// compare the three units with each other and must come before the first step that gives one unit
// figures of its own. Leaving the model comes late, because nothing is shared afterwards.
std::vector<Schritt> GeteiltesModell::Schritte() {
    TKostProjectImp& projekt = host.Project();
    const auto art = [&](std::int32_t nummer, std::function<void(TKostArt&)> change) {
        // Copies change and the number, since the steps run after this method has returned and its
        // locals are gone. The same goes for nichts below.
        return [=, this] { return Zeile(nummer, change); };
    };
    const auto stelle = [&](std::int32_t nummer, std::function<void(TKostStelle&)> change) {
        return [=, this] { return Stelle(nummer, change); };
    };
    // What stores a cost centre at once while its mask has made an area of it.
    const auto mitMaske = [&](std::function<Status(TKostStelle&)> store) {
        return [=, this] {
            Ref<TKostStelle> kst;
            (void)Kreis().GetStelle(kst.Out(), 10);
            // The mask has the record locked and the object already altered, but not stored. What
            // is called then stores the whole object, so the forbidden change would slip in with a
            // harmless one.
            const RecordLock maske(kst->GetKostenstelle());
            kst->SetBereich(true);
            return store(*kst);
        };
    };
    const auto umlage = [&](std::function<void(TKostUmlage&)> change) {
        return [=, this] { return Zeile<TKostUmlage>(600, change); };
    };
    const auto pacht = [&](std::function<void(TKostLiqSonst&)> change) {
        // Finds the line anew each time: the first payment line, which Stammdaten() made for row
        // 530.
        return [=, this] {
            Ref<TKostLiqSonst> zeile;
            const Status found = TKostLiqZeilen(Kreis(), TKostLiqSonst::Zahlung).GetFirst(zeile.OutObject());
            return found.Ok() ? EditObject(*zeile, [&] { change(*zeile); }) : found;
        };
    };
    // Twelve zeros, meaning that no share is paid in later months.
    const Monate nichts(12);
    return {
        // --- what says how stored values are read
        {"a row becomes planned in percent", Ausgang::Abgelehnt,
         art(530, [&](TKostArt& zeile) { (void)zeile.SetBaseLineDep(TKostArt::Prozentual, 400, &Kreis()); })},
        {"... in amounts", Ausgang::Abgelehnt,
         art(520, [](TKostArt& zeile) { (void)zeile.SetPlanInfo(0, 0, -1, 0); })},
        {"... in percent of another row", Ausgang::Abgelehnt,
         art(520, [&](TKostArt& zeile) { (void)zeile.SetBaseLineDep(TKostArt::Prozentual, 400, &Kreis()); })},
        {"... in dollars", Ausgang::Abgelehnt,
         art(530,
             [](TKostArt& zeile) {
                 // Amounts that are already stored would be read as another currency from now on.
                 zeile.SetPlaneingabeWaehrung(true);
                 zeile.SetWaehrungISO("USD");
             })},
        {"... in detail, and another one follows it", Ausgang::Abgelehnt,
         art(530, [](TKostArt& zeile) { (void)zeile.SetPlanInfo(TKostArt::Detailplan, 0, 1, 520); })},
        {"... as the cost of goods", Ausgang::Abgelehnt,
         art(510,
             [&](TKostArt& zeile) { (void)zeile.SetBaseLineDep(TKostArt::Wareneinsatz, 400, &Kreis()); })},
        {"... in detail", Ausgang::Abgelehnt,
         art(410, [](TKostArt& zeile) { (void)zeile.SetPlanInfo(TKostArt::Detailplan, 0, 1, 0); })},
        {"... by a key of his own", Ausgang::Abgelehnt,
         art(530, [](TKostArt& zeile) { zeile.SetStatZeileSaison(0); })},
        {"a row is paid from a bank of his own", Ausgang::Abgelehnt,
         art(530, [](TKostArt& zeile) { (void)zeile.SetBankId(7); })},
        {"... by a payment key", Ausgang::Abgelehnt,
         art(530, [](TKostArt& zeile) { (void)zeile.SetZahlschluessel("A"); })},
        {"an alternative is paid later", Ausgang::Abgelehnt,
         art(400, [=](TKostArt& zeile) { zeile.SetLiquidKey(0, nichts.data(), 0, 1); })},
        {"... as the plan is", Ausgang::Abgelehnt,
         art(400, [](TKostArt& zeile) { (void)zeile.DeleteSimulation(1); })},
        {"... in the same months of each year, as the plan", Ausgang::Abgelehnt,
         art(400, [=](TKostArt& zeile) { zeile.SetLiquidKey(100, nichts.data(), 1, 0); })},
        {"a line of the preview shows another row", Ausgang::Abgelehnt,
         pacht([](TKostLiqSonst& zeile) { zeile.SetRefZeile(true, 500, 0); })},
        {"... counts the other way round", Ausgang::Abgelehnt,
         pacht([](TKostLiqSonst& zeile) { zeile.SetVorzUmkehr(true); })},
        {"... that was only made, and has their values, shows another row", Ausgang::Abgelehnt,
         [this] {
             // Nothing refers to a row here yet, but each unit has entered values for the line,
             // and they would lose their meaning.
             const Ref<TKostLiqSonst> zeile = Beteiligung(Kreis());
             return EditObject(*zeile, [&] { zeile->SetRefZeile(true, 500, 0); });
         }},
        {"... goes", Ausgang::Abgelehnt,
         [this] {
             TKostLiqZeilen zahlungen(Kreis(), TKostLiqSonst::Zahlung);
             Ref<TKostLiqSonst> zeile;
             (void)zahlungen.GetFirst(zeile.OutObject());
             return zahlungen.DeleteLiqZeile(*zeile);
         }},
        {"a cost centre becomes an area", Ausgang::Abgelehnt,
         stelle(10, [](TKostStelle& kst) { kst.SetBereich(true); })},
        {"... as soon as it gets a member", Ausgang::Abgelehnt, mitMaske([&](TKostStelle& kst) {
             // Making cost centre 30 a member stores the cost centre that the mask has turned into
             // an area.
             return TKostStellen(Kreis(), TKostStellen::AlleArten, PtDate(0)).ExtendBereich(&kst, 30);
         })},
        {"... or somebody may see it", Ausgang::Abgelehnt,
         mitMaske([](TKostStelle& kst) { return kst.SetAllowedUsers({"Berta"}); })},
        {"an area becomes a cost centre", Ausgang::Abgelehnt,
         stelle(90, [](TKostStelle& kst) { kst.SetBereich(false); })},
        {"account numbers get more digits", Ausgang::Abgelehnt,
         [this] { return TKontenbereiche(Kreis()).ConvertBereiche(10, false); }},
        {"an allocation that people post on is computed", Ausgang::Abgelehnt,
         [this] {
             // The others have posted on row 610, and computing it would overwrite what they
             // entered.
             return Zeile<TKostUmlage>(
                 610, [](TKostUmlage& zeile) { zeile.SetUmlVerfahren(TKostUmlage::NachProzent); });
         }},
        {"his own plan becomes percentages", Ausgang::Abgelehnt,
         [this] { return Kreis().KonvertiereProzentplandaten(530, 400, Planumstellung::InProzent); }},
        {"the model goes", Ausgang::Abgelehnt,
         [this] {
             // Deletes the model itself instead of going through a unit that follows it.
             const Ref<TModellKostKreis> modell = Modell();
             const RecordLock lock(modell->GetRecord());
             return modell->DeleteDBObj();
         }},
        {"a row goes", Ausgang::Abgelehnt,
         [this] {
             // Nobody posts on key figure 910 and no other row uses it, yet it is refused: a
             // shared row may not go at all.
             Ref<TKostZeile> zeile;
             (void)Kreis().GetZeile(zeile.Out(), 910);
             return Kreis().DeleteZeile(zeile.Get());
         }},
        {"... in the model", Ausgang::Abgelehnt,
         [this] {
             // The same from the side of the model, where no client's unit is the one that acts.
             const Ref<TModellKostKreis> modell = Modell();
             Ref<TKostZeile> zeile;
             (void)modell->GetZeile(zeile.Out(), 520);
             return modell->DeleteZeile(zeile.Get());
         }},
        {"a cost centre goes", Ausgang::Abgelehnt,
         [this] {
             Ref<TKostStelle> kst;
             (void)Kreis().GetStelle(kst.Out(), 30);
             return Kreis().DeleteStelle(kst.Get());
         }},
        {"those without postings go", Ausgang::Abgelehnt,
         [this] { return Kreis().DeleteAllKStOhneBuchungen(); }},
        {"all are paid later in an alternative", Ausgang::Abgelehnt,
         [=, this] { return Kreis().GetZeilenVerwaltung()->SetLiqKeyForAllKoA(0, nichts.data(), false, 1); }},

        // --- what holds for all
        {"a row gets another name", Ausgang::FuerAlle,
         art(500, [](TKostArt& zeile) { zeile.SetBezeichnung("Holz"); })},
        {"... VAT", Ausgang::FuerAlle, art(400, [](TKostArt& zeile) { zeile.SetSteuersatz(7); }),
         "Vorschau.*"},
        {"... payment terms of the plan", Ausgang::FuerAlle,
         art(400, [=](TKostArt& zeile) { zeile.SetLiquidKey(80, nichts.data(), 0, 0); }), "Vorschau 0.*"},
        {"... another sign", Ausgang::FuerAlle, art(500, [](TKostArt& zeile) { zeile.SetVorzUmkehr(true); }),
         ".*"},
        {"... a fixed share", Ausgang::FuerAlle, art(500, [](TKostArt& zeile) { zeile.SetFix(50); })},
        {"... an amount as its fixed share", Ausgang::FuerAlle,
         art(500, [](TKostArt& zeile) { zeile.SetFixPercent(false); })},
        {"... is not added up", Ausgang::FuerAlle, art(500, [](TKostArt& zeile) { zeile.SetKumType(3); })},
        {"... is projected otherwise", Ausgang::FuerAlle,
         art(500,
             [](TKostArt& zeile) {
                 // Five settings at once. None of the figures in the picture may move for anyone,
                 // since the step names no pattern.
                 zeile.SetUebernahme(1);
                 zeile.SetUeberIst(true);
                 zeile.SetUeberVerteilung(1);
                 zeile.SetUeberZuschlag(10);
                 zeile.SetDefaultPrognose(Wertart::LinearerTrend);
             })},
        {"... is compared with another one", Ausgang::FuerAlle,
         art(500, [](TKostArt& zeile) { zeile.SetVerglZeile(400); })},
        {"... is no revenue", Ausgang::FuerAlle, art(400, [](TKostArt& zeile) { zeile.SetErloes(false); }),
         "Vorschau.*"},
        {"... is not paid", Ausgang::FuerAlle, art(530, [](TKostArt& zeile) { zeile.SetLiquid(false); }),
         "Vorschau.*"},
        {"a key figure is computed otherwise", Ausgang::FuerAlle,
         [this] {
             // Borrows the formula of row 910, so that 900 adds where it used to subtract. That
             // saves building a formula by hand; row 910 itself is not changed.
             PtBlob formel;
             (void)Zeile<TKostKennZahl>(910,
                                        [&](TKostKennZahl& zeile) { (void)zeile.GetXmlFormelBlob(formel); });
             return Zeile<TKostKennZahl>(900,
                                         [&](TKostKennZahl& zeile) { (void)zeile.SetXmlFormelBlob(formel); });
         },
         ".* 900 in .*"},
        {"... has another sign", Ausgang::FuerAlle,
         [this] {
             return Zeile<TKostKennZahl>(900,
                                         [](TKostKennZahl& zeile) { (void)zeile.SetVorzeichenumkehr(true); });
         },
         ".* 900 in .*"},
        {"an allocation gives half", Ausgang::FuerAlle, umlage([](TKostUmlage& zeile) {
             // Half instead of all. Only the trial allocation at the end of Zeige() shows it,
             // because nothing is allocated for good here.
             zeile.SetKstBezuege({{20, 0, 50}}, PtDate(0));
         }),
         "Umlage.*"},
        {"... from another cost centre", Ausgang::FuerAlle, umlage([](TKostUmlage& zeile) {
             (void)zeile.SetQuelleKstNr(20);
             // Source and receiver change places: what came from 10 and went to 20 now goes from
             // 20 to 10, still by half.
             zeile.SetKstBezuege({{10, 0, 50}}, PtDate(0));
         }),
         "Umlage.*"},
        {"a cost centre is described", Ausgang::FuerAlle,
         stelle(10,
                [](TKostStelle& kst) {
                    // Purely descriptive data and defaults. They reach everybody but may not move
                    // any figure.
                    kst.SetBezeichnung("Werkstatt");
                    kst.SetVerantwortlicher("Berta");
                    (void)kst.SetKommentar("Halle 2");
                    kst.SetLeitKst(20);
                    kst.SetStartDate({2024, 2, 1});
                    (void)kst.SetKostCategory(0, 1);
                    kst.SetDefaultPrognose(Wertart::LinearerTrend, 0);
                })},
        {"... carries forward", Ausgang::FuerAlle, stelle(10, [](TKostStelle& kst) { kst.SetVortrag(true); }),
         "Vorgetragen.*"},
        {"all of them do", Ausgang::FuerAlle, [this] { return Kreis().SetAllKTrVortrag(); }},
        {"... is settled", Ausgang::FuerAlle,
         stelle(10,
                [](TKostStelle& kst) {
                    kst.SetAbgerechnet(true, {2024, 12, 0});
                })},
        {"an area loses a member", Ausgang::FuerAlle,
         [this] {
             // Area 90 keeps only cost centre 20, so its figures change in all three units and
             // those of 10 and 20 do not.
             Ref<TKostStelle> bereich;
             (void)Kreis().GetStelle(bereich.Out(), 90);
             return TKostStellen(Kreis(), TKostStellen::AlleArten, PtDate(0))
                 .KontractBereich(bereich.Get(), 10);
         },
         ".* in 90.*"},
        {"accounts belong to a row", Ausgang::FuerAlle,
         [this] {
             Ref<TKontenbereich> konten;
             return TKontenbereiche(Kreis()).CreateKontenbereich(500, 0, 5000, 5999, konten.Out());
         }},
        {"a surcharge counts at a cost centre", Ausgang::FuerAlle,
         [this] {
             Ref<TKostKStZuschlag> zuschlag;
             return TKostKStZuschlaege(Kreis()).CreateKStZuschlag(500, 10, 10, 5, zuschlag.Out());
         }},
        {"there are more rows and cost centres", Ausgang::FuerAlle,
         [this] {
             // Only the planning settings of row 540 show up in the picture. Zeige() does not ask
             // for cost centre 40, so that one must merely do no harm.
             Ref<TKostZeile> zeile;
             Ref<TKostStelle> kst;
             const Status made =
                 Kreis().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 540, TKostZeile::Kostenart);
             return made.Ok() ? Kreis().GetStellenVerwaltung()->CreateKostStelle(kst.Out(), 40) : made;
         },
         "Planung 540"},
        {"a file replaces the model, with key figures that people post on", Ausgang::Unbemerkt,
         [this] {
             // The pattern ends in ">" so that it hits the opening and the closing tag alike. The
             // import answers with a positive status, as it does not take over everything; only
             // that counts as success here.
             return Ersetze("Ergebniszeile>", "Kostenartenzeile>") > 0 ? Status::Done : Status::Failed;
         }},
        {"the model is written to a file and read back", Ausgang::Unbemerkt,
         [this] { return Ersetze("", ""); }},
        {"... with a row that is planned in percent", Ausgang::Unbemerkt,
         [this] {
             // Percent planning for a row that has amounts already. The file is accepted, but this
             // one setting must not be, hence the positive status again.
             const Status ersetzt =
                 Ersetze("<Nr>530</Nr>", "<Nr>530</Nr><Prozentplanung>400</Prozentplanung>");
             return ersetzt > 0 ? Status::Done : Status::Failed; // not all of it
         }},

        // --- what is his own
        {"he posts", Ausgang::NurEigene,
         [this] {
             // Buche() gives no status here, so the step reports a default one, which Pruefe()
             // takes for success.
             einheiten[0].firma.Buche({2024, 3, 1}, 10, 500, 77);
             return Status();
         }},
        {"he allocates", Ausgang::NurEigene,
         [this] {
             // This time for good, unlike the trial in Zeige(): the values belong to his unit and
             // stay there.
             std::vector<KUmlProtoEintr> protokoll;
             bool periodenSumme = false;
             return TKostUmlagen(Kreis()).Do(protokoll, {2024, 3, 31}, Wertindex::Ist, periodenSumme);
         }},
        {"his unit is set otherwise", Ausgang::NurEigene,
         [this] {
             return EditObject(Kreis(), [&] {
                 (void)Kreis().SetKStGesamt(90);
                 (void)Kreis().SetKontokorrentZins(9, 14, 1);
                 (void)Kreis().SetPlanhochrechnung(Planmethode::Ist, 3);
                 (void)Kreis().SetKontozuordnungFeinsteuerung(true);
             });
         }},
        {"the forecast begins later", Ausgang::Mandant,
         [&] {
             return projekt.SetPrognoseDatum(2, {2024, 3, 31});
         }},
        {"he plans by a key of his own", Ausgang::NurEigene,
         [this] { return Kreis().AddPlanschluessel(true) ? Status::Done : Status::Failed; }},
        {"... no more", Ausgang::NurEigene, [this] { return Kreis().RemovePlanschluessel(1); }},
        {"he mends his detail plans", Ausgang::NurEigene,
         [this] { return TKostDetailPlanMngr(*Wj()).CheckAndReorg(true); }},
        {"... deletes them", Ausgang::NurEigene,
         [this] { return TKostDetailPlanMngr(*Wj()).DeletePerKSt(10); }},
        {"... mends without any", Ausgang::NurEigene,
         [this] { return TKostDetailPlanMngr(*Wj()).CheckAndReorg(true); }},
        {"he has a bank account", Ausgang::NurEigene,
         [this] {
             // Shows up as "Banken" in his picture only.
             Ref<TKostBankverbindung> bank;
             return TKostCashKontenVerwaltung(Kreis()).CreateBankverbindung(bank.Out(), 1, "Sparkasse");
         }},
        {"he plans a row", Ausgang::NurEigene,
         [this] {
             return TKostInfoPlan(Kreis()).SetPlanErfassWert(77, Planwert::Betrag, {530, 10, 1, 5, 0});
         }},
        {"... in detail", Ausgang::NurEigene,
         [this] {
             // Row 500 at cost centre 20 has plan amounts but no detail plan so far. It is taken
             // over only if making it succeeded.
             const auto plan = MakeRef<TKostDetailKosten>(*Wj(), TKostDetailPlan::Ort{500, 20, 0});
             const Status made = plan->CreateDummy(1, "Pacht", {77});
             return made.Ok() ? plan->Uebernimm() : made;
         }},
        {"he copies an alternative, but for its payment terms", Ausgang::Mandant,
         [&] {
             // Payment terms sit in the shared rows, so they stay behind with a warning while the
             // alternative itself is copied. Pruefe() accepts no new entry in the plain Texts(),
             // so the warning has to be asked for by its severity.
             const Status made = projekt.CreateSimulation({}, 2, {.von = 1});
             EXPECT_THAT(host.log.Texts(Severity::Warning).back().Utf8(),
                         HasSubstr("Zahlungsweisen des Alternativplans 1 wurden nicht kopiert"));
             return made;
         }},
        {"... makes it the plan", Ausgang::Mandant,
         [&] { return projekt.Simulation2Original(1, -1, false); }},
        {"... deletes it", Ausgang::Mandant, [&] { return projekt.DeleteSimulation(1); }},
        {"he closes months", Ausgang::Mandant,
         [&] {
             return projekt.SetBuMonate({2024, 3, 1}, {2024, 2, 29});
         }},
        {"he plans the next year", Ausgang::Mandant,
         [&] {
             // Adds a third year. When the first one is deleted later, 2024 is still there for
             // Zeige() to read.
             return projekt.CreateWj({2025, 1, 1}, {2025, 12, 31}, nullptr, 1, 0, false);
         }},
        {"he leaves the model, and his rows say how he plans them", Ausgang::Unbemerkt,
         [this] { return VerlasseModell(Kreis()); }, "Planung (410|500|510)"},
        {"... and plans his row in percent", Ausgang::NurEigene,
         art(530,
             [&](TKostArt& zeile) {
                 // The call that the very first step was refused. It succeeds now, because the
                 // unit has left the model and the row is his own.
                 EXPECT_EQ(zeile.SetBaseLineDep(TKostArt::Prozentual, 400, &Kreis()), 0);
             })},
        {"his units change places", Ausgang::Mandant, [&] { return projekt.ExchangeKostKreis(); }},
        {"he deletes the first year", Ausgang::Mandant, [&] { return projekt.DeleteWJ(0); }},
        {"he empties a unit", Ausgang::NurEigene, [&] { return projekt.DeleteKostKreis(0, 0); }},
    };
}

// Exports the model, changes its text and imports it over the old one. The status of the import is
// handed on as it is: 0 if everything was taken over, positive if only part of it.
Status GeteiltesModell::Ersetze(const PtString& was, const PtString& durch) {
    const TemporaryFolder ordner;
    EXPECT_EQ(TKostschemaExport(*Modell()).ExportSchema(ordner.Folder()), 0);
    const Path datei = ordner.Folder() / "Modell7.xml";
    QZXMLTree xml;
    PtString text;
    EXPECT_EQ(xml.ReadFile(datei), 0);
    // The replacement works on the text as the parser writes it, and reading it back shows that it
    // is still well formed before the file is overwritten.
    EXPECT_EQ(xml.WriteText(text), 0);
    text.Replace(was, durch);
    EXPECT_EQ(xml.ReadText(text), 0);
    EXPECT_EQ(xml.WriteFile(datei), 0);
    const auto suche = MakeRef<TModellSuche>(host.Kanzlei());
    // The folder must outlive this call; it is gone when ordner leaves its scope.
    return TKostschemaImport(suche.Get()).ImportSchema(ordner.Folder(), {0, {}, "Modell7.xml"});
}

// The names of the figures that differ.
std::vector<std::string> Unterschiede(const Bild& vorher, const Bild& nachher) {
    std::vector<std::string> namen;
    const auto gleich = [](const Monate& a, const Monate& b) {
        // Differences below 1 are rounding. Series of different length are never equal, however
        // small the extra month is.
        return std::ranges::equal(a, b, [](double x, double y) { return std::abs(x - y) < 1; });
    };
    // Finds figures that changed or are new; the second loop adds those that have vanished.
    // Without it a step that deletes something would seem to change nothing.
    for (const auto& [name, monate] : nachher)
        if (const auto found = vorher.find(name); found == vorher.end() || !gleich(found->second, monate))
            namen.push_back(name);
    for (const auto& [name, monate] : vorher)
        if (!nachher.contains(name)) namen.push_back(name);
    return namen;
}

// Runs one step and compares each unit with its picture after the step before. Failures do not
// stop the test, so the following steps still run on whatever this one has left.
void GeteiltesModell::Pruefe(const Schritt& schritt) {
    SCOPED_TRACE(schritt.name);
    // The log goes on growing over all steps, so only what is added after this point belongs to
    // this one. It is fetched before the pictures are drawn, whose messages would otherwise count
    // as well.
    const std::size_t bisher = host.log.Texts().size();
    const Status getan = schritt.tue();
    std::vector<PtString> fehler = host.log.Texts();
    fehler.erase(fehler.begin(), fehler.begin() + static_cast<std::ptrdiff_t>(bisher));
    // Declarators are initialised from left to right, so nachher is complete when it goes into
    // bilder and the old pictures come out as vorher.
    const std::array<Bild, 3> nachher = ZeigeAlle(), vorher = std::exchange(bilder, nachher);

    if (schritt.ausgang == Ausgang::Abgelehnt) {
        EXPECT_LT(getan, 0);
        // One message has to name both others that are in the way. A change to the model itself is
        // answered differently, with the model's number.
        const auto nenntAlle = AllOf(HasSubstr("Mandant 10010, KOST 2"), HasSubstr("Mandant 4711, KOST 1"));
        EXPECT_THAT(fehler, Contains(testing::Property(&PtString::Utf8,
                                                       AnyOf(nenntAlle, HasSubstr("gehört zum Modell 7")))));
    } else {
        EXPECT_EQ(getan, 0);
        EXPECT_THAT(fehler, IsEmpty());
    }
    // A refused step must leave no trace even for the one who tried. An unnoticed one may only
    // change what its pattern allows, as when leaving the model turns planning settings into his
    // own.
    if (schritt.ausgang == Ausgang::Abgelehnt || schritt.ausgang == Ausgang::Unbemerkt) {
        EXPECT_THAT(Unterschiede(vorher[0], nachher[0]), Each(MatchesRegex(schritt.was)));
    }
    // In the other outcomes the pattern speaks only of the one who acts, so for the others it is
    // dropped and nothing may differ.
    const char* const was = schritt.ausgang == Ausgang::FuerAlle ? schritt.was : "";
    for (const std::size_t anderer : {1u, 2u}) {
        // Both units of a client share its project, so the second may change along with the first.
        // The other client is still checked.
        if (anderer == 1 && schritt.ausgang == Ausgang::Mandant) continue;
        const std::vector<std::string> geaendert = Unterschiede(vorher[anderer], nachher[anderer]);
        EXPECT_THAT(geaendert, Each(MatchesRegex(was)));
        // Works both ways: where a pattern is given something must really have changed, so a step
        // without any effect fails as well.
        EXPECT_EQ(geaendert.empty(), !*was);
        if (schritt.ausgang == Ausgang::FuerAlle) {
            // Changed is not enough: after a step for all, the three pictures must be the same
            // again.
            EXPECT_THAT(Unterschiede(nachher[0], nachher[anderer]), IsEmpty());
        }
    }
}

} // namespace

// One long test on purpose, as each step goes on from the state the last one left.
TEST_F(GeteiltesModell, HarmsNobodyWhoSharesIt) {
    bilder = ZeigeAlle();
    // Guards against pictures that are equal only because hardly anything is in them.
    ASSERT_GT(bilder[0].size(), 100u);
    // All units must look the same before the first step, otherwise the comparison between them
    // after a step for all says nothing.
    for (const Bild& anderes : bilder) ASSERT_THAT(Unterschiede(bilder[0], anderes), IsEmpty());
    for (const Schritt& schritt : Schritte()) Pruefe(schritt);
}

// A client with every kind of row, a host that has reports, masks and lists of him open all day, and
// colleagues who work on him, too. It is 15 March 2024.
#pragma once

#include "consolidation/gruppe.h"
#include "fwcore/wuerfel.h"
#include "fwcore/wuerfelansicht.h"
#include "kollegen.h"
#include "modell.h"
#include "planning/artikelplan.h"
#include "planning/finanzplan.h"
#include "planning/infoplan.h"
#include "planning/risikotest.h"
#include "postings/belege.h"
#include "reports/berichte.h"
#include "reports/betrieb.h"
#include "rows/kosttabelle.h"
#include "utilbox/numbers.h"
#include "values/belegliste.h"
#include "values/kostumlagen.h"

// Fills a client with plan values, postings, allocations, a loan and a risk, and turns what his
// reports, masks and lists show into text that can be compared. The constructor sets up the data;
// Blicke lets each open window show itself, BlickeEinesNeuen gets the same picture from a
// colleague, and Vergleiche holds one against the other. Windows are made at the first look and
// kept in m_fenster, so they must notice later changes by themselves. Beginne has to come before
// Bitte and BlickeEinesNeuen, which both use m_kollegen.
class Arbeitstag : public Risikotest {
protected:
    // Whose rows and cost centres he has, and whether he adds up another client, too.
    enum Mandantenart : std::uint32_t { Eigenstaendig, MitModell, Konsolidierend };
    // The numbers also serve as amounts: LegeAn plans betrag + zeile, 110 for Umsatz at Werk. The
    // reports take rows 10 to 999, so a row outside that range wouldn't show in them.
    enum Zeilen : std::uint32_t {
        Umsatz = 10,
        Provision = 20, // planned in percent of the revenues
        Lizenzen = 30,  // planned in dollars
        Leim = 40,      // with a detail plan
        Lohn = 50,      // fixed by a third
        Zinsen = 55,    // with a loan
        Stunden = 80,
        Umlage = 200,
        ManuelleUmlage = 210,
        Summe = 900,
        Produkt = 910,
        Quotient = 920,
    };
    enum Stellen : std::uint32_t {
        Werk = 1,
        Lager = 2,
        Laden = 3,
        Bereich = 9,
        Offene = 11,
        Nummernkreis = 12
    };

    explicit Arbeitstag(Mandantenart art = Eigenstaendig)
        : Risikotest(Wirtschaftsjahre{GanzesJahr({2023, 1, 1}), GanzesJahr({2024, 1, 1}),
                                      GanzesJahr({2025, 1, 1})}) {
        // The unit follows the model before LegeAn makes any row or cost centre, so that these are
        // made in a unit that already has its model. The other client joins last, when the own
        // data are complete.
        if (art == MitModell) Folge(host.Kreis(), *NeuesModell(host));
        LegeAn();
        if (art == Konsolidierend) NimmTochter();
    }
    // Members are destroyed in reverse order, m_kollegen before m_fenster. Clearing here lets the
    // windows go first, while everything they refer to still exists.
    ~Arbeitstag() override { m_fenster.clear(); }

    // From now on colleagues do this when they are told, and look at the client otherwise.
    void Beginne(const std::function<void(const std::string& auftrag)>& tue) {
        // The host is closed while the colleagues are made; each side then opens it for itself,
        // here below and there at the start of each task.
        host.Close();
        // The empty task is reserved for looking and gives the picture as text. Other tasks answer
        // with an empty string when they went well, which is what Bitte expects. HasFailure covers
        // the whole test so far, so after one failed task the later ones answer "He failed.", too.
        m_kollegen.emplace([&](const std::string& auftrag) {
            host.Reopen();
            if (auftrag.empty()) return Text(Blicke());
            tue(auftrag);
            return HasFailure() ? std::string("He failed.") : std::string();
        });
        host.Reopen();
    }
    void Bitte(const std::string& auftrag) { ASSERT_EQ(m_kollegen->Bitte(auftrag), "") << auftrag; }

    // --- what is open on the screen, by name. A window is made once, and shows the figures of the moment
    // each time that somebody looks at it

    using Fenster = std::function<std::string()>;
    using Bild = std::map<std::string, std::string>;

    // The names are the keys of a Bild and appear in the message when a picture differs. A window
    // added here takes part in each comparison without further changes; its name and text must not
    // contain '\1' or '\2', which Text uses as separators.
    std::map<std::string, Fenster> Oeffne() {
        return {
            {"cost-centre list", Bericht(Kostenstellenliste)},
            {"cost-type list", Bericht(Kostenartenliste)},
            {"cost-type overview", Bericht(Kostenartenuebersicht)},
            {"cost-centre overview", Bericht(Kostenstellenuebersicht)},
            {"comparison of areas", Bericht(Bereichsvergleich)},
            {"alternative", Bericht(Kostenstellenliste, 1)},
            {"risk simulation", Bericht(Kostenstellenliste, Simulation)},
            {"next year", Bericht(Kostenstellenliste, 0, {2025, 3, 31})},
            {"deviation analysis", Bericht(Abweichungsanalyse)},
            {"forecast", Bericht(Prognosebericht)},
            {"rolling forecast", Bericht(RollierenderForecast)},
            {"forecasts compared", Bericht(Prognosevergleich)},
            {"targets", Bericht(Zielerreichung)},
            {"quick entry", Bericht(SchnellerfassungKStPlan)},
            {"liquidity preview", Bericht(Liquiditaetsvorschau)},
            {"view of the data cube", Ansicht("Istwerte")},
            {"mask for plan values", Planmaske()},
            {"detail plan", Detailplan()},
            {"loan", Darlehensplan()},
            {"list of rows", Zeilenliste()},
            {"list of cost centres", Stellenliste()},
            {"list of batches", Stapelliste()},
            {"vouchers", Belegliste()},
        };
    }
    // To test how an open window takes a change, look once before the change; otherwise the window
    // is made only afterwards and has nothing outdated to show.
    const std::map<std::string, Fenster>& OffeneFenster() {
        if (m_fenster.empty()) m_fenster = Oeffne();
        return m_fenster;
    }
    Bild Blicke() {
        EXPECT_EQ(host.Project().UpdateVortrag(0, 0), 0); // as for who opens the project
        Bild bild;
        for (const auto& [name, zeige] : OffeneFenster()) bild[name] = zeige();
        return bild;
    }
    // What somebody sees who comes to work now.
    Bild BlickeEinesNeuen() const { return BildOf(m_kollegen->Bitte({})); }
    // Packs a picture into one string, because colleagues answer with a string. BildOf takes it
    // apart again.
    static std::string Text(const Bild& bild) {
        std::string text;
        for (const auto& [name, inhalt] : bild) text += name + '\1' + inhalt + '\2';
        return text;
    }
    static Bild BildOf(const std::string& text) {
        Bild bild;
        // With "a\1xy\2" von is 0, trenner 1 and bis 4: the name is the 1 character from 0, the
        // content the 4 - 1 - 1 = 2 characters from 2, and the next entry starts at 5. Text after
        // the last '\2' is ignored.
        for (std::size_t von = 0, bis; (bis = text.find('\2', von)) != text.npos; von = bis + 1) {
            const std::size_t trenner = text.find('\1', von);
            bild[text.substr(von, trenner - von)] = text.substr(trenner + 1, bis - trenner - 1);
        }
        return bild;
    }
    // Names the first lines that differ.
    static void Vergleiche(const Bild& bild, const Bild& erwartet) {
        // An ASSERT leaves only this function, so the calling test goes on after a difference.
        ASSERT_EQ(bild.size(), erwartet.size());
        for (const auto& [name, text] : erwartet) {
            std::istringstream ist(bild.at(name)), soll(text);
            std::string gezeigt, richtig;
            while (std::getline(soll, richtig)) {
                std::getline(ist, gezeigt);
                ASSERT_EQ(gezeigt, richtig) << name;
            }
            // The loop ends with the expected lines; lines that are shown beyond them are noticed
            // only here.
            ASSERT_EQ(bild.at(name), text) << name;
        }
    }

    // The batch of a month, which is made when it is needed.
    Ref<TKostBuchungsstapel> Stapel(const PtDate& monat, std::int32_t art = TKostBuchungsstapelWJ::Buchbare) {
        // The year isn't part of the name, since the list searched belongs to one year: March 2023
        // and March 2024 each have their own batch that ends in "/3".
        const PtString name = "Stapel " + PtString(art) + "/" + PtString(monat.m_bMonat);
        const Ref<TKostWJ> wj = Wj(monat.m_sJahr);
        TKostBuchungsstapelWJ liste(*wj, art);
        Ref<TKostBuchungsstapel> stapel;
        if (liste.FindStapelWithName(stapel.Out(), name).Ok()) return stapel;
        (void)liste.AddBuchungsstapel(stapel.Out(), name, wj->PeriodeOf(monat), Kostenrechnung);
        // The result of adding isn't checked here; Buche refuses a null batch with Status::Failed.
        return stapel;
    }
    struct Posten {
        double betrag = 100;
        std::uint32_t kst = Werk, zeile = Lohn;
        PtDate datum{2024, 3, 5};
        std::int32_t wertart = 1; // 4 quantities
    };
    // Turns the few values of a Posten into the buffer that a voucher takes. It is returned by
    // value, as UpdateEingabe wants one that can be changed.
    static KostEingabePuffer Eingabe(const Posten& posten) {
        KostEingabePuffer eingabe;
        eingabe.BelegDatum.Aendere(posten.datum);
        eingabe.KostenArt.Aendere(posten.zeile);
        eingabe.KostenStelle.Aendere(posten.kst);
        eingabe.Wertart.Aendere(posten.wertart);
        eingabe.SetBetrag(posten.betrag);
        return eingabe;
    }
    // Failed in a closed month.
    Status Buche(const Posten& posten) {
        KostEingabePuffer eingabe = Eingabe(posten);
        return Buche(Stapel(posten.datum), eingabe);
    }
    // Each month.
    Status BucheDauernd(const Posten& posten) {
        KostEingabePuffer eingabe = Eingabe(posten);
        Ref<TKostBuchungsstapel> dauernde;
        // Recurring postings share one batch: the first of the list, or one of January 2024 if
        // there is none yet.
        if (!TKostBuchungsstapelWJ(*Wj(), TKostBuchungsstapelWJ::Dauer).GetAt(dauernde.OutObject(), 0).Ok())
            dauernde = Stapel({2024, 1, 1}, TKostBuchungsstapelWJ::Dauer);
        return Buche(dauernde, eingabe);
    }
    // The entry must be accepted before it is posted. If UpdateEingabe refuses it, its status is
    // returned and nothing is posted.
    static Status Buche(const Ref<TKostBuchungsstapel>& stapel, KostEingabePuffer& eingabe) {
        Ref<TKostBelegI> beleg;
        if (!stapel || !MakeRef<TKostBuchBelege>(*stapel)->GetNew(beleg.Out()).Ok()) return Status::Failed;
        const Status gueltig = beleg->UpdateEingabe(eingabe);
        return gueltig.Ok() ? beleg->BucheUndAktualisiere() : gueltig;
    }

    Ref<TKostArt> Art(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        return zeile.As<TKostArt>();
    }
    // Each call makes a new object for the same place, glue at Werk. What a test changes through
    // one, the open window sees only because it calls Init on its own at each look.
    Ref<TKostDetailKosten> Leimplan() {
        const auto plan = MakeRef<TKostDetailKosten>(*Wj(), TKostDetailPlan::Ort{Leim, Werk, 0});
        EXPECT_EQ(plan->Init(), 0);
        return plan;
    }
    Ref<TKostDetailFinanzPlng> Kreditplan() {
        const auto plan = MakeRef<TKostDetailFinanzPlng>(Detailplanart::Finanzierung, *Wj(),
                                                         TKostDetailPlan::Ort{Zinsen, Lager, 0});
        EXPECT_EQ(plan->Init(), 0);
        return plan;
    }
    // 12,000 that are paid back at the end.
    void PlaneKredit(double zinssatz) {
        const Ref<TKostDetailFinanzPlng> plan = Kreditplan();
        // Without Clear a second call would add another loan; so PlaneKredit replaces the one that
        // LegeAn planned at 6.
        plan->Clear();
        plan->CreateAbstract(1).As<TKostDetailFinanz>()->SetDarlehen({.art = Darlehen::Faelligkeit,
                                                                      .betrag = 12'000,
                                                                      .aufnahme = {2024, 2},
                                                                      .ende = {2030, 1},
                                                                      .zinssaetze = {{{}, zinssatz}}});
        EXPECT_EQ(plan->Uebernimm(), 0);
    }

    // Exists for each Mandantenart, but is entered in the host only by NimmTochter.
    const Firma tochter{host, 4711};

private:
    void NimmTochter() {
        host.AddMandant(tochter.Nummer(), "Tochter GmbH");
        tochter.Jahr({2024, 1, 1});
        // Rows 10 and 50 are Umsatz and Lohn of the main client, and Werk and Laden bear the same
        // numbers here. Lager is left out, so the two clients don't match in all cost centres.
        for (const std::int32_t zeile : {10, 50}) tochter.Zeile(zeile);
        for (const std::uint32_t kst : {Werk, Laden}) tochter.Stelle(kst);
        EXPECT_EQ(EditObject(host.Kreis(), [&] { (void)host.Kreis().SetKonsolidiert(true); }), 0);
        TKostKonsolidierung einstellungen(host.Kreis());
        Ref<TKostKonsMandant> mandant;
        KostKonEntry* eintrag = nullptr;
        EXPECT_GE(einstellungen.AddMandant(mandant.Out(), tochter.Nummer()), 0);
        mandant->SetKStMapping(KStZuordnung::Gleich);
        EXPECT_GE(mandant->AddEntry(eintrag), 1);
        // The single | calls all three setters and gives 0 only if each of them did. The range 1
        // to 999 takes in each cost centre used here.
        EXPECT_EQ(eintrag->SetKreis(0) | eintrag->SetVonKSt(1) | eintrag->SetBisKSt(999), 0);
        EXPECT_EQ(einstellungen.Save2DB(false), 0);
    }
    // The order counts: rows and cost centres come before what refers to them, such as the
    // percentage of Umsatz, the areas, allocations and key figures. Values, postings and plans
    // follow when all of these exist.
    void LegeAn() {
        host.Kreis().SetUsed();
        EXPECT_EQ(host.Kreis().GetRecord()->Store(), 0);
        // Key(7) ties the rate to the currency; the two entries must keep the same key.
        host.kurse.tabelle.waehrungen = {{Key(7), "USD", "USD"}};
        host.kurse.tabelle.kurse = {{Key(7), KursArt::Plan, {2023, 1, 1}, 1.25}};
        Kostenarten({Umsatz, Provision, Lizenzen, Leim, Lohn, Zinsen});
        Zeile(Stunden, TKostZeile::Statistik);
        Aendere(Art(Provision), [&](TKostArt& art) {
            EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, Umsatz, &host.Kreis()), 0);
        });
        Aendere(Art(Lizenzen), [](TKostArt& art) {
            art.SetPlaneingabeWaehrung(true);
            art.SetWaehrungISO("USD");
        });
        Aendere(Art(Lohn), [](TKostArt& art) { art.SetFix(30); });
        for (const std::uint32_t stelle : {Werk, Lager, Laden})
            Benenne(Stelle(static_cast<std::int32_t>(stelle)), "Stelle");
        Ref<TKostStelle> werk;
        EXPECT_EQ(host.Kreis().GetStelle(werk.Out(), Werk), 0);
        Aendere(werk, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
        // Laden stays outside, so that the figures of the area differ from those of the whole
        // client.
        Stelle(Bereich, {Werk, Lager});
        Aendere(Stelle(Offene), [](TKostStelle& stelle) {
            stelle.SetBereich(true);
            stelle.SetTraegerFkt(6);
        });
        // The interval from 2 to 8 takes in Lager and Laden by their numbers, but neither Werk, 1,
        // nor Bereich, 9.
        Aendere(Stelle(Nummernkreis), [](TKostStelle& stelle) {
            stelle.SetBereich(true);
            stelle.SetTraegerFkt(1);
            stelle.SetIntervall(true);
            stelle.SetIntervalle({{Lager, 8}});
        });
        // Werk passes on its Lohn, 60 percent to Lager and 40 to Laden. Of the 150 planned for a
        // month that is 90 and 60; the shares add up to 100.
        Aendere(Zeile<TKostUmlage>(Umlage, TKostZeile::Umlage), [](TKostUmlage& umlage) {
            umlage.SetUmlVerfahren(TKostUmlage::NachProzent);
            EXPECT_EQ(umlage.SetQuelleKstNr(Werk), 0);
            umlage.SetQuelleZeileNr(Lohn);
            umlage.SetKstBezuege({{Lager, 0, 60}, {Laden, 0, 40}}, PtDate(0));
        });
        Aendere(Zeile<TKostUmlage>(ManuelleUmlage, TKostZeile::Umlage), [](TKostUmlage& umlage) {
            umlage.SetUmlVerfahren(TKostUmlage::Manuell);
            EXPECT_EQ(umlage.SetQuelleKstNr(Lager), 0);
            umlage.SetIBL(12.5);
        });
        // The formulas name rows by number in text, so whoever renumbers Zeilen must change them
        // here, too. For a month of Werk, with Lohn 150 and Stunden 8, the product is 1200 and the
        // quotient 18.75.
        Kennzahl(Summe, "Summe(Z10,Z50)");
        Kennzahl(Produkt, "Multiplikation(Z50,Z80)");
        Kennzahl(Quotient, "Division(Z50,Z80)");
        for (const std::int32_t jahr : {2023, 2024, 2025}) {
            for (const std::uint32_t stelle : {Werk, Lager, Laden}) {
                // Each cost centre gets amounts of its own: Umsatz is 110, 210 and 310, Lohn 150,
                // 250 and 350. A value that lands in the wrong row or column therefore shows.
                const double betrag = 100.0 * stelle;
                for (const std::uint32_t zeile : {Umsatz, Lohn})
                    Setze(stelle, zeile, Monate(12, betrag + zeile), Wertindex::Plan, jahr);
                Setze(stelle, Stunden, Monate(12, 8), Wertindex::Plan, jahr, 2);
                // Actual values of the year before, 100, 200 and 300 in March 2023, which the
                // column twelve months back shows in a report of March 2024.
                if (jahr == 2023) {
                    EXPECT_EQ(Buche({betrag, stelle, Lohn, {2023, 3, 5}}), 0);
                }
            }
        }
        (void)Speichere(1, {Umsatz, Provision, Lohn, Stunden, Summe, Produkt, Quotient},
                        {Werk, Lager, Bereich, Offene}, Wertspalten());
        EXPECT_EQ(Leimplan()->Uebernimm(), 0);
        PlaneKredit(6);
        // An empty Posten takes its defaults: 100 of Lohn at Werk.
        EXPECT_EQ(BucheDauernd({}), 0);
        Add(Risiko(1), {.wert = 15, .prozentual = true, .anzahl = 12, .zeile = Lohn});
        Zaehle({{.risiko = 1}});
        EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 3, 31}), 0);
    }

    // Shared by the stored evaluation and the reports, so a column added here appears in both.
    static std::vector<sSpalte> Wertspalten() {
        return {Spalte(ArtWert, Wertart::Ist),
                Spalte(ArtWert, Wertart::Plan),
                Spalte(ArtWert, Wertart::Ist, ZeitLaufendesJahr),
                Spalte(ArtWert, Wertart::Plan, ZeitJahr),
                Spalte(ArtWert, Wertart::Ist, ZeitGesamt),
                Spalte(ArtWert, Wertart::Ist, ZeitMonat, -12)};
    }
    // The report is created once, but Init runs at each look, so that the figures are of that
    // moment. If Init fails, the window shows an empty text.
    Fenster Bericht(std::int32_t art, std::int32_t alternative = 0, const PtDate& datum = {2024, 3, 31}) {
        const auto auswertung = Auswertung("10-999", "1-99", Spalten(Wertspalten()));
        Ref<TKostFlexReportDescr> bericht;
        EXPECT_EQ(CreateBericht(host.Kreis(), art, auswertung.Get(), datum, alternative, bericht.Out()), 0);
        return [bericht] {
            std::string text;
            if (!bericht->Init().Ok()) return text;
            for (const PtString& zeile : Berichtstest::Text(*bericht)) text += zeile.Utf8() + "\n";
            return text;
        };
    }

    Fenster Ansicht(const char* name) {
        const auto wuerfel = MakeRef<TWuerfel>();
        const std::uint32_t bereich = wuerfel->LoadBereich(10010, {2024, 3, 31}, 1);
        const auto ansicht = MakeRef<TWuerfelAnsicht>(*wuerfel, bereich);
        EXPECT_EQ(ansicht->Einstellungen().ReadText(
                      "<ansicht><auswahl>0</auswahl><auswertungsnummer>1</auswertungsnummer></ansicht>"),
                  0);
        // The cube is loaded anew before the view reads it; the view keeps the area number from
        // the first loading. The pointer name is copied, not its text, so callers must pass a
        // literal or something that lives as long.
        return [=] {
            (void)wuerfel->LoadBereich(10010, {2024, 3, 31}, 1);
            EXPECT_EQ(ansicht->LoadAnsicht("Kost 1", name), 0);
            std::string text;
            std::vector<TDataInterface::Antwort> werte;
            for (std::int32_t zeile = 0; zeile < ansicht->GetRowCount(); ++zeile) {
                ansicht->GetZeile(zeile, werte);
                text += PtString(ansicht->GetRowFormat(zeile).zelle.zeile.ToUInt32()).Utf8();
                for (const TDataInterface::Antwort& wert : werte) text += " " + Zahl(wert.wert);
                text += "\n";
            }
            return text;
        };
    }

    // One mask moves through all 24 pairs of row and cost centre, as a user would do it. Each line
    // holds 25 values, five kinds in five periods.
    Fenster Planmaske() {
        const auto maske = MakeRef<TKostInfoPlan>(host.Kreis());
        return [maske] {
            std::string text;
            for (const std::uint32_t zeile : {Umsatz, Provision, Lizenzen, Leim, Lohn, Stunden}) {
                for (const std::uint32_t kst : {Werk, Lager, Laden, Bereich}) {
                    EXPECT_EQ(maske->Set(kst, zeile), 0);
                    text += PtString(zeile).Utf8() + "/" + PtString(kst).Utf8() + ":";
                    for (const Planwert art : {Planwert::Betrag, Planwert::Fixanteil, Planwert::Ist,
                                               Planwert::Menge, Planwert::ZumVorjahr}) {
                        for (const std::int32_t periode : {Planzelle::Vortrag, 0, 2, 3, Planzelle::Jahr}) {
                            // Set to 0 for each value, so that a GetWert that fails can't repeat
                            // the figure before it.
                            double wert = 0;
                            (void)maske->GetWert(wert, art, {zeile, kst, 1, periode});
                            text += " " + Zahl(wert);
                        }
                    }
                    text += "\n";
                }
            }
            return text;
        };
    }

    Fenster Detailplan() {
        const Ref<TKostDetailKosten> plan = Leimplan();
        return [plan] {
            EXPECT_EQ(plan->Init(), 0);
            std::string text;
            for (const auto& produkt : plan->Alle<TKostDetailProdukt>()) {
                text += produkt->GetBezeichnung().Utf8();
                for (std::int32_t monat = 0; monat < 12; ++monat)
                    text += " " + Zahl(produkt->GetUmsatz(monat));
                text += "\n";
            }
            return text;
        };
    }

    Fenster Darlehensplan() {
        const Ref<TKostDetailFinanzPlng> plan = Kreditplan();
        // Captures this because it needs Wj(), so the window must not outlive the fixture.
        return [this, plan] {
            EXPECT_EQ(plan->Init(), 0);
            std::string text;
            for (const TKostDetailPlan::Wertreihe& reihe : plan->GetPlanwertTypes())
                for (const double wert : plan->GetWerte(reihe.art, *Wj())) text += " " + Zahl(wert);
            return text + "\n";
        };
    }

    Fenster Zeilenliste() {
        const auto liste = MakeRef<TKostTabelle>(host.Kreis(), TKostTabelle::AlleArten);
        // Filtering again at each look lets rows appear that were added or renamed since the list
        // was made.
        return [liste] {
            EXPECT_EQ(liste->Filter(TKostTabelle::AlleArten), 0);
            return Namen<TKostZeile>(*liste);
        };
    }
    Fenster Stellenliste() {
        const auto liste = MakeRef<TKostStellen>(host.Kreis(), TKostStellen::AlleArten, PtDate(0));
        return [liste] {
            EXPECT_EQ(liste->Sort(TKostStellen::NachNummer), 0);
            return Namen<TKostStelle>(*liste);
        };
    }
    template<class T> static std::string Namen(TContent& liste) {
        std::string text;
        for (const Ref<T>& each : Walk<T>(liste))
            text += PtString(each->GetNummer()).Utf8() + " " + each->GetBezeichnung(-1).Utf8() + "\n";
        return text;
    }

    Fenster Stapelliste() {
        const auto liste = MakeRef<TKostBuchungsstapelWJ>(*Wj(), TKostBuchungsstapelWJ::Alle);
        return [liste] {
            liste->Refresh();
            std::string text;
            for (const Ref<TKostBuchungsstapel>& stapel : Walk<TKostBuchungsstapel>(*liste)) {
                // Shows the name, status and control sum of the batch and then the amount of each
                // voucher, so a sum that no longer fits its vouchers is visible, too.
                const KostBuchungsStapel& record = stapel->GetRecord();
                text += record.m_ObjektBezeichnung.Utf8() + " " + Zahl(record.m_Buchungsstatus) + " " +
                        Zahl(record.m_Kontrollsumme) + ":";
                for (const Ref<KostBeleg>& beleg : record.m_setKostBelege)
                    text += " " + Zahl(beleg->m_Betrag);
                text += "\n";
            }
            return text;
        };
    }
    Fenster Belegliste() {
        // Keeps no object between looks, but asks the unit each time. Total and areas have no
        // postings of their own here, so their vouchers must be gathered from other cost centres.
        return [this] {
            std::string text;
            for (const std::uint32_t kst : {Gesamt, std::uint32_t{Bereich}, std::uint32_t{Offene}}) {
                for (const std::uint32_t zeile : {Umsatz, Lohn, Summe, ManuelleUmlage}) {
                    TKostBelegContainer liste;
                    (void)host.Kreis().GetAllBelege(
                        kst, zeile, {.von{2024, 1, 0}, .bis{2024, 12, 0}, .art = Belegfrage::Alle}, liste);
                    for (const Ref<TAbstractBeleg>& beleg : liste.GetList()) {
                        double betrag = 0;
                        (void)beleg->GetBetrag(betrag);
                        text += Zahl(betrag) + " ";
                    }
                    text += "\n";
                }
            }
            return text;
        };
    }

    // Rounding to four places hides the tiny differences that floating-point sums have when they
    // are added in another order: 0.30000000000000004 shows as 0.3.
    static std::string Zahl(double wert) { return PtString(GerundetAuf(wert, 4)).Utf8(); }

    std::map<std::string, Fenster> m_fenster;
    // Empty until Beginne; whoever uses it before that dereferences nothing.
    std::optional<Kollegen> m_kollegen;
};

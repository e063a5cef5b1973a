// Risks, their impacts, the choice of a simulation and the plan itself change at random. After each step a
// report under the simulation is compared with plain sums in cents.

#include "reports/kostenstellenliste.h"
#include "risikotest.h"

#include <random>

namespace {

using Cent = std::int64_t;

// A quarter of it fixed, fixed up to an amount a month, with reversed sign, and planned in percent of the
// first.
constexpr std::uint32_t MitFix = 10, BisGrenze = 20, Umgekehrt = 30, InProzent = 40, Summe = 900;
// The position in this list is also the row index of m_plan: Plane draws it and Erwartet searches
// for it. A new row needs the matching sizes in m_plan, in Plane and in the cell count.
constexpr std::uint32_t Zeilen[] = {MitFix, BisGrenze, Umgekehrt, InProzent};
constexpr Cent Grenze = 50'00;
constexpr std::uint32_t Stellen = 3, Bereich = 90; // the first two
constexpr std::int32_t Risikozahl = 4;
constexpr std::pair<const char*, std::int32_t> Rhythmen[] = {
    {"Monatlich", 1}, {"Vierteljährlich", 3}, {"Halbjährlich", 6}};

// Half away from zero.
Cent Prozent(Cent betrag, Cent prozent) {
    // Integer division cuts toward zero, so 50 is added first with the sign of the product.
    // Prozent(-130, 25) goes from -3250 to -3300 and gives -33, where plain division would give
    // -32.
    const Cent produkt = betrag * prozent;
    return (produkt < 0 ? produkt - 50 : produkt + 50) / 100;
}

struct Betrag {
    Cent fix = 0, variabel = 0;
    Cent Gesamt() const { return fix + variabel; }
};

// The fixture keeps a second, simple copy of what it enters in m_plan, m_eintraege and
// m_gewaehlte. A change to the database has to be noted there as well, and one that is rolled back
// must not be, or the next reports differ.
class Risikozufall : public Risikotest {
protected:
    // From July to June.
    Risikozufall()
        : Risikotest(7) {
        Aendere(Zeile(MitFix, TKostZeile::Kostenart), [](TKostArt& art) {
            art.SetFixPercent(true);
            art.SetFix(25);
        });
        // Without SetFixPercent the number is a limit. It is given in currency units, while Grenze
        // counts cents.
        Aendere(Zeile(BisGrenze, TKostZeile::Kostenart), [](TKostArt& art) { art.SetFix(Grenze / 100.0); });
        Aendere(Zeile(Umgekehrt, TKostZeile::Kostenart), [](TKostArt& art) { art.SetVorzUmkehr(true); });
        Aendere(Zeile(InProzent, TKostZeile::Kostenart),
                [](TKostArt& art) { EXPECT_EQ(art.SetPlanInfo(TKostArt::Prozentual, MitFix, -1, 0), 0); });
        Kennzahl(Summe, "Summe(Z10,Z40)");
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) Stelle(static_cast<std::int32_t>(kst));
        Stelle(Bereich, {1, 2});
        m_simulation = Zaehle({});
    }

    // The result lies between 0 and grenze - 1. As grenze must not be 0, Schritt picks from
    // m_eintraege only while there are entries.
    std::int32_t Bis(std::size_t grenze) { return static_cast<std::int32_t>(m_zufall() % grenze); }

    // --- what is entered

    struct Eintrag {
        std::int32_t risiko;
        Typ typ;
        Auswirkung werte;
        std::int32_t abstand; // months from one time to the next
        Ref<TKostRisikoAuswirkung> objekt;
    };

    void AendereAuswirkung(Eintrag& eintrag) {
        const auto& [rhythmus, abstand] = Rhythmen[Bis(std::size(Rhythmen))];
        const bool prozentual = Bis(2);
        // First times run from March 2024 to October 2025, so a series can begin before the year
        // of the report and reach into it, begin within it, or miss it.
        const PtDate erstmals = TMonatJahr::Verschoben({2024, 3, 1}, Bis(20));
        // Braces evaluate their parts from left to right, which keeps the order of the random
        // draws fixed. Percentages lie between -50 and 49, amounts between -200.00 and 199.99.
        eintrag.werte = {prozentual ? Bis(100) - 50.0 : Bis(40000) / 100.0 - 200,
                         prozentual,
                         rhythmus,
                         Bis(8),
                         erstmals,
                         Zeilen[Bis(std::size(Zeilen))],
                         1 + static_cast<std::uint32_t>(Bis(Stellen))};
        eintrag.abstand = abstand;
        Setze(eintrag.objekt, eintrag.werte);
    }
    void NeueAuswirkung() {
        const std::int32_t risiko = 1 + Bis(Risikozahl);
        const Typ typ = Bis(2) ? Typ::Eintritt : Typ::Massnahmen;
        m_eintraege.push_back({risiko, typ, {}, 0, Add(Risiko(risiko), {}, typ)});
        AendereAuswirkung(m_eintraege.back());
    }
    void LoescheAuswirkung() {
        const auto eintrag = m_eintraege.begin() + Bis(m_eintraege.size());
        ASSERT_EQ(eintrag->objekt->LockObject(), 0);
        ASSERT_EQ(eintrag->objekt->DeleteDBObj(), 0);
        m_eintraege.erase(eintrag);
    }
    void LoescheRisiko() {
        const std::int32_t nummer = 1 + Bis(Risikozahl);
        const Ref<TKostRisiko> risiko = Risiko(nummer);
        ASSERT_EQ(risiko->LockObject(), 0);
        ASSERT_EQ(risiko->DeleteDBObj(), 0);
        // A deleted risk loses its impacts and its place in the simulation. Both lists forget the
        // number, because a later risk with the same number has to begin without either.
        std::erase_if(m_eintraege, [&](const Eintrag& eintrag) { return eintrag.risiko == nummer; });
        std::erase_if(m_gewaehlte,
                      [&](const Risikowahl& wahl) { return std::cmp_equal(wahl.risiko, nummer); });
    }
    void Waehle() {
        const Risikowahl neue{1 + static_cast<std::uint32_t>(Bis(Risikozahl)), Bis(3) > 0, Bis(2) > 0};
        (void)Risiko(static_cast<std::int32_t>(neue.risiko));
        ASSERT_EQ(m_simulation->SetSimulationsItem(*Wj(), neue), 0);
        // A risk that is chosen again keeps its place in the list. The place matters, since
        // impacts are applied in this order: 100 plus 10 % plus 20 is 130, but 100 plus 20 plus 10
        // % is 132.
        const auto bisher = std::ranges::find(m_gewaehlte, neue.risiko, &Risikowahl::risiko);
        if (bisher == m_gewaehlte.end())
            m_gewaehlte.push_back(neue);
        else
            *bisher = neue;
    }
    void Plane() {
        const auto kst = static_cast<std::size_t>(Bis(Stellen)), zeile = static_cast<std::size_t>(Bis(4));
        Monate monate;
        for (Cent& wert : m_plan[kst][zeile]) {
            // The copy holds cents, or whole percent in the percentage row, while Setze takes
            // currency units: -20000 to 79999 become -200.00 to 799.99.
            wert = Zeilen[zeile] == InProzent ? Bis(30) : Bis(100000) - 20000;
            monate.push_back(Zeilen[zeile] == InProzent ? static_cast<double>(wert) : wert / 100.0);
        }
        Jahr::Setze(static_cast<std::uint32_t>(kst + 1), Zeilen[zeile], monate, Wertindex::Plan);
    }
    void Schritt() {
        // Cases from 5 on need an existing impact, so without entries the draw ends at 4. With
        // entries, 7 and 8 both reach the default.
        switch (Bis(m_eintraege.empty() ? 5 : 9)) {
        case 0:
        case 1:
            return Plane();
        case 2:
        case 3:
            return NeueAuswirkung();
        case 4:
            return Bis(5) ? Waehle() : LoescheRisiko();
        case 5:
            return LoescheAuswirkung();
        case 6: { // given up
            // The unit of work ends without a commit, so the 9999 is gone after the return.
            // Nothing is noted in m_eintraege, and a report that still showed the value would
            // fail.
            const UnitOfWork unit(host.Base());
            const Eintrag& eintrag = m_eintraege[static_cast<std::size_t>(Bis(m_eintraege.size()))];
            return Setze(eintrag.objekt, {.wert = 9999, .anzahl = 99});
        }
        default:
            return AendereAuswirkung(m_eintraege[static_cast<std::size_t>(Bis(m_eintraege.size()))]);
        }
    }

    // --- what must come out

    Betrag Erwartet(std::uint32_t zeile, std::uint32_t kst, std::size_t monat) const {
        const auto place = static_cast<std::size_t>(std::ranges::find(Zeilen, zeile) - Zeilen);
        const Cent plan = m_plan[kst - 1][place][monat];
        Betrag betrag{0, plan};
        if (zeile == InProzent) {
            // The base is row 10 after its own risks, so a risk there moves this row too. A base
            // of 1000.00 and a plan of 12 percent give 120.00. The variable part is the remainder,
            // so both parts add up to the rounded total.
            const Betrag basis = Erwartet(MitFix, kst, monat);
            betrag.fix = Prozent(basis.fix, plan);
            betrag.variabel = Prozent(basis.Gesamt(), plan) - betrag.fix;
        }
        // The order is part of the expectation: risks as they were chosen, Eintritt before
        // Massnahmen, percentages before amounts, then by number. Percentages round to cents as
        // they are applied, so another order could end elsewhere.
        for (const Risikowahl& wahl : m_gewaehlte)
            for (const Typ typ : {Typ::Eintritt, Typ::Massnahmen})
                for (const bool prozentual : {true, false})
                    for (const Eintrag* const eintrag : Eintraege(wahl, typ, prozentual))
                        if (eintrag->werte.zeile == zeile && eintrag->werte.kst == kst &&
                            eintrag->werte.wert != 0 && Geschieht(*eintrag, monat))
                            betrag = Mit(betrag, eintrag->werte);
        return betrag;
    }
    // By number.
    std::vector<const Eintrag*> Eintraege(const Risikowahl& wahl, Typ typ, bool prozentual) const {
        std::vector<const Eintrag*> gefundene;
        const bool zaehlt = typ == Typ::Eintritt ? wahl.eintritt : wahl.massnahmen;
        for (const Eintrag& eintrag : m_eintraege)
            if (zaehlt && std::cmp_equal(eintrag.risiko, wahl.risiko) && eintrag.typ == typ &&
                eintrag.werte.prozentual == prozentual)
                gefundene.push_back(&eintrag);
        std::ranges::sort(gefundene, {},
                          [](const Eintrag* eintrag) { return eintrag->objekt->GetDBObj()->m_ulNummer; });
        return gefundene;
    }
    static bool Geschieht(const Eintrag& eintrag, std::size_t monat) {
        // Months are counted as year * 12 + month, and index 0 is July 2024. Three times from
        // March 2024 at steps of six months meet September (index 2) and March 2025 (index 8). A
        // count of 0 means once.
        const std::int32_t gesucht = 2024 * 12 + 7 + static_cast<std::int32_t>(monat);
        std::int32_t wann = eintrag.werte.erstmals.m_sJahr * 12 + eintrag.werte.erstmals.m_bMonat;
        for (std::int32_t i = 0; i < std::max(eintrag.werte.anzahl, 1); ++i, wann += eintrag.abstand)
            if (wann == gesucht) return true;
        return false;
    }
    static Betrag Mit(const Betrag& betrag, const Auswirkung& werte) {
        // A percentage works on the total so far: -50 on 10.01 leaves 5.01. An amount is entered
        // as people read it, so the reversed row subtracts it: 100 and an impact of 20 give 80,
        // shown as -80, which is 20 above -100.
        const Cent wert = std::llround(werte.wert * (werte.prozentual ? 1 : 100));
        const Cent gesamt = werte.prozentual ? Prozent(betrag.Gesamt(), 100 + wert)
                                             : betrag.Gesamt() + (werte.zeile == Umgekehrt ? -wert : wert);
        // The split is made anew from the new total. Under the limit, 70.00 becomes 50.00 fixed
        // and 20.00 variable, and a negative total has no fixed part.
        const Cent fix = werte.zeile == MitFix      ? Prozent(gesamt, 25)
                         : werte.zeile == BisGrenze ? std::clamp(gesamt, Cent(0), Grenze)
                                                    : 0;
        return {fix, gesamt - fix};
    }
    Cent Erwartet(std::uint32_t zeile, std::uint32_t kst, std::size_t von, std::size_t bis) const {
        Cent summe = 0;
        // The area adds up its two cost centres. The sum row adds the stored amounts, so the
        // reversed row enters it without the change of sign that its own line gets. Month bis is
        // included.
        for (std::uint32_t einzelne = kst == Bereich ? 1 : kst; einzelne <= (kst == Bereich ? 2 : kst);
             ++einzelne)
            for (const std::uint32_t einzeln : Zeilen)
                for (std::size_t monat = von; monat <= bis && (zeile == Summe || zeile == einzeln); ++monat)
                    summe += Erwartet(einzeln, einzelne, monat).Gesamt();
        return summe;
    }

    void VergleicheBericht() {
        const auto monat = static_cast<std::size_t>(Bis(12));
        const auto spalten =
            Spalten({Spalte(ArtWert, Wertart::Plan), Spalte(ArtWert, Wertart::Plan, ZeitJahr)});
        const auto auswertung = Auswertung("10-900", "1-90", spalten);
        TKoLiReportDescr bericht(
            host.Kreis(), auswertung.Get(),
            TMonatJahr::LetzterTag(TMonatJahr::Verschoben({2024, 7, 1}, static_cast<std::int32_t>(monat))),
            Simulation);
        bericht.SetMitCent(true);
        ASSERT_EQ(bericht.Init(), 0);
        std::size_t zellen = 0;
        for (const auto& zeile : bericht.Zeilen()) {
            if (!zeile->IsReihe()) continue;
            const std::uint32_t kst = zeile->kst, nummer = zeile->nummer;
            ASSERT_EQ(zeile->Zellen().size(), 2u);
            zellen += 2;
            const Cent vorzeichen = nummer == Umgekehrt ? -1 : 1; // as people read it
            EXPECT_EQ(std::llround(zeile->Zellen()[0].wert * 100),
                      vorzeichen * Erwartet(nummer, kst, monat, monat))
                << "row " << nummer << " of " << kst << ", month " << monat;
            EXPECT_EQ(std::llround(zeile->Zellen()[1].wert * 100), vorzeichen * Erwartet(nummer, kst, 0, 11))
                << "row " << nummer << " of " << kst;
        }
        // Four rows and their sum, for three cost centres and the area, in two columns make 40
        // cells. Without this count a report that lacks rows would pass.
        EXPECT_EQ(zellen, 5 * 4 * 2u);
    }

    // It has the default seed, so each run takes the same steps.
    std::mt19937 m_zufall;
    Ref<TKostRisikoSimulation> m_simulation;
    std::vector<Eintrag> m_eintraege;
    std::vector<Risikowahl> m_gewaehlte;
    std::array<std::array<std::array<Cent, 12>, 4>, Stellen> m_plan{};
};

} // namespace

TEST_F(Risikozufall, ReportsShowThePlanWithItsRisks) {
    for (int schritt = 0; schritt < 400 && !HasFailure(); ++schritt) {
        SCOPED_TRACE(testing::Message() << "step " << schritt);
        Schritt();
        VergleicheBericht();
    }
}

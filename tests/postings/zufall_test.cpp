// Vouchers are entered, changed, moved, posted, taken back, journalised and deleted at random, while others
// hold locks and units of work are given up. After each step all that the system holds and answers is
// compared with what plain sums over the vouchers say.

#include "buchungen.h"
#include "reconciliation/abstimmung.h"
#include "values/kostumlage.h"

#include <random>
#include <set>

namespace {

using Cent = std::int64_t;

// The order matters: the second year opens with the totals of the first.
constexpr std::array Jahre{2023, 2024};
constexpr std::uint32_t Stellen = 4, Bereich = 10;
constexpr std::uint32_t MitVortrag = 2; // the first ones carry their values forward
// What is not settled when a report ends: the last cost centre is between two of them.
constexpr std::uint32_t Offene = 11;
// The last cost centre is settled on 1 January 2026, so it counts under Offene in the first report
// and no longer in the second.
constexpr std::array Berichtsjahre{2025, 2026};
// Cost types with a fixed percentage, without one, all fixed, and fixed up to an amount a month.
constexpr std::uint32_t Prozentual = 100, OhneFix = 110, NurFix = 120, BisGrenze = 130;
constexpr std::array Arten{Prozentual, OhneFix, NurFix, BisGrenze};
constexpr Cent Grenze = 500'00;
// Rows of manual allocation: cost centre 3 gives by the first, 4 by the second.
constexpr std::uint32_t Umlage = 200, ZweiteUmlage = 210;
constexpr std::array Zeilen{Prozentual, OhneFix, NurFix, BisGrenze, Umlage, ZweiteUmlage};
// In cents, like the amounts, quantities and prices on paper: 12.50 for one unit.
constexpr Cent Preis = 12'50;

// These are the numbers that the system stores, since the comparison sets them beside
// m_Buchungsstatus and m_Aktualisiert. Dauer occurs for batches only; the vouchers in such a batch
// stay Offen.
constexpr std::int32_t Offen = 0, Gebucht = 1, Journalisiert = 7, Dauer = 100;

// Half away from zero.
Cent Geteilt(Cent wert, Cent durch) {
    // Integer division cuts off, so half the divisor is added away from zero first: 150 by 100
    // becomes 200 / 100 = 2, and -150 becomes -2. The divisor has to be positive.
    return (wert < 0 ? wert - durch / 2 : wert + durch / 2) / durch;
}
Cent Cents(double betrag) {
    // Rounds instead of cutting off, because 0.29 * 100 is slightly less than 29 in floating
    // point.
    return std::llround(betrag * 100);
}

// Cost centre 0 means that there is none yet. With value type 4 the quantity stands in betrag;
// menge is for manual allocation, where a side can have an amount and a quantity at once.
struct Seite {
    std::uint32_t kst = 0, zeile = 0;
    std::int32_t wertart = 1;
    Cent betrag = 0, menge = 0;
    Cent fixProzent = 0; // when it was posted
};

struct Beleg {
    std::uint32_t nummer = 0;
    std::int32_t zustand = Offen;
    std::uint32_t konto = 0;
    bool eigeneSumme = false; // a control sum was entered with it
    bool gesperrt = false;    // by another workstation
    // Not empty once something was entered. The first is the voucher's own side, the one that
    // counts in the control sum; a second one is the counter side.
    std::vector<Seite> seiten;
};

// Kind 1 has a reversed control sum, 2 holds manual allocation and 3 holds templates. Steps
// address a voucher by its position, so the order here has to be that of the system.
struct Stapel {
    std::int32_t jahr = 0, monat = 0, art = 0;
    std::int32_t status = Gebucht, journalNr = 0;
    // Only grows, so the number of a deleted voucher isn't given again.
    std::uint32_t letzteNummer = 0;
    Cent summe = 0;
    std::vector<Beleg> belege;

    bool IsDauer() const { return status == Dauer; }
    void Oeffne() {
        if (!IsDauer()) status = Offen;
    }
    // An amount counts in the control sum unless a later voucher brought a sum of its own.
    void Summiere(std::size_t position, Cent betrag) {
        // Compares numbers and not positions, because journalising sorts the vouchers. If voucher
        // 2 brought a sum of its own, a change of voucher 1 no longer shows in the control sum,
        // while one of voucher 2 or 3 does.
        const bool ersetzt = std::ranges::any_of(belege, [&](const Beleg& beleg) {
            return beleg.eigeneSumme && beleg.nummer > belege[position].nummer;
        });
        if (!ersetzt) summe += art == 1 ? -betrag : betrag;
    }
    void Loesche(std::size_t position) {
        // Has to come before the voucher is erased, as Summiere reads its number by position.
        Summiere(position, -belege[position].seiten[0].betrag);
        belege.erase(belege.begin() + static_cast<std::ptrdiff_t>(position));
        // An empty batch has no control sum, not even one that was entered.
        if (belege.empty()) summe = 0;
    }
};

// Holds plain values and no pointers into itself, so a copy is a full backup. Einheit uses that to
// go back, and ErsetzeStelle to try out a change.
struct Papier {
    std::map<std::string, Stapel> stapel;
    std::map<std::int32_t, std::vector<Cent>>
        geoeffnete; // journal numbers whose batches were opened, by year
    // A row without an entry, such as the type with a limit, gets 0 percent when it is first asked
    // for.
    std::map<std::uint32_t, Cent> fixProzent{{Prozentual, 30}, {OhneFix, 0}, {NurFix, 100}};
    // What the second year opens with, by cost centre and row.
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::array<Cent, 3>> vortraege;

    void Buche(Beleg& beleg) {
        // A journalised voucher keeps its state, but its sides still take the percentage that
        // holds now. ErsetzeStelle relies on both.
        if (beleg.zustand == Offen) beleg.zustand = Gebucht;
        for (Seite& seite : beleg.seiten) seite.fixProzent = fixProzent[seite.zeile];
    }
};

// Everything that one can see, under a name.
using Bild = std::map<std::string, std::vector<Cent>>;

// Gives names such as "values 2024 3/100". Vergleiche goes by how a name begins, so a new kind of
// entry without a fixed order has to be added there.
std::string Name(const char* was, std::int32_t jahr, std::uint32_t kst, std::uint32_t zeile) {
    return std::string(was) + " " + std::to_string(jahr) + " " + std::to_string(kst) + "/" +
           std::to_string(zeile);
}

std::string Antwortname(int bericht, std::int32_t jahr, std::uint32_t kst, std::uint32_t zeile) {
    return Name(bericht == Berichtsjahre[0] ? "first answer" : "second answer", jahr, kst, zeile);
}

// What was entered, on paper and in the record that a mask fills.
struct Eintrag {
    Beleg beleg;
    // Empty if none was entered, which is not the same as an entered zero.
    std::optional<Cent> summe;
    KostEingabePuffer eingabe;
};

enum class Antwort { Ja, Nein, NurGebucht };
// NurGebucht is half a success: the voucher is booked but stays open, because somebody else has
// the values it would change.
Antwort Als(Status status) {
    return status.Ok()                         ? Antwort::Ja
           : status == TKostBelegI::NurGebucht ? Antwort::NurGebucht
                                               : Antwort::Nein;
}
Antwort Als(bool moeglich) {
    return moeglich ? Antwort::Ja : Antwort::Nein;
}

// Keeps books of its own and compares them with the system's. A step draws what to do, works out
// from m_papier and m_fremde whether the system has to accept it, makes the call, checks the
// answer and changes the paper to match. Modell turns the paper into a Bild, System does the same
// with batches, stored values and the engine's answers, and Vergleiche sets them side by side. A
// new step therefore needs a rule for when it is refused, and has to say what it does to control
// sums, batch state and the order of vouchers.
class Buchungszufall : public Jahr, public testing::WithParamInterface<std::uint32_t> {
protected:
    // The parameter is the seed, so a run that failed can be repeated by its number.
    Buchungszufall()
        : m_zufall(GetParam()) {
        host.Kreis().SetUsed();
        EXPECT_EQ(host.Kreis().GetRecord()->Store(), 0);
        for (const std::uint32_t art : Arten) Zeile(static_cast<std::int32_t>(art), TKostZeile::Kostenart);
        SetFix(Prozentual, 30);
        // Makes all of it fixed; the paper has 100 percent for this type.
        SetFix(NurFix, -1);
        Aendere(Art(BisGrenze), [](TKostArt& art) {
            // Turns the figure from a percentage into an amount a month.
            art.SetFixPercent(false);
            art.SetFix(Grenze / 100.0);
        });
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            Aendere(Stelle(static_cast<std::int32_t>(kst)), [&](TKostStelle& stelle) {
                stelle.SetVortrag(kst <= MitVortrag);
                if (kst == Stellen) stelle.SetAbgerechnet(true, {2026, 1, 1});
            });
        }
        Stelle(Bereich, {1, 2});
        Aendere(Stelle(Offene), [](TKostStelle& bereich) {
            bereich.SetBereich(true);
            bereich.SetTraegerFkt(6);
        });
        for (const std::uint32_t zeile : {Umlage, ZweiteUmlage}) {
            Aendere(Zeile<TKostUmlage>(static_cast<std::int32_t>(zeile), TKostZeile::Umlage),
                    [&](TKostUmlage& neu) {
                        neu.SetUmlVerfahren(TKostUmlage::Manuell);
                        EXPECT_EQ(neu.SetQuelleKstNr(Geber(zeile)), 0);
                        neu.SetIBL(Preis / 100.0);
                    });
        }
    }

    // --- chance

    std::uint32_t Bis(std::size_t grenze) { return static_cast<std::uint32_t>(m_zufall() % grenze); }
    // The container must not be empty. For batches Schritt sees to that: with fewer than three it
    // creates one and does nothing else, so deleting leaves at least two.
    template<class C> auto& Eines(C& viele) { return *std::next(viele.begin(), Bis(viele.size())); }
    // Not zero in any case. One in five is negative; two in three go up to 300.00, and the others
    // stay below 1.00, where rounding weighs more.
    Cent Betrag() { return (Bis(5) ? 1 : -1) * static_cast<Cent>(1 + Bis(Bis(3) ? 30'000 : 99)); }
    std::uint32_t Kst() { return 1 + Bis(Stellen); }
    std::uint32_t Kostenart() { return Eines(Arten); }
    // Fixed costs up to a limit depend on each other, so nothing else is posted beside them.
    std::int32_t Wertart(std::uint32_t zeile) {
        const auto wertart = static_cast<std::int32_t>(1 + Bis(4));
        return zeile == BisGrenze && wertart != 4 ? 1 : wertart;
    }

    // --- entry

    static std::uint32_t Geber(std::uint32_t umlage) { return umlage == Umlage ? 3 : 4; }

    // Only a new voucher may come without a cost centre; a changed one names it. The date lies in
    // the month of the batch.
    Eintrag Neuer(const Stapel& stapel, bool aendern) {
        Eintrag neu = stapel.art == 2 ? Umlagezeile() : Buchung(!aendern);
        neu.eingabe.BelegDatum.Aendere({stapel.jahr, stapel.monat, 5});
        // One entry in eight brings a control sum of 0, 10.00 or 20.00.
        if (Bis(8) == 0) {
            neu.summe = Bis(3) * 1000;
            neu.eingabe.Kontrollsumme.Aendere(*neu.summe / 100.0);
        }
        return neu;
    }

    Eintrag Buchung(bool auchOhneStelle) {
        Eintrag neu;
        const std::uint32_t art = Kostenart();
        Seite seite{Kst(), art, Wertart(art), Betrag()};
        neu.eingabe.SetBetrag(seite.betrag / 100.0);
        neu.eingabe.KostenArt.Aendere(art);
        neu.eingabe.KostenStelle.Aendere(seite.kst);
        neu.eingabe.Wertart.Aendere(seite.wertart);
        if (Bis(4) == 0) {
            const std::uint32_t gegen = Kostenart();
            // The amount entered belongs to the counter side, and the own side gets the opposite
            // sign: 12.00 entered gives -12.00 here and 12.00 there. The own side goes to the
            // front only at the end, so until then seiten[0] is the counter side, as the lines
            // below expect.
            neu.beleg.seiten.push_back({Kst(), gegen, Wertart(gegen), seite.betrag});
            seite.betrag = -seite.betrag;
            KostEingabeErweiterung& erweiterung = neu.eingabe.pErweiterung.emplace();
            erweiterung.GegenKostenArt.Aendere(gegen);
            erweiterung.GegenKostenStelle.Aendere(neu.beleg.seiten[0].kst);
            erweiterung.GegenWertart.Aendere(neu.beleg.seiten[0].wertart);
        } else if (auchOhneStelle && Bis(8) == 0) { // to be distributed later
            // It is booked like others and listed among the vouchers, but reaches nobody's values.
            seite.kst = 0;
            neu.beleg.konto = 4711;
            neu.eingabe.Herkunft = Fibu;
            neu.eingabe.KostenStelle.Aendere({});
            neu.eingabe.Konto.Aendere("4711");
        }
        neu.beleg.seiten.insert(neu.beleg.seiten.begin(), seite);
        return neu;
    }

    // What the receiver gets, the giver loses, in amount and in quantity. Value type 5 takes the
    // price of the row, 6 one of its own up to 20.00, and 7 is an amount without a quantity.
    Eintrag Umlagezeile() {
        Eintrag neu;
        neu.eingabe = KostEingabePuffer(false, true);
        const std::uint32_t zeile = Bis(2) ? Umlage : ZweiteUmlage;
        Seite seite{Kst(), zeile, static_cast<std::int32_t>(5 + Bis(3)), Betrag()};
        if (seite.wertart != 7) {
            const Cent preis = seite.wertart == 5 ? Preis : 1 + Bis(2000);
            // Draws again while the amount rounds to nothing: a quantity of 0.10 at 0.04 is less
            // than half a cent and gives 0, whereas 0.08 at 12.50 gives 1.00.
            do {
                seite.menge = Betrag();
                seite.betrag = Geteilt(seite.menge * preis, 100);
            } while (seite.betrag == 0);
            neu.eingabe.Preis.Aendere(preis / 100.0);
            neu.eingabe.Menge.Aendere(seite.menge / 100.0);
        } else {
            neu.eingabe.Betrag.Aendere(seite.betrag / 100.0);
        }
        neu.eingabe.UmlageKSt.Aendere(Geber(zeile));
        neu.eingabe.KostenStelle.Aendere(seite.kst);
        neu.eingabe.Wertart.Aendere(seite.wertart);
        // The receiver comes first, as that is the side the system shows on the voucher. Receiver
        // and giver may be the same cost centre, whose values then don't change.
        neu.beleg.seiten = {seite, {Geber(zeile), zeile, seite.wertart, -seite.betrag, -seite.menge}};
        return neu;
    }

    // --- the system's side

    Ref<TKostArt> Art(std::uint32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)), 0);
        return zeile.As<TKostArt>();
    }
    void SetFix(std::uint32_t art, double prozent) {
        Aendere(Art(art), [&](TKostArt& neu) { neu.SetFix(prozent); });
    }
    TPeriode Periode(const Stapel& stapel) {
        return Wj(stapel.jahr)->PeriodeOf({stapel.jahr, stapel.monat, 1});
    }
    // The name has to be on paper already, because looking up its year would otherwise add an
    // empty batch there. Journalised batches have to be found too, hence the list of all kinds.
    Ref<TKostBuchungsstapel> Find(const std::string& name) {
        TKostBuchungsstapelWJ liste(*Wj(m_papier.stapel[name].jahr), TKostBuchungsstapelWJ::Alle);
        for (const Ref<TKostBuchungsstapel>& stapel : Walk<TKostBuchungsstapel>(liste))
            if (stapel->GetRecord().m_ObjektBezeichnung == name) return stapel;
        ADD_FAILURE() << name;
        return nullptr;
    }
    // Relies on both sides having their vouchers in the same order. One in four stays in m_maske,
    // so an object filled earlier can live on while later steps change the same voucher through
    // another one.
    Ref<TKostBelegI> Find(const std::string& name, std::size_t position) {
        Ref<TKostBelegI> beleg;
        EXPECT_EQ(MakeRef<TKostBuchBelege>(*Find(name))
                      ->GetAt(beleg.OutObject(), static_cast<std::int32_t>(position)),
                  0);
        if (Bis(4) == 0) m_maske = beleg; // somebody goes on looking at it
        return beleg;
    }

    // --- locks of another workstation, or of another mask here

    struct Sperren {
        std::unique_ptr<LockFile> login;
        Ref<TKostBelegI> maske;
        std::string stapel;
        std::set<std::pair<std::int32_t, std::uint32_t>> werte;
    };
    // A voucher, a batch, or the values of a cost centre, unless this workstation has it.
    void SperreEines() {
        m_fremde.login = host.OtherLogin();
        // Only a lock that was really obtained goes on paper. This workstation may have the record
        // itself, as in Bearbeite, and its own steps then have to go on working.
        const auto sperre = [&](const PtObject& record) {
            return m_fremde.login->Lock(record.Id().id, LockMode::Write).Ok();
        };
        const std::uint32_t was = Bis(6);
        auto& [name, stapel] = Eines(m_papier.stapel);
        // An empty batch has no voucher to lock, and the draw falls through to the values of a
        // cost centre.
        if (was == 0 && !stapel.belege.empty()) {
            const std::size_t position = Bis(stapel.belege.size());
            const Ref<TKostBelegI> beleg = Find(name, position);
            stapel.belege[position].gesperrt = Bis(2) ? sperre(beleg->GetRecord()) : GibEin(*beleg, stapel);
        } else if (was == 1) {
            if (sperre(Find(name)->GetRecord())) m_fremde.stapel = name;
        } else {
            const std::int32_t jahr = Eines(Jahre);
            const std::uint32_t kst = Kst();
            Ref<TKostWerteKSt> werte;
            // Values without a record yet can't be locked, and then nothing is noted.
            if (Werte(jahr).GetQZWerteKSt(kst, werte.Out(), false).Ok() && sperre(*werte->GetRecord()))
                m_fremde.werte.emplace(jahr, kst);
        }
    }
    // What was entered is not booked yet.
    bool GibEin(TKostBelegI& beleg, const Stapel& stapel) {
        Eintrag neu = Neuer(stapel, true);
        neu.eingabe.Text.Aendere("in Arbeit");
        EXPECT_EQ(beleg.Aendere(), 0);
        EXPECT_EQ(beleg.UpdateEingabe(neu.eingabe), 0);
        m_fremde.maske = Ref<TKostBelegI>::Hold(&beleg);
        // Find may have put this very voucher into m_maske. From there it would keep its
        // unfinished entry alive after m_fremde is emptied.
        if (m_maske.Get() == &beleg) m_maske.Clear();
        return true;
    }
    // Posting and taking back touch the values of each side, so one locked cost centre is enough
    // to stop them. Cost centre 0 is not among those that get locked.
    bool IsFrei(const Stapel& stapel, const Beleg& beleg) const {
        return !beleg.gesperrt && std::ranges::none_of(beleg.seiten, [&](const Seite& seite) {
            return m_fremde.werte.contains({stapel.jahr, seite.kst});
        });
    }
    // The values can do without it, or be changed.
    bool IsLoesbar(const Stapel& stapel, const Beleg& beleg) const {
        // An open voucher hasn't reached the values, so whoever holds them is not in its way.
        return beleg.zustand == Offen ? !beleg.gesperrt : IsFrei(stapel, beleg);
    }
    // Asks about the batch alone. Whether a voucher and its values are free is for IsFrei and
    // IsLoesbar to say.
    bool IsBuchbar(const std::string& name) {
        return m_papier.stapel[name].status != Journalisiert && m_fremde.stapel != name;
    }

    // --- steps

    void NeuerStapel() {
        Stapel neu;
        neu.jahr = Eines(Jahre);
        neu.monat = static_cast<std::int32_t>(1 + Bis(12));
        neu.art = static_cast<std::int32_t>(Bis(4));
        if (neu.art == 3) neu.status = Dauer; // its vouchers are templates
        // The counter is no part of the paper, so a name from a unit of work that was given up
        // isn't used a second time.
        const std::string name = "S" + std::to_string(++m_namen);
        Ref<TKostBuchungsstapel> stapel;
        ASSERT_EQ(TKostBuchungsstapelWJ(*Wj(neu.jahr), TKostBuchungsstapelWJ::Buchbare + neu.art)
                      .AddBuchungsstapel(stapel.Out(), name, Periode(neu), Kostenrechnung),
                  0);
        m_papier.stapel[name] = neu;
    }

    void Erfasse(const std::string& name) {
        Stapel& stapel = m_papier.stapel[name];
        Eintrag neu = Neuer(stapel, false);
        Ref<TKostBelegI> beleg;
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*Find(name))->GetNew(beleg.Out()), 0);
        ASSERT_EQ(beleg->UpdateEingabe(neu.eingabe), 0);
        // Booking alone leaves the voucher open. Templates don't reach the values even when that
        // is asked for.
        const bool posten = Bis(4), auchWerte = posten && !stapel.IsDauer();
        const bool frei = IsFrei(stapel, neu.beleg);
        const Status gebucht = posten ? beleg->BucheUndAktualisiere() : beleg->Buche();
        // Locked values don't stop a new entry: it is booked and waits as an open voucher.
        ASSERT_EQ(Als(gebucht), !IsBuchbar(name)     ? Antwort::Nein
                                : auchWerte && !frei ? Antwort::NurGebucht
                                                     : Antwort::Ja);
        if (!IsBuchbar(name)) return;
        neu.beleg.nummer = ++stapel.letzteNummer;
        if (auchWerte && frei)
            m_papier.Buche(neu.beleg);
        else
            stapel.Oeffne();
        neu.beleg.eigeneSumme = neu.summe.has_value();
        // An entered sum replaces the former one, and the amount is then added on top: 20.00 with
        // a posting of 3.50 makes 23.50, or 16.50 where the sum is reversed. Summiere looks the
        // voucher up, so it has to be in the list by then.
        if (neu.summe) stapel.summe = *neu.summe;
        stapel.belege.push_back(neu.beleg);
        stapel.Summiere(stapel.belege.size() - 1, neu.beleg.seiten[0].betrag);
    }

    void AendereBeleg(const std::string& name, std::size_t position) {
        Stapel& stapel = m_papier.stapel[name];
        Beleg& alter = stapel.belege[position];
        Eintrag neu = Neuer(stapel, true);
        // A change that names no counter side leaves the former one as it was, amount included.
        if (neu.beleg.seiten.size() < alter.seiten.size()) neu.beleg.seiten.push_back(alter.seiten[1]);
        const Ref<TKostBelegI> beleg = Find(name, position);
        ASSERT_EQ(Als(beleg->Aendere()), Als(!alter.gesperrt));
        if (alter.gesperrt) return;
        ASSERT_EQ(beleg->UpdateEingabe(neu.eingabe), 0);
        // Read before the change, which may open the batch.
        const bool warAktuell = stapel.status == Gebucht;
        const bool posten = Bis(4), auchWerte = posten && !stapel.IsDauer();
        const bool frei = !auchWerte || IsFrei(stapel, neu.beleg);
        // The old sides have to be free to leave the values, the new ones to enter them. If only
        // the new ones are locked, a voucher that was open is at least booked, while a posted one
        // is refused altogether and its old posting stays.
        const Antwort antwort = !IsBuchbar(name) || !IsLoesbar(stapel, alter) ? Antwort::Nein
                                : frei                                        ? Antwort::Ja
                                : alter.zustand == Offen                      ? Antwort::NurGebucht
                                                                              : Antwort::Nein;
        ASSERT_EQ(Als(posten ? beleg->BucheUndAktualisiere() : beleg->Buche()), antwort);
        if (m_maske == beleg) m_maske.Clear(); // what was refused stays in the mask
        if (antwort == Antwort::Nein) return;
        // Counts the difference, so it has to come before the old sides are overwritten: 5.00
        // changed to 8.00 adds 3.00. A control sum entered with a change doesn't replace the
        // batch's sum, but it marks the voucher, and from then on amounts of earlier vouchers no
        // longer count.
        stapel.Summiere(position, neu.beleg.seiten[0].betrag - alter.seiten[0].betrag);
        alter.seiten = neu.beleg.seiten;
        alter.konto = 0;
        alter.eigeneSumme |= neu.summe.has_value();
        alter.zustand = Offen;
        if (auchWerte && frei)
            m_papier.Buche(alter);
        else
            stapel.Oeffne();
        if (Bis(3) == 0)
            LoescheGeaenderten(stapel, position, *beleg);
        else if (Bis(2))
            AktualisiereGeaenderten(stapel, alter, *beleg, warAktuell);
    }
    // Perhaps while another entry waits in the mask.
    void LoescheGeaenderten(Stapel& stapel, std::size_t position, TKostBelegI& beleg) {
        // This entry isn't booked, so the amount that leaves the control sum is the one booked
        // before it.
        Eintrag neu = Neuer(stapel, true);
        if (Bis(2)) {
            ASSERT_EQ(beleg.UpdateEingabe(neu.eingabe), 0);
        }
        const bool moeglich = IsLoesbar(stapel, stapel.belege[position]);
        ASSERT_EQ(Als(beleg.Loesche()), Als(moeglich));
        if (moeglich) stapel.Loesche(position);
    }
    void AktualisiereGeaenderten(Stapel& stapel, Beleg& geaendert, TKostBelegI& beleg, bool warAktuell) {
        if (geaendert.zustand != Offen || stapel.IsDauer()) return;
        const bool moeglich = IsFrei(stapel, geaendert);
        ASSERT_EQ(Als(beleg.Aktualisiere()), Als(moeglich));
        if (!moeglich) return;
        m_papier.Buche(geaendert);
        const auto isOffen = [](const Beleg& each) { return each.zustand == Offen; };
        // The batch counts as posted again only if it did so before the change. One that was open
        // already stays open even without open vouchers, until AktualisiereStapel is called.
        if (warAktuell && std::ranges::none_of(stapel.belege, isOffen)) stapel.status = Gebucht;
    }

    void Loesche(const std::string& name, std::size_t position) {
        Stapel& stapel = m_papier.stapel[name];
        const bool moeglich = IsBuchbar(name) && IsLoesbar(stapel, stapel.belege[position]);
        ASSERT_EQ(Als(Find(name, position)->Loesche()), Als(moeglich));
        if (moeglich) stapel.Loesche(position);
    }

    // By cost centre, by cost type, or all.
    void LoescheMehrere(const std::string& name) {
        const std::uint32_t modus = Bis(3), nummer = modus == 0 ? Kst() : Kostenart();
        // Goes by the own side only. A voucher that has the number on its counter side is left
        // alone.
        const auto trifft = [&](const Beleg& beleg) {
            return modus == 2 || (modus == 0 ? beleg.seiten[0].kst : beleg.seiten[0].zeile) == nummer;
        };
        Stapel& stapel = m_papier.stapel[name];
        // A single voucher that can't be taken out stops the whole deletion. If it succeeds, the
        // batch itself remains, even when it is empty.
        const bool moeglich = IsBuchbar(name) && std::ranges::all_of(stapel.belege, [&](const Beleg& beleg) {
                                  return !trifft(beleg) || IsLoesbar(stapel, beleg);
                              });
        const Ref<TKostBuchungsstapel> batch = Find(name);
        const Status deleted =
            modus == 2 ? batch->DeleteStapel()
                       : batch->DeleteBuchungenPerNumber(nummer, static_cast<std::int32_t>(modus));
        ASSERT_EQ(Als(deleted), Als(moeglich));
        // Backwards, so that erasing doesn't shift the positions still to come. The order matters
        // for the control sum too: once a voucher with a sum of its own is gone, amounts of
        // earlier ones count again.
        for (std::size_t i = stapel.belege.size(); moeglich && i-- > 0;)
            if (trifft(stapel.belege[i])) stapel.Loesche(i);
    }

    void LoescheStapel(const std::string& name) {
        Stapel& stapel = m_papier.stapel[name];
        const bool moeglich = IsBuchbar(name) && std::ranges::all_of(stapel.belege, [&](const Beleg& beleg) {
                                  return IsLoesbar(stapel, beleg);
                              });
        ASSERT_EQ(Als(TKostBuchungsstapelWJ(*Wj(stapel.jahr)).DeleteBuchungsstapel(*Find(name))),
                  Als(moeglich));
        if (moeglich) m_papier.stapel.erase(name);
    }

    void AktualisiereOderZurueck(const std::string& name, std::size_t position) {
        Stapel& stapel = m_papier.stapel[name];
        Beleg& beleg = stapel.belege[position];
        if (beleg.zustand == Offen) {
            // A lock on the batch plays no part here, unlike below where a posting is taken back.
            // The batch stays open even if this was its last open voucher.
            const bool moeglich = stapel.IsDauer() || IsFrei(stapel, beleg);
            ASSERT_EQ(Als(Find(name, position)->Aktualisiere()), Als(moeglich));
            if (moeglich && !stapel.IsDauer()) m_papier.Buche(beleg);
            return;
        }
        const bool moeglich = IsBuchbar(name) && IsFrei(stapel, beleg);
        ASSERT_EQ(Als(Find(name, position)->DeAktualisiere()), Als(moeglich));
        if (moeglich) beleg.zustand = stapel.status = Offen;
    }

    // Up to the first that can't be posted.
    void AktualisiereStapel(const std::string& name) {
        Stapel& stapel = m_papier.stapel[name];
        bool moeglich = stapel.status != Offen || IsBuchbar(name);
        if (stapel.status == Offen && moeglich) {
            // Ordered by number, because journalising may have left the vouchers in another order.
            // What was posted before the first refusal stays posted, but the batch then stays
            // open.
            std::map<std::uint32_t, Beleg*> offene;
            for (Beleg& beleg : stapel.belege)
                if (beleg.zustand == Offen) offene[beleg.nummer] = &beleg;
            for (const auto& [nummer, beleg] : offene) {
                moeglich = IsFrei(stapel, *beleg);
                if (!moeglich) break;
                m_papier.Buche(*beleg);
            }
            if (moeglich) stapel.status = Gebucht;
        }
        ASSERT_EQ(Als(Find(name)->AktualisiereStapel()), Als(moeglich));
    }

    void Journalisiere(const std::string& name) {
        Stapel& stapel = m_papier.stapel[name];
        // Locked values don't matter, since journalising leaves them as they are.
        const bool moeglich = stapel.status == Gebucht && m_fremde.stapel != name &&
                              std::ranges::none_of(stapel.belege, &Beleg::gesperrt);
        ASSERT_EQ(Als(Find(name)->Journalisiere()), Als(moeglich));
        if (!moeglich) return;
        // The next number of the year, worked out before this batch counts as journalised itself.
        // Numbers of opened batches stay used: with one opened and two journalised the next is 1 +
        // 1 + 2 = 4.
        stapel.journalNr =
            1 + static_cast<std::int32_t>(std::ssize(m_papier.geoeffnete[stapel.jahr]) +
                                          std::ranges::count_if(m_papier.stapel, [&](auto& each) {
                                              return each.second.jahr == stapel.jahr &&
                                                     each.second.status == Journalisiert;
                                          }));
        stapel.status = Journalisiert;
        for (Beleg& beleg : stapel.belege) beleg.zustand = Journalisiert;
        // The system sorts as well, and later steps address vouchers by position. Vouchers that
        // agree in all three have to keep their order, hence the stable sort.
        std::ranges::stable_sort(stapel.belege, {}, [](const Beleg& beleg) {
            return std::tuple(beleg.seiten[0].zeile, beleg.konto, beleg.seiten[0].kst);
        });
    }

    // Up to the first that somebody else has.
    void OeffneMonat(std::int32_t jahr, std::int32_t monat) {
        std::map<std::int32_t, std::string> journal; // oldest first
        // Journalised batches without vouchers are passed over and stay journalised.
        for (const auto& [name, stapel] : m_papier.stapel)
            if (stapel.jahr == jahr && stapel.monat == monat && stapel.status == Journalisiert &&
                !stapel.belege.empty())
                journal[Find(name)->GetRecord().Id().id] = name;
        bool moeglich = true;
        for (const auto& [id, name] : journal) {
            Stapel& stapel = m_papier.stapel[name];
            moeglich = m_fremde.stapel != name && std::ranges::none_of(stapel.belege, &Beleg::gesperrt);
            if (!moeglich) break;
            // The number is noted as used up. The batch also goes on showing it until it is
            // journalised again and gets a new one.
            m_papier.geoeffnete[jahr].push_back(stapel.journalNr);
            stapel.status = Gebucht;
            for (Beleg& beleg : stapel.belege) beleg.zustand = Gebucht;
        }
        ASSERT_EQ(Als(Wj(jahr)->OpenJournalisierteBuchStapel({jahr, monat, 0})), Als(moeglich));
    }

    void BucheVorlagen(const std::string& name) {
        const Stapel vorlagen = m_papier.stapel[name];
        Stapel neu;
        neu.jahr = vorlagen.jahr;
        neu.monat = static_cast<std::int32_t>(1 + Bis(12));
        const std::string neuer = name + " DB: " + std::to_string(neu.monat) + "." + std::to_string(neu.jahr);
        const auto frueherer = m_papier.stapel.find(neuer);
        // A batch of the same name from an earlier call is in the way if it has vouchers. An empty
        // one is replaced, provided that it can still be booked.
        const bool gibtEs = frueherer != m_papier.stapel.end(),
                   leer = gibtEs && frueherer->second.belege.empty();
        if (leer && frueherer->second.status == Journalisiert) return; // two would have one name
        const bool moeglich = !gibtEs || (leer && IsBuchbar(neuer));
        Ref<TKostBuchungsstapel> stapel;
        ASSERT_EQ(Als(TKostBuchungsstapelWJ(*Wj(neu.jahr))
                          .DoDauerbuchungsstapel(Periode(neu), stapel.Out(), *Find(name))),
                  Als(moeglich));
        if (!moeglich) return;
        for (Beleg beleg : vorlagen.belege) {
            beleg.nummer = ++neu.letzteNummer;
            // The copy has neither the control sum nor the lock of its template, so somebody who
            // is editing the template doesn't hold up the posting.
            beleg.eigeneSumme = beleg.gesperrt = false;
            if (IsFrei(neu, beleg))
                m_papier.Buche(beleg);
            else
                neu.Oeffne();
            neu.summe += beleg.seiten[0].betrag;
            neu.belege.push_back(beleg);
        }
        m_papier.stapel[neuer] = neu;
    }

    void ErsetzeStelle() {
        const std::int32_t jahr = Eines(Jahre);
        // Wraps round, from 4 to 1, so the two always differ.
        const std::uint32_t alte = Kst(), neue = alte % Stellen + 1;
        // All vouchers change or none does, hence the trial on a copy. Templates and counter sides
        // keep their cost centre, while journalised batches are changed too. Each voucher has to
        // be free under the old cost centre and under the new one.
        auto danach = m_papier;
        bool alle = true;
        for (auto& [name, stapel] : danach.stapel) {
            if (stapel.jahr != jahr || stapel.IsDauer()) continue;
            for (Beleg& beleg : stapel.belege) {
                if (beleg.seiten[0].kst != alte) continue;
                alle &= IsLoesbar(stapel, beleg);
                beleg.seiten[0].kst = neue;
                alle &= IsLoesbar(stapel, beleg);
                if (beleg.zustand != Offen) danach.Buche(beleg);
            }
        }
        if (alle) m_papier = danach;
        ASSERT_EQ(Als(TKostBuchungsstapelWJ(*Wj(jahr)).ReplaceKSt(alte, neue)), Als(alle));
    }

    // Who is at work at another place keeps what he has.
    void BringeVor() {
        (void)host.Kreis().UpdateVortrag2(0, false, false);
        NotiereVortraege();
    }
    // Adds up the first year, where i / Perioden tells fixed, variable and quantity apart. A row
    // without values carries zero, which also clears an earlier amount. If somebody else has the
    // record of the second year, its former figures stay.
    void NotiereVortraege() {
        const Bild bild = Modell();
        for (std::uint32_t kst = 1; kst <= MitVortrag; ++kst) {
            if (m_fremde.werte.contains({Jahre[1], kst})) continue;
            for (const std::uint32_t zeile : Zeilen) {
                std::array<Cent, 3>& vortrag = m_papier.vortraege[{kst, zeile}];
                vortrag = {};
                const auto werte = bild.find(Name("values", Jahre[0], kst, zeile));
                for (std::size_t i = 0; werte != bild.end() && i < werte->second.size(); ++i)
                    vortrag[i / Perioden] += werte->second[i];
            }
        }
    }

    // A draw below 16 whose condition isn't met goes on down to Erfasse, and so does any later one
    // that meets an empty batch. New batches are made only while there are fewer than twelve.
    void Schritt() {
        const std::uint32_t was = Bis(30);
        if (m_papier.stapel.size() < 3 || (was == 0 && m_papier.stapel.size() < 12)) return NeuerStapel();
        const std::string name = Eines(m_papier.stapel).first;
        const Stapel& stapel = m_papier.stapel[name];
        if (was == 1) return LoescheStapel(name);
        if (was == 2) return LoescheMehrere(name);
        if (was == 3) return ErsetzeStelle();
        if (was == 4) return AktualisiereStapel(name);
        if (was == 5 && (stapel.status == Offen || Bis(2))) return Journalisiere(name);
        if (was == 7) return BringeVor();
        if (was == 8 && stapel.IsDauer() && m_papier.stapel.size() < 12) return BucheVorlagen(name);
        const auto journal = std::ranges::find_if(m_papier.stapel, [](const auto& each) {
            return each.second.status == Journalisiert && !each.second.belege.empty();
        });
        if (was == 9 && journal != m_papier.stapel.end())
            return OeffneMonat(journal->second.jahr, journal->second.monat);
        if (was == 6) {
            // From 10 to 89 percent. Vouchers posted earlier keep the percentage noted in their
            // sides until they are posted again.
            m_papier.fixProzent[Prozentual] = 10 + Bis(80);
            return SetFix(Prozentual, static_cast<double>(m_papier.fixProzent[Prozentual]));
        }
        if (stapel.belege.empty() || was < 16) return Erfasse(name);
        const std::size_t position = Bis(stapel.belege.size());
        if (was < 20) return Loesche(name, position);
        if (was < 23) return AktualisiereOderZurueck(name, position);
        AendereBeleg(name, position);
    }

    // --- what both sides show

    Bild System() {
        Bild bild;
        for (const std::int32_t jahr : Jahre) {
            TKostBuchungsstapelWJ liste(*Wj(jahr), TKostBuchungsstapelWJ::Alle);
            for (const Ref<TKostBuchungsstapel>& stapel : Walk<TKostBuchungsstapel>(liste)) {
                const KostBuchungsStapel& record = stapel->GetRecord();
                // Under this name the system keeps the number of a journal that was opened. Only
                // the number is compared.
                if (record.m_ObjektBezeichnung.StartsWith("<leer>")) {
                    bild[Geoeffnete(jahr)].push_back(record.m_JournalNr);
                    continue;
                }
                std::vector<Cent>& zeile = bild[record.m_ObjektBezeichnung.Utf8()];
                // Five figures for the batch and six for each voucher, in the same order as in
                // Modell. A change here has to be made there as well.
                zeile = {record.m_Buchungsstatus, record.m_JournalNr, record.m_ulLetzteNr,
                         Cents(record.m_Kontrollsumme), stapel->GetCountBelege()};
                for (const Ref<KostBeleg>& beleg : record.m_setKostBelege)
                    zeile.insert(zeile.end(),
                                 {beleg->m_BuchungsNr, beleg->m_Aktualisiert, beleg->m_KostenStelle,
                                  beleg->m_KostenArt, beleg->m_WerteArt, Cents(beleg->m_Betrag)});
            }
            // Unlike the list in the batch, this one has counter sides as entries of their own.
            PtOnDemandSet<KostBeleg> gebuchte;
            EXPECT_EQ(Werte(jahr).GebuchteBelege(0, 0).Run(host.Base(), gebuchte), 0);
            for (const Ref<KostBeleg>& beleg : gebuchte)
                bild[Name("vouchers", jahr, beleg->m_KostenStelle, beleg->m_KostenArt)].push_back(
                    Cents(beleg->m_Betrag));
            for (const std::uint32_t zeile : Zeilen) AddWerte(bild, jahr, zeile);
        }
        return bild;
    }
    void AddWerte(Bild& bild, std::int32_t jahr, std::uint32_t zeile) {
        for (const std::uint32_t kst : {1u, 2u, 3u, 4u, Bereich, Offene, Gesamt}) {
            for (const int bericht : Berichtsjahre) {
                Wertfrage frage;
                frage.von = frage.bis = {bericht, 6, 0};
                // Only the first report asks with vormonate. The paper expects the same answer
                // from both, apart from the cost centre settled in between.
                frage.vormonate = bericht % 2;
                Ref<TKostErgebnis> ergebnis;
                (void)Werte(jahr).GetErgebnisWerte(ergebnis.Out(), zeile, kst, frage);
                std::vector<Cent>& antwort = bild[Antwortname(bericht, jahr, kst, zeile)];
                for (std::size_t i = 0; i < 3 && ergebnis && ergebnis->HasWerte(); ++i)
                    for (const double wert : (*ergebnis->Werte())[i]) antwort.push_back(Cents(wert));
            }

            Ref<TKostWerteKSt> werte;
            if (!Werte(jahr).GetQZWerteKSt(kst, werte.Out(), false).Ok()) continue;
            std::vector<Cent>& stored = bild[Name("values", jahr, kst, zeile)];
            for (std::uint16_t art = 0; art < 3; ++art) {
                // Starts at zero, as the result of the read is not looked at and a row may have
                // nothing stored.
                KostZeileWert::Werte monate = {};
                (void)werte->GetRecord()->GetValueRange(monate, zeile, art);
                for (const double wert : monate) stored.push_back(Cents(wert));
            }
        }
    }

    static std::string Geoeffnete(std::int32_t jahr) { return "opened in " + std::to_string(jahr); }

    // Works everything out anew from the vouchers instead of keeping totals. The order matters: a
    // limit needs the whole month, carry-forwards come after that, and the answers add up what is
    // there by then.
    Bild Modell() const {
        Bild bild;
        for (const auto& [jahr, nummern] : m_papier.geoeffnete) bild[Geoeffnete(jahr)] = nummern;
        for (const auto& [name, stapel] : m_papier.stapel) {
            std::vector<Cent>& zeile = bild[name];
            zeile = {stapel.status, stapel.journalNr, stapel.letzteNummer, stapel.summe,
                     std::ssize(stapel.belege)};
            for (const Beleg& beleg : stapel.belege) {
                const Seite& seite = beleg.seiten[0];
                zeile.insert(zeile.end(), {beleg.nummer, beleg.zustand, seite.kst, seite.zeile, seite.wertart,
                                           seite.betrag});
                for (const Seite& each : beleg.seiten)
                    if (beleg.zustand != Offen) Add(bild, stapel, each);
            }
        }
        // Fixed costs up to a limit follow from the month's total, in whatever order it was posted.
        for (const std::int32_t jahr : Jahre) {
            for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
                std::vector<Cent>& werte = bild[Name("values", jahr, kst, BisGrenze)];
                for (std::size_t monat = 0; monat < 12 && !werte.empty(); ++monat) {
                    // Up to here the whole total is in the variable part, as the type has 0
                    // percent. 620.00 becomes 500.00 fixed and 120.00 variable, 80.00 is all
                    // fixed, and -30.00 stays variable.
                    werte[monat] = std::clamp<Cent>(werte[Perioden + monat], 0, Grenze);
                    werte[Perioden + monat] -= werte[monat];
                }
            }
        }
        for (const auto& [wo, vortrag] : m_papier.vortraege) {
            std::vector<Cent>& werte = bild[Name("values", Jahre[1], wo.first, wo.second)];
            // The second year may have no postings in this row, so the room has to be made first.
            werte.resize(3 * Perioden);
            for (std::size_t art = 0; art < vortrag.size(); ++art)
                werte[art * Perioden + TKostElementWerte::Vortrag] = vortrag[art];
        }
        AddAntworten(bild);
        return bild;
    }
    static void Add(Bild& bild, const Stapel& stapel, const Seite& seite) {
        bild[Name("vouchers", stapel.jahr, seite.kst, seite.zeile)].push_back(seite.betrag);
        if (!seite.kst) return;
        std::vector<Cent>& werte = bild[Name("values", stapel.jahr, seite.kst, seite.zeile)];
        werte.resize(3 * Perioden);
        const auto add = [&](std::size_t art, Cent betrag) {
            werte[art * Perioden + static_cast<std::size_t>(stapel.monat - 1)] += betrag;
        };
        if (seite.wertart == 4) return add(2, seite.betrag);
        // Only value type 1 goes by the percentage; 2 is all fixed, and the others that get here
        // are all variable. The variable part is the remainder, so both add up to the amount: 0.05
        // at 30 percent is 1.5 cents, which gives 2 fixed and 3 variable.
        const Cent fix = seite.wertart == 2   ? seite.betrag
                         : seite.wertart == 1 ? Geteilt(seite.betrag * seite.fixProzent, 100)
                                              : 0;
        add(0, fix);
        add(1, seite.betrag - fix);
        add(2, seite.menge);
    }
    // The engine answers what is stored, and adds it up for areas and the total.
    static void AddAntworten(Bild& bild) {
        const Bild werte = bild;
        for (const std::int32_t jahr : Jahre) {
            for (const std::uint32_t zeile : Zeilen) {
                for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
                    const auto found = werte.find(Name("values", jahr, kst, zeile));
                    if (found == werte.end()) continue;
                    for (const int bericht : Berichtsjahre) {
                        // A cost centre counts in its own answer and in the total, cost centres 1
                        // and 2 also in their area, and each in Offene unless it is settled by the
                        // time of the report.
                        for (const std::uint32_t frage : {kst, Gesamt, Bereich, Offene}) {
                            if (frage == Bereich && kst > 2) continue;
                            if (frage == Offene && kst == Stellen && bericht == Berichtsjahre[1]) continue;
                            std::vector<Cent>& antwort = bild[Antwortname(bericht, jahr, frage, zeile)];
                            antwort.resize(3 * Perioden);
                            // Stops at the end of the shorter one, so a row that is present but
                            // empty adds nothing.
                            std::ranges::transform(antwort, found->second, antwort.begin(), std::plus());
                        }
                    }
                }
            }
        }
    }

    void Vergleiche() {
        const auto sortiert = [](Bild bild) {
            // An entry that is empty or all zeros counts as absent, because one side may hold
            // zeros where the other has nothing at all.
            std::erase_if(bild, [](const auto& eines) {
                return std::ranges::all_of(eines.second, [](Cent wert) { return wert == 0; });
            });
            // These are collections without an order. The vouchers listed with a batch are left
            // unsorted, so their order is compared as well.
            for (auto& [name, werte] : bild)
                if (name.starts_with("vouchers") || name.starts_with("opened")) std::ranges::sort(werte);
            return bild;
        };
        Bild system = sortiert(System()), modell = sortiert(Modell());
        // Goes both ways, as each loop sees only the names that its own side has.
        for (const auto& [name, werte] : modell) ASSERT_EQ(system[name], werte) << name;
        for (const auto& [name, werte] : system) ASSERT_EQ(werte, modell[name]) << name;
    }

    // A unit of work around several steps. Some fail, which leaves the others alone; and all may be given up.
    void Einheit() {
        const Papier vorher = m_papier;
        const bool aufgeben = Bis(2);
        {
            UnitOfWork unit(host.Base());
            for (std::uint32_t i = Bis(6); i-- > 0 && !HasFailure();) {
                Bis(3) ? Schritt() : MitSperre();
                // Also compared within the unit, so reading has to show what isn't committed yet.
                Vergleiche();
            }
            if (!aufgeben) {
                EXPECT_EQ(unit.Commit(), 0);
            }
        }
        // Without Commit the end of the block undoes the steps, and the paper has to go back with
        // them.
        if (aufgeben) m_papier = vorher;
    }
    void MitSperre() {
        SperreEines();
        Schritt();
        // Ends the locks. The marks are then cleared in every batch, because the step may have
        // moved a locked voucher to another position.
        m_fremde = {};
        for (auto& [name, stapel] : m_papier.stapel)
            for (Beleg& beleg : stapel.belege) beleg.gesperrt = false;
    }
    // A batch that this workstation is editing meanwhile.
    void Bearbeite() {
        const Ref<TKostBuchungsstapel> stapel = Find(Eines(m_papier.stapel).first);
        // The steps may pick this very batch, even delete it. A lock of one's own must not get in
        // their way, and giving it back has to succeed all the same.
        ASSERT_EQ(stapel->LockObject(), 0);
        Bis(2) ? Einheit() : MitSperre();
        EXPECT_EQ(stapel->UnLockObject(), 0);
    }
    void Starte() {
        // The mask holds an object of the system that is about to end, so it is let go first.
        m_maske.Clear();
        host.Restart();
        NotiereVortraege(); // which were brought up to date
    }

    // Batches with reversed control sum ask for a counter-posting, which masks enter and this test does not.
    void StimmeAb() {
        for (const std::string& zeile : Stimme(host, host.Kreis()).zeilen)
            EXPECT_THAT(zeile, testing::HasSubstr("fehlt die Gegenbuchung"));
    }

    static constexpr std::size_t Perioden = TKostElementWerte::Perioden;

    // What the system should hold by now. Locks on vouchers are marked in here, those on batches
    // and values stand in m_fremde.
    Papier m_papier;
    Sperren m_fremde;
    Ref<TKostBelegI> m_maske;

private:
    std::mt19937 m_zufall;
    int m_namen = 0;
};

// Five runs with the seeds 1 to 5; the end of the range isn't included.
INSTANTIATE_TEST_SUITE_P(Laeufe, Buchungszufall, testing::Range(1u, 6u));

} // namespace

TEST_P(Buchungszufall, LeavesAllInAgreement) {
    // Stops at the first failure, since paper and system no longer agree from then on and later
    // messages would only follow from it.
    for (int schritt = 0; schritt < 600 && !HasFailure(); ++schritt) {
        SCOPED_TRACE(schritt);
        // The first twenty steps are plain ones, so that locks and units of work find something to
        // pick from. Afterwards, of twelve draws one is a unit of work, one runs while a batch is
        // being edited, three come with a lock and seven are plain.
        const std::uint32_t wie = schritt < 20 ? 99 : Bis(12);
        if (wie == 0)
            Einheit();
        else if (wie == 1)
            Bearbeite();
        else if (wie < 5)
            MitSperre();
        else
            Schritt();
        // After steps 199, 399 and 599, and ahead of reconciliation and comparison, so that both
        // judge what was read anew.
        if (schritt % 200 == 199) Starte(); // what the files hold
        if (schritt % 20 == 19) StimmeAb();
        Vergleiche();
    }
}

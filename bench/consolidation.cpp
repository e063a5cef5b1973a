// One month of ten clients comes to their group: a voucher for every row of every cost centre, against the
// same vouchers, batch members and values written by hand.

#include "belegschrift.h"
#include "comparison.h"

#include "consolidation/konsolidierung.h"
#include "postings/buchungsstapel.h"

namespace {

// Sets up ten members with actual values for January 2024 and two groups, then times the
// consolidation into group 6001 against SQL that writes the same vouchers, memberships and sums
// into 6002. Each side has a group of its own and its own way to empty it, so the two results do
// not mix, although one Konzern holds all the clients. Betrag supplies both the members' stored
// values and the vouchers written by hand, which keeps the sides alike. Both count Belege items,
// so the time compared is that of one voucher.
constexpr std::uint32_t ErstesMitglied = 5001, Mitglieder = 10, Gruppe = 6001, VonHand = 6002;
// One voucher for each member, cost centre and cost type. The first factor is a double, so the
// product is not formed in integers.
constexpr double Belege = double{Mitglieder} * Stellen * Kostenarten;

// Takes indexes from 0, not client or row numbers: member 2, centre 3 and type 5 give 200 + 3 +
// 1.25 = 204.25.
double Betrag(std::uint32_t mitglied, std::int32_t kst, std::int32_t koa) {
    return mitglied * 100 + kst + koa * 0.25;
}

class Konzern {
public:
    Konzern() {
        InitQZExtentDll();
        // The members are set up before the settings below name them.
        for (std::uint32_t i = 0; i < Mitglieder; ++i) Richte(ErstesMitglied + i, Wertindex::Ist);
        for (const std::uint32_t nummer : {Gruppe, VonHand}) Richte(nummer, Wertindex::Plan);
        TKostKonsolidierung einstellungen(Kreis(Gruppe));
        for (std::uint32_t i = 0; i < Mitglieder; ++i) {
            Ref<TKostKonsMandant> mitglied;
            KostKonEntry* eintrag = nullptr;
            // The chain stops at the first failure, so eintrag is used only after AddEntry has
            // reported one entry. Its range takes in cost centres 1 to 999,999.
            Check(einstellungen.AddMandant(mitglied.Out(), ErstesMitglied + i).Ok() &&
                      mitglied->AddEntry(eintrag) == 1 && eintrag->SetVonKSt(1).Ok() &&
                      eintrag->SetBisKSt(999'999).Ok(),
                  "a member");
        }
        Check(einstellungen.Save2DB(false).Ok(), "the settings");
    }

    void Konsolidiere() {
        Check(
            TKostKonsolidierung(Kreis(Gruppe)).Konsolidiere({.von = {2024, 1, 0}, .bis = {2024, 1, 0}}).Ok(),
            "the consolidation");
    }
    void NimmZurueck() {
        TKostBuchungsstapelWJ liste(Wj(Gruppe), TKostBuchungsstapelWJ::Alle);
        // The batches are gathered first and deleted afterwards, so the list does not change while
        // it is being walked.
        std::vector<Ref<TKostBuchungsstapel>> stapel;
        for (const Ref<TKostBuchungsstapel>& each : Walk<TKostBuchungsstapel>(liste)) stapel.push_back(each);
        Check(liste.DeleteBuchungsstapel(stapel).Ok(), "taking it back");
    }

    void SchreibeVonHand() {
        Hand hand(Kreis(VonHand).GetMandantBase()->File().Native());
        const std::int64_t jahr = Wj(VonHand).TopfId();
        // Vouchers, memberships and values share one transaction.
        hand.Run("BEGIN IMMEDIATE");
        const Belegschrift schrift(hand, jahr);
        Handwerte werte(Stellen);
        // Runs on through all members and does not start again for each, because the voucher ids
        // are made from it.
        std::int32_t position = 0;
        for (std::uint32_t i = 0; i < Mitglieder; ++i) {
            const std::string text = "Konsolid.,Mand." + std::to_string(ErstesMitglied + i);
            for (std::int32_t kst = 0; kst < Stellen; ++kst) {
                for (std::int32_t koa = 0; koa < Kostenarten; ++koa) {
                    const double betrag = Betrag(i, kst, koa);
                    // Member i has batch i + 1, so the vouchers spread over the batches 1 to 10.
                    // The month is January.
                    schrift.Schreibe(
                        {position++, i + 1, ErsteNummer + koa, ErsteNummer + kst, 1, betrag, "", text});
                    // All ten members add to the same January cell: centre 0 and type 0 collect 0
                    // + 100 + ... + 900 = 4500.
                    werte[static_cast<std::size_t>(kst)][static_cast<std::size_t>(koa)][0] += betrag;
                }
            }
        }
        // Has to wait for the loops, since a sum is complete only after the last member.
        Schreibe(werte, hand, jahr);
        hand.Run("COMMIT");
    }
    void LoescheVonHand() {
        Hand hand(Kreis(VonHand).GetMandantBase()->File().Native());
        hand.Run("DELETE FROM KostBeleg");
        hand.Run("DELETE FROM KostBuchungsStapel_m_setKostBelege");
        // Kind 1 is what Schreibe writes. The cost centres' own records must stay, as the next run
        // looks up their ids.
        hand.Run("DELETE FROM KostWerteKSt_m_setZeileWert WHERE m_wArt = 1");
    }

private:
    // For numbers that Richte has opened; for another one, operator[] would add an empty
    // reference.
    TKostKreis& Kreis(std::uint32_t nummer) { return *m_projekte[nummer]->GetKostKreis(0); }
    TKostWJ& Wj(std::uint32_t nummer) { return *Kreis(nummer).AlleWJ().front(); }

    // Members have actual values. The others are empty, but each of their cost centres has a record.
    void Richte(std::uint32_t nummer, std::int32_t index) {
        Check(m_host.AddMandant(nummer, "Gesellschaft")->GetProject(18, m_projekte[nummer].Out()).Ok(),
              "opening a project");
        TKostKreis& kreis = Kreis(nummer);
        Check(kreis.CreateWJ({2024, 1, 1}, {2024, 12, 31}, false, false).Ok(), "the fiscal year");
        // Rows, cost centres and values of one client are committed together.
        UnitOfWork unit(*kreis.GetMandantBase());
        for (std::int32_t koa = 0; koa < Kostenarten; ++koa) {
            Ref<TKostZeile> zeile;
            Check(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), ErsteNummer + koa, 0).Ok(), "a row");
        }
        for (std::int32_t kst = 0; kst < Stellen; ++kst) {
            Ref<TKostStelle> stelle;
            Check(kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), ErsteNummer + kst).Ok(),
                  "a cost centre");
            const auto werte = MakeRef<KostWerteKSt>(*kreis.GetMandantBase());
            werte->m_ulTopfWj = Wj(nummer).TopfId();
            werte->m_ulKSt = stelle->GetNummer();
            // A group gets a single plan value per cost centre, just enough to store a record that
            // values can be attached to. A member gets one actual value for every cost type.
            for (std::int32_t koa = 0; koa < (index == Wertindex::Ist ? Kostenarten : 1); ++koa) {
                // Turns the members 5001 to 5010 into 0 to 9, the same index that SchreibeVonHand
                // passes.
                const double januar = Betrag(nummer - ErstesMitglied, kst, koa);
                werte->SetValueRange(static_cast<std::uint32_t>(ErsteNummer + koa), Wertindex::Art(index, 1),
                                     &januar, 1, "anna", 0);
            }
            Check(werte->Store().Ok(), "storing values");
        }
        Check(unit.Commit().Ok(), "the unit of work");
    }

    // Declared before the projects and so destroyed after them: their references are released
    // while the host still exists.
    TestHost m_host;
    std::map<std::uint32_t, Ref<TKostProjectImp>> m_projekte;
};

Konzern& DerKonzern() {
    // The first call comes from a side's preparation, so setting up the twelve clients is not
    // measured.
    static const auto konzern = std::make_unique<Konzern>();
    return *konzern;
}

const Comparison monat(
    "a month of ten clients consolidated, against writing it by hand", 2,
    [] {
        return Side{[] { DerKonzern().Konsolidiere(); }, Belege, [] { DerKonzern().NimmZurueck(); }};
    },
    [] {
        return Side{[] { DerKonzern().SchreibeVonHand(); }, Belege, [] { DerKonzern().LoescheVonHand(); }};
    });

} // namespace

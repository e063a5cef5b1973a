// A process is killed while it posts, deletes or journalises the vouchers of a batch. What is left agrees,
// and the next process goes on with it.

#include "buchungen.h"
#include "postings/buchungslauf.h"
#include "process.h"

#include "objectdb/ptallset.h"

#include <atomic>
#include <chrono>
#include <random>
#include <thread>

class Arbeitsplaetze : public Buchungen {
protected:
    // The first four are stages and serve as indexes, so a new stage goes before Arbeiten, which
    // is their count and also the value before a stage is announced.
    enum Arbeit : int { Erfassen, Posten, Loeschen, Journalisieren, Arbeiten, Fehler };

    // From what the one before left, again and again.
    void Arbeite() {
        for (;;) {
            TKostBuchungsstapelWJ liste(*Wj());
            // Whatever a killed process left is picked up: a batch with vouchers goes straight on
            // to posting, an empty one is filled first, and a new one is created if none is found.
            if (!liste.FindStapelWithName(stapel.Out(), "Lauf").Ok()) stapel = Stapel("Lauf");
            if (stapel->GetCountBelege() == 0) Beginne(Erfassen, Erfasse());
            Beginne(Posten, {});
            Beginne(Loeschen, stapel->AktualisiereStapel());
            Beginne(Journalisieren, stapel->DeleteBuchungenPerNumber(20, 0));
            Beginne(Erfassen, stapel->Journalisiere());
        }
    }
    // bisher is evaluated before the call, so its work has already run under the stage announced
    // earlier. Beginne(Loeschen, stapel->AktualisiereStapel()) posts while Posten is shown and
    // only then switches to Loeschen.
    void Beginne(Arbeit naechste, Status bisher) {
        *m_arbeit = bisher.Ok() ? naechste : Fehler;
        // After a failure the process touches nothing more and waits until the test sees Fehler
        // and kills it.
        if (!bisher.Ok()) pause();
    }

    // Every other voucher moves its amount from one cost centre to another.
    Status Erfasse() {
        Buchungslauf lauf(*Wj());
        const auto belege = MakeRef<TKostBuchBelege>(*stapel);
        for (std::uint32_t i = 1; i <= 200; ++i) {
            // Odd numbers become transfers, and only multiples of 4 start on cost centre 20, so a
            // transfer runs from 10 to 20 and never onto itself: voucher 3 moves 3.03 of cost type
            // 410, voucher 4 puts 4.04 of 400 on 20.
            KostEingabePuffer eingabe = Eingabe({i % 3 ? 400u : 410u, i % 4 ? 10u : 20u, i * 1.01});
            if (i % 2) eingabe.pErweiterung.emplace().GegenKostenStelle.Aendere("20");
            if (i % 2) eingabe.pErweiterung->GegenWertart.Aendere(1);
            Ref<TKostBelegI> beleg;
            (void)belege->GetNew(beleg.Out());
            if (const Status valid = beleg->UpdateEingabe(eingabe); !valid.Ok()) return valid;
            if (const Status gebucht = beleg->Buche(lauf); !gebucht.Ok()) return gebucht;
        }
        return lauf.Commit();
    }

    void PruefeStapel(std::int32_t& belege) {
        TKostBuchungsstapelWJ alle(*Wj(), TKostBuchungsstapelWJ::Alle);
        for (const Ref<TKostBuchungsstapel>& each : Walk<TKostBuchungsstapel>(alle)) {
            const KostBuchungsStapel& record = each->GetRecord();
            double summe = 0;
            for (const Ref<KostBeleg>& beleg : record.m_setKostBelege) {
                summe += beleg->m_Betrag;
                // The other half of a transfer is a KostBeleg outside this set. Counting it here
                // lets Pruefe compare with all records in the file and notice a half that was left
                // alone.
                belege += beleg->m_Umbuchungsbeleg.IsSet() ? 2 : 1;
                ASSERT_EQ(beleg->m_Aktualisiert, record.m_Buchungsstatus);
                ASSERT_LE(beleg->m_BuchungsNr, record.m_ulLetzteNr);
            }
            ASSERT_NEAR(record.m_Kontrollsumme, summe, 0.001);
        }
    }
    void Pruefe() {
        std::int32_t belege = 0;
        PruefeStapel(belege);
        ASSERT_EQ(PtAllSet<KostBeleg>(host.Base()).GetNum(), belege);
        for (const std::uint32_t kst : {10u, 20u}) {
            for (const std::uint32_t koa : {400u, 410u}) {
                PtOnDemandSet<KostBeleg> gebuchte;
                ASSERT_EQ(Werte().GebuchteBelege(kst, koa).Run(host.Base(), gebuchte), 0);
                double summe = 0;
                for (const Ref<KostBeleg>& beleg : gebuchte) summe += beleg->m_Betrag;
                const std::vector<double> werte = Maerz(koa, kst);
                ASSERT_NEAR(werte[0] + werte[1], summe, 0.001) << kst << " " << koa;
            }
        }
    }

    const Shared<std::atomic<int>> m_arbeit;
};

TEST_F(Arbeitsplaetze, LeaveAllInAgreementWhenTheyAreKilled) {
    std::mt19937 zufall(4711);
    int getroffen[Arbeiten] = {};
    for (int runde = 0; runde < 32; ++runde) {
        const int ziel = runde % Arbeiten;
        stapel.Clear();
        *m_arbeit = Arbeiten;
        host.Close();
        Process anderer([&] {
            host.Reopen();
            Arbeite();
        });
        while (*m_arbeit != ziel && *m_arbeit != Fehler) std::this_thread::yield();
        // The bound is 8000 shifted right by 0 to 7, so the wait stays below 8000 microseconds at
        // most and below 62 at least, and short stages are hit as well as long ones.
        std::this_thread::sleep_for(std::chrono::microseconds(zufall() % (8000u >> zufall() % 8)));
        anderer.Kill();
        ASSERT_NE(*m_arbeit, Fehler) << "round " << runde;
        // The stage may have moved on during the wait, so only a kill within the intended one
        // counts.
        if (*m_arbeit == ziel) ++getroffen[ziel];

        host.Reopen();
        ASSERT_NO_FATAL_FAILURE(Pruefe()) << "round " << runde;
    }
    for (const int treffer : getroffen) EXPECT_GT(treffer, 0);
}

TEST_F(Arbeitsplaetze, PostWhatOthersHaveBooked) {
    // Holds the other process back until this one has read the batch. The voucher of 100 is booked
    // after that, so posting must not rely on the state that bisher still refers to.
    const Shared<std::atomic<bool>> gelesen;
    stapel.Clear();
    host.Close();
    const auto finde = [&] { return TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(stapel.Out(), "März"); };
    Process anderer([&] {
        while (!*gelesen) std::this_thread::yield();
        host.Reopen();
        _exit(finde().Ok() && Neu(Eingabe({400, 10, 100}))->Buche().Ok() ? 0 : 1);
    });
    host.Reopen();
    ASSERT_EQ(finde(), 0);
    const Ref<TKostBuchungsstapel> bisher = stapel; // somebody goes on looking at it
    *gelesen = true;
    ASSERT_EQ(anderer.Wait(), 0);
    ASSERT_EQ(finde(), 0);
    EXPECT_EQ(stapel->AktualisiereStapel(), 0);
    EXPECT_THAT(Maerz(400, 10), testing::ElementsAre(30, 70, 0));
}

TEST_F(Arbeitsplaetze, PostOnTheSameCostCentresAtTheSameTime) {
    constexpr const char* namen[] = {"Anna", "Bernd", "Clara"};
    for (const char* name : namen) Stapel(name);
    stapel.Clear();
    const Shared<std::atomic<int>> fehler;
    host.Close();
    std::vector<std::unique_ptr<Process>> alle;
    for (const char* name : namen) {
        alle.push_back(std::make_unique<Process>([&] {
            host.Reopen();
            if (!TKostBuchungsstapelWJ(*Wj()).FindStapelWithName(stapel.Out(), name).Ok()) _exit(1);
            for (std::uint32_t i = 0; i < 200; ++i) {
                const Ref<TKostBelegI> beleg = Neu(Eingabe({i % 2 ? 400u : 410u, i % 3 ? 10u : 20u, 1}));
                Status gebucht = beleg->BucheUndAktualisiere();
                if (i % 4 == 1) gebucht |= Aendere(*beleg, {400, 20, 2});
                if (i % 4 == 2) gebucht |= beleg->Loesche();
                *fehler += !gebucht.Ok();
            }
        }));
    }
    for (const auto& each : alle) EXPECT_EQ(each->Wait(), 0);
    host.Reopen();
    EXPECT_EQ(*fehler, 0);
    Pruefe();
    // Each process books 200 vouchers and deletes the 50 with i % 4 == 2, which leaves 3 times
    // 150.
    EXPECT_EQ(PtAllSet<KostBeleg>(host.Base()).GetNum(), 450);
}

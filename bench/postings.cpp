// A single voucher as a user enters it: checked, booked, posted, and safe on the disk when the mask closes.
// It may wait for the disk twice at most.

#include "commits.h"
#include "comparison.h"
#include "hand.h"
#include "mandantenjahr.h"

#include "postings/belege.h"

namespace {

// Enters one voucher into a batch, through the voucher classes on one side and through prepared
// SQL on the other. Each side sets up a batch of its own in a client of its own, and each run adds
// one more voucher to it. Our side also enters one voucher during setup to count its commits,
// before anything is timed.
constexpr std::uint32_t Kostenart = 1, Kostenstelle = 7; // a pair that has values
constexpr std::int32_t Monat = 3;

Ref<TKostBuchungsstapel> NeuerStapel(Mandantenjahr& jahr) {
    // Shared by both clients, so no two batches made here have the same name.
    static int nummer = 0;
    const TPeriode periode = jahr.Wj().PeriodeOf({2024, Monat, 1});
    Ref<TKostBuchungsstapel> stapel;
    Check(TKostBuchungsstapelWJ(jahr.Wj())
              .AddBuchungsstapel(stapel.Out(), PtString(++nummer), periode, Kostenrechnung)
              .Ok(),
          "a batch");
    return stapel;
}

// Enters the same data on every call; only the voucher object is new. GetNew has to come first
// because it fills the reference, and the && stops at the first step that fails.
void Erfasse(TKostBuchungsstapel& stapel) {
    KostEingabePuffer eingabe;
    eingabe.BelegDatum.Aendere({2024, Monat, 5});
    eingabe.BelegNr.Aendere("R4711");
    eingabe.KostenArt.Aendere(Kostenart);
    eingabe.KostenStelle.Aendere(Kostenstelle);
    eingabe.Wertart.Aendere(1);
    eingabe.Text.Aendere("Miete März");
    eingabe.SetBetrag(12.34);
    Ref<TKostBelegI> beleg;
    Check(MakeRef<TKostBuchBelege>(stapel)->GetNew(beleg.Out()).Ok() && beleg->UpdateEingabe(eingabe).Ok() &&
              beleg->BucheUndAktualisiere().Ok(),
          "a voucher");
}

Side Ours() {
    Mandantenjahr& jahr = Jahr(100);
    const Ref<TKostBuchungsstapel> stapel = NeuerStapel(jahr);
    Ref<TKostErgebnis> saldo; // the mask has shown one, which loads the year
    (void)jahr.Werte().GetErgebnisWerte(saldo.Out(), Kostenart, Kostenstelle, {});
    // The difference between the two counts belongs to the one voucher between them. No commit at
    // all fails the check as well, since the voucher would then not be stored.
    const int vorher = CountCommits(jahr);
    Erfasse(*stapel);
    const int commits = CountCommits(jahr) - vorher;
    Check(commits == 1 || commits == 2, "a voucher in two commits at most");
    return {[stapel] { Erfasse(*stapel); }};
}

// The voucher, its place in the batch, the batch's control sum, and the month's value.
Side ByHand() {
    Mandantenjahr& jahr = Jahr(101); // of its own: nobody else changes its pages
    const Ref<TKostBuchungsstapel> stapel = NeuerStapel(jahr);
    const auto hand = std::make_shared<Hand>(jahr.File());
    const std::string batch = std::to_string(stapel->GetRecord().Id().id);
    // The steps run in this order within one transaction. The second insert takes the voucher's
    // number from last_insert_rowid(), so it must directly follow the first. In an empty table
    // coalesce turns the missing maximum into 0, so the first voucher gets 1000000000 and the next
    // 1000000001; by the same means the first place in a batch is 1.
    const std::vector<sqlite3_stmt*> steps{
        hand->Prepare("BEGIN IMMEDIATE"),
        hand->Prepare(
            "INSERT INTO KostBeleg (id, version, m_TopfIDWJ, m_KostenArt, m_KostenStelle, m_BuchungsNr, "
            "m_Buchungsdatum, m_BelegDatum, m_BelegNr, m_Betrag, m_WerteArt, m_Aktualisiert, "
            "m_BuchungsText, m_Herkunft) SELECT max(1000000000, coalesce(max(id), 0) + 1), 1, 1, 1, 7, "
            "1, '2024-03-00', '2024-03-05', 'R4711', 12.34, 1, 1, 'Miete März', 18 FROM KostBeleg"),
        hand->Prepare(("INSERT INTO KostBuchungsStapel_m_setKostBelege SELECT " + batch +
                       ", coalesce(max(position), 0) + 1, last_insert_rowid() FROM "
                       "KostBuchungsStapel_m_setKostBelege WHERE owner = " +
                       batch)
                          .c_str()),
        hand->Prepare(
            ("UPDATE KostBuchungsStapel SET version = version + 1, m_Kontrollsumme = m_Kontrollsumme + "
             "12.34, m_ulLetzteNr = m_ulLetzteNr + 1 WHERE id = " +
             batch)
                .c_str()),
        hand->Prepare("UPDATE KostWerteKSt_m_setZeileWert SET m_dWerte_2 = m_dWerte_2 + 12.34 WHERE owner = "
                      "(SELECT id FROM KostWerteKSt WHERE m_ulKSt = 7) AND m_ulZeile = 1 AND m_wArt = 1"),
        hand->Prepare("COMMIT")};
    // Holding hand keeps it alive for as long as its statements are used.
    return {[hand, steps] {
        for (sqlite3_stmt* const step : steps) {
            Check(sqlite3_step(step) == SQLITE_DONE, "a step by hand");
            // A finished statement has to be reset before the next run can step it again.
            sqlite3_reset(step);
        }
    }};
}

const Comparison voucher("a voucher entered by hand, against the same with SQL", 2, Ours, ByHand);

} // namespace

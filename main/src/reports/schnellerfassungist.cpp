// Actual values are vouchers: entering one creates, changes or deletes the voucher behind the cell.
#include "erfassungsart.h"
#include "postings/belege.h"
#include "postings/buchungslauf.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "reports/schnellerfassung.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

using Zelle = TKostFlexReportLine::Zelle;

// The entry columns show actual values, so the base class gets 0 as the simulation. m_stapel
// settles which batches can be read and written at all.
TKostReportSchnellerfassungIst::TKostReportSchnellerfassungIst(TKostKreis& kreis, TKostAuswertung* auswertung,
                                                               const PtDate& datum, const Stapelliste& stapel,
                                                               std::int32_t berichtsart)
    : TKostReportSchnellerfassung(kreis, auswertung, datum, 0, berichtsart)
    , m_stapel(stapel) {}
TKostReportSchnellerfassungIst::~TKostReportSchnellerfassungIst() = default;

// Matches by fiscal year and period index, and the first match wins. A month without a batch gives
// null, which each caller has to handle. The pointer is only borrowed: the Ref in m_stapel keeps
// the batch alive.
TKostBuchungsstapel* TKostReportSchnellerfassungIst::StapelOf(std::int32_t monat) const {
    const auto stapel = std::ranges::find_if(m_stapel, [&](const Ref<TKostBuchungsstapel>& each) {
        return each->GetWJ().TopfId() == m_wj->TopfId() && each->GetPeriode().Index() == monat;
    });
    return stapel == m_stapel.end() ? nullptr : stapel->Get();
}

// Reading, finding and creating vouchers all use this one kind of value, so that a cell writes to
// the same vouchers that it was summed from.
std::int32_t TKostReportSchnellerfassungIst::Belegwertart() const {
    return m_mengen ? Belegwert::Menge : Belegwert::Gesamt;
}

// --- reading

// With one question for all months.
void TKostReportSchnellerfassungIst::LiesBelege(std::uint32_t kst, std::uint32_t reihe) {
    std::vector<Ref<KostBuchungsStapel>> stapel;
    // Stops at the first index that is a total. Months without a batch are left out.
    for (std::int32_t monat = 0; !IsSumme(monat); ++monat)
        if (const auto* const each = StapelOf(monat))
            stapel.push_back(Ref<KostBuchungsStapel>::Hold(&each->GetRecord()));
    PtQuery<KostBeleg> welche;
    welche.Set(&KostBeleg::m_TopfIDWJ, m_wj->TopfId()).Set(&KostBeleg::m_WerteArt, Belegwertart());
    // A 0 stands for no restriction. LiesAlle gives one of the two numbers, LiesLinie gives the
    // numbers of one line.
    if (kst) welche.Set(&KostBeleg::m_KostenStelle, kst);
    if (reihe) welche.Set(&KostBeleg::m_KostenArt, reihe);
    const bool jeKostenart = m_art.richtung.IsJeKostenart();
    const auto addiere = [&](const KostBeleg& beleg) {
        // The posting date decides on the month, which is also the index into the sums of a line.
        // The key of the line is the cost centre when the report is for one cost type, otherwise
        // the row.
        const std::int32_t monat = m_wj->PeriodeOf(beleg.m_Buchungsdatum).Index();
        double& summe =
            m_summen[jeKostenart ? beleg.m_KostenStelle : beleg.m_KostenArt][static_cast<std::size_t>(monat)];
        // Rounded after each voucher, so that tiny binary remainders don't pile up and spoil the
        // later comparison with 0.
        summe = Gerundet(summe + beleg.m_Betrag);
    };
    (void)welche.In(&KostBuchungsStapel::m_setKostBelege, stapel)
        .Scan(m_wj->GetRecord()->Base(), addiere, &KostBeleg::m_KostenStelle, &KostBeleg::m_KostenArt,
              &KostBeleg::m_Buchungsdatum, &KostBeleg::m_Betrag);
}

void TKostReportSchnellerfassungIst::LiesAlle() {
    m_summen.clear();
    const bool jeKostenart = m_art.richtung.IsJeKostenart();
    // Without a selection the sums stay empty. Asking with 0 for both numbers would add up the
    // vouchers of all cost centres and rows.
    if (Auswahl()) LiesBelege(jeKostenart ? 0 : Auswahl(), jeKostenart ? Auswahl() : 0);
}

void TKostReportSchnellerfassungIst::LiesLinie(const Zeile& zeile) {
    // LiesBelege adds to what is there, so the old sums have to go first: a cell of 100 would
    // otherwise become 200 when its line is read again. This needs zeile.nummer to be the key that
    // LiesBelege adds under.
    m_summen.erase(zeile.nummer);
    LiesBelege(zeile.kst, zeile.zeile);
}

// Gives -1 for amounts of rows with reversed sign, otherwise 1, also for quantities and for rows
// that aren't found. The same factor serves both ways: a stored -50 is shown as 50, and an entered
// 50 is booked as -50.
double TKostReportSchnellerfassungIst::Vorzeichen(const Zeile& zeile) const {
    Ref<TKostZeile> reihe;
    (void)m_kreis.GetZeile(reihe.Out(), static_cast<std::int32_t>(zeile.zeile));
    return !m_mengen && reihe && reihe->GetVorzUmkehr() ? -1 : 1;
}

void TKostReportSchnellerfassungIst::RechneZellen(Zeile& zeile) {
    const auto monate = m_summen.find(zeile.nummer);
    const double vorzeichen = Vorzeichen(zeile);
    double summe = 0;
    for (std::int32_t monat = 0; monat < AnzahlWertspalten(); ++monat) {
        const auto i = static_cast<std::size_t>(monat);
        // A total shows what has been added up so far, so it has to stand behind its months: 10
        // and 20 give 30. It is tested first because m_summen is read for months only.
        const double wert = IsSumme(monat)             ? summe
                            : monate == m_summen.end() ? 0
                                                       : monate->second[i] * vorzeichen;
        summe = Gerundet(summe + wert);
        // Months whose vouchers cancel out look the same as months without any.
        zeile.Zellen()[i] = {wert, IsGleich(wert, 0) ? std::int32_t{Zelle::OhneWert} : 0};
    }
}

bool TKostReportSchnellerfassungIst::BuchungenAvailable() const {
    // Stops at the first batch that has a voucher for the selection. Without a selection no batch
    // is asked.
    return Auswahl() && std::ranges::any_of(m_stapel, [&](const Ref<TKostBuchungsstapel>& stapel) {
               return stapel->GetCountBelege(Auswahl(), m_art.richtung.IsJeKostenart()) > 0;
           });
}

// --- writing

Status TKostReportSchnellerfassungIst::Schreibe(const Zeile& zeile, std::int32_t monat, double wert) {
    // Entering a value needs a batch to put it into, so a missing one is an error here, whereas
    // LeereMonat takes it as nothing to do.
    TKostBuchungsstapel* const stapel = StapelOf(monat);
    if (!stapel) {
        GetMessageQueue().Error() << "Der Monat hat keinen Buchungsstapel.";
        return Status::Failed;
    }
    const auto belege = MakeRef<TKostBuchBelege>(*stapel);
    Ref<TKostBelegI> beleg; // keeps others from it until all is written
    // Below 0 the result is an error status, which is handed on further down. Otherwise it counts
    // the vouchers behind the cell.
    const std::int32_t anzahl = belege->GetTKostBelegI(zeile.kst, zeile.zeile, Belegwertart(), beleg.Out());
    // A cell of 300 made of vouchers over 100 and 200 doesn't tell which of them a new value is
    // meant for, so only a single voucher can be changed here.
    const char* const hindernis =
        anzahl > 1 ? "Der Wert ist die Summe mehrerer Belege. Bitte ändern Sie diese einzeln."
        : beleg && !IsSichtbar(beleg->GetRecord())
            ? "Der Beleg betrifft eine Kostenstelle, die Sie nicht sehen dürfen."
            : nullptr;
    if (hindernis) GetMessageQueue().Error() << hindernis;
    if (anzahl < 0) return anzahl;
    // A voucher that was counted but not handed over must end here. Buche takes an empty beleg for
    // a new one and would post a second voucher beside the first.
    if (hindernis || (anzahl > 0 && !beleg)) return Status::Failed;

    Buchungslauf lauf(*m_wj);
    const bool loeschen = IsGleich(wert, 0);
    // A value of 0 deletes the voucher, or does nothing if there is none. Any other value is
    // turned back to the stored sign and booked.
    const Status written = !loeschen ? Buche(lauf, *belege, beleg, zeile, wert * Vorzeichen(zeile))
                           : beleg   ? beleg->Loesche(lauf)
                                     : Status();
    // Commits only after every step has succeeded; otherwise the status of the failed step is
    // returned.
    return written.Ok() ? lauf.Commit() : written;
}

// An empty beleg means that a voucher is to be created. It comes by reference so that the caller
// holds the new voucher, too, until the run is committed.
Status TKostReportSchnellerfassungIst::Buche(Buchungslauf& lauf, TKostBuchBelege& belege,
                                             Ref<TKostBelegI>& beleg, const Zeile& zeile, double betrag) {
    KostEingabePuffer eingabe;
    // Has to be settled before GetNew, which fills beleg.
    const bool isNeu = !beleg;
    if (const Status begun = isNeu ? belege.GetNew(beleg.Out()) : beleg->Aendere(); !begun.Ok()) return begun;
    if (isNeu) {
        const bool jeKostenart = m_art.richtung.IsJeKostenart();
        // The date comes from the period of the batch, because LiesBelege later finds the month of
        // a voucher by its date.
        eingabe.BelegDatum.Aendere(belege.GetBuchungsstapel().GetPeriode().Datum());
        eingabe.KostenArt.Aendere(zeile.zeile);
        eingabe.KostenStelle.Aendere(zeile.kst);
        eingabe.Wertart.Aendere(Belegwertart());
        eingabe.Text.Aendere(Uebersetzt("Ist-Schnellerfassung") + " " +
                             (jeKostenart ? m_kreis.GetStellenBezeichnung(zeile.kst, false, m_sprache)
                                          : m_kreis.GetZeilenBezeichnung(zeile.zeile, false, m_sprache)));
    } else {
        (void)beleg->GetEingabe(eingabe, false);
    }
    // A transfer is entered as what its other side gets.
    eingabe.SetBetrag(eingabe.pErweiterung ? -betrag : betrag);
    // The input has to be accepted before anything is booked with it.
    if (const Status valid = beleg->UpdateEingabe(eingabe); !valid.Ok()) return valid;
    return beleg->BucheGanz(lauf);
}

// Looks at the other side of a transfer, not at the voucher's own cost centre. The answer is false
// only if the counter-voucher and its cost centre are found and the user may not see that cost
// centre. A voucher without a counter-voucher counts as visible.
bool TKostReportSchnellerfassungIst::IsSichtbar(const KostBeleg& beleg) const {
    Ref<KostBeleg> gegen;
    Ref<TKostStelle> stelle;
    return !beleg.m_Umbuchungsbeleg.Get(gegen.Out()).Ok() ||
           !m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(gegen->m_KostenStelle)).Ok() ||
           DarfSehen(*stelle);
}

Status TKostReportSchnellerfassungIst::LeereMonat(std::uint32_t nummer, std::int32_t monat) {
    TKostBuchungsstapel* const stapel = StapelOf(monat);
    if (!stapel) return Status::Done;
    // The batch asks the callback about vouchers, which keeps those whose cost centre takes no
    // values in this month and those whose other side is hidden from the user.
    return stapel->DeleteBuchungenPerNumber(
        nummer, m_art.richtung.IsJeKostenart(), [&](const KostBeleg& beleg) {
            return NimmtWerte(beleg.m_KostenStelle, monat, false) && IsSichtbar(beleg);
        });
}

} // namespace zerna

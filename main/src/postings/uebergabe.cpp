/*
 * Turns what another program hands over into something cost accounting can book. The account or
 * wage type is looked up in the account ranges of the unit, which are built once for the business
 * year at a date, and the cost type found is written into the item. The cost centre is checked or
 * made on the way, and MacheBeleg copies the finished item into an input buffer that a new voucher
 * takes over. It checks nothing itself, so the lookups have to come first. FindKostenart stays
 * silent, and its caller picks the message.
 */
#include "uebergabe.h"

#include "corestore/kontonummer.h"
#include "costcentres/stellenverwaltung.h"
#include "project/tkostprojectimp.h"

inline namespace zerna {

using namespace postings;

// --- a voucher

Status Uebergabeposten::MacheBeleg(TKostBuchBelege& belege, TKostBelegI*& out) const {
    KostEingabePuffer eingabe;
    eingabe.Flags = KostEingabePuffer::KeineWaehrung;
    eingabe.Herkunft = herkunft;
    eingabe.Text.Set(text);
    eingabe.BelegDatum.Set(datum);
    eingabe.BelegNr.Set(nummer);
    eingabe.KostenArt.Set(koa);
    eingabe.KostenStelle.Set(kst);
    eingabe.Betrag.Set(wert);
    eingabe.Wertart.Set(static_cast<std::int32_t>(wertart));
    eingabe.pQuelle = Ref<PtObject>::Hold(quelle);
    eingabe.Link = link;
    // An account of 0 means that none was given. The field is then left untouched, so the voucher
    // doesn't carry an account "0".
    if (!IsGleich(konto, 0)) eingabe.Konto.Aendere(KontoNummer(konto).Text());
    if (!IsGleich(unterkonto, 0)) eingabe.Unterkonto.Aendere(KontoNummer(unterkonto).Text());
    // `out` is used only once GetNew has succeeded. The voucher takes the input here but isn't
    // booked yet.
    const Status made = belege.GetNew(out, false, fibuBeleg);
    return made.Ok() ? out->UpdateEingabe(eingabe) : made;
}

// --- accounts

Kontierung::Kontierung(TKostKreis& kreis, const PtDate& datum)
    : m_kreis(kreis)
    , m_inKost(" in Kost " + PtString(kreis.GetKostKreisNr() + 1)) {
    // A date without a business year is no error here, as the result is dropped. The ranges are
    // built with the pointer as it was left.
    Ref<TKostWJ> wj;
    (void)kreis.GetKostWJAt(datum, wj.Out());
    m_konten = std::make_unique<TKontenbereiche>(kreis, wj.Get());
}

// As TKontenbereich::GetIKz names them, -1 for none.
std::int32_t Kontierung::Kontenart(std::int32_t herkunft) {
    switch (herkunft) {
    case Fibu:
        return 0;
    case Lohn:
        return 1;
    case Kanzlei:
        return 3;
    default:
        return -1;
    }
}

// A source that Kontenart doesn't know goes into the lookup as -1, so ask IsHerkunft before where
// that can happen.
Status Kontierung::FindKostenart(Uebergabeposten& posten) {
    return m_konten->GetZeilenNummer(posten.koa, posten.konto, posten.unterkonto, Kontenart(posten.herkunft),
                                     posten.buchungsarten, 0);
}

void Kontierung::MeldeOhneKostenart(const Uebergabeposten& posten) const {
    const char* const was = posten.herkunft == Fibu ? "Konto " : posten.herkunft == Lohn ? "Lohnart " : "";
    const PtString unterkonto = IsGroesser(posten.unterkonto, 0)
                                    ? " mit Unterkonto " + KontoNummer(posten.unterkonto).Text()
                                    : PtString();
    GetMessageQueue().Error() << "Keine Kostenart für " << was << KontoNummer(posten.konto).Text()
                              << unterkonto << m_inKost << " angelegt.";
}

void Kontierung::WarneOhneKostenart(const Uebergabeposten& posten) const {
    GetMessageQueue().Warn() << "Der AB-Buchung von Konto " << KontoNummer(posten.konto).Text() << " ist"
                             << m_inKost << " keine Kostenart zugeordnet.";
}

// --- cost centres

Status Kontierung::SorgeFuerStelle(std::uint32_t kst, const char* hinweis) {
    Ref<TKostStelle> stelle;
    if (m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok()) return Status::Done;
    if (!m_kreis.GetProject()->IsKStNichtAnlegen()) return LegeStelleAn(kst);
    GetMessageQueue().Error() << "Keine Kostenstelle mit Nummer " << kst << m_inKost << " vorhanden."
                              << hinweis;
    return Status::Failed;
}

// A missing centre goes the way of SorgeFuerStelle, and one just made isn't checked further. Being
// an area is tested first, so an area that is also settled is reported as an area.
Status Kontierung::PruefeStelle(std::uint32_t kst, const PtDate& datum) {
    Ref<TKostStelle> stelle;
    if (!m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok()) return SorgeFuerStelle(kst);
    const char* const hindernis = stelle->IsBereich() ? " ist ein Bereich und kann nicht bebucht werden."
                                  : stelle->IsAbgerechnetPer(datum) ? " ist abgerechnet."
                                                                    : nullptr;
    if (!hindernis) return Status::Done;
    GetMessageQueue().Error() << "Die Kostenstelle: " << kst << ", " << stelle->GetBezeichnung(-1) << m_inKost
                              << hindernis;
    return Status::Failed;
}

Status Kontierung::LegeStelleAn(std::uint32_t kst) {
    JointUnitOfWork unit = m_kreis.GetProject()->MitModellen(First::Own);
    Ref<TKostStelle> neue;
    Status made =
        m_kreis.GetStellenVerwaltung()->CreateKostStelle(neue.Out(), static_cast<std::int32_t>(kst));
    if (!made.Ok()) return made;
    // Asked before the edit, because afterwards the placeholder name would hide that there was
    // none, and the last message needs to know.
    const bool isBenannt = !neue->GetBezeichnung(-1).IsEmpty();
    (void)EditObject(*neue, [&] {
        if (!isBenannt) neue->SetBezeichnung("Automatische Anlage");
    });
    (void)m_kreis.SetNewMasterData(true);
    // An early return above leaves the unit without its Commit, and the user hears of the new
    // centre only after it.
    made = unit.Commit();
    if (!made.Ok()) return made;
    const PtString name = neue->GetBezeichnung(-1);
    GetMessageQueue().Info() << "Die Kostenstelle " << kst << (name.IsEmpty() ? name : " (" + name + ")")
                             << " wurde" << m_inKost << " angelegt."
                             << (isBenannt ? "" : " Bitte korrigieren Sie die Bezeichnung.");
    return Status::Done;
}

} // namespace zerna

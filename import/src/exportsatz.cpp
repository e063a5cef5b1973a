/*
 * Fills one export record from a voucher. A stored KostBeleg is copied field by field; a
 * TAbstractBeleg is asked through its getters, unless it leads to a stored one, which is then
 * copied instead. Optional amounts whose getter fails stay without a value.
 */
#include "exportsatz.h"

#include "postings/eingabepuffer.h"
#include "values/belegliste.h"

inline namespace zerna {

using namespace imports;

namespace {

// A getter that fails gives nullopt, which the caller keeps for an empty column or replaces with
// 0.
template<class V> std::optional<V> Frage(TAbstractBeleg& beleg, Status (TAbstractBeleg::*getter)(V&)) {
    V wert{};
    return (beleg.*getter)(wert).Ok() ? std::optional(wert) : std::nullopt;
}

} // namespace

void Exportsatz::Lies(const KostBeleg& beleg) {
    koa = beleg.m_KostenArt;
    kst = beleg.m_KostenStelle;
    konto = beleg.m_dKonto;
    buchungsdatum = beleg.m_Buchungsdatum;
    belegdatum = beleg.m_BelegDatum;
    belegNr = beleg.m_BelegNr;
    text = beleg.m_BuchungsText;
    wertart = beleg.m_WerteArt;
    // Such a voucher has its quantity in m_Betrag, so that goes to menge and both amounts become
    // 0.
    const bool isMenge = wertart == Belegwert::Menge;
    betrag = isMenge ? 0 : beleg.m_Betrag;
    menge = isMenge ? beleg.m_Betrag : Belegwert::IsUmlage(wertart) ? beleg.m_Menge : 0;
    fremdbetrag = isMenge ? 0 : beleg.m_WaehrungsBetrag;
    waehrung = beleg.m_Waehrung;
}

void Exportsatz::Lies(TAbstractBeleg& beleg) {
    *this = Exportsatz();
    const auto* const info = dynamic_cast<const TKostBelegInfo*>(&beleg);
    const auto* const berechnet = dynamic_cast<const TKostBelegInfoExt*>(&beleg);
    if (info) {
        (void)info->GetNeighbourKSt(nachbar);
        isEigener = info->mandant == 0;
    }
    // The other overload sets neither nachbar nor isEigener and resets nothing, so both must be
    // filled before this return.
    if (info && info->GetBeleg()) return Lies(*info->GetBeleg());
    isSumme = berechnet && berechnet->IsSummenzeile();
    // A sum keeps the 0 and the empty date of the reset above.
    if (!isSumme) {
        koa = Frage(beleg, &TAbstractBeleg::GetKostenart).value_or(0).ToUInt32();
        (void)beleg.GetBuchungsDatum(buchungsdatum);
    }
    kst = Frage(beleg, &TAbstractBeleg::GetKostenstelle).value_or(0).ToUInt32();
    konto = berechnet ? berechnet->werte.konto : Frage(beleg, &TAbstractBeleg::GetKonto).value_or(0);
    (void)beleg.GetBelegDatum(belegdatum);
    (void)beleg.GetNummer(belegNr);
    (void)beleg.GetText(text);
    betrag = Frage(beleg, &TAbstractBeleg::GetHausbetrag);
    menge = Frage(beleg, &TAbstractBeleg::GetMenge);
    betrag2 = Frage(beleg, &TAbstractBeleg::GetBetrag2);
    prozent = Frage(beleg, &TAbstractBeleg::GetProzent);
    prozent2 = Frage(beleg, &TAbstractBeleg::GetProzent2);
}

} // namespace zerna

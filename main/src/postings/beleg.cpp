// How a voucher becomes the record that a mask or another program fills, and the other way round.
#include "belegpruefung.h"
#include "corestore/kontonummer.h"
#include "fwcore/waehrung.h"
#include "postings/belege.h"
#include "stapelstatus.h"

inline namespace zerna {

using namespace postings;

namespace {

// A stored control sum of 0 means that none was entered, so an entered zero is kept as a tiny
// value other than 0.
constexpr double eingegebeneNull = 0.002;

// An account that was entered is taken over. One that was not touched stays only with a posting that another
// program made.
double Konto(const Eingabefeld<PtString>& feld, double bisher, std::int32_t herkunft) {
    // Text that yields 0 counts like an untouched field. A posting from another program with
    // account 4400 therefore keeps 4400 in both cases, while one entered here gets 0.
    const double neu = feld.Is(Feld::Geaendert) ? feld.wert.ToDouble() : 0;
    return neu != 0 ? neu : IsSelbstErfasst(herkunft) ? 0 : bisher;
}

} // namespace

// The other voucher of a pair is fetched once. m_gegen stays null if the record refers to none,
// and the methods then treat it as a single voucher.
TKostBelegI::TKostBelegI(TKostBuchBelege& belege, KostBeleg& record, bool datumWarnung)
    : m_belege(Ref<TKostBuchBelege>::Hold(&belege))
    , m_record(Ref<KostBeleg>::Hold(&record))
    , m_datumWarnung(datumWarnung) {
    (void)record.m_Umbuchungsbeleg.Get(m_gegen.Out());
}

// --- record from voucher

Status TKostBelegI::GetEingabe(KostEingabePuffer& eingabe, bool pruefen) {
    const KostBeleg& beleg = *m_record;
    eingabe.BuchungsNr = beleg.m_BuchungsNr;
    eingabe.Herkunft = beleg.m_Herkunft;
    eingabe.Link = beleg.m_Link;
    (void)beleg.m_Quelle.Get(eingabe.pQuelle.Out());
    eingabe.KostenArt.Set(beleg.m_KostenArt);
    eingabe.KostenStelle.Set(beleg.m_KostenStelle);
    eingabe.Konto.Set(KontoNummer(beleg.m_dKonto).Text());
    eingabe.Unterkonto.Set(KontoNummer(beleg.m_dUnterkonto).Text());
    eingabe.BelegDatum.Set(beleg.m_BelegDatum);
    eingabe.BelegNr.Set(beleg.m_BelegNr);
    eingabe.Betrag.Set(beleg.m_Betrag);
    eingabe.Wertart.Set(beleg.m_WerteArt);
    eingabe.Text.Set(beleg.m_BuchungsText);

    // The mark is only ever set here, so one that the caller has set stays in other kinds of
    // batch, too.
    if (GetBuchungsstapel().GetRecord().m_sArt == TKostBuchungsstapel::Umlagen) eingabe.Umlagezeile = true;
    eingabe.UmlageKSt.Set(eingabe.Umlagezeile && m_gegen ? PtString(m_gegen->m_KostenStelle) : PtString());
    eingabe.Menge.Set(eingabe.Umlagezeile ? beleg.m_Menge : 0);
    eingabe.Preis.Set(eingabe.Umlagezeile ? beleg.m_Preis : 0);
    // Has to follow Betrag.Set above, because it replaces that amount by the reversed one.
    if (!eingabe.Umlagezeile) GetGegenseite(eingabe);

    // Either a currency or an amount in it makes the voucher foreign. Otherwise the mask gets the
    // plain amount in both fields.
    const bool fremd = !IsGleich(beleg.m_WaehrungsBetrag, 0) || beleg.m_Waehrung.IsSet();
    eingabe.WaehrungsBetrag.Set(fremd ? beleg.m_WaehrungsBetrag : beleg.m_Betrag);
    eingabe.WaehrungsID.Aendere(beleg.m_Waehrung.Text());
    eingabe.Kurs.wert = 0;
    // 110 in the currency for an amount of 100 gives a rate of 1.1. An amount of zero gives 0
    // instead of a division by zero.
    eingabe.SetBelegkurs(IsGleich(beleg.m_Betrag, 0) ? 0 : beleg.m_WaehrungsBetrag / beleg.m_Betrag);
    eingabe.Folgebetrag.reset();
    eingabe.Kurs.Remove(Feld::Gesetzt);
    const Ref<TWaehrung> waehrungen = Belegpruefung::Waehrungen(*this);
    eingabe.WaehrungKuerzel = waehrungen ? waehrungen->GetKuerzel(beleg.m_Waehrung) : PtString();

    // The outcome is dropped: a voucher that fails the check is still handed out, and Done says
    // nothing about its validity.
    if (pruefen) (void)ValidateEingabe(eingabe, Melden::Nichts);
    return Status::Done;
}

void TKostBelegI::GetGegenseite(KostEingabePuffer& eingabe) const {
    if (!m_gegen) {
        // An extension left from another voucher is emptied, so that its other side is not shown
        // with this one.
        if (eingabe.pErweiterung) {
            eingabe.pErweiterung->GegenKostenArt.Set({});
            eingabe.pErweiterung->GegenKostenStelle.Set({});
            eingabe.pErweiterung->GegenWertart.Set(Belegwert::Gesamt);
        }
        return;
    }
    // UpdateEingabe recognises a transfer by the presence of the extension.
    if (!eingabe.pErweiterung) eingabe.pErweiterung.emplace();
    eingabe.pErweiterung->GegenKostenArt.Aendere(m_gegen->m_KostenArt);
    eingabe.pErweiterung->GegenKostenStelle.Set(m_gegen->m_KostenStelle);
    eingabe.pErweiterung->GegenWertart.Set(m_gegen->m_WerteArt);
    // A stored 250 appears as -250, and UpdateEingabe turns it back.
    eingabe.Betrag.Set(-m_record->m_Betrag); // the record shows the side that receives
    // Makes ValWaehrung return at once, without converting anything.
    eingabe.Flags |= KostEingabePuffer::KeineWaehrung;
}

// --- check

Status TKostBelegI::ValidateEingabe(KostEingabePuffer& eingabe, Melden melden) {
    Belegpruefung pruefung(*this, eingabe, melden);
    const Status result = pruefung.Pruefe(m_datumWarnung);
    // The balances are filled in even when the check has failed; the result is that of the check
    // alone.
    pruefung.FuelleSalden();
    return result;
}

Status TKostBelegI::ValWaehrung(KostEingabePuffer& eingabe, Melden melden) {
    if (eingabe.Flags & KostEingabePuffer::KeineWaehrung) return Status::Done;
    return Belegpruefung(*this, eingabe, melden).RechneUm();
}

// --- voucher from record

Status TKostBelegI::UpdateEingabe(KostEingabePuffer& eingabe) {
    // The check comes before the first assignment, so rejected input leaves the record as it was.
    // Nothing is stored here; that is left to the posting methods.
    if (!Belegpruefung(*this, eingabe, Melden::Alles).Pruefe(m_datumWarnung).Ok()) return Status::Failed;
    KostBeleg& beleg = *m_record;
    beleg.m_KostenArt = Belegpruefung::Nummer(eingabe.KostenArt.wert);
    beleg.m_KostenStelle = Belegpruefung::Nummer(eingabe.KostenStelle.wert);
    beleg.m_dKonto = Konto(eingabe.Konto, beleg.m_dKonto, eingabe.Herkunft);
    beleg.m_dUnterkonto = Konto(eingabe.Unterkonto, beleg.m_dUnterkonto, eingabe.Herkunft);
    beleg.m_Herkunft = eingabe.Herkunft;
    beleg.m_Quelle.SetReference(eingabe.pQuelle.Get());
    beleg.m_Link = eingabe.Link;
    beleg.m_BelegDatum = eingabe.BelegDatum.wert;
    beleg.m_BelegNr = eingabe.BelegNr.wert;
    beleg.m_BuchungsText = eingabe.Text.wert;
    beleg.m_WerteArt = eingabe.Wertart.wert;
    beleg.m_Menge = eingabe.Menge.wert;
    beleg.m_Preis = eingabe.Preis.wert;
    // This holds in memory only. The stored fields still tell whether the values contain the
    // voucher, and AusWerten goes by them.
    beleg.m_Aktualisiert = BelegOffen;
    // An untouched field leaves an earlier entered control sum in place.
    if (eingabe.Kontrollsumme.Is(Feld::Geaendert)) {
        const double summe = eingabe.Kontrollsumme.wert;
        beleg.m_KontrollsummeEingabe = IsGleich(summe, 0) ? eingegebeneNull : summe;
    }

    const bool umbuchung = eingabe.pErweiterung && !eingabe.Umlagezeile;
    beleg.m_Betrag = Gerundet(umbuchung ? -eingabe.Betrag.wert : eingabe.Betrag.wert);
    // For a transfer the currency fields of the record are left alone.
    if (!umbuchung) {
        const Key waehrung(eingabe.WaehrungsID.wert.ToInt());
        const Ref<TWaehrung> waehrungen = Belegpruefung::Waehrungen(*this);
        // The house currency is stored as no currency with amount 0, which GetEingabe reads as not
        // foreign. If the currencies can't be had, any currency that is set counts as foreign.
        const bool fremd = waehrung.IsSet() && !(waehrungen && waehrungen->GetHauswaehrung() == waehrung);
        beleg.m_Waehrung = fremd ? waehrung : Key();
        beleg.m_WaehrungsBetrag = fremd ? eingabe.WaehrungsBetrag.wert : 0;
    }
    // Comes last because the other side copies the finished fields of this record.
    if (umbuchung || eingabe.Umlagezeile) SetGegenbeleg(eingabe);
    return Status::Done;
}

// Makes the other voucher on first use, in memory, and links this record to it. The link back is
// set by InStapel, just before the other one is stored.
KostBeleg& TKostBelegI::Gegenbeleg() {
    if (!m_gegen) {
        m_gegen = MakeRef<KostBeleg>(m_record->Base());
        m_gegen->m_TopfIDWJ = m_record->m_TopfIDWJ;
        m_record->m_Umbuchungsbeleg.SetReference(m_gegen.Get());
    }
    return *m_gegen;
}

// The other side of the posting: the cost centre that gives, or the one that an amount is moved to.
void TKostBelegI::SetGegenbeleg(const KostEingabePuffer& eingabe) {
    const KostBeleg& beleg = *m_record;
    KostBeleg& gegen = Gegenbeleg();
    gegen.m_Herkunft = beleg.m_Herkunft;
    gegen.m_Buchungsdatum = beleg.m_Buchungsdatum;
    gegen.m_BelegDatum = beleg.m_BelegDatum;
    gegen.m_BelegNr = beleg.m_BelegNr;
    gegen.m_BuchungsText = beleg.m_BuchungsText;
    // The two amounts cancel out: 250 on this side means -250 on the other.
    gegen.m_Betrag = -beleg.m_Betrag;
    gegen.m_Aktualisiert = BelegOffen;
    // An allocation stays within the same cost type and kind of value; only the cost centre
    // differs, and the quantity is reversed like the amount.
    if (eingabe.Umlagezeile) {
        gegen.m_KostenArt = beleg.m_KostenArt;
        gegen.m_KostenStelle = Belegpruefung::Nummer(eingabe.UmlageKSt.wert);
        gegen.m_WerteArt = beleg.m_WerteArt;
        gegen.m_Menge = -beleg.m_Menge;
    } else {
        // The extension is certain to exist here, as UpdateEingabe calls this without Umlagezeile
        // only for a transfer.
        gegen.m_KostenArt = Belegpruefung::Nummer(eingabe.pErweiterung->GegenKostenArt.wert);
        gegen.m_KostenStelle = Belegpruefung::Nummer(eingabe.pErweiterung->GegenKostenStelle.wert);
        gegen.m_WerteArt = eingabe.pErweiterung->GegenWertart.wert;
    }
}

} // namespace zerna

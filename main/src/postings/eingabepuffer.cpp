/*
 * Holds the fields of one entered line and keeps its home amount, foreign amount and rate in step.
 * SetBetrag derives the foreign amount from the home amount and remembers it in Folgebetrag, and
 * FolgtHausbetrag compares the field with that to tell whether it was overwritten since. Felder
 * gives Reset and SetSchreibschutz one list to loop over, so a new field has to be added there to
 * be covered by both.
 */
#include "postings/eingabepuffer.h"

#include "utilbox/rounding.h"

inline namespace zerna {

KostEingabePuffer::KostEingabePuffer(bool mitErweiterung, bool umlagezeile)
    : Umlagezeile(umlagezeile) {
    if (mitErweiterung) pErweiterung.emplace();
}

std::vector<Feld*> KostEingabePuffer::Felder() {
    std::vector<Feld*> felder{&BelegDatum, &BelegNr,     &UmlageKSt,       &KostenArt, &KostenStelle,  &Menge,
                              &Preis,      &Betrag,      &Wertart,         &Text,      &Kontrollsumme, &Konto,
                              &Unterkonto, &WaehrungsID, &WaehrungsBetrag, &Kurs};
    if (pErweiterung) {
        felder.push_back(&pErweiterung->GegenKostenArt);
        felder.push_back(&pErweiterung->GegenKostenStelle);
        felder.push_back(&pErweiterung->GegenWertart);
    }
    return felder;
}

void KostEingabePuffer::SetBelegkurs(double kurs) {
    // The rate is stored together with the currency that stands in the field now, so WaehrungsID
    // has to be set before this is called.
    Belegkurs = kurs;
    Kurswaehrung = WaehrungsID.wert.ToInt();
}

void KostEingabePuffer::SetBetrag(double betrag) {
    const bool fremd = WaehrungsID.wert.ToInt() != 0;
    // Unless it was entered, the rate of the voucher before may still stand in the field.
    const bool eingegeben = Flags & FreierKurs || (IsGleich(GetBelegkurs(), 0) && Kurs.Is(Feld::Gesetzt));
    if (fremd && eingegeben && !IsGleich(Kurs.wert, 0)) SetBelegkurs(Kurs.wert);
    const double kurs = GetBelegkurs();
    const bool mitKurs = !IsGleich(kurs, 0);
    // Without a rate the currency is emptied and the home amount is taken over. At a rate of 1.25
    // a home amount of 100 gives 125, which Folgebetrag keeps; if the field is later changed to
    // 130, FolgtHausbetrag returns false.
    if (!mitKurs) WaehrungsID.Set({});
    Betrag.Aendere(betrag);
    WaehrungsBetrag.Aendere(Gerundet(mitKurs ? kurs * betrag : betrag));
    Folgebetrag = mitKurs ? std::optional(WaehrungsBetrag.wert) : std::nullopt;
}

bool KostEingabePuffer::FolgtHausbetrag() const {
    return Folgebetrag && IsGleich(WaehrungsBetrag.wert, *Folgebetrag);
}

bool KostEingabePuffer::IsInWaehrung() const {
    return !(Flags & KeineWaehrung) &&
           (WaehrungsBetrag.Is(Feld::Geaendert) || WaehrungsID.Is(Feld::Geaendert) ||
            !IsGleich(WaehrungsBetrag.wert, 0));
}

void KostEingabePuffer::Reset() {
    // Fields other than the currency and its amount keep their values here and lose only these
    // state bits.
    for (Feld* const feld : Felder())
        feld->Remove(Feld::Gesetzt | Feld::Unberuehrt | Feld::Geaendert | Feld::Fehler);
    Flags = 0;
    Schreibschutz = 0;
    Saldo = 0;
    Link = {};
    for (PtString* const bezeichnung :
         {&KostenArtBez, &UmlageKStBez, &KostenStelleBez, &KontoBez, &WaehrungKuerzel, &HauswaehrungKuerzel})
        *bezeichnung = {};
    if (pErweiterung) {
        pErweiterung->GegenSaldo = 0;
        pErweiterung->GegenKostenArtBez = {};
        pErweiterung->GegenKostenStelleBez = {};
    }
    pQuelle.Clear();
    Folgebetrag.reset();
    WaehrungsID.Set({});
    SetBelegkurs(0);
    WaehrungsBetrag.Set(0);
}

void KostEingabePuffer::SetSchreibschutz(std::int16_t schutz) {
    for (Feld* const feld : Felder()) {
        // These two fields keep their state whatever the protection is. For the others any value
        // but 0 protects.
        if (feld == &Unterkonto || feld == &Kurs) continue;
        schutz ? feld->Add(Feld::NurLesen | Feld::Sichtbar) : feld->Remove(Feld::NurLesen | Feld::Sichtbar);
    }
    Schreibschutz = static_cast<std::uint16_t>(schutz);
}

} // namespace zerna

// The check of what was entered for a voucher. It looks at every field, marks those that are wrong, and fills
// what follows from others: names, the cost type of an account, amounts in home currency, prices.
#pragma once

#include "postings/belege.h"

inline namespace zerna {

class TKostArt;
class TKostStelle;
class TKostUmlage;
class TWaehrung;

namespace postings {

class Belegpruefung {
public:
    Belegpruefung(TKostBelegI& beleg, KostEingabePuffer& eingabe, Melden melden);

    // With `datumWarnung` the user is warned of a voucher date behind the posting month.
    Status Pruefe(bool datumWarnung);
    // What cost types have on their cost centres, for masks: as soon as their numbers are right.
    void FuelleSalden();
    // The amount in home currency.
    Status RechneUm();

    // 0 for no number, and one that nothing has for a text that is none.
    static std::uint32_t Nummer(const PtString& text);
    // The currencies of the client, null without.
    static Ref<TWaehrung> Waehrungen(const TKostBelegI& beleg);

private:
    // How a number was found.
    enum Fund { Gefunden, Unbekannt, NichtBebuchbar, OhneNummer };
    enum class Seite { Geber, Gegen, Eigene }; // of a posting, as GetBuchungsInfoText counts them

    void VergleicheMitBeleg();

    Status PruefeKonto();
    Status LeiteKostenartAb();
    Status PruefeKostenart();
    Status PruefeGegenart();
    Status PruefeUmlagezeile();
    Status PruefeKostenstelle(Seite seite, Eingabefeld<PtString>& feld, PtString& name);
    Status PruefeGeber();
    Status MeldeFund(Fund fund, Feld& feld, const PtString& nummer, const char* was, std::int32_t unbekannt);
    Status MeldeKostenart(Fund fund, Eingabefeld<PtString>& feld);

    void PruefeUmlagewerte();
    void PruefeUmlagebetrag();
    void PruefeMenge();
    void PruefeWerte();
    void PruefeWaehrung();
    bool IsUmgerechnet(const Key& fremd) const;
    void PruefeWertart(Eingabefeld<std::int32_t>& wertart, const char* feld);
    void PruefeGroesse();
    void PruefeBelegdatum(bool datumWarnung);

    Fund Find(const PtString& nummer, Ref<TKostArt>& out) const;
    Fund Find(const PtString& nummer, Ref<TKostUmlage>& out) const;
    Fund Find(const PtString& nummer, Ref<TKostStelle>& out) const;

    // Marks the field and tells the user, if he wants to know.
    void Falsch(Feld& feld, const PtString& text);
    // ... which makes the whole invalid, unless a number that does not exist has done so already.
    void FalscherWert(Feld& feld, const PtString& text);
    void Merke(Status status);

    double Saldo(const PtString& koa, const PtString& kst) const;

    TKostBelegI& m_beleg;
    KostEingabePuffer& m_eingabe;
    Melden m_melden;
    TKostKreis& m_kreis;
    std::int32_t m_result = 0;
    bool m_hatSaldo = false, m_hatGegensaldo = false;
};

} // namespace postings

} // namespace zerna

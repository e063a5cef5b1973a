/*
 * Builds the element for the receivers of a Gueltigkeit; the caller chooses the form of the upper
 * number. Writing gathers them under one common item, while reading also accepts them directly
 * among the other elements.
 */
#include "gueltigkeiten.h"

inline namespace zerna {

using namespace models;

namespace {

// Without text it is 0, but it has to be there.
Wertform<double> Gewicht() {
    Wertform<double> form = Noetig(ImmerBetrag());
    // Otherwise LiesWert would treat an empty text like an absent element and never call `lies`.
    form.leerIstNichts = false;
    form.lies = [lies = form.lies](const PtString& text) { return lies(text.IsEmpty() ? "0" : text); };
    return form;
}

} // namespace

Element<Gueltigkeit> models::Empfaengerliste(Wertform<std::uint32_t> bis) {
    static constexpr const char* name = "empfKostenstellen";
    const Elemente<Empfaenger> liste{
        Wert({"Nr", "KStNr"}, &Empfaenger::kst, Noetig(ImmerNummer())),
        Wert("NrBis", &Empfaenger::bis, std::move(bis)),
        Wert("Gewichtung", &Empfaenger::gewicht, Gewicht()),
    };
    return {[=](const Gueltigkeit& von, QZXMLItem& item, Stammlauf& lauf) {
                SchreibeTeile(von.empfaenger, "Kostenstelle", liste, item.AddItem(name), lauf);
            },
            [=](Gueltigkeit& von, const QZXMLItem& item, Stammlauf& lauf) {
                const QZXMLItem* const alle = item.SearchSubItem(name);
                // The empty name makes LiesTeile take every child, whatever it is called.
                const Status read = alle ? LiesTeile(von.empfaenger, {}, liste, *alle, lauf)
                                         : LiesTeile(von.empfaenger, "Bezugswert", liste, item, lauf);
                // What HatStellen answers is dropped; only the reading decides the result.
                for (const Empfaenger& einer : von.empfaenger)
                    (void)lauf.HatStellen("Empfänger", einer.kst, einer.bis);
                return read;
            }};
}

} // namespace zerna

#include "gueltigkeiten.h"

inline namespace zerna {

using namespace models;

namespace {

// Without text it is 0, but it has to be there.
Wertform<double> Gewicht() {
    Wertform<double> form = Noetig(ImmerBetrag());
    form.leerIstNichts = false;
    form.lies = [lies = form.lies](const PtString& text) { return lies(text.IsEmpty() ? "0" : text); };
    return form;
}

} // namespace

const Elemente<Empfaenger>& models::Empfaengerelemente() {
    static const Elemente<Empfaenger> alle{
        Wert({"Nr", "KStNr"}, &Empfaenger::kst, Noetig(ImmerNummer())),
        Wert("NrBis", &Empfaenger::bis, ImmerNummer()),
        Wert("Gewichtung", &Empfaenger::gewicht, Gewicht()),
    };
    return alle;
}

} // namespace zerna

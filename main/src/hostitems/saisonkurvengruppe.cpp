/*
 * Answers a report file's requests about one seasonal curve, and draws it. An Init with an item
 * loads the curve of the unit's forecast year into m_kurve, which the later requests for texts,
 * figures and the picture share. The wording of a request picks the getter, and its digits at
 * fixed places pick the series and the month. What has no figure is answered with blanks, so that
 * the report shows an empty field.
 */
#include "saisonkurvengruppe.h"

#include "fwcore/gui.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reports/prognose.h"
#include "utilbox/rounding.h"

inline namespace zerna {

using namespace hostitems;

namespace {

constexpr const char* leer = "  ";

// Two characters say a month from 10 on, others are a single digit at its own place.
std::int32_t MonatAn(const PtString& text, std::int32_t position, std::int32_t einzeln) {
    // "VJ1Mon12" has "12" at place 6 and gives 12. In "VJ1Mon5Proz" the two characters are "5P",
    // which is no month from 10 to 12, so the digit at einzeln counts: 5.
    const std::int32_t zweistellig = text.Mid(position, 2).ToInt();
    return zweistellig >= 10 && zweistellig <= 12 ? zweistellig : text.At(einzeln).ToInt();
}

template<class F> StrmFmt Zahl(const Dokumentfrage& frage, std::int32_t dezimalen, F lies) {
    // The getter fills wert and reports by its status; a failure and a null value both end as
    // blanks.
    double wert = 0;
    return lies(wert).Ok() && !IsNull(wert) ? StrmFmt(wert, frage.Zahlenform(), dezimalen) : StrmFmt(leer);
}

StrmFmt Reihenwert(const TKostSaisonkurve& kurve, const Dokumentfrage& frage) {
    const PtString& text = frage.text;
    // The series is a single digit, the month begins at place 6 behind "VJ1Mon". Requests for the
    // weight have no month and don't use it.
    const std::int32_t reihe = text.At(2).ToInt(), monat = MonatAn(text, 6, 6);
    if (text.Right(3) == "Gew")
        return Zahl(frage, 2, [&](double& gewicht) { return kurve.GetdGewichtung(gewicht, reihe); });
    if (text.Right(4) == "Proz")
        return Zahl(frage, 1, [&](double& prozent) { return kurve.GetdMonProz(prozent, reihe, monat); });
    return Zahl(frage, 0, [&](double& wert) { return kurve.GetdMonValue(wert, reihe, monat); });
}

StrmFmt Antwort(const TKostSaisonkurve& kurve, const Dokumentfrage& frage) {
    const PtString& text = frage.text;
    if (text == "Nummer") return PtString(kurve.GetulKoA());
    if (text == "Bezeichnung") return kurve.GetstrKoABez(frage.sprache);
    // Has to come before the test for "Mon", which this text would pass too. The month is read
    // from the end: "MonBez12" ends with "12", while "MonBez5" ends with "z5" and falls back to
    // its last digit.
    if (text.StartsWith("MonBez")) {
        PtString name;
        const std::int32_t ende = text.Length();
        const Status found = kurve.GetstrMonBez(name, MonatAn(text, ende - 2, ende - 1), frage.sprache);
        return found.Ok() ? name : PtString(leer);
    }
    if (text.StartsWith("VJ")) return Reihenwert(kurve, frage);
    if (!text.StartsWith("Mon")) return leer;
    return Zahl(frage, 2, [&](double& prozent) { return kurve.GetdMonSKProz(prozent, MonatAn(text, 3, 3)); });
}

} // namespace

Status Saisonkurvengruppe::Antworte(const Dokumentfrage& frage, StrmFmt& antwort) {
    if (frage.text.Contains("Init")) return Init(frage, antwort);
    antwort = m_kurve ? Antwort(*m_kurve, frage) : StrmFmt(leer);
    return Status::Done;
}

Status Saisonkurvengruppe::Init(const Dokumentfrage& frage, StrmFmt& antwort) {
    const PtString propID = frage.PropID();
    // Without an item the curve read before stays.
    if (propID.IsEmpty()) {
        antwort = "";
        return Status::Done;
    }
    // Cleared before anything can fail, so that no request gets the curve of another item.
    m_kurve.Clear();
    const QZXMLItem* const wunsch = frage.dokument.Eigenschaften(propID);
    TKostKreis* const kreis = frage.project.GetKostKreis(wunsch ? wunsch->GetInt("kostkreisnr", 0) : 0);
    const Ref<TKostWJ> wj = kreis ? Prognosejahr(*kreis).wj : nullptr;
    if (!wj) {
        antwort = "";
        return Status::Done;
    }
    const auto kurve = MakeRef<TKostSaisonkurve>(*wj);
    const Status gelesen = kurve->ReadData();
    // A curve without stored data is kept all the same; other failures leave m_kurve empty.
    if (!gelesen.Ok() && gelesen != Status::NotFound) return gelesen;
    m_kurve = kurve;
    return Status::Done;
}

Status Saisonkurvengruppe::Zeichne(TGUI& gui, const Dokumentfrage& frage, const Path& datei) {
    if (!m_kurve) return Status::NotFound;
    return gui.SaveSaisonkurveGrafik(frage.project.GetMandant(), *m_kurve, datei);
}

} // namespace zerna

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/spaltencalc.h"
#include "utilbox/strmfmt.h"

#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"

inline namespace zerna {

namespace {

using sSpalte = TKostSpaltenSchema::sSpalte;
using Operand = TKostSpaltenSchema::Operand;

constexpr const char* keinZeitraum = "*****";
constexpr std::int32_t englisch = 0;
// Columns of this width have room for both ends of a period.
constexpr std::int32_t platzFuerBeide = 10;

PtString Monat(const PtDate& datum, std::int32_t stil) {
    return StrmFmt(datum, stil).Text();
}

} // namespace

PtString TKostSpaltenCalc::Uebersetzt(const char* text, std::int32_t sprache) const {
    return m_kreis.GetProject()->GetTranslation(text, sprache);
}

// Planned values are named after their alternative, if there is room.
PtString TKostSpaltenCalc::Planname(std::int32_t alternative, std::int32_t sprache) const {
    constexpr std::int32_t laengsterName = 8;
    Alternativplan plan;
    // -1 leads back to the general word for planned values. Both ways end with a blank.
    if (m_kreis.GetProject()->GetSimulationProp(plan, alternative) == -1)
        return Uebersetzt(WorteOf(Wertart::Plan).spalte, sprache) + " ";
    // The short name wins, then a name of up to 8 characters. With neither, alternative 3 becomes
    // "Altern.3 ".
    return (!plan.kurz.IsEmpty()                  ? plan.kurz
            : plan.name.Length() <= laengsterName ? plan.name
                                                  : "Altern." + PtString(alternative)) +
           " ";
}

// Line 1 of a plain value. A single month of a continued plan is one or the other.
PtString TKostSpaltenCalc::Wertname(const sSpalte& spalte, std::int32_t sprache) const {
    const Operand& op = spalte.op[0];
    std::int32_t wertart = op.Grundart();
    // Taken before wertart is replaced below, so a month of a continued plan gets the general plan
    // word even if the operand has an alternative.
    const bool istAlternative = wertart == Wertart::Plan && op.alternative > 0;
    if (wertart == Wertart::Fortschreibung && op.zeitraum == ZeitMonat)
        wertart = EqualsIPS(spalte, Wertart::Plan) ? Wertart::Plan : Wertart::Ist;
    const Wertartworte& worte = WorteOf(wertart);
    PtString text =
        istAlternative ? Planname(op.alternative, sprache) : Uebersetzt(worte.spalte, sprache) + worte.zusatz;
    // The amount comes before the mean: a fixed monthly mean ends with " fix p.M.", before
    // translation.
    if (op.betrag == BetragFix) text += " " + Uebersetzt("fix", sprache);
    if (op.betrag == BetragVariabel) text += " " + Uebersetzt("var.", sprache);
    if (op.betrag == BetragMenge) text += " " + Uebersetzt("Me.", sprache);
    if (op.zeitraum == ZeitMittelwert) text += " " + Uebersetzt("p.M.", sprache);
    return text;
}

PtString TKostSpaltenCalc::WasGezeigtWird(const sSpalte& spalte, std::int32_t sprache) const {
    const auto uebersetzt = [&](const char* text) { return Uebersetzt(text, sprache); };
    const std::int32_t wertart = spalte.op[0].wertart;
    const bool ist = wertart == Wertart::Ist,
               planOderSoll = wertart == Wertart::Plan || wertart == Wertart::Soll;
    // Other kinds leave this empty: a row percentage then reads only "ZL%", and a total percentage
    // has no text at all.
    const PtString wert = ist || planOderSoll ? uebersetzt(WorteOf(wertart).spalte) + " " : PtString();
    switch (spalte.art) {
    case ArtWert:
        return Wertname(spalte, sprache);
    case ArtIstAbweichung:
        return uebersetzt("Ist-Abw");
    case ArtGesamtProzent:
        return ist ? uebersetzt("Ist GS%") : planOderSoll ? wert + uebersetzt("GS") + "%" : PtString();
    case ArtZeilenProzent:
    case ArtZweiteZeile:
    case ArtDurchschnitt:
        return (ist && sprache == englisch ? uebersetzt("Ist.") + " " : wert) +
               (spalte.art == ArtDurchschnitt    ? PtString("Ø")
                : spalte.art == ArtZeilenProzent ? uebersetzt("ZL") + "%"
                                                 : uebersetzt("ZL") + "2%");
    default:
        return {};
    }
}

PtString TKostSpaltenCalc::Zeitraumname(const sSpalte& spalte) const {
    const Operand& op = spalte.op[0];
    // 8 digits before and 2 behind the decimal point make 10, which is wide. 7 and 2 are narrow
    // and show one end only.
    const bool breit = spalte.vorkomma + spalte.nachkomma >= platzFuerBeide;
    if (op.zeitraum == ZeitJahr && op.Grundart() == Wertart::RollierendNegativ) return {};
    PtDate von(0), bis(0);
    if (!CalcAuswZeitraum(op, von, bis, true).Ok()) return keinZeitraum;
    if (op.zeitraum == ZeitQuartal) {
        // Quarters count within the fiscal year, by its last month: index 5 gives 5 / 3 + 1 = 2,
        // hence "2.Q" and the calendar year of that month.
        const std::int32_t monat = WjAt(bis)->PeriodeOf(bis).Index();
        return PtString(monat / 3 + 1) + ".Q " + bis.m_sJahr;
    }
    // The start matters here, so a narrow column keeps it and drops the end, the reverse of the
    // last line below.
    if (op.zeitraum == ZeitRestjahr) return Monat(von, 6) + (breit ? "-" + Monat(bis, 6) : PtString(" -"));
    if (von == bis) return Monat(von, 5);
    // Without a start the period is open to the past, and only its end is named.
    if (von.IsEmpty()) return "-" + Monat(bis, 5);
    return (breit ? Monat(von, 6) : PtString()) + "-" + Monat(bis, 6);
}

TKostSpaltenCalc::Ueberschrift TKostSpaltenCalc::CalcSpUeb(const sSpalte& spalte,
                                                           std::int32_t sprache) const {
    Ueberschrift ueberschrift;
    const PtString titel[] = {spalte.Titel(0, sprache), spalte.Titel(1, sprache)};
    // The order of these cases is their priority: a column with only a title ignores all that
    // follows.
    if (spalte.nurTitel) return {1, {titel[0], {}, {}, {}}};
    // One filled standard title is enough for all four lines, so the others may be blank.
    if (!spalte.stdTitel[0].IsEmpty() || !spalte.stdTitel[1].IsEmpty())
        return {4, {titel[0], titel[1], spalte.stdTitel[0], spalte.stdTitel[1]}};
    const bool berechnet = HatZweiOperanden(spalte.art);
    if (spalte.titelAlsName && !titel[0].IsEmpty()) {
        TKostProjectImp& project = *m_kreis.GetProject();
        return {2,
                {project.GetTranslation(titel[0], sprache),
                 berechnet ? project.GetTranslation(titel[1], sprache) : Zeitraumname(spalte),
                 {},
                 {}}};
    }
    if (berechnet) return {2, {titel[0], titel[1], {}, {}}};
    ueberschrift.zeilen = {WasGezeigtWird(spalte, sprache), {}, titel[0], titel[1]};
    if (spalte.art != ArtLeer) ueberschrift.zeilen[1] = Zeitraumname(spalte);
    ueberschrift.anzahl = !titel[1].IsEmpty() ? 4 : !titel[0].IsEmpty() ? 3 : 2;
    return ueberschrift;
}

} // namespace zerna

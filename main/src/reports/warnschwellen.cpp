/*
 * Decides how badly a value misses its reference and colours cells accordingly. Two percentages
 * and a minimum amount make up the thresholds, which come from the kreis or from XML. Stufe turns
 * a deviation into 0, 1 or 2, and Faerbe maps that number to a colour.
 */
#include "reports/warnschwellen.h"

#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"

#include <cmath>
#include <limits>

inline namespace zerna {

Warnschwellen::Warnschwellen(const TKostKreis& kreis) {
    kreis.GetSchwellenAW(m_erste, m_zweite, m_mindestbetrag);
    NimmUebliche();
}

void Warnschwellen::NimmUebliche() {
    // The defaults apply only if all three are 0. If one is set, a 0 in the others stays.
    if (IsGleich(m_erste, 0) && IsGleich(m_zweite, 0) && IsGleich(m_mindestbetrag, 0)) (void)Set(2, 8, 100);
}

Status Warnschwellen::Set(double erste, double zweite, double mindestbetrag) {
    // Failed tells the caller that nothing has changed.
    if (IsNull(erste - m_erste) && IsNull(zweite - m_zweite) && IsNull(mindestbetrag - m_mindestbetrag))
        return Status::Failed;
    m_erste = erste;
    m_zweite = zweite;
    m_mindestbetrag = mindestbetrag;
    return Status::Done;
}

// With 2 %, 8 %, a minimum of 100 and a rate of 1, a reference of 5000 gives 0 for 5050, 1 for
// 5150 (3 %) and 2 for 5500 (10 %). The sign of the deviation plays no part.
std::uint32_t Warnschwellen::Stufe(double ist, double mit, double kurs) const {
    const double abweichung = std::abs(ist - mit);
    if (IsNull(abweichung) || IsKleiner(abweichung, m_mindestbetrag * kurs)) return 0;
    // Any deviation from 0 counts as infinitely large, which avoids the division and reaches
    // whatever threshold is set.
    const double prozent =
        IsNull(mit) ? std::numeric_limits<double>::infinity() : abweichung / std::abs(mit) * 100;
    if (IsKleiner(prozent, m_erste)) return 0;
    // The higher threshold is tested first. One of 0 is switched off, so with only the second set
    // there is no stage 1.
    if (!IsNull(m_zweite) && IsGroesserGleich(prozent, m_zweite)) return 2;
    return IsNull(m_erste) ? 0 : 1;
}

void Warnschwellen::Faerbe(TKostFlexReportLine::Zelle& zelle, std::uint32_t stufe) {
    // Indexed by the result of Stufe, so stufe must not exceed 2.
    constexpr std::uint32_t farben[] = {0, TKostFlexReportLine::Zelle::Gelb, TKostFlexReportLine::Zelle::Rot};
    zelle.Faerbe(farben[stufe]);
}

PtString Warnschwellen::Text(TKostKreis& kreis, std::int32_t sprache) const {
    TKostProjectImp& project = *kreis.GetProject();
    bool fremdsprachig = false;
    project.GetSprachProps(0, fremdsprachig);
    const NumberForm form = fremdsprachig && sprache == 0 ? NumberForm::English : NumberForm::Screen;
    const auto prozent = [&](double schwelle) { return StrmFmt(schwelle, form, 2).Text() + "%"; };
    return "(" + project.GetTranslation("Grenzwerte", sprache) + ": " + prozent(m_erste) + " / " +
           prozent(m_zweite) + ")";
}

// A missing value keeps the present one. With nurGesetzte a 0 does so, too; without it, a 0
// switches the threshold off.
void Warnschwellen::Read(const QZXMLItem& einstellungen, bool nurGesetzte) {
    const auto schwelle = [&](const char* name, double bisher) {
        const double neue = ConvertATOF(einstellungen.Get(name, bisher));
        return nurGesetzte && IsGleich(neue, 0) ? bisher : neue;
    };
    (void)Set(schwelle("warnprozent1", m_erste), schwelle("warnprozent2", m_zweite),
              schwelle("mindestbetrag", m_mindestbetrag));
}

void Warnschwellen::Schreibe(QZXMLItem& einstellungen) const {
    einstellungen.AddItem("warnprozent1", m_erste);
    einstellungen.AddItem("warnprozent2", m_zweite);
    einstellungen.AddItem("mindestbetrag", m_mindestbetrag);
}

} // namespace zerna

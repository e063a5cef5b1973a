/*
 * Gives a row of the plan its behaviour on top of the stored record: warning state, forecast
 * default, dependence on another row, payment spread and tax rates. What has no field of its own
 * is kept as short texts in the record's property map, parsed anew on each read and written back
 * whole. The plan text has two ways in: SetPlanInfo checks that detail and percent planning do not
 * meet, while SetBaseLineDep also tests the base row and the depth of the dependence before it
 * calls SetPlanInfo. Payment shares and tax rates each have a base value in the record and may
 * have variants in the texts, and the getters fall back to the base value.
 */
#include "rows/kostart.h"

#include "project/basiskostkreis.h"
#include "project/change.h"
#include "project/geteilt.h"
#include "project/verwendungen.h"
#include "rows/kostkennzahl.h"
#include "rows/kostkstzuschlaege.h"
#include "rows/wertart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "utilbox/textlist.h"
#include "values/formelstufen.h"

#include <algorithm>

inline namespace zerna {

namespace {

// Stands in for a stored 0 in GetDefaultPrognose and for an unknown name in SetDefaultPrognose, so
// neither leaves the row without a value type.
constexpr std::int32_t planFortsetzung = 6;
constexpr std::int32_t kundenprojekte = 6; // the detail plan whose base row is no planning base

// A fallback of -1 passes through the unsigned result as 0xFFFFFFFF and is -1 again once the
// caller casts it back, which GetPlanInfo relies on for "Detail:".
std::uint32_t NumberIn(const PtString& text, const char* marker, std::int32_t fallback = 0) {
    const auto number = text.NumberAfter(marker);
    return static_cast<std::uint32_t>(number ? number->ToInt() : fallback);
}

// July 2020 becomes 202007. The day is dropped, so comparisons of these numbers go by month, and
// the same number is the key in the tax text.
std::int32_t MonatOf(const PtDate& datum) {
    return datum.m_sJahr * 100 + datum.m_bMonat;
}

} // namespace

Status TKostArt::DeleteDBObj(TransKontext*) {
    return DeleteRecord(m_record.Get());
}

void TKostArt::SetUeberVerteilung(std::int32_t art) {
    // Any other value leaves the present setting as it is instead of clearing it.
    if (art < 0 || art > 2) return;
    // Both flags form the mask and at most one is the value, so smoothing and key exclude each
    // other and 0 clears both.
    SetFlags(Glaettung | Schluessel, art == 1 ? Glaettung : art == 2 ? Schluessel : 0);
}

double TKostArt::GetUeberZuschlag(std::uint32_t kst, TKostKStZuschlaege* zuschlaege) const {
    // GetZuschlag answers 0 when no interval covers the cost centre. A rate of 0 for a single cost
    // centre therefore cannot override the general rate of the row.
    const double zuschlag = zuschlaege ? zuschlaege->GetZuschlag(GetNummer(), kst) : 0;
    return IsNull(zuschlag) ? GetUeberZuschlag() : zuschlag;
}

std::int32_t TKostArt::GetWarnState() const {
    if (!IsKostenart()) return 0;
    // -1 goes to a revenue row without sign reversal, 1 to the other cost rows; 0 above means that
    // the row has no warning direction.
    return IsErloes() && !GetVorzUmkehr() ? -1 : 1;
}

std::int32_t TKostArt::GetDefaultPrognose() const {
    const std::int32_t wertart = Read(&::Kostenart::m_nDefaultPrognose);
    return wertart ? wertart : planFortsetzung;
}

void TKostArt::SetDefaultPrognose(std::int32_t wertart) {
    if (m_record) Art().m_nDefaultPrognose = wertart;
}

void TKostArt::SetDefaultPrognose(const PtString& wertart) {
    const std::int32_t code = GetSpalteConstIPS(wertart);
    SetDefaultPrognose(code < 0 ? planFortsetzung : code);
}

Status TKostArt::GetKontoTaxonomie(PtString& out) const {
    out = Read(&::Kostenart::m_strKontoTaxonomie);
    return Status::Done;
}

Status TKostArt::SetKontoTaxonomie(const PtString& taxonomie) {
    if (m_record) Art().m_strKontoTaxonomie = taxonomie;
    return Status::Done;
}

Status TKostArt::SetKontenBereichChanged(std::int32_t changed) {
    if (!m_changed) m_changed = m_kontenChanged = changed != 0;
    return Status::Done;
}

Status TKostArt::SetZuschlaegeChanged(std::int32_t changed) {
    // A zero leaves an earlier mark in place; this call can set the mark but not take it back.
    m_changed |= changed != 0;
    return Status::Done;
}

// --- the plan's dependence on another row: "Plan:2;BaseKoA:4711;Detail:6;DepKoA:12"

Status TKostArt::GetPlanInfo(std::int32_t& planart, std::uint32_t& basis, std::int32_t& detail,
                             std::uint32_t& abhaengige, std::int32_t refresh) const {
    // With refresh the record is read again first, so that a caller about to rewrite the text
    // starts from its current state.
    if (refresh && m_record) (void)m_record->Refresh();
    const PtString text = Property(Planinfo);
    // A row that names itself counts as naming none, which keeps the trivial loop away from those
    // who follow these numbers.
    const auto other = [&](std::uint32_t zeile) { return zeile == GetNummer() ? 0 : zeile; };
    planart = static_cast<std::int32_t>(NumberIn(text, "Plan:"));
    basis = other(NumberIn(text, "BaseKoA:"));
    // A missing detail is -1 because 0 would look like a detail number; the other three fall back
    // to 0.
    detail = static_cast<std::int32_t>(NumberIn(text, "Detail:", -1));
    abhaengige = other(NumberIn(text, "DepKoA:"));
    // The outputs are filled in either case. Callers that ignore the status work with the
    // fallbacks, which read as a row without dependence.
    return text.Contains("Plan:") || text.Contains("Detail:") ? Status::Done : Status::Failed;
}

Status TKostArt::SetPlanInfo(std::int32_t planart, std::uint32_t basis, std::int32_t detail,
                             std::uint32_t abhaengige) {
    if (!m_record) return Status::Failed;
    // Here the entry itself is removed, and Failed tells the caller that there was nothing to
    // remove.
    if (planart == OhneBasis) {
        const bool removed = m_record->m_mapPropDataExt.Remove(Planinfo);
        m_changed |= removed;
        return removed ? Status::Done : Status::Failed;
    }
    // Detail and percent planning exclude each other, so each is asked whether the present state
    // admits it before anything is written.
    const Status allowed = planart == Detailplan   ? NimmtDetailplan()
                           : planart == Prozentual ? NimmtProzente()
                                                   : Status();
    if (!allowed.Ok()) return allowed;
    PtString text = "Plan:" + PtString(planart);
    // Parts that equal the fallbacks of GetPlanInfo are left out, so reading gives the same values
    // back: plan 2 on row 4711 with detail -1 and no dependent row becomes "Plan:2;BaseKoA:4711".
    if (basis) text += ";BaseKoA:" + PtString(basis);
    if (detail != -1) text += ";Detail:" + PtString(detail);
    if (abhaengige) text += ";DepKoA:" + PtString(abhaengige);
    SetProperty(Planinfo, text);
    return Status::Done;
}

Status TKostArt::GetBaseLineDep(std::uint32_t& basis, std::int32_t& planart) const {
    std::int32_t detail = 0;
    std::uint32_t abhaengige = 0;
    (void)GetPlanInfo(planart, basis, detail, abhaengige, 0);
    // In this one detail plan the stored number is no planning base, so it is hidden here while
    // the kind of plan stays Detailplan. GetPlanInfo still returns it.
    if (planart == Detailplan && detail == kundenprojekte) basis = 0;
    return Status::Done;
}

std::vector<Nennung> TKostArt::GetNennungen() const {
    std::int32_t planart = 0, detail = 0;
    std::uint32_t basis = 0, abhaengige = 0;
    (void)GetPlanInfo(planart, basis, detail, abhaengige, 0);
    // Taken from GetPlanInfo, so the row named by the detail plan that GetBaseLineDep hides is
    // listed too. Either number may be 0 when nothing is named.
    return {{Nummernart::Zeile, basis}, {Nummernart::Zeile, abhaengige}};
}

bool TKostArt::IsProzPlanung() const {
    std::uint32_t basis = 0;
    std::int32_t planart = 0;
    (void)GetBaseLineDep(basis, planart);
    // A percent plan without a base row does not count, so it does not block detail planning
    // either.
    return basis && planart == Prozentual;
}

Status TKostArt::NimmtDetailplan() const {
    if (!IsProzPlanung()) return Status::Done;
    GetMessageQueue().Error() << "Die Kostenart " << GetNummer()
                              << " wird in Prozent einer anderen geplant und nimmt keine Detailplanung auf.";
    return Status::Failed;
}

Status TKostArt::NimmtProzente(TBasisKostKreis* kreis) const {
    std::uint32_t basis = 0;
    std::int32_t planart = 0;
    (void)GetBaseLineDep(basis, planart);
    // The row's own text is not enough: with a Kreis at hand, detail planning found there blocks
    // the percent plan as well.
    if (planart != Detailplan && !(kreis && kreis->HasDetailplanung(*this))) return Status::Done;
    // Where others share the row they may be the ones who plan it in detail.
    const Status darf = kreis ? PruefeUngeteilt(*kreis, StammZeilen, "Die Zeilen") : Status();
    // A refusal because of sharing is passed on as it is, ahead of the message about the row's own
    // detail plan.
    if (!darf.Ok()) return darf;
    GetMessageQueue().Error() << "Die Kostenart " << GetNummer()
                              << " hat eine Detailplanung und kann nicht in Prozent geplant werden.";
    return Status::Failed;
}

// Whether the plan of this row may follow that of another.
bool TKostArt::IsPlanbasis(std::uint32_t nummer, TBasisKostKreis& kreis) const {
    Ref<TKostZeile> zeile;
    // Neither the row itself nor a number that the Kreis cannot deliver can be a base.
    if (nummer == GetNummer() || !kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok())
        return false;
    // A key figure is admitted unless its formula leads back to this row, since the plan would
    // then depend on itself.
    if (const auto kennzahl = zeile.As<TKostKennZahl>())
        return kennzahl->CheckErgZlnForProzPlan({GetNummer()}, kreis).Ok();
    std::uint32_t basis = 0;
    std::int32_t planart = 0;
    // A cost row must not have a base of its own: if row 20 follows row 10, row 30 cannot follow
    // row 20. Chains can therefore grow through key figures but not from cost row to cost row.
    return zeile->IsKostenart() && zeile.As<TKostArt>()->GetBaseLineDep(basis, planart).Ok() && basis == 0;
}

Status TKostArt::SetBaseLineDep(std::int32_t planart, std::uint32_t basis, TBasisKostKreis* kreis,
                                Formelstufen* stufen) {
    std::uint32_t bisherigeBasis = 0;
    std::int32_t bisherigeArt = 0;
    (void)GetBaseLineDep(bisherigeBasis, bisherigeArt);
    // An unchanged dependence is accepted before any check, so setting it again succeeds even
    // where the checks would now refuse it.
    if (bisherigeBasis == basis && bisherigeArt == planart) return Status::Done;
    // Detail plans are entered through SetPlanInfo, which takes the detail number that is missing
    // here.
    if (planart == Detailplan) return Status::Failed;
    if (planart != OhneBasis && kreis && !IsPlanbasis(basis, *kreis)) return Status::Failed;
    if (planart == Prozentual) {
        if (const Status allowed = NimmtProzente(kreis); !allowed.Ok()) return allowed;
    }
    // Without a base the whole text is emptied, including the detail and the dependent row.
    if (planart == OhneBasis || basis == 0) {
        SetProperty(Planinfo, {});
        return Status::Done;
    }
    std::int32_t detail = 0;
    std::uint32_t abhaengige = 0;
    (void)GetPlanInfo(bisherigeArt, bisherigeBasis, detail, abhaengige, 1);
    // Detail and dependent row have just been read back because SetPlanInfo writes the text anew
    // and would lose them. The depth test below applies to percent plans and needs the Kreis.
    if (planart != Prozentual || !kreis) return SetPlanInfo(planart, basis, detail, abhaengige);
    Formelstufen eigene(*kreis);
    // A caller may hand in its own Formelstufen; otherwise one is made for this call.
    if (!stufen) stufen = &eigene;
    const PtString bisherige = Property(Planinfo);
    // The depth has to be taken before the text changes, as SindZuViele compares the new state
    // with it. A row without plan text starts from 0.
    const std::int32_t bisherigeStufen = bisherige.IsEmpty() ? 0 : stufen->Vor(*this);
    const Status set = SetPlanInfo(planart, basis, detail, abhaengige);
    if (!set.Ok() || !stufen->SindZuViele(*this, bisherigeStufen)) return set;
    // The new dependence was written in order to be measured; if it is too deep, the former text
    // is put back before ZuTief is reported.
    SetProperty(Planinfo, bisherige);
    return ZuTief;
}

// --- payment

void TKostArt::SetLiquid(bool liquid) {
    // Switching on clears the flag and nothing more. Tax rate, shares and tax table wiped by an
    // earlier switching off do not come back.
    if (liquid) return SetFlag2(NichtLiquid, false);
    // Equality, not a bit test: a row that has further flags beside NichtLiquid still goes through
    // the clearing below.
    if (!m_record || Art().m_ulFlags2 == NichtLiquid) return;
    // The whole field is replaced, so FesteMonate is gone as well, in keeping with the shares that
    // are zeroed next.
    Change(&::Kostenart::m_ulFlags2, NichtLiquid);
    Art().m_dSteuersatz = 0;
    Art().m_dLiquidSofort = 0;
    std::ranges::fill(Art().m_dLiquidMonat, 0);
    SetProperty(Steuertabelle, {});
}

// The share that is paid at once is stored minus 100.
Status TKostArt::GetLiquidKey(double& sofort, double* monate, std::int32_t& feste, std::int32_t alternative,
                              std::int32_t startMonat) const {
    if (!m_record) return Status::Failed;
    double anteile[12];
    // The values of the plan are the start; an alternative replaces them if it has a text of its
    // own.
    double rest = Art().m_dLiquidSofort;
    if (alternative && HasLiquidKey(alternative))
        (void)LiquidKeyFromString(Property(LiquidKeyId(alternative)), rest, anteile);
    else
        std::ranges::copy(Art().m_dLiquidMonat, anteile);
    // A stored 0 means 100 percent at once and -30 means 70, so a record full of zeros is paid
    // immediately.
    sofort = rest + 100;
    feste = (Art().m_ulFlags2 & FesteMonate) != 0;
    // Fixed shares belong to calendar months and are turned so that the start month comes first:
    // with startMonat 3, monate[0] takes share 3 and monate[9] takes share 0. The double modulo
    // keeps a negative month in range, -1 becoming 11.
    const std::int32_t erster = feste ? (startMonat % 12 + 12) % 12 : 0;
    for (std::int32_t monat = 0; monat < 12; ++monat) monate[monat] = anteile[(monat + erster) % 12];
    return Status::Done;
}

void TKostArt::SetLiquidKey(double sofort, const double* monate, std::int32_t feste,
                            std::int32_t alternative) {
    if (!m_record) return;
    const double rest = sofort - 100;
    // Alternative 0 is the plan itself and lives in the record's fields. FesteMonate is set on
    // this path alone, and GetLiquidKey applies that one flag to the alternatives too.
    if (alternative == 0) {
        Change(&::Kostenart::m_dLiquidSofort, rest);
        if (!std::equal(monate, monate + 12, Art().m_dLiquidMonat)) {
            std::copy_n(monate, 12, Art().m_dLiquidMonat);
            m_changed = true;
        }
        SetFlag2(FesteMonate, feste != 0);
        return;
    }
    // An alternative equal to the plan gets an empty text instead of a copy that would stay behind
    // when the plan changes.
    const bool wieImPlan =
        IsNull(rest - Art().m_dLiquidSofort) && std::equal(monate, monate + 12, Art().m_dLiquidMonat,
                                                           [](double a, double b) { return IsNull(a - b); });
    PtString text;
    if (!wieImPlan) (void)LiquidKeyToString(text, rest, monate);
    SetProperty(LiquidKeyId(alternative), text);
}

std::vector<std::int32_t> TKostArt::GetLiquidAlternativen() const {
    std::vector<std::int32_t> alternativen;
    if (!m_record) return alternativen;
    const auto& texte = m_record->m_mapPropDataExt;
    // The alternatives lie strictly between the two keys: upper_bound passes over Zahlungsweise
    // itself and lower_bound stops before Steuertabelle. The key Zahlungsweise + 3 yields 3, and
    // the list comes out ascending.
    for (auto text = texte.upper_bound(Zahlungsweise); text != texte.lower_bound(Steuertabelle); ++text)
        alternativen.push_back(static_cast<std::int32_t>(text->first - Zahlungsweise));
    return alternativen;
}

Status TKostArt::DeleteSimulation(std::int32_t alternative) {
    if (m_record) m_record->m_mapPropDataExt.Remove(LiquidKeyId(alternative));
    return Status::Done;
}

Status LiquidKeyToString(PtString& text, double rest, const double* monate) {
    text = {};
    // Months with a zero share are left out, while M0 is written in any case. A rest of -30 with
    // 30 in the second month gives "M2=30.00;M0=-30.00". Without monate just M0 is written.
    for (int monat = 1; monate && monat <= 12; ++monat) {
        if (!IsNull(monate[monat - 1]))
            text += "M" + PtString(monat) + "=" + Fest(monate[monat - 1], 2) + ";";
    }
    text += "M0=" + Fest(rest, 2);
    return Status::Done;
}

Status LiquidKeyFromString(const PtString& text, double& rest, double* monate) {
    // Everything is zeroed first because the text omits months without a share.
    rest = 0;
    std::fill_n(monate, 12, 0);
    for (const PtString& teil : text.Split(';')) {
        if (!teil.StartsWith("M")) continue;
        const std::int32_t monat = teil.Mid(1).ToInt();
        const double wert = AtofC(teil.Mid(teil.Find("=") + 1).Utf8());
        // M0 carries the rest and M1 to M12 go to index 0 to 11. Another number is reported and
        // skipped, and the remaining parts still count.
        if (monat == 0)
            rest = wert;
        else if (monat > 0 && monat <= 12)
            monate[monat - 1] = wert;
        else
            GetMessageQueue().Error() << "DB Fehler: Liquiditätswirksamkeit";
    }
    return Status::Done;
}

// --- VAT: "201901:19.00;202007:16.00"

std::vector<TKostArt::TaxValidity> TKostArt::Steuersaetze() const {
    std::vector<TaxValidity> saetze;
    // A row that is not liquid has no dated rates, whatever its text holds.
    const PtString text = IsLiquid() ? Property(Steuertabelle) : PtString();
    for (const PtString& teil : text.Split(';')) {
        const std::int32_t doppelpunkt = teil.Find(":");
        // Parts without a colon or with nothing after it are passed over, among them an empty
        // part.
        if (doppelpunkt < 0 || doppelpunkt + 1 == teil.Length()) continue;
        const std::int32_t monat = teil.ToInt();
        saetze.push_back({PtDate(monat / 100, monat % 100, 0), AtofC(teil.Mid(doppelpunkt + 1).Utf8())});
    }
    return saetze;
}

Status TKostArt::GetSteuerPer(double& satz, const PtDate& datum) const {
    const std::vector<TaxValidity> saetze = Steuersaetze();
    satz = Read(&::Kostenart::m_dSteuersatz);
    // Relies on the ascending order that SetSteuersaetze stores: the last rate already begun wins.
    // With "201901:19.00;202007:16.00", March 2020 gives 19, August 2020 gives 16 and 2018 keeps
    // the record's base rate.
    for (const TaxValidity& gueltig : saetze) {
        if (MonatOf(gueltig.ab) <= MonatOf(datum)) satz = gueltig.satz;
    }
    // Failed means that there are no dated rates; satz then holds the base rate and can still be
    // used.
    return saetze.empty() ? Status::Failed : Status::Done;
}

Status TKostArt::GetSteuerBindung(double& satz, PtDate& ab, std::int32_t index) const {
    satz = Read(&::Kostenart::m_dSteuersatz);
    ab = PtDate(0);
    // Index 0 is the undated base rate, and 1 up to the number of entries are the dated ones,
    // hence the index - 1 below.
    if (index == 0) return Status::Done;
    const std::vector<TaxValidity> saetze = Steuersaetze();
    if (index < 0 || index > std::ssize(saetze)) return Status::Failed;
    satz = saetze[static_cast<std::size_t>(index - 1)].satz;
    ab = saetze[static_cast<std::size_t>(index - 1)].ab;
    return Status::Done;
}

void TKostArt::SetSteuersaetze(const std::vector<TaxValidity>& saetze) {
    if (!m_record) return;
    std::vector<TaxValidity> datiert;
    // Entry 0 is the base rate, whose date is ignored; the dated ones start at 1, matching
    // GetSteuerBindung.
    for (std::size_t i = 1; i < saetze.size(); ++i) {
        const PtDate& ab = saetze[i].ab;
        const auto sameMonth = [&](const TaxValidity& other) { return other.ab.SameMonth(ab); };
        // Entries without year or month are dropped, and of several in one month the first is
        // kept.
        if (ab.m_sJahr > 0 && ab.m_bMonat > 0 && std::ranges::none_of(datiert, sameMonth))
            datiert.push_back(saetze[i]);
    }
    // GetSteuerPer takes the last match, so the order of the text decides which rate applies.
    std::ranges::sort(datiert, {}, [](const TaxValidity& satz) { return MonatOf(satz.ab); });
    if (!saetze.empty() && !IsNull(saetze.front().satz - Art().m_dSteuersatz))
        SetSteuersatz(saetze.front().satz);
    PtString text;
    for (const TaxValidity& satz : datiert)
        AddPart(text, PtString(MonatOf(satz.ab)) + ":" + Fest(satz.satz, 2));
    SetProperty(Steuertabelle, text);
}

} // namespace zerna

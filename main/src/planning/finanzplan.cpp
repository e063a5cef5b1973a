/*
 * Turns loans into debt, repayment and interest by month and year. A loan works out its repayment
 * schedule when first asked and drops it when SetDarlehen brings new terms. SummeIm adds up the
 * schedules for a month, and the plan values and the lists of months and years build on it, while
 * new borrowings are summed separately. Rates, interest and special repayments that change by
 * month travel as typed records, to storage as well as to files, and Nimm sorts them back into the
 * loan. In a file the line of a loan must come before its data lines, which find it by number.
 */
#include "planning/finanzplan.h"

#include "planning/planzeile.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

#include <algorithm>

inline namespace zerna {

namespace {

// A loan with neither of the first two is of the remaining kind. The third is stored inverted: a
// loan without it counts as liquid.
constexpr std::uint32_t istTilgung = 0x1, istFaelligkeit = 0x2, nichtLiquid = 0x4; // of the flags of a loan

// The position is the value of Darlehen::Art: NameOf indexes with it, and LiesZeile turns the
// position found back into the kind. Both the order and the names must therefore stay as they are,
// or files are read wrongly.
constexpr const char* artnamen[] = {"Annuitätendarlehen", "Tilgungsdarlehen", "Fälligkeitsdarlehen"};

// --- what changes by month, as records and files hold it

enum Datenart : std::uint16_t {
    // These numbers are stored. IsZins takes all below RateAbMonat for interest, so a new kind
    // that isn't interest needs a number from 10 on.
    ZinsAbMonat = 0,
    ZinsImmer = 1,
    RateAbMonat = 10,
    RateImmer = 11,
    Sondertilgung = 12,
};
bool IsZins(const KostDetailwert& wert) {
    return wert.m_wArt < RateAbMonat;
}

std::vector<KostDetailwert> DatenOf(const Darlehen& darlehen) {
    std::vector<KostDetailwert> daten;
    // An empty month as key means that the value holds at all times, and selects the second kind.
    // A rate of 500 without a month becomes kind 11, one of 600 from March becomes kind 10 with
    // that month. Special repayments have just one kind, so it is passed twice.
    const auto schreibe = [&](const std::map<TMonatJahr, double>& werte, Datenart abMonat, Datenart immer) {
        for (const auto& [monat, wert] : werte)
            daten.push_back({monat.IsEmpty() ? immer : abMonat, monat.Datum(), wert});
    };
    schreibe(darlehen.Raten(), RateAbMonat, RateImmer);
    schreibe(darlehen.sondertilgungen, Sondertilgung, Sondertilgung);
    schreibe(darlehen.zinssaetze, ZinsAbMonat, ZinsImmer);
    return daten;
}

// Without its month a value says nothing, unless it always holds. Of several for a month the first one
// counts.
void Nimm(Darlehen& darlehen, const KostDetailwert& wert) {
    const bool immer = wert.m_wArt == ZinsImmer || wert.m_wArt == RateImmer;
    const TMonatJahr monat = immer ? TMonatJahr() : TMonatJahr(wert.m_dateDatum);
    if (!immer && monat.IsEmpty()) return;
    // Special repayments are the exception: 1000 and 500 in the same month add up to 1500. For
    // rates and interest emplace leaves an existing entry alone.
    if (wert.m_wArt == Sondertilgung)
        darlehen.sondertilgungen[monat] += wert.m_dWert;
    else
        (IsZins(wert) ? darlehen.zinssaetze : darlehen.raten).emplace(monat, wert.m_dWert);
}

} // namespace

// --- a loan

void TKostDetailFinanz::SetDarlehen(const Darlehen& darlehen) {
    m_darlehen = darlehen;
    // If the loan doesn't end after the month it is taken up, there is no term at whose end a debt
    // could remain.
    if (darlehen.ende <= darlehen.aufnahme) m_darlehen.restschuld = false;
    m_plan.reset();
}

const Tilgungsplan& TKostDetailFinanz::GetTilgungsplan() const {
    // Worked out once and then kept. The reference returned holds only until the next SetDarlehen.
    if (!m_plan) m_plan.emplace(m_darlehen);
    return *m_plan;
}

const char* TKostDetailFinanz::NameOf(Darlehen::Art art) {
    return artnamen[art];
}

// Without a fixed end the loan runs until the last month of its schedule. If the schedule is
// empty, the end as entered is all there is.
TMonatJahr TKostDetailFinanz::GetLaufzeit() const {
    const std::vector<DarlehenRate>& monate = GetTilgungsplan().Monate();
    return m_darlehen.EndetFest() || monate.empty() ? m_darlehen.ende : monate.back().monat;
}

void TKostDetailFinanz::GetValues(const Detailwerte& werte) {
    Darlehen darlehen;
    if (werte.Hat(istTilgung)) darlehen.art = Darlehen::Tilgung;
    // Comes second, so it wins if both flags are set.
    if (werte.Hat(istFaelligkeit)) darlehen.art = Darlehen::Faelligkeit;
    const PtDate ende = ReadDate(werte.Lies("Laufzeit"));
    darlehen.betrag = ConvertATOF(werte.Lies("Betrag"));
    darlehen.aufnahme = TMonatJahr(ReadDate(werte.Lies("Datum")));
    darlehen.disagio = ConvertATOF(werte.Lies("Disagio"));
    darlehen.ende = TMonatJahr(ende);
    // The day of the stored end isn't a day but a flag: 1 means that a debt may remain at the end,
    // 0 that none does. PutValues writes it the same way.
    darlehen.restschuld = ende.m_bTag != 0;
    darlehen.zahlweise = static_cast<std::uint32_t>(werte.Lies("Zahlweise").ToInt());
    for (const KostDetailwert& wert : werte.daten) Nimm(darlehen, wert);
    SetDarlehen(darlehen);
    m_liquid = !werte.Hat(nichtLiquid);
    m_konto = werte.konto;
}

void TKostDetailFinanz::PutValues(Detailwerte& werte) const {
    werte.Setze(istTilgung, m_darlehen.art == Darlehen::Tilgung);
    werte.Setze(istFaelligkeit, m_darlehen.art == Darlehen::Faelligkeit);
    werte.Setze(nichtLiquid, !m_liquid);
    // Cleared first, so that only the settings written below remain.
    werte.einstellungen.clear();
    werte.Setze("Betrag", ConvertFTOA(m_darlehen.betrag));
    werte.Setze("Datum", StrmFmt(m_darlehen.aufnahme.Datum(), 7).Text());
    werte.Setze("Disagio", ConvertFTOA(m_darlehen.disagio));
    const std::int32_t tag = m_darlehen.restschuld ? 1 : 0; // which is how it is stored
    // Stores the end as worked out, so a loan without a fixed end gets the last month of its
    // schedule here.
    werte.Setze("Laufzeit", StrmFmt(GetLaufzeit().Datum(tag), 2).Text());
    werte.Setze("Zahlweise", m_darlehen.zahlweise);
    werte.daten = DatenOf(m_darlehen);
    werte.konto = m_konto;
}

// Complains only about a loan that has an amount and a month but is not paid back. One still
// without amount or month passes, as there is nothing to work out yet.
Status TKostDetailFinanz::Pruefe() const {
    if (m_darlehen.betrag <= 0 || m_darlehen.aufnahme.IsEmpty() || m_darlehen.WirdGetilgt())
        return Status::Done;
    GetMessageQueue().Error() << "Das Darlehen " << GetNummer() << " " << GetBezeichnung()
                              << " hat weder eine Laufzeit noch eine Rate.";
    return Status::Failed;
}

// --- all loans of a plan

DarlehenRate TKostDetailFinanzPlng::SummeIm(TMonatJahr monat) const {
    DarlehenRate summe{monat, DarlehenRate::Zahlung, 0, 0, 0};
    for (const Ref<TKostDetailFinanz>& item : Alle<TKostDetailFinanz>()) {
        const Tilgungsplan& plan = item->GetTilgungsplan();
        // The interest due on taking up the loan is held apart from the monthly rates, so it is
        // added even if the schedule has no rate for that month.
        if (plan.Aufnahme().monat == monat) summe.zins += plan.Aufnahme().zins;
        if (const DarlehenRate* const rate = plan.Find(monat)) {
            summe.stand += rate->stand;
            summe.tilgung += rate->tilgung;
            summe.zins += rate->zins;
        }
    }
    // Rounded once after adding, not loan by loan. It also turns tiny remainders into a true zero,
    // which Monate relies on when it compares the debt with 0.
    for (double* const betrag : {&summe.stand, &summe.tilgung, &summe.zins}) Runde(*betrag);
    return summe;
}

double TKostDetailFinanzPlng::AufgenommenIm(TMonatJahr monat, bool nurLiquide) const {
    double summe = 0;
    for (const Ref<TKostDetailFinanz>& item : Alle<TKostDetailFinanz>())
        if (item->GetDarlehen().aufnahme == monat && (item->IsLiquid() || !nurLiquide))
            summe += item->GetDarlehen().betrag;
    return Gerundet(summe);
}

double TKostDetailFinanzPlng::Betrag(std::int32_t art, TMonatJahr monat) const {
    // Borrowings aren't part of the monthly sums, and as a plan value only the liquid ones count.
    if (art == Aufnahme) return AufgenommenIm(monat, true);
    const DarlehenRate summe = SummeIm(monat);
    switch (art) {
    case Zins:
        return summe.zins;
    case Tilgung:
        return summe.tilgung;
    case Restschuld:
        return summe.Restschuld();
    default:
        return 0;
    }
}

// Plans of the kind Darlehen show their amounts with the opposite sign. GetWerte below hands out
// the same amounts without this change.
double TKostDetailFinanzPlng::GetWert(std::int32_t art, TMonatJahr monat) const {
    return (GetArt() == Detailplanart::Darlehen ? -1 : 1) * Betrag(art, monat);
}

TKostDetailPlan::Monatswerte TKostDetailFinanzPlng::GetWerte(std::int32_t art, const TKostWJ& wj) {
    return ImJahr(wj, [&](TMonatJahr monat) { return Betrag(art, monat); });
}

// At least 30 years, so that a loan is seen to its end, and as long as the unit lives.
std::vector<DarlehenRate> TKostDetailFinanzPlng::Monate(Horizont horizont) const {
    const auto& alleWJ = GetKreis().AlleWJ();
    // Needs at least one year in the unit.
    const std::int32_t erstes = alleWJ.front()->GetBeginn().m_sJahr;
    // With five years from 2024 on this gives 12, so the months run to December 2036. For
    // Horizont::Planung it becomes 30, and they run to December 2054.
    std::int32_t jahre = static_cast<std::int32_t>(alleWJ.size()) + 7;
    if (horizont == Horizont::Planung) jahre = std::max(jahre, 30);
    std::vector<DarlehenRate> monate;
    for (TMonatJahr monat(erstes, 1); monat <= TMonatJahr(erstes + jahre, 12); monat += 1)
        monate.push_back(SummeIm(monat));
    const auto hatSchuld = [](const DarlehenRate& monat) { return monat.stand != 0; };
    // Cuts the months behind the last one with debt, then those before the first. Months without
    // debt in between stay. If no month has any, base() is the beginning and the list ends up
    // empty.
    monate.erase(std::find_if(monate.rbegin(), monate.rend(), hatSchuld).base(), monate.end());
    monate.erase(monate.begin(), std::ranges::find_if(monate, hatSchuld));
    return monate;
}

std::vector<DarlehenRate> TKostDetailFinanzPlng::Jahre(Horizont horizont) const {
    std::vector<DarlehenRate> jahre;
    for (const DarlehenRate& monat : Monate(horizont)) {
        // The first month with debt in a year brings its opening debt; later months add what is
        // borrowed in them, liquid or not. With 1000 in January and 500 taken up in May the year
        // shows 1500. Repayment and interest start at 0, as Addiere runs for the first month too.
        if (jahre.empty() || jahre.back().monat.Datum().m_sJahr != monat.monat.Datum().m_sJahr)
            jahre.push_back({monat.monat, DarlehenRate::Jahr, monat.stand, 0, 0});
        else
            jahre.back().stand += AufgenommenIm(monat.monat, false);
        jahre.back().Addiere(monat);
    }
    return jahre;
}

Status TKostDetailFinanzPlng::GetDetailItems(std::vector<TKostDetailItemInfo>& out, TMonatJahr monat,
                                             std::uint32_t zeile) const {
    const bool aufnahmen = zeile == Liquizeile::Darlehensaufnahme || zeile == Liquizeile::GewaehrteDarlehen;
    const bool tilgungen = zeile == Liquizeile::Tilgung || zeile == Liquizeile::ErhalteneTilgung;
    if (!aufnahmen && !tilgungen) return Status::Failed;
    for (const Ref<TKostDetailFinanz>& item : Alle<TKostDetailFinanz>()) {
        const Darlehen& darlehen = item->GetDarlehen();
        // A borrowing is listed only if it is liquid and falls in this month. For repayments
        // liquidity isn't asked.
        if (aufnahmen && (!item->IsLiquid() || darlehen.aufnahme != monat)) continue;
        const DarlehenRate* const rate = aufnahmen ? nullptr : item->GetTilgungsplan().Find(monat);
        // Behind this line rate is set whenever repayments are wanted, which the end of the loop
        // depends on.
        if (!aufnahmen && (!rate || IsNull(rate->tilgung))) continue;
        TKostDetailItemInfo& info = out.emplace_back(InfoOf(*item));
        info.betrag = darlehen.betrag;
        if (aufnahmen) continue;
        info.aufnahme = darlehen.aufnahme.Datum();
        info.ende = item->GetLaufzeit().Datum();
        info.tilgung = rate->tilgung;
        info.restschuld = rate->Restschuld();
    }
    return Status::Done;
}

// --- files: a line for each loan, followed by one for each value that changes by month

namespace {

using Zeilenart = std::pair<const char*, Datenart>;
// LiesZeile tells data lines from loans by this prefix, so no name of a loan kind may begin with
// it.
constexpr const char* datenzeile = "XZ"; // begins each of them
// Used in both directions. Each Datenart needs its entry, as Dateizeilen uses what it finds
// without asking whether there was one.
constexpr Zeilenart datenzeilen[] = {{"XZI0", ZinsAbMonat},
                                     {"XZI1", ZinsImmer},
                                     {"XZA0", RateAbMonat},
                                     {"XZA1", RateImmer},
                                     {"XZA2", Sondertilgung}};

} // namespace

std::vector<std::vector<PtString>> TKostDetailFinanzPlng::Dateizeilen() {
    std::vector<std::vector<PtString>> zeilen;
    for (const Ref<TKostDetailFinanz>& item : Alle<TKostDetailFinanz>()) {
        const Darlehen& darlehen = item->GetDarlehen();
        // The payment code is split into two columns, the last digit for repayment and the rest
        // for interest: 12 is written as 2 and 1. LiesZeile looks the pair up again.
        zeilen.push_back({item->GetNummer(), TKostDetailFinanz::NameOf(darlehen.art), item->GetBezeichnung(),
                          Planzeile::AlsMonat(darlehen.aufnahme.Datum()),
                          Planzeile::AlsBetrag(darlehen.betrag), Planzeile::AlsBetrag(darlehen.disagio),
                          darlehen.zahlweise % 10, darlehen.zahlweise / 10,
                          Planzeile::AlsMonat(item->GetLaufzeit().Datum()), darlehen.restschuld ? "1" : "0",
                          item->IsLiquid() ? "1" : "0", item->GetKommentar()});
        for (const KostDetailwert& wert : DatenOf(darlehen)) {
            // As wide as the line before it, with the fields not set below left empty.
            std::vector<PtString>& felder = zeilen.emplace_back(zeilen.back().size());
            felder[0] = item->GetNummer();
            felder[1] = std::ranges::find(datenzeilen, wert.m_wArt, &Zeilenart::second)->first;
            felder[3] = Planzeile::AlsMonat(wert.m_dateDatum);
            felder[4] = Planzeile::AlsBetrag(wert.m_dWert);
        }
    }
    return zeilen;
}

Status TKostDetailFinanzPlng::LiesZeile(const Planzeile& zeile) {
    const auto monat = zeile.Monat("AufnDat");
    const auto betrag = zeile.Betrag("Betrag");
    if (!monat || !betrag) return Status::Failed;
    const PtString artname = zeile.Text("Art");
    // Month and amount are read before this because both sorts of line have them. Kind 0 only
    // fills the place until LiesDatenzeile sets the real one.
    if (artname.StartsWith(datenzeile)) return LiesDatenzeile(zeile, {0, *monat, *betrag});

    const auto disagio = zeile.Betrag("Disagio");
    const auto tilgung = zeile.Nummer("Tilgung");
    const char* const zinsspalte = GetArt() == Detailplanart::Darlehen ? "Verzinsung" : "Zinszahlg";
    const auto zins = zeile.Nummer(zinsspalte);
    const auto ende = zeile.Monat("Laufzeit");
    if (!disagio || !tilgung || !zins || !ende) return Status::Failed;
    const auto art = std::ranges::find(artnamen, artname);
    if (art == std::end(artnamen))
        return zeile.Beanstande("Konnte die Art " + artname + " " + MerkmaleOf(GetArt()).name + " " +
                                zeile.Text("Nr") + " nicht zuordnen.");
    const Zahlweise* const zahlweise = Zahlweise::Find(*tilgung, *zins);
    if (!zahlweise)
        return zeile.Beanstande("Tilgung " + PtString(*tilgung) + " mit " + zinsspalte + " " +
                                PtString(*zins) + " gibt es nicht.");
    // Created only after all columns have been understood, so a rejected line leaves no
    // half-filled loan behind.
    const auto item = CreateItem(zeile).As<TKostDetailFinanz>();
    if (!item) return Status::Failed;
    // The missing month is reported, but the loan is still taken in.
    if (monat->IsEmpty() && !IsNull(*betrag)) zeile.Vermisse("AufnDat");
    item->SetDarlehen({.art = static_cast<Darlehen::Art>(art - artnamen),
                       .betrag = *betrag,
                       .aufnahme = TMonatJahr(*monat),
                       .disagio = *disagio,
                       .zahlweise = zahlweise->code,
                       .ende = TMonatJahr(*ende),
                       .restschuld = zeile.Text("Restschuld").ToInt() != 0});
    item->SetLiquid(zeile.Text("Liq-Kz").ToInt() != 0);
    return Status::Done;
}

// Behind the line of its loan.
Status TKostDetailFinanzPlng::LiesDatenzeile(const Planzeile& zeile, KostDetailwert wert) {
    const std::optional<std::uint32_t> nummer = zeile.Nummer("Nr");
    auto* const item = nummer ? dynamic_cast<TKostDetailFinanz*>(Get(*nummer)) : nullptr;
    if (!item) return zeile.Beanstande("Der Zinssatz oder die Rate gehört zu keinem Darlehen.");
    const PtString name = zeile.Text("Art");
    const auto* const art = std::ranges::find(datenzeilen, name, &Zeilenart::first);
    if (art == std::end(datenzeilen))
        return zeile.Beanstande("\"" + name + "\" ist keine Art von Zinssätzen oder Raten.");
    wert.m_wArt = art->second;
    // Nimm would silently drop such a value, so it is reported here first.
    if (wert.m_dateDatum.IsEmpty() && wert.m_wArt != ZinsImmer && wert.m_wArt != RateImmer)
        return zeile.Beanstande(name + " gilt ab einem Monat, und in AufnDat steht keiner.");
    // Changes a copy and hands it back through SetDarlehen, so that a schedule already worked out
    // is dropped.
    Darlehen darlehen = item->GetDarlehen();
    Nimm(darlehen, wert);
    item->SetDarlehen(darlehen);
    return Status::Done;
}

} // namespace zerna

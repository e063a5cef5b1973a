/*
 * Plans the purchase and the depreciation of assets. Each TKostDetailInvest keeps its asset in
 * m_gut and works out the monthly schedule on demand in Rechne; TKostDetailInvestPlng sums these
 * schedules by month and by year. For depreciation by use the asset turns back to the plan, which
 * supplies the monthly quantities of a row and a counter that shows whether they may have changed.
 * Assets are kept in two forms: named settings in GetValues and PutValues, and file lines in
 * LiesZeile and Dateizeilen, where special depreciation follows its asset on lines of its own.
 */
#include "planning/investitionsplan.h"

#include "fwcore/tmandant.h"
#include "planning/planzeile.h"
#include "plansaetze.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostzeile.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"
#include "values/wertecontent.h"
#include "values/wertquelle.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr std::uint32_t ohneAusgabe = 0x1; // of the flags of an asset
// In the order of AfaArt: LiesZeile casts the position of a name found here to the enum, and
// NameOf goes the other way without checking the range.
constexpr std::array afaArten{"linear", "verbrauchsabh.", "degressiv"};
constexpr const char* zeileBezug = "ZeileBezug";
constexpr const char* sonderzeile = "XF"; // in the place of an asset's number

// One of the first codes, else the one that there is.
template<class T> void Nimm(T& code, const PtString& text) {
    const std::optional<std::uint32_t> zahl = ParseNumber32(text);
    // A 5, or a text that is no number, leaves code untouched, so a default set before the call
    // survives. The limit also keeps NameOf inside afaArten.
    if (zahl && *zahl <= 2) code = static_cast<T>(*zahl);
}

bool HatZeile(TKostKreis& kreis, std::uint32_t nummer) {
    Ref<TKostZeile> zeile;
    return nummer && kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok();
}

} // namespace

// --- an asset

const char* TKostDetailInvest::NameOf(AfaArt art) {
    return afaArten[static_cast<std::size_t>(art)];
}

PtString TKostDetailInvest::GetAuswertungsNummer() const {
    if (IsNull(m_anlage)) return GetNummer();
    const PtString nummer = Fest(m_anlage, 0);
    return m_zusatz ? nummer + " / " + PtString(m_zusatz) : nummer;
}

const Abschreibungsplan& TKostDetailInvest::Rechne() const {
    const bool nachVerbrauch = m_gut.art == AfaArt::Verbrauch;
    const std::uint64_t stand = nachVerbrauch ? m_plan.Mengenstand() : 0;
    // Only depreciation by use depends on values outside the asset, so only it compares a live
    // counter; the other kinds use 0 and keep their result while m_abschreibung is filled. A
    // recalculation replaces the object, so a reference returned earlier must not be held across
    // it.
    if (!m_abschreibung || m_mengenstand != stand) {
        m_abschreibung.emplace(m_gut, nachVerbrauch ? m_plan.Verbrauch(m_bezugszeile) : nullptr);
        m_mengenstand = stand;
    }
    return *m_abschreibung;
}

double TKostDetailInvest::GetWert(std::int32_t art, TMonatJahr monat) const {
    using Plan = TKostDetailInvestPlng;
    if (art == Plan::Afa || art == Plan::Restwert) {
        const AbschreibRate* const rate = Rechne().Find(monat);
        if (!rate) return 0;
        return art == Plan::Afa ? rate->regulaer : rate->Restwert();
    }
    // Depreciation is given above even for an asset without expense. The kinds below exist in the
    // month of purchase alone: 10000 at 19 percent gives 10000 net, 1900 tax and 11900 gross
    // there, and 0 in other months.
    if (!m_ausgabe || m_gut.anschaffung != monat) return 0;
    const double vorsteuer = Gerundet(m_gut.betrag * m_vorsteuer / 100);
    switch (art) {
    case Plan::Ausgabe:
        return m_gut.betrag;
    case Plan::AusgabeBrutto:
        return m_gut.betrag + vorsteuer;
    case Plan::Vorsteuer:
        return vorsteuer;
    default:
        return 0;
    }
}

void TKostDetailInvest::GetValues(const Detailwerte& werte) {
    // Starting from a fresh asset keeps special depreciation of an earlier read out, and lets
    // codes that Nimm refuses fall back to the defaults of Anlagegut.
    Setze(m_gut, Anlagegut());
    m_anlage = ConvertATOF(werte.Lies("ANLNummer"));
    m_zusatz = werte.Lies("ANLZusNummer").ToInt();
    m_gut.betrag = ConvertATOF(werte.Lies("Betrag"));
    m_vorsteuer = ConvertATOF(werte.Lies("Vorsteuer"));
    m_gut.anschaffung = TMonatJahr(ReadDate(werte.Lies("Datum")));
    Nimm(m_gut.beginn, werte.Lies("AfaBeginn"));
    Nimm(m_gut.art, werte.Lies("AfaArt"));
    // PutValues writes the percentage for degressive assets only, so it is often missing; the
    // default then has to stay instead of being overwritten from an empty text.
    if (const PtString prozent = werte.Lies("DegressivProz"); !prozent.IsEmpty())
        m_gut.degressivProz = ConvertATOF(prozent);
    m_gut.nutzdauer = ConvertATOF(werte.Lies("Nutzdauer"));
    m_bezugszeile = static_cast<std::uint32_t>(werte.Lies(zeileBezug).ToInt());
    m_konto = werte.konto;
    m_ausgabe = !werte.Hat(ohneAusgabe);
    for (const KostDetailwert& wert : werte.daten)
        if (!wert.m_dateDatum.IsEmpty())
            m_gut.sonderabschreibungen.emplace(TMonatJahr(wert.m_dateDatum), wert.m_dWert);
}

void TKostDetailInvest::PutValues(Detailwerte& werte) const {
    const auto code = [](auto wert) { return PtString(static_cast<std::int32_t>(wert)); };
    // Cleared first because some settings below are written only under a condition: an asset
    // number that was taken away would otherwise stay behind.
    werte.einstellungen.clear();
    if (!IsNull(m_anlage) || m_zusatz) {
        werte.Setze("ANLNummer", ConvertFTOA(m_anlage));
        werte.Setze("ANLZusNummer", m_zusatz);
    }
    werte.Setze("Betrag", ConvertFTOA(m_gut.betrag));
    werte.Setze("Vorsteuer", ConvertFTOA(m_vorsteuer));
    werte.Setze("Datum", StrmFmt(m_gut.anschaffung.Datum(), 7).Text());
    werte.Setze("AfaBeginn", code(m_gut.beginn));
    werte.Setze("AfaArt", code(m_gut.art));
    if (m_gut.art == AfaArt::Degressiv) werte.Setze("DegressivProz", ConvertFTOA(m_gut.degressivProz));
    werte.Setze("Nutzdauer", ConvertFTOA(m_gut.nutzdauer));
    // GetAnlagenNach searches for this setting as the same Setze builds it, so key and form have
    // to stay alike in both places.
    werte.Setze(zeileBezug, m_bezugszeile);
    werte.konto = m_konto;
    werte.Setze(ohneAusgabe, !m_ausgabe);
    werte.daten.clear();
    for (const auto& [monat, betrag] : m_gut.sonderabschreibungen)
        werte.daten.push_back({0, monat.Datum(), betrag});
}

// --- all assets

double TKostDetailInvestPlng::GetWert(std::int32_t art, TMonatJahr monat) const {
    double summe = 0;
    for (const Ref<TKostDetailInvest>& anlage : Alle<TKostDetailInvest>())
        summe += anlage->GetWert(art, monat);
    return Gerundet(summe);
}

TKostDetailPlan::Monatswerte TKostDetailInvestPlng::GetWerte(std::int32_t art, const TKostWJ& wj) {
    return ImJahr(wj, [&](TMonatJahr monat) { return GetWert(art, monat); });
}

std::uint64_t TKostDetailInvestPlng::Mengenstand() const {
    const TMandant& mandant = *GetKreis().GetProject()->GetMandant();
    // The sum serves as a stamp: while the counters only rise, a change in one gives a new sum and
    // makes Rechne calculate afresh.
    return mandant.GetBase().Changes() + mandant.GetKanzleiBase().Changes() + Wertauflage::Changes();
}

// After the last fiscal year each calendar month goes on with its last quantity.
Abschreibungsplan::Verbrauch TKostDetailInvestPlng::Verbrauch(std::uint32_t zeile) const {
    return [this, zeile](TMonatJahr monat) {
        // If the last fiscal year ends in December of year 3, March of year 5 steps back twice by
        // 12 months and takes the quantity of March of year 3.
        const TMonatJahr letzter(GetKreis().AlleWJ().back()->GetEnde());
        while (monat > letzter) monat += -12;
        Ref<TKostWJ> wj;
        if (!GetKreis().GetKostWJAt(monat.Datum(1), wj.Out()).Ok()) return 0.0;
        Ref<TKostErgebnis> ergebnis;
        (void)wj->GetWerteContent()->GetErgebnisWerte(
            ergebnis.Out(), zeile, GetOrt().kst,
            {.alternative = GetOrt().alternative,
             .wertart = m_mengen == Mengen::Ist ? ::Wertart::Ist : ::Wertart::Plan});
        double menge = 0;
        // The element counts from the start of the fiscal year: when that is July, September is 2.
        // Without a result the quantity stays 0.
        if (ergebnis)
            (void)ergebnis->GetElementWert(menge, TKostElementWerte::ZeileMenge,
                                           monat - TMonatJahr(wj->GetBeginn()));
        return menge;
    };
}

std::vector<AbschreibRate> TKostDetailInvestPlng::Monate() const {
    constexpr std::size_t weitereJahre = 8;
    const auto& jahre = GetKreis().AlleWJ();
    // One entry per calendar month, starting with January of the year in which the first fiscal
    // year begins: 3 fiscal years give 12 * (3 + 8) = 132. At least one fiscal year has to exist,
    // since front() is read below.
    std::vector<AbschreibRate> monate(12 * (jahre.size() + weitereJahre));
    TMonatJahr monat(jahre.front()->GetBeginn().m_sJahr, 1);
    for (AbschreibRate& summe : monate) {
        summe.monat = monat;
        monat += 1;
    }
    for (const Ref<TKostDetailInvest>& anlage : Alle<TKostDetailInvest>())
        for (const AbschreibRate& rate : anlage->Rechne().Monate()) {
            const auto index = static_cast<std::size_t>(rate.monat - monate[0].monat); // large before
            // One test covers both ends: a month just before the first has the difference -1,
            // which the cast turns into a huge number, and it fails like a month behind the last.
            if (index >= monate.size()) continue;
            monate[index].buchwert = Gerundet(monate[index].buchwert + rate.buchwert);
            monate[index].AddAbschreibung(rate);
        }
    // Months without book value are cut off at the two ends alone. One between two assets stays,
    // so the months in the result follow each other without a gap; without assets the result is
    // empty.
    const auto isLeer = [](const AbschreibRate& summe) { return IsNull(summe.buchwert); };
    while (!monate.empty() && isLeer(monate.back())) monate.pop_back();
    monate.erase(monate.begin(), std::ranges::find_if_not(monate, isLeer));
    return monate;
}

std::vector<AbschreibRate> TKostDetailInvestPlng::Jahre() const {
    const std::vector<AbschreibRate> monate = Monate();
    std::vector<AbschreibRate> jahre = Jahressummen(monate);
    for (const Ref<TKostDetailInvest>& anlage : Alle<TKostDetailInvest>()) {
        const std::vector<AbschreibRate>& eigene = anlage->Rechne().Monate();
        for (AbschreibRate& jahr : jahre) {
            // An asset that starts later than the first listed month of a year brings its opening
            // book value in during that year. With a list from January, one that starts in April
            // with 12000 adds 12000. If the list itself begins in April, erster is April and that
            // asset is not added.
            const TMonatJahr erster =
                std::max(monate.front().monat, TMonatJahr(jahr.monat.Datum().m_sJahr, 1));
            if (!eigene.empty() && eigene[0].monat > erster && eigene[0].monat <= jahr.monat)
                jahr.buchwert = Gerundet(jahr.buchwert + eigene[0].buchwert);
        }
    }
    return jahre;
}

Status TKostDetailInvestPlng::GetDetailItems(std::vector<TKostDetailItemInfo>& out, TMonatJahr monat,
                                             std::uint32_t zeile) const {
    if (zeile != Liquizeile::Investitionen) return Status::Failed;
    for (const Ref<TKostDetailInvest>& anlage : Alle<TKostDetailInvest>()) {
        // These are the conditions under which GetWert gives an expense, so the list and the
        // monthly sums agree on which assets count.
        if (!anlage->IsAusgabe() || anlage->GetAnlagegut().anschaffung != monat) continue;
        TKostDetailItemInfo& info = out.emplace_back(InfoOf(*anlage));
        info.betrag = anlage->GetWert(AusgabeBrutto, monat);
        info.vorsteuer = anlage->GetWert(Vorsteuer, monat);
    }
    return Status::Done;
}

// --- files

std::vector<std::vector<PtString>> TKostDetailInvestPlng::Dateizeilen() {
    std::vector<std::vector<PtString>> zeilen;
    for (const Ref<TKostDetailInvest>& anlage : Alle<TKostDetailInvest>()) {
        const Anlagegut& gut = anlage->GetAnlagegut();
        // The row number is written only if the row exists, since LiesZeile would refuse an
        // unknown one for depreciation by use.
        const std::uint32_t bezug = anlage->GetBezugsZeile();
        zeilen.push_back({anlage->GetNummer(), Planzeile::AlsBetrag(anlage->GetANLNummer()),
                          anlage->GetANLZusNummer(), anlage->GetBezeichnung(),
                          Planzeile::AlsMonat(gut.anschaffung.Datum()), Planzeile::AlsBetrag(gut.betrag),
                          Planzeile::AlsBetrag(anlage->GetVorsteuer()), TKostDetailInvest::NameOf(gut.art),
                          Planzeile::AlsBetrag(gut.nutzdauer), static_cast<std::int32_t>(gut.beginn),
                          HatZeile(GetKreis(), bezug) ? PtString(bezug) : PtString(),
                          Planzeile::AlsBetrag(gut.degressivProz), anlage->IsAusgabe() ? "1" : "0",
                          anlage->GetKommentar()});
        for (const auto& [monat, betrag] : gut.sonderabschreibungen) {
            // The width comes from the line before, so a special line is as wide as that of its
            // asset. Month and amount go into the columns of purchase date and cost, because
            // LiesZeile reads these two before it looks at the mark.
            std::vector<PtString>& felder = zeilen.emplace_back(zeilen.back().size());
            felder[0] = anlage->GetNummer();
            felder[1] = sonderzeile;
            felder[4] = Planzeile::AlsMonat(monat.Datum());
            felder[5] = Planzeile::AlsBetrag(betrag);
        }
    }
    return zeilen;
}

Status TKostDetailInvestPlng::LiesZeile(const Planzeile& zeile) {
    const auto monat = zeile.Monat("AnschaffDat");
    const auto betrag = zeile.Betrag("AHK");
    if (!monat || !betrag) return Status::Failed;
    if (zeile.Text("ANL-Nr") == sonderzeile)
        return LiesSonderabschreibung(zeile, TMonatJahr(*monat), *betrag);

    const auto nummer = zeile.Betrag("ANL-Nr"), vorsteuer = zeile.Betrag("VSt%"),
               nutzdauer = zeile.Betrag("NutzMon"), prozent = zeile.Betrag("ProzDegrAfa");
    const auto zusatz = zeile.Nummer("ZusatzNr"), bezug = zeile.Nummer("Bezugszeile");
    if (!nummer || !vorsteuer || !nutzdauer || !prozent || !zusatz || !bezug) return Status::Failed;
    const PtString artname = zeile.Text("AfA-Art");
    const auto art = std::ranges::find(afaArten, artname);
    if (art == afaArten.end()) return zeile.Beanstande("\"" + artname + "\" ist keine AfA-Art.");
    // The row has to exist only where the depreciation uses it. A 0 passes, and for other kinds an
    // unknown number is stored as it stands.
    if (artname == TKostDetailInvest::NameOf(AfaArt::Verbrauch) && *bezug && !HatZeile(GetKreis(), *bezug))
        return zeile.Beanstande("Die Bezugszeile " + PtString(*bezug) + " gibt es nicht.");
    // Created only after the refusals above, so that a faulty line leaves no half filled asset
    // behind.
    const auto anlage = CreateItem(zeile).As<TKostDetailInvest>();
    if (!anlage) return Status::Failed;
    if (monat->IsEmpty() && !IsNull(*betrag)) zeile.Vermisse("AnschaffDat");
    if (IsNull(*nutzdauer) && !IsNull(*betrag)) zeile.Vermisse("NutzMon");

    Anlagegut gut{.anschaffung = TMonatJahr(*monat), .betrag = *betrag, .nutzdauer = *nutzdauer};
    gut.art = static_cast<AfaArt>(art - afaArten.begin());
    Nimm(gut.beginn, zeile.Text("AfA-Start"));
    if (gut.art == AfaArt::Degressiv) gut.degressivProz = *prozent;
    anlage->SetAnlagegut(gut);
    anlage->SetBezugsZeile(*bezug);
    anlage->SetVorsteuer(*vorsteuer);
    anlage->SetAusgabe(zeile.Text("AHK-Kz").ToInt() != 0);
    anlage->SetANLNummer(*nummer);
    anlage->SetANLZusNummer(static_cast<std::int32_t>(*zusatz));
    return Status::Done;
}

// Behind the line of its asset.
Status TKostDetailInvestPlng::LiesSonderabschreibung(const Planzeile& zeile, TMonatJahr monat,
                                                     double betrag) {
    const std::optional<std::uint32_t> nummer = zeile.Nummer("Nr");
    auto* const anlage = nummer ? dynamic_cast<TKostDetailInvest*>(Get(*nummer)) : nullptr;
    if (!anlage) return zeile.Beanstande("Die Sonderabschreibung gehört zu keiner Anlage.");
    if (monat.IsEmpty()) {
        if (!IsNull(betrag)) zeile.Vermisse("AnschaffDat");
        return Status::Done;
    }
    // The work is done on a copy, so a refused second amount for the same month leaves the asset
    // as it was.
    Anlagegut gut = anlage->GetAnlagegut();
    if (!gut.sonderabschreibungen.emplace(monat, betrag).second)
        return zeile.Beanstande("Der Monat hat schon eine Sonderabschreibung.");
    anlage->SetAnlagegut(gut);
    return Status::Done;
}

Status GetAnlagenNach(TKostKreis& kreis, std::uint32_t bezugszeile, PtOnDemandSet<KostDetailplanung>& out) {
    Detailwerte gesucht;
    gesucht.Setze(zeileBezug, bezugszeile);
    return planning::Plansaetze(planning::Plantoepfe(kreis))
        .Set(&KostDetailplanung::m_ulType, static_cast<std::uint32_t>(Detailplanart::Investition))
        .Has(&KostDetailplanung::m_setBasics, gesucht.einstellungen.front())
        .Run(*kreis.GetMandantBase(), out);
}

} // namespace zerna

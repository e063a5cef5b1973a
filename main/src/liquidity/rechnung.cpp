/*
 * Computes the liquidity preview of a unit: the months it covers, the opening balance and the
 * lines with one amount per month. Rechne drives it and first settles permissions and months, then
 * reads settings, the user's lines and the plans, spreads the open balances over the months and
 * finally lays the lines. The read steps fill members that Nenne later turns into sources, and
 * Fuelle sums these up, so a line can only be laid once its data has been read. A new run empties
 * or replaces what the one before left, except for the cached key figures and the group members,
 * which are kept as long as they hold.
 */
#include "rechnung.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/tmandant.h"
#include "liquidity/liquiditaetszeilen.h"
#include "objectdb/readfailure.h"
#include "project/progress.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"

#include <algorithm>
#include <utility>

inline namespace zerna {

using namespace liquidity;

namespace {

using Art = Liquiditaetsart;

// Used for the fixed lines and for the open balances alike; because the numbers agree, Nenne finds
// the balance that belongs to the line.
constexpr std::uint32_t einzahlungen = 100'000'013, auszahlungen = 100'000'014;

// All kinds of lines, in their order, with the number of those that there is one of.
struct Linie {
    Art art;
    // Stays 0 for kinds that can have several lines or take their number from elsewhere, such as
    // the tax line from the settings.
    std::uint32_t nummer = 0;
};
// LegeZeilen goes through this table from top to bottom, so its order is the order of the result.
constexpr Linie linien[] = {
    {Art::Einnahme},
    {Art::Anzahlungen, Liquizeile::Anzahlungen},
    {Art::SummeEinnahmen, 100'000'011},
    {Art::Ausgabe},
    {Art::SummeAusgaben, 100'000'012},
    {Art::Forderungen, einzahlungen},
    {Art::Verbindlichkeiten, auszahlungen},
    {Art::AndereBestaende},
    {Art::Umsatzsteuer, 100'000'015},
    {Art::Ergebnis1, 100'000'010},
    {Art::Bilanzbewegung},
    {Art::SummeBilanzbewegungen, 100'000'029},
    {Art::Ergebnis2, 100'000'020},
    {Art::Finanzposten},
    {Art::Investitionen, Liquizeile::Investitionen},
    {Art::Darlehensaufnahme, Liquizeile::Darlehensaufnahme},
    {Art::Tilgung, Liquizeile::Tilgung},
    {Art::GewaehrteDarlehen, Liquizeile::GewaehrteDarlehen},
    {Art::ErhalteneTilgung, Liquizeile::ErhalteneTilgung},
    {Art::Zinsen, 100'000'034},
    {Art::SummeFinanzierung, 100'000'039},
    {Art::Ergebnis3, 100'000'030},
    {Art::Steuern},
    {Art::Sonstiges},
    {Art::SummeSonstiges, 100'000'049},
    {Art::Ergebnis4, 100'000'040},
    {Art::Saldo, 100'000'050},
    {Art::Kreditlimit, 100'000'060},
    {Art::Kreditposten},
    {Art::Finanzierungsluecke, 100'000'070},
    {Art::Darlehenssaldo, 100'000'080},
};

constexpr std::uint32_t ersterBestand = 400'000'000; // lines of other balances, with their key figure
constexpr std::int32_t verbindlichkeiten = 0, forderungen = 1; // how distributions are stored; then others

} // namespace

// The unit must have a project, since it is dereferenced here. Nothing is read before Rechne.
Liquiditaet::Rechnung::Rechnung(TKostKreis& unit, const Liquiditaetsoptionen& gewuenschte)
    : kreis(unit)
    , projekt(*unit.GetProject())
    , optionen(gewuenschte) {}

Status Liquiditaet::Rechnung::Rechne() {
    // Emptied first, so that a run that ends early does not show the lines and months of the one
    // before.
    zeilen.clear();
    monate = {};
    m_leser.emplace(kreis);
    // Permission is checked before any amounts are read.
    if (const Status erlaubt = FindeStellen(); !erlaubt.Ok()) return erlaubt;
    if (const Status gefunden = FindeMonate(); !gefunden.Ok()) return gefunden;
    // The members of the group are read again only if their records have changed since. The
    // details are built on this list and therefore have to be replaced together with it.
    if (!m_toechter || m_mitglieder != Mitgliederstand()) {
        m_details.emplace(kreis, m_toechter.emplace(LiesToechter(kreis)));
        // Asked again after reading, because the new list may have other members and so another
        // sum.
        m_mitglieder = Mitgliederstand();
    }
    m_alternative = projekt.OhneRisiken(optionen.alternative);
    LiesEinstellungen();
    // A balance entered by the user applies only if it was entered for the first month of the
    // preview. Otherwise the balance of the month before counts, which Kontostand has already
    // converted.
    const bool eingegeben = m_eingegeben.first == monate.von;
    anfangsbestand =
        eingegeben ? m_eingegeben.second * optionen.kurs : Kontostand(Verschoben(monate.von, -1));
    // Reaches back before the preview, because VAT of those months may still be settled in it.
    m_details->Lies(m_alternative, {Verschoben(monate.von, -Steuertermine::LetzterNach), monate.bis});
    LiesEigene();
    LiesZeilen();
    // The season needs the revenues read by LiesZeilen and has to be there before the receivables
    // are spread with it. The lines come after both, and the balances need the finished lines.
    RechneSaison();
    VerteileBestaende();
    LegeZeilen();
    RechneSalden();
    // Failed reads show up as missing amounts and not as errors along the way, so the databases
    // are asked at the end, those of the members included.
    Status read = FailedReadOf(*kreis.GetMandantBase());
    for (const Tochter& tochter : *m_toechter)
        if (tochter.projekt) read |= AnswerFailedReadOf(tochter.projekt->GetMandant()->GetBase());
    return read;
}

// Some of them may be groups themselves. What others have written about them is taken over first.
std::uint64_t Liquiditaet::Rechnung::Mitgliederstand() const {
    // Adds up the change counters of the own database and those of the members, so that one number
    // tells whether the list is outdated. The list must have been read before, which Rechne makes
    // sure of by testing it first.
    std::uint64_t stand = kreis.GetMandantBase()->Changes<KostKonsMandant>();
    for (const Tochter& tochter : *m_toechter) {
        if (!tochter.projekt) continue;
        PtBase& base = tochter.projekt->GetMandant()->GetBase();
        (void)base.RefreshLoaded();
        stand += base.Changes<KostKonsMandant>();
    }
    return stand;
}

// It begins behind the forecast date, or with the fiscal year of that.
Status Liquiditaet::Rechnung::FindeMonate() {
    PtDate prognose(0);
    (void)projekt.GetPrognoseDatum(prognose);
    const TMonatJahr stichtag(prognose);
    // With a forecast date of 30 June the preview begins in July.
    monate.von = Verschoben(stichtag, 1);
    if (optionen.abJahresbeginn) {
        const Zeitraum jahr = m_leser->JahrOf(stichtag);
        // If the forecast date lies in no fiscal year, the year of the following month is taken.
        monate.von = (jahr.Monate() ? jahr : m_leser->JahrOf(monate.von)).von;
    }
    // Both ends belong to the period, hence the minus one: twelve months from July end in June.
    // The last fiscal year may cut this short.
    monate.bis = std::min(Verschoben(monate.von, optionen.monate - 1), m_leser->Jahre().bis);
    // Without a fiscal year for the first month there is nothing to read, so the period is emptied
    // and the user gets a message.
    if (monate.Monate() && m_leser->Jahre().Hat(monate.von)) return Status::Done;
    monate = {};
    GetMessageQueue().Error() << "Für die Monate nach dem Prognosedatum gibt es kein Wirtschaftsjahr. "
                                 "Legen Sie zuerst das nächste an.";
    return Status::Failed;
}

// Units without total have all cost centres together.
Status Liquiditaet::Rechnung::FindeStellen() {
    if (!kreis.GetGesamtKSt(m_gesamt).Ok()) m_gesamt = TKostStelleExt::Gesamt;
    Ref<TKostStelle> gesamt;
    if (const Status found = kreis.GetStelle(gesamt.Out(), static_cast<std::int32_t>(m_gesamt)); !found.Ok())
        return found;
    if (!kreis.IsSimulationSichtbar(optionen.alternative)) {
        GetMessageQueue().Error() << "Sie dürfen keine Alternativpläne sehen.";
        return Status::Failed;
    }
    if (!DarfSehen(*kreis.GetMandantBase(), *gesamt)) {
        GetMessageQueue().Error()
            << "Die Liquiditätsvorschau zeigt alle Kostenstellen zusammen. Sie dürfen sie nicht sehen.";
        return Status::Failed;
    }
    m_stellen.clear();
    // Amounts by cost centre come back in the order of this list, and TeileNachStellen matches
    // them by index.
    if (!gesamt->IsBereich()) m_stellen.push_back(m_gesamt);
    for (const Ref<TKostStelle>& stelle : gesamt->GetUnterKSt(kreis))
        m_stellen.push_back(stelle->GetNummer());
    return Status::Done;
}

void Liquiditaet::Rechnung::LiesZinssaetze() {
    std::int32_t quartal = 0;
    (void)kreis.GetKontokorrentZins(m_zinssaetze.imLimit, m_zinssaetze.darueber, quartal);
    // The rate beyond the limit is at least the one within it: 8 and 0 become 8 and 8.
    m_zinssaetze.darueber = std::max(m_zinssaetze.darueber, m_zinssaetze.imLimit);
    m_zinssaetze.quartal = quartal != 0;
}

void Liquiditaet::Rechnung::LiesEinstellungen() {
    reihe.emplace(kreis);
    LiesZinssaetze();
    std::int32_t an = 0, quartal = 0, dauerfrist = 0;
    Zinsziel ziel;
    (void)projekt.GetUebernahmeZins(an, ziel.kst, ziel.zeile);
    // Without the setting the target stays empty, and LiesWerte then has no interest to take out
    // of a plan.
    m_zinsziel = an ? PruefeZinsziel(ziel, false) : Zinsziel();

    // Has to be known first, because the prepayment is asked for at the date of this month.
    m_vorauszahlungsmonat = Vorauszahlungsmonat(kreis);
    (void)projekt.GetUStRechnung(dauerfrist, quartal, m_vorauszahlung, m_vorauszahlungsmonat.Datum());
    m_steuertermine = {quartal != 0, dauerfrist != 0};

    constexpr std::int32_t imFolgemonat = 1, imFolgequartal = 3;
    std::int32_t steuerart = 0;
    (void)projekt.GetZeileSteuer(m_steuerzeile, steuerart);
    // Reset for a repeated run. Stored kinds other than the two above leave it empty, and the tax
    // is then paid in the month it belongs to.
    m_spaetereSteuer.reset();
    if (steuerart == imFolgemonat || steuerart == imFolgequartal)
        m_spaetereSteuer = {.quartal = steuerart == imFolgequartal};
    Ref<TKostZeile> zeile;
    // A number without a line counts as no tax line; 0 keeps LiesZeilen from reading tax and
    // LegeZeilen from laying the line.
    if (!m_steuerzeile || !kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(m_steuerzeile)).Ok())
        m_steuerzeile = 0;
}

void Liquiditaet::Rechnung::LiesEigene() {
    m_eigene.clear();
    TKostLiqBilBewCont bewegungen(kreis, wuerfel.Get());
    for (const Ref<TKostLiqBilBew>& zeile : Walk<TKostLiqBilBew>(bewegungen))
        m_eigene.push_back({Art::Bilanzbewegung, zeile->GetNummerOrig(), zeile->GetBezeichnung()});
    for (const auto& [art, posten] : {std::pair(Art::Finanzposten, TKostLiqSonst::Finanzposten),
                                      std::pair(Art::Sonstiges, TKostLiqSonst::Zahlung),
                                      std::pair(Art::Kreditposten, TKostLiqSonst::Kreditposten)}) {
        TKostLiqZeilen liste(kreis, posten);
        for (const Ref<TKostLiqSonst>& zeile : Walk<TKostLiqSonst>(liste)) {
            std::uint32_t bezug = 0;
            std::int32_t betragsart = 0;
            (void)zeile->GetRefZeile(bezug, betragsart);
            // A reference of 0 means that the line has amounts of its own, which LegeZeilen marks
            // as input.
            m_eigene.push_back({art, zeile->GetNummerOrig(), zeile->GetBezeichnung(-1),
                                zeile->GetVorzUmkehr(), bezug, betragsart != 0});
        }
    }
    // Here the user enters loans and repayments directly. Under the numbers of the fixed lines
    // they are found by FindeEigene, so their amounts are added to those lines.
    if (projekt.IsTresoVia()) {
        for (const auto& [art, nummer] : {std::pair(Art::Darlehensaufnahme, Liquizeile::Darlehensaufnahme),
                                          std::pair(Art::Tilgung, Liquizeile::Tilgung)}) {
            PtString name;
            (void)TBasisKostKreis::GetSpezialZeileBezeichnung(name, nummer);
            m_eigene.push_back({art, nummer, name});
        }
    }
    for (Eigenzeile& zeile : m_eigene) LiesWerte(zeile);
}

// Credit lines count for interest of earlier months, too.
void Liquiditaet::Rechnung::LiesWerte(Eigenzeile& zeile) {
    const Zeitraum mitVormonaten{Verschoben(monate.von, -2), monate.bis};
    zeile.werte = Monatsreihe(mitVormonaten);
    // A referenced line is read at the total of the unit, a line of the user's own without a cost
    // centre.
    m_leser->Addiere(zeile.werte,
                     {.zeile = zeile.bezug ? zeile.bezug : zeile.nummer,
                      .kst = zeile.bezug ? m_gesamt : 0,
                      .alternative = optionen.alternative,
                      .mengen = zeile.mengen},
                     mitVormonaten);
}

// The pointer leads into m_eigene and is good until LiesEigene fills the list again. Null means
// that the number is not a line of the user.
const Liquiditaet::Rechnung::Eigenzeile* Liquiditaet::Rechnung::FindeEigene(std::uint32_t nummer) const {
    const auto zeile = std::ranges::find(m_eigene, nummer, &Eigenzeile::nummer);
    return zeile == m_eigene.end() ? nullptr : &*zeile;
}

void Liquiditaet::Rechnung::LiesZeilen() {
    m_plaene.clear();
    // One year back covers the season of revenues as well as the months whose VAT is still open.
    const Zeitraum mitVorjahr{Verschoben(monate.von, -12), monate.bis};
    for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle()) {
        // Only cost types that are marked as liquid become plans; other rows do not reach the
        // preview.
        const auto* const art = dynamic_cast<const TKostArt*>(zeile.Get());
        if (art && art->IsKostenart() && art->IsLiquid())
            m_plaene[art->GetNummer()] = Zeilenplan::Of(*art, m_alternative, mitVorjahr, monate.von);
    }
    TProgress anzeige("Auswertung berechnen", static_cast<std::int32_t>(m_plaene.size()), 60);
    for (auto& [nummer, plan] : m_plaene) {
        LiesWerte(plan);
        (void)anzeige.Step();
    }
    m_steuern = Monatsreihe(mitVorjahr);
    // The series exists even without a tax line and then reads as zero.
    if (!m_steuerzeile) return;
    const Zeitraum davor{mitVorjahr.von, Verschoben(monate.von, -1)};
    // Before the preview there are actual amounts, within it those of the chosen kind and
    // alternative.
    m_leser->Addiere(m_steuern, {m_steuerzeile, m_gesamt, Wertart::Ist}, davor);
    m_leser->Addiere(m_steuern, {m_steuerzeile, m_gesamt, optionen.wertart, optionen.alternative}, monate);
}

// Interest that is taken over has a line of its own.
void Liquiditaet::Rechnung::LiesWerte(Zeilenplan& plan) {
    // The interest can only be taken out if its cost centre is among those that make up the total;
    // otherwise it was not counted in.
    const bool ohneZinsen = m_zinsziel.zeile == plan.nummer && std::ranges::count(m_stellen, m_zinsziel.kst);
    const auto lies = [&](Monatsreihe& out, std::int32_t wertart, const Zeitraum& zeitraum) {
        Werteleser::Frage frage{plan.nummer, m_gesamt, wertart, optionen.alternative};
        m_leser->Addiere(out, frage, zeitraum, plan.vorzeichen);
        frage.kst = m_zinsziel.kst;
        // Reads the same line once more for the one cost centre with the opposite sign: of 500 in
        // total with 120 of interest there, 380 remain. Actual amounts stay whole.
        if (ohneZinsen && wertart != Wertart::Ist) m_leser->Addiere(out, frage, zeitraum, -plan.vorzeichen);
    };
    // Earlier months tell the season of revenues, and VAT that is still to be settled.
    const Zeitraum davor{Verschoben(monate.von, plan.erloes ? -12 : -Steuertermine::LetzterNach),
                         Verschoben(monate.von, -1)};
    bool steuer = false;
    davor.JeMonat([&](TMonatJahr monat) { steuer |= plan.steuersaetze[monat] != 0; });
    // Costs without VAT in the earlier months skip this read, as nothing of them would be used.
    if (plan.erloes || steuer) lies(plan.werte, Wertart::Ist, davor);
    lies(plan.werte, optionen.wertart, monate);
    if (!plan.weise.festeMonate) return;
    // Fixed months look at the plan of whole fiscal years, so the series reaches beyond the
    // preview on both sides. It is read from the plan even if the preview shows another kind of
    // value.
    const Zeitraum jahre{m_leser->JahrOf(monate.von).von, m_leser->JahrOf(monate.bis).bis};
    plan.jahresplan = Monatsreihe(jahre);
    lies(plan.jahresplan, Wertart::Plan, jahre);
}

// --- opening balances

const Liquiditaetskennzahlen& Liquiditaet::Rechnung::Kennzahlen(TMonatJahr monat) {
    if (const auto bekannte = m_kennzahlen.find(monat); bekannte != m_kennzahlen.end())
        return bekannte->second;
    // Created at the first question and then shared, also with the balance sheet lines in
    // LiesEigene.
    if (!wuerfel) wuerfel = MakeRef<TWuerfel>();
    // The entry is made before the query, so a month is asked once even if the query fails.
    Liquiditaetskennzahlen& kennzahlen = m_kennzahlen[monat];
    (void)SetKennzahlen(kennzahlen, kreis, monat.Datum(), *wuerfel);
    // The entry just made is the only one at the first question, so the message does not repeat
    // for further months.
    const bool ersteFrage = m_kennzahlen.size() == 1;
    if (ersteFrage && kennzahlen.gefragt && !kennzahlen.SindAngelegt())
        GetMessageQueue().Error()
            << "Startsaldo, Forderungs- und Verbindlichkeitssaldo werden über die Datawarehouse-Kennzahlen "
               "3000, 3001 und 3002 ermittelt. Diese Kennzahlen sind noch nicht vollständig angelegt. Sie "
               "können die Kennzahlen importieren und gleichzeitig Ihre Controlling-Kennzahlen "
               "aktualisieren. Dazu müssen Sie im Datawarehouse auf dem Verzeichniseintrag "
               "Controlling-Kennzahlen über die rechte Maustaste den Import der Controlling-Kennzahlen "
               "starten.";
    return kennzahlen;
}

// The booked key figure goes first. Without it the stored series is asked for the month after, so
// for the opening balance that is the first month of the preview.
double Liquiditaet::Rechnung::Kontostand(TMonatJahr monat) {
    const Liquiditaetskennzahl& gebucht = Kennzahlen(monat).kontostand;
    const double stand =
        gebucht.vorhanden ? gebucht.wert : reihe->Get(Liquiditaetsreihe::Kontokorrent, Verschoben(monat, 1));
    return stand * optionen.kurs;
}

// A month with more returns than sales counts as one without either.
void Liquiditaet::Rechnung::RechneSaison() {
    for (std::int32_t alter = 0; alter < std::ssize(saisonkurve); ++alter) {
        double erloese = 0;
        // Index 0 is the month just before the preview and index 11 the one a year before its
        // start: from July on, June and the July before. Only plans of revenues are sure to have
        // been read that far back.
        for (const auto& [nummer, plan] : m_plaene)
            if (plan.erloes) erloese += plan.werte[Verschoben(monate.von, -1 - alter)];
        saisonkurve[static_cast<std::size_t>(alter)] = std::max(erloese, 0.0);
    }
}

Monatsanteile Liquiditaet::Rechnung::Zahlungsverteilung(const Liquiditaetskennzahl& bestand,
                                                        std::int32_t art) const {
    Monatsanteile anteile{};
    (void)projekt.GetIstVerteilung(art, anteile.data(), m_alternative);
    // A balance of zero needs no distribution, so neither the warning nor the season matters.
    if (IsNull(bestand.wert)) return anteile;
    if (std::ranges::all_of(anteile, IsNull))
        GetMessageQueue().Warn() << "Für " << bestand.name
                                 << " ist keine Zahlungsverteilung gespeichert. Der Bestand fehlt in der "
                                    "Liquiditätsvorschau, bis Sie eine eingeben oder die "
                                    "Zahlungsstatistik des Rechnungswesens übernehmen.";
    if (!projekt.IsUeberlagerung(art)) return anteile;
    // What is all paid in the first month is so in any season.
    const bool saison = art == forderungen && projekt.IsUseSaisonKurve() &&
                        !std::all_of(anteile.begin() + 1, anteile.end(), IsNull);
    // The curve needs actual amounts of the twelve months before, which requires a fiscal year at
    // their start. If there is none, the user is told and equal weights are used instead.
    const bool hatVorjahr = m_leser->Jahre().Hat(Verschoben(monate.von, -12));
    if (saison && !hatVorjahr)
        GetMessageQueue().Error()
            << "Die Saisonkurve konnte bei der Liquiditätswirksamkeit der Forderungen nicht berücksichtigt "
               "werden, da nicht genügend Istwerte vorliegen.";
    return Ueberlagert(anteile, saison && hatVorjahr ? saisonkurve : gleicheGewichte,
                       projekt.IsForderung(art));
}

void Liquiditaet::Rechnung::VerteileBestaende() {
    m_offene.clear();
    const auto& bestaende = Kennzahlen().bestaende;
    for (std::int32_t i = 0; i < std::ssize(bestaende); ++i) {
        const Liquiditaetskennzahl& bestand = bestaende[static_cast<std::size_t>(i)];
        const std::int32_t art = Liquiditaetskennzahlen::Verteilungsart(i);
        // Receivables and payables are entered even without a key figure, since their lines are
        // part of the fixed ones. Other balances only appear if their key figure exists.
        if (art > forderungen && !bestand.vorhanden) continue;
        const std::uint32_t zeile = art == forderungen ? einzahlungen
                                    : art == verbindlichkeiten
                                        ? auszahlungen
                                        : ersterBestand + static_cast<std::uint32_t>(bestand.nummer);
        // What is not a claim is entered negative, so payables of 5000 become -5000 and their
        // shares leave as payments.
        m_offene[zeile] = {projekt.IsForderung(art) ? bestand.wert : -bestand.wert,
                           Zahlungsverteilung(bestand, art), bestand.name};
    }
}

// --- lines

Liquiditaetszeile& Liquiditaet::Rechnung::Lege(Art art, std::uint32_t nummer, bool umkehr, bool eingabe) {
    // The line is filled at once, so the data of its kind must be ready. The returned reference is
    // good until the next call, since the vector may move; callers use it right away to set the
    // name.
    zeilen.push_back({art, nummer, {}, umkehr, eingabe});
    Fuelle(zeilen.back());
    return zeilen.back();
}

// Puts in one value per month, with index 0 for the first month and zero where there is no source.
void Liquiditaet::Rechnung::Fuelle(Liquiditaetszeile& zeile) const {
    zeile.monate.clear();
    monate.JeMonat([&](TMonatJahr monat) {
        double summe = 0;
        Nenne(zeile, monat, [&](const Liquiditaetsquelle& quelle) { summe += quelle.zahlung; });
        zeile.monate.push_back(summe);
    });
}

void Liquiditaet::Rechnung::LegeZeilen() {
    const bool tresor = projekt.IsTresoVia();
    for (const auto& [art, nummer] : linien) {
        switch (art) {
        case Art::Einnahme:
        case Art::Ausgabe:
            for (const auto& [zeile, plan] : m_plaene)
                if (plan.erloes == (art == Art::Einnahme)) Lege(art, zeile);
            break;
        case Art::AndereBestaende:
            for (const auto& [zeile, offene] : m_offene)
                if (zeile > ersterBestand) Lege(art, zeile).name = offene.name;
            break;
        case Art::Bilanzbewegung:
        case Art::Finanzposten:
        case Art::Sonstiges:
        case Art::Kreditposten:
            for (const Eigenzeile& zeile : m_eigene)
                if (zeile.art == art) Lege(art, zeile.nummer, zeile.umkehr, !zeile.bezug).name = zeile.name;
            break;
        case Art::Anzahlungen:
        case Art::GewaehrteDarlehen:
        case Art::ErhalteneTilgung:
            // These lines are left out unless there are details for them.
            if (m_details->Hat(art)) Lege(art, nummer);
            break;
        case Art::Steuern:
            if (m_steuerzeile) Lege(art, m_steuerzeile);
            break;
        case Art::Darlehenssaldo:
            if (!tresor) Lege(art, nummer);
            break;
        default:
            // Kinds without a case of their own are laid even if they are empty. The credit limit
            // is marked as input, and so are fixed lines that the user has under the same number,
            // like the loans from LiesEigene.
            Lege(art, nummer, false, art == Art::Kreditlimit || FindeEigene(nummer));
        }
    }
}

} // namespace zerna

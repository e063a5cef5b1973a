/*
 * Plans staff costs person by person, with a salary, a special payment and a surcharge percentage
 * for each month; the surcharge and the total cost are computed from these and not kept. Persons
 * come from a name and salaries, from last year's plan or from a line of a file, and a month's
 * values can be carried on to later months. GetValues and PutValues move the three series from and
 * to the stored rows.
 */
#include "planning/personalplan.h"

#include "planning/planzeile.h"
#include "project/kostwj.h"

#include <algorithm>

inline namespace zerna {

double TKostDetailPerson::GetZuschlag(std::int32_t monat) const {
    // The percentage applies to both kinds of pay of the same month: 3000 and 500 at 20 percent
    // give 700.
    return Summe(monat, [&](std::size_t each) {
        return (m_gehaelter[each] + m_sonderzahlungen[each]) * m_prozente[each] / 100;
    });
}

double TKostDetailPerson::GetAufwand(std::int32_t monat) const {
    return GetGehalt(monat) + GetSonderZhlng(monat) + GetZuschlag(monat);
}

double TKostDetailPerson::GetZuschlagPercent(std::int32_t monat) const {
    if (monat != Jahr) return Summe(monat, m_prozente);
    // A year's percentage is weighted by pay: 3000 at 20 and 1000 at 40 percent make 1000 of 4000,
    // thus 25. Without pay it is 0.
    const double bezuege = GetGehalt(Jahr) + GetSonderZhlng(Jahr);
    return IsNull(bezuege) ? 0 : Gerundet(GetZuschlag(Jahr) / bezuege * 100);
}

double TKostDetailPerson::GetWert(std::int32_t art, std::int32_t monat) const {
    switch (art) {
    case TKostDetailPersPlng::Gehalt:
        return GetGehalt(monat);
    case TKostDetailPersPlng::SonderZhlng:
        return GetSonderZhlng(monat);
    case TKostDetailPersPlng::Zuschlag:
        return GetZuschlag(monat);
    case TKostDetailPersPlng::ZuschlagPercent:
        return GetZuschlagPercent(monat);
    default:
        return GetAufwand(monat);
    }
}

void TKostDetailPerson::SetZuschlagPercent(std::int32_t monat, double prozent) {
    // A year's percentage goes to every month, but not where it equals the computed one, as
    // entering the average again would wipe out differing months. Without pay the computed 0 says
    // nothing, so the value is taken in any case.
    if (monat != Jahr)
        Setze(m_prozente, monat, prozent);
    else if (IsNull(GetGehalt(Jahr) + GetSonderZhlng(Jahr)) || !IsNull(prozent - GetZuschlagPercent(Jahr)))
        m_prozente.fill(prozent);
}

// Older persons have one percentage for all months.
void TKostDetailPerson::GetValues(const Detailwerte& werte) {
    m_gehaelter = werte.reihen[0];
    m_sonderzahlungen = werte.reihen[1];
    m_prozente = werte.reihen[4];
    if (const double fuerAlle = werte.reihen[2][0]; fuerAlle != 0) m_prozente.fill(fuerAlle);
}

void TKostDetailPerson::PutValues(Detailwerte& werte) const {
    // Row 2 stays empty, as its first value would replace all monthly percentages on the next
    // reading.
    werte.reihen = {ImJahr(m_gehaelter), ImJahr(m_sonderzahlungen), {}, {}, ImJahr(m_prozente)};
}

// --- the plan

Status TKostDetailPersPlng::CreateDummy(std::uint32_t nummer, const PtString& name,
                                        const Monatswerte& gehaelter) {
    const auto person = CreateAbstract(nummer).As<TKostDetailPerson>();
    if (!person) return Status::Failed;
    person->SetBezeichnung(name);
    for (std::size_t monat = 0; monat < gehaelter.size(); ++monat)
        person->SetGehalt(static_cast<std::int32_t>(monat), std::max(gehaelter[monat], 0.0));
    return Status::Done;
}

void TKostDetailPersPlng::CopyFromVorjahr(const TKostDetailJahresplan& vorjahr,
                                          const Vorjahresuebernahme& wie) {
    const std::int32_t letzter = vorjahr.GetWJ().GetAnzahlPerioden() - 1;
    for (const Ref<TKostDetailPerson>& alte : vorjahr.Alle<TKostDetailPerson>()) {
        const auto neue = Nachfolger(*alte, wie.mitKommentaren).As<TKostDetailPerson>();
        // Nothing in the first month counts as having come during the year, nothing in the last as
        // having left.
        const bool kam = alte->GetGehalt(0) == 0, ging = alte->GetGehalt(letzter) == 0;
        const bool wieImVorjahr = kam && ging; // was there for some months only
        for (std::int32_t monat = 0; monat < static_cast<std::int32_t>(Monate()); ++monat) {
            const std::int32_t damals = MonatIn(vorjahr, monat);
            // With abLetztemMonat the last salary goes on, except for those who were there in
            // between only and keep their pattern. In a year of nine periods letzter is 8, so
            // month 10 reads month 8.
            const bool desMonats = wieImVorjahr || !wie.abLetztemMonat;
            // A short year lacks months, and who is there at its end is paid on.
            const std::int32_t bisheriger = desMonats ? std::min(damals, letzter) : letzter;
            neue->SetGehalt(monat, wie.mengen.Auf(alte->GetGehalt(bisheriger)));
            // Who was there at the beginning and left gets only salaries, no special payments or
            // percentages.
            if (ging && !kam) continue;
            neue->SetSonderZhlng(monat, wie.preise.Auf(alte->GetSonderZhlng(damals)));
            neue->SetZuschlagPercent(monat, alte->GetZuschlagPercent(wieImVorjahr ? damals : letzter));
        }
    }
}

Status TKostDetailPersPlng::SetzeFort(std::int32_t abMonat) {
    const auto monate = static_cast<std::int32_t>(Monate());
    for (const Ref<TKostDetailPerson>& person : Alle<TKostDetailPerson>()) {
        // abMonat must be at least 1, since the month before it is the pattern: with 9, month 8
        // fills months 9 to 11 of twelve. Somebody with salaries planned there keeps them, and
        // special payments aren't carried on.
        const double gehalt = person->GetGehalt(abMonat - 1),
                     prozent = person->GetZuschlagPercent(abMonat - 1);
        double geplantes = 0; // of a year that was as long before
        for (std::int32_t monat = abMonat; monat < monate; ++monat) geplantes += person->GetGehalt(monat);
        for (std::int32_t monat = abMonat; monat < monate && IsNull(geplantes); ++monat) {
            person->SetGehalt(monat, gehalt);
            person->SetZuschlagPercent(monat, prozent);
        }
    }
    return Speichere(!IsOffen());
}

// --- files

std::vector<std::vector<PtString>> TKostDetailPersPlng::Dateizeilen() {
    std::vector<std::vector<PtString>> zeilen;
    for (const Ref<TKostDetailPerson>& person : Alle<TKostDetailPerson>()) {
        std::vector<PtString>& felder = zeilen.emplace_back();
        felder = {person->GetNummer(), person->GetBezeichnung()};
        for (const Wertart art : {Gehalt, SonderZhlng, ZuschlagPercent})
            Planzeile::Schreibe(felder, person->GetWerte(art));
        felder.push_back(person->GetKommentar());
    }
    return zeilen;
}

Status TKostDetailPersPlng::LiesZeile(const Planzeile& zeile) {
    const auto gehaelter = LiesMonate(zeile, "Gehalt"), sonderzahlungen = LiesMonate(zeile, "SondZa"),
               prozente = zeile.Monate("SK%");
    // All three series must be readable before a person is created, so that a faulty line adds
    // nobody.
    if (!gehaelter || !sonderzahlungen || !prozente) return Status::Failed;
    const auto person = CreateItem(zeile).As<TKostDetailPerson>();
    if (!person) return Status::Failed;
    for (std::size_t each = 0; each < Monate(); ++each) {
        const auto monat = static_cast<std::int32_t>(each);
        person->SetGehalt(monat, (*gehaelter)[each]);
        person->SetSonderZhlng(monat, (*sonderzahlungen)[each]);
        person->SetZuschlagPercent(monat, (*prozente)[each]);
    }
    return Status::Done;
}

} // namespace zerna

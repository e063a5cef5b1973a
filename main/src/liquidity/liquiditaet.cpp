/*
 * Gives access to the liquidity preview, whose state and calculation lie in one Rechnung object.
 * Rechne has to run before lines, months and balances mean anything; until then most questions
 * about a month get 0. The setters first refuse what can't be entered, then skip values that
 * didn't change, and make the change itself inside Rechnung::Aendere. Their results are Failed for
 * refused input and 1 for nothing to do.
 */
#include "liquidity/liquiditaet.h"

#include "fwcore/tmandant.h"
#include "rechnung.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

using liquidity::Zeitraum;

Liquiditaet::Liquiditaet(TKostKreis& kreis, const Liquiditaetsoptionen& optionen)
    : m_rechnung(std::make_unique<Rechnung>(kreis, optionen)) {}
// Defined here because unique_ptr needs the complete Rechnung to destroy it, and that comes with
// rechnung.h.
Liquiditaet::~Liquiditaet() = default;

Status Liquiditaet::Rechne() {
    (void)m_rechnung->projekt.GetMandant()->RefreshLoaded();
    // Client data already loaded is refreshed just before, so the calculation doesn't work on old
    // records.
    return m_rechnung->Rechne();
}
Status Liquiditaet::Rechne(const Liquiditaetsoptionen& optionen) {
    // The new options stay in place even if the calculation fails.
    m_rechnung->optionen = optionen;
    return Rechne();
}

const Liquiditaetsoptionen& Liquiditaet::Optionen() const {
    return m_rechnung->optionen;
}
TMonatJahr Liquiditaet::Beginn() const {
    return m_rechnung->monate.von;
}
std::int32_t Liquiditaet::Monate() const {
    return m_rechnung->monate.Monate();
}
const std::vector<Liquiditaetszeile>& Liquiditaet::Zeilen() const {
    return m_rechnung->zeilen;
}
const Liquiditaetskennzahlen& Liquiditaet::Kennzahlen() const {
    return m_rechnung->Kennzahlen();
}
TMonatJahr Liquiditaet::Vorauszahlungsmonat(const TKostKreis& kreis) {
    PtDate prognose(0);
    (void)kreis.GetProject()->GetPrognoseDatum(prognose);
    // Starts with the month after the forecast and goes on to the next January. A forecast in
    // December gives the very next month, one in January gives January a year later.
    TMonatJahr monat = liquidity::Verschoben(TMonatJahr(prognose), 1);
    while (liquidity::Kalendermonat(monat) != 1) monat += 1;
    return monat;
}
TWuerfel* Liquiditaet::Wuerfel() const {
    return m_rechnung->wuerfel.Get();
}
const std::array<double, 12>& Liquiditaet::Saisonkurve() const {
    return m_rechnung->saisonkurve;
}
double Liquiditaet::Anfangsbestand() const {
    return m_rechnung->anfangsbestand;
}

const Liquiditaetszeile* Liquiditaet::Find(Liquiditaetsart art, std::uint32_t nummer) const {
    const auto zeile = std::ranges::find_if(Zeilen(), [&](const Liquiditaetszeile& each) {
        // Number 0 fits any line, so the first of that kind is found. The pointer leads into
        // Zeilen() and must not be kept beyond a calculation that fills them again.
        return each.art == art && (!nummer || each.nummer == nummer);
    });
    return zeile == Zeilen().end() ? nullptr : &*zeile;
}

double Liquiditaet::Wert(Liquiditaetsart art, TMonatJahr monat) const {
    const Liquiditaetszeile* const zeile = Find(art);
    // Months are stored from Beginn() on: with a start in March, May has index 2. The range check
    // has to come before the access.
    return zeile && m_rechnung->monate.Hat(monat) ? zeile->monate[static_cast<std::size_t>(monat - Beginn())]
                                                  : 0;
}

std::vector<Liquiditaetsquelle> Liquiditaet::Quellen(const Liquiditaetszeile& zeile, TMonatJahr monat) const {
    return m_rechnung->Quellen(zeile, monat);
}
const std::vector<TKostDetailItemInfo>& Liquiditaet::Einzelposten(Liquiditaetsart art,
                                                                  TMonatJahr monat) const {
    return m_rechnung->Einzelposten(art, monat);
}
double Liquiditaet::Kreditrahmen(TMonatJahr monat) const {
    return m_rechnung->monate.Hat(monat) ? m_rechnung->Kreditrahmen(monat) : 0;
}
double Liquiditaet::Zusatzkredit(TMonatJahr monat) const {
    // Unlike Kreditrahmen, this month and that of Kontostand may lie outside the period; there
    // only has to be one.
    return Monate() ? m_rechnung->Zusatzkredit(monat) : 0;
}
double Liquiditaet::Kontostand(TMonatJahr monat) {
    return Monate() ? m_rechnung->Kontostand(monat) : 0;
}

// --- what users change

bool Liquiditaet::NimmtWerte(TMonatJahr monat) const {
    // Values can be entered only with kurs 1 and inside the calculated period. All setters for
    // single months start with this check.
    return m_rechnung->optionen.kurs == 1 && m_rechnung->monate.Hat(monat);
}

Status Liquiditaet::SetAnfangsbestand(double wert) {
    if (!NimmtWerte(Beginn())) return Status::Failed;
    if (IsNull(wert - Anfangsbestand())) return 1;
    return m_rechnung->Aendere([&] {
        // Set in the running calculation and in the stored series, where the opening balance is
        // the Kontokorrent value of the first month.
        m_rechnung->SetAnfangsbestand(wert);
        return m_rechnung->reihe->Set(Liquiditaetsreihe::Kontokorrent, Beginn(), wert);
    });
}

Status Liquiditaet::SetKreditlimit(TMonatJahr ab, double wert) {
    if (!NimmtWerte(ab)) return Status::Failed;
    Liquiditaetsreihe& reihe = *m_rechnung->reihe;
    bool isAnders = false;
    // A limit holds from its month to the end of the series, so every later month is compared.
    // With 100, 100, 200 stored, setting 100 from the first month is still a change.
    for (TMonatJahr monat = ab; reihe.Hat(monat); monat += 1)
        isAnders |= !IsNull(wert - reihe.Get(Liquiditaetsreihe::Kreditlimit, monat));
    if (!isAnders) return 1;
    return m_rechnung->Aendere([&] {
        for (TMonatJahr monat = ab; reihe.Hat(monat); monat += 1)
            (void)reihe.Set(Liquiditaetsreihe::Kreditlimit, monat, wert);
        return Status::Done;
    });
}

Status Liquiditaet::SetWert(const Liquiditaetszeile& zeile, TMonatJahr monat, double wert, bool bisEnde) {
    if (!NimmtWerte(monat) || !zeile.eingabe) return Status::Failed;
    // Limits go their own way and run to the end whatever bisEnde says.
    if (zeile.art == Liquiditaetsart::Kreditlimit) return SetKreditlimit(monat, wert);
    // With bisEnde the comparison is skipped, since later months may differ even if this one
    // doesn't.
    if (!bisEnde && IsNull(wert - zeile.monate[static_cast<std::size_t>(monat - Beginn())])) return 1;
    const Zeitraum zeitraum{monat, bisEnde ? m_rechnung->monate.bis : monat};
    return m_rechnung->Aendere([&] { return m_rechnung->Plane(zeile, zeitraum, wert); });
}

Status Liquiditaet::SetZinsen(double zins, double ueberziehung, bool quartal) {
    // The rate for overdrawing is never below the normal one: 8 and 5 become 8 and 8. Raising it
    // before the comparison keeps such input from looking like a change each time.
    ueberziehung = std::max(zins, ueberziehung);
    TKostKreis& kreis = m_rechnung->kreis;
    double bisher = 0, bisherDarueber = 0;
    std::int32_t bisherQuartal = 0;
    (void)kreis.GetKontokorrentZins(bisher, bisherDarueber, bisherQuartal);
    if (IsNull(zins - bisher) && IsNull(ueberziehung - bisherDarueber) && quartal == (bisherQuartal != 0))
        return 1;
    return m_rechnung->Aendere([&] {
        const Status set = kreis.SetKontokorrentZins(zins, ueberziehung, quartal);
        // Read again whether or not storing went well, so the calculation uses the rates that the
        // unit really has.
        m_rechnung->LiesZinssaetze();
        return set;
    });
}

Status Liquiditaet::SetUebernahmeZins(bool an, std::uint32_t kst, std::uint32_t zeile) {
    // Switched off, or with a target that PruefeZinsziel turns down, ziel is empty. An empty
    // target is stored as "off".
    const Rechnung::Zinsziel ziel =
        an ? m_rechnung->PruefeZinsziel({kst, zeile}, true) : Rechnung::Zinsziel();
    const Status set = m_rechnung->Aendere([&] {
        const Status stored =
            m_rechnung->projekt.SetUebernahmeZins(static_cast<bool>(ziel), ziel.kst, ziel.zeile);
        // The calculation runs inside the change, and only after the setting was stored.
        return stored.Ok() ? Rechne() : stored;
    });
    // A target turned down is reported as Failed although storing went well; the transfer is then
    // off.
    return set.Ok() && an && !ziel ? Status(Status::Failed) : set;
}

} // namespace zerna

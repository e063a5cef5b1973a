// When a row begins or ends to be planned in percent of another one, what was planned becomes the other kind
// of value, in the plan and in all alternatives.

#include "fwcore/monatjahr.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"
#include "wertabfrage.h"

// Converts the planned months of a row between amounts and percentages of a base row, or clears
// them. KonvertiereProzentplandaten makes its checks, opens one unit of work and sends each fiscal
// year through ConvertPlanwertePerNummer, which builds one Umstellung for the year and applies it
// to each cost centre. A failed conversion returns before the commit. Amounts that can't be
// expressed as percentages are gathered in one list over all years and reported once the result is
// stored.
inline namespace zerna {

using values::Wertabfrage;

namespace {

using Block = TKostElementWerte::Block;

constexpr std::size_t fix = TKostElementWerte::ZeileFix, variabel = TKostElementWerte::ZeileVariabel;

// One object serves all cost centres of a year. Its methods are const, yet they append to the
// caller's list of losses, which must outlive it.
class Umstellung {
public:
    Umstellung(TKostWJ& wj, std::uint32_t zeile, std::uint32_t basis, Planumstellung art,
               std::vector<PtString>& verluste)
        : m_wj(wj)
        , m_zeile(zeile)
        , m_basis(basis)
        , m_art(art)
        , m_verluste(verluste)
        , m_alternativen(wj.GetKreis()->GetProject()->GetPlanAlternativen()) {
        Ref<TKostZeile> reihe;
        const Status found = wj.GetKreis()->GetZeile(reihe.Out(), static_cast<std::int32_t>(zeile));
        if (!found.Ok()) return;
        m_umkehr = reihe->GetVorzUmkehr();
        m_fixanteil = Fixanteil::Of(*reihe);
    }

    // What alternatives inherit is read before the plan changes.
    Status StelleUm(TKostWerteKSt& werte) const {
        std::vector<std::pair<std::int32_t, Block>> neue;
        for (const std::int32_t alternative : m_alternativen) {
            const std::int32_t index = Wertindex::OfAlternative(alternative);
            std::optional<Block> plan = werte.GetWerte(m_zeile, index);
            // An alternative without values gets no entry from the conversion.
            if (!plan) continue;
            const Status converted = StelleUm(*plan, werte.GetRecord()->m_ulKSt, alternative);
            // Nothing of this cost centre has been written yet, as the converted blocks wait in
            // the list until all succeeded.
            if (!converted.Ok()) return converted;
            neue.emplace_back(index, *plan);
        }
        Status written;
        for (const auto& [index, plan] : neue) written |= werte.SetWerte(m_zeile, index, DestBuchung, plan);
        return written;
    }

private:
    // Percentages keep all their digits, so that the same amounts come back.
    Status StelleUm(Block& plan, std::uint32_t kst, std::int32_t alternative) const {
        Wertabfrage::Monatswerte basis{};
        // Clearing needs no base row; its basis stays zero, which makes each share below 0 as
        // well.
        if (m_art != Planumstellung::Leeren) {
            const Status read =
                m_wj.GetWerteContent()->Abfrage().ReadPlanbasis(basis, m_zeile, m_basis, kst, alternative);
            if (!read.Ok()) return read;
        }
        for (std::size_t monat = 0; std::cmp_less(monat, m_wj.GetAnzahlPerioden()); ++monat) {
            const double betrag = plan[fix][monat] + plan[variabel][monat];
            // True where the amount would vanish: when clearing, or when turning into percent of a
            // zero base. With three closed months, an amount at position 1 then ends the
            // conversion, while one at position 5 may go.
            const bool geht = m_art == Planumstellung::Leeren ||
                              (m_art == Planumstellung::InProzent && IsNull(basis[monat]));
            if (geht && !IsNull(betrag) && std::cmp_less(monat, m_wj.GeschlosseneMonate())) {
                GetMessageQueue().Error()
                    << "Zeile " << m_zeile
                    << " wird weiter wie bisher geplant, weil ein geschlossener Monat seinen Plan verlöre: "
                    << Wo(kst, alternative, monat);
                return Status::Failed;
            }
            // A percentage is kept in the variable line alone, so the sum had to be taken before
            // this. Fixed 200 and variable 300 on a base of 2000 become 500 / 2000 * 100 = 25. On
            // the way back 25 * 2000 / 100 gives 500, which m_fixanteil divides into its parts
            // again.
            plan[fix][monat] = 0;
            if (m_art != Planumstellung::InProzent) {
                const double anteil = plan[variabel][monat] * basis[monat] / 100;
                m_fixanteil.Teile(ErgebnisGerundetAuf(anteil, 2), plan, monat);
            } else if (!IsNull(basis[monat])) {
                plan[variabel][monat] = betrag / basis[monat] * 100;
            } else {
                plan[variabel][monat] = 0;
                if (!IsNull(betrag)) AddVerlust(kst, alternative, monat, betrag);
            }
        }
        return Status::Done;
    }

    PtString Wo(std::uint32_t kst, std::int32_t alternative, std::size_t monat) const {
        // Positions count from the start of the fiscal year: position 2 of a year from April is
        // June.
        const PtDate datum = TMonatJahr::Verschoben(m_wj.GetBeginn(), static_cast<std::int32_t>(monat));
        const PtString wo = "Kostenstelle " + PtString(kst) + ", " + StrmFmt(datum, 5).Text();
        return alternative ? wo + ", Alternativplan " + PtString(alternative) : wo;
    }
    void AddVerlust(std::uint32_t kst, std::int32_t alternative, std::size_t monat, double betrag) const {
        m_verluste.push_back(Wo(kst, alternative, monat) + ": " +
                             StrmFmt(m_umkehr ? -betrag : betrag, NumberForm::Screen, 2).Text());
    }

    TKostWJ& m_wj;
    std::uint32_t m_zeile, m_basis;
    Planumstellung m_art;
    std::vector<PtString>& m_verluste;
    std::vector<std::int32_t> m_alternativen; // the plan first
    bool m_umkehr = false;                    // users see the amounts with the opposite sign
    Fixanteil m_fixanteil;                    // of amounts; a percentage follows its base row
};

} // namespace

Status TKostWerteContent::ConvertPlanwertePerNummer(std::uint32_t zeile, std::uint32_t basis,
                                                    Planumstellung art, std::vector<PtString>& verluste) {
    const Umstellung umstellung(m_wj, zeile, basis, art, verluste);
    return m_werte.ChangeAll([&](TKostWerteKSt& werte) {
        // Values under cost centre 0 are left as they are, which counts as success.
        const bool isStelle = werte.GetRecord()->m_ulKSt != 0;
        return isStelle ? umstellung.StelleUm(werte) : Status();
    });
}

Status TKostKreis::KonvertiereProzentplandaten(std::uint32_t zeile, std::uint32_t basis, Planumstellung art) {
    Ref<TKostZeile> reihe;
    (void)GetZeile(reihe.Out(), static_cast<std::int32_t>(zeile));
    const auto kostenart = reihe && reihe->IsKostenart() ? reihe.As<TKostArt>() : Ref<TKostArt>();
    // Only a cost type is asked whether it takes percentages, and not on the way back to amounts.
    // A row that isn't found or is of another kind passes without this question.
    if (kostenart && art != Planumstellung::InBetraege) {
        if (const Status allowed = kostenart->NimmtProzente(this); !allowed.Ok()) return allowed;
    }
    // The check for shared data is needed only if some year has values to convert; a row without
    // them may change its kind regardless.
    const bool hatWerte = std::ranges::any_of(AlleWJ(), [&](const Ref<TKostWJ>& wj) {
        return wj->GetWerteContent()->HasWerteBis(wj->GetAnzahlPerioden(), zeile);
    });
    const Status darf = hatWerte ? PruefeUngeteilt(*this, StammZeilen, "Die Zeilen") : Status();
    if (!darf.Ok()) return darf;
    UnitOfWork unit(*GetMandantBase());
    std::vector<PtString> verluste;
    for (const Ref<TKostWJ>& wj : AlleWJ()) {
        const Status converted =
            wj->GetWerteContent()->ConvertPlanwertePerNummer(zeile, basis, art, verluste);
        if (!converted.Ok()) return converted;
    }
    const Status stored = unit.Commit();
    const LogGroup group;
    // Without a successful commit the row has lost nothing, so no warning is given.
    for (const PtString& verlust : verluste)
        if (stored.Ok())
            GetMessageQueue().Warn() << "Zeile " << zeile << " verliert Planwerte, weil die Basiszeile "
                                     << basis << " keinen Plan hat: " << verlust;
    return stored;
}

} // namespace zerna

/*
 * Looks up rows and cost centres of the group and makes those it lacks after a member's. The
 * numbers of statistics rows are gathered from the group and then from each unit handed in, into
 * one set that allows summing and one that forbids it. New objects are filled inside the callback
 * of the creating call and then looked up by number, so the lookup also tells whether the creation
 * worked.
 */
#include "gruppenstamm.h"

#include "costcentres/stellenverwaltung.h"
#include "project/change.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"

#include <algorithm>

inline namespace zerna {
namespace consolidation {

Gruppenstamm::Gruppenstamm(TKostKreis& kreis, const Konsolidierungsauftrag& auftrag, Laufprotokoll& protokoll)
    : m_kreis(kreis)
    , m_auftrag(auftrag)
    , m_protokoll(protokoll) {
    // The group's own rows count too: a ban there holds for every member.
    MerkeStatistik(kreis);
}

// A row that one unit allows and another forbids stands in both sets, which is what makes it
// disputed.
void Gruppenstamm::MerkeStatistik(TKostKreis& kreis) {
    for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle())
        if (const auto* const art = dynamic_cast<const TKostArt*>(zeile.Get()); art && art->IsStatistik())
            (art->GetKumulierungsverbotBereich() ? m_verbotene : m_erlaubte).insert(art->GetNummer());
}

void Gruppenstamm::MeldeVerbotene() const {
    for (const std::uint32_t zeile : m_verbotene)
        if (IsStrittig(zeile))
            m_protokoll.Melde("Die Statistikzeile " + PtString(zeile) +
                              " wird nicht konsolidiert, da ein Verbot für die Bereichssummenbildung "
                              "vorliegt.");
}

Ref<TKostZeile> Gruppenstamm::Zeile(std::uint32_t nummer) const {
    Ref<TKostZeile> zeile;
    (void)m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    return zeile;
}

Ref<TKostStelle> Gruppenstamm::Stelle(std::uint32_t nummer) const {
    Ref<TKostStelle> stelle;
    (void)m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer));
    return stelle;
}

namespace {

// Without what belongs to the member alone. The group gets amounts, so nothing is planned by another row.
void Kopiere(const TKostArt& vorlage, TKostArt& neue) {
    // Copied whole first, then cleared: the other way round the copy would bring the member's
    // values back.
    CopyFields(*vorlage.GetRecord(), *neue.GetRecord());
    (void)neue.SetZahlschluessel({});
    (void)neue.SetBankId(0);
    neue.SetStatZeileSaison(0);
    (void)neue.SetPlanInfo(TKostArt::OhneBasis, 0, 0, 0);
}

} // namespace

Ref<TKostZeile> Gruppenstamm::LegeAn(const TKostZeile& vorlage) const {
    const std::int32_t art = vorlage.IsStatistik() ? TKostZeile::Statistik : TKostZeile::Kostenart;
    (void)m_kreis.GetZeilenVerwaltung()->CreateZeile(vorlage.GetNummer(), art, [&](TKostZeile& neue) {
        // Both kinds asked for above have to be made as TKostArt objects, which the casts below
        // rely on.
        if (const auto* const kostenart = dynamic_cast<const TKostArt*>(&vorlage)) {
            Kopiere(*kostenart, static_cast<TKostArt&>(neue));
        } else {
            neue.SetBezeichnung(vorlage.GetBezeichnung(-1));
            static_cast<TKostArt&>(neue).SetVorzUmkehr(vorlage.GetVorzUmkehr());
            static_cast<TKostArt&>(neue).SetLiquid(false); // nobody pays what is allocated
        }
        // Must come after the copying, which may have brought a comparison row that the group
        // doesn't have.
        if (!Zeile(neue.GetVerglZeileNr())) neue.SetVerglZeile(0);
        return Status();
    });
    return Zeile(vorlage.GetNummer());
}

// Who sees it, and how it is classified, is the group's business.
Ref<TKostStelle> Gruppenstamm::LegeAn(const TKostStelle& vorlage, std::uint32_t nummer) const {
    (void)m_kreis.GetStellenVerwaltung()->CreateKostStelle(nummer, [&](TKostStelle& neue) {
        Kostenstelle& record = *neue.GetKostenstelle();
        CopyFields(*vorlage.GetKostenstelle(), record);
        record.m_strVerantwortlicher = {};
        record.m_setAllowedUser.clear();
        record.m_ulUmlageZeile = record.m_ulLeitKst = 0;
        std::ranges::fill(record.m_ulKostCategory, 0);
        return Status();
    });
    return Stelle(nummer);
}

bool Gruppenstamm::Benenne(TKostStelle& stelle, const PtString& name) {
    // Recorded before the names are compared, so a later member can't rename the cost centre even
    // if the first one brought the same name or its change failed.
    if (!m_benannte.insert(stelle.GetNummer()).second || stelle.GetBezeichnung(-1) == name) return false;
    if (EditObject(stelle, [&] { stelle.SetBezeichnung(name); }).Ok()) return true;
    m_protokoll.Melde("Die Kostenstelle " + PtString(stelle.GetNummer()) +
                      " wird gerade bearbeitet und behält ihre Bezeichnung.");
    return false;
}

} // namespace consolidation
} // namespace zerna

/*
 * Gives a unit that shares the master data of a model its own copy of them. VerlasseModell finds
 * the shared model and then, within one change of the unit's record, lets Eigenkopie replace the
 * records kind by kind, marks the master data as the unit's own, takes over the category names and
 * puts the detail plans in order. What was shared has to be asked before that mark is set, since
 * the later steps depend on it. Steps after the copying run only while all went well.
 */
#include "models/modellende.h"

#include "costcentres/kostcategories.h"
#include "costcentres/kostenstelle.h"
#include "ledgerstore/auswschema.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "ledgerstore/kostzeile.h"
#include "objectdb/ptquery.h"
#include "objectdb/readfailure.h"
#include "planning/detailplanmngr.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/modellkostkreis.h"
#include "utilbox/messagequeue.h"

#include <map>

inline namespace zerna {

namespace {

// Copies for new units leave out what is a client's own business. Here it is his, so records go as a whole.
class Eigenkopie {
public:
    // The shared kinds are noted once here and decide for the whole run which records are
    // replaced.
    Eigenkopie(TKostKreis& kreis, const TModellKostKreis& modell)
        : m_kreis(kreis)
        , m_modell(modell)
        , m_geteilte(kreis.GetRecord()->m_ulGlobalStamm) {}

    Status Run() {
        // Kinds that the unit doesn't share are passed over and keep its own records. After a
        // failure the other kinds are still tried, and the result gathers them.
        Status copied = Kopiere<KostZeile>(StammZeilen);
        copied |= Kopiere<KostKontenbereich>(StammZeilen);
        copied |= Kopiere<KostKStZuschlag>(StammZeilen);
        copied |= KopiereStellen();
        copied |= Kopiere(StammKategorien, &KostCategory::m_ulTopfMandant);
        copied |= Kopiere<Kostverteilung>(StammVerteilungen);
        copied |= Kopiere<AuswSchema>(StammAuswertungen);
        copied |= Kopiere<KostBerichtskategorie>(StammAuswertungen);
        copied |= KopiereSchemen(StammZeilenSchemata, 0);
        copied |= KopiereSchemen(StammStellenSchemata, 1);
        copied |= Kopiere<AuswSchemaSpalten>(StammSpaltenSchemata);
        return copied;
    }

private:
    // Selects the records whose field `topf` holds the id of the given unit or model. Categories
    // keep that id in another field, which is why it can be passed in.
    template<class R> static PtQuery<R> Saetze(std::uint32_t R::*topf, const TBasisKostKreis& von) {
        return PtQuery<R>().Set(topf, von.TopfId());
    }

    template<class R> Status Kopiere(Stammdaten art, std::uint32_t R::*topf = &R::m_ulTopfKostKreis) {
        return m_geteilte & art ? Ersetze(Saetze(topf, m_kreis), Saetze(topf, m_modell), topf) : Status();
    }
    Status KopiereSchemen(Stammdaten art, std::int32_t typ) {
        constexpr auto topf = &AuswSchemaArtStellen::m_ulTopfKostKreis;
        const auto schemen = [&](const TBasisKostKreis& von) {
            // Schemes for rows and for cost centres are the same kind of record, told apart by
            // this type. Without it the second call would delete the copies that the first has
            // just made.
            return Saetze(topf, von).Set(&AuswSchemaArtStellen::m_iTyp, typ);
        };
        return m_geteilte & art ? Ersetze(schemen(m_kreis), schemen(m_modell), topf) : Status();
    }

    template<class R>
    Status Ersetze(const PtQuery<R>& eigene, const PtQuery<R>& geteilte, std::uint32_t R::*topf) {
        // Records the unit still had of its own, hidden while it shared those of the model. They
        // go first, or else their numbers could stand there twice beside the copies.
        PtOnDemandSet<R> verdeckte, vorlagen;
        Status copied = eigene.Run(m_kreis.GetRecord()->Base(), verdeckte);
        copied |= geteilte.Run(m_modell.GetRecord()->Base(), vorlagen);
        for (const Ref<R>& record : verdeckte)
            if (copied.Ok()) copied = record->Delete();
        for (const Ref<R>& vorlage : vorlagen) {
            if (!copied.Ok()) break;
            // Made from the class of the template at run time, so a derived record such as a
            // special kind of row stays what it is, and the cast below holds.
            const auto neu = Ref<PtObject>::Take(vorlage->Class().make(m_kreis.GetRecord()->Base()));
            vorlage->CopyStoredFields(*neu); // also numbers and stamps
            CopyFields(*vorlage, *neu);      // with its parts
            auto& kopie = static_cast<R&>(*neu);
            // Must follow the copying of the fields, which also brought the id of the model.
            // Otherwise the copy would belong to the model.
            kopie.*topf = m_kreis.TopfId();
            // The members copied along are still the model's cost centres. KopiereStellen fills
            // the set again with the unit's own.
            if constexpr (std::is_same_v<R, Kostenstelle>) kopie.m_setChildKST.Clear();
            copied = kopie.Store();
        }
        return copied;
    }

    // Members of areas are records, too.
    Status KopiereStellen() {
        // A second pass is needed because an area may come before its members: only when all cost
        // centres are copied can each member be found.
        Status copied = Kopiere<Kostenstelle>(StammKostenstellen);
        if (!copied.Ok() || !(m_geteilte & StammKostenstellen)) return copied;
        constexpr auto topf = &Kostenstelle::m_ulTopfKostKreis;
        PtOnDemandSet<Kostenstelle> kopien, vorlagen;
        copied = Saetze(topf, m_kreis).Run(m_kreis.GetRecord()->Base(), kopien);
        copied |= Saetze(topf, m_modell).Run(m_modell.GetRecord()->Base(), vorlagen);
        std::map<std::uint32_t, Ref<Kostenstelle>> seine;
        // Numbers are the same on both sides and so connect the two. An area 900 with 100 and 200
        // in the model gets the unit's own 100 and 200.
        for (const Ref<Kostenstelle>& kopie : kopien) seine[kopie->m_ulNummer] = kopie;
        for (const Ref<Kostenstelle>& vorlage : vorlagen) {
            if (!copied.Ok() || vorlage->m_setChildKST.IsEmpty()) continue;
            // The entry exists, as the first pass made a copy of each template under its number.
            Kostenstelle& bereich = *seine[vorlage->m_ulNummer];
            for (const Ref<Kostenstelle>& mitglied : vorlage->m_setChildKST)
                if (const auto seins = seine.find(mitglied->m_ulNummer); seins != seine.end())
                    bereich.m_setChildKST.Append(*seins->second);
            copied = bereich.Store();
        }
        return copied;
    }

    TKostKreis& m_kreis;
    const TModellKostKreis& m_modell;
    const std::uint32_t m_geteilte;
};

// Their names stand with the unit.
Status UebernimmKategorienamen(TKostKreis& kreis, TModellKostKreis& modell) {
    // Titles and visibility are set for all types first and then stored with one call.
    TKostCategoriesMgmt &eigene = *kreis.GetKostCategoriesMgmt(), &vorlage = *modell.GetKostCategoriesMgmt();
    for (std::int32_t type = 0; type < TKostCategoriesMgmt::Types; ++type) {
        eigene.SetTitle(type, vorlage.GetTitle(type));
        eigene.SetVisible(type, vorlage.IsVisible(type));
    }
    return eigene.WriteXmlSettings();
}

// His rows now tell how he plans them, and no more how others do.
Status OrdneDetailplaene(TKostKreis& kreis) {
    // Goes through the first fiscal year of the unit; without one there is nothing to put in
    // order.
    return kreis.AlleWJ().empty() ? Status()
                                  : TKostDetailPlanMngr(*kreis.AlleWJ().front()).CheckAndReorg(false);
}

} // namespace

Status VerlasseModell(TKostKreis& kreis) {
    if (!kreis.GetRecord() || !kreis.IsGlobalStamm(AlleStammdaten)) return Status::NotFound;
    Status left = PruefeGesamtsicht(*kreis.GetMandantBase(), "Eine eigene Kopie des Modells enthält");
    KostKreis* const geteiltes = kreis.GetStammRecord(AlleStammdaten);
    // A failed check keeps its own status. Only a shared record that can't be found becomes
    // Failed.
    if (!left.Ok() || !geteiltes) return left.Ok() ? Status(Status::Failed) : left;
    const auto modell = MakeRef<TModellKostKreis>(geteiltes);
    return ChangeRecord(kreis.GetRecord(), [&] {
        // Both are asked before SetLocalStamm, after which the unit no longer counts as sharing
        // them.
        const bool hatKategorien = kreis.IsGlobalStamm(StammKategorien);
        const bool hatZeilen = kreis.IsGlobalStamm(StammZeilen);
        left = Eigenkopie(kreis, *modell).Run();
        kreis.SetLocalStamm(AlleStammdaten);
        if (left.Ok() && hatKategorien) left = UebernimmKategorienamen(kreis, *modell);
        // Comes last, because the rows have to be the unit's own by then.
        if (left.Ok() && hatZeilen) left = OrdneDetailplaene(kreis);
        return left |= AnswerFailedReadOf(*kreis.GetMandantBase());
    });
}

} // namespace zerna

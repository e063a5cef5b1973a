/*
 * Finds out where the number of a row or cost centre is used, and frees such a number. The search
 * draws on two sources: fields of records, which the databases are asked about, and mentions in
 * formulas and settings, which are read from the loaded objects. Both end in Add, which drops
 * repeated finds and the record that bears the number itself. For a client both units of the
 * project are searched, since one may name numbers of the other. Failures don't end the search;
 * their status is merged, so the list may then be incomplete.
 */
#include "project/verwendungen.h"

#include "analyses/balancedscorecards.h"
#include "analyses/breakeven.h"
#include "analyses/saisonkurve.h"
#include "costcentres/stellenverwaltung.h"
#include "kreisdaten.h"
#include "ledgerstore/auswschema.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "ledgerstore/kostcash.h"
#include "ledgerstore/kostdetailplanung.h"
#include "ledgerstore/kostwerte.h"
#include "ledgerstore/risiko.h"
#include "liquidity/liquiditaetszeilen.h"
#include "objectdb/readfailure.h"
#include "planning/investitionsplan.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/mandanten.h"
#include "project/stammprotokoll.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtseinstellungen.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <set>

inline namespace zerna {

namespace {

// What people call a record that stands by itself, and which kind of master data it is.
struct Satzart {
    PtString name;
    std::uint32_t stammdaten = 0; // 0 what each unit has of its own
};

Satzart Of(const KostZeile& zeile) {
    // These lines are told apart by their label, the others by number.
    if (zeile.m_ulType == TKostLiqZeile::Sonstige)
        return {"Liquiditätszeile " + zeile.m_strBezeichnung, StammZeilen};
    const char* const art = zeile.m_ulType == TKostZeile::Ergebnis ? "Ergebniszeile "
                            : zeile.m_ulType == TKostZeile::Umlage ? "Umlagezeile "
                                                                   : "Zeile ";
    return {art + PtString(zeile.m_ulNummer), StammZeilen};
}
Satzart Of(const Kostenstelle& stelle) {
    return {(stelle.m_ulType ? "Bereich " : "Kostenstelle ") + PtString(stelle.m_ulNummer),
            StammKostenstellen};
}
Satzart Of(const AuswSchemaArtStellen& schema) {
    if (schema.m_iTyp == 0) return {"Zeilenschema " + PtString(schema.m_lNr), StammZeilenSchemata};
    return {"Kostenstellenschema " + PtString(schema.m_lNr), StammStellenSchemata};
}
Satzart Of(const AuswSchemaSpalten& schema) {
    return {"Spaltenschema " + PtString(schema.m_lNr), StammSpaltenSchemata};
}
Satzart Of(const Kostverteilung& verteilung) {
    return {"Verteilung von Konto " + ConvertFTOA(verteilung.m_dKonto), StammVerteilungen};
}
Satzart Of(const KostKontenbereich& konten) {
    return {"Konten der Zeile " + PtString(konten.m_ulNummer), StammZeilen};
}
Satzart Of(const KostKStZuschlag&) {
    return {"Zuschläge", StammZeilen};
}
Satzart Of(const KostDetailplanung& plan) {
    return {"Detailplan der Zeile " + PtString(plan.m_ulKoANummer) + ", Kostenstelle " + plan.m_ulKStNummer};
}
Satzart Of(const KostKonsMandant& mandant) {
    return {NenneMandant("Konsolidierung von Mandant ", mandant.m_ulNummer,
                         "Konsolidierung von einem anderen Mandanten")};
}
Satzart Of(const Risikoauswirkung&) {
    return {"Auswirkungen von Risiken"};
}
Satzart Of(const KostBeleg&) {
    return {"Buchungen"};
}
Satzart Of(const KostWerteKSt&) {
    return {"Werte"};
}
Satzart Of(const KostKommentare&) {
    return {"Kommentare"};
}
Satzart Of(const AuswertProp&) {
    return {"Break-even-Analyse"};
}
Satzart Of(const KostCashKW&) {
    return {"Bankaufteilung"};
}
Satzart Of(const KostWj&) {
    return {"Saisonkurve"};
}
Satzart Of(const KostProjekt&) {
    return {"Liquiditätsvorschau"};
}
Satzart Of(const KostBalancedScoreCard& karte) {
    return {"Scorecard \"" + TKostBalancedScoreCard::BezeichnungOf(&karte) + "\""};
}

// Tries the classes of R in turn. A later match replaces an earlier one, so a derived class would
// have to stand after its base. A record that fits none is called "Einstellungen".
template<class... R> Satzart SatzartIn(const PtObject& record) {
    Satzart art{"Einstellungen"};
    const auto pruefe = [&]<class Art>(const Art* satz) {
        if (satz) art = Of(*satz);
    };
    (pruefe(dynamic_cast<const R*>(&record)), ...);
    return art;
}

// Receivers and lines of schemes are parts of others. Fiscal years and the project have settings of their
// own.
Satzart SatzartOf(const Ref<PtObject>& record) {
    Ref<PtObject> ganzes = record;
    while (!ganzes.As<KostWj>() && !ganzes.As<KostProjekt>() && ganzes->Owner()) ganzes = ganzes->Owner();
    // A new overload of Of has no effect until its class is in this list as well.
    return SatzartIn<KostZeile, Kostenstelle, AuswSchemaArtStellen, AuswSchemaSpalten, Kostverteilung,
                     KostKontenbereich, KostKStZuschlag, KostDetailplanung, KostKonsMandant, Risikoauswirkung,
                     KostBeleg, KostWerteKSt, KostKommentare, AuswertProp, KostCashKW, KostWj, KostProjekt,
                     KostBalancedScoreCard>(*ganzes);
}

// One search for one number. It holds references to the unit and to the result list, so both have
// to outlive it.
class Suche {
public:
    Suche(TBasisKostKreis& kreis, Nummernart art, std::uint32_t nummer, std::vector<Verwendung>& out)
        : m_kreis(kreis)
        , m_client(dynamic_cast<TKostKreis*>(&kreis))
        , m_art(art)
        , m_nummer(nummer)
        , m_out(out) {
        // Looks up the record that bears the number. If there is none, m_selbst stays null and Add
        // drops no find as being the record itself.
        Ref<TKostZeile> zeile;
        Ref<TKostStelle> stelle;
        if (art == Nummernart::Zeile && kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok())
            m_selbst = zeile->GetRecord();
        if (art == Nummernart::Stelle &&
            kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok())
            m_selbst = stelle->GetKostenstelle();
    }

    Status Run() {
        Status found = InFeldern();
        TKostProjectImp* const projekt = m_client ? m_client->GetProject() : nullptr;
        for (const std::int32_t nr : {0, 1}) {
            TKostKreis* const kreis = projekt ? projekt->GetKostKreis(nr) : nullptr;
            if (!kreis) continue;
            InZeilen(*kreis);
            InText(kreis->GetRecord(), kreis->GetNennungen(), *kreis);
            InText(kreis->GetRecord(), reportdefs::GetBerichtsnennungen(*kreis->GetRecord()), *kreis);
            found |= InAnalysen(*kreis);
        }
        // Without a project the loop above had no units to read, so the rows of the unit itself
        // are read here.
        if (!projekt) InZeilen(m_kreis);
        // The project belongs to neither unit. Passing m_kreis makes a mention without a unit
        // count as one of m_kreis, and keeps the note on the other unit out of the name.
        if (projekt) InText(projekt->GetRecord(), projekt->GetNennungen(), m_kreis);
        if (projekt) InScorecards(*projekt);
        return found |= m_art == Nummernart::Stelle ? InBereichen() : InAnlagen();
    }

    // What a model owns stays as it is.
    Status GibFrei() {
        // Asks the same places as InFeldern, but only those in the unit's own database, and stops
        // at the first failure. The report settings forget the number only after all of these have
        // released it.
        Status freed;
        for (const Ort& bei : Orte())
            if (freed.Ok() && bei.ort.base == Eigener().base) freed = bei.ort.base->ReleaseNumber(Frage(bei));
        return freed.Ok() && m_client ? reportdefs::VergissNummer(*m_client->GetRecord(), m_art, m_nummer)
                                      : freed;
    }

private:
    // Where records lie that may use the number.
    enum class Platz { Stammdaten, Jahr, JahrDesAnderen };

    struct Ort {
        Stammort ort;
        Platz platz;
    };
    std::vector<Ort> Orte() {
        // A set, because several kinds of master data can lie in one place. A unit that takes both
        // rows and schemes from the same model yields that place once, so its records aren't asked
        // about twice.
        std::set<Stammort> stammdaten{Eigener()};
        for (std::uint32_t art = StammZeilen; art <= StammKategorien; art <<= 1)
            if (const Stammort ort = m_kreis.GetStammort(art)) stammdaten.insert(ort);
        std::vector<Ort> orte;
        for (const Stammort& ort : stammdaten) orte.push_back({ort, Platz::Stammdaten});
        for (const std::int32_t nr : {0, 1}) {
            TKostProjectImp* const projekt = m_client ? m_client->GetProject() : nullptr;
            TKostKreis* const kreis = projekt ? projekt->GetKostKreis(nr) : nullptr;
            if (!kreis) continue;
            // The years lie in partitions of their own. Those of the other unit are marked, and
            // Frage then clears isOwn.
            for (const Ref<TKostWJ>& wj : kreis->AlleWJ())
                orte.push_back({{&wj->GetRecord()->Base(), wj->TopfId()},
                                kreis == m_client ? Platz::Jahr : Platz::JahrDesAnderen});
        }
        return orte;
    }
    Stammort Eigener() const { return {&m_kreis.GetRecord()->Base(), m_kreis.TopfId()}; }

    NumberQuestion Frage(const Ort& bei) {
        // partition says where to look, number and unit what to look for: the unit stays that of
        // m_kreis even when a year of the other one is asked. A model gives 0 as its unit.
        return {.of = (m_art == Nummernart::Zeile ? ClassOf<KostZeile>() : ClassOf<Kostenstelle>()).name,
                .number = m_nummer,
                .partition = bei.ort.topf,
                .unit = m_kreis.IsModell() ? 0 : m_kreis.GetKostKreisNr(),
                .isOwn = bei.platz != Platz::JahrDesAnderen};
    }

    Status InFeldern() {
        Status found;
        for (const Ort& bei : Orte()) {
            std::vector<NumberUse> gefunden;
            found |= bei.ort.base->FindUses(Frage(bei), gefunden);
            for (const NumberUse& use : gefunden) {
                Ref<PtObject> record;
                // A use that can't be read is noted in the status and left out, while the rest are
                // still delivered. Gilt is asked only for places of master data, not for those of
                // fiscal years.
                const Status read = PtObject::Find(use.record, record.Out());
                if (!read.Ok())
                    found |= read;
                else if (bei.platz != Platz::Stammdaten || Gilt(record, bei.ort))
                    Add(record, use.role);
            }
        }
        return found;
    }

    // A unit that follows a model may have master data of its own that nobody sees.
    bool Gilt(const Ref<PtObject>& record, const Stammort& ort) const {
        // A record counts if it lies where m_kreis takes its kind from. If the unit follows a
        // model for its rows, a row left in its own partition is in the wrong place and dropped. A
        // detail plan, with stammdaten 0, counts only in the unit's own place.
        const std::uint32_t stammdaten = SatzartOf(record).stammdaten;
        return (stammdaten ? m_kreis.GetStammort(stammdaten) : Eigener()) == ort;
    }

    Status InBereichen() {
        std::vector<Ref<Kostenstelle>> bereiche;
        const Status found = m_kreis.GetStellenVerwaltung()->GetBereicheMit(m_nummer, bereiche);
        for (const Ref<Kostenstelle>& bereich : bereiche) Add(bereich, Role::Basis);
        return found;
    }

    Status InAnlagen() {
        PtOnDemandSet<KostDetailplanung> anlagen;
        // A model isn't asked at all and gives an empty list with a good status.
        const Status found = m_client ? GetAnlagenNach(*m_client, m_nummer, anlagen) : Status();
        for (const Ref<KostDetailplanung>& anlage : anlagen) Add(anlage, Role::Basis);
        return found;
    }

    void InZeilen(TBasisKostKreis& kreis) {
        for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle())
            InText(zeile->GetRecord(), zeile->GetNennungen(), kreis);
        // Liquidity lines of these three kinds are read through lists of their own, in addition to
        // the rows above.
        for (const auto art :
             {TKostLiqSonst::Zahlung, TKostLiqSonst::Finanzposten, TKostLiqSonst::Kreditposten}) {
            TKostLiqZeilen posten(kreis, art);
            for (const Ref<TKostLiqSonst>& zeile : Walk<TKostLiqSonst>(posten))
                InText(zeile->GetRecord(), zeile->GetNennungen(), kreis);
        }
    }

    void InScorecards(TKostProjectImp& projekt) {
        TKostBalancedScoreCards karten(&projekt);
        (void)karten.Filter();
        for (const Ref<TKostBalancedScoreCard>& karte : Walk<TKostBalancedScoreCard>(karten))
            InText(karte->GetRecord(), karte->GetNennungen(), m_kreis);
    }

    Status InAnalysen(TKostKreis& kreis) {
        for (const Ref<TKostWJ>& wj : kreis.AlleWJ())
            InText(wj->GetRecord(), TKostSaisonkurve::GetNennungen(*wj), kreis);
        const Ref<TAuswertProp> breakEven = TKostBreakEvenInfo::GetSettings(kreis);
        // What the seasonal curves yielded is in the list by now and stays there; Run merges the
        // failure and goes on.
        if (!breakEven) return Status::Failed;
        InText(breakEven->GetRecord(), TKostBreakEvenInfo::GetNennungen(*breakEven), kreis);
        return Status::Done;
    }

    void InText(PtObject* record, const std::vector<Nennung>& nennungen, TBasisKostKreis& kreis) {
        for (const Nennung& nennung : nennungen) {
            // -1 means the unit in whose text the mention stands, any other value a unit by its
            // number. Units are compared by address, which works only if m_kreis is the very
            // object the project hands out. Without m_client a numbered mention never matches.
            const bool meintSie = nennung.kreis == -1
                                      ? &kreis == &m_kreis
                                      : m_client && nennung.kreis == m_client->GetKostKreisNr();
            if (meintSie && nennung.art == m_art && nennung.nummer == m_nummer)
                Add(Ref<PtObject>::Hold(record), nennung.rolle,
                    &kreis == &m_kreis ? PtString() : " von " + project::Kreisname(kreis.GetKostKreisNr()));
        }
    }

    void Add(const Ref<PtObject>& record, Role rolle, const PtString& vonAnderem = {}) {
        if (record.Get() == m_selbst) return;
        // A record appears once per role, whether found by field or by text. For Role::Owner one
        // entry per class is enough: a thousand bookings give a single "Buchungen". Entries that
        // the caller already had in the list count as well.
        const auto isBekannt = [&](const Verwendung& andere) {
            return andere.rolle == rolle &&
                   (andere.record == record ||
                    (rolle == Role::Owner && &andere.record->Class() == &record->Class()));
        };
        if (std::ranges::none_of(m_out, isBekannt))
            m_out.push_back({record, rolle, SatzartOf(record).name + vonAnderem});
    }

    TBasisKostKreis& m_kreis;
    TKostKreis* const m_client; // null for a model
    const Nummernart m_art;
    const std::uint32_t m_nummer;
    const PtObject* m_selbst = nullptr; // whose number it is; the unit holds it
    std::vector<Verwendung>& m_out;
};

} // namespace

Status GetVerwendungen(TBasisKostKreis& kreis, Nummernart art, std::uint32_t nummer,
                       std::vector<Verwendung>& out) {
    if (!kreis.GetRecord() || !nummer) return Status::Failed;
    Status found = Suche(kreis, art, nummer, out).Run();
    // Read failures are asked for after the search, when the lists have been walked. out keeps
    // what was found even if the answer isn't Ok.
    return found |= AnswerFailedReadOf(*kreis.GetMandantBase());
}

Status GibNummerFrei(TBasisKostKreis& kreis, Nummernart art, std::uint32_t nummer) {
    // Suche needs a list to refer to, but GibFrei adds nothing to it.
    std::vector<Verwendung> keine;
    return kreis.GetRecord() && nummer ? Suche(kreis, art, nummer, keine).GibFrei() : Status(Status::Failed);
}

} // namespace zerna

/*
 * Converts a database to newer layouts, step by step, in the order of a table whose positions are
 * the version numbers. BuildUpVersionierungen registers the steps; OnVersionierung runs those
 * above the version it is given and records for each whether it worked. A step reaches its data in
 * one of two ways: through the project of the client, which passes over databases without a
 * client, or record by record through the whole database.
 */
#include "project/versionierung.h"

#include "analyses/balancedscorecard.h"
#include "analyses/balancedscorecards.h"
#include "costcentres/skr51kfz.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/qzmanager.h"
#include "ledgerstore/kostcash.h"
#include "objectdb/readfailure.h"
#include "project/kostkreis.h"
#include "project/mandanten.h"
#include "project/modellkostkreis.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "rows/zeilenverwaltung.h"

inline namespace zerna {

namespace {

// Calls `f` for the cost accounting of the client whose database it is.
Status FuerProjekt(const PtBase& base, const std::function<Status(TKostProjectImp&)>& f) {
    // A database without a client has no project to convert and counts as done, not as failed. The
    // same goes for a client for whom OeffneProjekt answers with the end status. A project that
    // opens without a record is an error.
    if (!GetCurrentQZManager() || !base.Mandant()) return Status::Done;
    Ref<TMandant> mandant;
    Ref<TKostProjectImp> projekt;
    const Status found = OeffneProjekt(base.Mandant(), mandant, projekt);
    if (found.IsEnd()) return Status::Done;
    if (found.Ok() && !projekt->GetRecord()) return Status::Failed;
    return found.Ok() ? f(*projekt) : found;
}

// Runs f on the records of class T in the database and stops at the first failure, or with Stopped
// when progress.Step() says no. What f did to earlier records isn't undone here.
template<class T> Status FuerAlle(PtBase& base, const char* text, const std::function<Status(T&)>& f) {
    PtOnDemandSet<T> records;
    if (const Status asked = PtQuery<T>().Run(base, records); !asked.Ok()) return asked;
    const std::int32_t anzahl = records.Count();
    TProgress progress(text, anzahl, anzahl > 200 ? 20 : 0);
    for (const Ref<T>& record : records) {
        if (!progress.Step()) return Status::Stopped;
        if (const Status done = f(*record); !done.Ok()) return done;
    }
    return Status::Done;
}

// Units of clients and models alike: only what lies in their own partition counts.
Status FuerAlleKreise(PtBase& base, const char* text, const std::function<Status(TBasisKostKreis&)>& f) {
    // The wrapper is a temporary that lives until f returns, so f mustn't keep a reference to it.
    return FuerAlle<KostKreis>(base, text,
                               [&](KostKreis& record) { return f(*MakeRef<TModellKostKreis>(&record)); });
}

// --- the steps

Status WandleAlteScorecard(PtBase& base) {
    return FuerProjekt(
        base, [](TKostProjectImp& projekt) { return TKostBalancedScoreCards(&projekt).ConvertToThis(); });
}

// Formulas in the notation of older programs come along, also those of models: nothing else reads them.
Status OrdneEigenschaften(PtBase& base) {
    constexpr const char* text = "Reorganisation von Kostkreis- und Projekt-Eigenschaften";
    // Without a client only the formulas of the units are converted; the properties are
    // reorganised for clients alone.
    if (!base.Mandant())
        return FuerAlleKreise(base, text, [](TBasisKostKreis& kreis) {
            return kreis.GetZeilenVerwaltung()->KonvertiereKennzahlen();
        });
    const ProgressScope progress(text);
    return FuerProjekt(base, [](TKostProjectImp& projekt) {
        // The project comes first, then its units, and the formulas last. Each part runs only if
        // those before it worked, and a unit that doesn't exist is passed over.
        Status done = projekt.ReOrgKostGadgetProperties(true, true);
        for (const std::int32_t nr : {0, 1}) {
            TKostKreis* const kreis = projekt.GetKostKreis(nr);
            if (done.Ok() && kreis) done = kreis->ReOrgKostKreisProperties(true, true);
        }
        return done.Ok() ? projekt.KonvertiereKennzahlen() : done;
    });
}

Status MerkeStellennamen(PtBase& base) {
    return FuerAlleKreise(base, "Language-Code von Kostenstellen", [](TBasisKostKreis& kreis) {
        return kreis.GetStellenVerwaltung()->SetLangCodeConv();
    });
}

Status MerkeZeilennamen(PtBase& base) {
    return FuerAlleKreise(base, "Language-Code von Kostenarten", [](TBasisKostKreis& kreis) {
        return kreis.GetZeilenVerwaltung()->SetLangCodeConv();
    });
}

Status WandleScorecards(PtBase& base) {
    return FuerAlle<KostBalancedScoreCard>(
        base, "Konvertierung der Balanced Scorecard",
        [](KostBalancedScoreCard& record) { return MakeRef<TKostBalancedScoreCard>(&record)->Convert(); });
}

Status WandleIntervalle(PtBase& base) {
    return FuerAlleKreise(base, "Intervall-Eigenschaften der Bereiche", [](TBasisKostKreis& kreis) {
        return kreis.GetStellenVerwaltung()->ConvertAutoRangeProperties();
    });
}

Status WandleMitglieder(PtBase& base) {
    return FuerAlleKreise(base, "Bereichszuordnungen aus Modellabgleich", [](TBasisKostKreis& kreis) {
        return kreis.GetStellenVerwaltung()->ConvertChildKST();
    });
}

// Brands and locations of this client, which older programs kept in a file for all of them. Those that the
// unit has already stay.
Status UebernimmMarken(const TMandant& mandant, TKostKreis& kreis) {
    PtString text;
    (void)kreis.GetKostKreisProperty(TKostSKR51Kfz::Einstellung, text);
    std::map<std::uint32_t, PtString> texte;
    if (!text.IsEmpty() || TKostSKR51Kfz::GetDataToConvert(texte) <= 0) return Status::Done;
    // The keys are numbers and become text for the comparison: key 12 fits the client whose short
    // name is "12". A client without an entry is no failure and just leaves the setting empty.
    const auto eigener = std::ranges::find_if(
        texte, [&](const auto& each) { return PtString(each.first) == mandant.GetKurzBezeichnung(); });
    return eigener == texte.end() ? Status()
                                  : kreis.SetKostKreisProperty(TKostSKR51Kfz::Einstellung, eigener->second);
}

// The switch of the car trade was one of the project and is now one of "KOST 1".
Status OrdneSKR51(PtBase& base) {
    const ProgressScope progress("Reorganisation der Einstellungen SKR51 Kfz-Branche");
    return FuerProjekt(base, [&](TKostProjectImp& projekt) -> Status {
        constexpr std::uint32_t alterSchalter = 0x1000;
        TKostKreis* const kreis = projekt.GetKostKreis(0);
        if (!kreis) return Status::Failed;
        KostProjekt* const record = projekt.GetRecord();
        UnitOfWork unit(base);
        Status done;
        // The unit gets the switch before the project loses its flag, and both lie in one unit of
        // work. A second run finds the flag cleared and goes straight on to the brands.
        if (record->m_ulFlags & alterSchalter) {
            if (!kreis->IsSKR51Kfz()) done = kreis->SetSKR51Kfz(true);
            if (done.Ok()) done = ChangeRecord(record, [&] { record->m_ulFlags &= ~alterSchalter; });
        }
        if (done.Ok()) done = UebernimmMarken(*projekt.GetMandant(), *kreis);
        return done.Ok() ? unit.Commit() : done;
    });
}

// What the unit saw with the rows of its model, unless it has some of its own already.
template<class R> Status UebernimmVomModell(const TKostKreis& kreis) {
    const auto saetze = [](const Stammort& ort, PtOnDemandSet<R>& out) {
        return PtQuery<R>().Set(&R::m_ulTopf, ort.topf).Run(*ort.base, out);
    };
    // seiner is where the unit's own records belong, modell where its rows come from. With
    // seiner.topf 7 and modell.topf 3, the records of 3 are copied under 7, and the originals stay
    // in 3 for others who share the model.
    const Stammort seiner{kreis.GetMandantBase(), kreis.TopfId()}, modell = kreis.GetStammort(StammZeilen);
    PtOnDemandSet<R> eigene, gesehene;
    Status taken = modell ? saetze(seiner, eigene) : Status();
    // Records of its own may also come from an earlier run, so repeating the step adds no
    // duplicates.
    if (!taken.Ok() || !modell || !eigene.IsEmpty()) return taken;
    taken = saetze(modell, gesehene);
    for (const Ref<R>& record : gesehene) {
        const auto neuer = MakeRef<R>(*seiner.base);
        // The partition is set after CopyFields; the other way round, the copy could carry that of
        // the model and be filed there.
        CopyFields(*record, *neuer);
        neuer->m_ulTopf = seiner.topf;
        // After a failed Store the remaining copies are built but not stored, and the first error
        // is the one returned.
        if (taken.Ok()) taken = neuer->Store();
    }
    return taken;
}

// Bank connections and cash figures lay with the rows, where all who share a model had the same ones.
Status TrenneBanken(PtBase& base) {
    return FuerProjekt(base, [&](TKostProjectImp& projekt) {
        UnitOfWork unit(base);
        Status done = unit.Begun();
        for (const std::int32_t nr : {0, 1}) {
            const TKostKreis* const kreis = projekt.GetKostKreis(nr);
            if (!kreis || !kreis->IsGlobalStamm(StammZeilen)) continue;
            if (done.Ok()) done = UebernimmVomModell<KostBankVerbindung>(*kreis);
            if (done.Ok()) done = UebernimmVomModell<KostCashKW>(*kreis);
        }
        // One commit serves both units and both kinds of record: if one copy failed, none of them
        // is committed.
        return done.Ok() ? unit.Commit() : done;
    });
}

// The position in the table below is the version number, so new steps belong at the end. One put
// in between would renumber those after it, and databases would skip or repeat a conversion.
struct Umstellung {
    const char* titel;
    const char* beschreibung;
    Status (*wandle)(PtBase& base);
};

// In order, from number 1.
constexpr Umstellung umstellungen[] = {
    {"Konvertierung der Balanced Scorecard",
     "Die neu gestaltete Balanced Scorecard erfordert eine Konvertierung der Daten aus dem "
     "Management-Informationssystem Kuvestra.",
     &WandleAlteScorecard},
    {"Reorganisation von Kostkreis- und Projekt-Eigenschaften",
     "Optimierter Zugriff auf Kostkreis- und KostGadget-Eigenschaften für alle Controlling-Auswertungen.",
     &OrdneEigenschaften},
    {"Konvertierung des Language-Codes bei Kostenstellen",
     "Zur Optimierung der Kostenstellen-Suche mit Umlauten werden die Kostenstellen-Bezeichnungen "
     "konvertiert.",
     &MerkeStellennamen},
    {"Konvertierung des Language-Codes bei Kostenarten",
     "Zur Optimierung der Kostenarten-Suche mit Umlauten werden die Kostenarten-Bezeichnungen konvertiert.",
     &MerkeZeilennamen},
    {"Konvertierung DVD 3/2013 der Balanced Scorecard",
     "Neue Eigenschaften der Balanced Scorecard erfordern eine Konvertierung der bisher gespeicherten "
     "Scorecards.",
     &WandleScorecards},
    {"Konvertierung der Intervall-Eigenschaften von Bereichen",
     "Durch eine neue Anordnung der Intervall-Eigenschaften im Kostenstellenstamm ist eine Konvertierung der "
     "bisher gespeicherten Daten notwendig.",
     &WandleIntervalle},
    {"Konvertierung von Bereichszuordnungen aus Modellabgleich",
     "Konvertierung von Bereichszuordnungen aus Abgleich mit einem Stammdatenmodell. Referenzen auf das "
     "Modell werden ggf. ersetzt.",
     &WandleMitglieder},
    {"Reorganisation der Einstellungen von SKR51 Kfz-Branche",
     "Optimierter Zugriff auf die Einstellungen der Option SKR51 Kfz-Branche im Firmenstamm.", &OrdneSKR51},
    {"Bankverbindungen bei gemeinsamen Stammdatenmodellen",
     "Jeder Kostkreis hat seine eigenen Bankverbindungen und Cash-Kennzahlen, auch wenn er seine Zeilen mit "
     "anderen teilt.",
     &TrenneBanken},
};

Status Wandle(const Umstellung& schritt, PtBase& base) {
    Status done = schritt.wandle(base);
    return done |= AnswerFailedReadOf(base); // a list that ended early is not converted
}

} // namespace

void TKostDbVersionierung::BuildUpVersionierungen() {
    std::int32_t nummer = 0;
    for (const Umstellung& schritt : umstellungen)
        AddDbVersionierung(schritt.titel, ++nummer, schritt.beschreibung);
}

Status TKostDbVersionierung::OnVersionierung(PtBase& base, std::int32_t version) {
    std::int32_t nummer = 0;
    for (const Umstellung& schritt : umstellungen) {
        // version is the last step already done: with 7, steps 8 and 9 run; with 0, all nine.
        if (++nummer <= version) continue;
        const auto info = DatenbankUpdateInfo::GetUpdateInfo(schritt.titel, 18);
        // Without an entry to record the result, the step isn't run, and neither are those after
        // it.
        if (!info) return Status::Failed;
        info->SetStartMarkierung();
        const Status done = Wandle(schritt, base);
        info->SetEndeMarkierung();
        // A failure is kept in this entry only. The loop goes on and the method still answers
        // Done, so a step can't rely on the success of those before it, and whoever needs the
        // outcome has to read the entry.
        info->SetStatus(done.Ok() ? DatenbankUpdateInfo::Gelungen : DatenbankUpdateInfo::Gescheitert);
    }
    return Status::Done;
}

} // namespace zerna

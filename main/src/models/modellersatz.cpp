/*
 * Replaces the content of a model by that of a file without losing what files don't carry. Leere
 * resets the settings, notes what has to outlast the change as steps in m_spaeter and then deletes
 * the records; once the file is read, Ergaenze runs these steps on the new records, matched by
 * number. BehalteGeteilte serves models that units share. It needs the old records still in place,
 * reads the file on trial and alters it, so that rows and cost centres in use neither vanish nor
 * change.
 */
#include "modellersatz.h"

#include "kreiselemente.h"
#include "ledgerstore/auswschema.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "ledgerstore/kostenstelle.h"
#include "ledgerstore/kostzeile.h"
#include "liquidity/liquiditaetszeilen.h"
#include "models/abschnitte.h"
#include "objectdb/ptquery.h"
#include "project/change.h"
#include "project/geteilt.h"
#include "project/stammprotokoll.h"
#include "rows/kostart.h"
#include "utilbox/logsink.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <map>
#include <set>

inline namespace zerna {

using namespace models;

namespace {

// Hands the records of a model to `f`, up to the first failure.
template<class R, class F>
Status FuerJeden(const TModellKostKreis& modell, F f, std::uint32_t R::*topf = &R::m_ulTopfKostKreis) {
    PtOnDemandSet<R> records;
    PtQuery<R> query;
    query.Set(topf, modell.TopfId());
    if constexpr (std::is_same_v<R, KostZeile>) // the lines of the liquidity preview are in no file
        query.Set(&KostZeile::m_ulType, std::uint32_t{TKostLiqZeile::Bilanzbewegung}, Op::Less);
    // After a failure the loop still goes through the rest, but `f` isn't called any more.
    Status result = query.Run(modell.GetRecord()->Base(), records);
    for (const Ref<R>& record : records)
        if (result.Ok()) result = f(*record);
    return result;
}

template<class R>
Status Loesche(const TModellKostKreis& modell, std::uint32_t R::*topf = &R::m_ulTopfKostKreis) {
    // Goes through FuerJeden, so the lines of the liquidity preview are not deleted with the other
    // rows.
    return FuerJeden<R>(
        modell, [](R& record) { return record.Delete(); }, topf);
}

using Schritte = std::vector<std::function<Status()>>;

// A field of things that stays with their numbers.
template<class R, class M> Status Behalte(const TModellKostKreis& modell, M R::*feld, Schritte& spaeter) {
    // The records themselves will be gone, so the values are kept by number. If row 410 has the
    // bank 3, the row 410 of the file gets it again; if the file has no such row, the value is
    // dropped.
    std::map<std::uint32_t, M> werte;
    const Status read = FuerJeden<R>(modell, [&](const R& record) {
        // Only values other than the default are kept, so the later step never overwrites
        // something from the file with an empty one.
        if (record.*feld != M()) werte[NummerOf(record)] = record.*feld;
        return Status();
    });
    if (werte.empty()) return read;
    // The step holds a reference to the model, which therefore has to outlive it, but owns the
    // values.
    spaeter.push_back([&modell, feld, werte = std::move(werte)] {
        return FuerJeden<R>(modell, [&](R& record) {
            const auto wert = werte.find(NummerOf(record));
            if (wert == werte.end()) return Status();
            return ChangeRecord(&record, [&] { record.*feld = wert->second; });
        });
    });
    return read;
}

// How rows are planned in detail. What a file says of whose plan they follow goes first.
Status BehalteDetailplanung(const TModellKostKreis& modell, Schritte& spaeter) {
    // The step below unpacks these by position, not by name. The last three have the same type, so
    // a change of their order would compile and mix them up.
    struct Planung {
        std::int32_t detail = 0;
        std::uint32_t basis = 0, abhaengige = 0, gefolgte = 0;
    };
    std::map<std::uint32_t, Planung> geplante;
    const Status read = FuerJeden<Kostenart>(modell, [&](Kostenart& record) {
        const TKostArt art(&record);
        std::int32_t planart = 0;
        Planung planung;
        (void)art.GetPlanInfo(planart, planung.basis, planung.detail, planung.abhaengige, 0);
        (void)art.GetBaseLineDep(planung.gefolgte, planart);
        if (planart == TKostArt::Detailplan) geplante[record.m_ulNummer] = planung;
        return Status();
    });
    spaeter.push_back([&modell, geplante = std::move(geplante)] {
        return FuerJeden<Kostenart>(modell, [&](Kostenart& record) {
            const auto planung = geplante.find(record.m_ulNummer);
            if (planung == geplante.end()) return Status();
            const auto& [detail, basis, abhaengige, bisherGefolgte] = planung->second;
            TKostArt art(&record);
            std::uint32_t gefolgte = 0;
            std::int32_t planart = 0;
            (void)art.GetBaseLineDep(gefolgte, planart);
            // The old plan returns only if the row is still one of costs, isn't planned by
            // percentage and follows the same row as before. If it followed none and the file now
            // names row 410, the file wins.
            if (!art.IsKostenart() || art.IsProzPlanung() || gefolgte != bisherGefolgte) return Status();
            return ChangeRecord(
                &record, [&] { return art.SetPlanInfo(TKostArt::Detailplan, basis, detail, abhaengige); });
        });
    });
    return read;
}

template<class R> Status NenneFehlende(const TModellKostKreis& modell, const char* was, Schritte& spaeter) {
    // Names are noted now, since they can't be looked up once the rows are deleted.
    std::map<std::uint32_t, PtString> namen;
    const Status read = FuerJeden<R>(modell, [&](const R& record) {
        namen[record.m_ulNummer] = record.m_strBezeichnung;
        return Status();
    });
    // Mutable, because the step strikes each number that is there again from its own copy. What is
    // left gets a warning: with 100 and 200 before and 100 and 300 in the file, only 200 is named.
    spaeter.push_back([&modell, was, namen]() mutable {
        const Status compared = FuerJeden<R>(modell, [&](const R& record) {
            namen.erase(record.m_ulNummer);
            return Status();
        });
        for (const auto& [nummer, name] : namen)
            GetMessageQueue().Warn() << was << " " << nummer << ", " << name
                                     << " gibt es im Modell nicht mehr.";
        return compared;
    });
    return read;
}

std::uint32_t NummerOf(const QZXMLItem& ding) {
    // An item without a readable number counts as 0.
    return ParseNumber32(ding.Get("Nr").Trim()).value_or(0);
}

// --- what units share

// The rows or the cost centres of a model, as they were.
template<class R> class Bisherige {
public:
    Bisherige(TModellKostKreis& modell, const Abschnitt& abschnitt, const char* wer)
        : m_modell(modell)
        , m_abschnitt(abschnitt)
        , m_wer(wer) {}

    Status Lies() {
        Stammlauf lauf(m_modell);
        // The section is written just as for a file, so its items can later be put into the file
        // as they are.
        const Status written = m_abschnitt.schreibe(lauf, m_dinge);
        return written.Ok() ? FuerJeden<R>(m_modell,
                                           [&](const R& record) {
                                               // Keeps a separate object with the stored fields, of
                                               // the same class. The trial reading changes the
                                               // model's records, and Vergleiche needs the state
                                               // before.
                                               m_records[record.m_ulNummer] =
                                                   Ref<PtObject>::Take(record.Class().make(record.Base()));
                                               record.CopyStoredFields(*m_records[record.m_ulNummer]);
                                               return Status();
                                           })
                            : written;
    }
    void ErgaenzeFehlende(QZXMLItem& datei) const {
        QZXMLItem* const neue = datei.SearchSubItem(m_abschnitt.item);
        if (!neue) return; // such a file is refused
        std::set<std::uint32_t> nummern;
        for (const auto& ding : neue->Items()) nummern.insert(NummerOf(*ding));
        // Only numbers that the file lacks are added. With 100 and 200 in the model and 200 and
        // 300 in the file, 100 is added and 200 stays as the file has it, for now.
        for (const auto& ding : m_dinge.Items())
            if (!nummern.contains(NummerOf(*ding))) Behalte(*ding, *neue, " fehlt in der Datei und bleibt");
    }
    // Those that the model has now are the ones of the file.
    Status Vergleiche() {
        return FuerJeden<R>(m_modell, [&](const R& record) {
            const auto bisheriger = m_records.find(record.m_ulNummer);
            // What is new in the file has no predecessor and doesn't count as a difference.
            if (bisheriger == m_records.end()) return Status();
            // An empty text means that both read the same. Otherwise it names what differs and
            // later goes into the warning.
            const PtString was = GetLesartunterschied(*bisheriger->second, record);
            if (!was.IsEmpty()) m_andere[record.m_ulNummer] = was;
            return Status();
        });
    }
    // Answers whether there were any.
    bool ErsetzeAndere(QZXMLItem& datei) const {
        QZXMLItem* const neue = datei.SearchSubItem(m_abschnitt.item);
        for (const auto& ding : m_dinge.Items()) {
            // Only numbers noted by Vergleiche are exchanged; the others stay as the file has
            // them.
            const auto anderes = m_andere.find(NummerOf(*ding));
            if (anderes == m_andere.end()) continue;
            // Removed before the old item is added, so that its number doesn't stand twice in the
            // file. The old one goes to the end of the section.
            const auto ersetztes = std::ranges::find(neue->Items(), anderes->first,
                                                     [](const auto& each) { return NummerOf(*each); });
            (void)neue->Remove(ersetztes->get());
            Behalte(*ding, *neue,
                    " bleibt, wie sie ist (\"" + anderes->second + "\" ist in der Datei anders)");
        }
        return !m_andere.empty();
    }

private:
    void Behalte(const QZXMLItem& ding, QZXMLItem& neue, const PtString& warum) const {
        // A clone, because m_dinge keeps its own items.
        neue.AddItem(ding.Clone());
        GetMessageQueue().Warn() << m_wer << " " << NummerOf(ding) << ", " << ding.Get("Name") << warum
                                 << ", denn das Modell wird geteilt.";
    }

    TModellKostKreis& m_modell;
    const Abschnitt& m_abschnitt;
    const char* m_wer;
    QZXMLItem m_dinge;
    std::map<std::uint32_t, Ref<PtObject>> m_records;
    std::map<std::uint32_t, PtString> m_andere; // with what differs
};

} // namespace

Status models::BehalteGeteilte(TModellKostKreis& modell, QZXMLItem& datei, const Einlesen& lies,
                               bool& bleibenAndere) {
    // Set at once, so that the caller finds a valid answer after each early return, too.
    bleibenAndere = false;
    std::vector<PtString> nutzer;
    const Status asked = modell.GetNutzer(StammZeilen | StammKostenstellen, nutzer);
    if (asked.Ok() && nutzer.empty()) return asked;
    // Who can't be read may share it, and keeps nobody from his work.
    Bisherige<Kostenstelle> stellen(modell, stellenstamm, "Die Kostenstelle");
    Bisherige<KostZeile> zeilen(modell, zeilenstamm, "Die Zeile");
    // The present state has to be taken before the trial reading replaces it.
    Status kept = stellen.Lies();
    if (kept.Ok()) kept = zeilen.Lies();
    if (!kept.Ok()) return kept;
    // Added before the trial, so that it already reads the file with the rows and cost centres
    // that have to stay.
    stellen.ErgaenzeFehlende(datei);
    zeilen.ErgaenzeFehlende(datei);
    // The file is read to see what it makes of them, and then all of that is taken back.
    std::vector<LogEntry> meldungen;
    {
        const LogRecorder still;
        const UnitOfWork probe(modell.GetRecord()->Base(), Join::Savepoint);
        kept = lies(datei);
        // Has to happen inside this block: at its end the unit of work is taken back, and the
        // model has its old records again.
        if (kept.Ok()) kept = stellen.Vergleiche();
        if (kept.Ok()) kept = zeilen.Vergleiche();
        // Taken out before the recorder goes at the end of the block. The messages are passed on
        // only if the trial failed.
        meldungen = still.Entries();
    }
    if (!kept.Ok()) {
        for (const LogEntry& each : meldungen) GetMessageQueue().Add(each.severity, each.text);
        return kept;
    }
    bleibenAndere = stellen.ErsetzeAndere(datei);
    // With |= the rows are exchanged even if a cost centre already was; a short-circuiting ||
    // would leave them out.
    bleibenAndere |= zeilen.ErsetzeAndere(datei);
    return kept;
}

Status Modellersatz::Leere() {
    SetzeZurueck(m_modell);
    // All that is to be kept must be noted before the first deletion below, as these functions
    // read it from the records. The steps later run in the order in which they are added here.
    Status result = Behalte(m_modell, &KostZeile::m_strZahlschluessel, m_spaeter);
    result |= Behalte(m_modell, &KostZeile::m_ulBankId, m_spaeter);
    result |= Behalte(m_modell, &Kostenart::m_ulStatZeileSaison, m_spaeter);
    result |= BehalteDetailplanung(m_modell, m_spaeter);
    result |= Behalte(m_modell, &Kostenstelle::m_setAllowedUser, m_spaeter);
    result |= Behalte(m_modell, &AuswSchema::m_setKategorien, m_spaeter);
    result |= NenneFehlende<KostZeile>(m_modell, "Die Zeile", m_spaeter);
    result |= NenneFehlende<Kostenstelle>(m_modell, "Die Kostenstelle", m_spaeter);
    // Each kind is tried even if one before it failed, and the result gathers them.
    result |= Loesche<KostKontenbereich>(m_modell);
    result |= Loesche<KostZeile>(m_modell);
    result |= Loesche<Kostenstelle>(m_modell);
    result |= Loesche(m_modell, &KostCategory::m_ulTopfMandant);
    result |= Loesche<Kostverteilung>(m_modell);
    result |= Loesche<AuswSchema>(m_modell);
    result |= Loesche<AuswSchemaArtStellen>(m_modell);
    return result |= Loesche<AuswSchemaSpalten>(m_modell);
}

Status Modellersatz::Ergaenze() {
    Status result;
    // Belongs after the reading of the file. On the emptied model the steps would find no records,
    // and each old row would be named as missing. One that fails doesn't stop the next.
    for (const auto& schritt : m_spaeter) result |= schritt();
    return result;
}

} // namespace zerna

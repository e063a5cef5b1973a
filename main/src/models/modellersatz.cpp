#include "modellersatz.h"

#include "kreiselemente.h"
#include "ledgerstore/auswschema.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "ledgerstore/kostenstelle.h"
#include "ledgerstore/kostzeile.h"
#include "models/abschnitte.h"
#include "objectdb/ptquery.h"
#include "project/change.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"

#include <map>
#include <set>

inline namespace zerna {

using namespace models;

namespace {

std::uint32_t NummerOf(const AuswSchema& record) {
    return static_cast<std::uint32_t>(record.m_lNr);
}
template<class R> std::uint32_t NummerOf(const R& record) {
    return record.m_ulNummer;
}

// Hands the records of a model to `f`, up to the first failure.
template<class R, class F>
Status FuerJeden(const TModellKostKreis& modell, F f, std::uint32_t R::*topf = &R::m_ulTopfKostKreis) {
    PtOnDemandSet<R> records;
    Status result = PtQuery<R>().Set(topf, modell.TopfId()).Run(modell.GetRecord()->Base(), records);
    for (const Ref<R>& record : records)
        if (result.Ok()) result = f(*record);
    return result;
}

template<class R>
Status Loesche(const TModellKostKreis& modell, std::uint32_t R::*topf = &R::m_ulTopfKostKreis) {
    return FuerJeden<R>(
        modell, [](R& record) { return record.Delete(); }, topf);
}

using Schritte = std::vector<std::function<Status()>>;

// A field of things that stays with their numbers.
template<class R, class M> Status Behalte(const TModellKostKreis& modell, M R::*feld, Schritte& spaeter) {
    std::map<std::uint32_t, M> werte;
    const Status read = FuerJeden<R>(modell, [&](const R& record) {
        if (record.*feld != M()) werte[NummerOf(record)] = record.*feld;
        return Status();
    });
    if (werte.empty()) return read;
    spaeter.push_back([&modell, feld, werte = std::move(werte)] {
        return FuerJeden<R>(modell, [&](R& record) {
            const auto wert = werte.find(NummerOf(record));
            if (wert == werte.end()) return Status();
            return ChangeRecord(&record, [&] { record.*feld = wert->second; });
        });
    });
    return read;
}

template<class R> Status NenneFehlende(const TModellKostKreis& modell, const char* was, Schritte& spaeter) {
    std::map<std::uint32_t, PtString> namen;
    const Status read = FuerJeden<R>(modell, [&](const R& record) {
        namen[record.m_ulNummer] = record.m_strBezeichnung;
        return Status();
    });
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
    return ParseNumber32(ding.Get("Nr").Trim()).value_or(0);
}

} // namespace

Status Modellersatz::BehalteGeteilte(QZXMLItem& datei) const {
    std::vector<PtString> nutzer;
    Status kept = m_modell.GetNutzer(StammZeilen | StammKostenstellen, nutzer);
    if (nutzer.empty()) return kept;
    Stammlauf lauf(m_modell);
    for (const Abschnitt* const abschnitt : {&stellenstamm, &zeilenstamm}) {
        QZXMLItem* const neue = datei.SearchSubItem(abschnitt->item);
        QZXMLItem bisherige;
        if (kept.Ok()) kept = abschnitt->schreibe(lauf, bisherige);
        if (!kept.Ok() || !neue) return kept; // such a file is refused
        std::set<std::uint32_t> nummern;
        for (const auto& ding : neue->Items()) nummern.insert(NummerOf(*ding));
        for (const auto& ding : bisherige.Items()) {
            if (nummern.contains(NummerOf(*ding))) continue;
            neue->AddItem(ding->Clone());
            GetMessageQueue().Warn() << (abschnitt == &zeilenstamm ? "Die Zeile " : "Die Kostenstelle ")
                                     << NummerOf(*ding) << ", " << ding->Get("Name")
                                     << " fehlt in der Datei und bleibt, denn das Modell wird geteilt.";
        }
    }
    return kept;
}

Status Modellersatz::Leere() {
    SetzeZurueck(m_modell);
    Status result = Behalte(m_modell, &KostZeile::m_strZahlschluessel, m_spaeter);
    result |= Behalte(m_modell, &KostZeile::m_ulBankId, m_spaeter);
    result |= Behalte(m_modell, &Kostenstelle::m_setAllowedUser, m_spaeter);
    result |= Behalte(m_modell, &AuswSchema::m_setKategorien, m_spaeter);
    result |= NenneFehlende<KostZeile>(m_modell, "Die Zeile", m_spaeter);
    result |= NenneFehlende<Kostenstelle>(m_modell, "Die Kostenstelle", m_spaeter);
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
    for (const auto& schritt : m_spaeter) result |= schritt();
    return result;
}

} // namespace zerna

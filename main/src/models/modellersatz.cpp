#include "modellersatz.h"

#include "kreiselemente.h"
#include "ledgerstore/auswschema.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "ledgerstore/kostenstelle.h"
#include "ledgerstore/kostzeile.h"
#include "objectdb/ptquery.h"
#include "project/change.h"
#include "utilbox/messagequeue.h"

#include <map>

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

} // namespace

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

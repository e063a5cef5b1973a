// One kind of master data at a time, in a file and back, or from a model.
#pragma once

#include "modell.h"
#include "models/abschnitte.h"
#include "objectdb/jointunit.h"

#include <gmock/gmock.h>

// A message with this text in it.
inline auto Mit(const char* text) {
    return testing::Property(&PtString::Utf8, testing::HasSubstr(text));
}

// What the file of the client has of a kind of records in both units: a line for each, with all but some of
// its columns.
inline std::pair<PtString, PtString> Gespeichert(KostHost& host, const PtString& tabelle,
                                                 const PtString& ohne) {
    const auto frage = [&](const PtString& sql) { return host.Sql(sql.Utf8()); };
    const PtString spalten =
        frage("SELECT replace(group_concat('quote(' || name || ')', ' || '';'' || '), 'm_ulFlags)',"
              " 'm_ulFlags | 0x80000000)') FROM pragma_table_info('" +
              tabelle +
              "') WHERE name LIKE 'm_%' AND name NOT IN ('m_ulTopfKostKreis', 'm_dateCreateDate',"
              " 'm_dateChangeDate', 'm_strChangeUser', " +
              ohne + ")");
    const auto in = [&](std::int32_t kreis) {
        return frage("SELECT group_concat(zeile, char(10)) FROM (SELECT " + spalten + " AS zeile FROM " +
                     tabelle + " WHERE m_ulTopfKostKreis = " + host.Kreis(kreis).TopfId() +
                     " ORDER BY m_ulNummer)");
    };
    PtString erster = in(0);
    return {erster, in(1)};
}

inline PtString Geschrieben(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis) {
    models::Stammlauf lauf(kreis);
    QZXMLTree datei(abschnitt.item);
    PtString text;
    EXPECT_EQ(abschnitt.schreibe(lauf, *datei.GetRootItem()), 0);
    EXPECT_EQ(datei.WriteText(text), 0);
    return text;
}

// All of it or, after a failure, nothing. `f` gets the run.
template<class F> Status ImLauf(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis, F f) {
    models::Stammlauf lauf(kreis);
    Status done;
    {
        JointUnitOfWork unit(kreis.GetRecord()->Base(), *kreis.GetStammBase(abschnitt.stamm), First::Own);
        done = f(lauf);
        if (done.Ok()) done = unit.Commit();
    }
    return done |= PtBase::AnswerFailedRead();
}

inline Status Gelesen(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis, const PtString& text) {
    QZXMLTree datei;
    EXPECT_EQ(datei.ReadText(text), 0) << text;
    return ImLauf(abschnitt, kreis,
                  [&](models::Stammlauf& lauf) { return abschnitt.lies(lauf, *datei.GetRootItem()); });
}

inline Status Kopiert(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis, TBasisKostKreis& modell) {
    const RecordLock lock(kreis.GetRecord());
    return ImLauf(abschnitt, kreis, [&](models::Stammlauf& lauf) { return abschnitt.kopiere(lauf, modell); });
}

inline Status Abgeglichen(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis, TBasisKostKreis& modell,
                          std::uint32_t flags) {
    const RecordLock lock(kreis.GetRecord());
    return ImLauf(abschnitt, kreis, [&](models::Stammlauf& lauf) {
        return abschnitt.gleicheAb(lauf, modell, flags, flags == 0);
    });
}

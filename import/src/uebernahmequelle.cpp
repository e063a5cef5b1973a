/*
 * Reads a client's fiscal years and cost circles from the other program's database. Every query
 * goes through Lies, which connects, hands the rows to a callback and logs a message on failure;
 * values are passed as parameters, apart from the SQL text. Cost circles hang on a person, so
 * LiesKostkreise first has FindPerson turn the client number into an id. The object holds only a
 * reference to the client, which must outlive it.
 */
#include "uebernahmequelle.h"

#include "utilbox/messagequeue.h"
#include "utilbox/textdate.h"

#include <algorithm>

inline namespace zerna {

using namespace imports;

// The current source is asked for only after the connection stands. The message is the same
// whether connecting or reading failed.
Status Uebernahmequelle::Lies(const PtString& meldung, const PtString& sql,
                              const std::vector<std::int64_t>& werte, const SqlSource::Leser& leser) const {
    Status read = m_mandant.GetType()->ConnectODBC();
    if (read.Ok()) read = SqlSource::Current()->Read(sql, werte, leser);
    if (!read.Ok()) GetMessageQueue().Error() << meldung;
    return read;
}

std::optional<PtDate> Uebernahmequelle::Datum(const PtString& text) {
    // Only the first ten characters count, so a time behind the date is ignored: "2023-12-31
    // 00:00:00" gives 31 December 2023.
    PtDate datum(0);
    const bool isGut = ConvertStringToDate(text.Left(10), "JJJJ-MM-TT", datum).Ok();
    return isGut ? std::optional(datum) : std::nullopt;
}

bool Uebernahmequelle::IsKanzlei() const {
    // Decides by the exact name of the source type. Both the filter on years and the query for the
    // person depend on it.
    return m_mandant.GetType()->GetBezeichnung() == "Kelvo-Marintha (Kanzleimandanten)";
}

Status Uebernahmequelle::LiesJahre(std::vector<Jahr>& jahre) const {
    return Lies("Keine Wirtschaftsjahre gefunden.",
                "SELECT WirtschaftsjahrId, ZeitraumVon, ZeitraumBis, KrKennzeichen"
                " FROM V_VELMORA_Applications_ReWe_Wirtschaftsjahre"
                " WHERE ManNr = ? AND Kanzlei = ? ORDER BY ZeitraumVon",
                {m_mandant.GetSrcMandantNr(), IsKanzlei() ? -1 : 0}, [&](const SqlSource::Zeile& zeile) {
                    const std::optional<PtDate> von = Datum(zeile[1]), bis = Datum(zeile[2]);
                    // A year needs a first day and may not end before it; a single day is allowed.
                    // One bad row returns Failed, as postings can't be dated without the bounds of
                    // their year.
                    if (!von || !bis || von->IsEmpty() || *bis < *von) return Status(Status::Failed);
                    jahre.push_back({zeile[0].ToInt64(), *von, *bis, zeile[3].ToInt()});
                    return Status();
                });
}

// Both queries return one id column and take the client number as their one parameter, so the same
// callback serves them. Without a match `person` stays as it was and the result is NotFound.
Status Uebernahmequelle::FindPerson(std::int64_t& person) const {
    std::int32_t anzahl = 0;
    const PtString nummer = m_mandant.GetSrcMandantNr();
    const Status read =
        Lies("Die Mandanten des Fremdprogramms können nicht gelesen werden.",
             IsKanzlei() ? "SELECT Person_v4.Ps_Id FROM Person_v4"
                           " JOIN Akten ON Akten.Ps_Id = Person_v4.Ps_Id"
                           " JOIN Aktenvorlagen_Namen ON Aktenvorlagen_Namen.AVN_Id = Akten.AVN_Id"
                           " WHERE Akten.Akt_Papierkorb = 0 AND Aktenvorlagen_Namen.AVN_Aktentyp = 2"
                           " AND Akten.flIDMit IS NULL AND Person_v4.Ps_Nr = ? ORDER BY Person_v4.Ps_Id"
                         : "SELECT idPerson FROM tTempMandantenBrowser"
                           " WHERE idPerson <> 0 AND dbKanzlei = 0 AND diPapierkorb = 0 AND dlNr = ?"
                           " ORDER BY idPerson",
             {m_mandant.GetSrcMandantNr()}, [&](const SqlSource::Zeile& zeile) {
                 // Takes the first id and only counts the others. With ids 12 and 40 it keeps 12
                 // and warns; the sorting makes this the lowest id.
                 if (anzahl++ == 0) person = zeile[0].ToInt64();
                 return Status();
             });
    if (!read.Ok()) return read;
    if (anzahl > 1)
        GetMessageQueue().Warn() << "Mandantennummer " << nummer
                                 << " nicht eindeutig. Verwende erstes Vorkommen!";
    if (anzahl > 0) return Status::Done;
    GetMessageQueue().Error() << "Den Mandanten " << nummer << " gibt es im Fremdprogramm nicht.";
    return Status::NotFound;
}

Status Uebernahmequelle::LiesKostkreise(std::vector<ControlUebernahmeKK>& kreise) const {
    std::int64_t person = 0;
    if (const Status found = FindPerson(person); !found.Ok()) return found;
    return Lies("Die Kostkreise des Fremdprogramms können nicht gelesen werden.",
                "SELECT KKk_Id, KKk_Bez FROM KOSTKKK WHERE Ps_Id = ? ORDER BY KKk_Id", {person},
                [&](const SqlSource::Zeile& zeile) {
                    // The size before the row is added serves as the place: the first circle gets
                    // 0, the second 1, and later ones get Nirgends. This holds only if the caller
                    // passes an empty vector, since entries already there would shift the places.
                    const auto position = static_cast<std::int32_t>(kreise.size());
                    kreise.push_back({zeile[0].ToInt(), zeile[1],
                                      position < 2 ? position : ControlUebernahmeKK::Nirgends});
                    return Status();
                });
}

} // namespace zerna

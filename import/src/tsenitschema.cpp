/*
 * Reads the positions of the other program's evaluations, merges them into one list sorted by
 * number, and writes that list as rows and as a row scheme. Lies has to run first, since both
 * writers only read the list. Within it the order matters: positions with accounts come before the
 * rest, numbers are widened once all rows are in, and the ranges of sums are taken from the final
 * numbers.
 */
#include "tsenitschema.h"

#include "models/bwazeilen.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "values/rechentree.h"

#include <algorithm>
#include <iterator>
#include <optional>

inline namespace zerna {

using namespace imports;

namespace {

constexpr const char* ohneAuswertung = "Keine Standardauswertung für die Zeilenanlage gefunden.";

// "4000" or "4000-4999"; none for anything else.
std::optional<VonBis> Bereich(const PtString& text) {
    // A single number splits into one part that is both front and back, so "4000" becomes 4000 to
    // 4000. "5000-4000", "1-2-3" and "0" give nothing.
    const std::vector<PtString> grenzen = text.Split('-');
    const auto von = ParseNumber32(grenzen.front()), bis = ParseNumber32(grenzen.back());
    if (grenzen.size() > 2 || !von || !bis || *bis < *von || *bis == 0) return std::nullopt;
    return VonBis{double(*von), double(*bis), {}};
}

// Rows, comparisons and the scheme refer to each other by this text, so all of them have to format
// a number here.
PtString NummerOf(const TTsenitZeile& zeile) {
    return KontoNummer(zeile.nummer).Text();
}

} // namespace

// Spellings are unified before splitting: "4000 : 4999, 5000" becomes "4000-4999;5000". One
// unreadable part drops the ranges already taken, because a row with half of its accounts would
// give a plausible but wrong value.
void TTsenitZeile::FillKontenzuordnung(const PtString& formel) {
    PtString text = formel;
    text.Replace(" ", "");
    text.Replace(",", ";");
    text.Replace(":", "-");
    for (const PtString& teil : text.Split(';')) {
        // Doubled or trailing separators leave empty parts, which are no error.
        if (teil.IsEmpty()) continue;
        const std::optional<VonBis> bereich = Bereich(teil);
        if (!bereich) {
            GetMessageQueue().Error() << "Die Kontenformel " << formel << " der Zeile " << name
                                      << " ist nicht lesbar. Bitte ordnen Sie der Zeile ihre Konten zu.";
            return zuordnung.clear();
        }
        zuordnung.push_back(*bereich);
    }
}

// --- reading

Status TTsenitSchema::LiesRahmen(const Uebernahmequelle& quelle, std::int64_t& rahmen) const {
    std::vector<Uebernahmequelle::Jahr> jahre;
    Status read = quelle.LiesJahre(jahre);
    rahmen = 0;
    // Relies on LiesJahre giving the latest year last. Without any year the query is skipped,
    // `rahmen` stays 0, and the message below covers that case as well.
    if (read.Ok() && !jahre.empty())
        read = quelle.Lies("Keine Wirtschaftsjahrzuordnung gefunden.",
                           "SELECT KKr_Id FROM vzMandantenWJ WHERE WJ_ID = ?", {jahre.back().id},
                           [&](const SqlSource::Zeile& zeile) {
                               // The first row counts; later ones are read and ignored.
                               if (rahmen == 0) rahmen = zeile[0].ToInt64();
                               return Status();
                           });
    if (!read.Ok() || rahmen > 0) return read;
    GetMessageQueue().Error() << "Kein Kostenrechnungsrahmen im letzten Wirtschaftsjahr gefunden.";
    return Status::Failed;
}

Status TTsenitSchema::Lies(const Uebernahmequelle& quelle) {
    std::int64_t rahmen = 0;
    if (const Status read = LiesRahmen(quelle, rahmen); !read.Ok()) return read;
    // Fills only the columns that both queries share. `art` keeps its default Text, so each
    // callback has to set it for the other kinds.
    const auto zeileOf = [](const SqlSource::Zeile& zeile) {
        return TTsenitZeile{zeile[0].ToInt64(), AtofC(zeile[1].Utf8()), zeile[2], zeile[3] == "1",
                            zeile[4].ToInt64()};
    };
    Status read =
        quelle.Lies(ohneAuswertung,
                    "SELECT p.Ap_Id, p.Ap_Nr, p.Ap_Bezeichnung, p.Ap_Vorzeichen, p.Ap_Basis1_Id, f.Fo_Formel"
                    " FROM Auswertungsposition p JOIN KOSTAFO f ON f.Ap_Id = p.Ap_Id"
                    " WHERE f.Kr_Id = ? AND p.Ap_Id IN (SELECT Ap_Id FROM AuswertungsZelle) ORDER BY p.Ap_Id",
                    {rahmen}, [&](const SqlSource::Zeile& spalten) {
                        TTsenitZeile zeile = zeileOf(spalten);
                        zeile.art = TTsenitZeile::Kostenart;
                        zeile.FillKontenzuordnung(spalten[5]);
                        AddZeile(zeile);
                        return Status();
                    });
    if (!read.Ok()) return read;
    // What else stands in the same evaluations.
    read = quelle.Lies(
        ohneAuswertung,
        "SELECT p.Ap_Id, p.Ap_Nr, p.Ap_Bezeichnung, p.Ap_Vorzeichen, p.Ap_Basis1_Id, a.Za_Bezeichnung,"
        " p.Ap_SummenArt FROM Auswertungsposition p JOIN Zeilenart a ON a.Za_Id = p.Za_Id"
        " WHERE p.Ap_Id IN (SELECT Ap_Id FROM AuswertungsZelle WHERE Ad_Id IN"
        " (SELECT z.Ad_Id FROM AuswertungsZelle z JOIN KOSTAFO f ON f.Ap_Id = z.Ap_Id WHERE f.Kr_Id = ?))"
        " ORDER BY p.Ap_Id",
        {rahmen}, [&](const SqlSource::Zeile& spalten) {
            // This query also returns the positions with accounts from the first one. AddZeile
            // keeps what it has for a known id, so they stay Kostenart and keep their ranges;
            // swapping the two queries would turn them into texts.
            TTsenitZeile zeile = zeileOf(spalten);
            // The kind is known only by its label: any that contains "summe", in upper or lower
            // case, makes a result row, and the others stay texts.
            if (spalten[5].ToLower().Find("summe") >= 0) zeile.art = TTsenitZeile::Ergebnis;
            zeile.summenart = spalten[6].ToInt();
            AddZeile(zeile);
            return Status();
        });
    if (!read.Ok()) return read;
    // Before the loop, because SetSummenBereich copies row numbers into the sums, and those copies
    // would not be multiplied along.
    Numeriere();
    for (auto zeile = m_zeilen.begin(); zeile != m_zeilen.end(); ++zeile)
        if (zeile->art == TTsenitZeile::Ergebnis) SetSummenBereich(zeile);
    return read;
}

void TTsenitSchema::AddZeile(const TTsenitZeile& zeile) {
    // Inserting at the lower bound keeps the list sorted, which Numeriere and SetSummenBereich
    // depend on. An equal number with the same id is the same position read again and is passed
    // over without a message.
    const auto platz = std::ranges::lower_bound(m_zeilen, zeile.nummer, {}, &TTsenitZeile::nummer);
    if (platz == m_zeilen.end() || platz->nummer != zeile.nummer) {
        m_zeilen.insert(platz, zeile);
    } else if (platz->id != zeile.id) {
        GetMessageQueue().Error() << "Die Zeile " << NummerOf(zeile) << ", " << zeile.name
                                  << " wurde nicht übernommen, weil " << platz->name
                                  << " dieselbe Nummer hat.";
    }
}

// Leaves room between short numbers.
void TTsenitSchema::Numeriere() {
    // The last row has the highest number. With 10, 20 and 999 all are multiplied, to 100, 200 and
    // 9990; if the last is 1000 or more, none is. The order stays the same either way.
    if (m_zeilen.empty() || m_zeilen.back().nummer >= 1000) return;
    for (TTsenitZeile& zeile : m_zeilen) zeile.nummer *= 10;
}

// From the row behind the result before it on.
void TTsenitSchema::SetSummenBereich(std::vector<TTsenitZeile>::iterator summe) {
    const auto isArt = [](TTsenitZeile::Art art) {
        return [art](const TTsenitZeile& zeile) { return zeile.art == art; };
    };
    // Searches backwards from the row above the sum. For 10 account, 20 result, 30 text, 40 and 50
    // accounts, 60 result, `anfang` is row 30, `erste` 40 and `letzte` 50, so row 60 sums 40 to
    // 50. Without an earlier result, `anfang` is the first row.
    const auto ende = std::make_reverse_iterator(summe);
    const auto anfang = std::find_if(ende, m_zeilen.rend(), isArt(TTsenitZeile::Ergebnis)).base();
    const auto erste = std::find_if(anfang, summe, isArt(TTsenitZeile::Kostenart));
    if (summe->summenart == TTsenitZeile::Zwischensumme && erste != summe) {
        // Ends at `erste` at the latest, so it finds a row and does not run past the previous
        // result.
        const auto letzte = std::find_if(ende, m_zeilen.rend(), isArt(TTsenitZeile::Kostenart));
        summe->zuordnung = {{erste->nummer, letzte->nummer, {}}};
        return;
    }
    GetMessageQueue().Error() << "Die Ergebniszeile " << NummerOf(*summe) << " (Kost " << m_kost
                              << ") wurde nicht richtig definiert.";
}

// --- writing

void TTsenitSchema::SchreibeZeilen(QZXMLItem& zeilenstamm) const {
    // Indexed by TTsenitZeile::Art, so the order has to match that enum.
    static constexpr const char* items[] = {"Kostenartenzeile", "Ergebniszeile", "Textzeile"};
    for (const TTsenitZeile& zeile : m_zeilen) {
        QZXMLItem& item = zeilenstamm.AddItem(items[zeile.art]);
        item.AddItem("Nr", NummerOf(zeile));
        item.AddItem("Name", zeile.name);
        if (zeile.art == TTsenitZeile::Text) continue;
        // The other program links by id, the model by row number. A base that is 0 or was not
        // taken over is not found, and the comparison is left out.
        const auto basis = std::ranges::find(m_zeilen, zeile.basis, &TTsenitZeile::id);
        if (basis != m_zeilen.end()) item.AddItem("VerglZeileNr", NummerOf(*basis));
        if (zeile.umkehr) item.AddItem("Vorzeichenumkehr", "1");
        if (zeile.art == TTsenitZeile::Ergebnis) {
            (void)models::SummeVon(zeile.zuordnung, Betrag).ToXml(item.AddItem("Formeldefinition"));
            continue;
        }
        QZXMLItem& konten = item.AddItem("Konten");
        for (const VonBis& bereich : zeile.zuordnung) {
            QZXMLItem& konto = konten.AddItem("Konto");
            konto.AddItem("Typ", "Fibu");
            konto.AddItem("Von", KontoNummer(bereich.von).Text());
            konto.AddItem("Bis", KontoNummer(bereich.bis).Text());
        }
    }
}

void TTsenitSchema::SchreibeSchema(QZXMLItem& auswertungsstamm) const {
    // Placed in front of schemes that the model already has.
    QZXMLItem& schema = auswertungsstamm.NeedSubItem("Zeilenschemen").InsertFront("Schema");
    schema.AddItem("Nr", "1");
    schema.AddItem("Name", "BAB");
    QZXMLItem& zeilen = schema.AddItem("Zeilen");
    for (const TTsenitZeile& zeile : m_zeilen) {
        QZXMLItem& item = zeilen.AddItem("Zeile");
        item.AddItem("ZeilenNr", NummerOf(zeile));
        if (zeile.art != TTsenitZeile::Ergebnis) continue;
        // Items without a value: their presence is the setting.
        item.AddItem("Fett");
        item.AddItem("Abstand");
        if (zeile.summenart == TTsenitZeile::Gesamtsumme) item.AddItem("Hintergrund");
    }
}

} // namespace zerna

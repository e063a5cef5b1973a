// Vouchers with their places in batches, and actual values, written by hand: what a posting run leaves
// behind.
#pragma once

#include "importmandant.h"

#include <array>

// Writes vouchers, their places in batches and the monthly values of cost centres straight into
// the tables. Run is for statements that return no rows: it steps one to its end and resets it for
// the next bindings. Belegschrift writes a voucher and its membership in one call, while the free
// Schreibe writes a whole table of summed values. Neither begins or commits a transaction, which
// is left to the caller.
inline void Run(sqlite3_stmt* statement) {
    Check(sqlite3_step(statement) == SQLITE_DONE, "a step by hand");
    sqlite3_reset(statement);
}

struct Handbeleg {
    // Must not repeat within a run, because the voucher's id comes from it.
    std::int32_t position; // from 0, in the order of writing
    std::int64_t stapel;
    std::int32_t koa, kst, monat;
    double betrag;
    std::string nummer, text;
};

// Of a fiscal year, which is 2024.
class Belegschrift {
public:
    Belegschrift(Hand& hand, std::int64_t jahr)
        : m_beleg(hand.Prepare("INSERT INTO KostBeleg VALUES (?1, 1, ?2, ?3, ?4, 0, '', 0, 0, "
                               "?5, ?6, ?7, ?8, ?9, 0, 0, 0, 0, 0, 0, 1, 1, "
                               "?10, 18, 0, '')"))
        , m_mitglied(hand.Prepare("INSERT INTO KostBuchungsStapel_m_setKostBelege VALUES (?1, ?2, ?3)")) {
        // Bound once for all vouchers, since a reset keeps the bindings.
        sqlite3_bind_int64(m_beleg, 2, jahr);
    }

    void Schreibe(const Handbeleg& each) const {
        constexpr std::int64_t ersterBeleg = 1'000'000;
        // Month 3 becomes "2024-03", with "2024-03-00" as posting date and "2024-03-15" as voucher
        // date. The zero keeps the dates of months below 10 at full length.
        const std::string monat = (each.monat < 10 ? "2024-0" : "2024-") + std::to_string(each.monat);
        const std::string buchungsdatum = monat + "-00", belegdatum = monat + "-15";
        sqlite3_bind_int64(m_beleg, 1, ersterBeleg + each.position);
        sqlite3_bind_int64(m_beleg, 3, each.koa);
        sqlite3_bind_int64(m_beleg, 4, each.kst);
        sqlite3_bind_int64(m_beleg, 5, each.position + 1);
        Binde(6, buchungsdatum);
        Binde(7, belegdatum);
        Binde(8, each.nummer);
        sqlite3_bind_double(m_beleg, 9, each.betrag);
        Binde(10, each.text);
        Run(m_beleg);
        sqlite3_bind_int64(m_mitglied, 1, each.stapel);
        sqlite3_bind_double(m_mitglied, 2, each.position + 1);
        // The same id as the voucher above: position 0 is voucher 1,000,000 at place 1 of its
        // batch.
        sqlite3_bind_int64(m_mitglied, 3, ersterBeleg + each.position);
        Run(m_mitglied);
    }

private:
    // SQLITE_STATIC makes SQLite keep the pointer and not a copy, so the value must live until the
    // statement has run. The local dates in Schreibe do, as Run comes before their end.
    void Binde(int place, const std::string& value) const {
        sqlite3_bind_text(m_beleg, place, value.data(), static_cast<int>(value.size()), SQLITE_STATIC);
    }

    sqlite3_stmt* m_beleg;
    sqlite3_stmt* m_mitglied;
};

// By cost centre, cost type and month.
using Handwerte = std::vector<std::array<std::array<double, 12>, Kostenarten>>;

// The cost centres have records already.
inline void Schreibe(const Handwerte& werte, Hand& hand, std::int64_t jahr) {
    // The owner's id is looked up by year and cost centre. Where no record matches, nothing is
    // inserted and the step still counts as done.
    sqlite3_stmt* const wert = hand.Prepare(
        "INSERT INTO KostWerteKSt_m_setZeileWert SELECT id, ?2, 1, '2024-03-15', '2024-03-15', '', 0, "
        "?3, ?4, ?5, ?6, ?7, ?8, ?9, ?10, ?11, ?12, ?13, ?14, 0 FROM KostWerteKSt "
        "WHERE m_ulTopfWj = ?15 AND m_ulKSt = ?1");
    sqlite3_bind_int64(wert, 15, jahr);
    for (std::size_t kst = 0; kst < werte.size(); ++kst) {
        sqlite3_bind_int64(wert, 1, ErsteNummer + static_cast<std::int64_t>(kst));
        for (std::size_t koa = 0; koa < Kostenarten; ++koa) {
            sqlite3_bind_int64(wert, 2, ErsteNummer + static_cast<std::int64_t>(koa));
            // Month 0 goes to ?3 and month 11 to ?14, just before the year at ?15.
            for (std::size_t monat = 0; monat < 12; ++monat)
                sqlite3_bind_double(wert, static_cast<int>(monat) + 3, werte[kst][koa][monat]);
            Run(wert);
        }
    }
}

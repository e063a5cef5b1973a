// The vouchers of a fiscal year and the batches that list them. There may be a million, so they are read
// without their records and kept small.
#pragma once

#include "ledgerstore/kostbuchungsstapel.h"
#include "objectdb/ptquery.h"

#include <set>
#include <vector>

inline namespace zerna {

class TKostWJ;

namespace reconciliation {

// Where a voucher belongs: the year and the month of its batch.
struct Ort {
    std::uint32_t topf = 0;
    PtDate datum{0};

    bool operator==(const Ort& other) const { return topf == other.topf && datum.SameMonth(other.datum); }
};

// From 0, and -1 for those that are none of the year.
std::int32_t MonatIn(const TKostWJ& wj, const Ort& ort);

// The fiscal years of both units that are used: their vouchers lie in one file.
class Jahre {
public:
    explicit Jahre(const TKostWJ& eines);

    // Null for a month that none of them has.
    TKostWJ* Mit(const Ort& ort) const;
    TKostWJ* MitTopf(std::uint32_t topf) const;

    auto begin() const { return m_alle.begin(); }
    auto end() const { return m_alle.end(); }

private:
    std::vector<Ref<TKostWJ>> m_alle;
};

struct Beleg {
    std::int32_t nummer = 0;   // of its record
    std::int32_t gegen = 0;    // ... and of its counter voucher, 0 none
    std::int32_t eintrag = -1; // by which a batch lists it or its pair, -1 none
    std::uint32_t kst = 0, zeile = 0;
    Ort ort;
    double betrag = 0, menge = 0, fixProzent = 0;
    std::int16_t wertart = 0;
    bool gebucht = false;     // in the values, if it has a cost centre
    bool verteilbar = false;  // may do without one until somebody distributes it
    bool uebergeben = false;  // by another program
    bool ohneVerweis = false; // its pair knows it, but not the other way round
};

struct Stapel {
    std::int32_t nummer = 0;
    PtString name;
    Ort ort;
    std::int32_t status = 0;
    std::int16_t art = 0;
    bool fremd = false;            // of another year, whose check tells what is wrong with it
    bool uebergeben = false;       // by another program: what has no cost centre is distributed
    const Beleg* erster = nullptr; // of its vouchers
    bool einig = true;             // all of them say the same
    bool bestaetigt = false;       // one of them says what the batch says

    bool BrauchtGegenbuchung() const;
    void Zaehle(const Beleg& beleg) {
        einig = !erster || (einig && beleg.ort == erster->ort);
        bestaetigt = (erster && bestaetigt) || beleg.ort == ort;
        if (!erster) erster = &beleg;
    }
};

struct Eintrag {
    std::int32_t beleg = 0;  // a record
    std::int32_t stapel = 0; // in the list of batches
    std::int32_t platz = 0;  // in the list of its vouchers
};

class Jahresbelege {
public:
    // The year outlives it.
    explicit Jahresbelege(TKostWJ& wj);

    // Fails where not all of them can be read.
    Status Lies();

    // Null for one that is gone.
    Beleg* Finde(std::int32_t nummer);
    // The other one of a pair.
    Beleg* FindeGegen(const Beleg& beleg);
    const Eintrag& EintragOf(const Beleg& beleg) const {
        return eintraege[static_cast<std::size_t>(beleg.eintrag)];
    }
    const Stapel& StapelOf(const Eintrag& eintrag) const {
        return stapel[static_cast<std::size_t>(eintrag.stapel)];
    }
    // The vouchers of a batch, without those that belong to another one.
    std::vector<Beleg*> BelegeIn(const Stapel& einer);
    // By an entry of its own, and not by its pair's.
    bool IsGelistet(const Beleg& beleg) const {
        return beleg.eintrag >= 0 && EintragOf(beleg).beleg == beleg.nummer;
    }

    const Jahre jahre;
    // By number, with those of other years that belong to these batches, and posted ones that say a month of
    // this year and a year that doesn't have it.
    std::vector<Beleg> belege;
    std::vector<Stapel> stapel;     // oldest first, behind them those of other years
    std::vector<Eintrag> eintraege; // in the order of the lists

private:
    Status LiesBelege();
    PtQuery<KostBeleg> OhneJahr() const;
    Status LiesStapel(const PtQuery<KostBuchungsStapel>& welche);
    Status LiesGenannte();
    Status LiesEinzeln(const std::set<std::int32_t>& nummern);
    Status LiesFremde();
    void OrdneZu();
    bool OrdneZuPaar(Beleg& gegen, Beleg& gelisteter);
    bool HatVorrang(const Eintrag& neuer, const Eintrag& bisheriger, const Beleg& beleg) const;

    TKostWJ& m_wj;
    PtBase& m_base;
    std::set<std::int32_t> m_gelesene; // batches
    std::size_t m_naechster = 0;       // who looks for one often goes on with the next
};

} // namespace reconciliation
} // namespace zerna

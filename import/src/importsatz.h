// One record of an import file: what its columns say, and what becomes of it.
#pragma once

#include "import/buchungsformat.h"
#include "postings/eingabepuffer.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

inline namespace zerna {

namespace imports {

struct Satzausgang {
    bool importiert = false; // changed something
    // Something of it could not be imported. `gruende` says why, unless the log has done so.
    bool fehlerhaft = false;
    bool verworfen = false;      // so that none of its values may be
    bool ohneJahr = false;       // for its date, which is told once for all of them
    bool istGeschlossen = false; // its month, for postings
    std::vector<PtString> gruende;

    void Beanstande(const PtString& grund) {
        fehlerhaft = true;
        if (std::ranges::find(gruende, grund) == gruende.end()) gruende.push_back(grund);
    }
    void Vermisse(const char* was, std::uint32_t nummer) {
        Beanstande(PtString("Die ") + was + " " + PtString(nummer) + " ist nicht vorhanden.");
    }
    void Verwirf(const PtString& grund) {
        verworfen = true;
        Beanstande(grund);
    }
};

struct Importsatz : Satzausgang {
    static constexpr std::size_t Betraege = 13; // twelve months and the carry-forward
    static constexpr std::size_t Kategorien = 10;

    std::int32_t zeile = 0; // of the file
    std::int32_t kreis = 0;
    std::int32_t mandant = 0;
    std::uint32_t koa = 0;
    std::uint32_t kst = 0;
    PtString integration;
    double konto = 0; // whose values these are
    double unterkonto = 0;
    double belegkonto = 0; // that its voucher names, 0 for an external number
    std::vector<double> betraege;
    PtString text;
    std::int32_t wertart = 0;
    double menge = 0;
    PtDate buchungsdatum{0};
    PtDate belegdatum{0};
    PtString belegNr;
    PtString waehrung;
    PtString betragswaehrung; // that stands behind an amount
    std::int32_t herkunft = Kostenrechnung;
    std::int32_t gegenKst = 0;
    std::int32_t gegenKoa = 0;
    std::int32_t buchungsarten = -1; // debit, credit, opening balance
    std::vector<PtString> kommentare;
    std::int32_t monat = 0;
    std::int32_t jahr = 0;

    // master data
    PtString koaBez, koaKurzBez, kstBez, kstKurzBez, verantwortlich, notiz, kstType;
    std::uint32_t leitKst = 0;
    PtDate startdatum{0};
    PtString abgerechnet;
    PtDate sperrdatum{0};
    PtString vortrag;
    std::array<PtString, Kategorien> kategorien;

    bool ausgeschlossen = false; // by a condition of the format
    bool sollUndHaben = false;   // so that the section for debits excludes it, too
    bool isUmlage = false;       // what the cost centre of a manual allocation row passes on

    void VerwirfDatum() {
        Verwirf("In Zeile " + PtString(zeile) + " wurde das Buchungsdatum nicht ermittelt.");
    }
    bool IsAbgerechnet() const { return !sperrdatum.IsEmpty() || abgerechnet.ToLower() == "abgerechnet"; }
    bool IsVortrag() const { return vortrag.ToLower() == "vorjahresvortrag"; }
    // Passes the amount on to another cost centre or cost type.
    bool IsUmbuchung() const { return gegenKst || gegenKoa; }
    // 0 where the file has no such column.
    double Betrag(std::size_t periode = 0) const { return periode < betraege.size() ? betraege[periode] : 0; }
    // Takes away what the file has for months behind the end of a short fiscal year.
    void BegrenzeAuf(std::int32_t monate);
};

// `satz` holds the values that count where the file has no column for them.
void ReadSatz(const std::vector<std::string_view>& spalten, const Buchungsformat& format, Importsatz& satz);
// Tells the user which record it was, and why.
void MeldeSatz(const Importsatz& satz, const Buchungsformat& format, const char* ausgang);

} // namespace imports

} // namespace zerna

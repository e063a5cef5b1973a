// The step of an import that writes actual values: vouchers into batches, one for each program and month, and
// the quantities of statistics rows straight into the values.
#pragma once

#include "importlauf.h"
#include "kontosummen.h"
#include "postings/belege.h"
#include "values/kontowerte.h"

#include <map>
#include <optional>

inline namespace zerna {

class TKostUmlage;

namespace imports {

class Istwertimport {
public:
    // The batches are named after `bezeichnung`. Those of the system are left alone by who journalises.
    Istwertimport(Importlauf& lauf, const PtString& bezeichnung, bool systembuchungen)
        : m_lauf(lauf)
        , m_bezeichnung(bezeichnung)
        , m_systembuchungen(systembuchungen)
        , m_mengen(lauf.format) {}

    void Uebernimm(Importsatz& satz);
    // Behind the last record: a batch whose postings were all refused is none, and the file may come again.
    Status EntferneLeereStapel();
    // An import of that name made it, or of a part of it.
    static bool IsStapelOf(const PtString& bezeichnung, const KostBuchungsStapel& stapel);

private:
    struct Posten {
        double betrag = 0;
        std::int32_t wertart = 0;
        PtDate datum{0};
        double menge = 0; // that an allocation passes on with the amount
    };
    struct Stapelart {
        std::int32_t herkunft = 0;
        TKostBuchungsstapel::Art art = TKostBuchungsstapel::Erfasst;
        PtDate monat{0};
        auto operator<=>(const Stapelart&) const = default;
    };
    struct Stapel {
        Ref<TKostWJ> wj;
        Ref<TKostBuchBelege> belege; // null where it could not be made, which is tried once
    };

    void SetzeMenge(TKostWJ& wj, Importsatz& satz);
    void BeginneUmlage(const TKostUmlage& umlage, Importsatz& satz) const;
    void BucheMonat(std::size_t monat, const PtDate& datum, bool umkehren, Importsatz& satz);
    void BucheUmlage(Posten posten, Importsatz& satz);
    void BucheDifferenz(Posten posten, Importsatz& satz);
    void Buche(const Posten& posten, Importsatz& satz);
    bool RechneInWaehrung(const Posten& posten, KostEingabePuffer& eingabe, Importsatz& satz) const;
    bool IsFremdwaehrung(const Importsatz& satz) const;
    std::optional<double> Bestand(const Posten& posten, const Importsatz& satz, TKostWJ& wj);
    double VomKonto(double gesamt, const Posten& posten, const Importsatz& satz, TKostWJ& wj);

    static PtString Stapelname(const PtString& bezeichnung, const Stapelart& art);
    Stapel& FindStapel(const Stapelart& art, Importsatz& satz);
    Status LegeStapelAn(const Stapelart& art, TKostWJ& wj, Ref<TKostBuchBelege>& out) const;

    Importlauf& m_lauf;
    PtString m_bezeichnung;
    bool m_systembuchungen;
    Kontosummen m_mengen;
    std::map<Stapelart, Stapel> m_stapel;
    // With balances: what the accounts brought to a cost centre, with what this run posts.
    std::map<std::pair<TKostWJ*, std::uint32_t>, std::vector<Kontowert>> m_konten;
    // The first account of the file at a place, for each kind of amount.
    std::map<std::pair<Kontosummen::Ort, std::int32_t>, double> m_erste;
};

} // namespace imports

} // namespace zerna

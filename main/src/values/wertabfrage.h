// The heart of the value engine: answers which values a row has for a cost centre, an area or the total.
//
// An answer is computed once and kept under everything that it depends on. It knows whether it comes from its
// own cost centre alone or from others, too; a posting drops what depends on it and nothing else. When rows,
// cost centres or settings change, all answers go.
//
// Few answers depend on the period of the report that asks. Which ones turns out when they are computed; all
// others serve every report.
#pragma once

#include "corestore/key.h"
#include "formel.h"
#include "fwcore/kursquelle.h"
#include "project/kostkreis.h"
#include "rows/kostzeile.h"
#include "values/wertfrage.h"
#include "values/wertquelle.h"
#include "zahlenindex.h"

#include <array>
#include <map>
#include <optional>
#include <span>
#include <unordered_map>

inline namespace zerna {

class Risikowirkungen;
class TKostArt;
class TKostProjectImp;
class TKostStelle;
class TWaehrung;

namespace values {

class Funktionslog;

// 0 with values, 1 with nothing there, -2 with values that must not be added up; else a failure.
class Antwort {
public:
    static constexpr std::int32_t Nichts = 1;
    static constexpr std::int32_t NichtSummierbar = -2;

    Antwort() = default;
    Antwort(std::int32_t antwortcode, Ref<TKostErgebnis> mit)
        : code(antwortcode)
        , ergebnis(std::move(mit))
        , m_werte(ergebnis ? ergebnis->Werte().get() : nullptr) {}

    std::int32_t code = Nichts;
    Ref<TKostErgebnis> ergebnis;

    static bool IsFehler(std::int32_t code) { return code < 0 && code != NichtSummierbar; }
    bool IsFehler() const { return IsFehler(code); }
    const TKostElementWerte::Block* Werte() const { return m_werte; }

private:
    const TKostElementWerte::Block* m_werte = nullptr; // those of the result, at hand
};

// A row with all that its answers need to know of it.
struct Zeileninfo {
    Ref<TKostZeile> zeile;
    TKostArt* art = nullptr; // of a cost-type or statistics row
    std::uint32_t basis = 0; // row that its plan depends on
    std::int32_t planart = 0;
    std::optional<Key> waehrung;    // that the plan is entered in; null for one that nobody knows
    bool kursFehlt = false;         // was told already
    std::unique_ptr<Formel> formel; // of a key figure
};

class Wertabfrage {
public:
    // The year outlives its answers.
    Wertabfrage(TKostWJ& wj, Wertquelle& quelle);
    ~Wertabfrage();

    // For questions from outside; each begins by noticing what has changed.
    const Antwort& Beantworte(std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage);
    // One row for many cost centres: null where there are no values. Valid until the next question.
    void Beantworte(std::uint32_t zeile, std::span<const std::uint32_t> stellen, const Wertfrage& frage,
                    std::span<const TKostElementWerte::Block*> werte);

    // A row of the liquidity preview, which has plan values but no row object.
    Antwort Sonderzeile(std::uint32_t zeile, const Wertfrage& frage);
    // The plan without conversion.
    Antwort WieEingegeben(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative);
    // Turns the first months of a row from actual amounts into what its plan is entered in: percentages of
    // its base row, or amounts in foreign currency at the planned rates of the alternative. The log names
    // amounts that this can't keep.
    void AlsPlan(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative, std::int32_t monate,
                 TKostElementWerte::Block& werte);
    // What 100 percent are where a row is planned in percent of another one: that one's plan by month, with
    // the sign and in the currency in which the row itself is planned.
    using Monatswerte = std::array<double, TKostElementWerte::Monate>;
    Status ReadPlanbasis(Monatswerte& out, std::uint32_t zeile, std::uint32_t basis, std::uint32_t kst,
                         std::int32_t alternative);
    // Notices what has changed.
    void Aktualisiere() {
        const bool isAktuell = m_gesehen == Changes() && m_behalten <= m_hoechstens;
        if (!isAktuell && !m_tiefe) UebernimmAenderungen(); // nothing changes while answers are computed
    }

    // Counts up with every change of master data that figures depend on.
    std::uint64_t Stammdatenstand() const;

    // For formulas.
    const Antwort& Find(std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage);
    // The same in another year or unit.
    const Antwort& FindBei(Wertabfrage& andere, std::uint32_t zeile, std::uint32_t kst,
                           const Wertfrage& frage);
    // The rows between two numbers that can answer a question for a cost centre or area, ascending.
    std::vector<std::uint32_t> Zeilen(std::uint32_t von, std::uint32_t bis, std::uint32_t kst,
                                      const Wertfrage& frage);
    // The engine of the same year in a unit, null without one.
    Wertabfrage* InKreis(std::int32_t kreis);

    // How many months each period shows, in the view that is asked for; none is what was carried forward.
    TKostElementWerte::Reihe Monatszahl(const Wertfrage& frage);

    // The first month of the year that is forecast, 0 to 12; -1 when the forecast begins after the year.
    std::int32_t PrognoseMonat();
    // That the year has.
    std::int32_t AnzahlMonate() const { return m_monate; }
    void SetWaehrung(TWaehrung* waehrung);
    TWaehrung* Waehrung() const { return m_waehrung.Get(); }
    // Tells it how long questions take; null ends that.
    void SetLog(Funktionslog* log) { m_log = log; }
    // Forgets all answers.
    void Leere();
    // Where values are read: the source that lies over all others.
    Wertquelle*& Quelle() { return m_quelle; }
    // For when other values are there than before, in any cost centre.
    void VergissWerte();
    // Keeps only what differs from the plan.
    bool IsAbhaengig(std::int32_t alternative) const { return AlternativeOf(alternative).abhaengig; }
    // The alternative whose values it shows: another one for a risk simulation.
    std::int32_t BasisOf(std::int32_t alternative) const {
        return AlternativeOf(alternative).basis.value_or(alternative);
    }
    TKostKreis& Kreis() const { return m_kreis; }
    // Where formulas keep what they are computing.
    std::vector<TKostElementWerte>& Rechenstapel() { return m_rechenstapel; }

private:
    struct Stelle {
        Ref<TKostStelle> stelle;
        std::uint32_t nummer = 0;
        bool bereich = false;
        bool perDatum = false; // an area that selects by settlement in the report's period
        bool vortrag = false;
        bool eroeffnet = false;           // the year has openings of it
        std::uint32_t stand = 1;          // counts the changes of its values
        std::uint32_t eroeffnetStand = 0; // its `stand` when `eroeffnet` was read
        std::uint32_t verzeichnet = 0;    // its `stand` when its rows were entered in `m_belegte`
        std::vector<std::uint32_t> mitglieder;
        bool mitgliederBekannt = false;
        PtDate von{0}, bis{0}; // in which
    };
    // A risk simulation is stored and converted as the alternative that it builds on.
    struct Alternative {
        bool abhaengig = true;
        KursArt kursart = KursArt::Plan;
        std::optional<std::int32_t> basis; // of a risk simulation
    };
    // The last one: each period of a report has an answer of its own.
    enum class Zustand : std::uint8_t { Leer, InArbeit, Eigen, Fremd, JeZeitraum };
    struct Eintrag {
        Antwort antwort;
        std::uint32_t stand = 0;
        Zustand zustand = Zustand::Leer;
    };
    // The answers to one question, in blocks of neighbouring cost centres. Most reports are about a few of
    // them, so a block is made when one of its own is asked for.
    using Eintragsblock = std::array<Eintrag, 64>;
    struct Spalte {
        Zeileninfo* zeile;
        // The block that was asked for last, by its place among all.
        std::size_t platz = SIZE_MAX;
        Eintragsblock* block = nullptr;
        std::vector<std::pair<std::size_t, std::unique_ptr<Eintragsblock>>> bloecke = {};
    };
    // What tells questions apart, save for the report's period.
    struct Kennung {
        std::uint64_t zahl;
        std::int32_t versatz;
        double faktor;
        bool operator==(const Kennung&) const = default;
    };

    // Noticing changes
    std::uint64_t Changes() const { return m_base.Changes() + m_kanzlei.Changes() + Wertauflage::Changes(); }
    void UebernimmAenderungen();
    std::uint32_t FindStelle(std::uint32_t kst) {
        if (kst != m_letzteKst || m_letzteStelle == Zahlenindex::Keiner) {
            m_letzteKst = kst;
            m_letzteStelle = m_stellenIndex.Find(kst);
            if (m_letzteStelle == Zahlenindex::Keiner) m_letzteStelle = AddGesamt(kst);
        }
        return m_letzteStelle;
    }
    void ReadStellen();
    std::uint32_t AddStelle(const Ref<TKostStelle>& stelle);
    // The total of some cost centres, which a report made after all were read.
    std::uint32_t AddGesamt(std::uint32_t kst);
    void LeereAntworten();
    const Alternative& AlternativeOf(std::int32_t nummer) const;
    void ReadAlternativen();
    // Null where the question is not about the plan of a risk simulation.
    const Risikowirkungen* RisikenOf(const Wertfrage& frage);

    // Answers that are kept
    // Null for a row that there is not.
    Spalte* FindSpalte(std::uint32_t zeile, const Wertfrage& frage);
    Spalte* FindOrMakeSpalte(std::uint32_t zeile, const Wertfrage& frage);
    std::uint32_t FindFrage(const Wertfrage& frage);
    Zeileninfo* FindZeile(std::uint32_t nummer);
    Eintrag& EintragOf(Spalte& spalte, std::uint32_t stelle) {
        constexpr std::size_t groesse = std::tuple_size_v<Eintragsblock>;
        if (spalte.platz != stelle / groesse) FindOrMakeBlock(spalte, stelle / groesse);
        return (*spalte.block)[stelle % groesse];
    }
    void FindOrMakeBlock(Spalte& spalte, std::size_t platz);
    bool IsBekannt(const Eintrag& eintrag, std::uint32_t stelle) const {
        return (eintrag.zustand == Zustand::Eigen && eintrag.stand == m_stellen[stelle].stand) ||
               (eintrag.zustand == Zustand::Fremd && eintrag.stand == m_fremdStand);
    }
    const Antwort& Antworte(Spalte& spalte, std::uint32_t stelle, const Wertfrage& frage) {
        const Eintrag* eintrag = &EintragOf(spalte, stelle);
        if (!IsBekannt(*eintrag, stelle)) eintrag = &Erneuere(spalte, stelle, frage);
        m_fremd |= eintrag->zustand == Zustand::Fremd || m_stelle != stelle;
        return eintrag->antwort;
    }
    const Eintrag& Erneuere(Spalte& spalte, std::uint32_t stelle, const Wertfrage& frage);
    const Antwort& Antworte(const Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);

    // Computing them
    bool Berechne(Eintrag& eintrag, Spalte& spalte, std::uint32_t stelle, const Wertfrage& frage);
    Antwort Berechne(Zeileninfo& zeile, std::uint32_t stelle, Wertfrage frage);
    Antwort Kennzahl(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    Antwort NachFormel(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    bool HatVortrag(Stelle& stelle) const;
    // A forecast of an area's or key figure's own months.
    Antwort AusEigenerReihe(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    // The kind without additions and preset forecasts.
    std::int32_t WertartOf(std::uint32_t stelle, std::int32_t wertart) const;
    Antwort Zeilenwerte(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    Antwort Bereich(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    // Not where the months or cost centres have to be added up instead.
    bool GiltAlsSumme(const Antwort& antwort, const Zeileninfo& zeile);
    Antwort InSicht(const Antwort& monatlich, const Zeileninfo& zeile, std::uint32_t stelle,
                    const Wertfrage& frage) const;
    Antwort Fertig(const TKostElementWerte& werte, const Zeileninfo& zeile, std::uint32_t stelle,
                   const Wertfrage& frage, std::int32_t code = 0) const;
    Antwort Fertig(TKostErgebnis::Werteblock werte, const Zeileninfo& zeile, std::uint32_t stelle,
                   const Wertfrage& frage, std::int32_t code = 0) const;
    TKostErgebnis::Werteblock ImJahr(TKostErgebnis::Werteblock werte) const;
    const std::vector<std::uint32_t>& Mitglieder(Stelle& bereich, const Wertfrage& frage);
    // Which cost centres may have values of a row, by their places. Empty where none has.
    const std::vector<bool>& Belegte(std::uint32_t zeile);
    bool HatBelegte(const std::vector<std::uint32_t>& stellen, std::uint32_t zeile);

    // One row of one cost centre by kind of value (zeilenwertarten.cpp)
    Antwort Einfach(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    std::int32_t Zeilenprognose(const Zeileninfo& zeile);
    Antwort NachWertart(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    TKostErgebnis::Werteblock LesePlan(std::uint32_t kst, std::uint32_t zeile,
                                       std::int32_t alternative) const;
    Antwort Gespeichert(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    void RechneWaehrungUm(Zeileninfo& zeile, std::int32_t alternative, TKostElementWerte::Block& werte);
    // The planned rates of a row in foreign currency. A month without one has 0.
    Monatswerte Plankurse(Zeileninfo& zeile, std::int32_t alternative);
    Monatswerte ProzentJeBetrag(std::uint32_t basis, std::uint32_t kst);
    void MeldeVerlust(std::uint32_t zeile, std::uint32_t kst, std::size_t monat, double betrag);
    Antwort Soll(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    Monatswerte Beschaeftigungsgrad(std::uint32_t zeile, std::optional<std::uint32_t> stelle,
                                    const Wertfrage& frage);
    Antwort Prognose(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    Antwort Rollierend(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    Antwort Trend(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    Antwort Durchschnitt(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    Antwort Jahressummen(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);
    // The engine of another year or unit, for a part of an answer of this one.
    Wertabfrage& AbfrageOf(TKostWJ& wj);
    // The values of the row in another year of the unit; nothing there without such a year.
    const Antwort& InJahr(std::int32_t abstand, const Zeileninfo& zeile, std::uint32_t stelle,
                          const Wertfrage& frage);
    // Twelve months in a row, also of several years.
    Antwort ZwoelfMonate(const Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage,
                         std::int32_t wertart, std::int32_t erster);
    // The months of the year before that count in forecasts, as places among its twelve.
    struct Vormonate {
        Antwort ist, plan;
        std::size_t von = 0, bis = 0;
    };
    Vormonate ReadVormonate(const Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage);

    TKostWJ& m_wj;
    TKostKreis& m_kreis;
    PtBase& m_base;
    PtBase& m_kanzlei; // holds the models
    Wertquelle* m_quelle;
    Ref<TWaehrung> m_waehrung;

    // What the answers rest on
    std::uint64_t m_gesehen = 0; // all changes
    std::uint64_t m_stammdaten = 0;
    std::uint64_t m_werteStand = 0;
    std::uint32_t m_fremdStand = 1; // counts the changes of any values
    std::int32_t m_tiefe = 0;       // of questions under way
    Funktionslog* m_log = nullptr;

    std::int32_t m_monate = TKostElementWerte::Monate; // of the year
    std::array<Alternative, 31> m_alternativen;
    std::map<std::int32_t, std::unique_ptr<const Risikowirkungen>> m_risiken; // by risk simulation
    std::vector<Stelle> m_stellen;
    Zahlenindex m_stellenIndex;
    std::uint32_t m_letzteKst = 0;
    std::uint32_t m_letzteStelle = Zahlenindex::Keiner;
    std::unordered_map<std::uint32_t, std::vector<bool>> m_belegte; // by row
    std::uint32_t m_verzeichnet = 0;                                // `m_fremdStand` then
    std::map<std::uint32_t, Zeileninfo> m_zeilen;
    std::vector<Kennung> m_fragen;
    Zahlenindex m_fragenIndex;
    std::vector<std::unique_ptr<Spalte>> m_spalten;
    Zahlenindex m_spaltenIndex;
    std::map<std::tuple<const Spalte*, std::uint32_t, PtDate, PtDate>, Eintrag> m_jeZeitraum;
    // A report asks the same few questions for one cost centre after the other, and for each month again.
    struct Letzte {
        std::uint32_t zeile = 0;
        std::uint32_t kst = 0;
        std::uint64_t frage = 0;
        Spalte* spalte = nullptr;
        const Antwort* antwort = nullptr;
    };
    Letzte& LetzteOf(const Wertfrage& frage) { return m_letzte[static_cast<std::size_t>(frage.wertart) % 8]; }
    std::array<Letzte, 8> m_letzte;
    std::size_t m_behalten = 0;   // answers kept
    std::size_t m_hoechstens = 0; // 0 keeps none between questions

    // Of the answer that is being computed
    std::vector<TKostElementWerte> m_rechenstapel;
    std::uint32_t m_stelle = 0;
    bool m_fremd = false;    // it rests on others
    bool m_zeitraum = false; // it depends on the report's period

    std::optional<std::int32_t> m_prognoseMonat;
    std::int32_t m_gemeldeteVormonate = 0; // there are less, which was told already
    struct Grad {
        std::uint32_t stand;
        Monatswerte werte;
    };
    std::map<std::pair<std::uint32_t, std::int32_t>, Grad> m_grade; // of the unit, by row and alternative
};

} // namespace values

} // namespace zerna

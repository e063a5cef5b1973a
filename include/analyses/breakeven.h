// A break-even analysis: two cost centres side by side, each with what it sold, earned and spent. Four rows
// of the unit tell these figures, which are those of its reports at the project's forecast date, and whoever
// wants to know what would be enters others (`analyses/breakevenrechnung.h`).
//
//     TKostBreakEvenInfo analyse(kreis, alternative, TKostBreakEvenInfo::NurZeilen);
//     (void)analyse.SetulKSt(390, 0);
//     if (analyse.DataExchange().Ok()) (void)analyse.GetdBreakUmsatz(umsatz, 0);
#pragma once

#include "analyses/breakevenrechnung.h"
#include "fwcore/auswertprop.h"

#include <array>

inline namespace zerna {

class TKostKreis;
class TKostProjectImp;
class TKostStelle;
struct Nennung;

class ZERNA_API TKostBreakEvenInfo : public TObject {
public:
    // What it takes of the settings that all users of the unit share.
    enum Einstellungen {
        NurZeilen, // the four rows
        Lesen,     // also the cost centres and figures of the last dialog
        Behalten,  // ... and leaves its own to the next one
    };

    // `alternative` is -1 for the one that the project works with.
    TKostBreakEvenInfo(TKostKreis& kreis, std::int32_t alternative, Einstellungen einstellungen);
    // Saves what is to be kept, where the host has not done it.
    ~TKostBreakEvenInfo() override;

    // Stores what was changed since; the rest stays as others left it.
    Status SaveSettings();
    // As they are stored for a unit; null where they can't be read.
    static Ref<TAuswertProp> GetSettings(TKostKreis& kreis);
    // Gives each unit those of the other one, when the units change places.
    static Status TauscheSettings(TKostProjectImp& project);
    // The rows and cost centres that they name.
    static std::vector<Nennung> GetNennungen(const TAuswertProp& einstellungen);

    TKostKreis* GetKK() const { return &m_kreis; }
    std::int32_t GetSimulation() const { return m_alternative; }
    void SetSimulation(std::int32_t alternative) { m_alternative = alternative; }
    // Of names; -1 is the main one.
    std::int32_t GetSprache() const { return m_sprache; }
    void SetSprache(std::int32_t sprache);
    // The last day of a month.
    const PtDate& GetdateAW() const { return m_datum; }
    void SetdateAW(const PtDate& datum);

    // --- rows, 0 for none. One row may tell both kinds of costs, by its variable and its fixed part

    std::uint32_t GetulZeileMenge() const { return m_zeilen[ZeileMenge]; }
    std::uint32_t GetulZeileUmsatz() const { return m_zeilen[ZeileUmsatz]; }
    std::uint32_t GetulZeileVarKosten() const { return m_zeilen[ZeileVarKosten]; }
    std::uint32_t GetulZeileFixKosten() const { return m_zeilen[ZeileFixKosten]; }
    void SetulZeileMenge(std::uint32_t zeile) { m_zeilen[ZeileMenge] = zeile; }
    void SetulZeileUmsatz(std::uint32_t zeile) { m_zeilen[ZeileUmsatz] = zeile; }
    void SetulZeileVarKosten(std::uint32_t zeile) { m_zeilen[ZeileVarKosten] = zeile; }
    void SetulZeileFixKosten(std::uint32_t zeile) { m_zeilen[ZeileFixKosten] = zeile; }

    // --- columns, 0 and 1; others are refused

    std::uint32_t GetulKSt(std::int32_t spalte) const;
    // Another cost centre begins without figures.
    Status SetulKSt(std::uint32_t kst, std::int32_t spalte);
    PtString GetstrKSt(std::int32_t spalte) const;
    // The empty text stands for the cost centre's own name. One that there is not leaves the column.
    Status SetstrKSt(const PtString& name, std::int32_t spalte);
    // As SetulKSt, but for one that there is; 0 empties the column. Failed where it has that one already.
    Status KillStelle(std::uint32_t kst, std::int32_t spalte);
    Status ClearUserData(std::int32_t spalte);

    // Which values DataExchange reads: 0 actual ones, 1 the plan up to the same month, 2 that of the whole
    // year, 3 the negative and 4 the positive forecast, 5 the linear trend, 6 the plan continuation.
    std::int32_t GetnPlanIst(std::int32_t spalte) const;
    Status SetnPlanIst(std::int32_t wahl, std::int32_t spalte);
    PtString GetWertart(std::int32_t spalte) const;

    // Reads the figures of the columns that have a cost centre. One that can't be computed, or that the user
    // may not see, leaves its column empty, and the answer is Failed.
    Status DataExchange();

    // --- figures, see BreakEvenRechnung. Failed, with 0, for one that there is not: all are none where
    // DataExchange failed

    using Groesse = BreakEvenRechnung::Groesse;
    Status Get(Groesse groesse, double& wert, std::int32_t spalte) const;
    Status GetdMenge(double& wert, std::int32_t spalte) const { return Get(Groesse::Menge, wert, spalte); }
    Status GetdStkPreis(double& wert, std::int32_t spalte) const {
        return Get(Groesse::StkPreis, wert, spalte);
    }
    Status GetdStkKosten(double& wert, std::int32_t spalte) const {
        return Get(Groesse::StkKosten, wert, spalte);
    }
    Status GetdStkDeckung(double& wert, std::int32_t spalte) const {
        return Get(Groesse::StkDeckung, wert, spalte);
    }
    Status GetdUmsatz(double& wert, std::int32_t spalte) const { return Get(Groesse::Umsatz, wert, spalte); }
    Status GetdVarKosten(double& wert, std::int32_t spalte) const {
        return Get(Groesse::VarKosten, wert, spalte);
    }
    Status GetdDeckung(double& wert, std::int32_t spalte) const {
        return Get(Groesse::Deckung, wert, spalte);
    }
    Status GetdFixKosten(double& wert, std::int32_t spalte) const {
        return Get(Groesse::FixKosten, wert, spalte);
    }
    Status GetdGewinn(double& wert, std::int32_t spalte) const { return Get(Groesse::Gewinn, wert, spalte); }
    Status GetdProzKosten(double& wert, std::int32_t spalte) const {
        return Get(Groesse::ProzKosten, wert, spalte);
    }
    Status GetdProzDeckung(double& wert, std::int32_t spalte) const {
        return Get(Groesse::ProzDeckung, wert, spalte);
    }
    Status GetdProzGewinn(double& wert, std::int32_t spalte) const {
        return Get(Groesse::ProzGewinn, wert, spalte);
    }
    Status GetdBreakUmsatz(double& wert, std::int32_t spalte) const {
        return Get(Groesse::BreakUmsatz, wert, spalte);
    }
    Status GetdBreakMenge(double& wert, std::int32_t spalte) const {
        return Get(Groesse::BreakMenge, wert, spalte);
    }
    Status GetdSiSpanne(double& wert, std::int32_t spalte) const {
        return Get(Groesse::SiSpanne, wert, spalte);
    }

    // What if? `geaendert` becomes 1 with the figures.
    Status Set(Groesse groesse, double wert, std::int32_t spalte, std::int32_t& geaendert);
    std::optional<Groesse> GetNachgebende(Groesse groesse, double wert, std::int32_t spalte) const;
    Status SetdMenge(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::Menge, wert, spalte, geaendert);
    }
    Status SetdStkPreis(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::StkPreis, wert, spalte, geaendert);
    }
    Status SetdStkKosten(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::StkKosten, wert, spalte, geaendert);
    }
    Status SetdStkDeckung(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::StkDeckung, wert, spalte, geaendert);
    }
    Status SetdUmsatz(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::Umsatz, wert, spalte, geaendert);
    }
    Status SetdVarKosten(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::VarKosten, wert, spalte, geaendert);
    }
    Status SetdDeckung(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::Deckung, wert, spalte, geaendert);
    }
    Status SetdFixKosten(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::FixKosten, wert, spalte, geaendert);
    }
    Status SetdGewinn(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::Gewinn, wert, spalte, geaendert);
    }
    Status SetdProzKosten(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::ProzKosten, wert, spalte, geaendert);
    }
    Status SetdProzDeckung(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::ProzDeckung, wert, spalte, geaendert);
    }
    Status SetdProzGewinn(double wert, std::int32_t spalte, std::int32_t& geaendert) {
        return Set(Groesse::ProzGewinn, wert, spalte, geaendert);
    }

private:
    enum Zeilenwahl { ZeileMenge, ZeileUmsatz, ZeileVarKosten, ZeileFixKosten, Zeilenzahl };
    struct Spalte {
        std::uint32_t kst = 0;
        PtString name;
        std::int32_t wahl = 0;
        BreakEvenRechnung rechnung;
        bool berechenbar = true;
    };
    using Texte = std::map<PtString, PtString>;

    const Spalte* Find(std::int32_t spalte) const;
    Spalte* Find(std::int32_t spalte) { return const_cast<Spalte*>(std::as_const(*this).Find(spalte)); }
    // Null for one that there is not, or that the user may not see.
    Ref<TKostStelle> StelleOf(std::uint32_t kst) const;
    PtString NameOf(std::uint32_t kst) const;
    Status Lies(Spalte& spalte) const;

    // What belongs together is stored together.
    std::vector<Texte> GetTexte() const;
    void LiesSpalte(std::size_t index);

    Ref<TKostProjectImp> m_project;
    TKostKreis& m_kreis;
    Ref<TAuswertProp> m_einstellungen; // null where they can't be read
    const bool m_behalten;
    std::vector<Texte> m_gespeichert;
    std::int32_t m_alternative;
    std::int32_t m_sprache = -1;
    PtDate m_datum{0};
    std::array<std::uint32_t, Zeilenzahl> m_zeilen{};
    std::array<Spalte, 2> m_spalten;
};

} // namespace zerna

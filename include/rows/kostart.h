// A cost-type, statistics or text row. A cost type is fed by postings and accounts; its settings steer how
// its values are planned, added up, shown and paid.
#pragma once

#include "rows/kostzeile.h"
#include "utilbox/rounding.h"

#include <vector>

inline namespace zerna {

class Formelstufen;
class TKostKStZuschlaege;

class ZERNA_API TKostArt : public TKostZeile {
public:
    // A VAT rate from a month on.
    struct TaxValidity {
        PtDate ab{0};
        double satz = 0;

        bool operator==(const TaxValidity&) const = default;
    };
    // How the row's plan depends on another row.
    enum Planart : std::int32_t { OhneBasis = 0, Wareneinsatz = 1, Prozentual = 2, Detailplan = 3 };

    explicit TKostArt(::Kostenart* record)
        : TKostZeile(record) {}

    Status SaveDBObj(TransKontext* = nullptr) override { return SaveAlsGespeichert(); }
    Status DeleteDBObj(TransKontext* = nullptr) override;

    // The fixed share of the costs: a percentage, or an amount a month.
    bool IsFixPercent() const { return Has(FixProzent); }
    void SetFixPercent(bool prozent) { SetFlag(FixProzent, prozent); }
    double GetFix() const { return Read(&::Kostenart::m_dFix); }
    void SetFix(double anteil) { Change(&::Kostenart::m_dFix, anteil); }
    // What a share in percent means: -1 stands for all costs.
    double GetFixProzent() const { return IsGleich(GetFix(), -1) ? 100 : GetFix(); }

    // What a new year's plan is made of: 0 as the unit says, 1 actual, 2 plan, 3 nothing, 4 the curve.
    std::int32_t GetUebernahme() const { return Field(Uebernahme, 4); }
    void SetUebernahme(std::int32_t art) { SetField(Uebernahme, 4, art); }
    bool GetUeberIst() const { return Has(WerteUebernahme); }
    void SetUeberIst(bool an) { SetFlag(WerteUebernahme, an); }
    // 1 smoothed, 2 by distribution keys, 0 neither.
    std::int32_t GetUeberVerteilung() const { return Has(Glaettung) ? 1 : Has(Schluessel) ? 2 : 0; }
    void SetUeberVerteilung(std::int32_t art);
    // The row's own surcharge on projected plan values, in percent.
    double GetUeberZuschlag() const { return Read(&::Kostenart::m_dUeberZuschlag); }
    // The one at a cost centre, which goes first where it is not 0.
    double GetUeberZuschlag(std::uint32_t kst, TKostKStZuschlaege* zuschlaege) const;
    void SetUeberZuschlag(double prozent) { Change(&::Kostenart::m_dUeberZuschlag, prozent); }

    // Bit 0: values of a range of months are not added up; bit 1: those of the year; 4 and above: neither.
    std::int32_t GetKumType() const { return Field(Kumulierung, 8); }
    void SetKumType(std::int32_t art) { SetField(Kumulierung, 8, art); }
    bool GetKumulierungsverbotBereich() const { return GetKumType() & 5; }
    void SetKumulierungsverbotBereich(bool verbot) { SetKumType((GetKumType() & 6) | (verbot ? 1 : 0)); }
    bool GetKumulierungsverbotJahr() const { return GetKumType() & 6; }
    void SetKumulierungsverbotJahr(bool verbot) { SetKumType((GetKumType() & 5) | (verbot ? 2 : 0)); }

    bool GetVorzUmkehr() const override { return Has(VorzeichenUmkehr); }
    // Costs are worse above the plan, and so is revenue as a negative amount; what its row holds positive is
    // worse below.
    std::int32_t GetWarnState() const override;
    void SetVorzUmkehr(bool an) { SetFlag(VorzeichenUmkehr, an); }

    // The plan is entered in a foreign currency.
    bool GetPlaneingabeWaehrung() const { return Has(PlanInWaehrung); }
    void SetPlaneingabeWaehrung(bool an) { SetFlag(PlanInWaehrung, an); }
    PtString GetWaehrungISO() const { return Property(WaehrungISO); }
    void SetWaehrungISO(const PtString& iso) { SetProperty(WaehrungISO, iso); }

    // The forecast that reports begin with.
    std::int32_t GetDefaultPrognose() const;
    void SetDefaultPrognose(std::int32_t wertart);
    void SetDefaultPrognose(const PtString& wertart);
    Status GetKontoTaxonomie(PtString& out) const;
    Status SetKontoTaxonomie(const PtString& taxonomie);
    // The code of the planning key.
    std::uint32_t GetStatZeileSaison() const { return Read(&::Kostenart::m_ulStatZeileSaison); }
    void SetStatZeileSaison(std::uint32_t code) { Change(&::Kostenart::m_ulStatZeileSaison, code); }

    // Marks the row unless it is marked already.
    Status SetKontenBereichChanged(std::int32_t changed);
    Status SetZuschlaegeChanged(std::int32_t changed);

    // --- the plan's dependence on another row

    // A base or dependent row that is the row itself reads as none. Failed where neither kind nor detail plan
    // is set.
    Status GetPlanInfo(std::int32_t& planart, std::uint32_t& basis, std::int32_t& detail,
                       std::uint32_t& abhaengige, std::int32_t refresh) const;
    // Refused where a row that is planned in percent would get a detail plan, or the other way round.
    Status SetPlanInfo(std::int32_t planart, std::uint32_t basis, std::int32_t detail,
                       std::uint32_t abhaengige);
    Status GetBaseLineDep(std::uint32_t& basis, std::int32_t& planart) const;
    // Refused for a base row that is missing, planned by another one itself, or leads back to this row, and
    // for percentages in place of a detail plan. ZuTief and `stufen` are as for formulas.
    static constexpr std::int32_t ZuTief = -4;
    Status SetBaseLineDep(std::int32_t planart, std::uint32_t basis, TBasisKostKreis* kreis,
                          Formelstufen* stufen = nullptr);
    // The plan is a percentage of the base row's.
    bool IsProzPlanung() const;
    // Whether its plan may be the amounts of a detail plan, or percentages. The log tells why not.
    Status NimmtDetailplan() const;
    Status NimmtProzente(TBasisKostKreis* kreis = nullptr) const;
    std::vector<Nennung> GetNennungen() const override;

    // --- payment

    // Counts for liquidity.
    bool IsLiquid() const { return m_record && !(Read(&::Kostenart::m_ulFlags2) & NichtLiquid); }
    // A row that does not count loses its payment settings and VAT rates.
    void SetLiquid(bool liquid);
    bool IsErloes() const { return Read(&::Kostenart::m_ulFlags2) & Erloes; }
    void SetErloes(bool an) { SetFlag2(Erloes, an); }

    // How much is paid at once, and in each following month, or calendar month when `feste`. Alternative 0 is
    // the plan; others keep only what differs from it.
    Status GetLiquidKey(double& sofort, double* monate, std::int32_t& feste, std::int32_t alternative,
                        std::int32_t startMonat) const;
    void SetLiquidKey(double sofort, const double* monate, std::int32_t feste, std::int32_t alternative);
    bool HasLiquidKey(std::int32_t alternative) const {
        return m_record && m_record->m_mapPropDataExt.Has(LiquidKeyId(alternative));
    }
    // Those that have a key of their own.
    std::vector<std::int32_t> GetLiquidAlternativen() const;
    Status DeleteSimulation(std::int32_t alternative);

    // The VAT rate of a month. Failed, with the default rate, where no rate is dated.
    Status GetSteuerPer(double& satz, const PtDate& datum) const;
    // Entry 0 is the default rate, the others are dated.
    Status GetSteuerBindung(double& satz, PtDate& ab, std::int32_t index) const;
    std::int32_t CountSteuerBindung() const { return static_cast<std::int32_t>(Steuersaetze().size()); }
    void SetSteuersatz(double satz) { Change(&::Kostenart::m_dSteuersatz, satz); }
    // The first entry is the default rate.
    void SetSteuersaetze(const std::vector<TaxValidity>& saetze);

private:
    // Bits of the row's flags.
    static constexpr std::uint32_t FixProzent = 0x8, Uebernahme = 0x70, Kumulierung = 0x700,
                                   Glaettung = 0x1000, WerteUebernahme = 0x2000, VorzeichenUmkehr = 0x4000,
                                   Schluessel = 0x8000, PlanInWaehrung = 0x10000;
    // Bits of the second word.
    static constexpr std::uint32_t NichtLiquid = 0x1, Erloes = 0x2, FesteMonate = 0x4;
    // Numbered texts.
    static constexpr std::uint32_t Planinfo = 1, WaehrungISO = 2, Zahlungsweise = 0x10000000,
                                   Steuertabelle = 0x20000000;
    static constexpr std::uint32_t LiquidKeyId(std::int32_t alternative) {
        return Zahlungsweise + static_cast<std::uint32_t>(alternative);
    }

    std::int32_t Field(std::uint32_t mask, int shift) const {
        return static_cast<std::int32_t>((Read(&KostZeile::m_ulFlags) & mask) >> shift);
    }
    void SetField(std::uint32_t mask, int shift, std::int32_t value) {
        SetFlags(mask, value < 0 ? 0 : static_cast<std::uint32_t>(value) << shift & mask);
    }
    void SetFlag2(std::uint32_t flag, bool an) {
        const std::uint32_t word = Read(&::Kostenart::m_ulFlags2);
        Change(&::Kostenart::m_ulFlags2, an ? word | flag : word & ~flag);
    }
    ::Kostenart& Art() const { return static_cast<::Kostenart&>(*m_record); }
    std::vector<TaxValidity> Steuersaetze() const;
    bool IsPlanbasis(std::uint32_t zeile, TBasisKostKreis& kreis) const;
};

// A distribution over twelve months with a rest, as rows, years and projects store it:
// "M1=40.00;M3=60.00;M0=-100.00".
ZERNA_API Status LiquidKeyToString(PtString& text, double rest, const double* monate);
ZERNA_API Status LiquidKeyFromString(const PtString& text, double& rest, double* monate);

} // namespace zerna

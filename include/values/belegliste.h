// Lists of the vouchers behind a figure, as users see, sort and condense them. Every line answers the getters
// of TAbstractBeleg, whether it stands for a stored voucher, for computed amounts or for the sum of others.
#pragma once

#include "fwcore/abstractbeleg.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "project/export.h"

#include <compare>
#include <map>
#include <optional>
#include <utility>
#include <vector>

inline namespace zerna {

// Which vouchers of a unit are asked for.
struct Belegfrage {
    enum Art : std::int32_t { OhneMengen = 0, Alle = 1, NurMengen = 2 };
    enum Folge : std::int32_t {
        NachStelle = 0,   // then cost type, posting month, voucher
        NachHerkunft = 1, // in each fiscal year, then account, cost type, posting month, voucher
        Unsortiert = 3,
    };

    // Without numbers all of them.
    std::optional<std::vector<std::uint32_t>> stellen = {};
    std::optional<std::vector<std::uint32_t>> zeilen = {};
    // Months, both included. Without a first one a cost centre that carries its values forward is asked from
    // its beginning on, any other one from the begin of the last fiscal year; by origin all are from their
    // beginning.
    PtDate von{0};
    PtDate bis{0};
    Art art = OhneMengen;
    double konto = -1; // -1 any
    Folge folge = NachStelle;
    // A piece of their text or number, or their amount, whatever its sign. The answer has then the first ones
    // by date, -1 all, and without numbers also postings that have no cost centre yet; without months those
    // of all fiscal years, and also damaged ones that say none of them. In compact mode it doesn't count.
    PtString suche = {};
    std::int32_t hoechstens = -1;
    // Months of the report whose figure is explained, for areas that select by settlement.
    PtDate berichtVon{0}, berichtBis{0};
};

// A line over a stored voucher.
class ZERNA_API TKostBelegInfo : public TAbstractBeleg {
public:
    static constexpr std::int32_t Mengenbeleg = 4; // the value type of a voucher that is a quantity

    explicit TKostBelegInfo(KostBeleg* beleg = nullptr);

    KostBeleg* GetBeleg() const { return m_beleg.Get(); }

    Status GetBuchungsDatum(PtDate& datum) override { return Read(datum, &KostBeleg::m_Buchungsdatum); }
    Status GetBelegDatum(PtDate& datum) override { return Read(datum, &KostBeleg::m_BelegDatum); }
    Status GetNummer(PtString& nummer) override { return Read(nummer, &KostBeleg::m_BelegNr); }
    Status GetText(PtString& text) override { return Read(text, &KostBeleg::m_BuchungsText); }
    Status GetKostenstelle(KontoNummer& kst) override { return Read(kst, &KostBeleg::m_KostenStelle); }
    Status GetKostenart(KontoNummer& zeile) override { return Read(zeile, &KostBeleg::m_KostenArt); }
    Status GetKonto(KontoNummer& konto) override;
    // That of the posting in the financial accounting.
    Status GetGegenKonto(KontoNummer& konto) override;
    // In the voucher's own currency; 0 for a quantity.
    Status GetBetrag(double& betrag) override;
    Status GetHausbetrag(double& betrag) override;
    Status GetMenge(double& menge) override;

    Status GetLink(PtString& link) override;
    Status SetLink(const PtString& link) override;

    // The cost centre on the other side of the posting. Failed, with 0, for none.
    Status GetNeighbourKSt(std::uint32_t& kst) const;
    void SetNeighbourKSt(std::uint32_t kst) { m_nachbar = kst; }

    std::int32_t mandant = 0; // the subsidiary that the voucher comes from, 0 none

private:
    template<class V, class M> Status Read(V& out, M KostBeleg::*field) const {
        if (!m_beleg) return Status::Failed;
        out = m_beleg.Get()->*field;
        return Status::Done;
    }
    bool IsMenge() const;

    Ref<KostBeleg> m_beleg;
    PtString m_link;
    std::uint32_t m_nachbar = 0;
};

// What a line carries that stands for no stored voucher.
struct Belegwerte {
    PtDate buchungsdatum{0};
    PtDate belegdatum{0};
    PtString nummer = {};
    PtString text = {};
    KontoNummer kst = {};
    KontoNummer kostenart = {};
    PtString kstName = {};
    PtString kostenartName = {};
    KontoNummer konto = {};
    double betrag = 0;
    double prozent = 0;
    double betrag2 = 0;
    double prozent2 = 0;
};

// A line of computed amounts. Numbers, names and amounts are written even when the answer is Failed because
// there is nothing in them. The account is for exports: GetKonto does not tell it.
class ZERNA_API TKostBelegInfoExt : public TKostBelegInfo {
public:
    explicit TKostBelegInfoExt(Belegwerte eigene = {})
        : werte(std::move(eigene)) {}

    Status GetBuchungsDatum(PtDate& datum) override;
    Status GetBelegDatum(PtDate& datum) override;
    Status GetNummer(PtString& nummer) override;
    Status GetText(PtString& text) override;
    Status GetKostenstelle(KontoNummer& kst) override;
    Status GetKostenart(KontoNummer& zeile) override;
    Status GetKStBezeichnung(PtString& name) override;
    Status GetKoABezeichnung(PtString& name) override;
    Status GetBetrag(double& betrag) override;
    Status GetHausbetrag(double& betrag) override { return GetBetrag(betrag); }
    Status GetProzent(double& prozent) override;
    Status GetBetrag2(double& betrag) override;
    Status GetProzent2(double& prozent) override;

    // The line stands for a whole allocation row, above its parts: no cost type has such a number.
    bool IsSummenzeile() const { return werte.kostenart.ToDouble() >= 100'000'000; }

    Belegwerte werte;
};

// The sum of the lines that have something in common, in home currency. It tells what they share.
class ZERNA_API TKostSumBeleg : public TKostBelegInfo {
public:
    // `spalte` is what the lines have in common, a TKostBelegContainer::Spalte.
    TKostSumBeleg(TAbstractBeleg& erster, std::int32_t spalte);

    void Add(TAbstractBeleg& beleg);

    Status GetBuchungsDatum(PtDate& datum) override;
    Status GetText(PtString& text) override;
    Status GetKonto(KontoNummer& konto) override;
    Status GetKostenstelle(KontoNummer& kst) override;
    Status GetKostenart(KontoNummer& zeile) override;
    Status GetKStBezeichnung(PtString& name) override;
    Status GetBetrag(double& betrag) override;
    Status GetHausbetrag(double& betrag) override { return GetBetrag(betrag); }
    Status GetProzent(double& prozent) override;
    Status GetProzent2(double& prozent) override;

private:
    Belegwerte m_werte;
    std::int32_t m_spalte;
};

class ZERNA_API TKostBelegContainer : public TObject {
public:
    // What lines are sorted and condensed by.
    enum Spalte : std::int32_t {
        Betrag = 0, // amounts and percentages by magnitude
        Buchungstext = 1,
        Konto = 3,
        Kostenart = 4,
        Kostenstelle = 5,
        Belegnummer = 6, // numbers by value, before those with letters
        Belegdatum = 7,
        Buchungsdatum = 8,
        NummerAlsZahl = 9,
        NummerAlsText = 10,
        Mandant = 11,
        Gegenkonto = 12,
        BuchungsdatumKostenstelle = 13,
        Prozent = 100,
        NameKostenart = 104,
        KostenstelleKostenart = 105,
        Betrag2 = 200,
        Nachbarkostenstelle = 205,
        Prozent2 = 400,
        NameKostenstelle = 405,
    };

    std::vector<Ref<TAbstractBeleg>>& GetList() { return m_belege; }
    const std::vector<Ref<TAbstractBeleg>>& GetList() const { return m_belege; }
    std::int32_t GetCount() const { return static_cast<std::int32_t>(m_belege.size()); }

    // Both add amounts in home currency. A list of quantities adds up these.
    void RechneSaldo();
    // All four sums, without the sum lines of allocations.
    void RechneSaldo2();

    struct Saldenschluessel {
        PtDate datum{0};
        double konto = 0; // 0 for what was posted by hand
        std::uint32_t zeile = 0;
        std::uint32_t kst = 0;
        std::uint32_t nachbar = 0;

        auto operator<=>(const Saldenschluessel&) const = default;
    };
    // Adds the lines that have a posting date, a cost type and a cost centre to sums, in home currency.
    // Failed where none has.
    Status GetKStKTrSaldo(std::map<Saldenschluessel, double>& salden) const;

    // Which unit's cost centres the lines name as neighbours, from 1; 0 when nobody has looked for them.
    void SetHasNeighbourKSt(std::int32_t kreis) { m_nachbarkreis = kreis; }
    std::int32_t HasNeighbourKSt() const { return m_nachbarkreis; }
    bool HasBelegLink() const;

    // Lines with equal keys keep their order, and so does the list for an unknown column. With `anzeigen` a
    // long list tells what takes time.
    void SortBelege(bool absteigend, std::int32_t spalte, bool anzeigen);
    // Adds a sum line for each account, cost type, cost centre or posting date, in the order of their first
    // lines; for other columns one for each line. `ziel` is another list, of sum lines.
    void KomprimiereListBelege(TKostBelegContainer& ziel, std::int32_t spalte) const;

    // Set by who fills the list:
    PtDate von{0}; // the time that it covers
    PtDate bis{0};
    double bezugswert = 0; // the figure that it explains
    double verteilt = 0;   // the amount that its allocation lines spread
    // What an allocation row took in each month (from 0) of a fiscal year by its number.
    std::map<std::pair<std::int32_t, std::int32_t>, double> abgegeben;

    // Sums, or a balance that somebody knows better:
    double saldo = 0;
    double summeBetrag2 = 0;
    double summeProzent = 0;
    double summeProzent2 = 0;

private:
    std::vector<Ref<TAbstractBeleg>> m_belege;
    std::int32_t m_nachbarkreis = 0;
};

} // namespace zerna

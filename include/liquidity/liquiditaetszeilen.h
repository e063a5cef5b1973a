// The rows that a unit has for its liquidity preview alone: movements of the balance sheet, lines that users
// add, and fixed lines whose payments the cash management knows. They lie with the rows of the unit, under
// numbers from 100,000,000 on, and their plan values belong to no cost centre.
//
//     TKostLiqZeilen posten(kreis, TKostLiqSonst::Finanzposten);
//     for (const Ref<TKostLiqSonst>& zeile : Walk<TKostLiqSonst>(posten)) ...
#pragma once

#include "fwcore/tcontent.h"
#include "fwcore/wuerfel.h"
#include "project/stammort.h"
#include "rows/kostzeile.h"

inline namespace zerna {

class ZERNA_API TKostLiqZeile : public TKostZeile {
public:
    // Beside TKostZeile::Type.
    enum Art : std::uint32_t { Bilanzbewegung = 16, Sonstige = 17, Strukturzeile = 18 };

    Status SaveDBObj(TransKontext* = nullptr) override { return SaveAlsGespeichert(); }
    Status DeleteDBObj(TransKontext* = nullptr) override;

    // Short. Lists, lines and values go by GetNummerOrig.
    std::uint32_t GetNummer() const override { return Read(&KostZeile::m_ulNummer) % 100'000'000; }

protected:
    using TKostZeile::TKostZeile;
};

// How a position of the balance sheet changes.
class ZERNA_API TKostLiqBilBew : public TKostLiqZeile {
public:
    static constexpr std::uint32_t ErsteNummer = 200'000'000; // stands before that of the position

    TKostLiqBilBew(KostZeile* record, const PtString& position)
        : TKostLiqZeile(record)
        , m_position(position) {}

    // A name of its own, or else that of the position.
    PtString GetBezeichnung(std::int32_t sprache = -1) const override {
        return Has(EigenerName) ? TKostLiqZeile::GetBezeichnung(sprache) : m_position;
    }
    const PtString& GetBezeichnungOrig() const { return m_position; }
    // Failed without.
    Status GetBezeichnungExtra(PtString& name) const;
    void SetBezeichnungExtra(bool an, const PtString& name);

    bool IsBilanzConnected() const { return Has(MitBilanz); }
    void SetBilanzConnected(bool an) { SetFlag(MitBilanz, an); }

private:
    static constexpr std::uint32_t EigenerName = 0x2, MitBilanz = 0x4;

    PtString m_position;
};

// A line that the user added.
class ZERNA_API TKostLiqSonst : public TKostLiqZeile {
public:
    // Where the preview shows it.
    enum PosTyp : std::int32_t { Zahlung = 0, Finanzposten = 1, Kreditposten = 2 };
    static constexpr std::uint32_t JePosTyp = 10'000'000;
    static constexpr std::uint32_t ErsteNummer(PosTyp art) {
        return 300'000'000 + static_cast<std::uint32_t>(art) * JePosTyp;
    }

    explicit TKostLiqSonst(KostZeile* record)
        : TKostLiqZeile(record) {}

    PosTyp GetPosTyp() const;
    bool GetVorzUmkehr() const override { return Has(Umkehr); }
    void SetVorzUmkehr(bool an) { SetFlag(Umkehr, an); }

    // It shows the plan of another row: its amounts (Betragsart 0), or its quantities (3).
    void SetRefZeile(bool an, std::uint32_t nummer, std::int32_t betragsart);
    // False where it has values of its own.
    bool GetRefZeile(std::uint32_t& nummer, std::int32_t& betragsart) const;
    std::vector<Nennung> GetNennungen() const override;

private:
    static constexpr std::uint32_t MitBezug = 0x4, Umkehr = 0x8;
    static constexpr std::uint32_t Bezug = 0; // numbered text
};

// A line of the preview's own, with the name that it has there. It can't be deleted.
class ZERNA_API TKostLiqStrukturZeile : public TKostLiqZeile {
public:
    explicit TKostLiqStrukturZeile(KostZeile* record)
        : TKostLiqZeile(record) {}

    PtString GetBezeichnung(std::int32_t sprache) const override;
    Status DeleteDBObj(TransKontext* = nullptr) override { return Status::Failed; }
};

// The rows of a kind. The list follows every change; what is locked are its rows.
class ZERNA_API TKostLiqListe : public TContent {
public:
    Status LockObject() override { return Status::Failed; }
    Status UnLockObject() override { return Status::Failed; }

    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return static_cast<std::int32_t>(Saetze().size()); }
    // By its stored number.
    Status Get(TObject*& out, std::uint32_t nummer);

    // Takes the settings of the cash management away from all of them.
    Status ResetCashProps();

protected:
    // Those with numbers from `von` on, and before `bis`. The unit outlives the list.
    TKostLiqListe(TBasisKostKreis& kreis, TKostLiqZeile::Art art, std::uint32_t von, std::uint32_t bis)
        : m_kreis(kreis)
        , m_art(art)
        , m_von(von)
        , m_bis(bis) {}

    virtual Ref<TKostLiqZeile> Make(KostZeile& record) const = 0;

    const std::vector<Ref<KostZeile>>& Saetze();
    // Duplicate for a number that is taken.
    Status Create(TObject*& out, std::uint32_t nummer, const PtString& name, std::uint32_t position = 0);
    // In all fiscal years; Failed without any.
    Status LoescheWerte(const TKostLiqZeile& zeile) const;
    // With its values, or nothing.
    Status Loesche(TKostLiqZeile& zeile) const;

    TBasisKostKreis& m_kreis;
    const TKostLiqZeile::Art m_art;
    const std::uint32_t m_von, m_bis;

private:
    Stammsaetze<KostZeile> m_saetze;
};

class ZERNA_API TKostLiqBilBewCont : public TKostLiqListe {
public:
    // The positions have their names from the first area of the cube.
    explicit TKostLiqBilBewCont(TBasisKostKreis& kreis, TWuerfel* wuerfel = nullptr);

    // By the number of the position, or the stored one.
    Status Get(TObject*& out, std::uint32_t nummer) { return TKostLiqListe::Get(out, Gespeicherte(nummer)); }
    Status CreateBilBew(TObject*& out, std::uint32_t position) {
        return Create(out, Gespeicherte(position), {});
    }
    Status DeleteBilBew(TKostLiqBilBew& zeile) { return Loesche(zeile); }

private:
    static constexpr std::uint32_t Gespeicherte(std::uint32_t nummer) {
        return nummer < 100'000'000 ? nummer + TKostLiqBilBew::ErsteNummer : nummer;
    }
    Ref<TKostLiqZeile> Make(KostZeile& record) const override;

    Ref<TDataInterface> m_bilanz;
    Ref<TWuerfel> m_wuerfel; // which the interface asks
};

// The user's lines of a kind, in the order that he gave them.
class ZERNA_API TKostLiqZeilen : public TKostLiqListe {
public:
    TKostLiqZeilen(TBasisKostKreis& kreis, TKostLiqSonst::PosTyp art);

    // At the end.
    Status CreateLiqZeile(TObject*& out, const PtString& name);
    // Failed for one of another kind.
    Status DeleteLiqZeile(TKostLiqSonst& zeile);
    // The line stays.
    Status DeleteWertePerNr(const TKostLiqSonst& zeile) { return LoescheWerte(zeile); }
    // One place up or down; Failed at the ends.
    Status Move(const TKostLiqSonst& zeile, bool hoch);
    Status MovePos(std::int32_t position, bool hoch);

private:
    Ref<TKostLiqZeile> Make(KostZeile& record) const override { return MakeRef<TKostLiqSonst>(&record); }
    // -1 where it is none of the list.
    std::int32_t PositionOf(const TKostLiqSonst& zeile);
};

// The nine fixed lines. Those that a unit lacks are made.
class ZERNA_API TKostLiqStruktur : public TKostLiqListe {
public:
    explicit TKostLiqStruktur(TBasisKostKreis& kreis);
    Status Filter();

private:
    Ref<TKostLiqZeile> Make(KostZeile& record) const override {
        return MakeRef<TKostLiqStrukturZeile>(&record);
    }
};

} // namespace zerna

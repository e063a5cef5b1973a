// What the interfaces for other programs share. A program names an account or wage type and a cost centre;
// here they become the cost type that the account feeds, a cost centre that exists, and a voucher.
#pragma once

#include "postings/belege.h"
#include "rows/kontenbereiche.h"

inline namespace zerna {

class TKostKreis;

namespace postings {

// One voucher as a program hands it over.
struct Uebergabeposten {
    std::int32_t herkunft = Fibu;
    double konto = 0; // or wage type
    double unterkonto = 0;
    std::int32_t buchungsarten = 0; // see Feinsteuerung
    std::uint32_t koa = 0;          // 0 that of the account
    std::uint32_t kst = 0;
    PtDate datum{0};
    PtString nummer{}, text{}, link{};
    std::int32_t wertart = Belegwert::Gesamt;
    double wert = 0;
    PtObject* quelle = nullptr;
    PtString fibuBeleg{}; // key in the sending program

    // A voucher that was checked and can be booked.
    Status MacheBeleg(TKostBuchBelege& belege, TKostBelegI*& out) const;
};

// The accounts and cost centres of a unit at a date.
class Kontierung {
public:
    // The unit outlives it.
    Kontierung(TKostKreis& kreis, const PtDate& datum);

    // Of programs whose accounts are assigned to cost types.
    static bool IsHerkunft(std::int32_t herkunft) { return Kontenart(herkunft) >= 0; }

    // Fills the cost type that the account or wage type feeds.
    Status FindKostenart(Uebergabeposten& posten);
    void MeldeOhneKostenart(const Uebergabeposten& posten) const;
    // An opening balance that is none of cost accounting's.
    void WarneOhneKostenart(const Uebergabeposten& posten) const;

    // Makes a missing cost centre. Where the project forbids it the user is told, with `hinweis` behind it.
    Status SorgeFuerStelle(std::uint32_t kst, const char* hinweis = "");
    // The same, and whether it can be posted on at a date.
    Status PruefeStelle(std::uint32_t kst, const PtDate& datum);

private:
    static std::int32_t Kontenart(std::int32_t herkunft);
    Status LegeStelleAn(std::uint32_t kst);

    TKostKreis& m_kreis;
    PtString m_inKost; // " in Kost 1", for messages
    std::unique_ptr<TKontenbereiche> m_konten;
};

} // namespace postings

} // namespace zerna

// Judges the vouchers of a fiscal year by their batches, their pairs and the master data. Behind it each is
// as mending leaves it, and those that are in the values then are known by the month that has them.
#pragma once

#include "befund.h"
#include "jahresbelege.h"
#include "stammnummern.h"
#include "wertvergleich.h"

#include <array>
#include <optional>
#include <set>
#include <unordered_map>

inline namespace zerna {

class TKostKreis;
class TKostWJ;

namespace reconciliation {

struct Posten {
    // By cost centre, row and month, which fit into one number.
    std::uint64_t platz = 0;
    const Beleg* beleg = nullptr;

    static std::uint64_t Platz(std::uint32_t kst, std::uint32_t zeile, std::int32_t monat) {
        return (std::uint64_t{kst} << 27 | zeile) << 4 | static_cast<std::uint64_t>(monat);
    }
    std::int32_t Monat() const { return static_cast<std::int32_t>(platz & 15); }
    std::uint64_t Reihe() const { return platz & ~std::uint64_t{15}; } // its place in the first month
};

class Belegabgleich {
public:
    // All of them outlive it.
    Belegabgleich(TKostWJ& wj, const Stammnummern& nummern, Jahresbelege& alle, std::vector<Befund>& befunde);

    void Pruefe();

    // Sorted.
    const std::vector<Posten>& GetPosten() const { return m_posten; }
    // The values may still have the voucher as it is now: with this quantity, or not at all.
    struct Bisher {
        bool gebucht;
        double menge;
    };
    const Bisher* FindBisher(const Beleg& beleg) const;
    // The month, or any, may have the amount of a voucher that names no row, cost centre or month of its own.
    bool IsUngeklaert(std::int32_t monat) const { return m_ungeklaert[static_cast<std::size_t>(monat)]; }
    // The month has amounts of vouchers on this row that get another one.
    bool IsVerlassen(std::uint32_t zeile, std::int32_t monat) const {
        return m_verlassene.contains({zeile, monat});
    }

private:
    void PruefeStapelmonat(Stapel& stapel);
    Ort RichtigerOrt(const Stapel& stapel);
    const TKostKreis* KreisMit(const Ort& ort) const;
    Ort OrtDerMeisten(const Stapel& stapel) const;
    bool BleibtImKreis(const Stapel& stapel, const Ort& anderer);
    bool HatRecht(const Stapel& stapel, const Ort& anderer);
    std::optional<bool> IsInWerten(const Stapel& stapel, const Ort& ort);
    void MeldeStapelmonat(Stapel& stapel, const Ort& richtiger);
    void MeldeMehrfach(const Beleg& beleg, const Eintrag& eintrag, const Stapel& stapel);
    void PruefeEintrag(Beleg& beleg, const Eintrag& eintrag, const Stapel& stapel);
    bool GehoertWoandershin(const Beleg& beleg, const Beleg* gegen, const Stapel& stapel);
    void MeldeFalschenStapel(const Beleg& beleg, const Eintrag& eintrag, const Stapel& stapel);
    void PruefeBeleg(Beleg& beleg, Beleg* gegen, const Stapel& stapel);
    void PruefeMonat(Beleg& beleg, const Stapel& stapel);
    void PruefeMengen(const Beleg& beleg, Beleg& gegen, const Stapel& stapel);
    void PruefeGegenbuchung(const Beleg& beleg, bool hatGegen, const Stapel& stapel);
    bool PruefeBuchbar(const Beleg& beleg, const Stapel* stapel);
    bool PruefeBetrag(const Beleg& beleg, const Stapel* stapel);
    bool PruefeStammdaten(const Beleg& beleg, const Stapel* stapel);
    void PruefeGebucht(Beleg& beleg, const Beleg& gelisteter, const Stapel& stapel);
    void PruefeOhneStapel(const Beleg& beleg);
    void PruefeOhneJahr(const Beleg& beleg);
    Befund& MeldeOhneStapel(const Beleg& beleg, bool hatMonat);
    void MeldeOhneGegenbeleg(const Beleg& beleg, const Stapel* stapel);

    Befund& Melde(const Stapel* stapel, Befundart art, const PtString& text, std::int32_t beleg = 0);
    void Verbuche(const Beleg& beleg);
    void LasseOffen(const Ort& ort);
    std::int32_t MonatOf(const Ort& ort) const;
    Ref<KostBeleg> Satz(const Beleg& beleg) const;
    // What lines about a voucher begin with, also where no batch lists it.
    PtString Ortstext(const Stapel* stapel, const KostBeleg& beleg) const;

    TKostWJ& m_wj;
    const Stammnummern& m_nummern;
    Jahresbelege& m_alle;
    std::vector<Befund>& m_befunde;
    Wertvergleich m_werte;
    std::vector<Befund> m_anderswo; // is told by the check of another year
    std::vector<Posten> m_posten;
    std::unordered_map<std::int32_t, Bisher> m_bisher; // by the voucher's number
    std::array<bool, 12> m_ungeklaert{};
    std::set<std::pair<std::uint32_t, std::int32_t>> m_verlassene; // by row and month
};

} // namespace reconciliation
} // namespace zerna

// How the liquidity preview is computed. Lines that are no sums are made of sources, which one operation
// names: the months of a line are what they pay, and lists of single payments show the same ones.
#pragma once

#include "detailposten.h"
#include "liquidity/kennzahlen.h"
#include "planning/infoplan.h"
#include "werteleser.h"
#include "zeilenplan.h"

#include <map>
#include <optional>
#include <span>

inline namespace zerna {

struct Liquiditaet::Rechnung {
    using Zeitraum = liquidity::Zeitraum;
    // The cost centre and row whose plan interest becomes.
    struct Zinsziel {
        std::uint32_t kst = 0;
        std::uint32_t zeile = 0;

        explicit operator bool() const { return kst && zeile; }
    };

    Rechnung(TKostKreis& unit, const Liquiditaetsoptionen& gewuenschte);

    Status Rechne();
    void LiesZinssaetze();
    // In place of what the accounting tells, as long as the preview begins with this month.
    void SetAnfangsbestand(double wert) { m_eingegeben = {monate.von, anfangsbestand = wert}; }
    std::vector<Liquiditaetsquelle> Quellen(const Liquiditaetszeile& zeile, TMonatJahr monat) const;
    const std::vector<TKostDetailItemInfo>& Einzelposten(Liquiditaetsart art, TMonatJahr monat) const {
        return m_details->Posten(art, monat);
    }
    double Kreditrahmen(TMonatJahr monat) const;
    double Zusatzkredit(TMonatJahr monat) const;
    // At the end of a month. The stored balance stands in where the accounting knows none.
    double Kontostand(TMonatJahr monat);
    // At the end of a month, or of the one before the preview. The log names what is missing.
    const Liquiditaetskennzahlen& Kennzahlen(TMonatJahr monat);
    const Liquiditaetskennzahlen& Kennzahlen() { return Kennzahlen(liquidity::Verschoben(monate.von, -1)); }

    // Lets `aendere` store something, and stores what follows from it, or neither.
    Status Aendere(const std::function<Status()>& aendere);
    // A line that takes values.
    Status Plane(const Liquiditaetszeile& zeile, const Zeitraum& zeitraum, double wert);
    // None for a target that can't be one; with `melden` the log tells why.
    Zinsziel PruefeZinsziel(const Zinsziel& ziel, bool melden) const;

    TKostKreis& kreis;
    TKostProjectImp& projekt;
    Liquiditaetsoptionen optionen;
    Zeitraum monate; // of the preview
    std::vector<Liquiditaetszeile> zeilen;
    std::array<double, 12> saisonkurve{};
    double anfangsbestand = 0;
    std::optional<Liquiditaetsreihe> reihe;
    Ref<TWuerfel> wuerfel; // made when it is first asked

private:
    using Nimm = std::function<void(const Liquiditaetsquelle& quelle)>;
    struct Offene {
        double betrag = 0; // receivables above 0, payables below
        liquidity::Monatsanteile anteile{};
        PtString name = {};
    };
    // A line that users enter, or that shows a row of theirs.
    struct Eigenzeile {
        Liquiditaetsart art;
        std::uint32_t nummer = 0;
        PtString name;
        bool umkehr = false;
        std::uint32_t bezug = 0; // the row, of the total of all cost centres; 0 for values of its own
        bool mengen = false;     // ... of which it shows quantities
        liquidity::Monatsreihe werte = {};
    };

    // Reading what it rests on, and laying out its lines (rechnung.cpp)
    std::uint64_t Mitgliederstand() const;
    Status FindeMonate();
    Status FindeStellen();
    void LiesEinstellungen();
    void RechneSaison();
    // The kind is that of the stored distributions.
    liquidity::Monatsanteile Zahlungsverteilung(const Liquiditaetskennzahl& bestand, std::int32_t art) const;
    void VerteileBestaende();
    void LiesEigene();
    void LiesWerte(Eigenzeile& zeile);
    // Null for lines of another kind.
    const Eigenzeile* FindeEigene(std::uint32_t nummer) const;
    void LiesZeilen();
    void LiesWerte(liquidity::Zeilenplan& plan);
    void LegeZeilen();
    Liquiditaetszeile& Lege(Liquiditaetsart art, std::uint32_t nummer, bool umkehr = false,
                            bool eingabe = false);
    void Fuelle(Liquiditaetszeile& zeile) const;

    // Sources (liquiditaetsquellen.cpp). Those of rows are for all cost centres; `Quellen` tells them apart
    // and names the others.
    void Nenne(const Liquiditaetszeile& zeile, TMonatJahr monat, const Nimm& nimm) const;
    void NenneEingabe(const Eigenzeile& zeile, TMonatJahr monat, const Nimm& nimm) const;
    void NenneBestand(std::uint32_t zeile, TMonatJahr monat, const Nimm& nimm) const;
    void NenneDetails(Liquiditaetsart art, TMonatJahr monat, const Nimm& nimm) const;
    void NenneUmsatzsteuer(TMonatJahr monat, const Nimm& nimm) const;
    void NenneSteuern(TMonatJahr monat, const Nimm& nimm) const;
    // Of a cost type; the tax row has no plan of its own.
    void TeileNachStellen(Liquiditaetsquelle summe, const liquidity::Zeilenplan* plan,
                          std::vector<Liquiditaetsquelle>& out) const;
    PtString NameOf(const Liquiditaetsquelle& quelle) const;

    // Sums, balances and what is stored of them (salden.cpp)
    void RechneSalden();
    void RechneSummen(TMonatJahr monat, double zinsen);
    double ZinsVorBeginn();
    // Of the lines of a kind.
    double Summe(Liquiditaetsart art, TMonatJahr monat) const;
    void Setze(Liquiditaetsart art, TMonatJahr monat, double wert);
    std::size_t Platz(TMonatJahr monat) const { return static_cast<std::size_t>(monat - monate.von); }
    Status SpeichereFolgen();
    Planzelle ZelleOf(std::uint32_t zeile, std::uint32_t kst, TMonatJahr monat) const;

    // Kept while the preview lives
    std::optional<std::vector<liquidity::Tochter>> m_toechter;
    std::uint64_t m_mitglieder = 0;                            // when they were read
    std::map<TMonatJahr, Liquiditaetskennzahlen> m_kennzahlen; // by month
    std::optional<liquidity::Detailposten> m_details;

    std::optional<liquidity::Werteleser> m_leser;
    std::int32_t m_alternative = 0; // whose settings count: a risk simulation has none
    std::uint32_t m_gesamt = 0;
    std::vector<std::uint32_t> m_stellen; // that it stands for
    std::map<std::uint32_t, liquidity::Zeilenplan> m_plaene;
    std::map<std::uint32_t, Offene> m_offene; // by line
    std::vector<Eigenzeile> m_eigene;
    liquidity::Steuertermine m_steuertermine;
    double m_vorauszahlung = 0;
    TMonatJahr m_vorauszahlungsmonat;
    std::uint32_t m_steuerzeile = 0;
    std::optional<liquidity::Steuertermine> m_spaetereSteuer; // none where it is paid at once
    liquidity::Monatsreihe m_steuern;
    Zinsziel m_zinsziel;
    liquidity::Zinssaetze m_zinssaetze;
    std::pair<TMonatJahr, double> m_eingegeben; // the opening balance of a month
};

} // namespace zerna

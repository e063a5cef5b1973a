// A unit with two fiscal years, which begin in 2023 and 2024, or with others, filled by a few lines. It is
// 15 March 2024.
#pragma once

#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/monatjahr.h"
#include "kosthost.h"
#include "project/kostwj.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "rows/wertart.h"
#include "rows/zeilenverwaltung.h"
#include "values/wertecontent.h"

#include <gmock/gmock.h>

#include <sstream>

// Months of a year, written as an accountant would list them; what is missing is 0.
using Monate = std::vector<double>;

// Sets up a host whose units 0 and 1 have the same fiscal years, and gives tests short ways to
// fill it and to ask for results. Tests create rows, formulas and cost centres, store amounts with
// Setze and read results with Frage, which goes through the values of one fiscal year. All helpers
// work on the same host, which is built anew for each test. Those that return something check with
// EXPECT, because ASSERT works only in functions that return void.
class Jahr : public testing::Test {
protected:
    // Begin and end of fiscal years. They are asked for as 2023, 2024 and so on, whenever they begin.
    using Wirtschaftsjahre = std::vector<std::pair<PtDate, PtDate>>;

    explicit Jahr(const Wirtschaftsjahre& jahre) {
        for (const std::int32_t kreis : {0, 1}) {
            for (const auto& [beginn, ende] : jahre) AddJahr(host.Kreis(kreis), beginn, ende);
        }
    }
    explicit Jahr(std::int32_t ersterMonat = 1)
        : Jahr(Wirtschaftsjahre{GanzesJahr({2023, ersterMonat, 1}), GanzesJahr({2024, ersterMonat, 1})}) {}

    // Eleven months after the first one comes the last: a year from 1 April 2023 reaches March
    // 2024 and ends on the 31st.
    static std::pair<PtDate, PtDate> GanzesJahr(const PtDate& beginn) {
        return {beginn, TMonatJahr::LetzterTag(TMonatJahr::Verschoben(beginn, 11))};
    }

    static constexpr std::uint32_t Gesamt = TKostStelleExt::Gesamt;

    // Years are numbered from 0 in the unit, so 2024 is number 1, and the first year has to be
    // asked for as 2023.
    Ref<TKostWJ> Wj(std::int32_t jahr = 2024, std::int32_t kreis = 0) {
        Ref<TKostWJ> wj;
        EXPECT_EQ(host.Kreis(kreis).GetKostWJ(jahr - 2023, wj.Out()), 0);
        return wj;
    }
    TKostWerteContent& Werte(std::int32_t jahr = 2024, std::int32_t kreis = 0) {
        return *Wj(jahr, kreis)->GetWerteContent();
    }

    // T has to match the kind of row given by art, as TKostKennZahl does for TKostZeile::Ergebnis.
    template<class T = TKostArt> Ref<T> Zeile(std::int32_t nummer, std::int32_t art, std::int32_t kreis = 0) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis(kreis).GetZeilenVerwaltung()->CreateZeile(zeile.Out(), nummer, art), 0);
        return zeile.As<T>();
    }
    // The change and its saving both happen under the lock, so the function passed in must neither
    // lock nor save the object itself.
    template<class T, class F> void Aendere(const Ref<T>& objekt, F change) {
        EXPECT_EQ(objekt->LockObject(), 0);
        change(*objekt);
        EXPECT_EQ(objekt->SaveDBObj(), 0);
        EXPECT_EQ(objekt->UnLockObject(), 0);
    }
    void Kostenarten(std::initializer_list<std::int32_t> nummern) {
        for (const std::int32_t nummer : nummern) Zeile(nummer, TKostZeile::Kostenart);
    }

    // A term as "Division(Z10,K2)": Z a row, K a constant, M the number of months. Z10@7 is the row of cost
    // centre 7, Z10:fix its fixed amounts.
    void Kennzahl(std::int32_t nummer, const std::string& term, const std::string& ergebnis = {}) {
        const auto kennzahl = Zeile<TKostKennZahl>(nummer, TKostZeile::Ergebnis);
        std::istringstream text(term);
        // What the caller gives for the result is inserted as it stands, so it has to be XML
        // already.
        const std::string xml = "<Formeldefinition><Ergebnis>" + ergebnis + "</Ergebnis><Formel>" +
                                Term(text) + "</Formel></Formeldefinition>";
        Aendere(kennzahl, [&](TKostKennZahl& neu) {
            EXPECT_EQ(neu.SetXmlFormelBlob(PtBlob::FromText(xml)), 0) << xml;
        });
    }

    // Without parts this is a single cost centre. With parts it is first marked as an area and
    // saved, and then extended by one part after the other.
    Ref<TKostStelle> Stelle(std::int32_t nummer, std::initializer_list<std::uint32_t> teile = {}) {
        TKostKreis& kreis = host.Kreis();
        Ref<TKostStelle> stelle;
        EXPECT_EQ(kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), nummer), 0);
        if (teile.size() == 0) return stelle;
        Aendere(stelle, [](TKostStelle& neu) { neu.SetBereich(true); });
        TKostStellen menge(kreis, TKostStellen::AlleArten, PtDate(0));
        for (const std::uint32_t teil : teile) EXPECT_EQ(menge.ExtendBereich(stelle.Get(), teil), 0);
        return stelle;
    }

    // Variable amounts, or others (0 fixed, 2 quantities).
    void Setze(std::uint32_t kst, std::uint32_t zeile, const Monate& monate,
               std::int32_t index = Wertindex::Ist, std::int32_t jahr = 2024, std::int32_t art = 1) {
        Ref<TKostWerteKSt> werte;
        // The cost centre's values of the year are locked, set, saved and released in this order.
        // Without the lock there may be nothing to write to, so a failure ends the method here.
        ASSERT_EQ(Werte(jahr).LockQZWerteKSt(kst, werte.Out(), false), 0);
        // The list starts with the first month, and its length says how many values are set. It
        // may have a thirteenth, the opening amount.
        EXPECT_EQ(werte->SetValRange(zeile, static_cast<std::uint16_t>(art), index, monate.data(),
                                     static_cast<std::int32_t>(monate.size()), DestBuchung),
                  0);
        EXPECT_EQ(Werte(jahr).SaveQZWerteKSt(kst), 0);
        EXPECT_EQ(Werte(jahr).UnLockQZWerteKSt(werte.Get()), 0);
    }

    // The code, and the amounts of the year's months; those behind the last that is not 0 are left out.
    struct Ergebnis {
        std::int32_t code = 0;
        Monate monate;
        bool operator==(const Ergebnis&) const = default;
        // As a friend it is found by the test framework through the argument's type, so a failed
        // comparison shows the code and the months.
        friend void PrintTo(const Ergebnis& ergebnis, std::ostream* out) {
            *out << ergebnis.code << ": " << testing::PrintToString(ergebnis.monate);
        }
    };
    Ergebnis Frage(std::uint32_t zeile, std::uint32_t kst, std::int32_t wertart = Wertart::Ist,
                   PeriodeWert sicht = PeriodeWert::Monat, std::int32_t alternative = 0,
                   std::int32_t versatz = 0, double faktor = 1, std::int32_t jahr = 2024) {
        // The members of Wertfrage come in another order than the parameters: sicht before
        // wertart, and faktor before versatz.
        return Frage(zeile, kst, Wertfrage{alternative, sicht, wertart, faktor, versatz}, jahr);
    }
    // The code is handed back without a check, so that tests can also expect a refusal.
    Ergebnis Frage(std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage, std::int32_t jahr = 2024) {
        Ref<TKostErgebnis> ergebnis;
        const Status code = Werte(jahr).GetErgebnisWerte(ergebnis.Out(), zeile, kst, frage);
        // Quantities are left out, and the two kinds of amounts are added: 400 fixed and 600
        // variable come back as 1000.
        return {code, Betraege(ergebnis, {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel})};
    }
    static Monate Betraege(const Ref<TKostErgebnis>& ergebnis, std::initializer_list<std::int32_t> zeilen,
                           std::int32_t perioden = TKostElementWerte::Monate) {
        Monate monate;
        // A missing result, or one without values, makes an empty list.
        for (std::int32_t monat = 0; ergebnis && ergebnis->HasWerte() && monat < perioden; ++monat) {
            double summe = 0, wert = 0;
            for (const std::int32_t zeile : zeilen) {
                EXPECT_EQ(ergebnis->GetElementWert(wert, zeile, monat), 0);
                summe += wert;
            }
            monate.push_back(summe);
        }
        while (!monate.empty() && monate.back() == 0) monate.pop_back();
        // Zeros in front or in between are still there, as in {0, 0, 30}; a year of zeros is
        // empty.
        return monate;
    }

    KostHost host;

private:
    // The Topf comes first, because the year refers to it. Then the year joins the unit's set, and
    // the unit and the year are stored. Each ASSERT ends the method, so no step builds on one that
    // failed.
    static void AddJahr(TKostKreis& kreis, const PtDate& beginn, const PtDate& ende) {
        PtBase& base = *kreis.GetMandantBase();
        Ref<Topf> topf;
        ASSERT_EQ(TopfManager(base).CreateTopf(kreis.GetProject()->GetMandant()->GetRecord(), topf), 0);
        const auto wj = MakeRef<KostWj>(base);
        wj->m_dateBeginn = beginn;
        wj->m_dateEnde = ende;
        wj->m_odTopf.SetReference(topf.Get());
        kreis.GetRecord()->m_setWJ.Append(*wj);
        ASSERT_EQ(kreis.GetRecord()->Store(), 0);
        ASSERT_EQ(wj->Store(), 0);
    }

    // Reads one term from the stream and leaves what follows it to the caller. A word before a
    // bracket is an operation, whose operands are read by the same method; any other word is a
    // value.
    static std::string Term(std::istringstream& text) {
        const auto wert = [](const std::string& definition) {
            return "<Term><Operation>Wert</Operation><Definition>" + definition + "</Definition></Term>";
        };
        std::string wort;
        while (text.peek() != EOF && !std::strchr("(),", text.peek())) wort += static_cast<char>(text.get());
        if (text.peek() != '(') {
            // For M nothing is left behind the letter, which substr allows.
            const std::string zahl = wort.substr(1);
            const auto zeile = [&](char trenner, const std::string& was) {
                const std::size_t at = zahl.find(trenner);
                // Without a separator the whole rest is the row number, and the second element
                // stays empty. Z11@2 gives row 11 and cost centre 2.
                return wert("<Typ>Zeile</Typ><Zeile>" + zahl.substr(0, at) + "</Zeile><" + was + ">" +
                            (at == zahl.npos ? "" : zahl.substr(at + 1)) + "</" + was + ">");
            };
            // A row takes one suffix only: with an @, everything behind it is the cost centre, so
            // a part such as fix can't be added.
            if (wort[0] == 'Z')
                return zahl.find('@') == zahl.npos ? zeile(':', "FixVarMenge") : zeile('@', "KSt");
            // The number is passed on as text, sign and fraction included, as in K-200 or K0.19.
            if (wort[0] == 'K') return wert("<Typ>Konstante</Typ><Konstante>" + zahl + "</Konstante>");
            return wert("<Typ>Anzahl Monate</Typ>");
        }
        // Each turn takes one separator and then one operand. In "(Z10,K2)" the bracket leads to
        // Z10 and the comma to K2, and the closing bracket ends the loop. The term must therefore
        // be closed properly and have no blanks after commas.
        std::string operanden;
        while (text.get() != ')') operanden += Term(text);
        return "<Term><Operation>" + wort + "</Operation><Operanden>" + operanden + "</Operanden></Term>";
    }
};

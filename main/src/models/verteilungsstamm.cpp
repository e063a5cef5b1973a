// The distribution keys of a unit in files, their copies and their alignment with a model.
#include "gueltigkeiten.h"
#include "models/abschnitte.h"
#include "objectdb/readfailure.h"
#include "postings/verteilung.h"
#include "rows/kostzeile.h"

inline namespace zerna {

using namespace models;

namespace {

// The two elements that are more than a plain field work together with LiesVerteilung: a range of
// one account is written without KontoLohnartBis, and reading fills the upper end in again. So
// 4000 to 4000 writes only KontoLohnart, while 4000 to 4100 writes both. "Fibu" and "Lohn" are
// only read, because the first word of a code is the one that is written.
const Elemente<Verteilkonten>& Kontenelemente() {
    static const Elemente<Verteilkonten> alle{
        Wert("Typ", &Verteilkonten::quelle,
             Wort<std::int32_t>({{"FIBU", TKostVerteilung::Fibukonto},
                                 {"LOHN", TKostVerteilung::Lohnart},
                                 {"Unterkonto", TKostVerteilung::MitUnterkonto},
                                 {"Fibu", TKostVerteilung::Fibukonto},
                                 {"Lohn", TKostVerteilung::Lohnart}})),
        Wert("KontoLohnart", &Verteilkonten::von, ImmerBetrag()),
        Wert<Verteilkonten>(
            "KontoLohnartBis",
            [](const Verteilkonten& konten) { return konten.bis > konten.von ? konten.bis : 0; },
            [](Verteilkonten& konten, double bis) { konten.bis = bis; }, models::Betrag()),
        Wert("Unterkonto", &Verteilkonten::unterkonto, models::Betrag()),
    };
    return alle;
}

// A row that the unit hasn't is none.
Element<Verteilregel> Bezugszeile() {
    const Element<Verteilregel> zeile = Wert("Bezugszeile", &Verteilregel::bezugszeile, Nummer());
    // Asks the unit itself whether it has the row, so a key that points to a row no longer there
    // is written without Bezugszeile.
    const auto fehlt = [](const Verteilregel& regel, const Stammlauf& lauf) {
        Ref<TKostZeile> bezug;
        return !lauf.kreis.GetZeile(bezug.Out(), static_cast<std::int32_t>(regel.bezugszeile)).Ok();
    };
    return {[=](const Verteilregel& regel, QZXMLItem& item, Stammlauf& lauf) {
                if (!fehlt(regel, lauf)) zeile.schreibe(regel, item, lauf);
            },
            [=](Verteilregel& regel, const QZXMLItem& item, Stammlauf& lauf) {
                const Status read = zeile.lies(regel, item, lauf);
                // Runs whatever the read said: a number without a row in this unit becomes 0, and
                // the status stays that of the read.
                if (!lauf.HatZeilen("Bezugszeile", regel.bezugszeile)) regel.bezugszeile = 0;
                return read;
            }};
}

Elemente<Gueltigkeit> Regelelemente() {
    // Code 0 leaves the element out. A code without a word is written as an empty element, which
    // counts as missing when it is read.
    const auto code = [](std::vector<std::pair<const char*, std::int32_t>> worte) {
        return Ausser(0, Wort(std::move(worte)));
    };
    std::vector<std::pair<const char*, std::int32_t>> perioden{{"Jahr", Verteilregel::Jahr},
                                                               {"Alle Jahre", Verteilregel::AlleJahre}};
    // All thirteen codes from 3 to 15 are written as "Monat". Reading takes the first match, so
    // "Monat" gives 3; in the same way "Betrag" gives 2 below, though 3 is written with that word,
    // too.
    for (std::int32_t monat = 3; monat <= 15; ++monat) perioden.emplace_back("Monat", monat);
    const Elemente<Verteilregel> regel{
        Bezugszeile(),
        Wert("BetragMenge", &Verteilregel::basis,
             code({{"Menge", Verteilregel::Mengen}, {"Betrag", 2}, {"Betrag", 3}})),
        Wert("Periode", &Verteilregel::periode, code(perioden)),
        Wert("Wertebereich", &Verteilregel::wertebereich,
             code({{"Positiv", Verteilregel::NurPositive},
                   {"Negativ", Verteilregel::NurNegative},
                   {"Alles", 3}})),
        Wert("AutoAufteilung", &Verteilregel::automatisch, Ausser(false, EinsNull())),
    };
    // The rule stands before the receivers because their condition looks at its AutoAufteilung.
    // VomTeil hands out a copy of the rule, so the second function has to put the changed one
    // back.
    return Zusammen<Gueltigkeit>({
        VomTeil<Gueltigkeit>([](const Gueltigkeit& von) { return von.regel; },
                             [](Gueltigkeit& von, const Verteilregel& neue) { von.regel = neue; }, regel),
        Wenn<Gueltigkeit>([](const Gueltigkeit& von) { return !von.regel.automatisch; },
                          {Empfaengerliste(Nummer())}),
    });
}

// Built once, on the first call, and shared from then on, so nothing in the list may depend on a
// single run or key.
const Elemente<TKostVerteilung>& Verteilungselemente() {
    using T = TKostVerteilung;
    static const Elemente<T> alle{
        Wert<T>("Stufe", &T::GetStufe, &T::SetStufe, Nummer()),
        Gueltigkeiten<T>([](const T& von) { return von.Regeln(); }, Regelelemente()),
        Wert<T>(
            "Empfängerzeile", [](const T& von) { return von.GetRecord().m_ulZeile; },
            [](T& von, std::uint32_t zeile) { von.GetRecord().m_ulZeile = zeile; }, Nummer()),
    };
    return alle;
}

// --- files

Status SchreibeVerteilungen(Stammlauf& lauf, QZXMLItem& item) {
    TKostVerteilungen alle(lauf.kreis);
    // Fixes the order in the file: first all keys for Fibukonto, then Lohnart, then MitUnterkonto.
    // The one collection is filtered anew before each walk.
    for (const std::int32_t quelle :
         {TKostVerteilung::Fibukonto, TKostVerteilung::Lohnart, TKostVerteilung::MitUnterkonto}) {
        alle.Filter(quelle);
        for (const Ref<TKostVerteilung>& verteilung : Walk<TKostVerteilung>(alle)) {
            QZXMLItem& ding = item.AddItem("Verteilung");
            // Accounts and rule go into the same item, side by side, and LiesVerteilung reads both
            // lists from it again.
            Schreibe(verteilung->GetKonten(), Kontenelemente(), ding, lauf);
            Schreibe(*verteilung, Verteilungselemente(), ding, lauf);
        }
    }
    // The walk gives no status of its own, so a failed read is asked for once at the end.
    return AnswerFailedReadOf(*lauf.kreis.GetMandantBase());
}

Status LiesVerteilung(Stammlauf& lauf, TKostVerteilungen& alle, const QZXMLItem& item) {
    // Uses the raw texts of the item, so the key has a name even if they turn out to be
    // unreadable.
    lauf.wovon = "Verteilung " + item.Get("Typ") + " " + item.Get("KontoLohnart");
    Verteilkonten konten;
    const Status read = Lies(konten, Kontenelemente(), item, lauf);
    if (!read.Ok()) return read;
    // The counterpart to leaving KontoLohnartBis out: without it the range ends where it begins,
    // so 4400 alone means 4400 to 4400.
    if (IsNull(konten.bis)) konten.bis = konten.von;
    // A sub-account counts only for MitUnterkonto. For other sources it is dropped before the key
    // is created, whatever the file says.
    if (konten.quelle != TKostVerteilung::MitUnterkonto) konten.unterkonto = 0;
    bool isFrei = false;
    // The rest of the item is read inside the callback, into the new key. If the callback isn't
    // reached, isFrei stays false and the key is reported as a duplicate instead of returning the
    // status of the creation.
    const Status created = alle.CreateKostVerteilung(konten, [&](TKostVerteilung& neue) {
        isFrei = true;
        return Lies(neue, Verteilungselemente(), item, lauf);
    });
    return isFrei ? created : lauf.Mehrfach("Verteilung");
}

Status LiesVerteilungen(Stammlauf& lauf, const QZXMLItem& item) {
    Status result;
    TKostVerteilungen alle(lauf.kreis);
    // Goes on after a failure and gathers the statuses, so one pass covers every key in the file.
    for (const auto& verteilung : item.Items()) result |= LiesVerteilung(lauf, alle, *verteilung);
    return result;
}

// --- models

Status KopiereVerteilungen(Stammlauf& lauf, TBasisKostKreis& modell) {
    const Status bereit = lauf.BereitFuerKopie("der Verteilungen", true);
    return bereit.Ok() ? TKostVerteilungen(lauf.kreis).CreateCopy(TKostVerteilungen(modell)) : bereit;
}

// Keys are replaced as a whole, and not compared.
Status GleicheVerteilungenAb(Stammlauf& lauf, TBasisKostKreis& modell, std::uint32_t flags, bool nurPruefen) {
    // A mere check ends here, before anything is prepared or replaced, since there is no
    // comparison to report.
    if (nurPruefen || !(flags & Abgleich::Verteilungen)) return Status::Done;
    Status replaced = lauf.BereitFuerAbgleich("der Verteilungen", false);
    if (replaced.Ok()) replaced = TKostVerteilungen(lauf.kreis).GleicheAb(TKostVerteilungen(modell));
    if (replaced.Ok())
        GetMessageQueue().Error() << "Die Verteilungen wurden mit denen des Modells abgeglichen.";
    return replaced;
}

} // namespace

// The functions are given by position: write, read, copy, align. They are local to this file and
// reached through this constant.
const Abschnitt models::verteilungsstamm{"Verteilungsstamm",   "Verteilungen",   StammVerteilungen,
                                         SchreibeVerteilungen, LiesVerteilungen, KopiereVerteilungen,
                                         GleicheVerteilungenAb};

} // namespace zerna

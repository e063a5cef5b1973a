/*
 * Lists the allocation rows and carries out the allocation of one month for one kind of value. Do
 * opens the unit of work and has an Umlagelauf calculate and then write. Sammle picks and sorts
 * the rows, and Rechne takes them through a pass for transfer prices, one for all others, and
 * further rounds for the mutual ones. Verteile handles one row at a time and books into the shared
 * m_betraege, so later rows see what earlier ones moved. Stored values change only in Schreibe,
 * after the whole calculation has succeeded.
 */
#include "values/kostumlagen.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/periode.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "rows/wertart.h"
#include "rows/zeilenverwaltung.h"
#include "umlagewerte.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "utilbox/textlist.h"
#include "values/rechentree.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"
#include "wertabfrage.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <set>

inline namespace zerna {

using values::Umlagewerte;

// --- the list

std::vector<Ref<TKostUmlage>> TKostUmlagen::Alle() const {
    std::vector<Ref<TKostUmlage>> alle;
    for (const Ref<TKostZeile>& zeile : m_kreis.GetZeilenVerwaltung()->Alle())
        if (auto umlage = zeile.As<TKostUmlage>()) alle.push_back(std::move(umlage));
    return alle;
}

Status TKostUmlagen::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    // The list is built anew on each call, so position counts in the rows as they are now, and a
    // row added or deleted in between shifts it.
    const std::vector<Ref<TKostUmlage>> alle = Alle();
    if (position < 0 || position >= std::ssize(alle)) return Status::EndOfSet;
    out = Ref(alle[static_cast<std::size_t>(position++)]).Release();
    return Status::Done;
}

Status TKostUmlagen::Get(std::int32_t nummer, TKostUmlage*& out) const {
    Ref<TKostZeile> zeile;
    (void)m_kreis.GetZeile(zeile.Out(), nummer);
    out = zeile.As<TKostUmlage>().Release();
    // A row of another kind ends up as null and fails just like a number that doesn't exist.
    return out ? Status::Done : Status::Failed;
}

Status TKostUmlagen::CreateKostUmlage(TKostUmlage*& out, std::int32_t nummer) {
    Ref<TKostZeile> zeile;
    const Status created =
        m_kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), nummer, TKostZeile::Umlage);
    out = zeile.As<TKostUmlage>().Release();
    return created;
}

// The cost centre knows it. But others who share the rows, and not the cost centres, may have changed them.
std::uint32_t TKostUmlagen::FindManuelle(const TKostStelle& quelle, std::uint32_t ausser) const {
    const auto isIhre = [&](const Ref<TKostUmlage>& umlage) {
        return umlage && umlage->GetNummer() != ausser && umlage->GetUmlVerfahren() == TKostUmlage::Manuell &&
               umlage->GetQuelleKstNr() == quelle.GetNummer();
    };
    Ref<TKostZeile> bekannte;
    (void)m_kreis.GetZeile(bekannte.Out(), static_cast<std::int32_t>(quelle.GetUmlageZeile()));
    // The row that the cost centre knows spares the search. If it is gone, is no longer manual,
    // has another source or is the one to leave out, all rows are looked through, and 0 means that
    // there is none.
    if (isIhre(bekannte.As<TKostUmlage>())) return quelle.GetUmlageZeile();
    const std::vector<Ref<TKostUmlage>> alle = Alle();
    const auto andere = std::ranges::find_if(alle, isIhre);
    return andere == alle.end() ? 0 : (*andere)->GetNummer();
}

// --- the run

namespace {

using Eintrag = KUmlProtoEintr;

Umlagebetrag Gerundet(const Umlagebetrag& betrag) {
    // The qualified name reaches the rounding of a single number, which this overload would
    // otherwise hide.
    return {::Gerundet(betrag.fix), ::Gerundet(betrag.variabel)};
}
bool IsNichts(const Umlagebetrag& betrag) {
    return betrag == Umlagebetrag();
}

// The share of a receiver.
struct Anteil {
    std::uint32_t kst = 0;
    // A percentage or a weight, as the rule names it, and 1 for those that were found
    // automatically.
    double gewicht = 1;
    bool automatisch = false;
    double bezugswert = 0;
    double wert = 0; // what it weighs in the end
    // Added up over all rounds, since a mutual row gives more than once.
    Umlagebetrag erhalten{};
};

// A row that takes part.
struct Umlagezeile {
    Ref<TKostUmlage> umlage;
    Verteilregel regel;
    std::uint32_t nummer = 0, quelle = 0, quellzeile = 0;
    std::int32_t verfahren = 0, stufe = 0;
    // Set with the first distribution. From then on the shares stay, and the own values of the
    // source aren't collected again.
    bool begonnen = false;
    std::vector<Anteil> anteile{};
    std::vector<std::uint32_t> abgerechnete{}; // that would receive, too
    bool hatKandidaten = false;                // whatever the reference row has for them
    bool empfaengerFehlen = false;             // none of those that it names is there
    double preis = 0;                          // of a transfer
    Umlagebetrag abgabe{};                     // what it last had to give away

    bool IsPreis() const { return verfahren == TKostUmlage::Verrechnungspreis; }
    bool IsGegenseitig() const { return verfahren == TKostUmlage::Simultan; }
    // The price is that of a unit, not a rate in percent.
    bool IsMengenpreis() const { return IsPreis() && regel.basis == Verteilregel::Mengen; }
};

// What a cost centre gives away above the first level: its own values, each once, and all that allocation
// rows brought it.
struct Geber {
    Umlagebetrag eigene;
    std::set<std::uint32_t> zeilen; // whose values these are
    bool hatGegeben = false;        // as the source of a row, so rows that choose by themselves pass it over
};

// The state of a single run. The constructor fixes month and kind of value, Rechne fills
// m_betraege, and Schreibe uses it up, so they are called once each and in this order. Project
// parts and log are held by reference and must outlive it.
class Umlagelauf {
public:
    Umlagelauf(TKostKreis& kreis, TKostWJ& wj, const PtDate& datum, std::int32_t index,
               std::vector<Eintrag>& protokoll)
        : m_kreis(kreis)
        , m_wj(wj)
        , m_werte(*wj.GetWerteContent())
        , m_datum(datum)
        , m_index(index)
        , m_protokoll(protokoll)
        , m_teiltNurZeilen(kreis.IsGlobalStamm(StammZeilen) && !kreis.IsGlobalStamm(StammKostenstellen)) {
        m_monat = wj.MonatOf(datum);
        // Plans start at index 1, so index 3 asks for alternative 2. The maximum keeps the number
        // from becoming negative.
        m_frage.alternative = std::max(index - 1, 0);
        m_frage.wertart = index == Wertindex::Ist ? Wertart::Ist : Wertart::Plan;
    }

    Status Rechne(const std::vector<Ref<TKostUmlage>>& alle);
    Status Schreibe();
    bool IsErlaubt() const {
        // Periods count from 1 and m_monat from 0.
        return m_wj.IsErlaubtePlanungsPeriode({m_monat + 1, m_wj.GetBeginn(), m_wj.GetEnde()}, true);
    }
    bool HasPeriodensumme() const { return m_periodensumme; }

private:
    void Sammle(const std::vector<Ref<TKostUmlage>>& alle);
    Status Durchlauf(std::int32_t runde, const std::function<Status(Umlagezeile&)>& run);
    Status RechneGegenseitige();
    std::vector<Umlagebetrag> Staende();

    Status Verteile(Umlagezeile& zeile);
    Umlagebetrag Abgabe(Umlagezeile& zeile);
    void SammleEigene(const Umlagezeile& zeile, Geber& geber);
    Umlagebetrag Bestand(std::uint32_t kst);
    // What a row has in the month, and how many of it.
    Umlagebetrag Wert(std::uint32_t zeile, std::uint32_t kst, double* menge = nullptr);
    Umlagebetrag Quellwert(const Umlagezeile& zeile) { return Wert(zeile.quellzeile, zeile.quelle); }
    // As if the cost centre had nothing in these rows.
    Umlagebetrag Quellwert(const Umlagezeile& zeile, const std::vector<std::uint32_t>& ohne);
    bool IsAnteil(std::uint32_t zeile) const;

    void NenneFehlende(Umlagezeile& zeile);
    void BestimmeAnteile(Umlagezeile& zeile);
    Status PruefeAnteile(const Umlagezeile& zeile) const;
    std::vector<Anteil> Kandidaten(Umlagezeile& zeile);
    void Gewichte(Umlagezeile& zeile);
    std::vector<Umlagebetrag> Betraege(const Umlagezeile& zeile) const;

    void Protokolliere(const Umlagezeile& zeile);
    Eintrag Kopf(const Umlagezeile& zeile, const Umlagebetrag& summe);
    Eintrag::Name Zeile(std::uint32_t nummer) {
        return {nummer, m_kreis.GetZeilenBezeichnung(nummer, false, -1)};
    }
    Eintrag::Name Stelle(std::uint32_t nummer) {
        return {nummer, m_kreis.GetStellenBezeichnung(nummer, false, -1)};
    }

    TKostKreis& m_kreis;
    TKostWJ& m_wj;
    TKostWerteContent& m_werte;
    PtDate m_datum;
    std::int32_t m_index;
    std::int32_t m_monat = 0;
    Wertfrage m_frage;
    std::vector<Eintrag>& m_protokoll;
    const bool m_teiltNurZeilen; // and may lack cost centres that they name, or have areas in their place

    std::vector<Umlagezeile> m_zeilen;     // in the order of the run
    std::vector<std::uint32_t> m_umlagen;  // all allocation rows
    std::vector<std::uint32_t> m_manuelle; // those that people post on
    std::unique_ptr<Umlagewerte> m_betraege;
    std::unordered_map<std::uint32_t, Geber> m_geber;
    bool m_periodensumme = false;
    Status m_gelesen; // the first value that could not be
};

// Also inactive rows lose what they had in the month. Those with an area as their source stay as they are.
void Umlagelauf::Sammle(const std::vector<Ref<TKostUmlage>>& alle) {
    std::vector<std::uint32_t> neuRechnen;
    for (const Ref<TKostUmlage>& umlage : alle) {
        const std::uint32_t nummer = umlage->GetNummer(), quelle = umlage->GetQuelleKstNr();
        // Manual rows and those passed over below go in, too, as SammleEigene tells allocation
        // rows from cost types by this list. It uses a binary search, so the rows have to come in
        // ascending order of their numbers.
        m_umlagen.push_back(nummer);
        Ref<TKostStelle> stelle;
        (void)m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(quelle));
        // Its source is one of the others', so there is nothing to give here.
        const bool istAnderswo =
            m_teiltNurZeilen && (stelle ? stelle->IsBereich() : umlage->GetGenannteQuelle() != 0);
        // This is reported but doesn't end the run. The row gets into neither of the lists for
        // calculating, so its values aren't touched.
        if (stelle && stelle->IsBereich() && !istAnderswo) {
            GetMessageQueue().Error() << "Bei Umlagen (Zeile " << nummer
                                      << ") sind keine Bereiche zugelassen.\nBitte überprüfen Sie die "
                                         "Einstellungen im Zeilenstamm.";
            continue;
        }
        const std::int32_t verfahren = umlage->GetUmlVerfahren();
        if (verfahren == TKostUmlage::Manuell) {
            m_manuelle.push_back(nummer);
            continue;
        }
        // Entered before it is clear whether the row gives anything. A row that is listed here but
        // not in m_zeilen gets no new bookings, which is how its old values go.
        neuRechnen.push_back(nummer);
        const Verteilregel regel = umlage->GetUmlageProps(m_datum).ImLauf(m_kreis);
        if (!regel.inaktiv && !istAnderswo)
            m_zeilen.push_back(
                {umlage, regel, nummer, quelle, umlage->GetQuelleZeileNr(), verfahren, umlage->GetStufe()});
    }
    // Sorted by the stored level and not by GetStufe, since only the stored one has the 1000 that
    // puts simultaneous rows behind the others. Rows of the same level stay in the order of the
    // list.
    std::ranges::stable_sort(m_zeilen, {}, [](const Umlagezeile& zeile) {
        return static_cast<const Kostumlage*>(zeile.umlage->GetRecord())->m_ulStufe;
    });
    m_betraege = std::make_unique<Umlagewerte>(m_wj, std::move(neuRechnen), m_monat, m_index);
}

Status Umlagelauf::Rechne(const std::vector<Ref<TKostUmlage>>& alle) {
    Sammle(alle);
    const auto verrechne = [this](Umlagezeile& zeile) {
        return zeile.IsPreis() ? Verteile(zeile) : Status();
    };
    const auto legeUm = [this](Umlagezeile& zeile) { return zeile.IsPreis() ? Status() : Verteile(zeile); };
    // Transfer prices come first, so that what they charge is there when the sources of the next
    // pass give away what they have. That pass includes the mutual rows once, and their further
    // rounds follow.
    Status result = Durchlauf(0, verrechne);
    if (result.Ok()) result = Durchlauf(1, legeUm);
    if (result.Ok()) result = RechneGegenseitige();
    // A value that can't be read doesn't stop the passes, but it makes the result a failure here,
    // before anything is written.
    return result.Ok() ? m_gelesen : result;
}

Status Umlagelauf::Durchlauf(std::int32_t runde, const std::function<Status(Umlagezeile&)>& run) {
    PtString text = "Umlage durchführen";
    if (runde > 0) text += PtString(" - Iteration ") + PtString(runde);
    TProgress anzeige(text, static_cast<std::int32_t>(m_zeilen.size()), 0);
    for (Umlagezeile& zeile : m_zeilen) {
        // Rows that the given function passes over count as steps, too. If Step returns false, the
        // run ends as stopped, and Do then writes nothing.
        if (!anzeige.Step()) return Status::Stopped;
        if (const Status done = run(zeile); !done.Ok()) {
            GetMessageQueue().Error()
                << "Bei der Ausführung der Umlagezeile " << zeile.nummer
                << " ist ein Fehler aufgetreten. Die Umlagen können nicht durchgeführt werden. Bitte prüfen "
                   "Sie, ob z.B. der Umlagenzeilenstamm vollständig angelegt ist.";
            return done;
        }
    }
    return Status::Done;
}

// Each round passes on what has arrived since the one before. Amounts that go round for good, as between two
// cost centres that keep nothing, come back as they were.
Status Umlagelauf::RechneGegenseitige() {
    // Counting starts at 2 because the pass before was number 1, so at most 99 further rounds
    // follow.
    constexpr std::int32_t hoechstens = 100;
    const auto gib = [this](Umlagezeile& zeile) {
        return zeile.IsGegenseitig() ? Verteile(zeile) : Status();
    };
    std::vector<std::vector<Umlagebetrag>> gesehen;
    for (std::int32_t runde = 2; runde <= hoechstens; ++runde) {
        // Suppose A holds 100 and gives all to B, and B gives all back in the same round. The
        // amounts are then 100 and 0 before each round, the list is found among those seen, and
        // the loop ends. Bestand rounds the amounts, so equal states can be recognised as equal.
        std::vector<Umlagebetrag> staende = Staende();
        if (std::ranges::all_of(staende, IsNichts) || std::ranges::find(gesehen, staende) != gesehen.end())
            break;
        gesehen.push_back(std::move(staende));
        if (const Status done = Durchlauf(runde, gib); !done.Ok()) return done;
    }
    // Only now is it known what each receiver got over all rounds. Verteile has logged the other
    // rows at once.
    for (const Umlagezeile& zeile : m_zeilen)
        if (zeile.IsGegenseitig()) Protokolliere(zeile);
    return Status::Done;
}

// What the sources of the mutual rows have to pass on.
std::vector<Umlagebetrag> Umlagelauf::Staende() {
    std::vector<Umlagebetrag> staende;
    for (const Umlagezeile& zeile : m_zeilen)
        if (zeile.IsGegenseitig()) staende.push_back(Bestand(zeile.quelle));
    return staende;
}

// --- one row

Status Umlagelauf::Verteile(Umlagezeile& zeile) {
    // A row without a source or source row fails the whole run, and Durchlauf names it in its
    // message.
    if (!zeile.quelle || !zeile.quellzeile) return Status::Failed;
    m_periodensumme |= zeile.regel.periode == TKostUmlage::SummeDerMonate;
    zeile.abgabe = Abgabe(zeile);
    // An ordinary row with nothing to give ends here without a trace in the log. A mutual one may
    // get something in a later round, and a transfer price depends on what was used, not on what
    // the source has.
    if (IsNichts(zeile.abgabe) && !zeile.IsGegenseitig() && !zeile.IsPreis()) return Status::Done;
    // Mutual rows keep their shares, or they would never come to an end.
    if (!zeile.begonnen) BestimmeAnteile(zeile);
    // Set after Abgabe, which collects the own values of the source only while this is still
    // false.
    zeile.begonnen = true;
    if (zeile.empfaengerFehlen) return Status::Done;
    if (const Status received = PruefeAnteile(zeile); !received.Ok()) return received;
    const std::vector<Umlagebetrag> betraege = Betraege(zeile);
    Umlagebetrag verteilt;
    for (std::size_t i = 0; i < betraege.size(); ++i) {
        m_betraege->Add(zeile.anteile[i].kst, zeile.nummer, betraege[i]);
        zeile.anteile[i].erhalten += betraege[i];
        verteilt += betraege[i];
    }
    // The source loses exactly the sum of the rounded parts, under the same row, so the row comes
    // to zero over all cost centres. If 30 % and 20 % of 100 are given, the receivers get 30 and
    // 20 and the source gets -50.
    m_betraege->Add(zeile.quelle, zeile.nummer, -verteilt);
    if (!zeile.IsGegenseitig()) Protokolliere(zeile);
    return Status::Done;
}

// Rows of the first level give the values of their source row, whatever others gave.
Umlagebetrag Umlagelauf::Abgabe(Umlagezeile& zeile) {
    Geber& geber = m_geber[zeile.quelle];
    // Collected for a row of level 0 as well, although its amount doesn't need it: a later row
    // with the same source finds these values in Bestand, where Summe takes off what was given
    // before.
    if (!zeile.begonnen && !zeile.IsPreis()) SammleEigene(zeile, geber);
    if (zeile.stufe == 0) return Quellwert(zeile);
    // Level 0 has returned by now, so giving there doesn't keep a cost centre from receiving from
    // automatic rows later.
    geber.hatGegeben = true;
    return Bestand(zeile.quelle);
}

// A cost type counts once, whichever source rows it is in, and what allocation rows brought is counted apart.
void Umlagelauf::SammleEigene(const Umlagezeile& zeile, Geber& geber) {
    // Two rows that take the same source row from the same cost centre would otherwise count its
    // values twice.
    if (geber.zeilen.contains(zeile.quellzeile)) return;
    Ref<TKostZeile> quellzeile;
    (void)m_kreis.GetZeile(quellzeile.Out(), static_cast<std::int32_t>(zeile.quellzeile));
    std::vector<std::uint32_t> bekannte, anteile, bekannteAnteile;
    for (const std::uint32_t kostenart : Grundzeilen(*quellzeile, m_kreis)) {
        // The insert asks and enters at once: it reports false for a cost type that was counted
        // before. Allocation rows don't get that far and aren't entered.
        const bool isBekannt =
            std::ranges::binary_search(m_umlagen, kostenart) || !geber.zeilen.insert(kostenart).second;
        const bool isAnteil = IsAnteil(kostenart);
        if (isBekannt || isAnteil) bekannte.push_back(kostenart);
        if (isAnteil) anteile.push_back(kostenart);
        if (isBekannt && isAnteil) bekannteAnteile.push_back(kostenart);
    }
    geber.zeilen.insert(zeile.quellzeile);
    // The first reading leaves out what is counted already, all allocation rows and all percentage
    // rows, so it brings the new plain cost types.
    geber.eigene += Quellwert(zeile, bekannte);
    if (anteile.empty()) return;
    // They would be nothing without the row that they are a share of, so they are what all come to with them.
    geber.eigene += Quellwert(zeile, bekannteAnteile);
    geber.eigene += -Quellwert(zeile, anteile);
}

Umlagebetrag Umlagelauf::Quellwert(const Umlagezeile& zeile, const std::vector<std::uint32_t>& ohne) {
    if (!ohne.empty()) m_betraege->Verbirg(zeile.quelle, ohne);
    const Umlagebetrag wert = Quellwert(zeile);
    // The hiding lasts until it is lifted, so this has to happen before anything else is read for
    // the cost centre.
    if (!ohne.empty()) m_betraege->Verbirg(zeile.quelle, {});
    return wert;
}

// It is planned as a percentage of another row.
bool Umlagelauf::IsAnteil(std::uint32_t zeile) const {
    Ref<TKostZeile> art;
    // For actual values art stays empty, and the answer is no.
    if (m_index != Wertindex::Ist) (void)m_kreis.GetZeile(art.Out(), static_cast<std::int32_t>(zeile));
    const auto kostenart = art.As<TKostArt>();
    return kostenart && kostenart->IsProzPlanung();
}

// What a cost centre still has of its own values and of those that came to it.
Umlagebetrag Umlagelauf::Bestand(std::uint32_t kst) {
    // With 1000 of its own, 200 received and 300 given so far, 900 are left. Manual rows aren't
    // recalculated and SammleEigene leaves them out as allocation rows, so they are added here and
    // count once.
    Umlagebetrag bestand = m_geber[kst].eigene;
    bestand += m_betraege->Summe(kst);
    for (const std::uint32_t zeile : m_manuelle) bestand += Wert(zeile, kst);
    return Gerundet(bestand);
}

Umlagebetrag Umlagelauf::Wert(std::uint32_t zeile, std::uint32_t kst, double* menge) {
    Ref<TKostErgebnis> ergebnis;
    const Status read = m_werte.GetErgebnisWerte(ergebnis.Out(), zeile, kst, m_frage);
    if (values::Antwort::IsFehler(read)) m_gelesen |= read;
    // Without values menge isn't touched, and a price keeps its initial 0.
    if (!ergebnis || !ergebnis->HasWerte()) return {};
    const auto monat = static_cast<std::size_t>(m_monat);
    const TKostElementWerte::Block& werte = *ergebnis->Werte();
    if (menge) *menge = werte[TKostElementWerte::ZeileMenge][monat];
    return Gerundet(
        {werte[TKostElementWerte::ZeileFix][monat], werte[TKostElementWerte::ZeileVariabel][monat]});
}

// --- who receives how much

// Their part stays where it is, unless the others get more for it.
void Umlagelauf::NenneFehlende(Umlagezeile& zeile) {
    if (zeile.regel.automatisch && !zeile.regel.bezugszeile) return; // all receive, whoever is named
    std::vector<Empfaenger> genannte = zeile.umlage->GetKstBezuege(m_datum);
    if (zeile.regel.nachBereich) genannte = {{zeile.regel.bereich}};
    const auto fehlt = [&](const Empfaenger& einer) {
        if (zeile.regel.nachBereich) return zeile.umlage->GetKStBezuegeVerteilung(m_datum).empty();
        // A number that doesn't exist gives an empty range, for which all_of is true, and so does
        // a range that holds nothing but areas.
        return std::ranges::all_of(
            m_kreis.GetStellenVerwaltung()->Bereich(einer.kst, std::max(einer.kst, einer.bis)),
            [](const Ref<TKostStelle>& stelle) { return stelle->IsBereich(); });
    };
    std::vector<PtString> fehlende;
    for (const Empfaenger& einer : genannte)
        if (fehlt(einer))
            fehlende.push_back(einer.kst + (einer.bis ? PtString("-") + einer.bis : PtString()));
    // Verteile then ends the row without distributing and without an error, so the rest of the run
    // goes on.
    zeile.empfaengerFehlen = !fehlende.empty() && fehlende.size() == genannte.size();
    // Of 60 % and 40 %, 40 % stay with the source if the second receiver is missing, which
    // deserves a warning. With other methods the remaining receivers share the whole amount, so a
    // single gap isn't mentioned.
    const bool bleibtEtwas = zeile.verfahren == TKostUmlage::NachProzent && !zeile.regel.bezugszeile;
    if (zeile.empfaengerFehlen || (bleibtEtwas && !fehlende.empty()))
        GetMessageQueue().Warn() << "Umlagezeile " << zeile.nummer
                                 << ": Empfänger, die es hier nicht gibt, bekommen nichts: "
                                 << Joined(fehlende, ", ") << ".";
}

void Umlagelauf::BestimmeAnteile(Umlagezeile& zeile) {
    if (m_teiltNurZeilen && !zeile.IsPreis()) NenneFehlende(zeile);
    zeile.anteile = Kandidaten(zeile);
    // Noted before the receivers without weight are removed, so that PruefeAnteile can tell a
    // reference row without values from a row without receivers.
    zeile.hatKandidaten = !zeile.anteile.empty();
    Gewichte(zeile);
    std::erase_if(zeile.anteile, [](const Anteil& anteil) { return IsGleich(anteil.wert, 0); });
    // The price stands in the quantity series of the source row, not in its amounts. The checks on
    // weights below are for rows that divide an amount, and a price doesn't.
    if (zeile.IsPreis()) {
        (void)Wert(zeile.quellzeile, zeile.quelle, &zeile.preis);
        return;
    }
    std::vector<double> werte;
    for (const Anteil& anteil : zeile.anteile) werte.push_back(anteil.wert);
    if (zeile.regel.wertebereich == 0) NurUeberwiegende(werte);
    for (std::size_t i = 0; i < werte.size(); ++i) zeile.anteile[i].wert = werte[i];
    // More than 100 % is reported but not stopped: Betraege works with these percentages, and the
    // source gives more than it had.
    if (zeile.verfahren == TKostUmlage::NachProzent &&
        IsGroesser(std::accumulate(werte.begin(), werte.end(), 0.0), 100))
        GetMessageQueue().Error() << "In Umlagezeile: " << zeile.nummer << " werden mehr als 100% umgelegt.";
}

// What is to be given has to go somewhere. Where nobody used what has a price there is nothing to charge.
Status Umlagelauf::PruefeAnteile(const Umlagezeile& zeile) const {
    if (IsNichts(zeile.abgabe) || zeile.IsPreis()) return Status::Done;
    PtString hindernis;
    // Asked before looking at the receivers, because such a row does have some. Their weights of 1
    // would pass for 1 % each.
    if (zeile.umlage->IsOhneProzente(m_datum))
        hindernis = "Sie verteilt nach Prozent, nennt aber keine Prozentsätze.";
    else if (!zeile.anteile.empty())
        return Status::Done;
    else if (zeile.hatKandidaten && zeile.regel.bezugszeile)
        hindernis = "Die Bezugszeile " + PtString(zeile.regel.bezugszeile) +
                    " hat in diesem Monat keine Werte, nach denen die Empfänger etwas bekommen.";
    else
        hindernis = "Keine Kostenstelle empfängt etwas, es wird nichts umgelegt.";
    GetMessageQueue().Error() << "Umlagezeile " << zeile.nummer << ": " << hindernis;
    return Status::Failed;
}

// The cost centres that are named, or all but the source and those that have given already.
std::vector<Anteil> Umlagelauf::Kandidaten(Umlagezeile& zeile) {
    std::vector<Anteil> kandidaten;
    const bool nachBezug = zeile.regel.bezugszeile != 0;
    // Areas drop out without a word. Cost centres that are settled for the date get nothing
    // either, but are kept for the log if melden asks for it.
    const auto add = [&](const TKostStelle& stelle, const Anteil& anteil, bool melden) {
        if (stelle.IsBereich()) return;
        if (!stelle.IsAbgerechnetPer(m_datum))
            kandidaten.push_back(anteil);
        else if (melden)
            zeile.abgerechnete.push_back(anteil.kst);
    };
    const std::vector<Empfaenger> genannte = zeile.umlage->GetKStBezuegeVerteilung(m_datum);
    // A range or an area without cost centres means nobody, and not all of them.
    const bool nenntWen = zeile.regel.nachBereich || !zeile.umlage->GetKstBezuege(m_datum).empty();
    // With a reference row those named are candidates, or all cost centres if none is named.
    // Without one it is the automatic setting that decides, even if the rule still has names.
    if (nachBezug ? nenntWen : !zeile.regel.automatisch) {
        for (const Empfaenger& einer : genannte) {
            Ref<TKostStelle> stelle;
            (void)m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(einer.kst));
            if (stelle) add(*stelle, {einer.kst, einer.gewicht}, !nachBezug || !einer.ausIntervall);
        }
        return kandidaten;
    }
    for (const Ref<TKostStelle>& stelle : m_kreis.GetStellenVerwaltung()->Alle()) {
        const std::uint32_t kst = stelle->GetNummer();
        const auto geber = m_geber.find(kst);
        const bool hatGegeben = geber != m_geber.end() && geber->second.hatGegeben;
        // A source that has had its turn would keep whatever it got now. Mutual rows may choose it
        // because it gives again in the next round, and rows of level 0 choose without regard to
        // it.
        if (kst == zeile.quelle || (hatGegeben && zeile.stufe != 0 && !zeile.IsGegenseitig())) continue;
        add(*stelle, {kst, 1, true}, !nachBezug);
    }
    return kandidaten;
}

void Umlagelauf::Gewichte(Umlagezeile& zeile) {
    if (!zeile.regel.bezugszeile) {
        for (Anteil& anteil : zeile.anteile) anteil.wert = anteil.gewicht;
        return;
    }
    // For the sum of the months the last month is asked for its yearly value, with index 11 in a
    // year of twelve periods. Otherwise it is the value of the month that is being allocated.
    const bool summeDerMonate = zeile.regel.periode == TKostUmlage::SummeDerMonate;
    std::vector<std::uint32_t> stellen;
    for (const Anteil& anteil : zeile.anteile) stellen.push_back(anteil.kst);
    const std::vector<double> bezugswerte =
        zeile.regel.Bezugswerte(m_werte, stellen, summeDerMonate ? m_wj.GetAnzahlPerioden() - 1 : m_monat,
                                summeDerMonate ? m_frage.In(PeriodeWert::Jahr) : m_frage);
    for (std::size_t i = 0; i < bezugswerte.size(); ++i) {
        zeile.anteile[i].bezugswert = bezugswerte[i];
        zeile.anteile[i].wert = zeile.regel.Gewicht(zeile.anteile[i].gewicht, bezugswerte[i]);
    }
}

// In the order of the shares. Percentages that leave something leave the rest of a cent, too. A price without
// a reference row has nothing to be multiplied with.
std::vector<Umlagebetrag> Umlagelauf::Betraege(const Umlagezeile& zeile) const {
    std::vector<Umlagebetrag> betraege(zeile.anteile.size());
    std::vector<double> werte;
    for (const Anteil& anteil : zeile.anteile) werte.push_back(anteil.wert);
    const double summe = std::accumulate(werte.begin(), werte.end(), 0.0);
    const auto verteile = [&](double Umlagebetrag::*art) {
        const std::vector<double> teile = Verteilt(zeile.abgabe.*art, werte);
        for (std::size_t i = 0; i < betraege.size(); ++i) betraege[i].*art = teile[i];
    };
    if (zeile.IsPreis()) {
        // A weight of 40 at a price of 2.50 per unit is charged with 100. As a rate in percent, 12
        // on a weight of 500 makes 60. Both go to the variable part only.
        const double preis = zeile.IsMengenpreis() ? zeile.preis : zeile.preis / 100;
        for (std::size_t i = 0; i < betraege.size() && zeile.regel.bezugszeile; ++i)
            betraege[i].variabel = ::Gerundet(werte[i] * preis);
    } else if (zeile.verfahren == TKostUmlage::NachProzent && IsGroesser(summe, 100)) {
        // There is no rest that could be balanced, so each part is calculated by itself: 80 % and
        // 40 % of 200 give 160 and 80, together 240.
        for (std::size_t i = 0; i < betraege.size(); ++i)
            betraege[i] =
                Gerundet({werte[i] * zeile.abgabe.fix / 100, werte[i] * zeile.abgabe.variabel / 100});
    } else {
        // What stays with the source joins in as a last weight without a receiver. For 30 and 20
        // the list becomes 30, 20, 50, and the last part is calculated but not copied, since
        // betraege has only two places.
        if (zeile.verfahren == TKostUmlage::NachProzent && !IsGleich(summe, 100))
            werte.push_back(100 - summe);
        verteile(&Umlagebetrag::fix);
        verteile(&Umlagebetrag::variabel);
    }
    return betraege;
}

// --- what the run tells

void Umlagelauf::Protokolliere(const Umlagezeile& zeile) {
    for (const std::uint32_t kst : zeile.abgerechnete)
        m_protokoll.push_back({Eintrag::Abgerechnet, Stelle(kst), {}});
    Umlagebetrag summe;
    for (const Anteil& anteil : zeile.anteile) summe += anteil.erhalten;
    summe = Gerundet(summe);
    const Eintrag kopf = Kopf(zeile, summe);
    m_protokoll.push_back(kopf);
    double gesamt = 0;
    for (const Anteil& anteil : zeile.anteile) gesamt += anteil.wert;
    for (const Anteil& anteil : zeile.anteile) {
        Eintrag eintrag{Eintrag::Empfaenger, Stelle(anteil.kst), Gerundet(anteil.erhalten)};
        eintrag.automatisch = anteil.automatisch;
        eintrag.bezugswert = anteil.bezugswert;
        eintrag.gewicht = anteil.gewicht;
        // What the log shows as the share depends on the method: the price, the percentage itself,
        // or the part of all weights, where 1 and 3 become 25 and 75. The test for zero avoids a
        // division by it.
        eintrag.anteil = zeile.IsPreis()                               ? zeile.preis
                         : zeile.verfahren == TKostUmlage::NachProzent ? anteil.wert
                         : IsNull(gesamt)                              ? 0
                                                                       : anteil.wert * 100 / gesamt;
        eintrag.einheit = kopf.einheit;
        m_protokoll.push_back(eintrag);
    }
    m_protokoll.push_back({Eintrag::Summe, {}, summe});
}

Eintrag Umlagelauf::Kopf(const Umlagezeile& zeile, const Umlagebetrag& summe) {
    Eintrag kopf{Eintrag::Kopf, Zeile(zeile.nummer), zeile.abgabe};
    kopf.quellzeile = Zeile(zeile.quellzeile);
    kopf.quellstelle = Stelle(zeile.quelle);
    if (zeile.regel.bezugszeile) kopf.bezugszeile = Zeile(zeile.regel.bezugszeile);
    kopf.stufe = zeile.stufe;
    kopf.quellwert = Quellwert(zeile);
    if (zeile.IsGegenseitig()) {
        kopf.verfahren = "SLV";
        // For a mutual row abgabe is only what its last round had to give, so the head shows the
        // sum of all rounds, or the source value if nobody got anything.
        kopf.betrag = IsNichts(summe) ? kopf.quellwert : summe;
    } else if (zeile.IsPreis()) {
        kopf.verfahren = "VPV";
        kopf.anteilName = zeile.IsMengenpreis() ? "Verr.Preis" : "Zuschl.";
        if (zeile.IsMengenpreis()) kopf.einheit = {};
    }
    // Marks that the row didn't give just what its source row holds, as on higher levels, where
    // received amounts are passed on, too.
    kopf.weichtAb = !IsGleich(kopf.betrag.fix, kopf.quellwert.fix) ||
                    !IsGleich(kopf.betrag.variabel, kopf.quellwert.variabel);
    return kopf;
}

// --- what is written

// All of it, or nothing where somebody holds values that would change.
Status Umlagelauf::Schreibe() {
    std::vector<std::pair<std::uint32_t, std::vector<Umlagewerte::Aenderung>>> aenderungen;
    for (const Ref<TKostStelle>& stelle : m_kreis.GetStellenVerwaltung()->Alle()) {
        if (stelle->IsBereich()) continue;
        auto neue = m_betraege->GetAenderungen(stelle->GetNummer());
        if (!neue.empty()) aenderungen.emplace_back(stelle->GetNummer(), std::move(neue));
    }
    // The amounts are in aenderungen by now. Without this object neither Rechne nor Schreibe can
    // go on, so the run can't be used again.
    m_betraege.reset();
    if (aenderungen.empty()) return Status::Done;
    const auto monat = static_cast<std::size_t>(m_monat);
    Wertelauf lauf(m_wj);
    for (const auto& [kst, neue] : aenderungen) {
        TKostWerteKSt* const werte = lauf.Werte(kst);
        // Leaving before Commit, here or after a failed change, is what keeps a partial result
        // from being written.
        if (!werte) return Status::Locked;
        for (const auto& [zeile, betrag] : neue) {
            // The two series are overwritten and not added to, so a second run for the month
            // replaces the first. Other months and the quantity stay.
            const Status changed = werte->Aendere(zeile, m_index, DestBuchung, [&](auto& block) {
                block[TKostElementWerte::ZeileFix][monat] = betrag.fix;
                block[TKostElementWerte::ZeileVariabel][monat] = betrag.variabel;
            });
            if (!changed.Ok()) return changed;
        }
    }
    return lauf.Commit();
}

} // namespace

Status TKostUmlagen::Do(std::vector<KUmlProtoEintr>& protokoll, const PtDate& datum, std::int32_t index,
                        bool& periodenSumme) {
    // Set first, so that the caller gets false from each of the early returns as well.
    periodenSumme = false;
    if (m_kreis.IsModell()) {
        GetMessageQueue().Error() << "FÜR MODELLE KANN KEINE UMLAGE DURCHGEFÜHRT WERDEN";
        return Status::Failed;
    }
    auto* const kreis = dynamic_cast<TKostKreis*>(&m_kreis);
    Ref<TKostWJ> wj;
    if (!kreis || !kreis->GetKostWJAt(datum, wj.Out()).Ok()) return Status::Failed;
    if (index != Wertindex::Ist && !kreis->GetProject()->NimmtPlanwerte(index - 1)) return Status::Failed;
    UnitOfWork unit(wj->GetRecord()->Base(), Join::Deferred); // notices what can't be read
    if (!unit.Begun().Ok()) return unit.Begun();
    // The run logs into a list of its own. The caller's log is extended after the commit, so it
    // gets no entries from a run that failed.
    std::vector<KUmlProtoEintr> neue;
    Umlagelauf lauf(*kreis, *wj, datum, index, neue);
    if (!lauf.IsErlaubt()) return Status::Failed;
    Status done = lauf.Rechne(Alle());
    if (done.Ok()) done = lauf.Schreibe();
    if (done.Ok()) done = unit.Commit();
    if (!done.Ok()) return done;
    periodenSumme = lauf.HasPeriodensumme();
    protokoll.insert(protokoll.end(), neue.begin(), neue.end());
    return Status::Done;
}

} // namespace zerna

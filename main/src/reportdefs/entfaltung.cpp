// How a scheme becomes the lines of a report.
#include "costcentres/stellenverwaltung.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "reportdefs/berichtsarten.h"
#include "reportdefs/layoutschema.h"
#include "reportdefs/spaltencalc.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Eintrag = TKostLayoutSchema::Eintrag;
using sListInfo = TKostLayoutSchema::sListInfo;

// Rule numbers below this one may get the automatic total from Gesamtzeile. From here on a total
// comes only with GesamtZuerst or GesamtZuletzt.
constexpr std::uint32_t ersteOhneSumme = 1003; // of the built-in cost-centre schemes

// The formats that a unit gives its rows, by their setting.
std::uint32_t Standardformat(std::int32_t code) {
    switch (code) {
    case 1:
        return TKostLayoutSchema::Kursiv;
    case 2:
        return TKostLayoutSchema::Fett;
    case 3:
        return TKostLayoutSchema::Fett | TKostLayoutSchema::Abstand;
    default:
        return 0;
    }
}

// Sorts its own copy, because the argument comes by value; the order in the caller's vector stays
// as it was.
std::vector<Ref<TKostStelle>> NachNummer(std::vector<Ref<TKostStelle>> stellen) {
    std::ranges::sort(stellen, {}, [](const Ref<TKostStelle>& stelle) { return stelle->GetNummer(); });
    return stellen;
}

} // namespace

// Builds m_liste anew on each call. The dates are stored first because CanAddKSt and
// EntfalteBereich read them while the list grows. Intervals take precedence over the type of the
// scheme. The status is Done even when nothing was found, so callers have to look at the list.
Status TKostLayoutSchema::Initialize(std::int32_t berichtsart, const PtDate& von, const PtDate& bis) {
    m_von = von;
    m_bis = bis;
    m_liste.clear();
    if (IsIntervall())
        EntfalteIntervalle(berichtsart);
    else if (m_typ == Zeilen)
        EntfalteZeilen(berichtsart);
    else
        EntfalteStellen(berichtsart);
    // With a berichtsart of 0 or less the list is for the editor, which keeps entries that the
    // user's rights or the limit value would remove from a report.
    if (m_typ == Stellen && berichtsart > 0) UseLimits();
    return Status::Done;
}

bool TKostLayoutSchema::ContainsItems(std::uint32_t flag) const {
    return std::ranges::any_of(m_liste, [&](const sListInfo& zeile) { return zeile.flags & flag; });
}

void TKostLayoutSchema::SetFilter(std::int32_t arten) {
    // attribut is a bit position in arten: with arten = 6, lines of attribut 1 and 2 stay and
    // those of 0 go.
    std::erase_if(m_liste, [&](const sListInfo& zeile) { return !(1 << zeile.attribut & arten); });
}

// --- rows

std::uint32_t TKostLayoutSchema::Zeilenformat(const TKostZeile& zeile) const {
    return Standardformat(zeile.IsErgebniszeile() ? m_kreis.GetFmtErgZeilen() : m_kreis.GetFmtZeilen());
}

sListInfo TKostLayoutSchema::ZeilenInfo(const TKostZeile& zeile, const Eintrag& eintrag) const {
    sListInfo info{eintrag, zeile.GetBezeichnung(-1), zeile.GetType()};
    info.nummer = zeile.GetNummer();
    return info;
}

void TKostLayoutSchema::EntfalteZeilen(std::int32_t berichtsart) {
    // Only the entries of a scheme without a rule are checked against these kinds; a rule chooses
    // its rows by m_nummer alone.
    const std::int32_t arten = MerkmaleOf(berichtsart).zeilenarten;
    if (!IsRegel()) {
        for (const Eintrag& eintrag : Eintraege()) {
            Ref<TKostZeile> zeile;
            sListInfo info{eintrag, {}, TKostZeile::Text};
            // An entry without a number is a plain text line and keeps the kind Text. One whose
            // row cannot be fetched is passed over without a message.
            if (eintrag.nummer) {
                if (!m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(eintrag.nummer)).Ok()) continue;
                info = ZeilenInfo(*zeile, eintrag);
            }
            if (1 << info.attribut & arten) m_liste.push_back(info);
        }
        return;
    }
    for (const Ref<TKostZeile>& zeile : m_kreis.GetZeilenVerwaltung()->Alle()) {
        // A rule number that is none of these four matches no row, so the list stays empty.
        const bool gemeint = m_nummer == KostenartenUndUmlagen
                                 ? zeile->IsKostenart() || zeile->IsUmlagezeile()
                             : m_nummer == Statistikzeilen ? zeile->IsStatistik()
                             : m_nummer == NurKostenarten  ? zeile->IsKostenart()
                                                           : m_nummer == AlleZeilen;
        // Only AlleZeilen gives the rows the formats set in the unit; the other rules list them
        // plain.
        if (gemeint)
            m_liste.push_back(ZeilenInfo(*zeile, {0, m_nummer == AlleZeilen ? Zeilenformat(*zeile) : 0}));
    }
}

// --- cost centres

sListInfo TKostLayoutSchema::StellenInfo(const TKostStelle& stelle, const Eintrag& eintrag) const {
    // For cost centres attribut is 1 for an area and 0 otherwise, so SetFilter keeps areas with
    // bit value 2 and plain cost centres with 1.
    sListInfo info{eintrag, stelle.GetBezeichnung(-1), stelle.IsBereich()};
    info.nummer = stelle.GetNummer();
    return info;
}

// Mode 0 takes every settlement; areas are never settled.
bool TKostLayoutSchema::CanAddKSt(const TKostStelle& stelle, std::int32_t modus) const {
    PtDate abgerechnetAm(0);
    const bool abgerechnet = stelle.GetAbgerechnet(abgerechnetAm);
    if (!stelle.IsBereich() &&
        !MatchAbgerechnetFilter(static_cast<Abrechnung>(modus), m_von, m_bis, abgerechnet, abgerechnetAm))
        return false;
    if (!m_suche.IsEmpty()) {
        // The stars around the search text let it match anywhere within the name or the person
        // responsible.
        const PtString text = m_sucheImNamen ? stelle.GetBezeichnung(-1) : stelle.GetVerantwortlicher();
        if (!text.Matches("*" + m_suche + "*")) return false;
    }
    // Each type with a choice must agree, and an empty map means no choice. With {3: true, 5:
    // false} a cost centre of category 3 passes, while 5 and the unlisted 7 are refused.
    for (std::int32_t typ = 0; typ < 10; ++typ) {
        const auto& gewaehlt = m_kategorien[typ];
        const auto wert = gewaehlt.find(stelle.GetKostCategory(typ));
        if (!gewaehlt.empty() && (wert == gewaehlt.end() || !wert->second)) return false;
    }
    return true;
}

void TKostLayoutSchema::EntfalteStellen(std::int32_t berichtsart) {
    if (IsRegel()) return EntfalteStandard(berichtsart);
    const std::int32_t modus = GetKStSelection();
    for (const Eintrag& eintrag : Eintraege()) {
        Ref<TKostStelle> stelle;
        if (eintrag.nummer == 0 && berichtsart <= 0) m_liste.push_back({eintrag, {}, {}, 0});
        if (!m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(eintrag.nummer)).Ok()) continue;
        const sListInfo info = StellenInfo(*stelle, eintrag);
        // The editor gets the entries as they are stored: areas are not unfolded and CanAddKSt is
        // not asked.
        if (berichtsart <= 0) {
            m_liste.push_back(info);
            continue;
        }
        const bool passt = CanAddKSt(*stelle, modus);
        // An area unfolds only in mode 0. With another selection it stays a single line, even if
        // its entry is Detailed.
        const bool entfaltet = stelle->IsBereich() && (eintrag.flags & Detailed) && modus == 0;
        const bool davor = entfaltet && (eintrag.flags & AddParentBefore);
        // The area goes before its members with AddParentBefore and after them otherwise.
        // WithoutRange counts only in the second case, so an unfolded entry with both flags still
        // shows its area. The members are listed even when the area itself fails CanAddKSt.
        if (passt && davor) m_liste.push_back(info);
        // Where the area is left out, nobody could unfold its cost centres.
        if (entfaltet) EntfalteBereich(*stelle, passt ? eintrag.flags : Detailed | Expanded);
        if (passt && !davor && !(eintrag.flags & WithoutRange)) m_liste.push_back(info);
    }
}

void TKostLayoutSchema::EntfalteBereich(const TKostStelle& bereich, std::uint32_t flags) {
    // Members come by number and take over the flags passed for their area. Nothing removes
    // duplicates: a cost centre in two unfolded areas is listed under both, told apart by bereich.
    for (const Ref<TKostStelle>& teil : NachNummer(bereich.GetUnterKSt(m_kreis, m_von, m_bis))) {
        if (!CanAddKSt(*teil, 0)) continue;
        m_liste.push_back(StellenInfo(*teil, {0, 0, flags}));
        m_liste.back().bereich = bereich.GetNummer();
    }
}

// All plain cost centres by number. In the editor settled ones are there, too: the selection chooses later.
void TKostLayoutSchema::EntfalteAlle(std::int32_t berichtsart) {
    // AlleUngefiltert goes round CanAddKSt as a whole, so search text and categories have no
    // effect there either.
    const bool gefiltert = m_nummer != AlleUngefiltert;
    const std::int32_t modus = berichtsart > 0 ? GetKStSelection() : 0;
    for (const Ref<TKostStelle>& stelle : m_kreis.GetStellenVerwaltung()->Alle())
        if (!stelle->IsBereich() && (!gefiltert || CanAddKSt(*stelle, modus)))
            m_liste.push_back(StellenInfo(*stelle, {}));
}

// The automatic area that holds the same cost centres as a selection.
Ref<TKostStelle> TKostLayoutSchema::Gesamtzeile(std::int32_t modus) const {
    // modus is used as the index, so it has to be between 0 and 4. Mode 3, for example, looks for
    // an area with function 6; the first one without an interval of its own wins.
    constexpr std::int32_t funktionen[] = {1, 2, 3, 6, 7}; // of automatic areas, by mode
    for (const Ref<TKostStelle>& stelle : m_kreis.GetStellenVerwaltung()->Alle())
        if (stelle->IsBereich() && stelle->GetTraegerFkt() == funktionen[modus] && !stelle->GetIntervall())
            return stelle;
    return nullptr;
}

// The total of what is listed.
Ref<TKostStelle> TKostLayoutSchema::GesamtDerListe() const {
    // Has to run before a total is put into m_liste, or the total would count itself as one of its
    // parts.
    std::vector<std::uint32_t> nummern;
    for (const sListInfo& stelle : m_liste) nummern.push_back(stelle.nummer);
    return m_kreis.GetStellenVerwaltung()->GetGesamt(nummern);
}

void TKostLayoutSchema::EntfalteStandard(std::int32_t berichtsart) {
    // A chosen interval takes precedence over m_nummer and gets no total.
    if (m_kstIntervall) {
        for (const Ref<TKostStelle>& stelle :
             m_kreis.GetStellenVerwaltung()->Bereich(m_kstIntervall->von, m_kstIntervall->bis))
            if (CanAddKSt(*stelle, 0)) m_liste.push_back(StellenInfo(*stelle, {}));
        return;
    }
    // The members are taken here without CanAddKSt and without dates. If the unit has no total,
    // the list stays empty; if the total is a plain cost centre, it stands alone.
    if (m_nummer == GesamtMitTeilen) {
        std::uint32_t nummer = 0;
        Ref<TKostStelle> gesamt;
        if (!m_kreis.GetGesamtKSt(nummer).Ok() ||
            !m_kreis.GetStelle(gesamt.Out(), static_cast<std::int32_t>(nummer)).Ok())
            return;
        m_liste.push_back(StellenInfo(*gesamt, {}));
        if (!gesamt->IsBereich()) return;
        for (const Ref<TKostStelle>& teil : NachNummer(gesamt->GetUnterKSt(m_kreis)))
            m_liste.push_back(StellenInfo(*teil, {}));
        return;
    }
    EntfalteAlle(berichtsart);
    const Berichtsmerkmale::Gesamtzeile wo = MerkmaleOf(berichtsart).gesamt;
    Ref<TKostStelle> gesamt;
    if (m_nummer == GesamtZuerst || m_nummer == GesamtZuletzt)
        gesamt = GesamtDerListe();
    else if (m_nummer < ersteOhneSumme && wo != Berichtsmerkmale::OhneGesamt)
        gesamt = Gesamtzeile(GetKStSelection());
    // An automatic total has to pass search and categories like the other lines. Mode 0 will do,
    // since Gesamtzeile returns areas only and those skip the settlement test.
    if (!gesamt || (m_nummer < ersteOhneSumme && !CanAddKSt(*gesamt, 0))) return;
    // GesamtZuerst and GesamtZuletzt outweigh the place that the report type asks for: with
    // GesamtZuerst and Unten, unten is true, yet the total still goes to the front.
    const bool unten = m_nummer == GesamtZuletzt || wo == Berichtsmerkmale::Unten;
    m_liste.insert(unten && m_nummer != GesamtZuerst ? m_liste.end() : m_liste.begin(),
                   StellenInfo(*gesamt, {}));
}

// --- intervals

void TKostLayoutSchema::EntfalteIntervalle(std::int32_t berichtsart) {
    // Intervals are taken one after another without a check for overlaps: with 100 to 200 and 150
    // to 250, number 150 comes twice. Rows are not checked against the report's zeilenarten on
    // this path.
    for (const Intervall& intervall : GetListIntervalle()) {
        if (m_typ == Zeilen) {
            for (const Ref<TKostZeile>& zeile :
                 m_kreis.GetZeilenVerwaltung()->Bereich(intervall.von, intervall.bis))
                m_liste.push_back(ZeilenInfo(*zeile, {0, Grafikgruppe1 | Zeilenformat(*zeile)}));
            continue;
        }
        for (const Ref<TKostStelle>& stelle :
             m_kreis.GetStellenVerwaltung()->Bereich(intervall.von, intervall.bis))
            if (CanAddKSt(*stelle, berichtsart > 0 ? GetKStSelection() : 0))
                m_liste.push_back(StellenInfo(*stelle, {}));
    }
}

// --- what is left out last

void TKostLayoutSchema::UseLimits() {
    PtBase* const base = m_kreis.GetMandantBase();
    const auto nutzer = base ? Sichtbeschraenkung(*base) : std::nullopt;
    // Stored before anything is removed below, so it names the first cost centre asked for, even
    // one that the user may not see. It is 0 for an empty list.
    m_ersteStelle = m_liste.empty() ? 0 : m_liste.front().nummer;
    if (nutzer)
        std::erase_if(m_liste, [&](const sListInfo& zeile) {
            Ref<TKostStelle> stelle;
            // Lines without a number stay whatever the rights are. Numbers that can no longer be
            // fetched go.
            return zeile.nummer &&
                   (!m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(zeile.nummer)).Ok() ||
                    !stelle->HasUserRight(*nutzer));
        });

    auto* const kreis = dynamic_cast<TKostKreis*>(&m_kreis);
    if (!m_grenzwert || !kreis) return;
    // A column made up for the comparison: wertart 2 takes the deviation, 1 the plan and other
    // values the actual figure, for the whole period or for the month.
    TKostSpaltenSchema::sSpalte spalte;
    spalte.art = m_grenzwert->wertart == 2 ? ArtIstAbweichung : ArtWert;
    spalte.op[0].wertart = m_grenzwert->wertart == 1 ? Wertart::Plan : Wertart::Ist;
    spalte.op[0].alternative = m_grenzwert->alternative;
    spalte.op[0].zeitraum = m_grenzwert->gesamt ? ZeitGesamt : ZeitMonat;
    spalte.nachkomma = 2;
    const TKostSpaltenCalc calc(*kreis, m_grenzwert->datum);
    const TKostSpaltenCalc::Spalte bereit =
        calc.Bereite(spalte, TKostSpaltenSchema::Operand::EigeneAlternative);
    // Column and row are prepared once for the whole list; only the cost centre changes from line
    // to line.
    const TKostSpaltenCalc::Reihe reihe = calc.BereiteZeile(m_grenzwert->zeile);
    std::erase_if(m_liste, [&](const sListInfo& zeile) {
        const double wert = calc.CalcSpalte(bereit, reihe, zeile.nummer).wert;
        // The lambda says what to remove, so the comparisons are negated: -1 keeps values below
        // the limit and 1 those above it. With a limit of 100 and vergleich 1, 150 stays and 100
        // goes.
        switch (m_grenzwert->vergleich) {
        case -1:
            return !IsKleiner(wert, m_grenzwert->grenze);
        case 1:
            return !IsGroesser(wert, m_grenzwert->grenze);
        case 0:
            return IsNull(wert - m_grenzwert->grenze);
        default:
            return false;
        }
    });
}

} // namespace zerna

// What the data cube shows of the liquidity preview, and the texts of cells.
#include "hostitems/controlinterface.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/tmandant.h"
#include "fwcore/wuerfel.h"
#include "project/kostkreis.h"
#include "project/rechte.h"
#include "project/tkostprojectimp.h"
#include "reports/liquiditaetsvorschau.h"
#include "rows/kostzeile.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Texte = TDataInterface::TextSpaltenDefinition;

// Of a line that no row stands for.
PtString Summenart(std::uint32_t zeile) {
    // 100000010 is an Endsumme, but 100000060 is a Konto, because from 100000050 on only 100000070
    // still counts. 100000019 is a Summe by its last digit, 100000011 and 100000012 by exception,
    // and 100000013 is a Konto again.
    const bool istEndsumme = zeile % 10 == 0 && (zeile < 100'000'050 || zeile == 100'000'070);
    const bool istSumme = zeile % 10 == 9 || zeile == 100'000'011 || zeile == 100'000'012;
    return istEndsumme ? "Endsumme" : istSumme ? "Summe" : "Konto";
}

// Null for a line that there is not.
const TKostFlexReportLine* FindLinie(TKostLiquidReportDescr& bericht, std::uint32_t nummer) {
    // The line belongs to the report. Look it up after GetLiquidRep, which can compute the report
    // anew.
    const auto& zeilen = bericht.Zeilen();
    const auto linie = std::ranges::find_if(zeilen, [&](const auto& each) { return each->nummer == nummer; });
    return linie == zeilen.end() ? nullptr : linie->Get();
}

// A column that is not handled leaves text untouched and still gives Done; GetTextValue has
// emptied it before.
template<class T> Status TextOf(const T& element, PtString& text, Texte spalte, std::int32_t sprache) {
    if (spalte == Texte::Art || spalte == Texte::Zeilenart) text = "Konto";
    if (spalte == Texte::Nummer) text = element.GetNummer();
    if (spalte == Texte::Kostenstelle || spalte == Texte::Bezeichnung) text = element.GetBezeichnung(sprache);
    return Status::Done;
}

} // namespace

bool TControlInterface::DarfLiquid(const TKostKreis& kreis) {
    return QrvGetProjektRight(*kreis.GetMandantBase(), recht::Fibu);
}

void TControlInterface::SetLiquidansicht(std::function<void(TKostLiquidReportDescr&)> ansicht) {
    m_liquidansicht = std::move(ansicht);
    // The function is applied only when a report is made, so the existing ones have to go for a
    // new one to take effect.
    m_liquid.clear();
}

// The bool serves as the unit's number: false gives unit 0, true unit 1.
TKostKreis* TControlInterface::GetLiquidkreis() const {
    return m_project->GetKostKreis(m_project->IsLiquidVorschauKost2());
}

// A change of any record may concern it.
TKostLiquidReportDescr* TControlInterface::GetLiquidRep(std::int32_t alternative) {
    // Rights and visibility are asked at each call, even for a report that is already there, so a
    // right that was withdrawn takes effect at once.
    TKostKreis* const kreis = GetLiquidkreis();
    if (!kreis || !DarfLiquid(*kreis) || !kreis->IsSimulationSichtbar(alternative)) return nullptr;
    Vorschau& vorschau = m_liquid[alternative];
    if (!vorschau.bericht) {
        vorschau.bericht = MakeRef<TKostLiquidReportDescr>(*kreis, alternative);
        vorschau.bericht->SetJKOptions(true, true, true, true, true);
        if (m_liquidansicht) m_liquidansicht(*vorschau.bericht);
    }
    const TMandant& mandant = *m_project->GetMandant();
    const std::uint64_t stand = mandant.GetBase().Changes() + mandant.GetKanzleiBase().Changes();
    const double kurs = GetKurs();
    // A new entry has no stand yet, and an empty optional equals no number, so the first call
    // computes. A failure is remembered like a success and not tried again until a record or the
    // rate changes.
    if (vorschau.stand != stand || vorschau.kurs != kurs) {
        vorschau.bericht->SetWaehrung(wuerfel ? wuerfel->GetBereichsWaehrung(bereich) : waehrung, kurs);
        // Without a rate nothing is computed. The currency has to be set before Init.
        vorschau.gerechnet = kurs == 0 ? Status(Status::Failed) : vorschau.bericht->Init();
        vorschau.stand = stand;
        vorschau.kurs = kurs;
        vorschau.gelesen = false;
    }
    return vorschau.gerechnet.Ok() ? vorschau.bericht.Get() : nullptr;
}

// The financial accounting doesn't tell when its figures change, so who begins again with the first cell has
// it asked anew.
Status TControlInterface::GetLiquidwert(const TIdentifikation& zelle, const WerteDefinition& frage,
                                        double& wert) {
    TKostLiquidReportDescr* bericht = GetLiquidRep(frage.planIndex);
    if (!bericht) return Unmoeglich;
    const std::uint32_t nummer = zelle.zeile.ToUInt32();
    const std::int32_t monat = frage.IsVersatz() ? 0 : frage.periode.m_bMonat;
    Vorschau& vorschau = m_liquid[frage.planIndex];
    // Month 1 of the first line marks a new pass over the cells. gelesen keeps a report that was
    // just computed from being computed twice: the first read leaves it as it is, and only a later
    // return to that cell resets the stand.
    if (vorschau.gelesen && monat == 1 && bericht->Zeilen().front()->nummer == nummer) {
        vorschau.stand.reset();
        bericht = GetLiquidRep(frage.planIndex);
        if (!bericht) return Unmoeglich;
    }
    vorschau.gelesen = true;
    // Below ErsteLiquidzeile the numbers are those of ordinary rows, which both units can have.
    // Without this test the other unit's row would show figures that are not its own.
    if (nummer < ErsteLiquidzeile && KreisOf(zelle) != GetLiquidkreis()) return NichtsDa;
    const TKostFlexReportLine* const linie = FindLinie(*bericht, nummer);
    // Months count from 1 and cells from 0, so month 3 reads Zellen()[2]. A definition with an
    // offset has month 0 and ends here.
    if (!linie || monat < 1 || monat > std::ssize(linie->Zellen())) return NichtsDa;
    wert = linie->Zellen()[static_cast<std::size_t>(monat - 1)].wert;
    return Status::Done;
}

PtDate TControlInterface::GetLiquidmonat(const WerteDefinition& frage) {
    // Uses the same shift from month to column as GetLiquidwert. Without a report or such a column
    // the date stays empty.
    const TKostLiquidReportDescr* const bericht = GetLiquidRep(frage.planIndex);
    TKostFlexReportDescr::Spalteneigenschaften spalte;
    const bool hatMonat = bericht && bericht->GetSpalteProps(frage.periode.m_bMonat - 1, spalte).Ok();
    return hatMonat ? spalte.datum : PtDate(0);
}

Status TControlInterface::GetLiquidtext(std::uint32_t zeile, PtString& text, Texte spalte) {
    if (!DarfLiquid(m_kreis)) return Status::Failed;
    if (spalte == Texte::Zeilenart) text = Summenart(zeile);
    // For Nummer the text stays empty and the result is still Done, as these lines have no record
    // to take one from.
    if (spalte == Texte::Zeilenart || spalte == Texte::Nummer) return Status::Done;
    if (spalte != Texte::Bezeichnung) return Status::NotFound;
    if (!TBasisKostKreis::GetSpezialZeileBezeichnung(text, zeile).Ok()) {
        // One of the user's own, or what the financial accounting has open.
        const auto vorschau =
            std::ranges::find_if(m_liquid, [](const auto& each) { return each.second.gerechnet.Ok(); });
        // Prefers an alternative that is already computed, since any computed report can name the
        // line, and takes 0 if there is none. GetLiquidRep can still return null, because it asks
        // for rights and changes again.
        TKostLiquidReportDescr* const bericht =
            GetLiquidRep(vorschau == m_liquid.end() ? 0 : vorschau->first);
        if (!bericht) return Status::Failed;
        const TKostFlexReportLine* const linie = FindLinie(*bericht, zeile);
        if (!linie) return Status::NotFound;
        text = linie->GetBezeichnung();
    }
    // Applies to both sources, the fixed names and those read from the report.
    text = m_project->GetTranslation(text, m_sprache);
    return Status::Done;
}

Status TControlInterface::GetTextValue(const TIdentifikation& zelle, PtString& text, Texte spalte) {
    text = {};
    TKostKreis* const kreis = KreisOf(zelle);
    if (!kreis) return Status::NotFound;
    // The cost centre answers for a cell without a row, and also for a cell with both numbers when
    // its column is asked for.
    if (zelle.zeile.IsNone() || spalte == Texte::Kostenstelle) {
        Ref<TKostStelle> stelle;
        const Status found = kreis->GetStelle(stelle.Out(), static_cast<std::int32_t>(zelle.kst.ToUInt32()));
        return found.Ok() ? TextOf(*stelle, text, spalte, m_sprache) : Status(Status::NotFound);
    }
    const std::uint32_t nummer = zelle.zeile.ToUInt32();
    // Such numbers have no row record, so they must branch off before GetZeile, which would end in
    // NotFound.
    if (nummer >= ErsteLiquidzeile) return GetLiquidtext(nummer, text, spalte);
    Ref<TKostZeile> zeile;
    const Status found = kreis->GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    return found.Ok() ? TextOf(*zeile, text, spalte, m_sprache) : Status(Status::NotFound);
}

} // namespace zerna

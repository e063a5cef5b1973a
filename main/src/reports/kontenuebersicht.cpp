/*
 * Prepares a cost report for one chosen cost centre, with its own choice of columns and rows, and
 * leaves the building of lines and columns to TBABReportDescr. BereiteVor turns m_stelle,
 * m_periode and m_nachkomma into the selections m_stellenwahl and m_spaltenwahl, so these fields
 * have to be set before it runs. Gestalte puts the account lines behind a row and makes the row
 * their head. In the settings, what is already chosen wins over what is stored, and rows named in
 * a request win over both.
 */
#include "reports/kontenuebersicht.h"

#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "reportdefs/berichtseinstellungen.h"
#include "rows/kostzeile.h"

inline namespace zerna {

using sListInfo = TKostLayoutSchema::sListInfo;

Status TKtoLAReportDescr::BereiteVor() {
    BaueWahl();
    return Status::Done;
}

// An area stands before the cost centres that it adds up.
void TKtoLAReportDescr::BaueWahl() {
    constexpr std::uint32_t mitMitgliedern =
        TKostLayoutSchema::Detailed | TKostLayoutSchema::Expanded | TKostLayoutSchema::AddParentBefore;
    // Without a cost centre the selection stays null, so that one from an earlier call does not
    // live on.
    m_stellenwahl = nullptr;
    if (m_stelle) {
        m_stellenwahl = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Stellen, m_kreis);
        m_stellenwahl->AddTail({m_stelle->GetNummer(), 0, mitMitgliedern});
    }
    // A new schema for each call, since columns are appended and a second call would otherwise add
    // to the first.
    m_spaltenwahl = MakeRef<TKostSpaltenSchema>(std::uint32_t{TKostSpaltenSchema::ErstesEingebautes}, 0);
    const auto add = [&](std::uint16_t zeitraum) {
        sSpalte& spalte = m_spaltenwahl->AddSpalte();
        spalte.op[0].zeitraum = zeitraum;
        spalte.nachkomma = m_nachkomma;
    };
    // A year is shown as two columns, the month and the running year; another period gives one
    // column of its own.
    add(m_periode == ZeitJahr ? std::uint16_t{ZeitMonat} : m_periode);
    if (m_periode == ZeitJahr) add(ZeitLaufendesJahr);
}

// --- lines

// Each row is the total of its accounts, which it folds.
void TKtoLAReportDescr::Gestalte(Zeile& zeile, const sListInfo& reihe) {
    // Expects the row to be the last line, so there must be at least one. Accounts are appended
    // behind it, and the reference to the row outlives this because m_zeilen holds pointers.
    const std::size_t anfang = m_zeilen.size() - 1;
    const bool mitKonten = zeile.HatAdresse() && AddSalden(zeile) > 0;
    // Covers the row and its accounts, so that a cost centre with amounts in the accounts alone is
    // not hidden as empty.
    for (std::size_t i = anfang; i < m_zeilen.size(); ++i) MerkeWerte(*m_zeilen[i]);

    using Schema = TKostLayoutSchema;
    constexpr std::uint32_t bereich = Zeile::Mitglied | Zeile::Kopf | Zeile::OffenerKopf;
    const bool ergebnis = reihe.attribut == TKostZeile::Ergebnis;
    // Clears what the layout set before the row gets its own look. A result keeps its spacing and
    // has its background set again; other rows lose both. The head flag is in the cleared mask
    // too, so it has to be added last.
    zeile.format &= ~(bereich | Schema::Kursiv | (ergebnis ? 0 : Schema::Hintergrund | Schema::Abstand));
    zeile.format |= Schema::Fett | (ergebnis ? std::uint32_t{Schema::Hintergrund} : 0);
    if (mitKonten) zeile.format |= Zeile::Kopf;
}

// A page ends whether or not the accounts behind it are folded.
void TKtoLAReportDescr::BaueWeiter(std::int32_t schritt) {
    TBABReportDescr::BaueWeiter(schritt);
    Zeile& letzte = *m_zeilen.back();
    if (letzte.IsChangePage()) letzte.format &= ~std::uint32_t{Zeile::Mitglied};
}

// --- columns and texts

std::span<const TKostFlexReportDescr::Textspalte> TKtoLAReportDescr::Textspalten() const {
    static constexpr Textspalte ohneNummer[] = {{Textspalte::Bezeichnung, 25}}; // as wide in documents
    return GetShowNumbers() ? TBABReportDescr::Textspalten() : ohneNummer;
}

// Two columns side by side are as wide as with cents, which leaves room for the name above them.
void TKtoLAReportDescr::GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                                         std::int32_t& stil) {
    TBABReportDescr::GetSpaltenFormat(col, breite, dezimalen, stil);
    // Hidden columns have a width of 0 from the base and must keep it. A visible one of width 10
    // without decimals becomes 12.
    if (m_periode == ZeitJahr && breite > 0 && dezimalen == 0) breite += 2;
}

std::int32_t TKtoLAReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t,
                                              bool gesperrt) {
    return bereich != 0 ? aktion == 4 : aktion == 0 || (aktion == 3 && !gesperrt);
}

const TKostSpaltenSchema::Operand* TKtoLAReportDescr::Grafikwert() const {
    // The pointer leads into m_spaltenwahl and is good only as long as that schema is not
    // replaced.
    return ZeigtEigeneSpalte() || !m_spaltenwahl ? TBABReportDescr::Grafikwert()
                                                 : &m_spaltenwahl->Spalten()[0].op[0];
}

// --- settings

void TKtoLAReportDescr::ReadEinstellungen(const QZXMLTree& einstellungen) {
    m_stelle = ReadStelle(einstellungen);
    if (!m_stelle) m_stelle = Gesamtstelle();
    Ref<TKostLayoutSchema> zeilen;
    // A missing entry reads as 0, which is also what is written when there are no rows, so both
    // mean that none were chosen.
    if (const std::int32_t nummer = einstellungen.GetInt("koaschema", 0); nummer > 0)
        (void)TKostLayoutSchemen(m_kreis, TKostLayoutSchema::Zeilen)
            .Get(static_cast<std::uint32_t>(nummer), zeilen.Out());
    // A stored number that is not found leaves the present rows alone; the default comes in only
    // when there are still none.
    if (zeilen) m_zeilenwahl = zeilen;
    if (!m_zeilenwahl) m_zeilenwahl = Standardzeilen();
}

// Those of the definition that is offered for the cost-centre overview, else the first that there are.
Ref<TKostLayoutSchema> TKtoLAReportDescr::Standardzeilen() const {
    Ref<TKostAuswertung> auswertung;
    (void)TKostAuswertungen(m_kreis).GetDefault(auswertung.Out(), Kostenstellenuebersicht);
    if (auswertung && auswertung->IsBABListeRelevant() && auswertung->Zeilen())
        return Ref<TKostLayoutSchema>::Hold(auswertung->Zeilen());
    Ref<TKostLayoutSchema> erstes;
    (void)TKostLayoutSchemen(m_kreis, TKostLayoutSchema::Zeilen).GetFirst(erstes.OutObject());
    return erstes;
}

void TKtoLAReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    einstellungen.AddItem("koaschema", m_zeilenwahl ? m_zeilenwahl->GetNummer() : 0);
    einstellungen.AddItem(reportdefs::EinstellungKst, m_stelle ? m_stelle->GetNummer() : 0);
}

Status TKtoLAReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    // Settings stand in for what nobody has chosen yet.
    const Ref<TKostLayoutSchema> gewaehlteZeilen = m_zeilenwahl;
    // ReadXMLData may replace both fields, even if just one was missing. With a chosen cost centre
    // and no rows, both are read and the cost centre is then put back.
    const Ref<TKostStelle> gewaehlteStelle = m_stelle;
    if (!gewaehlteZeilen || !gewaehlteStelle) (void)ReadXMLData();
    if (gewaehlteZeilen) m_zeilenwahl = gewaehlteZeilen;
    if (gewaehlteStelle) m_stelle = gewaehlteStelle;
    Ref<TKostLayoutSchema> zeilen;
    // Read last, so that its rows win. The status speaks of the request alone; a failure to read
    // stored settings is not passed on.
    const Status asked = ReadWunsch(wunsch, zeilen);
    if (zeilen) m_zeilenwahl = zeilen;
    return asked;
}

} // namespace zerna

#include "istwerte.h"

#include "corestore/kontonummer.h"
#include "fwcore/periode.h"
#include "fwcore/waehrung.h"
#include "rows/kostzeile.h"
#include "rows/wertart.h"
#include "utilbox/strmfmt.h"
#include "values/wertecontent.h"

inline namespace zerna {

using namespace imports;

namespace {

const char* Programm(std::int32_t herkunft) {
    return herkunft == Fibu ? "FIBU-" : herkunft == Lohn ? "LOHN-" : herkunft == Kanzlei ? "KANZLEI-" : "";
}

TPeriode Periode(const PtDate& datum, const TKostWJ& wj) {
    TPeriode periode;
    periode.SetPeriode(datum, wj.GetBeginn());
    return periode;
}

} // namespace

void Istwertimport::Uebernimm(Importsatz& satz) {
    if (satz.kst == 0 && m_lauf.format.ohneKostenstelle == -1)
        return satz.Verwirf("Der Datensatz nennt keine Kostenstelle.");
    Ref<TKostZeile> zeile;
    (void)m_lauf.kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(satz.koa));
    if (zeile && zeile->IsStatistik()) return SetzeMenge(satz);
    const bool umkehren = m_lauf.format.vorzeichenumkehr && zeile && zeile->GetVorzUmkehr();
    if (!m_lauf.format.zwoelfBetraege) return BucheMonat(0, satz.buchungsdatum, umkehren, satz);
    const TKostWJ& wj = m_lauf.wj;
    satz.BegrenzeAuf(wj.GetAnzahlPerioden());
    for (std::int32_t monat = 0; monat < wj.GetAnzahlPerioden(); ++monat)
        BucheMonat(static_cast<std::size_t>(monat), TPeriode(monat + 1, wj.GetBeginn(), wj.GetEnde()).Datum(),
                   umkehren, satz);
}

// --- statistics rows

void Istwertimport::SetzeMenge(Importsatz& satz) {
    const bool monatlich = m_lauf.format.zwoelfBetraege;
    if (!monatlich && satz.buchungsdatum.IsEmpty()) return satz.VerwirfDatum();
    const Ref<TKostWJ> wj = m_lauf.Jahr(satz.buchungsdatum, satz);
    if (!wj || !m_lauf.PruefeKostenstelle(satz)) return;
    if (monatlich) satz.BegrenzeAuf(wj->GetAnzahlPerioden());
    std::vector<double> mengen =
        monatlich ? satz.betraege : std::vector{IsGleich(satz.menge, 0) ? satz.Betrag() : satz.menge};
    if (monatlich) mengen.resize(static_cast<std::size_t>(wj->GetAnzahlPerioden()));
    for (double& menge : mengen) menge = Gerundet(m_lauf.Skaliert(menge));
    const std::int32_t monat = monatlich ? 0 : Periode(satz.buchungsdatum, *wj).Index();
    const Status gesetzt = m_lauf.Lauf(*wj).SetMengen(satz.koa, satz.kst, monat, mengen, DestImport);
    satz.importiert = satz.importiert || gesetzt.Ok();
    satz.fehlerhaft = satz.fehlerhaft || !gesetzt.Ok();
}

// --- postings

void Istwertimport::BucheMonat(std::size_t monat, const PtDate& datum, bool umkehren, Importsatz& satz) {
    const double betrag = m_lauf.Skaliert(satz.Betrag(monat));
    if (!satz.betraege.empty()) BucheDifferenz({umkehren ? -betrag : betrag, satz.wertart, datum}, satz);
    // A quantity is one for the whole record.
    if (monat == 0 && m_lauf.format.Enthaelt(Importfeld::Menge))
        BucheDifferenz({m_lauf.Skaliert(satz.menge), Belegwert::Menge, datum}, satz);
}

// With balancing postings the file says what is to stand there in the end.
void Istwertimport::BucheDifferenz(Posten posten, Importsatz& satz) {
    if (posten.datum.IsEmpty()) return IsNull(posten.betrag) ? void() : satz.VerwirfDatum();
    if (m_lauf.format.ausgleichsbuchungen) {
        if (posten.wertart != Belegwert::Menge && IsFremdwaehrung(satz))
            return satz.Beanstande("Ausgleichsbuchungen sind nur in der Hauswährung möglich.");
        const Ref<TKostWJ> wj = m_lauf.Jahr(posten.datum, satz);
        if (!wj) return;
        const std::optional<double> bestand = Bestand(posten, satz, *wj);
        if (!bestand) return satz.Beanstande("Der vorhandene Wert konnte nicht ermittelt werden.");
        posten.betrag -= *bestand;
    }
    if (Gerundet(posten.betrag) != 0) Buche(posten, satz);
}

bool Istwertimport::IsFremdwaehrung(const Importsatz& satz) const {
    const TWaehrung* const waehrung = m_lauf.waehrung.Get();
    return waehrung && !satz.waehrung.IsEmpty() &&
           !(satz.waehrung == waehrung->GetISOCode(waehrung->GetHauswaehrung()));
}

std::optional<double> Istwertimport::Bestand(const Posten& posten, const Importsatz& satz,
                                             TKostWJ& wj) const {
    constexpr std::int32_t nichtsDa = 1;
    Ref<TKostErgebnis> werte;
    const Status gefragt = wj.GetWerteContent()->GetErgebnisWerte(werte.Out(), satz.koa, satz.kst, {});
    if (gefragt == nichtsDa) return 0;
    if (!gefragt.Ok()) return std::nullopt;
    const std::int32_t monat = Periode(posten.datum, wj).Index();
    double fix = 0, variabel = 0, menge = 0;
    Status gelesen = werte->GetElementWert(fix, TKostElementWerte::ZeileFix, monat);
    gelesen |= werte->GetElementWert(variabel, TKostElementWerte::ZeileVariabel, monat);
    gelesen |= werte->GetElementWert(menge, TKostElementWerte::ZeileMenge, monat);
    if (!gelesen.Ok()) return std::nullopt;
    return posten.wertart == Belegwert::Menge ? menge : fix + variabel;
}

void Istwertimport::Buche(const Posten& posten, Importsatz& satz) {
    if (!satz.kst && IsNull(satz.konto))
        return satz.Beanstande(
            "Eine Buchung ohne Kostenstelle braucht ein Konto, nach dem sie verteilt wird.");
    const bool umbuchung = satz.gegenKoa || satz.gegenKst;
    Stapel& stapel = FindStapel({satz.herkunft, umbuchung, posten.datum.Monat()}, satz);
    if (!stapel.belege) return satz.Beanstande("Für die Buchung gibt es keinen Buchungsstapel.");

    KostEingabePuffer eingabe(umbuchung);
    eingabe.Herkunft = satz.herkunft;
    eingabe.BelegDatum.Set(satz.belegdatum.IsEmpty() ? posten.datum : satz.belegdatum);
    if (eingabe.BelegDatum.wert.m_bTag == 0) eingabe.BelegDatum.wert.m_bTag = 1;
    eingabe.BelegNr.Set(satz.belegNr);
    eingabe.KostenArt.Set(satz.koa);
    eingabe.KostenStelle.Set(satz.kst);
    eingabe.Text.Set(satz.text);
    eingabe.Wertart.Set(posten.wertart);
    if (!IsNull(satz.konto)) eingabe.Konto.Aendere(KontoNummer(satz.konto).Text());
    if (umbuchung) {
        KostEingabeErweiterung& gegen = *eingabe.pErweiterung;
        satz.gegenKoa ? gegen.GegenKostenArt.Aendere(satz.gegenKoa) : gegen.GegenKostenArt.Set(satz.koa);
        gegen.GegenKostenStelle.Set(satz.gegenKst ? PtString(satz.gegenKst) : PtString(satz.kst));
        gegen.GegenWertart.Set(posten.wertart);
    }
    if (!RechneInWaehrung(posten, eingabe, satz)) return;

    Ref<TKostBelegI> beleg;
    Status gebucht = stapel.belege->GetNew(beleg.Out());
    if (gebucht.Ok()) gebucht = beleg->UpdateEingabe(eingabe);
    if (gebucht.Ok()) gebucht = beleg->BucheUndAktualisiere(m_lauf.Lauf(*stapel.wj));
    satz.importiert = satz.importiert || gebucht.Ok() || gebucht == TKostBelegI::NurGebucht;
    satz.fehlerhaft = satz.fehlerhaft || !gebucht.Ok();
    if (!m_lauf.format.ausgleichsbuchungen || !gebucht.Ok()) return;
    // The next record may ask for the balance.
    m_lauf.Speichere(*stapel.wj, satz.kst);
    m_lauf.Speichere(*stapel.wj, static_cast<std::uint32_t>(satz.gegenKst));
}

bool Istwertimport::RechneInWaehrung(const Posten& posten, KostEingabePuffer& eingabe,
                                     Importsatz& satz) const {
    const TWaehrung* const waehrung = m_lauf.waehrung.Get();
    if (!waehrung || satz.waehrung.IsEmpty() || posten.wertart == Belegwert::Menge) {
        eingabe.Flags |= KostEingabePuffer::KeineWaehrung;
        eingabe.Betrag.Set(posten.betrag);
        return true;
    }
    Key fremd;
    if (!waehrung->GetWaehrungsIDFromISOCode(satz.waehrung, fremd).Ok()) {
        satz.Beanstande("Die Währung " + satz.waehrung + " ist nicht bekannt.");
        return false;
    }
    double kurs = 0;
    if (!waehrung->IsFixerKurs(fremd) &&
        waehrung->GetKurs(fremd, KursArt::Aktuell, eingabe.BelegDatum.wert, kurs).Ok())
        eingabe.Kurs.Aendere(kurs);
    eingabe.WaehrungsID.Aendere(fremd.Text());
    eingabe.WaehrungsBetrag.Aendere(posten.betrag);
    eingabe.Betrag.Set(0);
    return true;
}

// --- batches

PtString Istwertimport::Stapelname(const PtString& bezeichnung, const Stapelart& art) {
    return bezeichnung + " " + Programm(art.herkunft) + "Import " + StrmFmt(art.monat, 5).Text() +
           (art.umbuchung ? " Umbuchung" : "");
}

bool Istwertimport::IsStapelOf(const PtString& bezeichnung, const KostBuchungsStapel& stapel) {
    const auto isIt = [&](bool umbuchung) {
        const Stapelart art{stapel.m_Herkunft, umbuchung, stapel.m_Buchungsdatum.Monat()};
        return stapel.m_ObjektBezeichnung.Compare(Stapelname(bezeichnung, art), -1, TextMode::IgnoreCase) ==
               0;
    };
    return isIt(false) || isIt(true);
}

Istwertimport::Stapel& Istwertimport::FindStapel(const Stapelart& art, Importsatz& satz) {
    const auto [found, neu] = m_stapel.try_emplace(art);
    Stapel& stapel = found->second;
    if (!neu) return stapel;
    stapel.wj = m_lauf.Jahr(art.monat, satz);
    if (stapel.wj) stapel.belege = LegeStapelAn(art, *stapel.wj);
    return stapel;
}

Status Istwertimport::EntferneLeereStapel() {
    Status removed;
    for (const auto& [art, stapel] : m_stapel)
        if (stapel.belege && stapel.belege->GetNum() == 0)
            removed |= stapel.belege->GetBuchungsstapel().GetRecord().Delete();
    return removed;
}

Ref<TKostBuchBelege> Istwertimport::LegeStapelAn(const Stapelart& art, TKostWJ& wj) const {
    const auto stapelart = m_systembuchungen ? TKostBuchungsstapel::Uebergabe
                           : art.umbuchung   ? TKostBuchungsstapel::Umgekehrt
                                             : TKostBuchungsstapel::Erfasst;
    Ref<TKostBuchungsstapel> stapel;
    const Status made = TKostBuchungsstapelWJ(wj, TKostBuchungsstapelWJ::Keine)
                            .LegeStapelAn(stapel.Out(), {Stapelname(m_bezeichnung, art),
                                                         Periode(art.monat, wj), stapelart, art.herkunft});
    return made.Ok() ? MakeRef<TKostBuchBelege>(*stapel) : nullptr;
}

} // namespace zerna

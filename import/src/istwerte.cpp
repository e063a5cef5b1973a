/*
 * Brings the import records one by one into the actual values. Uebernimm finds the fiscal year and
 * the row, sends statistics rows to SetzeMenge, which sets their quantities without a voucher, and
 * hands the rest to BucheMonat, whose postings end up as vouchers in Buche. With balancing
 * postings BucheDifferenz first takes off what Bestand finds, so that the difference alone is
 * posted. Batches are made on first use and kept in m_stapel. A loaded entry of m_konten has to
 * follow the postings of the run, because later records read it.
 */
#include "istwerte.h"

#include "corestore/kontonummer.h"
#include "fwcore/periode.h"
#include "fwcore/waehrung.h"
#include "rows/kostzeile.h"
#include "rows/wertart.h"
#include "utilbox/strmfmt.h"
#include "values/kostumlage.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <array>

inline namespace zerna {

using namespace imports;

namespace {

// The prefix is part of the batch name, which IsStapelOf rebuilds to recognise the batches of an
// import. Another wording would leave existing batches unrecognised.
const char* Programm(std::int32_t herkunft) {
    return herkunft == Fibu ? "FIBU-" : herkunft == Lohn ? "LOHN-" : herkunft == Kanzlei ? "KANZLEI-" : "";
}

// Of what a month has, the part that a kind of posting adds to.
double WertOf(const Buchungswert::Werte& werte, std::int32_t wertart) {
    switch (wertart) {
    case Belegwert::Fix:
        return werte[TKostElementWerte::ZeileFix];
    case Belegwert::Variabel:
        return werte[TKostElementWerte::ZeileVariabel];
    case Belegwert::Menge:
        return werte[TKostElementWerte::ZeileMenge];
    // A total has no series of its own and is the sum of both parts: 300 fixed and 200 variable
    // give 500.
    default:
        return werte[TKostElementWerte::ZeileFix] + werte[TKostElementWerte::ZeileVariabel];
    }
}

} // namespace

// A missing cost centre is refused here if the format says -1; otherwise Buche still demands an
// account. The row has to be known before the record can be treated as a quantity, an allocation
// or an ordinary posting.
void Istwertimport::Uebernimm(Importsatz& satz) {
    if (satz.kst == 0 && m_lauf.format.ohneKostenstelle == -1)
        return satz.Verwirf("Der Datensatz nennt keine Kostenstelle.");
    const Ref<TKostWJ> wj = m_lauf.Jahr(satz.buchungsdatum, satz);
    if (!wj) return;
    // The row may stay null. The tests below allow for that, and the record then goes on as an
    // ordinary posting without a change of sign.
    Ref<TKostZeile> zeile;
    (void)m_lauf.kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(satz.koa));
    if (zeile && zeile->IsStatistik()) return SetzeMenge(*wj, satz);
    if (const auto umlage = zeile.As<TKostUmlage>(); umlage && IsBebuchbar(*umlage)) {
        BeginneUmlage(*umlage, satz);
        if (satz.verworfen) return;
    }
    const bool umkehren =
        m_lauf.format.vorzeichenumkehr && satz.wertart != Belegwert::Menge && zeile && zeile->GetVorzUmkehr();
    if (!m_lauf.format.zwoelfBetraege) return BucheMonat(0, satz.buchungsdatum, umkehren, satz);
    satz.BegrenzeAuf(wj->GetAnzahlPerioden());
    // One call for each period, so a fiscal year of 9 months makes 9 calls. `monat` counts from 0,
    // TPeriode from 1.
    for (std::int32_t monat = 0; monat < wj->GetAnzahlPerioden(); ++monat)
        BucheMonat(static_cast<std::size_t>(monat),
                   TPeriode(monat + 1, wj->GetBeginn(), wj->GetEnde()).Datum(), umkehren, satz);
}

// --- statistics rows

void Istwertimport::SetzeMenge(TKostWJ& wj, Importsatz& satz) {
    // Monthly values are set from month 0 on. A single value goes into the month of its date and
    // cannot do without one.
    const bool monatlich = m_lauf.format.zwoelfBetraege;
    if (!monatlich && satz.buchungsdatum.IsEmpty()) return satz.VerwirfDatum();
    // A refused record leaves before Merke, or its quantities would count in the sums of later
    // records.
    if (!m_lauf.PruefeKostenstelle(satz)) return;
    if (monatlich) satz.BegrenzeAuf(wj.GetAnzahlPerioden());
    // A single value comes from the quantity column, or from the amount column if that is 0:
    // quantity 0 and amount 25 set 25.
    std::vector<double> mengen =
        monatlich ? satz.betraege : std::vector{IsGleich(satz.menge, 0) ? satz.Betrag() : satz.menge};
    // With 13 columns and 12 periods the carry-forward drops out here, and months without a column
    // become 0.
    if (monatlich) mengen.resize(static_cast<std::size_t>(wj.GetAnzahlPerioden()));
    for (double& menge : mengen) menge = Gerundet(m_lauf.Skaliert(menge));
    const std::int32_t monat = monatlich ? 0 : wj.PeriodeOf(satz.buchungsdatum).Index();
    const Kontosummen::Ort ort{&wj, satz.koa, satz.kst, monat};
    // The sum over the accounts is written, not this record alone, so Merke has to come first. In
    // a file with accounts, 10 from one and then 5 from another set 10, then 15.
    m_mengen.Merke(ort, Belegwert::Menge, mengen, satz);
    const Status gesetzt = m_lauf.Lauf(wj).SetMengen(satz.koa, satz.kst, monat,
                                                     m_mengen.Summe(ort, Belegwert::Menge), DestImport);
    if (m_lauf.ScheitertAnSperre(gesetzt)) return;
    satz.importiert = satz.importiert || gesetzt.Ok();
    satz.fehlerhaft = satz.fehlerhaft || !gesetzt.Ok();
}

// --- postings

void Istwertimport::BucheMonat(std::size_t monat, const PtDate& datum, bool umkehren, Importsatz& satz) {
    // The sign is turned before BucheDifferenz takes off the balance. Turned later, the balance
    // would change its sign as well.
    const double betrag = m_lauf.Skaliert(satz.Betrag(monat)) * (umkehren ? -1 : 1);
    // A quantity is one for the whole record.
    const double menge = monat == 0 ? m_lauf.Skaliert(satz.menge) : 0;
    if (satz.isUmlage) return BucheUmlage({betrag, satz.wertart, datum, menge}, satz);
    // A column that the file does not have must not count as 0. With balancing postings a 0 would
    // post away what stands there.
    if (!satz.betraege.empty()) BucheDifferenz({betrag, satz.wertart, datum}, satz);
    if (monat == 0 && m_lauf.format.Enthaelt(Importfeld::Menge))
        BucheDifferenz({menge, Belegwert::Menge, datum}, satz);
}

// Marks the record first, because BucheMonat and Buche choose their way by that mark. The caller
// has to ask for `verworfen` before it posts.
void Istwertimport::BeginneUmlage(const TKostUmlage& umlage, Importsatz& satz) const {
    satz.isUmlage = true;
    if (!satz.kst || satz.IsUmbuchung())
        satz.Verwirf("Wer abgibt, sagt die Umlagezeile. Der Datensatz muss eine Kostenstelle nennen, die "
                     "erhält, und sonst keine.");
    else if (m_lauf.format.ausgleichsbuchungen)
        satz.Verwirf("Ausgleichsbuchungen sind auf Umlagezeilen nicht möglich.");
    m_lauf.PruefeSicht(umlage.GetQuelleKstNr(), satz);
}

// Without an amount the quantity has the price of the row.
void Istwertimport::BucheUmlage(Posten posten, Importsatz& satz) {
    // An amount that rounds to 0 counts as none. Amount 0 with quantity 5 turns a total into
    // MengeMalIBL, while 0 and 0 post nothing and need no date.
    const bool hatBetrag = Gerundet(posten.betrag) != 0;
    if (!hatBetrag && IsNull(posten.menge)) return;
    if (posten.datum.IsEmpty()) return satz.VerwirfDatum();
    if (posten.wertart == Belegwert::Gesamt || Belegwert::IsUmlage(posten.wertart))
        posten.wertart = hatBetrag ? Belegwert::Betrag : Belegwert::MengeMalIBL;
    Buche(posten, satz);
}

// With balancing postings the file says what is to stand there in the end.
void Istwertimport::BucheDifferenz(Posten posten, Importsatz& satz) {
    // Without a date an amount of 0 is passed over, and another one rejects the record.
    if (posten.datum.IsEmpty()) return IsNull(posten.betrag) ? void() : satz.VerwirfDatum();
    if (m_lauf.format.ausgleichsbuchungen) {
        if (posten.wertart != Belegwert::Menge && IsFremdwaehrung(satz))
            return satz.Beanstande("Ausgleichsbuchungen sind nur in der Hauswährung möglich.");
        if (satz.kst == 0) // in no values, so that each import would post all of it again
            return satz.Beanstande("Ausgleichsbuchungen sind nur auf Kostenstellen möglich.");
        const Ref<TKostWJ> wj = m_lauf.Jahr(posten.datum, satz);
        if (!wj) return;
        const std::optional<double> bestand = Bestand(posten, satz, *wj);
        // An unknown balance must not be taken for 0, or the whole amount would be posted on top
        // of what is there.
        if (!bestand) return satz.Beanstande("Der vorhandene Wert konnte nicht ermittelt werden.");
        // If the file says 500 and 300 stand there, 200 are posted, for a transfer -200. If both
        // agree, no voucher is made.
        posten.betrag -= *bestand;
        if (satz.IsUmbuchung()) posten.betrag = -posten.betrag; // what is missing comes from the other side
    }
    if (Gerundet(posten.betrag) != 0) Buche(posten, satz);
}

// An empty currency counts as the home currency.
bool Istwertimport::IsFremdwaehrung(const Importsatz& satz) const {
    return !satz.waehrung.IsEmpty() && !(satz.waehrung == m_lauf.hauswaehrung);
}

// 0 and nullopt differ: 0 means that nothing stands there yet, nullopt that it could not be read,
// and then the caller posts nothing.
std::optional<double> Istwertimport::Bestand(const Posten& posten, const Importsatz& satz, TKostWJ& wj) {
    constexpr std::int32_t nichtsDa = 1;
    Ref<TKostErgebnis> werte;
    const Status gefragt = wj.GetWerteContent()->GetErgebnisWerte(werte.Out(), satz.koa, satz.kst, {});
    if (gefragt == nichtsDa) return 0;
    if (!gefragt.Ok()) return std::nullopt;
    const std::int32_t monat = wj.PeriodeOf(posten.datum).Index();
    Buchungswert::Werte bestand{};
    Status gelesen;
    for (std::int32_t reihe = 0; reihe < TKostElementWerte::Zeilen; ++reihe)
        gelesen |= werte->GetElementWert(bestand[static_cast<std::size_t>(reihe)], reihe, monat);
    if (!gelesen.Ok()) return std::nullopt;
    const double gesamt = WertOf(bestand, posten.wertart);
    return IsNull(satz.belegkonto) ? gesamt : VomKonto(gesamt, posten, satz, wj);
}

// The file has the balance of each account, and several may feed the row. What came from none of them, as by
// hand, counts with the first.
double Istwertimport::VomKonto(double gesamt, const Posten& posten, const Importsatz& satz, TKostWJ& wj) {
    // The accounts of a cost centre are loaded once for each year, when their key is new. From
    // then on Buche adds what it posts.
    const auto [konten, neu] = m_konten.try_emplace({&wj, satz.kst});
    if (neu) konten->second = wj.GetWerteContent()->GetKontowerte(satz.kst);
    const std::int32_t monat = wj.PeriodeOf(posten.datum).Index();
    double eigenes = 0, andere = 0;
    for (const Kontowert& each : konten->second)
        if (each.zeile == satz.koa && each.monat == monat && !IsNull(each.konto))
            (IsGleich(each.konto, satz.belegkonto) ? eigenes : andere) += WertOf(each.werte, posten.wertart);
    const Kontosummen::Ort ort{&wj, satz.koa, satz.kst, monat};
    // The first account to ask stays the first for this place and kind. If 1000 stand there, 400
    // from A, 500 from B and 100 by hand, A as the first gets 1000 - 500 = 500, and B gets 500. A
    // file with 400 for A and 500 for B then posts -100 and nothing, which leaves 900.
    const double erstes = m_erste.try_emplace({ort, posten.wertart}, satz.belegkonto).first->second;
    return IsGleich(erstes, satz.belegkonto) ? gesamt - andere : eigenes;
}

// Makes one voucher and reports through the marks of the record. The checks and the conversion
// stand ahead of GetNew, so that a refusal by them leaves no voucher behind.
void Istwertimport::Buche(const Posten& posten, Importsatz& satz) {
    if (!satz.kst && IsNull(satz.belegkonto))
        return satz.Beanstande(
            "Eine Buchung ohne Kostenstelle braucht ein Konto, nach dem sie verteilt wird.");
    const bool umbuchung = satz.IsUmbuchung();
    const auto art = satz.isUmlage ? TKostBuchungsstapel::Umlagen
                     : umbuchung   ? TKostBuchungsstapel::Umgekehrt
                                   : TKostBuchungsstapel::Erfasst;
    Stapel& stapel = FindStapel({satz.herkunft, art, posten.datum.Monat()}, satz);
    if (!m_lauf.Failure().Ok()) return;
    if (!stapel.belege) {
        // The index of the month counts from 0 and is compared with a number of months: with 3
        // closed ones, index 2 is closed and index 3 is open.
        satz.istGeschlossen = stapel.wj && stapel.wj->MonatOf(posten.datum) < stapel.wj->GeschlosseneMonate();
        return satz.Beanstande("Im " + StrmFmt(posten.datum, 5).Text() + " kann nicht gebucht werden.");
    }

    KostEingabePuffer eingabe(umbuchung, satz.isUmlage);
    eingabe.Herkunft = satz.herkunft;
    // The voucher date falls back on the posting date, and a day of 0 becomes the first of the
    // month.
    eingabe.BelegDatum.Set(satz.belegdatum.IsEmpty() ? posten.datum : satz.belegdatum);
    if (eingabe.BelegDatum.wert.m_bTag == 0) eingabe.BelegDatum.wert.m_bTag = 1;
    eingabe.BelegNr.Set(satz.belegNr);
    satz.isUmlage ? eingabe.KostenArt.Aendere(satz.koa) : eingabe.KostenArt.Set(satz.koa);
    eingabe.Menge.Set(posten.menge);
    eingabe.KostenStelle.Set(satz.kst);
    eingabe.Text.Set(satz.text);
    eingabe.Wertart.Set(posten.wertart);
    if (!IsNull(satz.belegkonto)) {
        eingabe.Konto.Aendere(KontoNummer(satz.belegkonto).Text());
        // Beside a cost type it says where the amount came from. Its own cost type may be another one today.
        if (satz.koa) eingabe.Konto.Remove(Feld::Gesetzt);
    }
    if (umbuchung) {
        // The extension is used for transfers alone, for which the buffer was made with that flag.
        // What the contra side leaves out is taken from the record: cost type 4000 on cost centre
        // 100 with contra cost centre 200 goes against 4000 on 200.
        KostEingabeErweiterung& gegen = *eingabe.pErweiterung;
        satz.gegenKoa ? gegen.GegenKostenArt.Aendere(satz.gegenKoa) : gegen.GegenKostenArt.Set(satz.koa);
        gegen.GegenKostenStelle.Set(satz.gegenKst ? PtString(satz.gegenKst) : PtString(satz.kst));
        gegen.GegenWertart.Set(posten.wertart);
    }
    if (!RechneInWaehrung(posten, eingabe, satz)) return;

    Ref<TKostBelegI> beleg;
    Status gebucht = stapel.belege->GetNew(beleg.Out());
    if (gebucht.Ok()) gebucht = beleg->UpdateEingabe(eingabe);
    if (gebucht.Ok()) gebucht = beleg->BucheGanz(m_lauf.Lauf(*stapel.wj));
    if (m_lauf.ScheitertAnSperre(gebucht)) return;
    // The marks add up over the months. If one of twelve postings fails, the record is both
    // imported and faulty.
    satz.importiert = satz.importiert || gebucht.Ok();
    satz.fehlerhaft = satz.fehlerhaft || !gebucht.Ok();
    if (!m_lauf.format.ausgleichsbuchungen || !gebucht.Ok()) return;
    // The next record may ask for the balance.
    const auto konten = m_konten.find({stapel.wj.Get(), satz.kst});
    const std::int32_t monat = stapel.wj->PeriodeOf(posten.datum).Index();
    // An entry that is not loaded must not be made here. VomKonto loads for a new key only and
    // would take this one posting for all there is.
    if (konten != m_konten.end())
        konten->second.push_back({satz.koa, satz.herkunft, satz.belegkonto, monat,
                                  Buchungswert::Of(beleg->GetRecord(), m_lauf.kreis, monat).Auf({})});
    m_lauf.Speichere(*stapel.wj, satz.kst);
    m_lauf.Speichere(*stapel.wj, static_cast<std::uint32_t>(satz.gegenKst));
}

// On false the record has its reason and nothing may be posted. On true the amount stands either
// in Betrag or, with its currency, in WaehrungsBetrag.
bool Istwertimport::RechneInWaehrung(const Posten& posten, KostEingabePuffer& eingabe,
                                     Importsatz& satz) const {
    const TWaehrung* const waehrung = m_lauf.waehrung.Get();
    const bool isMenge = posten.wertart == Belegwert::Menge || posten.wertart == Belegwert::MengeMalIBL;
    if (satz.waehrung.IsEmpty() || isMenge) {
        eingabe.Flags |= KostEingabePuffer::KeineWaehrung;
        eingabe.Betrag.Set(posten.betrag);
        return true;
    }
    if (!waehrung) {
        satz.Beanstande("Die Hauswährung ist nicht bekannt, " + satz.waehrung +
                        " kann nicht umgerechnet werden.");
        return false;
    }
    Key fremd;
    if (!waehrung->GetWaehrungsIDFromISOCode(satz.waehrung, fremd).Ok()) {
        satz.Beanstande("Die Währung " + satz.waehrung + " ist nicht bekannt.");
        return false;
    }
    double kurs = 0;
    // A rate is entered for currencies without a fixed one. If none is found, the posting goes on
    // and the field stays unset.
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
    // For the name "Mai" and wages the result begins with "Mai LOHN-Import ". IsStapelOf relies on
    // this shape, so both have to change together.
    return bezeichnung + " " + Programm(art.herkunft) + "Import " + StrmFmt(art.monat, 5).Text() +
           (art.art == TKostBuchungsstapel::Umgekehrt ? " Umbuchung"
            : art.art == TKostBuchungsstapel::Umlagen ? " Umlagen"
                                                      : "");
}

bool Istwertimport::IsStapelOf(const PtString& bezeichnung, const KostBuchungsStapel& stapel) {
    // A batch may be stored as Uebergabe although its name was made from another kind. Its stored
    // kind does not tell the ending, so all three are tried.
    constexpr std::array arten{TKostBuchungsstapel::Erfasst, TKostBuchungsstapel::Umgekehrt,
                               TKostBuchungsstapel::Umlagen};
    const PtString& name = stapel.m_ObjektBezeichnung;
    return std::ranges::any_of(arten, [&](TKostBuchungsstapel::Art art) {
        const PtString ende = Stapelname({}, {stapel.m_Herkunft, art, stapel.m_Buchungsdatum.Monat()});
        if (!name.EndsWith(ende)) return false;
        // What stands before the ending is the name of the import. "Mai" recognises "Mai" and
        // "Mai/2", but not "Mai2".
        const PtString import = name.Left(name.Length() - ende.Length());
        return import.Compare(bezeichnung, -1, TextMode::IgnoreCase) == 0 ||
               import.StartsWith(bezeichnung + "/", TextMode::IgnoreCase);
    });
}

// Makes the batch at the first call for its key. A failed attempt stays in the map with null
// `belege`, which callers have to test. The reference stays valid, as std::map does not move its
// entries.
Istwertimport::Stapel& Istwertimport::FindStapel(const Stapelart& art, Importsatz& satz) {
    const auto [found, neu] = m_stapel.try_emplace(art);
    Stapel& stapel = found->second;
    if (!neu) return stapel;
    stapel.wj = m_lauf.Jahr(art.monat, satz);
    if (!stapel.wj) return stapel;
    (void)m_lauf.ScheitertAnSperre(LegeStapelAn(art, *stapel.wj, stapel.belege));
    return stapel;
}

Status Istwertimport::EntferneLeereStapel() {
    Status removed;
    for (const auto& [art, stapel] : m_stapel)
        if (stapel.belege && stapel.belege->GetNum() == 0)
            removed |= stapel.belege->GetBuchungsstapel().GetRecord().Delete();
    return removed;
}

Status Istwertimport::LegeStapelAn(const Stapelart& art, TKostWJ& wj, Ref<TKostBuchBelege>& out) const {
    // Such batches are stored as Uebergabe, but the name below still comes from `art`, so that a
    // transfer keeps its ending.
    const bool isUebergabe = m_systembuchungen && art.art != TKostBuchungsstapel::Umlagen;
    const auto stapelart = isUebergabe ? TKostBuchungsstapel::Uebergabe : art.art;
    Ref<TKostBuchungsstapel> stapel;
    const Status made = TKostBuchungsstapelWJ(wj, TKostBuchungsstapelWJ::Keine)
                            .LegeStapelAn(stapel.Out(), {Stapelname(m_bezeichnung, art),
                                                         wj.PeriodeOf(art.monat), stapelart, art.herkunft});
    if (made.Ok()) out = MakeRef<TKostBuchBelege>(*stapel);
    return made;
}

} // namespace zerna

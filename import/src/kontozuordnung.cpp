/*
 * Settles the currency of a record, the program it comes from and, by its account, the cost type.
 * Uebernimm branches by the name of the program, and OrdneZu looks the account up and rejects the
 * record if it finds nothing. Whether `belegkonto` stays set decides later if the voucher names an
 * account.
 */
#include "kontozuordnung.h"

#include "corestore/kontonummer.h"
#include "postings/eingabepuffer.h"

inline namespace zerna {

using namespace imports;

void Kontozuordnung::Uebernimm(Importsatz& satz) {
    const Buchungsformat& format = m_lauf.format;
    if (satz.waehrung.IsEmpty()) satz.waehrung = format.waehrung;
    const PtString& waehrung = satz.waehrung.IsEmpty() ? m_lauf.hauswaehrung : satz.waehrung;
    // This needs both currencies to be known: EUR behind the amount of a USD record rejects it.
    if (!satz.betragswaehrung.IsEmpty() && !waehrung.IsEmpty() && !(satz.betragswaehrung == waehrung))
        satz.Verwirf("Hinter dem Betrag steht " + satz.betragswaehrung + ", der Datensatz ist in " +
                     waehrung + ".");
    satz.belegkonto = satz.konto;
    // The column of the record comes before the setting of the format, and case does not matter.
    const PtString programm = (satz.integration.IsEmpty() ? format.fremdsystem : satz.integration).ToUpper();
    const std::uint32_t konto = KontoNummer(satz.konto).ToUInt32();
    if (programm == "FIBU") {
        satz.herkunft = Fibu;
        OrdneZu(satz, 0, "Fibukonto ");
    } else if (programm == "LOHN") {
        satz.herkunft = Lohn;
        if (!m_lauf.kreis.IsPersNr()) satz.belegNr = "1"; // nobody's wage is to be seen
        if (m_lauf.kreis.IsKavsLohn())
            OrdneZu(satz, 1, "Lohnart ");
        else if (satz.koa == 0)
            satz.koa = konto;
    } else if (programm == "EXTERN") {
        OrdneZu(satz, 2, "Externnummer ");
        satz.belegkonto = 0; // it is no account of the financial accounting
    } else if (programm == "KANZLEI") {
        satz.herkunft = Kanzlei;
        OrdneZu(satz, 3, "");
    } else if (programm == "KOST" && satz.koa == 0) {
        // Here the number is the cost type itself, so the voucher names no account.
        satz.koa = konto;
        satz.belegkonto = 0;
    } else if (satz.koa == 0 && !IsNull(satz.konto)) {
        // As for an account that is entered by hand, which is refused there if it has none.
        (void)m_konten.GetZeilenNummer(satz.koa, satz.konto, 0, 0, -1, 0);
    }
}

// Without an account the cost type from the file stays. With one, the cost type that is found
// replaces it.
void Kontozuordnung::OrdneZu(Importsatz& satz, std::int32_t quelle, const char* was) {
    if (IsNull(satz.konto)) return;
    std::uint32_t zeile = 0;
    if (m_konten.GetZeilenNummer(zeile, satz.konto, satz.unterkonto, quelle, satz.buchungsarten, 0).Ok()) {
        satz.koa = zeile;
        return;
    }
    const PtString unterkonto =
        satz.unterkonto > 0.001 ? " mit Unterkonto " + KontoNummer(satz.unterkonto).Text() : PtString();
    satz.Verwirf(PtString("Für ") + was + KontoNummer(satz.konto).Text() + unterkonto +
                 " wurde keine Zuordnung zu einer Kostenart getroffen.");
}

} // namespace zerna

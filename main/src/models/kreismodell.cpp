// How a unit is made like a model of the accounting firm or an evaluation scheme, and later brought into line
// with it.
#include "fwcore/progress.h"
#include "gesamtlauf.h"
#include "kreiselemente.h"
#include "models/bwazeilen.h"
#include "objectdb/readfailure.h"
#include "project/basiskostkreis.h"
#include "reportdefs/auswertung.h"

#include <algorithm>

inline namespace zerna {

using namespace models;

namespace {

// Stored in the record as text. GetBasisModell takes only the first for a scheme, and whatever
// else it finds for a model.
constexpr const char *ausSchema = "Basis:BWA", *ausModell = "Basis:Kost";

// Ties each section to the bit of `teile` that asks for it and to the message for its failure.
// CopyData finds entries by the address of the section and uses the result at once, so a section
// that FuerAlle hands out needs an entry here. Categories and cost centres share one bit and are
// copied together.
constexpr struct {
    const Abschnitt& abschnitt;
    std::uint32_t teil;
    const char* fehler;
} kopien[] = {
    {kategorienstamm, TBasisKostKreis::KopiereStellen,
     "Fehler beim Kopieren der Kategorienverwaltung der Kostenstellen/Kostenträger."},
    {stellenstamm, TBasisKostKreis::KopiereStellen, "Fehler beim Kopieren der Kostenstellen/Kostenträger."},
    {zeilenstamm, TBasisKostKreis::KopiereZeilen, "Fehler beim Kopieren der Zeilen!"},
    {verteilungsstamm, TBasisKostKreis::KopiereVerteilungen, "Fehler beim Kopieren der Verteilungen!"},
    {auswertungsstamm, TBasisKostKreis::KopiereAuswertungen, "Fehler beim Kopieren der Auswertungen!"},
};

// Hands the status through unchanged, so it can wrap a step. Stopped passes without a message, as
// it is no error.
Status NenneFehler(Status copied, const char* fehler) {
    if (copied.Ok() || copied == Status::Stopped) return copied;
    GetMessageQueue().Error() << "Der Kostkreis konnte nicht vollständig kopiert werden!";
    GetMessageQueue().Error() << fehler;
    return copied;
}

} // namespace

std::uint32_t TBasisKostKreis::GetModellNr() const {
    // Without a model the number is 0, and GetModellBez answers an empty text.
    const KostKreis* const modell = FindModell();
    return modell ? modell->m_ulIsModell : 0;
}
PtString TBasisKostKreis::GetModellBez() const {
    const KostKreis* const modell = FindModell();
    return modell ? modell->m_strBezeichnung : PtString();
}

Status TBasisKostKreis::GetBasisModell(bool& schema, std::uint32_t& version) const {
    schema = Read(&KostKreis::m_strBasisModell) == ausSchema;
    version = Read(&KostKreis::m_ulModellVersion);
    return m_record ? Status::Done : Status::Failed;
}
Status TBasisKostKreis::SetBasisModell(bool schema, std::uint32_t version) {
    const Status gesetzt[] = {SetModell(PtString(schema ? ausSchema : ausModell)), SetModellVersion(version)};
    return std::ranges::any_of(gesetzt, &Status::Ok) ? Status::Done : Status::Failed;
}

Status TBasisKostKreis::CopyData(TBasisKostKreis& modell, std::uint32_t teile) {
    if (!m_record || !modell.m_record) return Status::Failed;
    return AlsGanzes(*this, [&](Stammlauf& lauf) {
        // Has to succeed before the first setting is changed.
        if (const Status ready = lauf.BereitFuerKopie("der Einstellungen", true); !ready.Ok()) return ready;
        KopiereEinstellungen(*this, {Einstellung, Zusatz}, modell);
        Status copied = FuerAlle(*this, "Kopiere", [&](const Abschnitt& abschnitt) {
            const auto* const kopie =
                std::ranges::find(kopien, &abschnitt, [](const auto& each) { return &each.abschnitt; });
            // A section that wasn't asked for, or that the unit may not change, counts as done.
            // With `teile` at KopiereZeilen alone, only the rows are copied, while the settings
            // above go over in either case.
            if (!(teile & kopie->teil) || !DarfAendern(*this, abschnitt)) return Status();
            return NenneFehler(abschnitt.kopiere(lauf, modell), kopie->fehler);
        });
        // The reference to a row is looked up in the unit, so it can follow only after the rows.
        // They are there if they were just copied, or if the unit shares them. The area below
        // depends on the cost centres in the same way.
        if (teile & KopiereZeilen || IsGlobalStamm(StammZeilen))
            KopiereEinstellungen(*this, {Zeilenbezug}, modell);
        if (teile & KopiereStellen || IsGlobalStamm(StammKostenstellen))
            KopiereEinstellungen(*this, {Stellenbezug}, modell);
        return copied |= AnswerFailedReadOf(*modell.GetMandantBase());
    });
}

Status TBasisKostKreis::UpdateData(TBasisKostKreis& modell, std::uint32_t flags, bool nurPruefen) {
    if (!m_record || !modell.m_record) return Status::Failed;
    const LogGroup zusammen;
    // Only a real alignment drops the accounts, and the other flags stay in force. A mere check
    // keeps the flag and goes on to compare.
    if (!nurPruefen && flags & Abgleich::Konten &&
        IsKontozuordnungFeinsteuerung() != modell.IsKontozuordnungFeinsteuerung()) {
        GetMessageQueue().Error() << "Ein Abgleich der Kontensteuerung ist nicht möglich. Die Option der "
                                     "Feinsteuerung der Konten (Firmenstamm) ist unterschiedlich.";
        flags &= ~std::uint32_t{Abgleich::Konten};
    }
    // Both modes run the same steps. `nurPruefen` picks the frame around them and is also handed
    // to each section, so the two have to agree.
    return (nurPruefen ? NurLesend : AlsGanzes)(*this, [&](Stammlauf& lauf) {
        const char* const was = nurPruefen ? "Vergleiche" : "Berichtige";
        Status done = FuerEigene(*this, was, [&](const Abschnitt& abschnitt) {
            return abschnitt.gleicheAb(lauf, modell, flags, nurPruefen);
        });
        return done |= AnswerFailedReadOf(*modell.GetMandantBase());
    });
}

Status TBasisKostKreis::CopyData(TAbstractBWA& schema) {
    // Rows that may not be changed are a failure here, whereas UpdateData below answers Done for
    // them.
    if (!m_record || !DarfAendern(*this, zeilenstamm)) return Status::Failed;
    const ProgressScope anzeige("Modell kopieren");
    return AlsGanzes(*this, [&](Stammlauf& lauf) {
        Status copied = NenneFehler(models::KopiereZeilen(lauf, schema), "Fehler beim Kopieren der Zeilen!");
        // The steps build on each other: account ranges follow only when the rows are in, and
        // evaluations only when both are.
        if (copied.Ok())
            copied = NenneFehler(lauf.konten.CreateCopy(schema), "Fehler beim Kopieren der Kontenbereiche!");
        if (!copied.Ok()) return copied;
        return NenneFehler(TKostAuswertungen(*this).CreateCopy(schema),
                           "Fehler beim Kopieren der Auswertungen!");
    });
}

Status TBasisKostKreis::UpdateData(TAbstractBWA& schema, std::uint32_t flags, bool nurPruefen) {
    if (!m_record) return Status::Failed;
    // Comes before the choice of mode, so such a unit isn't even compared.
    if (!DarfAendern(*this, zeilenstamm)) return Status::Done;
    const ProgressScope anzeige(nurPruefen ? "BWA prüfen" : "BWA abgleichen");
    return (nurPruefen ? NurLesend : AlsGanzes)(*this, [&](Stammlauf& lauf) {
        const Status aligned = GleicheZeilenAb(lauf, schema, flags, nurPruefen);
        // The account ranges are copied anew only after a real alignment that succeeded. A check
        // ends with the result for the rows.
        return aligned.Ok() && !nurPruefen ? lauf.konten.CreateCopy(schema) : aligned;
    });
}

} // namespace zerna

/*
 * Stores money data of a unit (bank connections with their limits, weekly transactions, key
 * figures, corrections) as records behind typed lists. Each list is given a function that tells
 * the place of its records, and creating a record means passing a function that fills in its key
 * fields. Amounts that have no column of their own are kept as text: the credit limit in the
 * property map, transactions as "Target:" and "Value:" pairs.
 */
#include "liquidity/cash.h"

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/numbers.h"

#include <cmath>

inline namespace zerna {

namespace {

// Money is a unit's own, also when it shares its rows.
std::function<Stammort()> BeimKreis(const TBasisKostKreis& kreis) {
    // The unit is captured by reference and asked again at each call, so it has to outlive the
    // list that holds this function.
    return [&kreis] { return Stammort{kreis.GetMandantBase(), kreis.TopfId()}; };
}

// What stands behind a word, on to the end of the text.
PtString Hinter(const PtString& text, const PtString& wort) {
    const std::int32_t at = text.Find(wort);
    // Cuts nothing off at the next semicolon: of "Target:7;Value:12.50" the word "Target:" leaves
    // "7;Value:12.50", and the conversion to a number has to stop at the semicolon. A missing word
    // gives an empty text.
    return at < 0 ? PtString() : text.Mid(at + wort.Length());
}

} // namespace

// --- bank connections

double TKostBankverbindung::GetKreditlimit() const {
    return AtofC(Read(&KostBankVerbindung::m_mapPropDataExt).Text(Kreditlimit).Utf8());
}

void TKostBankverbindung::SetKreditlimit(double limit) {
    if (m_record) m_record->m_mapPropDataExt.Set(Kreditlimit, ConvertFTOA(limit));
}

void TKostBankverbindung::SetDefaultBank(bool an) {
    // The bit is cleared first and set again only if wanted, so the other flags keep their state.
    const std::uint32_t andere = Read(&KostBankVerbindung::m_ulFlags) & ~Standardbank;
    Write(&KostBankVerbindung::m_ulFlags, an ? andere | Standardbank : andere);
}

TKostCashKontenVerwaltung::TKostCashKontenVerwaltung(TBasisKostKreis& kreis)
    : TCashListe(BeimKreis(kreis)) {}

Status TKostCashKontenVerwaltung::Get(TKostBankverbindung*& out, std::uint32_t nummer) {
    const Status found = TCashListe::Get(out, nummer);
    // Even on failure the caller gets an object, one without a stored record behind it, so only
    // the status tells whether the number was found.
    if (!found.Ok()) out = MakeRef<TKostBankverbindung>().Release();
    return found;
}

Status TKostCashKontenVerwaltung::CreateBankverbindung(TKostBankverbindung*& out, std::uint32_t nummer,
                                                       const PtString& name) {
    return Create(out, [&](KostBankVerbindung& record) {
        record.m_ulNummer = nummer;
        record.m_strBezeichnung = name;
    });
}

// --- weeks

Status TKostCashKW::GetTransaktionen(std::vector<BankTransaktion>& out) const {
    constexpr double kleinsterWert = 0.001;
    for (const auto& [nummer, text] : m_record->m_setTransaktionen) {
        const double wert = AtofC(Hinter(text, "Value:").Utf8());
        // Adds to what out already holds. Amounts between -0.001 and 0.001 are left out, and so is
        // a text without "Value:".
        if (std::abs(wert) >= kleinsterWert) out.push_back({nummer, Hinter(text, "Target:").ToInt(), wert});
    }
    return Status::Done;
}

Status TKostCashKW::SetTransaktionen(const std::vector<BankTransaktion>& transaktionen) {
    // Replaces the whole set. The value goes last because GetTransaktionen reads from the word to
    // the end of the text.
    m_record->m_setTransaktionen.clear();
    for (const auto& [nummer, ziel, wert] : transaktionen)
        m_record->m_setTransaktionen.push_back(
            {nummer, "Target:" + PtString(ziel) + ";Value:" + Fest(wert, 2)});
    return Status::Done;
}

// Unlike BeimKreis, the place is worked out once, here, and the function returns that copy.
TKostCashKalenderwochen::TKostCashKalenderwochen(const TKostWJ& wj)
    : TCashListe([ort = Stammort{&wj.GetRecord()->Base(), wj.TopfId()}] { return ort; }) {}

Status TKostCashKalenderwochen::CreateKw(TKostCashKW*& out, std::uint32_t nummer) {
    return Create(out, [&](KostCashKW& record) { record.m_ulNummer = nummer; });
}

// --- key figures and corrections

TKostCashKennzahlen::TKostCashKennzahlen(TBasisKostKreis& kreis)
    : TCashListe(BeimKreis(kreis)) {}

Status TKostCashKennzahlen::CreateKennzahl(TKostCashKennzahl*& out, std::uint32_t nummer) {
    return Create(out, [&](KostCashKW& record) { record.m_ulNummer = nummer; });
}

TKostCashExtended::TKostCashExtended(const TKostKreis& kreis)
    : TCashListe(BeimKreis(kreis)) {}

// Gives the existing record if there is one, so calling it again makes no second. out stays null
// until the unit of work is committed.
Status TKostCashExtended::Create(TKostCashKorrektur*& out) {
    out = nullptr;
    PtBase* const base = Ort().base;
    if (!base) return Status::Failed;
    UnitOfWork unit(*base); // nobody else makes them
    Ref<TKostCashKorrektur> korrekturen;
    Status created = GetNum() > 0 ? Get(korrekturen.Out())
                                  : TCashListe::Create(korrekturen.Out(), [](KostCashExtended&) {});
    if (created.Ok()) created = unit.Commit();
    if (created.Ok()) out = korrekturen.Release();
    return created;
}

Status TKostCashExtended::Get(TKostCashKorrektur*& out) {
    out = nullptr;
    const std::vector<Ref<KostCashExtended>>& alle = Alle();
    // Exactly one record is expected. With none or several there is no telling which one counts,
    // so both fail.
    if (alle.size() != 1) return Status::Failed;
    out = MakeRef<TKostCashKorrektur>(*alle.front()).Release();
    return Status::Done;
}

} // namespace zerna

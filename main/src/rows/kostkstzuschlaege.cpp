/*
 * Manages surcharge rates that apply to an interval of cost centres within one row. Each entry
 * holds row, first and last cost centre and rate; its setters hand their change to the list, which
 * moves the entry as a whole. The list answers which rate or which row covers a cost centre, and
 * it creates, joins, widens, copies and deletes entries. Queries load the list through Read first
 * and give 0 if that fails.
 */
#include "rows/kostkstzuschlaege.h"

#include "rows/kostart.h"

inline namespace zerna {

// The three setters pass on the two values they do not change, so the list receives the complete
// interval and rate. Without a list they fail and change nothing.
Status TKostKStZuschlag::SetKStVon(std::uint32_t kst, TKostKStZuschlaege* zuschlaege) {
    return zuschlaege ? zuschlaege->Set(*this, kst, GetKStBis(), GetZuschlag()) : Status(Status::Failed);
}
Status TKostKStZuschlag::SetKStBis(std::uint32_t kst, TKostKStZuschlaege* zuschlaege) {
    return zuschlaege ? zuschlaege->Set(*this, GetKStVon(), kst, GetZuschlag()) : Status(Status::Failed);
}
Status TKostKStZuschlag::SetZuschlag(double prozent, TKostKStZuschlaege* zuschlaege) {
    return zuschlaege ? zuschlaege->Set(*this, GetKStVon(), GetKStBis(), prozent) : Status(Status::Failed);
}

void TKostKStZuschlag::MeldeUeberschneidung(const KostKStZuschlag& neu, const KostKStZuschlag& andere) {
    GetMessageQueue().Error() << "Der KSt-Zuschlag " << neu.m_ulKStVon << " - " << neu.m_ulKStBis
                              << " kann nicht in Kostenart " << neu.m_ulNummer
                              << " angelegt werden, da eine Intervallüberschneidung mit Kostenart "
                              << andere.m_ulNummer << ", Intervall: " << andere.m_ulKStVon << " - "
                              << andere.m_ulKStBis << ", vorliegt.";
}

Status TKostKStZuschlaege::Set(TKostKStZuschlag& zuschlag, std::uint32_t von, std::uint32_t bis,
                               double prozent) {
    // The rate is set in the callback that Move applies to the record, so limits and rate change
    // in one operation.
    return Move(zuschlag, von, bis, [&](KostKStZuschlag& record) { record.m_dZuschlag = prozent; });
}

double TKostKStZuschlaege::GetZuschlag(std::uint32_t zeile, std::uint32_t kst) {
    double prozent = 0;
    // Row 0 and cost centre 0 have no rate. The 0 returned here makes TKostArt::GetUeberZuschlag
    // use the general rate of the row.
    if (!zeile || !kst || !Read().Ok()) return prozent;
    // A single cost centre is looked up as an interval of length one; should several entries touch
    // it, the last one counts.
    for (const Eintrag& eintrag : Beruehrte(Strecke(zeile, kst, kst)))
        prozent = eintrag.objekt->GetZuschlag();
    return prozent;
}

std::uint32_t TKostKStZuschlaege::IsFreeFirst(std::uint32_t kst) {
    std::uint32_t zeile = 0;
    if (!Read().Ok()) return zeile;
    for (const Eintrag& eintrag : m_alle)
        if (eintrag.von <= kst && kst <= eintrag.bis) zeile = eintrag.Zeile();
    return zeile;
}

Status TKostKStZuschlaege::CreateKStZuschlag(std::uint32_t zeile, std::uint32_t von, std::uint32_t bis,
                                             double prozent, TKostKStZuschlag*& out) {
    return Create(out, true, [&](KostKStZuschlag& neu) {
        neu.m_ulNummer = zeile;
        neu.m_ulKStVon = von;
        neu.m_ulKStBis = bis;
        neu.m_dZuschlag = prozent;
    });
}

Status TKostKStZuschlaege::CreateKStZuschlag(const TKostArt* art, std::uint32_t von, std::uint32_t bis,
                                             double prozent, TKostKStZuschlag*& out) {
    // A missing row is passed on as number 0.
    return CreateKStZuschlag(art ? art->GetNummer() : 0, von, bis, prozent, out);
}

Status TKostKStZuschlaege::Verdichte(std::uint32_t zeile) {
    std::vector<Ref<TKostKStZuschlag>> bisherige;
    // The entries are fetched before the merge because their state afterwards shows whether
    // anything was joined.
    const Status read = GetListByNumber(zeile, bisherige);
    if (!read.Ok() || bisherige.empty()) return read;
    const Status merged = Merge([&](const TKostKStZuschlag& a, const TKostKStZuschlag& b) {
        // Entries are joined when the first belongs to this row and both rates agree.
        return a.GetKoANr() == zeile && IsGleich(a.GetZuschlag(), b.GetZuschlag());
    });
    // If 100 - 199 and 200 - 299 with the same rate become one, a former record is no longer
    // stored. Where all still are, nothing was joined, and Failed says so although the merge
    // itself went well.
    const bool isUnchanged = std::ranges::all_of(
        bisherige, [](const auto& zuschlag) { return zuschlag->GetRecord()->IsStored(); });
    return merged.Ok() && isUnchanged ? Status(Status::Failed) : merged;
}

Status TKostKStZuschlaege::ConvertKStZuschlaege(std::int32_t faktor, bool melden) {
    // The condition accepts each entry, so the factor applies across all rows.
    return Widen(faktor, melden, [](const Eintrag&) { return true; });
}

Status TKostKStZuschlaege::CreateCopy(TKostKStZuschlaege* quelle) {
    if (!quelle) return Status::Failed;
    if (const Status read = quelle->Read(); !read.Ok()) return read;
    // A copy of the entries is walked, so the loop does not depend on the source list while new
    // entries are created.
    const Menge andere = quelle->m_alle;
    const LogGroup zusammen;
    return ChangeEach([&] {
        Status result;
        for (const Eintrag& eintrag : andere) {
            const TKostKStZuschlag& zuschlag = *eintrag.objekt;
            Ref<TKostKStZuschlag> neu;
            // Results are accumulated, so one entry that cannot be created does not keep the
            // following ones from being tried.
            result |= CreateKStZuschlag(zuschlag.GetKoANr(), zuschlag.GetKStVon(), zuschlag.GetKStBis(),
                                        zuschlag.GetZuschlag(), neu.Out());
        }
        return result;
    });
}

Status TKostKStZuschlaege::DeleteZuschlaegePerNummer(std::uint32_t zeile, TransKontext*) {
    return DeleteOf(zeile);
}

} // namespace zerna

/*
 * Assigns stretches of accounts, kept apart by source, to cost type rows, either for a whole unit
 * or for a fiscal year that has ranges of its own. A range holds its fine control (kinds of
 * postings, sub-accounts) in m_fein and turns it into the XML text of its record when that is to
 * be written. Lookups walk the ranges that touch a stretch, and free accounts are found as the
 * gaps between them. Edits run inside Change, where alignments delete before they create, and
 * copying and moving also mark the rows that receive ranges as changed.
 */
#include "rows/kontenbereiche.h"

#include "fwcore/abstractbwa.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "rows/kostart.h"
#include "utilbox/strmfmt.h"

#include <set>

inline namespace zerna {

namespace {

// The source number is the index into the table, so the order of the texts matters. Numbers
// outside it give an empty text.
PtString QuelleText(std::int32_t quelle) {
    constexpr const char* texte[] = {"FIBU", "LOHN", "EXTERN", "KANZLEI"};
    return quelle >= 0 && quelle < std::ssize(texte) ? texte[quelle] : "";
}

// The intervals of a list such as "100; 200-210", ascending.
std::vector<Strecke> Unterkonten(const PtString& liste) {
    std::vector<Strecke> intervalle;
    std::string_view rest = liste.Utf8();
    // A "-" only extends a number that began an interval itself: "100-200-300" gives 100-200 and
    // 300. Blanks keep both flags, so "200 - 210" is one interval, while "100 200" gives two.
    bool canGoOn = false, goesOn = false; // the last number, with a "-" behind it
    while (!rest.empty()) {
        const std::size_t ende = std::min(rest.find_first_of(" \t\r\n,;-"), rest.size());
        PtString ziffern;
        // Characters other than digits are dropped from a piece, and a piece without digits names
        // no number.
        for (const char& c : rest.substr(0, ende))
            if (c >= '0' && c <= '9') ziffern += std::string_view(&c, 1);
        if (!ziffern.IsEmpty()) {
            const double nummer = ziffern.ToDouble();
            if (goesOn)
                intervalle.back().bis = nummer;
            else
                intervalle.push_back({0, nummer, nummer});
            // After a number that closed an interval this becomes false, so that a further "-"
            // can't stretch the interval again.
            canGoOn = !std::exchange(goesOn, false);
        }
        // The end of the text counts as a separator, which closes the last entry.
        const char trenner = ende < rest.size() ? rest[ende] : ';';
        if (trenner == '-') goesOn = canGoOn;
        if (trenner == ',' || trenner == ';' || trenner == '\n') canGoOn = goesOn = false;
        // At the last piece ende equals the size, and remove_prefix must not go beyond it.
        rest.remove_prefix(std::min(ende + 1, rest.size()));
    }
    // 0 at the end names nothing.
    if (!intervalle.empty() && intervalle.back().bis == 0) intervalle.pop_back();
    // Sorting has to come after the 0 is dropped: that is the entry written last, and sorting
    // would move it to the front.
    std::ranges::stable_sort(intervalle, {}, &Strecke::von);
    return intervalle;
}

} // namespace

// --- one range

TKontenbereich::TKontenbereich(KostKontenbereich& record)
    : TIntervall(record) {
    QZXMLTree extra;
    // When the stored text can't be read, m_fein keeps its initial values and Extra hands the
    // stored text back unchanged, so that saving doesn't overwrite it.
    m_unlesbar =
        !extra.ReadStored(record.m_Extra, "Die Feinsteuerung der Konten ab " + PtString(GetVon())).Ok();
    if (m_unlesbar) return;
    // Entries that are missing mean no restriction: debit, credit and opening balance count, and
    // the range isn't limited to sub-accounts.
    SetSoll(extra.GetInt("soll", 1));
    SetHaben(extra.GetInt("haben", 1));
    SetAnfangsBestand(extra.GetInt("anfangsbestand", 1));
    SetMitUnterKonten(extra.GetInt("mitunterkonten", 0));
    SetUnterKonten(extra.Get("unterkonten"));
}

PtString TKontenbereich::GetText() const {
    return QuelleText(GetIKz()) + " " + GetVon() + " - " + GetBis();
}

// Gives the text to store for the fine control: the old one if it was unreadable, an empty one if
// m_fein has its default values, otherwise the XML. In the last case it also rewrites the list of
// sub-accounts in m_fein in its compressed form.
PtString TKontenbereich::Extra() {
    if (m_unlesbar) return m_record->m_Extra;
    PtString text;
    if (m_fein == Feinsteuerung()) return text;
    CompressUnterKonten();
    QZXMLTree extra;
    QZXMLItem& root = *extra.GetRootItem();
    root.AddItem("soll", GetSoll());
    root.AddItem("haben", GetHaben());
    root.AddItem("anfangsbestand", GetAnfangsBestand());
    root.AddItem("mitunterkonten", GetMitUnterKonten());
    root.AddItem("unterkonten", GetUnterKonten());
    (void)extra.WriteText(text);
    return text;
}

Status TKontenbereich::SaveDBObj(TransKontext*) {
    // Accounts that are free belong to nobody.
    if (!GetKlaNr() || !IsLocked(m_record.Get())) return Status::Failed;
    // The setters change m_fein and not the record, so the text has to be built before the record
    // is saved.
    m_record->m_Extra = Extra();
    return SaveRecord(m_record.Get());
}

// Both setters move one end and keep the other. The collection does the move, so without one they
// fail and leave the range as it is.
Status TKontenbereich::SetVon(double konto, TKontenbereiche* bereiche) {
    return bereiche ? bereiche->SetGrenzen(*this, konto, GetBis()) : Status(Status::Failed);
}
Status TKontenbereich::SetBis(double konto, TKontenbereiche* bereiche) {
    return bereiche ? bereiche->SetGrenzen(*this, GetVon(), konto) : Status(Status::Failed);
}
// Sends the present ends through SetGrenzen once more, so that the range passes through the same
// steps as one that is moved.
Status TKontenbereich::ValidateBereich(TKontenbereiche* bereiche) {
    return bereiche ? bereiche->Validate(this) : Status(Status::Failed);
}

// Both ends of an interval belong to it. An empty list contains nothing, and whether the range is
// limited to sub-accounts at all is up to the caller to check.
bool TKontenbereich::ContainsUnterKonto(double unterkonto) const {
    return std::ranges::any_of(Unterkonten(m_fein.unterkonten), [&](const Strecke& intervall) {
        return intervall.von <= unterkonto && unterkonto <= intervall.bis;
    });
}

// Gives 1 if the lists share a sub-account and 0 if they don't or if both texts are empty. If just
// one is empty, or a list names no number, the result is -1.
std::int32_t TKontenbereich::CompareUnterKonten(const PtString& liste) const {
    if (m_fein.unterkonten.IsEmpty() && liste.IsEmpty()) return 0;
    const std::vector<Strecke> eigene = Unterkonten(m_fein.unterkonten), andere = Unterkonten(liste);
    if (eigene.empty() || andere.empty()) return -1;
    return std::ranges::any_of(eigene, [&](const Strecke& a) {
        // Two intervals overlap when each begins no later than the other ends: 100-200 and 200-300
        // share 200, while 100-199 and 200-300 share nothing.
        return std::ranges::any_of(andere,
                                   [&](const Strecke& b) { return a.von <= b.bis && b.von <= a.bis; });
    });
}

// Joins intervals that overlap or follow each other directly: "100; 101-105; 103-110; 200" becomes
// "100-110; 200; ". The separator at the end does no harm when the text is read again. A single
// interval stays as it was typed, and a list that names nothing becomes empty.
void TKontenbereich::CompressUnterKonten() {
    const std::vector<Strecke> intervalle = Unterkonten(m_fein.unterkonten);
    if (intervalle.size() == 1) return;
    std::vector<Strecke> ohneLuecken;
    for (const Strecke& intervall : intervalle) {
        // Sub-accounts are whole numbers, so an interval that begins at the end of the previous
        // one plus 1 leaves no gap.
        if (ohneLuecken.empty() || intervall.von > ohneLuecken.back().bis + 1)
            ohneLuecken.push_back(intervall);
        else
            ohneLuecken.back().bis = std::max(ohneLuecken.back().bis, intervall.bis);
    }
    m_fein.unterkonten = {};
    for (const Strecke& intervall : ohneLuecken) {
        m_fein.unterkonten += intervall.von;
        if (intervall.bis > intervall.von) m_fein.unterkonten += PtString("-") + intervall.bis;
        m_fein.unterkonten += "; ";
    }
}

void TKontenbereich::MeldeUeberschneidung(const KostKontenbereich& neu, const KostKontenbereich& andere) {
    GetMessageQueue().Error() << "Die Kostenartenzuordnung für Kostenart " << neu.m_ulNummer
                              << " Kontenbereich: " << QuelleText(neu.m_nIntegrationsKz) << " "
                              << neu.m_dKontoVon << " - " << neu.m_dKontoBis
                              << " wurde nicht angelegt. Eine Überschneidung mit Kostenart "
                              << andere.m_ulNummer << " verhinderte die Anlage.";
}

// Ranges on the same accounts get along if they have no kind of posting in common. Otherwise they
// clash if both take whole accounts or if their lists overlap. A whole range without a list and
// one for sub-accounts may stand together, as the comparison never gives 1 for them;
// GetZeilenNummer then decides between them.
bool TKontenbereich::Widerspricht(const TKontenbereich& andere) const {
    if (!(m_fein.arten & andere.m_fein.arten)) return false;
    const bool beideGanz = !m_fein.mitUnterkonten && !andere.m_fein.mitUnterkonten;
    return beideGanz || andere.CompareUnterKonten(m_fein.unterkonten) == 1;
}

// --- the ranges of a unit or a fiscal year

void TKontenbereiche::SetWjIndex(std::int32_t position) {
    // Without a year the ranges of the unit apply. That is so for units that aren't a TKostKreis,
    // for positions without a year, and for years that have no ranges of their own, which is why
    // m_wj is cleared again below.
    m_wj.Clear();
    if (auto* const kreis = dynamic_cast<TKostKreis*>(&m_kreis)) (void)kreis->GetKostWJ(position, m_wj.Out());
    if (!HatEigene()) m_wj.Clear();
}

PtString TKontenbereiche::Zeitraum() const {
    if (!HatEigene()) return {};
    return StrmFmt(m_wj->GetBeginn(), 7).Text() + "-" + StrmFmt(m_wj->GetEnde(), 7).Text();
}

// Finds the row for one account or, if bisKonto is greater, for a stretch. Done comes with a row
// and Failed with 0. Without fine control the result is 1, also with row 0, if the stretch belongs
// to several rows: with 100-150 in row 5 and 151-200 in row 6, asking for 140-160 gives 1.
Status TKontenbereiche::GetZeilenNummer(std::uint32_t& zeile, double konto, double unterkonto,
                                        std::int32_t quelle, std::int32_t arten, double bisKonto) {
    zeile = 0;
    if (const Status read = Read(); !read.Ok()) return read;
    // A bisKonto of 0, or one below konto, leaves a single account.
    const Strecke konten(quelle, konto, std::max(konto, bisKonto));
    const bool isInterval = !IsGleich(konten.von, konten.bis);
    if (!IsFeinSteuerung()) {
        // Touching is enough here: if 100-150 is the only range, 140-170 still finds its row.
        // Under fine control a range has to contain the whole stretch.
        for (const Eintrag& bereich : Beruehrte(konten)) {
            if (isInterval && zeile && zeile != bereich.Zeile()) {
                zeile = 0;
                return 1;
            }
            zeile = bereich.Zeile();
        }
        return zeile ? Status::Done : Status::Failed;
    }

    // A range for some sub-accounts goes first, then the latest one. Without sub-account an unrestricted
    // range goes before those that only take some kinds of postings.
    const bool isHauptkonto = IsGleich(unterkonto, 0);
    // Set once an unrestricted range is found for a query without sub-account. From then on
    // restricted ranges are passed over, and only a later unrestricted one can replace the row.
    // With a sub-account it stays false, so that ranges for certain kinds or sub-accounts can
    // still win.
    bool isSettled = false;
    for (const Eintrag& eintrag : Beruehrte(konten)) {
        const TKontenbereich& bereich = *eintrag.objekt;
        if (IsGroesser(eintrag.von, konten.von) || IsKleiner(eintrag.bis, konten.bis)) continue;
        if (bereich.IsUneingeschraenkt()) {
            zeile = eintrag.Zeile();
            isSettled = isHauptkonto;
        } else if (!isSettled && bereich.Fein().arten & arten) {
            // One common kind of posting is enough to get here. A range with a matching
            // sub-account ends the search at once, whereas one limited only by kinds can still be
            // replaced by a later range.
            const bool mitUnterkonten = bereich.GetMitUnterKonten();
            if (mitUnterkonten && !bereich.ContainsUnterKonto(unterkonto)) continue;
            zeile = eintrag.Zeile();
            if (mitUnterkonten) return Status::Done;
        }
    }
    return zeile ? Status::Done : Status::Failed;
}

// Gives the row of the last unrestricted range with this account. 0 means that there is none or
// that the ranges couldn't be read.
std::uint32_t TKontenbereiche::IsFreeFirst(std::int32_t quelle, double konto) {
    std::uint32_t zeile = 0;
    if (!Read().Ok()) return zeile;
    for (const Eintrag& bereich : Beruehrte(Strecke(quelle, konto, konto)))
        if (bereich.objekt->IsUneingeschraenkt()) zeile = bereich.Zeile();
    return zeile;
}

// What no range that `covers` takes of a stretch.
template<class F> std::vector<Strecke> TKontenbereiche::Luecken(const Strecke& strecke, F covers) const {
    // Sweeps upwards, with `frei` as the first account not yet covered, so the ranges must come in
    // ascending order. For 100-200 with 120-130 and 150-160 covered, the gaps are 100-119, 131-149
    // and 161-200. The maximum keeps `frei` from falling back when a range lies inside an earlier
    // one.
    std::vector<Strecke> luecken;
    double frei = strecke.von;
    for (const Eintrag& bereich : Beruehrte(strecke)) {
        if (!covers(*bereich.objekt)) continue;
        if (frei < bereich.von) luecken.push_back({strecke.reihe, frei, bereich.von - 1});
        frei = std::max(frei, bereich.bis + 1);
    }
    if (frei <= strecke.bis) luecken.push_back({strecke.reihe, frei, strecke.bis});
    return luecken;
}

// Row 0 stands for the free accounts. For it the gaps of source 0, from account 1 to LetztesKonto,
// are added as ranges that are built here but not saved. If that source has no ranges at all,
// nothing is added.
Status TKontenbereiche::GetListByNumber(std::uint32_t zeile, std::vector<Ref<TKontenbereich>>& out) {
    const Status read = TIntervalle::GetListByNumber(zeile, out);
    const Strecke fibu{0, 1, LetztesKonto};
    if (zeile || !read.Ok() || Beruehrte(fibu).empty()) return read;
    // Restricted ranges count as covering too, so an account is free only if no range touches it.
    for (const Strecke& frei : Luecken(fibu, [](const TKontenbereich&) { return true; })) {
        const auto record = MakeRef<KostKontenbereich>(*Base());
        SetEnden(*record, frei.von, frei.bis);
        out.push_back(MakeRef<TKontenbereich>(*record));
    }
    return read;
}

// For row 0 this gives the free accounts, as GetListByNumber does. If reading fails, the list
// holds whatever was found until then.
std::vector<std::pair<double, double>> TKontenbereiche::GetFibukonten(std::uint32_t zeile) {
    std::vector<Ref<TKontenbereich>> bereiche;
    std::vector<std::pair<double, double>> konten;
    (void)GetListByNumber(zeile, bereiche);
    for (const Ref<TKontenbereich>& bereich : bereiche)
        if (bereich->GetIKz() == 0) konten.emplace_back(bereich->GetVon(), bereich->GetBis());
    return konten;
}

Status TKontenbereiche::CreateKontenbereich(std::uint32_t zeile, std::int32_t quelle, double von, double bis,
                                            TKontenbereich*& out, bool streng, const Feinsteuerung& fein) {
    return Create(out, streng || !IsFeinSteuerung(), [&](KostKontenbereich& neu) {
        neu.m_ulNummer = zeile;
        neu.m_nIntegrationsKz = quelle;
        SetEnden(neu, von, bis);
        if (fein == Feinsteuerung()) return;
        // This object serves only to turn the fine control into text. The record itself is the one
        // that Create handles.
        const auto bereich = MakeRef<TKontenbereich>(neu);
        bereich->m_fein = fein;
        neu.m_Extra = bereich->Extra();
    });
}

Status TKontenbereiche::SetGrenzen(TKontenbereich& bereich, double von, double bis) {
    // The text is rebuilt along with the ends, so that changes to the fine control that are still
    // only in m_fein reach the record as well.
    return Move(bereich, von, bis, [&](KostKontenbereich& record) { record.m_Extra = bereich.Extra(); });
}

Status TKontenbereiche::Validate(TKontenbereich* bereich) {
    return bereich ? SetGrenzen(*bereich, bereich->GetVon(), bereich->GetBis()) : Status(Status::Failed);
}

// --- many at once

Status TKontenbereiche::Complete(std::vector<Ref<TKontenbereich>>& neue) {
    if (!Base()) return Status::Failed;
    // Without fine control there are no ranges for sub-accounts to complete. AutoComplete passes
    // this number on to its caller.
    if (!IsFeinSteuerung()) return -2;
    const auto takesHauptkonto = [](const TKontenbereich& bereich) { return bereich.TakesHauptkonto(); };
    const PtString zeitraum = HatEigene() ? " (" + Zeitraum() + ")" : PtString();
    return Change([&]() -> Status {
        // The ranges that don't take the main account are gathered first, so that the second loop
        // doesn't walk m_alle while it creates new ranges.
        std::vector<Eintrag> offene;
        TProgress pruefung("Unterkonten überprüfen" + zeitraum, GetNum(), 100);
        for (const Eintrag& eintrag : m_alle) {
            if (!takesHauptkonto(*eintrag.objekt)) offene.push_back(eintrag);
            if (!pruefung.Step()) return Status::Stopped;
        }
        TProgress anlage("Auf Hauptkonten testen" + zeitraum, static_cast<std::int32_t>(offene.size()), 100);
        for (const Eintrag& bereich : offene) {
            // If 100-110 is limited to sub-accounts and only 105 has a range for the main account,
            // 100-104 and 106-110 are created, with the row and source of the limited range.
            for (const Strecke& luecke : Luecken(bereich, takesHauptkonto)) {
                Ref<TKontenbereich> neu;
                const Status created = CreateKontenbereich(bereich.Zeile(), bereich.objekt->GetIKz(),
                                                           luecke.von, luecke.bis, neu.Out());
                if (!created.Ok()) return created;
                neue.push_back(neu);
            }
            if (!anlage.Step()) return Status::Stopped;
        }
        return Status::Done;
    });
}

// The result has two meanings: the status if the completion failed, otherwise the row of the range
// created last, or 0 if nothing was missing.
std::int32_t TKontenbereiche::AutoComplete() {
    std::vector<Ref<TKontenbereich>> neue;
    const Status completed = Complete(neue);
    if (!completed.Ok()) return completed;
    return neue.empty() ? 0 : static_cast<std::int32_t>(neue.back()->GetKlaNr());
}

PtString TKontenbereiche::AutoCompleteRetList() {
    std::vector<Ref<TKontenbereich>> neue;
    const Status completed = Complete(neue);
    // A failure comes back as its number in text form, so callers have to tell it from a list. An
    // empty text means that nothing was created.
    if (!completed.Ok()) return PtString(std::int32_t{completed});
    PtString liste;
    for (std::size_t i = 0; i < neue.size(); ++i) {
        const TKontenbereich& erster = *neue[i];
        // Neighbours with the same row and source become one line: 100-104 and 105-110 are listed
        // as 100 - 110. The loop moves the outer index on, so that neue[i] is the last of the run
        // afterwards.
        while (i + 1 < neue.size() && neue[i + 1]->GetKlaNr() == erster.GetKlaNr() &&
               neue[i + 1]->GetIKz() == erster.GetIKz() &&
               IsGleich(neue[i + 1]->GetVon(), neue[i]->GetBis() + 1))
            ++i;
        liste += m_kreis.GetBez(-1) + ", Kostenart: " + erster.GetKlaNr() +
                 ", Konto: " + QuelleText(erster.GetIKz()) + " " + erster.GetVon();
        if (neue[i]->GetBis() > erster.GetVon()) liste += PtString(" - ") + neue[i]->GetBis();
        liste += "\n";
    }
    return liste;
}

// When quiet it stops at the first restricted range, otherwise it logs each of them. Ranges that
// can't be read also give false.
bool TKontenbereiche::CheckForFeinsteuerung(bool leise) {
    if (!Read().Ok()) return false;
    const LogGroup zusammen;
    bool found = false;
    for (const Eintrag& bereich : m_alle) {
        if (bereich.objekt->IsUneingeschraenkt()) continue;
        found = true;
        if (leise) return found;
        GetMessageQueue().Error() << "Die Zuordnung für Kostenart: " << bereich.Zeile()
                                  << ", Integration:" << QuelleText(bereich.objekt->GetIKz())
                                  << ", Bereich: " << bereich.von << "-" << bereich.bis << " wurde "
                                  << (HatEigene() ? "im Jahr " + Zeitraum() : "jahresübergreifend")
                                  << " eingeschränkt.";
    }
    return found;
}

Status TKontenbereiche::ConvertBereiche(std::int32_t faktor, bool melden) {
    // Ranges of other sources keep their accounts.
    return Widen(faktor, melden, [](const Eintrag& bereich) { return bereich.objekt->GetIKz() == 0; });
}

Status TKontenbereiche::Verdichte() {
    if (!IsFeinSteuerung()) return Merge([](const TKontenbereich&, const TKontenbereich&) { return true; });
    // Limited to sub-accounts but without a list, such a range matches no posting. These go first,
    // so that they take no part in the merge.
    const Feinsteuerung wirkungslos{Feinsteuerung::AlleArten, true, {}};
    return Change([&] {
        const Status deleted =
            DeleteIf([&](const Eintrag& bereich) { return bereich.objekt->Fein() == wirkungslos; });
        if (!deleted.Ok()) return deleted;
        // Ranges with different fine control must stay apart, as one record can hold only one
        // setting.
        return Merge([](const TKontenbereich& a, const TKontenbereich& b) { return a.Fein() == b.Fein(); });
    });
}

bool TKontenbereiche::IsKostenart(std::uint32_t nummer) const {
    Ref<TKostZeile> zeile;
    return m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok() && zeile->IsKostenart();
}

void TKontenbereiche::MarkChanged(std::uint32_t nummer) const {
    Ref<TKostZeile> zeile;
    (void)m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    // Only cost types carry the mark; for other rows nothing happens.
    const auto art = zeile.As<TKostArt>();
    if (art) (void)EditObject(*art, [&] { (void)art->SetKontenBereichChanged(1); });
}

// Copies need the same fine control option on both sides. On success the ranges of the source have
// been read, which callers rely on when they go through its m_alle.
Status TKontenbereiche::LiesQuelle(TKontenbereiche& quelle) const {
    if (quelle.IsFeinSteuerung() == IsFeinSteuerung()) return quelle.Read();
    GetMessageQueue().Error() << "Eine Kopie der Kontensteuerung ist nicht möglich. Die Option der"
                                 " Feinsteuerung der Konten (Firmenstamm) ist unterschiedlich.";
    return Status::Failed;
}

Status TKontenbereiche::Kopiere(const Eintrag& bereich, const Strecke& konten) {
    Ref<TKontenbereich> neu;
    return Create(neu.Out(), false, [&](KostKontenbereich& record) {
        // Row, source and fine control come from the template. The ends are set afterwards because
        // they may cover just a part of it, and without fine control the restriction is dropped.
        CopyFields(bereich.Record(), record);
        SetEnden(record, konten.von, konten.bis);
        if (!IsFeinSteuerung()) record.m_Extra = {};
    });
}

Status TKontenbereiche::CreateCopy(TKontenbereiche* quelle) {
    if (!quelle) return Status::Failed;
    if (const Status read = LiesQuelle(*quelle); !read.Ok()) return read;
    // A copy of the set, so that the loop doesn't depend on what happens to the ranges of the
    // source during the change.
    const Menge andere = quelle->m_alle;
    return Change([&] {
        std::set<std::uint32_t> zeilen;
        Status created;
        for (const Eintrag& bereich : andere) {
            // Rows that aren't cost types in this unit are left out. After a failure the remaining
            // ranges are skipped and the failure is returned.
            if (!created.Ok() || !IsKostenart(bereich.Zeile())) continue;
            zeilen.insert(bereich.Zeile());
            created = Kopiere(bereich, bereich);
        }
        for (const std::uint32_t zeile : zeilen) MarkChanged(zeile);
        return created;
    });
}

bool TKontenbereiche::HatGleichen(const Eintrag& bereich) const {
    // Row, both ends and the fine control have to agree. A range that only overlaps, or covers the
    // same accounts in two pieces, isn't the same.
    return std::ranges::any_of(Beruehrte(bereich), [&](const Eintrag& eigener) {
        return eigener.Zeile() == bereich.Zeile() && eigener.von == bereich.von &&
               eigener.bis == bereich.bis && eigener.objekt->Fein() == bereich.objekt->Fein();
    });
}

// What both have stays, so that an alignment without differences writes nothing.
Status TKontenbereiche::GleicheAb(TKontenbereiche& modell) {
    if (Base() == modell.Base() && GetContentTopfId() == modell.GetContentTopfId()) return Status::Done;
    if (const Status read = LiesQuelle(modell); !read.Ok()) return read;
    const LogGroup zusammen;
    return Change([&] {
        std::set<std::uint32_t> zeilen;
        // Own ranges go if the model lacks them, but only for rows that are cost types there; rows
        // unknown to the model keep theirs. Deleting comes first, as it frees accounts that the
        // model gives to other rows: with 100-200 here and 100-150 in the model, the former goes
        // and the latter is created.
        Status result = DeleteIf([&](const Eintrag& eigener) {
            const bool andere = modell.IsKostenart(eigener.Zeile()) && !modell.HatGleichen(eigener);
            if (andere) zeilen.insert(eigener.Zeile());
            return andere;
        });
        for (const Eintrag& bereich : modell.m_alle) {
            if (!result.Ok() || !IsKostenart(bereich.Zeile()) || HatGleichen(bereich)) continue;
            zeilen.insert(bereich.Zeile());
            for (const Strecke& frei : FreieOf(bereich))
                if (result.Ok()) result = Kopiere(bereich, frei);
        }
        for (const std::uint32_t zeile : zeilen) MarkChanged(zeile);
        return result;
    });
}

bool TKontenbereiche::HatAndere(const TKontenbereich& vorlage, const TKontenbereiche& modell) const {
    // Under fine control ranges may share accounts, so none stands in the way. Otherwise this
    // finds own ranges on these accounts that GleicheAb would keep because the model doesn't have
    // their row.
    if (IsFeinSteuerung()) return false;
    const Strecke konten(vorlage.GetIKz(), vorlage.GetVon(), vorlage.GetBis());
    return std::ranges::any_of(Beruehrte(konten),
                               [&](const Eintrag& eigener) { return !modell.IsKostenart(eigener.Zeile()); });
}

// Under fine control ranges may touch each other.
std::vector<Strecke> TKontenbereiche::FreieOf(const Eintrag& bereich) const {
    if (IsFeinSteuerung()) return {bereich};
    // Tells of each range in the way, with just the accounts that both have. If 100-200 is wanted
    // and 150-250 is taken, the log names 150-200 and the result is 100-149.
    for (const Eintrag& anderer : Beruehrte(bereich))
        GetMessageQueue().Error() << "Die Konten " << QuelleText(anderer.objekt->GetIKz()) << " "
                                  << std::max(anderer.von, bereich.von) << " - "
                                  << std::min(anderer.bis, bereich.bis) << " bleiben bei Kostenart "
                                  << anderer.Zeile() << ". Im Modell gehören sie zu Kostenart "
                                  << bereich.Zeile() << ".";
    return Luecken(bereich, [](const TKontenbereich&) { return true; });
}

Status TKontenbereiche::ReplaceWith(TKontenbereiche& quelle) {
    // A source with the same ranges must be caught here, as deleting would otherwise remove what
    // is to be copied.
    if (Base() == quelle.Base() && GetContentTopfId() == quelle.GetContentTopfId()) return Status::Done;
    return Change([&] {
        const Status deleted = DeleteAll();
        return deleted.Ok() ? CreateCopy(&quelle) : deleted;
    });
}

// For cost types that the unit has. The log tells of the others.
std::vector<TKontenbereiche::Eintrag> TKontenbereiche::BereicheOf(TAbstractBWA& schema) const {
    std::vector<Eintrag> alle;
    for (const Ref<TAbstractBWAZeile>& bwaZeile : Walk<TAbstractBWAZeile>(schema)) {
        if (!bwaZeile->IsKostenart()) continue;
        const std::uint32_t nummer = bwaZeile->GetNummer().ToUInt32();
        Ref<TKostZeile> zeile;
        if (!m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok()) {
            GetMessageQueue().Error()
                << "Für die BWA-Zeile " << nummer << " " << bwaZeile->GetBezeichnung()
                << " gibt es keine Kost-Zeile. Es wurden keine Kostenartenzuordnungen angelegt.";
            continue;
        }
        if (!zeile->IsKostenart()) {
            GetMessageQueue().Error()
                << "Die Zeile " << nummer << " " << zeile->GetBezeichnung(-1)
                << " ist keine Kostenart. Es wurden keine Kostenartenzuordnungen angelegt.";
            continue;
        }
        VonBis konten;
        // The accounts of a line are numbered from 0, and the first index without an assignment
        // ends them. The records serve as templates and aren't saved here.
        for (std::int32_t i = 0; bwaZeile->GetZuordnung(i, konten).Ok(); ++i) {
            const auto record = MakeRef<KostKontenbereich>(*Base());
            record->m_ulNummer = nummer;
            SetEnden(*record, konten.von, konten.bis);
            alle.emplace_back(*record);
        }
    }
    return alle;
}

// Schemes know the accounts of the financial accounting only, so the others stay.
Status TKontenbereiche::CreateCopy(TAbstractBWA& schema) {
    const LogGroup zusammen;
    return Change([&] {
        std::set<std::uint32_t> zeilen;
        const std::vector<Eintrag> vorlagen = BereicheOf(schema);
        // Only rows for which the scheme names accounts lose their old ranges. A line without
        // accounts leaves its row as it is.
        for (const Eintrag& vorlage : vorlagen) zeilen.insert(vorlage.Zeile());
        Status result = DeleteIf([&](const Eintrag& eigener) {
            return eigener.objekt->GetIKz() == 0 && zeilen.contains(eigener.Zeile());
        });
        for (const Eintrag& vorlage : vorlagen)
            for (const Strecke& frei : FreieOf(vorlage))
                if (result.Ok()) result = Kopiere(vorlage, frei);
        for (const std::uint32_t zeile : zeilen) MarkChanged(zeile);
        return result;
    });
}

Status TKontenbereiche::DeleteBereichePerNummer(std::uint32_t zeile, TransKontext*) {
    return DeleteOf(zeile);
}

Status TKontenbereiche::DeleteBereichPerKonto(std::int32_t quelle, double konto, std::uint32_t& zeile) {
    return Change([&]() -> Status {
        // Of several the one that takes postings without sub-account, as GetZeilenNummer finds it.
        const Eintrag* found = nullptr;
        for (const Eintrag& each : Beruehrte(Strecke(quelle, konto, konto)))
            if (!found || each.objekt->IsUneingeschraenkt()) found = &each;
        if (!found) return Status::Failed;
        const Eintrag bereich = *found;
        // A range of one account disappears as a whole. TakeOut would leave it with its start
        // behind its end.
        const Status result = IsGleich(bereich.von, bereich.bis) ? bereich.objekt->DeleteDBObj()
                                                                 : TakeOut(bereich.Record(), konto);
        zeile = result.Ok() ? bereich.Zeile() : 0;
        return result;
    });
}

Status TKontenbereiche::MoveKonto(std::int32_t quelle, double konto, std::uint32_t zeile) {
    return Change([&]() -> Status {
        // Asks for the account without sub-account and with -1, which has all bits set, for all
        // kinds of postings. An account that is already in the target row gives Failed, and one
        // that is free skips the deletion.
        std::uint32_t bisher = 0;
        (void)GetZeilenNummer(bisher, konto, 0, quelle, -1, 0);
        if (bisher == zeile) return Status::Failed;
        std::uint32_t geloescht = 0;
        const Status deleted = bisher ? DeleteBereichPerKonto(quelle, konto, geloescht) : Status();
        Ref<TKontenbereich> neu;
        // If 150 moves out of 100-200, the old row keeps 100-149 and 151-200, and the new row gets
        // a range for 150 alone. Both rows are marked only after this has worked.
        const Status moved =
            deleted.Ok() ? CreateKontenbereich(zeile, quelle, konto, konto, neu.Out()) : deleted;
        if (!moved.Ok()) return moved;
        MarkChanged(zeile);
        if (bisher) MarkChanged(bisher);
        return moved;
    });
}

// What lies behind the account becomes a range by itself, with the same fine control.
Status TKontenbereiche::TakeOut(KostKontenbereich& record, double konto) {
    return ChangeRecord(&record, [&]() -> Status {
        // The old end is needed for the rest and is overwritten below. From 100-200, taking out
        // 100 leaves 101-200, 200 leaves 100-199, and 150 leaves 100-149 with a new range 151-200.
        // The account must lie in the range.
        const double bis = record.m_dKontoBis;
        if (IsGleich(record.m_dKontoVon, konto)) {
            record.m_dKontoVon = konto + 1;
            return Status::Done;
        }
        record.m_dKontoBis = konto - 1;
        if (IsGleich(bis, konto)) return Status::Done;
        Ref<TKontenbereich> rest;
        return Create(rest.Out(), false, [&](KostKontenbereich& neu) {
            CopyFields(record, neu);
            SetEnden(neu, konto + 1, bis);
        });
    });
}

bool TBasisKostKreis::CheckForKontozuordnungFeinsteuerung(bool leise) {
    return TKontenbereiche(*this).CheckForFeinsteuerung(leise);
}
bool TKostKreis::CheckForKontozuordnungFeinsteuerung(bool leise) {
    bool found = TBasisKostKreis::CheckForKontozuordnungFeinsteuerung(leise);
    // Years without ranges of their own use those of the unit, which have just been checked. The
    // others are checked even after a find, so that the log covers all of them.
    for (const Ref<TKostWJ>& wj : AlleWJ())
        if (wj->HasKontoZuordnung()) found |= TKontenbereiche(*this, wj.Get()).CheckForFeinsteuerung(leise);
    return found;
}

} // namespace zerna

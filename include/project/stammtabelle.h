// A list of a unit's cost centres or rows as people see it: some of them, narrowed by a search, in an order
// of its own. It keeps their numbers; the objects come from the unit's administration.
#pragma once

#include "project/stammprotokoll.h"
#include "project/stammverwaltung.h"
#include "utilbox/numbers.h"

inline namespace zerna {

// What people look for: a number that the list starts with, or a pattern of names.
struct StammSuche {
    PtString muster;
    std::uint32_t nummer = 0;

    // Up to eight digits are a number. "*" and "?" make a pattern; any other text is the beginning of a name.
    static StammSuche Of(const PtString& text) {
        if (text.IsEmpty() || text.Contains("*") || text.Contains("?")) return {text};
        const auto zahl = text.Length() <= 8 ? ParseNumber32(text) : std::nullopt;
        return zahl ? StammSuche{{}, *zahl} : StammSuche{text + "*"};
    }
    bool Finds(std::uint32_t gesucht, const PtString& name) const {
        return gesucht >= nummer && (muster.IsEmpty() || name.Matches(muster));
    }
    bool operator==(const StammSuche&) const = default;
};

// T is the business object, R its record.
template<class T, class R> class TStammTabelle : public TStammContent {
public:
    const std::vector<std::uint32_t>& Nummern() const {
        if (m_ort && *m_ort != Ort()) Read();
        return m_nummern;
    }
    std::int32_t GetCount() const { return static_cast<std::int32_t>(Nummern().size()); }
    std::int32_t GetNum() override { return GetCount(); }
    PtString GetSuchString() const { return m_suche.nummer ? PtString(m_suche.nummer) : m_suche.muster; }

    // Ascending, or descending.
    Status Sort(std::int32_t schluessel, bool aufsteigend = true) {
        m_schluessel = schluessel;
        m_aufsteigend = aufsteigend;
        return Rebuild();
    }

    // `positionieren` lets GetNext go on behind it, `pruefen` refuses one that is not in the set.
    Status Get(T*& out, std::int32_t nummer, bool positionieren, bool pruefen) {
        Ref<T> objekt;
        const Status found = Verwaltung().Get(objekt.Out(), nummer);
        out = nullptr;
        if (!found.Ok()) return found;
        if (pruefen && !IsInSet(*objekt)) return Status::Failed;
        if (positionieren) {
            const std::vector<std::uint32_t>& nummern = Nummern();
            const auto place = std::ranges::find(nummern, objekt->GetNummer());
            if (place != nummern.end()) m_place = static_cast<std::int32_t>(place - nummern.begin());
        }
        out = objekt.Release();
        return Status::Done;
    }
    // Answers 0 at the end, too.
    Status GetNext(TObject*& out) override {
        const Status next = TStammContent::GetNext(out);
        return next.IsEnd() ? Status(Status::Failed) : next == 1 ? Status(Status::Done) : next;
    }
    // Passes over those that are gone or have left the set since the list was made.
    Status Step(std::int32_t& position, TObject*& out) override {
        out = nullptr;
        while (position >= 0 && position < GetCount()) {
            const std::uint32_t nummer = m_nummern[static_cast<std::size_t>(position++)];
            T* objekt = nullptr;
            if (!Get(objekt, static_cast<std::int32_t>(nummer), false, true).Ok()) continue;
            out = objekt;
            return Status::Done;
        }
        return Status::EndOfSet;
    }

protected:
    explicit TStammTabelle(TBasisKostKreis& kreis)
        : m_kreis(kreis) {}

    virtual TStammVerwaltung<T, R>& Verwaltung() const = 0;
    // Asked again whenever one is handed out.
    virtual bool IsInSet(const T& objekt) const = 0;
    // Asked when the list is made.
    virtual bool IsListed(const T& objekt) const = 0;
    // What the order goes by; the same text leaves them by number.
    virtual PtString Sortiertext(const T& objekt) const = 0;

    Status Rebuild() {
        if (PtBase* const base = Ort().base) (void)base->RefreshLoaded();
        Read();
        m_place = -1;
        return Status::Done;
    }

    TBasisKostKreis& m_kreis;
    StammSuche m_suche;
    std::int32_t m_schluessel = 0;

private:
    Stammort Ort() const { return Verwaltung().Ort(); }
    void Read() const {
        m_ort = Ort();
        std::vector<std::pair<PtString, std::uint32_t>> liste;
        for (const Ref<T>& objekt : Verwaltung().Alle())
            if (IsInSet(*objekt) && IsListed(*objekt))
                liste.emplace_back(Sortiertext(*objekt), objekt->GetNummer());
        std::ranges::stable_sort(liste, std::less<PtString>(), &std::pair<PtString, std::uint32_t>::first);
        if (!m_aufsteigend) std::ranges::reverse(liste);
        m_nummern.clear();
        for (const auto& [text, nummer] : liste) m_nummern.push_back(nummer);
    }

    bool m_aufsteigend = true;
    mutable std::vector<std::uint32_t> m_nummern;
    mutable std::optional<Stammort> m_ort; // where they came from, none before they were read first
};

} // namespace zerna

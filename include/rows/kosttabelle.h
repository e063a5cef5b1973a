// A selection of a unit's rows as lists and dialogs show it: some kinds, narrowed by a search, in an order of
// its own.
#pragma once

#include "project/stammtabelle.h"
#include "rows/kostzeile.h"

inline namespace zerna {

class ZERNA_API TKostTabelle : public TStammTabelle<TKostZeile, KostZeile> {
public:
    // Kinds of rows as bits: 1 << TKostZeile::Type.
    enum Auswahl : std::int32_t {
        Kostenarten = 1,
        Kennzahlen = 2,
        Umlagen = 4,
        Statistikzeilen = 8,
        Textzeilen = 16,
        AlleArten = 31
    };
    enum Sortierung : std::int32_t { NachNummer = 0, NachName = 1, NachArt = 2 };

    // Other kinds than the `erlaubt` ones are never shown. The list is empty until Filter.
    TKostTabelle(TBasisKostKreis& kreis, std::int32_t erlaubt)
        : TStammTabelle(kreis)
        , m_erlaubt(erlaubt)
        , m_filter(erlaubt) {}

    Status LockObject() override { return Verwaltung().LockObject(); }
    Status UnLockObject() override { return Verwaltung().UnLockObject(); }

    // Chooses kinds and numbers, all with 0 and 0, and clears the search.
    Status Filter(std::int32_t arten, std::uint32_t von = 0, std::uint32_t bis = 0);
    // Shows a kind (TKostZeile::Type) as well, or hides it; without the last one all are shown. Clears the
    // search, and answers what is shown now.
    std::int32_t ExtendFilter(std::int32_t art, bool zeigen);
    std::int32_t GetAktFilter() const { return m_filter; }
    // The beginning of the name or a pattern; a number starts the list there. 1 when nothing changed.
    std::int32_t SetSuchString(const PtString& text);

    // Leave out rows whose plan is a percentage of another row's, or entered in a foreign currency. The next
    // list follows them.
    bool GetNoProzPlng() const { return m_ohneProzentual; }
    void SetNoProzPlng(bool an) { m_ohneProzentual = an; }
    bool GetNoWaehrPlng() const { return m_ohneWaehrung; }
    void SetNoWaehrPlng(bool an) { m_ohneWaehrung = an; }

    // As the administration does it. The list shows a new row from the next time on.
    Status CreateZeile(TKostZeile*& out, std::int32_t nummer, std::int32_t art);
    bool IsFreeNr(std::int32_t nummer) const { return Verwaltung().IsFreeNr(nummer); }

    // Adds to the counts.
    void GetStatistik(std::int32_t& kostenarten, std::int32_t& kennzahlen, std::int32_t& umlagen,
                      std::int32_t& statistik, std::int32_t& texte);
    // Changes of all rows since a date: by number, by date or by user.
    std::vector<StammAenderung> GetDataChanges(const PtDate& seit, std::int32_t sortierung) const;
    // Shows all rows and takes bank account and payment key from the cost types. The answer tells whether
    // somebody was editing one, which keeps them.
    Status ResetCashProps();

private:
    TStammVerwaltung<TKostZeile, KostZeile>& Verwaltung() const override;
    bool IsInSet(const TKostZeile& zeile) const override { return 1 << zeile.GetType() & m_filter; }
    bool IsListed(const TKostZeile& zeile) const override;
    PtString Sortiertext(const TKostZeile& zeile) const override;

    std::int32_t m_erlaubt;
    std::int32_t m_filter;
    std::uint32_t m_von = 0;
    std::uint32_t m_bis = 0xFFFFFFFF;
    bool m_ohneProzentual = false;
    bool m_ohneWaehrung = false;
};

} // namespace zerna

// Rows and cost centres that several units share through a model. They also say how the stored values of each
// unit are to be read: as amounts or as percentages, of a cost centre or of an area. The model is common, the
// values are not, so nobody changes that alone: it would change the figures of all others.
#pragma once

#include "objectdb/ptobject.h"
#include "project/export.h"
#include "project/stammort.h"
#include "utilbox/port.h"
#include "utilbox/ptstring.h"

#include <array>
#include <functional>
#include <optional>
#include <vector>

inline namespace zerna {

struct KostKreis;
class TBasisKostKreis;
class TKostKreis;
class Modellnutzung;
template<> ZERNA_API Port<Modellnutzung>* Port<Modellnutzung>::s_newest;

// The answer where something stays because others share it. The user was told who they are.
inline constexpr std::int32_t WirdGeteilt = -2110;

// Which units share which models. The answer is somewhere in the databases of all clients, so who changes
// many things makes one first: while it lives, they are asked once, by whoever needs to know.
class ZERNA_API Modellnutzung : public Port<Modellnutzung> {
public:
    Modellnutzung();
    // Asks them now if the unit shares master data of a kind: for whoever changes these in a unit of work
    // that others wait for.
    Modellnutzung(const TBasisKostKreis& kreis, std::uint32_t stammdaten);

    // Adds the units that take master data of a kind from a model; without a name where the user doesn't work
    // with their client.
    static Status GetNutzer(const KostKreis& modell, std::uint32_t stammdaten, std::vector<PtString>& out);
    // Opens each of them and calls `f` with it and its name, up to the first failure.
    static Status FuerNutzer(const KostKreis& modell, std::uint32_t stammdaten,
                             const std::function<Status(TKostKreis&, const PtString&)>& f);

private:
    Status Lies();
    struct Nutzer {
        std::uint32_t mandant;
        PtObjectId kreis;
        std::uint32_t modell;
        std::uint32_t stammdaten;
        PtString name;
    };
    static Status FindNutzer(const KostKreis& modell, std::uint32_t stammdaten, std::vector<Nutzer>& out);

    bool m_isErste = false; // of those that live; it answers for all
    std::optional<Status> m_gelesen;
    std::vector<Nutzer> m_nutzer;
};

// "Mandant 20, KOST 1; Mandant 30, KOST 1 und 7 weitere": ten at most, and none without a name.
ZERNA_API PtString NenneTeilhaber(const std::vector<PtString>& namen);

// The units that share master data of a kind with this one, itself among them. None where they are its own.
ZERNA_API Status GetTeilhaber(const TBasisKostKreis& kreis, std::uint32_t stammdaten,
                              std::vector<PtString>& out);
// The units that share a row or cost centre, if any: none for what belongs to a unit itself.
ZERNA_API Status GetTeilhaber(const PtObject& record, std::vector<PtString>& out);

// Does what changes what master data of a kind say about stored values, where no other unit shares them.
ZERNA_API Status WennUngeteilt(const TBasisKostKreis& kreis, std::uint32_t stammdaten,
                               const std::function<Status()>& change);
// WirdGeteilt where others share them. `was` begins it: "Die Kontenbereiche".
ZERNA_API Status PruefeUngeteilt(const TBasisKostKreis& kreis, std::uint32_t stammdaten, const PtString& was);
// For whoever changes some of them, or a model: tells once that it holds for others, too.
ZERNA_API void MeldeTeilhaber(const TBasisKostKreis& kreis, std::uint32_t stammdaten);
// The same for runs that change rows and cost centres only here and there: tells it at their end where one
// has changed since their begin.
class ZERNA_API Teilungshinweis {
public:
    explicit Teilungshinweis(const TBasisKostKreis& kreis);
    std::uint32_t GetGeaenderte() const; // Stammdaten, together
    void Melde() const;

private:
    std::array<Stammstand, 2> Jetzt() const;

    const TBasisKostKreis& m_kreis;
    const std::array<Stammstand, 2> m_stand; // of rows and of cost centres
};

// Which setting of a row or cost centre says in another way how stored values are read; empty for none.
PtString GetLesartunterschied(const PtObject& vorher, const PtObject& nachher);
// For what is to be stored or deleted. WirdGeteilt where stored values of others would be read in another
// way.
Status PruefeGeteilteAenderung(const PtObject& record);
Status PruefeGeteilteLoeschung(const PtObject& record);

} // namespace zerna

// How master data stand in files: an item for each thing, with an element for each of its values. A kind of
// thing lists its elements once, in the order of the file. Writing, reading and the comparison with a model
// follow from that list.
//
//     const Elemente<TKostArt> liste{
//         Wert<TKostArt>("Fixkostenart", &TKostArt::IsFixPercent, &TKostArt::SetFixPercent,
//                        Wort<bool>({{"Prozentual", true}, {"FixBetrag", false}}), Fixkosten),
//         ...};
//     Schreibe(art, liste, item, lauf);
//
// What a file has and the list hasn't is passed over, so older programs read newer files, too. New elements
// go into the item of their thing.
#pragma once

#include "fwcore/xmltree.h"
#include "stammlauf.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "wertform.h"

#include <algorithm>
#include <functional>
#include <type_traits>
#include <vector>

inline namespace zerna {

namespace models {

template<class T> struct Element {
    std::function<void(const T&, QZXMLItem& ding, Stammlauf&)> schreibe;
    // Named and refused where it can't be read.
    std::function<Status(T&, const QZXMLItem& ding, Stammlauf&)> lies;
    // Only of elements that are compared with a model.
    std::function<bool(const T&, const T&)> gleich = {};
    std::function<void(T&, const T& modell)> uebernimm = {};
    std::int32_t gruppe = 0; // of differences that are told as one
};

template<class T> using Elemente = std::vector<Element<T>>;

template<class M> bool SindGleich(const M& a, const M& b) {
    if constexpr (std::is_same_v<M, double>)
        return IsGleich(a, b);
    else
        return a == b;
}

// A value that one text tells. `hole` and `setze` are members of T, or functions.
template<class T, class M, class G, class S>
Element<T> Wert(const PtString& name, G hole, S setze, Wertform<M> form, std::int32_t gruppe = 0) {
    const auto wert = [hole](const T& ding) { return M(std::invoke(hole, ding)); };
    return {[=](const T& ding, QZXMLItem& item, Stammlauf&) {
                if (const std::optional<PtString> text = form.schreibe(wert(ding))) item.AddItem(name, *text);
            },
            [=](T& ding, const QZXMLItem& item, Stammlauf& lauf) -> Status {
                const QZXMLItem* const element = item.SearchSubItem(name);
                if (!element || (form.leerIstNichts && element->Text().IsEmpty())) {
                    if (form.fehlend) std::invoke(setze, ding, *form.fehlend);
                    return Status::Done;
                }
                const std::optional<M> gelesen = form.lies(element->Text());
                if (!gelesen) return lauf.Unlesbar(name, element->Text());
                std::invoke(setze, ding, *gelesen);
                return Status::Done;
            },
            [=](const T& a, const T& b) { return SindGleich(wert(a), wert(b)); },
            [=](T& ding, const T& modell) { std::invoke(setze, ding, wert(modell)); }, gruppe};
}

template<class T> void Schreibe(const T& ding, const Elemente<T>& liste, QZXMLItem& item, Stammlauf& lauf) {
    for (const Element<T>& element : liste) element.schreibe(ding, item, lauf);
}

// All that can't be read are named.
template<class T> Status Lies(T& ding, const Elemente<T>& liste, const QZXMLItem& item, Stammlauf& lauf) {
    Status result;
    for (const Element<T>& element : liste) result |= element.lies(ding, item, lauf);
    return result;
}

// Differences that are told in one line, and corrected where the user wants those of this kind to be.
struct Unterschied {
    std::int32_t gruppe;
    std::uint32_t flag;
    PtString text; // behind the thing's name
};

// Tells where a thing differs from that of its model, and corrects what `flags` name unless `nurPruefen`.
template<class T>
void GleicheAb(T& ding, const T& modell, const Elemente<T>& liste,
               const std::vector<Unterschied>& unterschiede, const PtString& anfang, std::uint32_t flags,
               bool nurPruefen) {
    for (const Unterschied& unterschied : unterschiede) {
        const auto gehoertDazu = [&](const Element<T>& element) {
            return element.gruppe == unterschied.gruppe && element.gleich;
        };
        const bool abweichend = std::ranges::any_of(liste, [&](const Element<T>& element) {
            return gehoertDazu(element) && !element.gleich(ding, modell);
        });
        if (!abweichend) continue;
        GetMessageQueue().Error() << anfang << unterschied.text;
        if (nurPruefen || !(flags & unterschied.flag)) continue;
        for (const Element<T>& element : liste)
            if (gehoertDazu(element)) element.uebernimm(ding, modell);
        GetMessageQueue().Warn() << "Das wurde korrigiert.";
    }
}

} // namespace models

} // namespace zerna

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
#include "models/stammlauf.h"
#include "objectdb/pttexte.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "wertform.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <set>
#include <type_traits>
#include <vector>

inline namespace zerna {

namespace models {

template<class T> struct Element {
    std::function<void(const T&, QZXMLItem& ding, Stammlauf&)> schreibe;
    // Named and refused where it can't be read.
    std::function<Status(T&, const QZXMLItem& ding, Stammlauf&)> lies;
    // Only of elements that are compared with a model.
    std::function<bool(const T&, const T& modell)> gleich = {};
    std::function<void(T&, const T& modell)> uebernimm = {};
    std::int32_t gruppe = 0; // of differences that are told as one
};

template<class T> using Elemente = std::vector<Element<T>>;

// Of an element. Files may have it with other names, too.
class Elementname {
public:
    Elementname(const char* name)
        : m_namen{name} {}
    Elementname(const PtString& name)
        : m_namen{name} {}
    Elementname(std::initializer_list<const char*> namen)
        : m_namen(namen.begin(), namen.end()) {}

    const PtString& Text() const { return m_namen.front(); }
    const QZXMLItem* In(const QZXMLItem& ding) const {
        for (const PtString& name : m_namen)
            if (const QZXMLItem* const element = ding.SearchSubItem(name)) return element;
        return nullptr;
    }

private:
    std::vector<PtString> m_namen;
};

// What the element of a thing says; nothing where it leaves the value as it is, or is refused.
template<class M>
Status LiesWert(std::optional<M>& wert, const Elementname& name, const Wertform<M>& form,
                const QZXMLItem& ding, const Stammlauf& lauf) {
    const QZXMLItem* const element = name.In(ding);
    if (!element || (form.leerIstNichts && element->Text().IsEmpty())) {
        wert = form.fehlend;
        return form.noetig ? lauf.Fehlt(name.Text()) : Status();
    }
    wert = form.lies(element->Text());
    if (wert) return Status::Done;
    if (!form.nurNennen) return lauf.Unlesbar(name.Text(), element->Text());
    lauf.Unbekannt(name.Text(), element->Text());
    return Status::Done;
}

template<class M> bool SindGleich(const M& a, const M& b) {
    if constexpr (std::is_same_v<M, double>)
        return IsGleich(a, b);
    else
        return a == b;
}

// What a setter answers, if it does.
template<class S, class T, class M> Status Setze(const S& setze, T& ding, const M& wert) {
    if constexpr (std::is_same_v<std::invoke_result_t<const S&, T&, const M&>, Status>) {
        return std::invoke(setze, ding, wert);
    } else {
        std::invoke(setze, ding, wert);
        return Status::Done;
    }
}

// A value that one text tells. `hole` and `setze` are members of T, or functions.
template<class T, class M, class G, class S>
Element<T> Wert(const Elementname& name, G hole, S setze, Wertform<M> form, std::int32_t gruppe = 0) {
    const auto wert = [hole](const T& ding) { return M(std::invoke(hole, ding)); };
    return {[=](const T& ding, QZXMLItem& item, Stammlauf&) {
                if (const std::optional<PtString> text = form.schreibe(wert(ding)))
                    item.AddItem(name.Text(), *text);
            },
            [=](T& ding, const QZXMLItem& item, Stammlauf& lauf) {
                std::optional<M> gelesen;
                const Status read = LiesWert(gelesen, name, form, item, lauf);
                return read.Ok() && gelesen ? Setze(setze, ding, *gelesen) : read;
            },
            [=](const T& a, const T& b) { return SindGleich(wert(a), wert(b)); },
            [=](T& ding, const T& modell) { (void)Setze(setze, ding, wert(modell)); }, gruppe};
}
// ... of a plain struct.
template<class T, class M>
Element<T> Wert(const Elementname& name, M T::*feld, Wertform<M> form, std::int32_t gruppe = 0) {
    return Wert<T>(
        name, feld, [feld](T& ding, const M& wert) { ding.*feld = wert; }, std::move(form), gruppe);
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

// --- lists that are made of others

template<class T> Elemente<T> Zusammen(std::initializer_list<Elemente<T>> listen) {
    Elemente<T> alle;
    for (const Elemente<T>& liste : listen) alle.insert(alle.end(), liste.begin(), liste.end());
    return alle;
}

// Elements that only some things have. Among those that are compared the model decides.
template<class T, class F> Elemente<T> Wenn(F bedingung, Elemente<T> liste) {
    for (Element<T>& each : liste) {
        const Element<T> element = each;
        each.schreibe = [=](const T& ding, QZXMLItem& item, Stammlauf& lauf) {
            if (std::invoke(bedingung, ding)) element.schreibe(ding, item, lauf);
        };
        each.lies = [=](T& ding, const QZXMLItem& item, Stammlauf& lauf) {
            return std::invoke(bedingung, ding) ? element.lies(ding, item, lauf) : Status();
        };
        if (!element.gleich) continue;
        each.gleich = [=](const T& ding, const T& modell) {
            return !std::invoke(bedingung, modell) || element.gleich(ding, modell);
        };
        each.uebernimm = [=](T& ding, const T& modell) {
            if (std::invoke(bedingung, modell)) element.uebernimm(ding, modell);
        };
    }
    return liste;
}

// The elements of a part that T hands out and takes as a whole.
template<class T, class P, class G, class S> Elemente<T> VomTeil(G hole, S setze, const Elemente<P>& liste) {
    Elemente<T> alle;
    const auto aendere = [=](T& ding, const auto& change) {
        P teil = std::invoke(hole, ding);
        change(teil);
        std::invoke(setze, ding, teil);
    };
    for (const Element<P>& element : liste)
        alle.push_back({[=](const T& ding, QZXMLItem& item, Stammlauf& lauf) {
                            element.schreibe(std::invoke(hole, ding), item, lauf);
                        },
                        [=](T& ding, const QZXMLItem& item, Stammlauf& lauf) {
                            Status read;
                            aendere(ding, [&](P& teil) { read = element.lies(teil, item, lauf); });
                            return read;
                        },
                        [=](const T& ding, const T& modell) {
                            return element.gleich(std::invoke(hole, ding), std::invoke(hole, modell));
                        },
                        [=](T& ding, const T& modell) {
                            aendere(ding,
                                    [&](P& teil) { element.uebernimm(teil, std::invoke(hole, modell)); });
                        },
                        element.gruppe});
    return alle;
}

// --- parts with an item of their own

template<class P>
void SchreibeTeile(const std::vector<P>& teile, const PtString& name, const Elemente<P>& liste,
                   QZXMLItem& item, Stammlauf& lauf) {
    for (const P& teil : teile) Schreibe(teil, liste, item.AddItem(name), lauf);
}
// Those with one of the names, or all.
template<class P>
Status LiesTeile(std::vector<P>& teile, const PtString& name, const Elemente<P>& liste, const QZXMLItem& item,
                 Stammlauf& lauf) {
    Status result;
    for (const auto& child : item.Items())
        if (name.IsEmpty() || child->Name() == name)
            result |= Lies(teile.emplace_back(), liste, *child, lauf);
    return result;
}

// The parts of a thing, each an item beside its other elements.
template<class T, class P, class G, class S>
Element<T> Teile(const PtString& name, G hole, S setze, Elemente<P> liste) {
    return {[=](const T& ding, QZXMLItem& item, Stammlauf& lauf) {
                SchreibeTeile<P>(std::invoke(hole, ding), name, liste, item, lauf);
            },
            [=](T& ding, const QZXMLItem& item, Stammlauf& lauf) {
                std::vector<P> teile;
                const Status read = LiesTeile(teile, name, liste, item, lauf);
                if (read.Ok()) std::invoke(setze, ding, teile);
                return read;
            }};
}

// What a row or a cost centre is called.
template<class T> Element<T> Hauptname(std::int32_t gruppe) {
    return Wert<T>(
        "Name", [](const T& ding) { return ding.GetBezeichnung(-1); },
        [](T& ding, const PtString& name) { ding.SetBezeichnung(name, 1); }, Noetig(ImmerText()), gruppe);
}
template<class T> PtString KurzBezOf(const T& ding) {
    PtString text;
    ding.GetKurzBez(text, -1);
    return text;
}
template<class T> Element<T> Kurzname(std::int32_t gruppe) {
    return Wert<T>("Kurzbezeichnung", KurzBezOf<T>, &T::SetKurzBez, Text(), gruppe);
}

// Texts in other languages, with an item for each language. `texte` names those of the record, which
// `recordOf` hands out.
template<class T, class R, class F>
Element<T> Fremdsprachen(std::vector<std::pair<const char*, PtTexte R::*>> texte, F recordOf) {
    static constexpr const char *item = "Fremdsprache", *nummer = "Sprache";
    return {[=](const T& ding, QZXMLItem& zu, Stammlauf&) {
                const auto& record = static_cast<const R&>(*std::invoke(recordOf, ding));
                std::set<std::uint32_t> sprachen;
                for (const auto& [name, feld] : texte)
                    for (const auto& [sprache, text] : record.*feld)
                        if (!text.IsEmpty()) sprachen.insert(sprache);
                for (const std::uint32_t sprache : sprachen) {
                    QZXMLItem& fremde = zu.AddItem(item);
                    fremde.AddItem(nummer, sprache);
                    for (const auto& [name, feld] : texte)
                        if (const PtString text = (record.*feld).Text(sprache); !text.IsEmpty())
                            fremde.AddItem(name, text);
                }
            },
            [=](T& ding, const QZXMLItem& von, Stammlauf& lauf) {
                auto& record = static_cast<R&>(*std::invoke(recordOf, ding));
                Status result;
                for (const auto& fremde : von.Items()) {
                    if (fremde->Name() != item) continue;
                    std::optional<std::uint32_t> sprache;
                    result |= LiesWert(sprache, nummer, Noetig(Nummer()), *fremde, lauf);
                    for (const auto& [name, feld] : texte)
                        if (const PtString text = fremde->Get(name); sprache && !text.IsEmpty())
                            (record.*feld).Set(*sprache, text);
                }
                return result;
            }};
}
template<class T, class R> Element<T> Fremdsprachen(std::vector<std::pair<const char*, PtTexte R::*>> texte) {
    return Fremdsprachen<T, R>(std::move(texte), &T::GetRecord);
}

// --- models

// Differences that are told in one line, and corrected where the user wants those of this kind to be.
template<class T> struct Unterschied {
    std::int32_t gruppe;
    std::uint32_t flag;
    std::function<PtString(const T& ding, const T& modell)> text;
};

// Corrects a thing that differs from its model. It is locked for the first correction and saved at the end.
template<class T> class Korrektur {
public:
    Korrektur(T& ding, std::uint32_t flags)
        : m_ding(ding)
        , m_flags(flags) {}
    ~Korrektur() {
        if (m_gesperrt && m_gesperrt->Ok()) (void)m_ding.UnLockObject();
    }
    Korrektur(const Korrektur&) = delete;
    Korrektur& operator=(const Korrektur&) = delete;

    // What somebody else is editing stays as it is, which the log says.
    template<class F> void Korrigiere(std::uint32_t flag, F change) {
        if (!(m_flags & flag)) return;
        if (!m_gesperrt) m_gesperrt = m_ding.LockObject();
        if (!m_gesperrt->Ok()) {
            GetMessageQueue().Error() << "Das wurde nicht korrigiert, weil es gerade bearbeitet wird.";
            return;
        }
        change();
        GetMessageQueue().Warn() << "Das wurde korrigiert.";
    }
    Status Speichere() { return m_gesperrt && m_gesperrt->Ok() ? m_ding.SaveDBObj() : Status(); }

private:
    T& m_ding;
    std::uint32_t m_flags;
    std::optional<Status> m_gesperrt;
};

// Tells where a thing differs from that of its model, and corrects what `flags` name.
template<class T>
Status GleicheAb(T& ding, const T& modell, const Elemente<T>& liste,
                 const std::vector<Unterschied<T>>& unterschiede, std::uint32_t flags) {
    Korrektur korrektur(ding, flags);
    for (const Unterschied<T>& unterschied : unterschiede) {
        const auto gehoertDazu = [&](const Element<T>& element) {
            return element.gruppe == unterschied.gruppe && element.gleich;
        };
        const bool abweichend = std::ranges::any_of(liste, [&](const Element<T>& element) {
            return gehoertDazu(element) && !element.gleich(ding, modell);
        });
        if (!abweichend) continue;
        GetMessageQueue().Error() << unterschied.text(ding, modell);
        korrektur.Korrigiere(unterschied.flag, [&] {
            for (const Element<T>& element : liste)
                if (gehoertDazu(element)) element.uebernimm(ding, modell);
        });
    }
    return korrektur.Speichere();
}

} // namespace models

} // namespace zerna

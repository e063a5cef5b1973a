// How single values are written in files, and read from those that people have edited.
#pragma once

#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

inline namespace zerna {

namespace models {

template<class M> struct Wertform {
    // None leaves the element out.
    std::function<std::optional<PtString>(const M&)> schreibe;
    // None for a text that can't be read.
    std::function<std::optional<M>(const PtString&)> lies;
    // What a missing element says; without it the value stays as it is.
    std::optional<M> fehlend = {};
    // An element without text is as good as missing.
    bool leerIstNichts = true;
    // A file in which it is missing is refused.
    bool noetig = false;
    // What can't be read leaves the value as it is, and is named; else the file is refused.
    bool nurNennen = false;
};

template<class M> Wertform<M> Noetig(Wertform<M> form) {
    form.noetig = true;
    form.nurNennen = false;
    return form;
}

// Left out where it says what is meant without it anyway.
template<class M> Wertform<M> Ausser(M ohne, Wertform<M> form) {
    form.schreibe = [ohne, schreibe = form.schreibe](const M& wert) {
        return wert == ohne ? std::nullopt : schreibe(wert);
    };
    return form;
}

// A number that is left out when it is 0.
Wertform<std::uint32_t> Nummer();
Wertform<std::uint32_t> ImmerNummer();
Wertform<std::int32_t> Zahl();
// An amount, weight or percentage, left out when it is 0; people also write it with a comma.
Wertform<double> Betrag();
Wertform<double> ImmerBetrag();
Wertform<PtString> Text();
// Also when it is empty.
Wertform<PtString> ImmerText();
// A switch that is on by being there, and off where it is missing. "0" is off, too.
Wertform<bool> Schalter();
// The same, written as "1" or "0"; a missing one stays as it is.
Wertform<bool> EinsNull();
// "MM.JJJJ"; whole and short dates are read, too.
Wertform<PtDate> Monat();
Wertform<PtDate> Tag();
// "Start", or the month from which on something holds.
Wertform<PtDate> Beginn();

// One of several words. The first word of a code is written, all of them are read. Newer programs may know
// more.
template<class M> Wertform<M> Wort(std::vector<std::pair<const char*, M>> worte) {
    const auto alle = std::make_shared<const std::vector<std::pair<const char*, M>>>(std::move(worte));
    return {.schreibe = [alle](const M& code) -> std::optional<PtString> {
                for (const auto& [wort, bedeutet] : *alle)
                    if (bedeutet == code) return PtString(wort);
                return PtString();
            },
            .lies = [alle](const PtString& text) -> std::optional<M> {
                for (const auto& [wort, bedeutet] : *alle)
                    if (text.Trim() == wort) return bedeutet;
                return std::nullopt;
            },
            .nurNennen = true};
}

} // namespace models

} // namespace zerna

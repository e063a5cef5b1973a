#include "zeilenelemente.h"

inline namespace zerna {

using namespace models;

namespace {

double Zuschlag(const TKostArt& art) {
    return art.GetUeberZuschlag();
}

} // namespace

const Elemente<TKostArt>& models::Statistikelemente() {
    using T = TKostArt;
    static const Elemente<T> alle{
        Wert<T>("Kummulierung", &T::GetKumType, &T::SetKumType,
                Wort<std::int32_t>({{"Beide", 0},
                                    {"Bereichswert nicht", 1},
                                    {"Jahreswert nicht", 2},
                                    {"Beide nicht", 3},
                                    {"Beider nicht", 3}}),
                Kumulierung),
        Wert<T>("Planhochrechnung", &T::GetUebernahme, &T::SetUebernahme,
                Wort<std::int32_t>({{"keine Angabe", 0},
                                    {"Ist als Plan", 1},
                                    {"alte Planwerte", 2},
                                    {"kein Auto", 3},
                                    {"Kurve", 4}}),
                Jahreswechsel),
        Wert<T>("Planzuschlag", Zuschlag, &T::SetUeberZuschlag, Betrag(), Jahreswechsel),
        Wert<T>("Planaufteilung", &T::GetUeberVerteilung, &T::SetUeberVerteilung,
                Wort<std::int32_t>({{"ohne", 0}, {"Glättung", 1}}), Jahreswechsel),
        Wert<T>("Wertübernahme", &T::GetUeberIst, &T::SetUeberIst, Schalter(), Jahreswechsel),
    };
    return alle;
}

} // namespace zerna

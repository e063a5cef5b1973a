/*
 * Makes the columns of the built-in schemas, which are picked by number. The tables list drafts
 * that name only the differences from a plain monthly actual value, and the conversion of Entwurf
 * turns them into sSpalte. Small builders give a column per month or quarter and are combined: the
 * target tables start from Zielfaktor, the one with balances from JeMonat. EingebauteSpalten is
 * the way in; it settles the number of months before a builder sees it, and an unknown number
 * gives new, unfilled columns.
 */
#include "reportdefs/spaltenschema.h"

inline namespace zerna {

using sSpalte = TKostSpaltenSchema::sSpalte;

namespace {

// A column as its table lists it; what is left out is that of a new column.
struct Entwurf {
    // Designated initializers must follow the order of these members, so moving one breaks the
    // tables below; a changed default alters the columns that leave it out.
    std::uint16_t art = ArtWert;
    std::int32_t wertart = Wertart::Ist, zweite = Wertart::Ist;
    std::uint16_t zeitraum = ZeitMonat;
    std::uint16_t monat = MonatAuswertung;
    std::int32_t offset = 0;
    std::uint16_t vorkomma = 8, nachkomma = 0;
    std::uint16_t grafik = 0;
    const char* titel1 = "";
    const char* titel2 = "";

    operator sSpalte() const {
        sSpalte spalte;
        spalte.art = art;
        spalte.op[0] = {wertart, -1, BetragGesamt, zeitraum, monat, static_cast<std::int16_t>(offset)};
        // The second operand shares period and month with the first but takes no offset, so the
        // two cover the same time only in columns without one.
        if (HatZweiOperanden(art)) spalte.op[1] = {zweite, -1, BetragGesamt, zeitraum, monat, 0};
        spalte.vorkomma = vorkomma;
        spalte.nachkomma = nachkomma;
        spalte.grafik = grafik;
        spalte.titel[0] = titel1;
        spalte.titel[1] = titel2;
        spalte.titelAlsName = true;
        return spalte;
    }
};
using Spalten = std::vector<sSpalte>;

constexpr auto Plan = Wertart::Plan, Negativ = Wertart::NegativePrognose, Positiv = Wertart::PositivePrognose,
               Fort = Wertart::Fortschreibung, Flexibel = Wertart::FlexiblePrognose;

// Four values of the year, a gap, the deviation of the actual values in ZeitLaufendesJahr, then
// three pairs. In each pair the difference to the plan and its deviation have the same operands
// and must be changed together.
Spalten Prognosevergleich() {
    return {
        Entwurf{.wertart = Plan, .zeitraum = ZeitJahr, .vorkomma = 10, .grafik = 1, .titel1 = "Plan"},
        Entwurf{
            .wertart = Fort, .zeitraum = ZeitJahr, .vorkomma = 10, .grafik = 1, .titel1 = "Planfortschr."},
        Entwurf{
            .wertart = Negativ, .zeitraum = ZeitJahr, .vorkomma = 10, .grafik = 1, .titel1 = "neg. Progn."},
        Entwurf{
            .wertart = Positiv, .zeitraum = ZeitJahr, .vorkomma = 10, .grafik = 1, .titel1 = "pos. Progn."},
        Entwurf{.art = ArtLeer, .vorkomma = 2},
        Entwurf{.art = ArtIstAbweichung,
                .zeitraum = ZeitLaufendesJahr,
                .vorkomma = 4,
                .nachkomma = 1,
                .titel1 = "Ist-Ab"},
        Entwurf{.art = ArtSubtraktion,
                .wertart = Fort,
                .zweite = Plan,
                .zeitraum = ZeitJahr,
                .vorkomma = 10,
                .titel1 = "PlanFo. - Plan",
                .titel2 = "= Ist-Abw."},
        Entwurf{.art = ArtAbweichung,
                .wertart = Fort,
                .zweite = Plan,
                .zeitraum = ZeitJahr,
                .vorkomma = 4,
                .nachkomma = 1},
        Entwurf{.art = ArtSubtraktion,
                .wertart = Negativ,
                .zweite = Plan,
                .zeitraum = ZeitJahr,
                .vorkomma = 9,
                .titel1 = "neg. Progn.",
                .titel2 = "- Plan"},
        Entwurf{.art = ArtAbweichung,
                .wertart = Negativ,
                .zweite = Plan,
                .zeitraum = ZeitJahr,
                .vorkomma = 4,
                .nachkomma = 1},
        Entwurf{.art = ArtSubtraktion,
                .wertart = Positiv,
                .zweite = Plan,
                .zeitraum = ZeitJahr,
                .vorkomma = 9,
                .titel1 = "pos. Progn.",
                .titel2 = "- Plan"},
        Entwurf{.art = ArtAbweichung,
                .wertart = Positiv,
                .zweite = Plan,
                .zeitraum = ZeitJahr,
                .vorkomma = 4,
                .nachkomma = 1},
    };
}

// Unlike in the comparison above, the flexible forecast comes first, and the plan is subtracted
// from it alone.
Spalten FlexiblerVergleich() {
    return {
        Entwurf{
            .wertart = Flexibel, .zeitraum = ZeitJahr, .vorkomma = 10, .grafik = 1, .titel1 = "flex. Progn."},
        Entwurf{.wertart = Plan, .zeitraum = ZeitJahr, .vorkomma = 10, .grafik = 1, .titel1 = "Plan"},
        Entwurf{
            .wertart = Fort, .zeitraum = ZeitJahr, .vorkomma = 10, .grafik = 1, .titel1 = "Planfortschr."},
        Entwurf{
            .wertart = Negativ, .zeitraum = ZeitJahr, .vorkomma = 10, .grafik = 1, .titel1 = "neg. Progn."},
        Entwurf{
            .wertart = Positiv, .zeitraum = ZeitJahr, .vorkomma = 10, .grafik = 1, .titel1 = "pos. Progn."},
        Entwurf{.wertart = Wertart::LinearerTrend,
                .zeitraum = ZeitJahr,
                .vorkomma = 10,
                .grafik = 1,
                .titel1 = "Trend (lin.)"},
        Entwurf{.art = ArtLeer, .vorkomma = 7},
        Entwurf{.art = ArtIstAbweichung,
                .zeitraum = ZeitLaufendesJahr,
                .vorkomma = 4,
                .nachkomma = 1,
                .titel1 = "Ist-Ab"},
        Entwurf{.art = ArtSubtraktion,
                .wertart = Flexibel,
                .zweite = Plan,
                .zeitraum = ZeitJahr,
                .vorkomma = 10,
                .titel1 = "flex. Progn.",
                .titel2 = "- Plan"},
    };
}

// The forecast in place of what the column shows.
Entwurf Erwartet(Entwurf spalte) {
    // Period, month and offset stay, so the forecast covers the same time as the column it is made
    // from.
    spalte.wertart = Negativ;
    spalte.titel1 = "Progn";
    return spalte;
}

// How far a target is reached in the year.
Spalten Zielfaktor() {
    // The forecast is the first operand and the plan the second: 90 against 120 gives 0.75, which
    // the two decimals can show. Both target tables begin with these three columns.
    return {
        Entwurf{.art = ArtDivision,
                .wertart = Negativ,
                .zweite = Plan,
                .zeitraum = ZeitJahr,
                .monat = MonatErster,
                .vorkomma = 3,
                .nachkomma = 2,
                .grafik = 1,
                .titel1 = "Ziel-",
                .titel2 = "Faktor"},
        Entwurf{.wertart = Plan, .zeitraum = ZeitJahr, .monat = MonatErster, .titel1 = "Plan"},
        Entwurf{.wertart = Negativ, .zeitraum = ZeitJahr, .monat = MonatErster, .titel1 = "Prognose"},
    };
}

Spalten ZielJeQuartal(std::int32_t monate) {
    Spalten spalten = Zielfaktor();
    const Spalten bisher{
        Entwurf{.art = ArtLeer, .vorkomma = 2},
        Entwurf{.zeitraum = ZeitLaufendesJahr, .titel1 = "Ist"},
        Entwurf{.wertart = Plan, .zeitraum = ZeitLaufendesJahr, .titel1 = "Plan"},
        Entwurf{.art = ArtIstAbweichung, .zeitraum = ZeitLaufendesJahr, .vorkomma = 6},
    };
    spalten.insert(spalten.end(), bisher.begin(), bisher.end());
    // A quarter that has begun counts: 12 months give quarters 0 to 3, and 7 months give 0 to 2
    // because 3 * 2 is below 7. The offset counts quarters, since the period is ZeitQuartal.
    for (std::int32_t quartal = 0; 3 * quartal < monate; ++quartal) {
        spalten.push_back(Entwurf{.art = ArtLeer, .vorkomma = 2});
        const Entwurf plan{.wertart = Plan, .zeitraum = ZeitQuartal, .monat = MonatErster, .offset = quartal};
        spalten.push_back(plan);
        spalten.push_back(Erwartet(plan));
    }
    return spalten;
}

// ... with the months of the year.
Spalten ZielJeMonat(std::int32_t monate) {
    Spalten spalten = Zielfaktor();
    spalten.push_back(Entwurf{.zeitraum = ZeitLaufendesJahr, .titel1 = "Ist"});
    spalten.push_back(Entwurf{.art = ArtLeer, .vorkomma = 1});
    // Only month, offset and width are given; Erwartet adds the forecast and its title. Twelve
    // months make 17 columns with the five before.
    for (std::int32_t monat = 0; monat < monate; ++monat)
        spalten.push_back(Erwartet({.monat = MonatErster, .offset = monat, .vorkomma = 7}));
    return spalten;
}

// A column for each month, and perhaps one for the year.
Spalten JeMonat(std::int32_t monate, bool mitJahr, const Entwurf& muster) {
    Spalten spalten;
    // mitJahr adds one round: with 12 months and the year there are 13, and the last, monat 12, is
    // the year.
    for (std::int32_t monat = 0; monat < monate + mitJahr; ++monat) {
        Entwurf entwurf = muster;
        entwurf.monat = MonatErster;
        // Either branch is an assignment. The column of the year keeps the offset of the pattern,
        // which is 0 in the calls here.
        monat < monate ? entwurf.offset = monat : entwurf.zeitraum = ZeitJahr;
        spalten.push_back(entwurf);
    }
    return spalten;
}

Spalten InMengen(Spalten spalten) {
    // Only the first operand is changed, which is enough for the columns passed in, as they show
    // one value each.
    for (sSpalte& spalte : spalten) spalte.op[0].betrag = BetragMenge;
    return spalten;
}

// Opening balance, movements and closing balance.
Spalten Bestand(std::int32_t monate) {
    // The movements are built first and framed afterwards, so 12 months give 14 columns. With
    // offset -1 the opening balance ends before the first month, whose movements would otherwise
    // count twice.
    Spalten spalten = JeMonat(monate, false, {.vorkomma = 10, .nachkomma = 2});
    const Entwurf anfang{
        .zeitraum = ZeitGesamt, .monat = MonatErster, .offset = -1, .vorkomma = 10, .nachkomma = 2};
    const Entwurf ende{.zeitraum = ZeitGesamt, .monat = MonatLetzter, .vorkomma = 10, .nachkomma = 2};
    spalten.insert(spalten.begin(), anfang);
    spalten.push_back(ende);
    return InMengen(spalten);
}

} // namespace

Spalten EingebauteSpalten(std::uint32_t nummer, std::int32_t monate) {
    // -1 stands for a whole year; the builders would make no month columns from it.
    if (monate == -1) monate = 12;
    switch (nummer) {
    case 1000:
        return JeMonat(monate, false, {.wertart = Plan});
    case 1001:
        return JeMonat(monate, false, {.nachkomma = 2});
    case 1002:
        return JeMonat(monate, true, {.wertart = Plan});
    case 1010:
        return InMengen(JeMonat(monate, false, {.wertart = Plan}));
    case 1011:
        // An empty pattern is the monthly actual value.
        return InMengen(JeMonat(monate, false, {}));
    case 1100:
        return JeMonat(monate, true, {});
    case 1101:
        return ZielJeMonat(monate);
    case 1102:
        return ZielJeQuartal(monate);
    // One column of ZeitLaufendesJahr, whatever the number of months; 1200 and 1201 ignore it too.
    case 1103:
        return {Entwurf{.zeitraum = ZeitLaufendesJahr, .nachkomma = 2}};
    case 1104:
        return JeMonat(monate, true, {.wertart = Plan, .vorkomma = 10, .nachkomma = 2});
    case 1105:
        return Bestand(monate);
    case 1200:
        return Prognosevergleich();
    case 1201:
        return FlexiblerVergleich();
    default:
        // Columns as they are when new, one for each month. Without the max, a negative number
        // would become a huge size.
        return Spalten(static_cast<std::size_t>(std::max(monate, 0)));
    }
}

} // namespace zerna

/*
 * Takes apart the short texts in which a report file names a report, a cell or a selection, and
 * writes a selection into an XML item. The two readers of report names both split off the unit at
 * the first hyphen and differ in what may follow the name. A missing separator is no error there:
 * the whole text stays in the first part and the second is empty.
 */
#include "berichtsanfrage.h"

#include "fwcore/xmltree.h"
#include "reportdefs/berichtsarten.h"

#include <map>
#include <tuple>

inline namespace zerna {

using namespace hostitems;

namespace {

// A text in two at a position, without the separator there; all of it comes first where there is none.
std::pair<PtString, PtString> Geteilt(const PtString& text, std::int32_t position, std::int32_t trenner = 1) {
    return position < 0 ? std::pair(text, PtString())
                        : std::pair(text.Left(position), text.Mid(position + trenner));
}

} // namespace

Berichtsanfrage Berichtsanfrage::Read(const PtString& text) {
    // The marker is split off first, so that hyphens in the name do no harm: "Kost
    // 2-KSt-Übersicht-PropID=17-x" gives "Kost 2", "KSt-Übersicht" and "17".
    const PtString marke = "-PropID=";
    const auto [was, id] = Geteilt(text, text.Find(marke), marke.Length());
    Berichtsanfrage anfrage;
    std::tie(anfrage.kreis, anfrage.bericht) = Geteilt(was, was.Find("-"));
    for (const char* const groesse : {"(gross)", "(mittel)"}) anfrage.bericht.Remove(groesse);
    anfrage.propID = id.Split('-').front();
    return anfrage;
}

Berichtsanfrage Berichtsanfrage::ReadDirekt(const PtString& text) {
    // In "Kost 2-KSt-Übersicht-kst=100-199" the search goes back from the first equals sign to the
    // hyphen before "kst", so the one in the range is not touched. Without an equals sign the
    // selection stays empty.
    std::int32_t trenner = text.Find("="); // the settings begin at the last hyphen before it
    while (trenner >= 0 && text.At(trenner) != "-") --trenner;
    const auto [was, auswahl] = Geteilt(text, trenner);
    Berichtsanfrage anfrage;
    std::tie(anfrage.kreis, anfrage.bericht) = Geteilt(was, was.Find("-"));
    anfrage.auswahl = auswahl;
    return anfrage;
}

std::optional<std::pair<std::int32_t, std::int32_t>> hostitems::ReadZellort(const PtString& text) {
    const std::int32_t trenner = text.Find("-");
    if (trenner < 0) return std::nullopt;
    // The line is read from the whole text and relies on ToInt stopping at the hyphen.
    return std::pair(text.ToInt(), text.Mid(trenner + 1).ToInt());
}

Status hostitems::BuildAuswahlXML(std::int32_t art, const PtString& auswahl, QZXMLItem& eigenschaften) {
    if (art == Liquiditaetsvorschau)
        for (const char* const summe :
             {"sumplanein", "sumplanaus", "sumbilanzbew", "suminvfinanz", "sumsonst"})
            eigenschaften.AddItem(summe, 0);
    // The sums of the liquidity preview are already written at this point, even though the result
    // is Failed.
    if (auswahl.IsEmpty()) return Status::Failed;
    std::map<PtString, PtString> werte;
    // insert keeps the first value of a name that occurs twice: "kst=1;kst=2" selects 1.
    for (const PtString& teil : auswahl.Split(';')) werte.insert(Geteilt(teil, teil.Find("=")));
    const auto uebernimm = [&](const PtString& name) {
        const auto wert = werte.find(name);
        if (wert != werte.end()) eigenschaften.AddItem(name, wert->second);
        return wert != werte.end();
    };
    eigenschaften.AddItem("auswahl", "1");
    for (const PtString name : {"kst", "koa"}) {
        // Both are taken over if present, and the scheme then decides the mode. "kst=100-199"
        // gives kstmodus 1, and an additional kstschema turns it into 0.
        const bool einzeln = uebernimm(name), schema = uebernimm(name + "schema");
        if (einzeln || schema) eigenschaften.AddItem(name + "modus", schema ? "0" : "1");
    }
    uebernimm("spaltenschema");
    return Status::Done;
}

} // namespace zerna

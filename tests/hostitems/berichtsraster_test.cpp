#include "berichtsdatei.h"

using testing::ElementsAre;

using Berichtsdaten = Berichtsdatei;

TEST_F(Berichtsdaten, ShowTheDefinitionThatAnItemNames) {
    Item("<auswahl>0</auswahl><auswertungsnummer>3</auswertungsnummer>");
    EXPECT_THAT(Raster("Kost 1-Kostenstellenliste-PropID=17"),
                ElementsAre("||Ist|Plan|Ist-Abw", "||03.2024|03.2024|03.2024",
                            "FKUA;Überschrift|Fertigung|||", "|Umsatz|1.200|1.000|20%",
                            "|Material|600|500|20%", "F|Rohertrag|600|500|20%", ";Seitenumbruch||||",
                            "FKUA;Überschrift|Vertrieb|||", "|Umsatz|70||", "|Material|||0%",
                            "F|Rohertrag|70||"));
}

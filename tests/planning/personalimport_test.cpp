/*
 * Checks that employees are fetched from a payroll program, narrowed to a cost centre and withheld
 * from users without the right to see pay. Lohnliste plays the payroll program: it answers from a
 * prepared list and notes what it was asked, so the test can also tell whether a request went out
 * at all. FillList has to succeed before GetListe has anything to give.
 */
#include "fwcore/lohnprogramm.h"
#include "kosthost.h"
#include "planning/personalimport.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Lohnliste : public Lohnprogramm {
public:
    PtString gefragt;
    std::vector<std::vector<QZXMLItem::Parameter>> arbeitnehmer;

    // Notes the client and, for each field, its name or, where it has none, its formula. The
    // assignment drops the note of an earlier request. The answer is hung into the request itself,
    // under ergebnis.
    Status Frage(std::uint32_t mandant, QZXMLItem& anfrage) override {
        gefragt = PtString(mandant);
        for (const QZXMLItem* const feld : anfrage.QuerySubItem("field"))
            gefragt += " " + (feld->GetParam("feldname").IsEmpty() ? feld->GetParam("formel")
                                                                   : feld->GetParam("feldname"));
        QZXMLItem& ergebnis = anfrage.AddItem("ergebnis");
        for (const auto& params : arbeitnehmer)
            ergebnis.AddItem(std::make_unique<QZXMLItem>("arbeitnehmer", PtString(), params));
        return Status::Done;
    }
};

} // namespace

TEST(Personalimport, AsksThePayrollProgramForThoseWhoMaySeePay) {
    KostHost host;
    TKostPersonalImport import;
    EXPECT_NE(import.FillList(host.Kreis(), 100, false), 0); // there is none
    // From here on requests reach this object, although the import is not handed it.
    Lohnliste lohn;
    lohn.arbeitnehmer = {{{"nummer", "7"}, {"name", "Groß"}, {"brutto", "2500.50"}, {"kostenstelle", "0100"}},
                         {{"nummer", "8"}, {"name", "Klein"}, {"brutto", "1900"}, {"kostenstelle", "200"}}};
    const auto namen = [&](bool alle) {
        std::vector<std::string> liste;
        for (const TKostArbeitnehmer* const einer : import.GetListe(alle))
            liste.push_back(einer->name.Utf8());
        return liste;
    };
    // The second round shows that the list is filled anew and does not grow.
    for (int malGefragt = 0; malGefragt < 2; ++malGefragt) {
        ASSERT_EQ(import.FillList(host.Kreis(), 100, false), 0);
        // The cost centre compares as a number, so 0100 is 100. Klein of 200 is kept too, but
        // given only when all are asked for.
        EXPECT_THAT(namen(false), ElementsAre("Groß"));
        EXPECT_THAT(namen(true), ElementsAre("Groß", "Klein"));
    }
    EXPECT_EQ(import.GetListe(false)[0]->brutto, 2500.5);
    EXPECT_EQ(lohn.gefragt,
              "10010 Personalstammdaten.PersNummer Personalstammdaten.Name Personalstammdaten.Vorname "
              "Abrechnungsdaten.Gesamtbrutto Abrechnungsdaten.Einmalbezug gesbrutto;-;ebz "
              "Personalstammdaten.Stammkst");
    ASSERT_EQ(import.FillList(host.Kreis(), 0, true), 0);
    EXPECT_THAT(namen(false), ElementsAre("Groß", "Klein"));

    // Emptied so that it can be seen below that a user without the right causes no request.
    lohn.gefragt = {};
    host.users.LogIn("Bert");
    host.users.Grant("Bert", "Controlling");
    TKostPersonalImport ohneRecht;
    EXPECT_NE(ohneRecht.FillList(host.Kreis(), 0, false), 0);
    EXPECT_THAT(ohneRecht.GetListe(true), IsEmpty());
    EXPECT_TRUE(lohn.gefragt.IsEmpty());
    host.users.Grant("Bert", "Controlling/Lohn");
    // The added right counts at once, even for the import object that was refused before.
    EXPECT_EQ(ohneRecht.FillList(host.Kreis(), 0, false), 0);
}

// Models as files, so that they travel between accounting firms: "Modell7.xml" has the settings and master
// data of model 7, and "Modellimport.xml" beside it lists the models of its folder.
#pragma once

#include "fwcore/xmltree.h"
#include "models/modellsuche.h"

#include <vector>

inline namespace zerna {

class ZERNA_API TKostschemaExport : public TObject {
public:
    explicit TKostschemaExport(TModellKostKreis& modell)
        : m_modell(Ref<TModellKostKreis>::Hold(&modell)) {}

    // Writes the model's file and enters it in the list. One that can't be read is left as it is, and nothing
    // is written then.
    Status ExportSchema(const Path& ordner);

    // The item of any unit.
    static Status Kostkreis2XML(TBasisKostKreis& kreis, QZXMLItem& modell);

private:
    Ref<TModellKostKreis> m_modell;
};

class ZERNA_API TKostschemaImport : public TObject {
public:
    // An entry of the list.
    struct sModellHeader {
        std::uint32_t nummer = 0;
        PtString name;
        PtString dateiName; // below the folder of the list
    };
    // Beside these, operations of the database answer their failures.
    static constexpr std::uint32_t LetzteNummer = 999;
    enum Ergebnis : std::int32_t {
        EintragUnvollstaendig = 1,
        DateiFehlt = -2,
        KeinXml = -3,
        KeinModell = -4,
        OhneSuche = 3,
        NummerVergeben = 4,
        DateiFehlerhaft = 5,
        AndererKopf = 6, // than that of the entry
        NummerUngueltig = 7,
        AbschnittFehlt = 8,
        // All was imported, and the log names rows and cost centres that formulas, allocations or
        // distribution keys rest on and that there are not.
        BezugFehlt = 9,
        NichtAlles = 10, // see ImportSchema
    };

    // Without search for who only fills units.
    explicit TKostschemaImport(TModellSuche* suche = nullptr)
        : m_suche(Ref<TModellSuche>::Hold(suche)) {}

    // Those before an incomplete entry are in the list. A folder without list has no models.
    static Status ImportHeaderFile(const Path& ordner, std::vector<sModellHeader>& liste);

    // Makes a model of a file: all of it or nothing, and the log tells why. An entry without number and name
    // takes those of the file. With `ersetzen` it takes the place of the model that has its number. What is
    // no matter of files, such as users' rights, stays there, and while units share the model so do rows and
    // cost centres that the file lacks. Those that it would have their values read in another way stay as
    // they are, and the answer is NichtAlles.
    Status ImportSchema(const Path& ordner, const sModellHeader& eintrag, bool ersetzen = true);
    // The caller has locked the unit, and saves it afterwards.
    Status XML2Kostkreis(const QZXMLItem& modell, TBasisKostKreis& kreis);

private:
    Status LegeAn(const QZXMLItem& modell, std::uint32_t nummer, bool ersetzen);

    Ref<TModellSuche> m_suche;
};

} // namespace zerna

// A car dealer's unit that follows SKR51: two brands, two locations, and a few characteristics that one of
// the makers calls by another name.
#pragma once

#include "costcentres/skr51kfz.h"
#include "kosthost.h"
#include "utilbox/filesystemtool.h"

inline constexpr std::int32_t Mandantendaten = 19, Installation = 21; // destinations

// The path below the destination is the same for both, so a shipped file and one of the client
// differ only in ziel and name.
inline Path Skr51Datei(const TestHost& host, std::int32_t ziel, const PtString& name) {
    return host.folders.Folder(ziel) / "import/kost/skr51-kfz-branche" / name;
}

// Creates the folder first, as a new test host need not have it, and replaces the file as a whole.
inline void SchreibeSkr51(const TestHost& host, std::int32_t ziel, const PtString& name,
                          const std::string& zeilen) {
    const Path datei = Skr51Datei(host, ziel, name);
    EXPECT_EQ(TFileSystemTool::MakePath(datei.Folder()), 0);
    EXPECT_EQ(TFileSystemTool::WriteBytes(datei, {zeilen.data(), zeilen.size()}), 0);
}

// Files and property are written before SetSKR51Kfz, so they are in place when it is switched on.
inline void WirdAutohaus(KostHost& host, std::int32_t kreis = 0) {
    SchreibeSkr51(host, Installation, "Kfz-Standardmerkmale.csv",
                  "KRM-ID;KRM-Typ;Teil-KSt;Teil-Bez\n"
                  "3;Herkunft;05;Neuwagen\n"
                  "3;Herkunft;06;Gebrauchtwagen\n"
                  "3;Herkunft;09;#RES#\n"
                  "4;Absatzkanal;02;Privatkunden\n"
                  "5;Kostenträger;0307;Verkauf\n");
    // Names part 02 of characteristic 4 Flotte, where the standard file has Privatkunden. The file
    // name carries the number 12 and the name that Alpha has in the property below.
    SchreibeSkr51(host, Mandantendaten, "custom/0012_Alpha.csv", "4;Absatzkanal;02;Flotte\n");
    EXPECT_EQ(host.Kreis(kreis).SetKostKreisProperty(TKostSKR51Kfz::Einstellung, "1;Marke;1;Beta;0034\n"
                                                                                 "1;Marke;3;Alpha;12\n"
                                                                                 "2;Standort;0;Zentrale\n"
                                                                                 "2;Standort;1;Nordstadt"),
              0);
    EXPECT_EQ(host.Kreis(kreis).SetSKR51Kfz(true), 0);
}

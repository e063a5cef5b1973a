// How users name the categories of cost centres: "Region=Nord;Süd;Sparte=Metall". A value without title
// belongs to the title before it.
#pragma once

#include "fwcore/xmltree.h"
#include "project/kostkreis.h"

// Writes the categories into the settings of a report, see TKostAuswertungen::GetAndConfigFromXML. Ends the
// program for one that there is not.
void ChooseCategories(const PtString& text, TKostKreis& unit, QZXMLItem& settings);

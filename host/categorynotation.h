// How users name the categories of cost centres: "Region=Nord;Süd;Sparte=Metall". A value without title
// belongs to the title before it.
#pragma once

#include "costcentres/kostenstelle.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"

// Writes the categories into the settings of a report, see TKostAuswertungen::GetAndConfigFromXML. Ends the
// program for one that there is not.
void ChooseCategories(const PtString& text, TKostKreis& unit, QZXMLItem& settings);

// Gives a cost centre that is being edited these categories and no others. Those that there are not are made.
void SetCategories(const PtString& text, TKostKreis& unit, TKostStelle& costCentre);
// The same again.
PtString CategoriesText(TKostKreis& unit, const TKostStelle& costCentre);

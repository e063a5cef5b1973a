// How files and tables write when a Kostenart is paid, and with how much VAT: "sofort=40;1=60" is the rest a
// month later, "Januar=50;Juli=50" half of each year's amount in these months, "19;07.2020=16" a rate and
// another one from a month on.
#pragma once

#include "datafile.h"

#include "rows/kostart.h"

#include <functional>

// "Liquidität", "Steuersatz", "Zahlung"
const std::vector<PtString>& PaymentColumns();
// What the file has no column for stays as it is. Refused for what can't be read, and for rows that are not
// paid.
void SetPayment(const DataLine& line, TKostZeile& row);
// Hands out each column with what it says, where that is not what rows have that say nothing.
void TellPayment(const TKostArt& row, const std::function<void(const char* column, const PtString&)>& tell);

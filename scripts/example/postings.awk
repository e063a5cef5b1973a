# Makes a company's postings and its plan from budget.csv. A line there is what a cost centre spends or earns for
# one cost type in a year: the plan of 2025, what came of it in 2024 and 2025 in percent, by how many percent a
# month may differ, how the year spreads over its months, and the number of vouchers in a month. Nothing is
# random, and amounts are whole cents until they are printed, so the files are always the same.

BEGIN {
    FS = ";"
    folder = ENVIRON["folder"]
    seasons["gleich"] = "1 1 1 1 1 1 1 1 1 1 1 1"
    seasons["quartal"] = "1 0 0 1 0 0 1 0 0 1 0 0"
    seasons["jahr"] = "1 0 0 0 0 0 0 0 0 0 0 0"
    seasons["lohn"] = "10 10 10 10 10 13 10 10 10 10 17 10" # with holiday pay and Christmas bonus
    seasons["heizung"] = "19 17 13 8 3 1 1 1 2 7 12 16"
    seasons["saison"] = "45 70 120 150 155 130 90 65 50 40 40 45"
    seasons["vorlauf"] = "75 105 135 140 130 100 75 55 45 40 45 55" # material comes before the season
    seasons["werbung"] = "60 90 120 110 90 60 40 110 180 60 40 40" # with a fair in September

    # What a piece of furniture earns on average, at the cost centres that sell some.
    price[300] = 185
    price[310] = 205
    furniture["4400"] = furniture["4120"] = furniture["4125"] = 1

    print "Datum;Beleg;Kostenart;Kostenstelle;Betrag;Text" > (folder "/postings.csv")
    print "Datum;Beleg;Kostenart;Kostenträger;Betrag;Text" > (folder "/postings-cost-units.csv")
    print "Datum;Zeile;Kostenstelle;Menge" > (folder "/quantities.csv")
    print "Kostenart;Kostenstelle;Jan;Feb;Mrz;Apr;Mai;Jun;Jul;Aug;Sep;Okt;Nov;Dez" > (folder "/plan.csv")
}

NR > 1 {
    line[++lines] = $0
    plan = $1 ";" $2
    for (month = 1; month <= 12; month++) {
        plan = plan ";" whole(share($3, $7, month) / 100) * 100
        if ($1 in furniture) planned[$2, month] += share($3, $7, month) / price[$2]
    }
    print plan > (folder "/plan.csv")
}

END {
    for (place in price) {
        plan = "3900;" place
        for (month = 1; month <= 12; month++) plan = plan ";" whole(planned[place, month] / 10) * 10
        print plan > (folder "/plan.csv")
    }
    for (year = 2024; year <= 2025; year++)
        for (month = 1; month <= 12; month++) {
            for (i = 1; i <= lines; i++) enter(i)
            print_month()
            print_quantities()
        }
}

# To the nearest whole number, away from zero.
function whole(number) { return number < 0 ? -int(0.5 - number) : int(number + 0.5) }

function share(amount, season, month,    weights, sum, i) {
    split(seasons[season], weights, " ")
    for (i = 1; i <= 12; i++) sum += weights[i]
    return amount * weights[month] / sum
}

# A month's vouchers of a line: of different amounts that add up, and spread over its days.
function enter(i,    f, percent, cents, sum, count, k, part, left, day, texts, kinds, text, unit) {
    split(line[i], f, ";")
    percent = year == 2024 ? f[4] : f[5]
    cents = whole(share(f[3] * percent, f[7], month)) # percent of euros are cents
    cents = whole(cents * (100 + (i * 7 + month * 5 + year * 3) % (2 * f[6] + 1) - f[6]) / 100)
    if (f[1] in furniture) sold[f[2]] += cents / 100 / (price[f[2]] * (97 + (month * 5 + year) % 7) / 100)
    count = f[8]
    kinds = split(f[10], texts, "/")
    for (k = 1; k <= count; k++) sum += weight(i, k)
    left = cents
    for (k = 1; k <= count && cents != 0; k++) {
        part = k == count ? left : whole(cents * weight(i, k) / sum)
        left -= part
        day = 2 + int(26 * k / count)
        number[i]++
        text = texts[number[i] % kinds + 1]
        unit = f[9] == "" ? "" : substr(f[9], number[i] % length(f[9]) + 1, 1)
        entries[day] = entries[day] f[1] ";" f[2] ";" part ";" text ";" unit "\n"
    }
}
function weight(i, k) { return 60 + (i * 11 + k * 37 + month * 17 + year) % 81 }

# In the order of their days, numbered through the year.
function print_month(    day, i, count, rows, f, head, amount) {
    if (month == 1) voucher = 0
    for (day = 1; day <= 28; day++) {
        count = split(entries[day], rows, "\n") - 1
        for (i = 1; i <= count; i++) {
            split(rows[i], f, ";")
            head = sprintf("%02d.%02d.%d;%d-%05d;%s", day, month, year, year % 100, ++voucher, f[1])
            amount = euros(f[3])
            print head ";" f[2] ";" amount ";" f[4] > (folder "/postings.csv")
            if (f[5]) print head ";" f[5] "0;" amount ";" f[4] > (folder "/postings-cost-units.csv")
        }
        entries[day] = ""
    }
}

function print_quantities(    place) {
    for (place in price) {
        printf "01.%02d.%d;3900;%d;%d\n", month, year, place, whole(sold[place]) > (folder "/quantities.csv")
        sold[place] = 0
    }
}

function euros(cents,    sign) {
    if (cents < 0) { sign = "-"; cents = -cents }
    return sprintf("%s%d,%02d", sign, int(cents / 100), cents % 100)
}

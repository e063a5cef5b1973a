// Reads the folder "fibu" in a client's folder. A line is one thing with its fields behind it, separated by
// ";"; dates are written TT.MM.JJJJ, amounts 1234,50. What stands in brackets may be empty, "#" opens a
// comment:
//
//     stamm.csv     Jahr; begin; end; [currency key]
//                   Kreis; booking circle; cost connection 0 or 1
//                   Stapel; begin of the fiscal year; period
//                   Konto; number; name
//                   Bilanz; number; name
//                   Kennzahl; scheme; number; name; [formula]
//                   Grenze; scheme; number; better; [deviation]; [deviation]; [amount]
//                   Posten; account; amount; date of the invoice; [date of payment]
//
//     JJJJ-MM.csv   Buchung; period; account; amount; [counter account]; [date]; [number]; [text]; [circle]
//                   Bilanz; number; value kind; 13 times [value]
//                   Kennzahl; scheme; number; value kind; 13 times [value]
//
//     belege/JJJJ-MM/<voucher>.pdf
//
// A year's file has the name of its first month. A "Stapel" is a batch that is not posted yet, and circle 1
// has a cost connection unless a line says otherwise. A "Grenze" judges a key figure, 0 where higher is
// better or 1 where lower is, from two deviations in percent on; differences up to its amount don't matter. A
// line that cannot be read makes its whole file unreadable, for the figures without it would be wrong.
#include "fwcore/fibudateien.h"

#include "cfgsvc/destinations.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"
#include "utilbox/textfile.h"

#include <algorithm>
#include <charconv>
#include <cmath>

inline namespace zerna {

namespace {

constexpr std::int32_t clientData = 19; // key of the destination

Path Folder(std::uint32_t mandant) {
    return CDestinationManager::Get(clientData) / mandant / "fibu";
}

PtString MonthName(PtDate datum) {
    return StrmFmt(datum, 40).Text().Left(7);
}

bool Convert(const PtString& text, PtString& value) {
    value = text;
    return true;
}

bool Convert(const PtString& text, double& value) {
    std::string number = text.Utf8();
    if (number.find('.') != std::string::npos) return false;
    std::replace(number.begin(), number.end(), ',', '.');
    const char* end = number.data() + number.size();
    return !number.empty() && std::from_chars(number.data(), end, value).ptr == end && std::isfinite(value);
}

bool Convert(const PtString& text, std::int32_t& value) {
    const auto number = ParseNumber32(text);
    value = static_cast<std::int32_t>(number.value_or(0));
    return number && value >= 0;
}

bool Convert(const PtString& text, PtDate& value) {
    return ConvertStringToDate(text, "TT.MM.JJJJ", value).Ok() && !value.IsEmpty();
}

template<class N, class T> bool ConvertNumber(const PtString& text, T& value) {
    N number = 0;
    const bool good = Convert(text, number);
    value = T(number);
    return good;
}
bool Convert(const PtString& text, KontoNummer& value) {
    return ConvertNumber<double>(text, value);
}
bool Convert(const PtString& text, Key& value) {
    return ConvertNumber<std::int32_t>(text, value);
}
bool Convert(const PtString& text, AddWertart& value) {
    return ConvertNumber<std::int32_t>(text, value);
}

bool Convert(const PtString& text, std::optional<double>& value) {
    return Convert(text, value.emplace());
}

// The fields of a line, taken from left to right.
class Fields {
public:
    explicit Fields(const PtString& line)
        : m_fields(line.Split(';')) {}

    PtString Next() { return m_next < m_fields.size() ? m_fields[m_next++].Trim() : PtString(); }
    template<class... T> Fields& Need(T&... values) {
        ((m_good = Convert(Next(), values) && m_good), ...);
        return *this;
    }
    // An empty field leaves its value as it is.
    template<class... T> Fields& Allow(T&... values) {
        (Allow(Next(), values), ...);
        return *this;
    }
    // Everything was as it should be.
    bool IsGood() const { return m_good; }

private:
    template<class T> void Allow(const PtString& text, T& value) {
        if (!text.IsEmpty()) m_good = Convert(text, value) && m_good;
    }

    std::vector<PtString> m_fields;
    std::size_t m_next = 0;
    bool m_good = true;
};

// A position of the balance sheet or a key figure; false for another kind of line.
bool ReadCell(const PtString& kind, Fields& fields, TIdentifikation& zelle) {
    if (kind == "Bilanz") {
        zelle.art = 1;
        fields.Need(zelle.konto);
    } else if (kind == "Kennzahl") {
        zelle.art = 6;
        fields.Need(zelle.schema, zelle.kennzahl);
    }
    return zelle.art != 0;
}

bool IsKreis(std::int32_t nummer) {
    return nummer >= 1 && nummer <= 31;
}

bool ReadKreis(Fields& fields, Rechnungswesen::Stammdaten& daten) {
    std::int32_t nummer = 0;
    std::int32_t mitKost = 0;
    fields.Need(nummer, mitKost);
    if (!IsKreis(nummer)) return false;
    const std::uint32_t bit = 1u << (nummer - 1);
    daten.kreise |= bit;
    daten.kostKreise = mitKost ? daten.kostKreise | bit : daten.kostKreise & ~bit;
    return true;
}

bool ReadStapel(Fields& fields, Rechnungswesen::Stammdaten& daten) {
    PtDate beginn{0};
    std::int32_t periode = 0;
    fields.Need(beginn, periode);
    for (Rechnungswesen::Jahr& jahr : daten.jahre) {
        if (jahr.beginn != beginn) continue;
        jahr.offeneStapel.push_back(periode);
        return true;
    }
    return false;
}

bool ReadGrenze(Fields& fields, Rechnungswesen::Stammdaten& daten) {
    TIdentifikation kennzahl;
    kennzahl.art = 6;
    std::int32_t kleinerIstBesser = 0;
    Rechnungswesen::Grenzen grenzen;
    fields.Need(kennzahl.schema, kennzahl.kennzahl, kleinerIstBesser)
        .Allow(grenzen.grenze1, grenzen.grenze2, grenzen.geringfuegig);
    grenzen.kleinerIstBesser = kleinerIstBesser != 0;
    daten.grenzen[kennzahl] = grenzen;
    return kleinerIstBesser <= 1;
}

bool ReadLine(const PtString& kind, Fields& fields, Rechnungswesen::Stammdaten& daten) {
    if (kind == "Grenze") return ReadGrenze(fields, daten);
    if (kind == "Kreis") return ReadKreis(fields, daten);
    if (kind == "Stapel") return ReadStapel(fields, daten);
    if (kind == "Jahr") {
        auto& jahr = daten.jahre.emplace_back();
        fields.Need(jahr.beginn, jahr.ende).Allow(jahr.waehrung);
        return jahr.Monate() >= 1 && jahr.Monate() <= 12;
    }
    if (kind == "Posten") {
        auto& posten = daten.posten.emplace_back();
        fields.Need(posten.konto, posten.betrag, posten.rechnung).Allow(posten.zahlung);
        return true;
    }
    TIdentifikation zelle;
    if (kind == "Konto") {
        zelle.art = 2;
        fields.Need(zelle.konto);
    } else if (!ReadCell(kind, fields, zelle)) {
        return false;
    }
    fields.Need(daten.namen[zelle]);
    if (kind == "Kennzahl") fields.Allow(daten.formeln[zelle]);
    return true;
}

bool ReadLine(const PtString& kind, Fields& fields, Rechnungswesen::Jahresdaten& daten) {
    if (kind == "Buchung") {
        auto& buchung = daten.buchungen.emplace_back();
        fields.Need(buchung.periode, buchung.konto, buchung.betrag)
            .Allow(buchung.gegenkonto, buchung.belegdatum, buchung.belegnummer, buchung.text, buchung.kreis);
        return buchung.periode <= 15 && IsKreis(buchung.kreis);
    }
    auto& reihe = daten.reihen.emplace_back();
    if (!ReadCell(kind, fields, reihe.zelle)) return false;
    fields.Need(reihe.art);
    for (std::int32_t periode = 1; periode <= 13; ++periode) {
        std::optional<double> wert;
        fields.Allow(wert);
        if (wert) reihe.werte[periode] = *wert;
    }
    return true;
}

template<class T> std::shared_ptr<T> Read(const Path& file) {
    TextReader reader;
    if (!reader.Open(file).Ok()) return nullptr;
    auto daten = std::make_shared<T>();
    PtString line;
    for (std::int32_t number = 1; reader.ReadLine(line); ++number) {
        if (line.Trim().IsEmpty() || line.StartsWith("#")) continue;
        Fields fields(line);
        if (ReadLine(fields.Next(), fields, *daten) && fields.IsGood()) continue;
        GetMessageQueue().Error() << "Die Daten des Rechnungswesens sind nicht lesbar: " << file.Text()
                                  << ", Zeile " << number << ".";
        return nullptr;
    }
    return daten;
}

} // namespace

std::shared_ptr<const Rechnungswesen::Stammdaten> FibuDateien::GetStammdaten(std::uint32_t mandant) {
    Stamm& stamm =
        m_stamm.try_emplace(mandant, Stamm{FileWatch(Folder(mandant) / "stamm.csv")}).first->second;
    if (!stamm.file.HasChanged()) return stamm.daten;
    const auto daten = Read<Stammdaten>(stamm.file.File());
    if (daten)
        std::sort(daten->jahre.begin(), daten->jahre.end(),
                  [](const Jahr& a, const Jahr& b) { return a.beginn < b.beginn; });
    return stamm.daten = daten;
}

std::shared_ptr<const Rechnungswesen::Jahresdaten> FibuDateien::GetJahresdaten(std::uint32_t mandant,
                                                                               PtDate beginn) {
    const Path file = Folder(mandant) / (MonthName(beginn) + ".csv");
    // A year that has just begun has no postings yet.
    return TFileSystemTool::ExistFile(file) ? Read<Jahresdaten>(file) : std::make_shared<Jahresdaten>();
}

Status FibuDateien::GetOriginal(std::uint32_t mandant, PtDate datum, const PtString& beleg,
                                const Path& ziel) {
    const auto original = Path::Within(Folder(mandant) / "belege" / MonthName(datum), beleg + ".pdf");
    if (!original || !TFileSystemTool::ExistFile(*original)) return Status::NotFound;
    return ziel.IsEmpty() ? Status::Done : TFileSystemTool::CopyFile(*original, ziel);
}

} // namespace zerna

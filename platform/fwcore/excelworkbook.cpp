/*
 * Turns the commands of a report into an xlsx file through libxlsxwriter. Send passes each command
 * to Run, which creates a Sheet at "Initialize" and finds the Sheet method for the others in a
 * table. The Sheet writes cells at once into a temporary draft, while it collects column widths
 * and remembers failures. "LoadAuswertung" adds the chart, sets widths and pages, closes the draft
 * and copies it over the target. Titles and head must precede the range, and columns and lines the
 * values that use them.
 */
#include "fwcore/excelworkbook.h"

#include "utilbox/characters.h"
#include "utilbox/csvfield.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"

#include <algorithm>
#include <clocale>
#include <cmath>
#include <map>
#include <optional>
#include <utility>
#include <xlsxwriter.h>

inline namespace zerna {

namespace {

using Arguments = std::vector<std::string>;

bool IsTrue(const std::string& argument) {
    return argument == "true";
}

// The library behind this writes numbers as the host's language does, but Excel reads them only with a
// point.
class DecimalPoint {
public:
    // Switches the calling thread only. m_plain is declared before m_before because the second
    // initializer already needs it.
    DecimalPoint()
        : m_plain(newlocale(LC_ALL_MASK, "C", nullptr))
        , m_before(uselocale(m_plain)) {}
    // The old locale is put back first, since one that is still in use must not be freed.
    ~DecimalPoint() {
        uselocale(m_before);
        freelocale(m_plain);
    }
    DecimalPoint(const DecimalPoint&) = delete;
    DecimalPoint& operator=(const DecimalPoint&) = delete;

private:
    locale_t m_plain;
    locale_t m_before;
};

// A number as a report writes it, 1.234,50 or 1234,50, in English 1,234.50 or 1234.50, and the format in
// which Excel shows the same.
struct ShownNumber {
    double value;
    std::uint8_t decimals;
    bool grouped;
};

// Parses the text, then writes the value back and accepts it only if the same text results. In
// German "1.234,50" gives 1234.5 with two decimals, grouped. "12.5" would be read as 125, is not
// written that way, and so stays text, as does "007".
std::optional<ShownNumber> ReadNumber(const std::string& text, bool english) {
    const char point = english ? '.' : ',';
    const std::size_t place = text.find(point);
    const std::size_t decimals = place == std::string::npos ? 0 : text.size() - place - 1;
    // Keeps the number of decimals within the eight bits that it is stored in.
    if (decimals > 15) return std::nullopt;

    std::string plain = text;
    std::erase(plain, english ? ',' : '.');
    std::replace(plain.begin(), plain.end(), point, '.');
    const double value = AtofC(plain);
    const auto isWritten = [&](NumberForm form) {
        return StrmFmt(value, form, static_cast<std::int32_t>(decimals)).Text() == text;
    };
    const auto digits = static_cast<std::uint8_t>(decimals);
    // The form without separators is tried first: "12,50" looks the same in both and counts as not
    // grouped.
    if (isWritten(english ? NumberForm::Plain : NumberForm::File)) return {{value, digits, false}};
    if (isWritten(english ? NumberForm::English : NumberForm::Screen)) return {{value, digits, true}};
    return std::nullopt;
}

// What the numbers of a chart look like.
struct ChartNumbers {
    bool haveDecimals = false;
    bool haveThousands = false;
};

// Looks at all series together, so that they share one number format. Points without a value are
// skipped.
ChartNumbers NumbersOf(const TGraphList& values, std::int32_t series) {
    ChartNumbers numbers;
    double value = 0;
    PtString label;
    for (std::int32_t s = 0; s < series; ++s) {
        for (std::int32_t point = 0; point < values.GetPointCount(); ++point) {
            if (!values.GetValue(point, s, value, label).Ok()) continue;
            numbers.haveDecimals |= value != std::round(value);
            numbers.haveThousands |= std::abs(value) >= 1000;
        }
    }
    return numbers;
}

// The library escapes control characters in cells, but not in charts, and Excel takes those for damaged.
std::string ForChart(const PtString& text) {
    return Printable(text.Utf8());
}

// A column past the last one stays past it.
lxw_col_t ColumnAt(const std::string& argument) {
    // Without the limit 70000 would wrap round to column 4464 and overwrite cells there; as 65535
    // it is refused by the library.
    return static_cast<lxw_col_t>(std::clamp(ToInt(argument), 0, 0xFFFF));
}

// Drops the mark that kept a spreadsheet from running the text as a formula; in a text cell it would show.
std::string WithoutMark(const std::string& text) {
    // Only a mark that NoFormula would set again is dropped: "'=1" becomes "=1", but "'90s" keeps
    // its apostrophe, as "90s" needs none.
    if (!text.starts_with("'")) return text;
    const std::string rest = text.substr(1);
    return NoFormula(rest) == text ? rest : text;
}

// Excel takes no more in a cell, where it counts rare characters twice.
std::string Shortened(const std::string& text) {
    constexpr std::size_t longest = 32'767;
    // A text never has more UTF-16 units than UTF-8 bytes, so a short one needs no counting.
    if (text.size() <= longest) return text;
    std::string_view rest = text;
    std::size_t length = 0;
    while (!rest.empty()) {
        const std::string_view before = rest;
        length += TakeCharacter(rest) > 0xFFFF ? 2 : 1;
        // Cuts before the character that goes over the limit, so none is split: after 32,766
        // letters an emoji would make 32,768, and is left out whole.
        if (length > longest) return text.substr(0, text.size() - before.size());
    }
    return text;
}

} // namespace

class ExcelWorkbook::Sheet {
public:
    // Relies on the order of the members: the draft's name is needed for the book, and the book
    // for its sheet. Run has checked that there are five arguments.
    Sheet(const std::string& name, const Arguments& initialize)
        : m_target(PtString(initialize[0]))
        , m_english(initialize[4] == "en-US")
        , m_draft(TFileSystemTool::GetTempFileName("*.xlsx"))
        , m_book(NewBook(m_draft))
        , m_sheet(workbook_add_worksheet(m_book, name.c_str())) {
        SetPaper(m_sheet);
    }
    ~Sheet() {
        // Null once Load has closed the book, which frees it. Otherwise the book is dropped
        // without being written, and the target stays as it was.
        if (m_book) lxw_workbook_free(m_book);
        (void)TFileSystemTool::DeleteFile(m_draft);
    }
    Sheet(const Sheet&) = delete;
    Sheet& operator=(const Sheet&) = delete;

    void SetTitles(const Arguments& titles) {
        for (const std::string& title : titles) {
            // An empty title takes no row, so the table moves up.
            if (!title.empty()) AddHeadLine(title, {.bold = true});
        }
    }
    void SetHead(const Arguments& head) {
        // The short name loses its mark here because WriteText removes one only at the start of
        // the whole line.
        AddHeadLine(head[2] + " " + WithoutMark(head[3]) + ", KOST " + head[1] + ", " + head[0], {});
    }
    void SetAuswertungRange(const Arguments& range) {
        m_headings = ToInt(range[2]);
        // Leaves an empty row below the head. From here on m_top is fixed as the table's first
        // row: after two titles and the head it goes from 3 to 4, and two heading rows are then
        // rows 4 and 5, repeated on each printed page.
        ++m_top;
        const auto below = static_cast<lxw_row_t>(m_top + m_headings);
        if (m_headings > 0) worksheet_repeat_rows(m_sheet, static_cast<lxw_row_t>(m_top), below - 1);
    }
    void AddSpalte(const Arguments& spalte) {
        Column& column = m_columns[ColumnAt(spalte[0])];
        column.alignment = spalte[1] == "left"     ? LXW_ALIGN_LEFT
                           : spalte[1] == "center" ? LXW_ALIGN_CENTER
                                                   : LXW_ALIGN_RIGHT;
        // Left alignment marks a column of names. SetWert groups the numbers behind the last one,
        // and SetPages keeps the columns up to it in sight.
        if (column.alignment == LXW_ALIGN_LEFT) m_names = ColumnAt(spalte[0]) + 1;
        column.hasNumbers = IsTrue(spalte[2]) || column.alignment == LXW_ALIGN_RIGHT;
        column.isPercent = IsTrue(spalte[3]);
        const std::int32_t decimals = ToInt(spalte[5]);
        column.width = ToInt(spalte[4]);
        // Makes room for the decimals and their point: width 10 with 2 decimals becomes 13. A
        // width of 0 must stay 0, as it hides the column.
        if (column.width > 0 && decimals > 0) column.width += decimals + 1;
    }
    void AddZeile(const Arguments& zeile) {
        // The limit keeps a wild line number from growing the list without bound. Lines that are
        // skipped get the plain style.
        const auto index = static_cast<std::size_t>(std::clamp(ToInt(zeile[0]), 0, LXW_ROW_MAX));
        if (index >= m_lines.size()) m_lines.resize(index + 1);
        m_lines[index] = {IsTrue(zeile[1]), IsTrue(zeile[2]), IsTrue(zeile[3])};
    }
    void SetWert(const Arguments& wert);
    void AddChart(const PtString& title, const TGraphList& values);
    // Puts the workbook in the place of the target.
    Status Load();
    const Path& Target() const { return m_target; }

private:
    struct LineStyle {
        bool bold = false;
        bool italic = false;
        bool gray = false;

        auto operator<=>(const LineStyle&) const = default;
    };
    // Everything that tells one cell format from another. The comparison covers all fields, which
    // lets the style serve as the key of m_formats; a new field needs no more than to be set in
    // Format.
    struct Style {
        LineStyle line = {};
        std::uint8_t alignment = LXW_ALIGN_LEFT;
        bool isNumber = false;
        bool isPercent = false;
        bool grouped = false;
        std::uint8_t decimals = 0;

        auto operator<=>(const Style&) const = default;
    };
    struct Column {
        std::uint8_t alignment = LXW_ALIGN_RIGHT;
        bool hasNumbers = false;
        bool isPercent = false;
        std::int32_t width = 0; // 0 hides
        // Length of the longest text so far, collected by SetWert and turned into a width in Load.
        std::int32_t longest = 0;
    };

    static lxw_workbook* NewBook(const Path& file) {
        // With constant memory the library writes a row out as soon as a later one begins, which
        // is why SetWert insists on ascending rows.
        lxw_workbook_options options{.constant_memory = 1, .tmpdir = nullptr, .use_zip64 = 0};
        return workbook_new_opt(file.Native(), &options);
    }
    static void SetPaper(lxw_worksheet* sheet) {
        constexpr std::uint8_t a4 = 9;
        worksheet_set_paper(sheet, a4);
        worksheet_set_landscape(sheet);
        // One page wide and as many long as it takes; SetPages allows more pages across for a wide
        // report.
        worksheet_fit_to_pages(sheet, 1, 0);
    }
    void SetPages();
    // Wide enough for its longest text, within reason.
    static std::int32_t WidthFor(std::int32_t longest, std::int32_t least) {
        constexpr std::int32_t widest = 60;
        // The cap wins over both: a longest text of 10 with a least width of 13 gives 13, one of
        // 70 gives 60.
        return std::min(std::max(least, longest + 2), widest);
    }
    void SetWidth(lxw_worksheet* sheet, lxw_col_t column, std::int32_t longest, std::int32_t least = 0,
                  bool hidden = false) {
        lxw_row_col_options options{.hidden = hidden, .level = 0, .collapsed = 0};
        Check(worksheet_set_column_opt(sheet, column, column, WidthFor(longest, least), nullptr, &options));
    }
    static lxw_col_t SeriesColumn(std::int32_t series) { return static_cast<lxw_col_t>(series + 1); }
    void WriteValues(lxw_worksheet* sheet, const TGraphList& values, std::int32_t series);
    lxw_format* Format(const Style& style);
    void WriteText(lxw_worksheet* sheet, lxw_row_t row, lxw_col_t column, const std::string& text,
                   const Style& style) {
        // The mark goes before the text is cut, so that it doesn't count towards the limit.
        Check(
            worksheet_write_string(sheet, row, column, Shortened(WithoutMark(text)).c_str(), Format(style)));
    }
    void AddHeadLine(const std::string& text, const LineStyle& line) {
        WriteText(m_sheet, static_cast<lxw_row_t>(m_top++), 0, text, {.line = line});
    }
    // A failure doesn't stop the commands that follow; it sticks until Load, which then refuses to
    // replace the target.
    void Check(lxw_error fault) {
        if (fault != LXW_NO_ERROR) m_complete = false;
    }

    Path m_target;
    bool m_english;
    Path m_draft;
    lxw_workbook* m_book;
    lxw_worksheet* m_sheet;
    std::map<Style, lxw_format*> m_formats;

    std::int32_t m_top = 0; // first row of the table
    std::int32_t m_headings = 0;
    std::map<lxw_col_t, Column> m_columns;
    std::int32_t m_names = 0; // columns up to the last one with names; those behind them hold values
    std::vector<LineStyle> m_lines;
    std::int32_t m_row = 0; // what was written before can't be changed
    bool m_complete = true; // everything found its place on the sheet
};

lxw_format* ExcelWorkbook::Sheet::Format(const Style& style) {
    // A reference into the map, so that the new format is stored for the next cell of this style.
    // The formats belong to the book and are freed with it.
    lxw_format*& format = m_formats[style];
    if (format) return format;
    format = workbook_add_format(m_book);
    if (style.line.bold) format_set_bold(format);
    if (style.line.italic) format_set_italic(format);
    if (style.line.gray) format_set_bg_color(format, 0xD9D9D9);
    format_set_align(format, style.alignment);
    if (!style.isNumber) return format;
    // Excel's own notation, whatever the report's language: grouped with two decimals and percent
    // gives "#,##0.00%".
    std::string number = style.grouped ? "#,##0" : "0";
    if (style.decimals) number += "." + std::string(style.decimals, '0');
    format_set_num_format(format, (number + (style.isPercent ? "%" : "")).c_str());
    return format;
}

void ExcelWorkbook::Sheet::SetWert(const Arguments& wert) {
    const std::int32_t row = ToInt(wert[0]);
    // The same row may come again for its next column, but a lower one is already written out and
    // makes the report incomplete.
    if (row < std::exchange(m_row, row)) m_complete = false;
    const auto sheetRow = static_cast<lxw_row_t>(m_top + row);
    const lxw_col_t sheetColumn = ColumnAt(wert[1]);
    Column& column = m_columns[sheetColumn];
    column.longest = std::max(column.longest, PtString(wert[2]).Length());

    const bool isHeading = row < m_headings;
    // Wraps to a huge number for a heading row, which does no harm because isHeading is asked
    // first. The lines of AddZeile count from the first row below the headings.
    const auto line = static_cast<std::size_t>(row - m_headings);
    Style style{.line = isHeading               ? LineStyle{.bold = true}
                        : line < m_lines.size() ? m_lines[line]
                                                : LineStyle(),
                .alignment = column.alignment};
    const auto number = isHeading || !column.hasNumbers ? std::nullopt : ReadNumber(wert[2], m_english);
    // Headings, columns without numbers and whatever ReadNumber doesn't recognise are written as
    // text.
    if (!number) return WriteText(m_sheet, sheetRow, sheetColumn, wert[2], style);
    style.isNumber = true;
    style.isPercent = column.isPercent;
    // Behind the names numbers are grouped even if the report wrote them without separators. They
    // then need more room than the text received: "1234567,00" has 10 characters, "1.234.567,00"
    // has 12.
    style.grouped = number->grouped || sheetColumn >= m_names;
    if (style.grouped)
        column.longest = std::max(
            column.longest, StrmFmt(number->value, NumberForm::Screen, number->decimals).Text().Length());
    style.decimals = number->decimals;
    // Excel multiplies by 100 where the format has a percent sign, so 12.5 is stored as 0.125.
    Check(worksheet_write_number(m_sheet, sheetRow, sheetColumn,
                                 column.isPercent ? number->value / 100 : number->value, Format(style)));
}

// Names stay in sight beside the values, and a report too wide for one page takes several side by side.
void ExcelWorkbook::Sheet::SetPages() {
    constexpr std::int32_t readable = 300; // characters across a page
    std::int32_t names = 0, values = 0;
    for (const auto& [place, column] : m_columns)
        if (column.width > 0) (place < m_names ? names : values) += WidthFor(column.longest, column.width);
    // Names that would fill more than half a page are neither frozen nor repeated, as too little
    // room would be left for the values.
    const bool hasRoom = m_names > 0 && names <= readable / 2;
    worksheet_freeze_panes(m_sheet, static_cast<lxw_row_t>(m_top + m_headings),
                           static_cast<lxw_col_t>(hasRoom ? m_names : 0));
    if (names + values <= readable) return;
    const std::int32_t room = hasRoom ? readable - names : readable;
    if (hasRoom) worksheet_repeat_columns(m_sheet, 0, static_cast<lxw_col_t>(m_names - 1));
    // Rounds up to whole pages: with names of 40 and values of 600 characters, 260 remain for
    // values on a page, which makes 3 pages.
    worksheet_fit_to_pages(m_sheet, static_cast<std::uint16_t>((values + room - 1) / room), 0);
}

// Points below each other, series side by side.
void ExcelWorkbook::Sheet::WriteValues(lxw_worksheet* sheet, const TGraphList& values, std::int32_t series) {
    constexpr std::int32_t amount = 14; // as wide as one
    const std::uint8_t decimals = NumbersOf(values, series).haveDecimals ? 2 : 0;
    lxw_format* const format =
        Format({.alignment = LXW_ALIGN_RIGHT, .isNumber = true, .grouped = true, .decimals = decimals});
    // The chart takes its names from these cells, so their texts must suit a chart as well.
    const auto oneLine = [](const PtString& text) {
        PtString line = ForChart(text);
        line.Replace("\n", " ");
        return line;
    };
    std::int32_t longest = 0;
    for (std::int32_t s = 0; s < series; ++s) {
        const lxw_col_t column = SeriesColumn(s);
        const PtString legend = oneLine(values.GetLegend(s));
        WriteText(sheet, 0, column, legend.Utf8(), {.line = {.bold = true}, .alignment = LXW_ALIGN_RIGHT});
        SetWidth(sheet, column, legend.Length(), amount);
        double value = 0;
        PtString label;
        for (std::int32_t point = 0; point < values.GetPointCount(); ++point) {
            // A point without a value leaves its cell empty, and its label too unless another
            // series has a value there.
            if (!values.GetValue(point, s, value, label).Ok()) continue;
            const auto row = static_cast<lxw_row_t>(point + 1);
            WriteText(sheet, row, 0, oneLine(label).Utf8(), {});
            longest = std::max(longest, label.Length());
            Check(worksheet_write_number(sheet, row, column, value, format));
        }
    }
    SetWidth(sheet, 0, longest);
    worksheet_freeze_panes(sheet, 1, 1);
}

// Series that no chart can show are left out.
void ExcelWorkbook::Sheet::AddChart(const PtString& title, const TGraphList& values) {
    constexpr std::int32_t mostSeries = 255; // in one of Excel
    constexpr const char* name = "Diagramm";
    const std::int32_t points = values.GetPointCount(),
                       series = std::min(values.GetSeriesCount(), mostSeries);
    // Send comes here for every report; without values there is no second sheet.
    if (points == 0 || series == 0) return;
    // The report's sheet took over the setting when it was created, so this changes only the sheet
    // that follows.
    m_book->options.constant_memory = 0; // a chart knows the texts of cells in memory only
    lxw_worksheet* const sheet = workbook_add_worksheet(m_book, name);
    SetPaper(sheet);
    WriteValues(sheet, values, series);

    lxw_chart* const chart = workbook_add_chart(m_book, LXW_CHART_COLUMN);
    // The points fill rows 1 to last, so this is the last row of the ranges below and not one too
    // many.
    const auto last = static_cast<lxw_row_t>(points);
    for (std::int32_t s = 0; s < series; ++s) {
        const lxw_col_t column = SeriesColumn(s);
        lxw_chart_series* const drawn = chart_add_series(chart, nullptr, nullptr);
        chart_series_set_categories(drawn, name, 1, 0, last, 0);
        chart_series_set_values(drawn, name, 1, column, last, column);
        chart_series_set_name_range(drawn, name, 0, column);
    }
    if (!title.IsEmpty()) chart_title_set_name(chart, ForChart(title).c_str());
    chart_axis_set_label_position(chart->x_axis, LXW_CHART_AXIS_LABEL_POSITION_LOW); // below negative bars
    if (NumbersOf(values, series).haveThousands) chart_axis_set_num_format(chart->y_axis, "#,##0");
    lxw_chart_options size{};
    size.x_scale = size.y_scale = 2;
    // Below the values where they are wide, and else beside them, so that it is seen at once.
    const bool isBelow = series > points;
    // With 3 points and 12 series the values end in row 3 and the chart starts in row 5. Beside
    // the values it starts in the first column that no series uses.
    Check(worksheet_insert_chart_opt(sheet, isBelow ? last + 2 : 1, isBelow ? 1 : SeriesColumn(series), chart,
                                     &size));
}

// Widths and pages wait until now because they depend on the longest text of each column.
Status ExcelWorkbook::Sheet::Load() {
    // Never so narrow that Excel hides a number.
    for (const auto& [place, column] : m_columns)
        SetWidth(m_sheet, place, column.longest, column.width, column.width == 0);
    SetPages();
    // Returns with the book still open; the destructor frees it, and the target is not touched.
    if (!m_complete) return Status::Failed;
    // Closing frees the book even when it fails, so the pointer is given up first, or the
    // destructor would free it again.
    const lxw_error closed = workbook_close(std::exchange(m_book, nullptr));
    return closed == LXW_NO_ERROR ? TFileSystemTool::CopyFile(m_draft, m_target) : Status(Status::Storage);
}

// Defined here, where Sheet is complete, as the unique_ptr needs that to delete it.
ExcelWorkbook::ExcelWorkbook() = default;
ExcelWorkbook::~ExcelWorkbook() = default;

void ExcelWorkbook::Begin(const std::string& name) {
    // Becomes the name of the report's sheet at the next "Initialize".
    m_name = name;
}

void ExcelWorkbook::End() {
    // Drops a workbook that was never loaded, together with its draft.
    m_sheet.reset();
}

Status ExcelWorkbook::Send(const std::string& command, const Arguments& arguments, std::int32_t& code,
                           std::string& reply) {
    // Covers the whole command, as numbers are also written when the book is closed.
    const DecimalPoint forExcel;
    reply.clear();
    // A refused command still counts as delivered: the status is Done, and only the code of 1
    // tells.
    code = Run(command, arguments) ? 0 : 1;
    if (command != "LoadAuswertung" || code != 0) return Status::Done;

    // Taking the values out leaves an empty list, so the next workbook gets no chart unless
    // SetChart is called again.
    m_sheet->AddChart(m_chartTitle, std::exchange(m_chart, {}));
    const Status loaded = m_sheet->Load();
    if (loaded == Status::Storage)
        reply = "Die Datei " + m_sheet->Target().Text().Utf8() + " kann nicht geschrieben werden.";
    else if (!loaded.Ok())
        reply = "Der Bericht passt nicht auf ein Tabellenblatt.";
    // Whether loading worked or not, the sheet is finished; further commands are refused until the
    // next "Initialize".
    m_sheet.reset();
    return loaded;
}

bool ExcelWorkbook::Run(const std::string& command, const Arguments& arguments) {
    // Each command with its exact number of arguments. The methods index them unchecked, so a
    // method that reads more needs a higher number here.
    static const std::map<std::string, std::pair<std::size_t, void (Sheet::*)(const Arguments&)>> commands = {
        {"SetTitles", {3, &Sheet::SetTitles}}, {"SetHead", {4, &Sheet::SetHead}},
        {"AddSpalte", {6, &Sheet::AddSpalte}}, {"SetAuswertungRange", {5, &Sheet::SetAuswertungRange}},
        {"AddZeile", {4, &Sheet::AddZeile}},   {"SetWert", {3, &Sheet::SetWert}},
    };
    if (command == "Initialize") {
        // Excel refuses a workbook without macros under another ending.
        const bool isKnown =
            arguments.size() == 5 && Path(PtString(arguments[0])).Extension().ToLower() == ".xlsx";
        // A refused "Initialize" also discards the workbook begun before it.
        m_sheet = isKnown ? std::make_unique<Sheet>(m_name, arguments) : nullptr;
        return isKnown;
    }
    // "LoadAuswertung" is only checked for its turn here; Send does the work, since it has to
    // report the status.
    if (!m_sheet || command == "LoadAuswertung") return m_sheet != nullptr;
    const auto known = commands.find(command);
    if (known == commands.end() || known->second.first != arguments.size()) return false;
    (m_sheet.get()->*known->second.second)(arguments);
    return true;
}

} // namespace zerna

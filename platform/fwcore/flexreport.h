// What the host asks of a report to show, print and export it: columns, headings and lines. Every report of
// the module answers through these two classes.
#pragma once

#include "fwcore/tobject.h"
#include "utilbox/ptstring.h"

#include <cstdint>

inline namespace zerna {

class TFlexReportLine;
class TMandant;

// What a report is made for.
enum class vxPrintMod : std::int32_t {
    Screen = 0,
    Print = 1, // an empty heading is a blank, collapsed members stay hidden, plan comments count
    PrintFullHeadings = 2,
    ReportFile = 4, // text columns have widths of their own, zero cells are blank
};

class PLATFORM_API TFlexReportDescr : public TObject {
public:
    // The report's type code, set by each constructor.
    std::int32_t m_nTyp = 0;

    virtual Status Init() { return Status::Done; }
    virtual Status DeInit() { return Status::Done; }

    // Lines in order. GetNext may build further ones.
    virtual Status GetFirst(TFlexReportLine*& out) { return NoLine(out); }
    virtual Status GetNext(TFlexReportLine*& out) { return NoLine(out); }
    virtual Status GetPrev(TFlexReportLine*& out) { return NoLine(out); }
    virtual Status GetLast(TFlexReportLine*& out) { return NoLine(out); }

    // Text columns count among the columns and stand before the others.
    virtual std::int32_t GetAnzahlSpalten() { return 0; }
    virtual std::int32_t GetAnzahlTextSpalten() { return 0; }
    // Width in characters, for numbers those before the decimal point; 0 hides the column. Decimals -1 are a
    // text column. Style 0 left, 1 centre, 2 right, -1 not set.
    virtual void GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                                  std::int32_t& stil);
    // The n heading lines are asked for as 4 - n to 3.
    virtual std::int32_t GetHeadLineCount() { return 0; }
    virtual Status GetHeadLine(std::int32_t zeile, std::int32_t col, PtString& text);

    virtual std::int32_t PrintAllCols() { return 0; }
    // 0 A4 landscape, 1 A4 portrait, 2 A3 landscape, 3 A3 portrait
    virtual std::int32_t GetPaperFmt() { return 0; }
    virtual Status GetUeberschrift(PtString& text) { return NoText(text); }
    virtual Status GetUeberschrift1(PtString& text) { return NoText(text); }
    virtual Status GetZusatzText(PtString& text) { return NoText(text); }
    virtual std::int32_t GetZusatzOption(std::int32_t) { return 0; }
    virtual Status GetMandant(TMandant*& out);
    // -1 German, 0 English
    virtual PtString GetStdReportName(std::int32_t sprache) = 0;

private:
    static Status NoLine(TFlexReportLine*& out);
    static Status NoText(PtString& text);
};

class PLATFORM_API TFlexReportLine : public TObject {
public:
    virtual std::int32_t IsBold() { return 0; }
    virtual std::int32_t IsItalic() { return 0; }
    virtual std::int32_t IsGray() { return 0; }
    virtual std::int32_t IsExtra() { return 0; }
    virtual std::int32_t IsNoSplit() { return 0; }
    virtual std::int32_t IsHide() { return 0; }
    virtual std::int32_t IsEmpty() { return 0; }
    virtual std::int32_t IsChangePage() { return 0; }
    virtual std::int32_t IsZusatzFlag1() { return 0; }
    virtual std::int32_t IsZusatzFlag2() { return 0; }

    // The text of a text column; Failed for another one.
    virtual Status GetWert(std::int32_t, PtString&) { return Status::Failed; }
    // The number of any other, and what it is: 2 a percentage, 4 nothing at all, 12 nothing that can be
    // computed. Higher bits are colours.
    virtual Status GetWert(std::int32_t, double&, std::int32_t&) { return Status::Failed; }

    // The report gives the line up, which others may hold longer. From now on it answers as above.
    void LeaveReport() { m_report = nullptr; }

protected:
    explicit TFlexReportLine(TFlexReportDescr* report)
        : m_report(report) {}

    // Lent, so that a report is freed while its lines live; null once the report has given the line up.
    TFlexReportDescr* Report() const { return m_report; }

private:
    TFlexReportDescr* m_report;
};

} // namespace zerna

// A line of a report, with a cell for each value column. Reports have them by the hundred thousand, so lines
// and cells lie in memory that is made for it. Once its report is built anew or gone, a line that somebody
// still holds has no cells.
#pragma once

#include "fwcore/flexreport.h"
#include "project/export.h"
#include "reportdefs/layoutschema.h"
#include "utilbox/blockmemory.h"
#include "utilbox/rounding.h"

#include <span>
#include <vector>

inline namespace zerna {

class TKostFlexReportDescr;

class ZERNA_API TKostFlexReportLine : public TFlexReportLine {
public:
    struct Zelle {
        enum Status : std::int32_t { Prozent = 0x2, OhneWert = 0x4, NichtBerechenbar = 0xC };

        // Above the status: what its report marks the cell with, see GetColorSpalte.
        static constexpr std::uint32_t Farbe = 0xFF000000, Rot = 0x80000000, Gelb = 0x40000000,
                                       Grau = 0x20000000;

        double wert = 0;
        std::int32_t status = OhneWert;
        std::int32_t kommentar = 0; // 1 with one. No bool: two whole words are copied faster

        void Faerbe(std::uint32_t farbe) { status |= static_cast<std::int32_t>(farbe); }
        bool HasWert() const { return !(status & OhneWert); }
        bool IsNichtBerechenbar() const { return (status & NichtBerechenbar) == NichtBerechenbar; }
        // What can't be computed is not nothing.
        bool ZeigtEtwas() const { return IsNichtBerechenbar() || (HasWert() && !IsNull(wert)); }
    };
    // Beside the bits of TKostLayoutSchema::Format.
    enum Format : std::uint32_t {
        Mitglied = 0x20, // of the range whose head follows
        Kopf = 0x80,     // of the range before it; hides its members in print
        OffenerKopf = 0x40,
        Stellenart = 0x1000,        // times the kind of cost centre + 1
        Zeilenart = 0x10000,        // times the kind of row + 1
        ZweiDezimalen = 0x02000000, // where the column has none
        Immer = 0x04000000,         // also without values
    };
    enum Seite : std::uint16_t {
        Gruppenkopf = 1, // a cost centre whose rows follow, or a row with its cost centres
        OhneNummer = 2,
        NurGedruckt = 8, // an empty line that screens leave out
        NichtTeilen = 16,
        Verborgen = 32, // until its report shows it again
    };

    explicit TKostFlexReportLine(TKostFlexReportDescr& report);
    static void* operator new(std::size_t size) { return BlockMemory::Take(size); }
    static void operator delete(void* zeile, std::size_t size) { BlockMemory::GiveBack(zeile, size); }

    std::int32_t IsBold() override { return Hat(TKostLayoutSchema::Fett); }
    std::int32_t IsItalic() override { return Hat(TKostLayoutSchema::Kursiv); }
    std::int32_t IsGray() override { return Hat(TKostLayoutSchema::Hintergrund); }
    std::int32_t IsExtra() override { return (format & TKostLayoutSchema::Abstand) != 0; }
    std::int32_t IsNoSplit() override { return (seite & NichtTeilen) != 0; }
    std::int32_t IsHide() override;
    std::int32_t IsEmpty() override { return nummer == 0 && !(format & TKostLayoutSchema::Seitenvorschub); }
    std::int32_t IsChangePage() override;
    // Exports have a line for it. Heads of groups are theirs to place.
    bool IsExportiert() { return !IsHide() && !IsEmpty() && !IsChangePage(); }

    Status GetWert(std::int32_t col, PtString& text) override;
    Status GetWert(std::int32_t col, double& wert, std::int32_t& status) override;
    // Null for another column.
    const Zelle* Wertzelle(std::int32_t col) const;

    // The colour code of a cell as its highest byte; 0 for texts and for cells without.
    std::int32_t GetColorSpalte(std::int32_t col) const;
    // The cell bears the mark of a comment; texts never do.
    bool IsWithComment(std::int32_t col) const;

    bool IsGruppenkopf() const { return seite & Gruppenkopf; }
    // It stands for a cost centre.
    bool IsStelle() const { return format & 0xF * Stellenart; }
    bool IsReihe() const { return format & 0xF * Zeilenart; }
    // Values are computed for it, which heads and texts have none of.
    bool HatAdresse() const { return zeile || kst; }
    // A cell shows something other than 0.
    bool HatWerte() const;
    // As people read it; 0 for a total and for lines without.
    std::uint32_t GetNummer() const;
    // Its own text, or else what its unit calls the row or cost centre.
    PtString GetBezeichnung() const;
    // Empty where the row or cost centre has none, and beside a text of its own.
    PtString GetKurzBez() const { return bezeichnung.IsEmpty() ? NameImKreis(true) : PtString(); }
    // The responsible person of a cost centre.
    PtString GetKStVerantw() const;

    std::uint32_t nummer = 0; // of the row or cost centre that the line shows
    // What its cells are computed for; 0 where the columns say it.
    std::uint32_t kst = 0;
    std::uint32_t zeile = 0;
    std::int32_t merkmal = -1; // the report's own, such as the kind of value that the line shows
    std::uint32_t format = 0;
    std::uint16_t seite = 0;
    PtString bezeichnung; // in place of the name of its row or cost centre

    // None once the report has given the line up.
    std::span<Zelle> Zellen() { return Report() ? m_zellen : std::span<Zelle>(); }
    std::span<const Zelle> Zellen() const { return Report() ? m_zellen : std::span<const Zelle>(); }

private:
    TKostFlexReportDescr* Bericht() const;
    // A group head that is shown as a line stands out.
    bool Hat(std::uint32_t bit) const;
    PtString NameImKreis(bool kurz) const;

    std::vector<Zelle, BlockAllocator<Zelle>> m_zellen;
};

} // namespace zerna

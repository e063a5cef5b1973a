// Reports as Excel workbooks, against the same cells written with the workbook library by hand.

#include "bericht.h"
#include "comparison.h"
#include "mandantenjahr.h"

#include "fwcore/excelworkbook.h"
#include "reports/kostenstellenliste.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/temporaryfolder.h"

#include <xlsxwriter.h>

namespace {

// 100 rows for 1,000 cost centres, with the actual values of twelve months.
constexpr std::uint32_t Berichtszeilen = 100, Stellen = 1000;
// The months size both the column schema and, through it, the width of each line that the two
// sides write.
constexpr std::int32_t Monate = 12;

// Builds the report on the first call and hands out the same one afterwards. Export and VonHand
// both call it before they return their lambda, so the work of building it stays out of the
// lambdas.
TKoLiReportDescr& Bericht() {
    static const Ref<TKoLiReportDescr> bericht = [] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1001u, Monate);
        // The year and the ranges "1-100" and "1-1000" come from the same constants, so a change
        // of size needs no second place.
        auto neu = NeuerBericht<TKoLiReportDescr>(Jahr(Stellen).Kreis(), "1-" + PtString(Berichtszeilen),
                                                  "1-" + PtString(Stellen), *spalten, {2024, 6, 30});
        // There must be more than 100 * 1000 = 100,000 lines; a report that came out short would
        // make the comparison meaningless.
        Check(neu->Zeilen().size() > Berichtszeilen * Stellen, "its lines");
        return neu;
    }();
    return *bericht;
}

Path Datei() {
    // Static, so that the folder outlives each single run and both sides write to the same path.
    static const TemporaryFolder ordner;
    return ordner.Folder() / "bericht.xlsx";
}

Side Export() {
    TKoLiReportDescr& bericht = Bericht();
    return {[&bericht] {
        (void)TFileSystemTool::DeleteFile(Datei());
        // Stands before the export and lives to the end of the lambda, although nothing is passed
        // on from it.
        const ExcelWorkbook excel;
        (void)bericht.DoExcelExport(0, Datei().Text());
        Check(TFileSystemTool::FileSize(Datei()) > 0, "the workbook");
    }};
}

Side VonHand() {
    TKoLiReportDescr& bericht = Bericht();
    return {[&bericht] {
        // With constant_memory the library keeps only the current row and writes it out when the
        // next one begins. Rows therefore have to come in ascending order, as platz does below.
        lxw_workbook_options options{.constant_memory = 1, .tmpdir = nullptr, .use_zip64 = 0};
        lxw_workbook* const mappe = workbook_new_opt(Datei().Native(), &options);
        lxw_worksheet* const blatt = workbook_add_worksheet(mappe, nullptr);
        lxw_format* const format = workbook_add_format(mappe);
        format_set_num_format(format, "0");
        lxw_row_t platz = 0;
        for (const auto& zeile : bericht.Zeilen()) {
            // Columns count from 0, so the number goes to C, the name to D and the values from E
            // on.
            lxw_col_t spalte = 2;
            worksheet_write_number(blatt, platz, spalte++, zeile->GetNummer(), format);
            worksheet_write_string(blatt, platz, spalte++, zeile->GetBezeichnung().Utf8().c_str(), format);
            for (const auto& zelle : zeile->Zellen())
                worksheet_write_number(blatt, platz, spalte++, zelle.wert, format);
            ++platz;
        }
        // Closing is what writes the file; it also frees the workbook with its sheet and format,
        // so none of the three may be used after it.
        Check(workbook_close(mappe) == LXW_NO_ERROR, "the workbook by hand");
    }};
}

const Comparison mappe("a workbook of 100,000 rows, against writing it by hand", 2, Export, VonHand);

} // namespace

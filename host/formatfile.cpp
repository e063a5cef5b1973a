/*
 * Turns the options --format and --section into a layout that exports and imports of postings can
 * rely on. The settings are first checked as text, key by key, then read into a Buchungsformat,
 * and what came of that is checked again for columns and dates. This order is needed because the
 * later checks look at fields that the reading fills. Whatever doesn't pass is thrown, so a
 * section that is returned has gone through all the checks.
 */
#include "formatfile.h"

#include "cfgsvc/initext.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <filesystem>

namespace {

// The section describes the file, together with "Default".
void CheckSettings(const PtString& file, const PtString& section) {
    const IniText formats{Path(file)};
    const auto isIt = [&](const PtString& each) { return each.ToLower() == section.ToLower(); };
    // Only the named section has to exist, in whatever case it is written; nothing is said about a
    // missing "Default".
    if (std::ranges::none_of(formats.Sections(), isIt))
        throw Failure{file + " has no section \"" + section + "\""};
    for (const PtString& each : {section, PtString("Default")}) {
        const PtString where = file + ", section \"" + each + "\": ";
        for (const PtString& key : formats.Keys(each)) {
            // A key without a value is tested as an empty text.
            const PtString value = formats.Find(each, key).value_or(PtString());
            if (!IsFormatangabe(key)) throw Failure{where + "there is no column or setting \"" + key + "\""};
            if (!IsFormatwert(key, value))
                throw Failure{where + "\"" + key + "=" + value +
                              "\" needs a number, or YES or NO in capitals"};
        }
    }
}

// What is in no column of the file would be left out.
void CheckColumns(const Buchungsformat& format, const PtString& file, const PtString& section) {
    if (format.ohneSpalte.empty()) return;
    PtString names;
    // Collects all the fields first, so that one message names them together.
    for (const Importfeld each : format.ohneSpalte)
        AddPart(names, GetDataEntry(static_cast<std::int32_t>(each)), ", ");
    throw Failure{file + ", section \"" + section + "\": " + names +
                  " has a column that lies behind MaxPos or holds something else, too"};
}

} // namespace

FormatSection ReadFormatSection(const Arguments& arguments) {
    if (!arguments.Has("format") || !arguments.Has("section"))
        throw UsageError{arguments[0] + " need --format FILE and --section NAME"};
    const PtString file = arguments.Text("format");
    // The format stays empty until ReadFormatDescription fills it. Messages use the name as the
    // user typed it, and found.file is the absolute one.
    FormatSection found{ExistingFile(file), arguments.Text("section"), {}};
    CheckSettings(file, found.section);
    (void)ReadFormatDescription(found.file, found.section, found.format, false);
    CheckColumns(found.format, file, found.section);
    if (found.format.datumformat.IsEmpty() && found.format.Enthaelt(Importfeld::DatumBuch))
        throw Failure{file + ", section \"" + found.section +
                      "\": dates need a Datumformat, such as dd.mm.yyyy"};
    return found;
}

Path ExistingFile(const PtString& file) {
    if (!TFileSystemTool::ExistFile(file)) throw Failure{"there is no file " + file};
    return std::filesystem::absolute(Path(file).Native()).string();
}

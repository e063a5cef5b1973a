// What only the host can do: it draws pictures for the module, and lets users choose in its dialogs. Where
// nobody made one, nothing is drawn or chosen.
#pragma once

#include "utilbox/export.h"
#include "utilbox/path.h"
#include "utilbox/port.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

#include <cstdint>
#include <vector>

inline namespace zerna {

class TFlexReportDescr;
class TMandant;

class TGUI;
template<> PLATFORM_API Port<TGUI>* Port<TGUI>::s_newest;

class PLATFORM_API TGUI : public Port<TGUI> {
public:
    // The chart of a report as a bitmap file, with its size in points.
    virtual Status SaveReportGrafik(TMandant* mandant, TFlexReportDescr& bericht, const Path& datei,
                                    std::int32_t breite, std::int32_t hoehe) = 0;

    // What users may choose of a unit of cost accounting.
    enum class Auswahl { Zeilenschema, Stellenschema, Spaltenschema, Zeile };
    // In a dialog over a window of the host's, of the unit "Kost 1" or "Kost 2". Done when the user has
    // chosen.
    virtual Status Waehle(Auswahl, const PtString& /*einheit*/, void* /*fenster*/,
                          std::uint32_t& /*nummer*/) {
        return Status::Failed;
    }
};

// Remembers what was to be drawn, and draws nothing.
class PLATFORM_API PictureRecorder : public TGUI {
public:
    struct Picture {
        Path datei;
        std::int32_t breite;
        std::int32_t hoehe;

        bool operator==(const Picture&) const = default;
    };

    std::vector<Picture> pictures;
    Status answer;

    Status SaveReportGrafik(TMandant*, TFlexReportDescr&, const Path& datei, std::int32_t breite,
                            std::int32_t hoehe) override {
        pictures.push_back({datei, breite, hoehe});
        return answer;
    }
};

} // namespace zerna

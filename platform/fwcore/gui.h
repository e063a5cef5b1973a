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
class TObject;

class TGUI;
template<> PLATFORM_API Port<TGUI>* Port<TGUI>::s_newest;

class PLATFORM_API TGUI : public Port<TGUI> {
public:
    // The chart of a report as a bitmap file, with its size in points.
    virtual Status SaveReportGrafik(TMandant* mandant, TFlexReportDescr& bericht, const Path& datei,
                                    std::int32_t breite, std::int32_t hoehe) = 0;
    // The same of the module's analyses, which are a TKostBalancedScoreCard, TKostBreakEvenInfo and
    // TKostSaisonkurve.
    virtual Status SaveBSCGrafik(TMandant* mandant, TObject& karte, const Path& datei) = 0;
    virtual Status SaveBreakEvenGrafik(TMandant* mandant, TObject& analyse, const Path& datei) = 0;
    virtual Status SaveSaisonkurveGrafik(TMandant* mandant, TObject& kurve, const Path& datei) = 0;
    // A report file is closed, and whatever was kept for its pictures may go.
    virtual void CleanUp() {}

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
        std::int32_t breite = 0; // of a report
        std::int32_t hoehe = 0;

        bool operator==(const Picture&) const = default;
    };

    std::vector<Picture> pictures;
    Status answer;
    std::int32_t cleanedUp = 0;

    Status SaveReportGrafik(TMandant*, TFlexReportDescr&, const Path& datei, std::int32_t breite,
                            std::int32_t hoehe) override {
        return Record({datei, breite, hoehe});
    }
    Status SaveBSCGrafik(TMandant*, TObject&, const Path& datei) override { return Record({datei}); }
    Status SaveBreakEvenGrafik(TMandant*, TObject&, const Path& datei) override { return Record({datei}); }
    Status SaveSaisonkurveGrafik(TMandant*, TObject&, const Path& datei) override { return Record({datei}); }
    void CleanUp() override { ++cleanedUp; }

private:
    Status Record(const Picture& picture) {
        pictures.push_back(picture);
        return answer;
    }
};

} // namespace zerna

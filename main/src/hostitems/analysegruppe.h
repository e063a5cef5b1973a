// Analyses in report files. Each kind answers the file's questions about it, and keeps between them what it
// made for the first one: an analysis with its place in the walk over cost centres, a scorecard, an add-on
// component.
#pragma once

#include "berichtsdokument.h"
#include "utilbox/path.h"
#include "utilbox/strmfmt.h"

#include <memory>
#include <optional>

inline namespace zerna {

class TGUI;
class TKostProjectImp;

namespace hostitems {

struct Dokumentfrage {
    TKostProjectImp& project;
    Berichtsdokument dokument;
    PtString name; // of the data item
    PtString text;
    std::int32_t sprache; // -1 German, 0 English

    // What stands behind a marker in the text; none without it.
    std::optional<PtString> Hinter(const PtString& marke) const;
    // The item of the file that it is about; empty for none.
    PtString PropID() const { return Hinter("-PropID=").value_or(""); }
    // As the reports of the file write them: 1.234 in an English one may be a little more than 1.
    NumberForm Zahlenform() const;
};

class Analysegruppe {
public:
    virtual ~Analysegruppe() = default;

    // An answer that is not set leaves the file what it shows.
    virtual Status Antworte(const Dokumentfrage& frage, StrmFmt& antwort) = 0;
    // Has the host draw it. NotFound while there is nothing to draw.
    virtual Status Zeichne(TGUI& gui, const Dokumentfrage& frage, const Path& datei) = 0;
};

// Those of one report file.
class Analysegruppen {
public:
    Analysegruppen();
    ~Analysegruppen();

    // The data items that they answer.
    std::vector<PtString> Namen() const;
    // By the name of a data item, or by the word for its picture: "BSC", "BreakEven", "Saisonkurve". Null for
    // others.
    Analysegruppe* Find(const PtString& name) const;
    Analysegruppe* FindBild(const PtString& bericht) const;

private:
    struct Eintrag {
        std::vector<PtString> namen;
        PtString bild;
        std::unique_ptr<Analysegruppe> gruppe;
    };
    std::vector<Eintrag> m_gruppen;
};

} // namespace hostitems

} // namespace zerna

// The catalogue of views that a project offers for the data cube: its sources, and the views of each. Those
// that users stored come from a port, as no program of ours stores any.
#pragma once

#include "fwcore/tproject.h"
#include "utilbox/port.h"
#include "utilbox/ptstring.h"

#include <vector>

inline namespace zerna {

class TWuerfelAnsicht;

class Ansichtenablage;
template<> PLATFORM_API Port<Ansichtenablage>* Port<Ansichtenablage>::s_newest;

class PLATFORM_API Ansichtenablage : public Port<Ansichtenablage> {
public:
    struct Eintrag {
        PtString name;
        std::int32_t merkmal = 0; // the host's own
    };

    // The stored views of a source, such as "Kost 1".
    virtual std::vector<Eintrag> Ansichten(const PtString& quelle) = 0;
    // Gives the view the rows and columns of a stored one; NotFound without.
    virtual Status Lade(const PtString& quelle, const PtString& name, TWuerfelAnsicht& ansicht) = 0;
};

class PLATFORM_API TAnsichten : public TObject {
public:
    // The project outlives it.
    explicit TAnsichten(TProject& project)
        : m_project(project) {}

    virtual Status GetDescription(PtString& text) = 0;
    // The sources, and the views of each, from 0. Failed, and the text unchanged, behind the last one.
    virtual Status GetSubItem(std::int32_t quelle, PtString& text) = 0;
    virtual Status GetSubLevel(std::int32_t quelle, std::int32_t ansicht, PtString& text,
                               std::int32_t& merkmal) = 0;
    virtual Status LoadAnsicht(std::int32_t quelle, std::int32_t nummer, TWuerfelAnsicht& ansicht) = 0;

protected:
    // A stored view; Failed without.
    static Status GetAt(const PtString& quelle, std::int32_t position, PtString& name, std::int32_t& merkmal);

    TProject& m_project;
};

} // namespace zerna

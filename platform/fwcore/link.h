// Links into the host's programs: "velmora://Controlling?mandant=10010?kreis=1".
#pragma once

#include "utilbox/port.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

#include <vector>

inline namespace zerna {

class PLATFORM_API Link {
public:
    explicit Link(const PtString& programm = "Controlling")
        : m_text("velmora://" + programm) {}

    // No value can end its parameter or begin another.
    Link& Add(const PtString& name, const PtString& value);

    const PtString& Text() const { return m_text; }
    operator const PtString&() const { return m_text; }

private:
    PtString m_text;
};

class LinkHandler;
template<> PLATFORM_API Port<LinkHandler>* Port<LinkHandler>::s_newest;

class PLATFORM_API LinkHandler : public Port<LinkHandler> {
public:
    // The handler in force; standard output when nobody made one.
    static LinkHandler& Current();

    virtual Status Open(const PtString& link) = 0;
};

// Prints the link, for the user to open.
class PLATFORM_API ConsoleLinks : public LinkHandler {
public:
    Status Open(const PtString& link) override;
};

class PLATFORM_API LinkRecorder : public LinkHandler {
public:
    const std::vector<PtString>& Opened() const { return m_opened; }

    Status Open(const PtString& link) override {
        m_opened.push_back(link);
        return Status::Done;
    }

private:
    std::vector<PtString> m_opened;
};

} // namespace zerna

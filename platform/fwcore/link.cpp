/*
 * Builds links with encoded parameter values, and supplies the handler that opens them.
 */
#include "fwcore/link.h"

#include <iostream>

inline namespace zerna {

template<> Port<LinkHandler>* Port<LinkHandler>::s_newest = nullptr;

LinkHandler& LinkHandler::Current() {
    return CurrentOr<ConsoleLinks>();
}

Link& Link::Add(const PtString& name, const PtString& value) {
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (const char letter : value.Utf8()) {
        const auto code = static_cast<unsigned char>(letter);
        // "a?b" becomes "a%3Fb", as a bare "?" would begin another parameter. Bytes from 128 up
        // pass unchanged; as signed char they would compare below the space.
        if (code > ' ' && letter != '?' && letter != '%')
            text += letter;
        else
            text += {'%', digits[code / 16], digits[code % 16]};
    }
    m_text += "?" + name + "=" + text;
    return *this;
}

Status ConsoleLinks::Open(const PtString& link) {
    std::cout << link.Utf8() << std::endl;
    return Status::Done;
}

} // namespace zerna

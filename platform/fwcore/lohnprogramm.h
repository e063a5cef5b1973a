// The payroll program, as far as others may ask it.
#pragma once

#include "fwcore/xmltree.h"
#include "utilbox/port.h"

inline namespace zerna {

class Lohnprogramm;
template<> PLATFORM_API Port<Lohnprogramm>* Port<Lohnprogramm>::s_newest;

class PLATFORM_API Lohnprogramm : public Port<Lohnprogramm> {
public:
    // The request names the fields wanted of a client's employees. The answer comes into the same tree: an
    // item "arbeitnehmer" for each, anywhere below, with the fields as parameters.
    virtual Status Frage(std::uint32_t mandant, QZXMLItem& anfrage) = 0;
};

} // namespace zerna

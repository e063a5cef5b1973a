// The financial accounting of clients as files that the accounting program writes into their folders.
#pragma once

#include "fwcore/rechnungswesen.h"
#include "utilbox/filewatch.h"

inline namespace zerna {

class PLATFORM_API FibuDateien : public Rechnungswesen {
public:
    std::shared_ptr<const Stammdaten> GetStammdaten(std::uint32_t mandant) override;
    std::shared_ptr<const Jahresdaten> GetJahresdaten(std::uint32_t mandant, PtDate beginn) override;
    Status GetOriginal(std::uint32_t mandant, PtDate datum, const PtString& beleg, const Path& ziel) override;

private:
    struct Stamm {
        FileWatch file;
        std::shared_ptr<const Stammdaten> daten = nullptr;
    };
    std::map<std::uint32_t, Stamm> m_stamm; // by client, as read last
};

} // namespace zerna

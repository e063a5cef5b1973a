// The models of an accounting firm, by number: complete sets of master data from which units of its clients
// are made. New ones are made here.
#pragma once

#include "fwcore/tcontent.h"
#include "project/modellkostkreis.h"

inline namespace zerna {

class ZERNA_API TModellSuche : public TContent {
public:
    // In the firm's database.
    explicit TModellSuche(PtBase& base)
        : m_base(base) {}

    PtBase& Base() const { return m_base; }

    // Each is a new TModellKostKreis.
    Status Step(std::int32_t& position, TObject*& out) override;
    // NotFound for a number that none has.
    Status Get(TModellKostKreis*& out, std::uint32_t nummer) const;
    // What a new one begins with, not stored yet.
    static Ref<KostKreis> Anfang(PtBase& base);
    // An empty one. Duplicate, with a message, for a number that exists.
    Status CreateModell(TModellKostKreis*& out, std::uint32_t nummer);

private:
    PtBase& m_base;
    Stammsaetze<KostKreis> m_alle;
};

} // namespace zerna

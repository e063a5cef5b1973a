/*
 * Builds a working installation for a test: it logs in a user with all rights, opens the manager,
 * and creates and selects one client. Restart runs Close and Reopen, and a failed step ends in an
 * exception from Require.
 */
#include "testing/testhost.h"

#include <stdexcept>

inline namespace zerna {

namespace {

constexpr std::uint32_t mandantNummer = 10010;

// A test without its host could only fail in confusing ways.
void Require(Status status, const char* what) {
    if (!status.Ok())
        throw std::runtime_error("TestHost: " + std::string(what) + " (" + std::to_string(status) + ")");
}

} // namespace

TestHost::TestHost(PtDate heute)
    : clock(heute) {
    users.Grant("Anna", "*");
    users.LogIn("Anna");
    Open();
    m_mandant = AddMandant(mandantNummer, "Muster GmbH");
    Require(m_manager->SetCurrentMandantNr(mandantNummer), "no client");
}

void TestHost::Open() {
    Require(QZManager::Open(folders.Folder(19), m_manager), "no installation");
}

Ref<TMandant> TestHost::AddMandant(std::uint32_t nummer, const PtString& name) {
    Ref<TMandant> mandant;
    Require(m_manager->CreateMandant(nummer, name, mandant.Out()), "no client");
    return mandant;
}

void TestHost::Restart() {
    Close();
    Reopen();
}

void TestHost::Close() {
    // The client is released before the manager that created it. Until Reopen, Manager() and
    // Mandant() have nothing to return.
    m_mandant.Clear();
    m_manager.reset();
}

void TestHost::Reopen() {
    Open();
    // The client is looked up by its number, not created again.
    Require(m_manager->SetCurrentMandantNr(mandantNummer), "no client");
    Require(m_manager->GetCurrentMandant(m_mandant.Out()), "no client");
}

} // namespace zerna

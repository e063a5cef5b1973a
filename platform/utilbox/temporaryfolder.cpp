/*
 * Lets mkdtemp make a folder with a unique name in place of the X's, and deletes it in the
 * destructor.
 */
#include "utilbox/temporaryfolder.h"

#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

inline namespace zerna {

TemporaryFolder::TemporaryFolder() {
    std::error_code fault;
    std::string name = (fs::temp_directory_path(fault) / "XXXXXX").string();
    if (mkdtemp(name.data())) m_folder = PtString(name);
}

TemporaryFolder::~TemporaryFolder() {
    std::error_code fault;
    // With the error code a failed deletion is not thrown out of the destructor.
    if (!m_folder.IsEmpty()) fs::remove_all(m_folder.Native(), fault);
}

} // namespace zerna

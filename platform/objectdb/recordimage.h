// The members of a record as the database sees them: found by their place, and kept as an image of what the
// file holds.
#pragma once

#include "objectdb/storedclass.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

inline namespace zerna {

inline char* At(PtObject& record, std::ptrdiff_t offset) {
    return reinterpret_cast<char*>(&record) + offset;
}
inline const char* At(const PtObject& record, std::ptrdiff_t offset) {
    return reinterpret_cast<const char*>(&record) + offset;
}
inline StoredList& ListOf(PtObject& record, const ListInfo& info) {
    return *reinterpret_cast<StoredList*>(At(record, info.offset));
}
inline PtReference& ReferenceOf(PtObject& record, const ReferenceInfo& info) {
    return *reinterpret_cast<PtReference*>(At(record, info.offset));
}
std::vector<PtReference> ReferencesOf(PtObject& record);

std::string ImageOf(const PtObject& record);
// Takes the next member's content off an image.
std::string_view TakeContent(std::string_view& image, const ColumnOps& ops);
// Puts an image's members back into the record; of two images only those in which they differ.
void RestoreFields(PtObject& record, std::string_view image, std::optional<std::string_view> unlike = {});

} // namespace zerna

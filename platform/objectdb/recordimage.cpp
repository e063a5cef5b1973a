/*
 * Turns a record's members into one string of bytes and back. ImageOf lays the parts one behind
 * the other, and RestoreFields walks the class's columns and lets TakeContent cut off one content
 * at a time, so both must keep the same order.
 */
#include "objectdb/recordimage.h"

inline namespace zerna {

std::vector<PtReference> ReferencesOf(PtObject& record) {
    std::vector<PtReference> references;
    for (const ReferenceInfo& info : record.Class().references)
        references.push_back(ReferenceOf(record, info));
    return references;
}

std::string ImageOf(const PtObject& record) {
    std::string image;
    image.reserve(256);
    for (const ImagePart& part : record.Class().image) {
        if (part.ops)
            part.ops->save(At(record, part.offset), image);
        else
            image.append(At(record, part.offset), part.size);
    }
    return image;
}

std::string_view TakeContent(std::string_view& image, const ColumnOps& ops) {
    std::uint32_t size = static_cast<std::uint32_t>(ops.size);
    // A size of 0 means a varying length, which stands in four bytes before the content: a text of
    // 5 bytes takes 9 off the image.
    if (!size) {
        image.copy(reinterpret_cast<char*>(&size), sizeof size);
        image.remove_prefix(sizeof size);
    }
    const std::string_view content = image.substr(0, size);
    image.remove_prefix(size);
    return content;
}

void RestoreFields(PtObject& record, std::string_view image, std::optional<std::string_view> unlike) {
    for (const Column& column : record.Class().columns) {
        const std::string_view content = TakeContent(image, *column.ops);
        // The comparison also moves the second image on, which keeps both at the same column.
        if (unlike && content == TakeContent(*unlike, *column.ops)) continue;
        column.ops->restore(At(record, column.offset), content);
    }
}

} // namespace zerna

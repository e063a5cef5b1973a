/*
 * Turns trees of named items with parameters and text into XML and back, with pugixml between
 * them. Reading goes from file to blob to text, where Parse checks the document and Read builds
 * the items; writing goes the other way through Write. Names that XML doesn't allow are escaped as
 * "_xHHHH_" and come back unchanged. A parent owns its items, so pointers from the searches are
 * only lent and end with the item. A read that fails in parsing leaves the tree without root, and
 * then Get and GetInt give their fallbacks.
 */
#include "fwcore/xmltree.h"

#include "utilbox/characters.h"
#include "utilbox/edgetext.h"
#include "utilbox/failedread.h"
#include "utilbox/filesystemtool.h"

#include <pugixml.hpp>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <optional>
#include <sstream>

inline namespace zerna {

namespace {

// Bounds the recursion of Read and Write, so that a deeply nested tree can't exhaust the stack
// there. The root is level 1; one item at level 1001 makes the whole operation fail.
constexpr std::int32_t deepest = 1000;

// Keeps texts as they are, blank ones and line ends too.
constexpr unsigned parsing = pugi::parse_cdata | pugi::parse_escapes | pugi::parse_wconv_attribute |
                             pugi::parse_ws_pcdata_single | pugi::parse_doctype;

bool MayBeginName(char32_t c) {
    const bool letter = (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    // 0xD7 and 0xF7 are the signs for times and divided by, which lie among the accented letters
    // but aren't allowed in names. The colon is left out as well and gets escaped, so no name
    // looks like one with a namespace prefix.
    const bool accented = c >= 0xC0 && c <= 0x2FF && c != 0xD7 && c != 0xF7;
    // Characters from 0x10000 on must pass, because an escape has only four hex digits.
    return letter || accented || c == '_' || c >= 0x10000;
}
bool MayFollowInName(char32_t c) {
    return MayBeginName(c) || (c >= '0' && c <= '9') || c == '-' || c == '.';
}

// "_x", four hex digits and "_".
constexpr std::size_t escapeLength = 7;

// The character that stands as "_xHHHH_" at the begin of the text.
std::optional<char32_t> Escaped(std::string_view text) {
    if (text.size() < escapeLength || !text.starts_with("_x") || text[6] != '_') return std::nullopt;
    std::uint16_t code = 0;
    // The parser has to stop exactly at the closing "_": "_x00G0_" ends early and is taken as
    // plain text.
    if (std::from_chars(&text[2], &text[6], code, 16).ptr != &text[6]) return std::nullopt;
    // Halves of surrogate pairs are no characters and have no valid UTF-8, so such an escape stays
    // as it is written.
    const bool half = code >= 0xD800 && code < 0xE000;
    return half ? std::nullopt : std::optional<char32_t>(code);
}

// The reverse of FromXmlName. "07.2020" becomes "_x0030_7.2020": a digit can't begin a name, but
// digits and points may follow.
std::string ToXmlName(const PtString& name) {
    // Character 0 stands for no character at all.
    if (name.IsEmpty()) return "_x0000_";
    std::string xml;
    for (std::string_view rest = name.Utf8(); !rest.empty();) {
        // A name that already contains something like "_x0020_" gets its first underscore escaped,
        // "_x005F_x0020_". Reading turns that back into the underscore and the rest, and not into
        // a blank.
        const bool looksEscaped = Escaped(rest).has_value();
        const char32_t c = TakeCharacter(rest);
        if (!looksEscaped && (xml.empty() ? MayBeginName(c) : MayFollowInName(c))) {
            AppendCharacter(xml, c);
            continue;
        }
        char escape[16];
        std::snprintf(escape, sizeof escape, "_x%04X_", static_cast<unsigned>(c));
        xml += escape;
    }
    return xml;
}

// Bytes outside of escapes are copied one by one, which keeps longer UTF-8 characters whole. An
// escape for 0 adds nothing, so "_x0000_" becomes the empty name again.
PtString FromXmlName(std::string_view xml) {
    std::string name;
    while (!xml.empty()) {
        const std::optional<char32_t> escaped = Escaped(xml);
        if (!escaped)
            name += xml.front();
        else if (*escaped != 0)
            AppendCharacter(name, *escaped);
        xml.remove_prefix(escaped ? escapeLength : 1);
    }
    return name;
}

// XML has no place for control characters, not even for escaped ones.
std::string ToXmlText(const PtString& text) {
    std::string xml = text.Utf8();
    // Looks at unsigned bytes: those of umlauts and other longer UTF-8 characters are 0x80 or more
    // and stay. As signed ones they would be negative and be removed.
    std::erase_if(xml, [](unsigned char c) { return c < ' ' && c != '\t' && c != '\n' && c != '\r'; });
    return xml;
}

// False when the item is nested too deep.
bool Write(const QZXMLItem& item, pugi::xml_node parent, std::int32_t depth = 1) {
    // The nodes written so far remain in the document after a failure, so the caller has to
    // discard it.
    if (depth > deepest) return false;
    pugi::xml_node node = parent.append_child(ToXmlName(item.Name()).c_str());
    for (const auto& [name, value] : item.Params())
        node.append_attribute(ToXmlName(name).c_str()).set_value(ToXmlText(value).c_str());
    if (!item.Text().IsEmpty()) node.text().set(ToXmlText(item.Text()).c_str());
    return std::ranges::all_of(item.Items(),
                               [&](const auto& child) { return Write(*child, node, depth + 1); });
}

// Null when the node is nested too deep.
std::unique_ptr<QZXMLItem> Read(pugi::xml_node node, std::int32_t depth = 1) {
    if (depth > deepest) return nullptr;
    std::vector<QZXMLItem::Parameter> params;
    for (const pugi::xml_attribute param : node.attributes())
        params.emplace_back(FromXmlName(param.name()), param.value());
    std::string text;
    // Elements have no value in pugixml, so only the text pieces add up. "a<b/>c" gives the text
    // "ac"; where the child stood between them is not kept.
    for (const pugi::xml_node part : node.children()) text += part.value();

    auto item = std::make_unique<QZXMLItem>(FromXmlName(node.name()), text, std::move(params));
    for (const pugi::xml_node part : node.children()) {
        if (part.type() != pugi::node_element) continue;
        std::unique_ptr<QZXMLItem> child = Read(part, depth + 1);
        // One item too deep fails the whole tree, so that nobody works with a part of it and takes
        // it for everything.
        if (!child) return nullptr;
        item->AddItem(std::move(child));
    }
    return item;
}

// Older programs wrote names like "07.2020" as they are.
std::string WithEscapedDigits(std::string_view text) {
    static constexpr std::pair<std::string_view, std::string_view> verbatim[] = {{"<!--", "-->"},
                                                                                 {"<![CDATA[", "]]>"}};
    std::string xml;
    while (!text.empty()) {
        // Each piece runs from one "<" to just before the next. The search starts at 1, so a piece
        // has at least one character and the loop ends.
        std::size_t taken = std::min(text.find('<', 1), text.size());
        for (const auto& [begin, end] : verbatim)
            if (text.starts_with(begin)) taken = std::min(text.find(end), text.size());
        const std::size_t name = text.starts_with("</") ? 2 : 1;
        const bool beginsWithDigit =
            text.front() == '<' && name < taken && text[name] >= '0' && text[name] <= '9';
        if (beginsWithDigit) {
            // The codes of the digits are 0x30 to 0x39, so the digit itself completes the escape.
            xml.append(text.substr(0, name)).append("_x003").append(text.substr(name, 1)).append("_");
            xml += text.substr(name + 1, taken - name - 1);
        } else {
            xml += text.substr(0, taken);
        }
        text.remove_prefix(taken);
    }
    return xml;
}

// Null when the text is no document of ours: broken, without root or with two, or with a type definition.
std::unique_ptr<QZXMLItem> Parse(std::string_view text, pugi::xml_encoding encoding) {
    pugi::xml_document document;
    pugi::xml_parse_result parsed = document.load_buffer(text.data(), text.size(), parsing, encoding);
    // The repair is tried only after the parser has met a tag it can't recognize, so proper
    // documents are read as they are. It works on single bytes and therefore needs UTF-8.
    if (parsed.status == pugi::status_unrecognized_tag && encoding == pugi::encoding_utf8)
        parsed = document.load_string(WithEscapedDigits(text).c_str(), parsing);
    if (!parsed) return nullptr;
    const pugi::xml_node root = document.first_child();
    // The parsing options keep a type definition as a node of its own, which then stands before or
    // beside the root and fails this test. Comments and the XML declaration give no nodes and do
    // no harm.
    const bool alone = root.type() == pugi::node_element && !root.next_sibling();
    return alone ? Read(root) : nullptr;
}

} // namespace

// A missing parameter and an empty one look the same to the caller.
PtString QZXMLItem::GetParam(const PtString& name) const {
    const auto found = std::ranges::find(m_params, name, &Parameter::first);
    return found == m_params.end() ? PtString() : found->second;
}

void QZXMLItem::SetParam(const PtString& name, const PtString& value) {
    // Replacing keeps the parameter's place, so the order in the written file stays stable.
    const auto found = std::ranges::find(m_params, name, &Parameter::first);
    if (found == m_params.end())
        m_params.emplace_back(name, value);
    else
        found->second = value;
}

QZXMLItem& QZXMLItem::AddItem(const PtString& name, const PtString& text) {
    return AddItem(std::make_unique<QZXMLItem>(name, text));
}
// Takes over the item, which must not be null. The reference stays valid when more items are
// added, since the list holds pointers and the items don't move.
QZXMLItem& QZXMLItem::AddItem(std::unique_ptr<QZXMLItem> item) {
    return *m_items.emplace_back(std::move(item));
}
QZXMLItem& QZXMLItem::InsertFront(const PtString& name, const PtString& text) {
    return InsertFront(std::make_unique<QZXMLItem>(name, text));
}
QZXMLItem& QZXMLItem::InsertFront(std::unique_ptr<QZXMLItem> item) {
    return **m_items.insert(m_items.begin(), std::move(item));
}

// Looks among the direct items only. The caller becomes the owner, and dropping the result
// destroys the item with everything below it.
std::unique_ptr<QZXMLItem> QZXMLItem::Remove(const QZXMLItem* item) {
    const auto found = std::ranges::find(m_items, item, &std::unique_ptr<QZXMLItem>::get);
    if (found == m_items.end()) return nullptr;
    // Moved out before the erase, which would otherwise destroy the item.
    std::unique_ptr<QZXMLItem> removed = std::move(*found);
    m_items.erase(found);
    return removed;
}

// A deep copy: the items below are cloned too, so changes to one tree don't reach the other.
std::unique_ptr<QZXMLItem> QZXMLItem::Clone() const {
    auto clone = std::make_unique<QZXMLItem>(m_name, m_text, m_params);
    for (const auto& item : m_items) clone->AddItem(item->Clone());
    return clone;
}

// The first direct item of that name; deeper ones are found by QuerySubItem.
QZXMLItem* QZXMLItem::SearchSubItem(const PtString& name) const {
    const auto found = std::ranges::find_if(m_items, [&](const auto& item) { return item->Name() == name; });
    return found == m_items.end() ? nullptr : found->get();
}

PtString QZXMLItem::Get(const PtString& name, const PtString& fallback) const {
    const QZXMLItem* item = SearchSubItem(name);
    // The fallback is for a missing item only. One that is there but empty gives the empty text.
    return item ? item->Text() : fallback;
}
std::int32_t QZXMLItem::GetInt(const PtString& name, std::int32_t fallback) const {
    const QZXMLItem* item = SearchSubItem(name);
    return item ? item->ToInt() : fallback;
}

// Searches all levels in document order: an item comes before the matches below it, and a match is
// searched further. This item itself is not among the results.
std::vector<QZXMLItem*> QZXMLItem::QuerySubItem(const PtString& name) const {
    std::vector<QZXMLItem*> found;
    for (const auto& item : m_items) {
        if (item->Name() == name) found.push_back(item.get());
        const std::vector<QZXMLItem*> below = item->QuerySubItem(name);
        found.insert(found.end(), below.begin(), below.end());
    }
    return found;
}

QZXMLItem* QZXMLItem::QuerySubItemByParam(const PtString& name, const PtString& param,
                                          const PtString& value) const {
    for (QZXMLItem* item : QuerySubItem(name))
        if (item->GetParam(param) == value) return item;
    return nullptr;
}

Status QZXMLItem::SortByParam(const PtString& param) {
    const auto lacksIt = [&](const auto& item) { return item->GetParam(param).IsEmpty(); };
    // Checked before anything moves, so the order is unchanged when -2 is returned. An empty
    // parameter counts as missing.
    if (std::ranges::any_of(m_items, lacksIt)) return -2;
    // Sorts by number, so "9" comes before "10". Items with equal numbers keep their order.
    std::ranges::stable_sort(m_items, {}, [&](const auto& item) { return item->GetParam(param).ToInt(); });
    return Status::Done;
}

PtString QZXMLTree::Get(const PtString& name, const PtString& fallback) const {
    return m_root ? m_root->Get(name, fallback) : fallback;
}
std::int32_t QZXMLTree::GetInt(const PtString& name, std::int32_t fallback) const {
    return m_root ? m_root->GetInt(name, fallback) : fallback;
}

Status QZXMLTree::ReadFile(const Path& file) {
    ClearItems();
    // The path is remembered before the file is looked for, so the tree has it even after
    // NotFound.
    m_file = file;
    if (!TFileSystemTool::ExistFile(file)) return Status::NotFound;
    PtBlob bytes;
    if (const Status read = TFileSystemTool::ReadBytes(file, bytes); !read.Ok()) return read;
    return ReadBlob(bytes);
}

Status QZXMLTree::ReadBlob(const PtBlob& blob) {
    const std::string& bytes = blob.Bytes();
    // The byte order marks of UTF-16, little and big endian. Such bytes go to the parser directly,
    // which finds the encoding from the mark; others are converted to text first.
    const bool sixteenBit = bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF");
    if (!sixteenBit) return ReadText(FromFile(blob.Text().Utf8()));
    m_root = Parse(bytes, pugi::encoding_auto);
    return m_root ? Status::Done : Status::Failed;
}

Status QZXMLTree::ReadText(const PtString& text) {
    // The old root is replaced in any case, so after a failure the tree has none.
    m_root = Parse(text.Utf8(), pugi::encoding_utf8);
    return m_root ? Status::Done : Status::Failed;
}

Status QZXMLTree::ReadStored(const PtString& text, const PtString& what) {
    // An empty text is no error here but a tree without content, whereas ReadText would fail on
    // it.
    if (text.IsEmpty()) {
        *this = QZXMLTree();
        return Status::Done;
    }
    return ReadText(text).Ok() ? Status::Done : FailedRead::Refuse(what + " ist nicht lesbar.");
}

Status QZXMLTree::WriteFile(const Path& file) const {
    PtString text;
    // The text is complete before the file is touched, so a tree that can't be written leaves the
    // existing file as it was.
    if (const Status written = WriteText(text); !written.Ok()) return written;
    return TFileSystemTool::WriteBytes(file, {text.Utf8().data(), text.Utf8().size()});
}

Status QZXMLTree::WriteToBlob(PtBlob& blob) const {
    PtString text;
    // On failure the caller's blob keeps its content.
    if (const Status written = WriteText(text); !written.Ok()) return written;
    blob = PtBlob::FromText(text);
    return Status::Done;
}

Status QZXMLTree::WriteText(PtString& text) const {
    pugi::xml_document document;
    // Fails without root or when nested too deep. The caller's text is assigned only after that.
    if (!m_root || !Write(*m_root, document)) return Status::Failed;
    std::ostringstream stream;
    document.save(stream, "  ");
    text = stream.str();
    return Status::Done;
}

} // namespace zerna

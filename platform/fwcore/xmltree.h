// A document of named items with texts, parameters and children. Any text may be a name: what XML forbids in
// names, as in "07.2024", is written as `_xHHHH_` and read back.
//
// Reading refuses type definitions, and whatever is nested deeper than 1000 items; writing refuses the same,
// so that everybody may walk a document by recursion.
#pragma once

#include "utilbox/export.h"
#include "utilbox/path.h"
#include "utilbox/ptblob.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

inline namespace zerna {

class PLATFORM_API QZXMLItem {
public:
    using Parameter = std::pair<PtString, PtString>;

    QZXMLItem(PtString name = {}, PtString text = {}, std::vector<Parameter> params = {})
        : m_name(std::move(name))
        , m_text(std::move(text))
        , m_params(std::move(params)) {}
    QZXMLItem(const QZXMLItem&) = delete;
    QZXMLItem& operator=(const QZXMLItem&) = delete;

    const PtString& Name() const { return m_name; }
    void SetName(const PtString& name) { m_name = name; }
    const PtString& Text() const { return m_text; }
    void SetText(const PtString& text) { m_text = text; }
    std::int32_t ToInt() const { return m_text.ToInt(); }
    double ToDouble() const { return m_text.ToDouble(); }

    // Empty for a missing one.
    PtString GetParam(const PtString& name) const;
    void SetParam(const PtString& name, const PtString& value);
    const std::vector<Parameter>& Params() const { return m_params; }

    // The children in order.
    const std::vector<std::unique_ptr<QZXMLItem>>& Items() const { return m_items; }
    std::int32_t Count() const { return static_cast<std::int32_t>(m_items.size()); }

    QZXMLItem& AddItem(const PtString& name, const PtString& text = {});
    QZXMLItem& AddItem(std::unique_ptr<QZXMLItem> item);
    QZXMLItem& InsertFront(const PtString& name, const PtString& text = {});
    QZXMLItem& InsertFront(std::unique_ptr<QZXMLItem> item);
    // Takes a child out and hands it over; null when it is none.
    std::unique_ptr<QZXMLItem> Remove(const QZXMLItem* item);
    // Without children.
    void Clear() { m_items.clear(); }
    // With all that is below.
    std::unique_ptr<QZXMLItem> Clone() const;

    // The first child of this name, null when there is none.
    QZXMLItem* SearchSubItem(const PtString& name) const;
    // The same, added where there is none.
    QZXMLItem& NeedSubItem(const PtString& name);
    // Text and number of the first child of this name; the fallback without one.
    PtString Get(const PtString& name, const PtString& fallback = {}) const;
    std::int32_t GetInt(const PtString& name, std::int32_t fallback) const;

    // All items of this name at any depth below, in the order of the text.
    std::vector<QZXMLItem*> QuerySubItem(const PtString& name) const;
    // The first of them with this parameter.
    QZXMLItem* QuerySubItemByParam(const PtString& name, const PtString& param, const PtString& value) const;

    // Sorts the children by the number in the parameter. When one lacks it: -2, and the order stays.
    Status SortByParam(const PtString& param);

private:
    PtString m_name;
    PtString m_text;
    std::vector<Parameter> m_params;
    std::vector<std::unique_ptr<QZXMLItem>> m_items;
};

class PLATFORM_API QZXMLTree {
public:
    explicit QZXMLTree(const PtString& root = "daten")
        : QZXMLTree(std::make_unique<QZXMLItem>(root)) {}
    explicit QZXMLTree(std::unique_ptr<QZXMLItem> root)
        : m_root(std::move(root)) {}

    // Null after ClearItems and after a failed read.
    QZXMLItem* GetRootItem() const { return m_root.get(); }
    void ClearItems() { m_root.reset(); }
    // Of the first child of the root; the fallback also without root.
    PtString Get(const PtString& name, const PtString& fallback = {}) const;
    std::int32_t GetInt(const PtString& name, std::int32_t fallback) const;

    Status ReadFile(const Path& file);
    Status ReadBlob(const PtBlob& blob);
    Status ReadText(const PtString& text);
    // A text that a record keeps; an empty one has an empty root. A damaged one is refused with `what` it is
    // (see FailedRead), so that nothing is shown or stored that rests on it.
    Status ReadStored(const PtString& text, const PtString& what);
    // The file that was read last.
    const PtString& GetFileName() const { return m_file.Text(); }

    Status WriteFile(const Path& file) const;
    Status WriteToBlob(PtBlob& blob) const;
    Status WriteText(PtString& text) const;

private:
    std::unique_ptr<QZXMLItem> m_root;
    Path m_file;
};

} // namespace zerna

// Report files get their figures from data items, which answer named questions: a request text in, a text to
// show out.
#pragma once

#include "fwcore/tobject.h"
#include "fwcore/xmltree.h"
#include "utilbox/strmfmt.h"

#include <functional>
#include <unordered_map>

inline namespace zerna {

class PLATFORM_API QZDDEItem : public TObject {
public:
    // NotFound for a name that the item does not know. What the answer holds counts, whatever status came
    // with it.
    Status Ask(const PtString& name, const PtString& request, StrmFmt& answer);

    // The report file that asks. It outlives the item's answers; null for none.
    void SetBericht(QZXMLTree* datei) { m_bericht = datei; }
    QZXMLTree* GetTree() const { return m_bericht; }

protected:
    using Handler = std::function<Status(const PtString& name, const PtString& request, StrmFmt& answer)>;

    void Add(const PtString& name, Handler handler) { m_handlers[name] = std::move(handler); }

private:
    std::unordered_map<PtString, Handler> m_handlers;
    QZXMLTree* m_bericht = nullptr;
};

} // namespace zerna

#include "postings/buchungslauf.h"

#include "ledgerstore/kostbuchungsstapel.h"
#include "project/kostwj.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"
#include "values/wertecontent.h"

namespace {

// A batch remembers what was appended until it is stored.
constexpr std::int32_t aenderungenImSpeicher = 5000;

} // namespace

struct Buchungslauf::Wertesperre {
    explicit Wertesperre(TKostWerteContent& alle)
        : content(alle) {}
    ~Wertesperre() {
        if (werte) (void)content.UnLockQZWerteKSt(werte.Get());
    }

    TKostWerteContent& content;
    Ref<TKostWerteKSt> werte;
};

struct Buchungslauf::Stapelsperre {
    explicit Stapelsperre(KostBuchungsStapel& stapel)
        : lock(&stapel) {}

    RecordLock lock;
    std::int32_t aenderungen = 0;
};

Buchungslauf::Buchungslauf(TKostWJ& wj)
    : m_wj(wj)
    , m_unit(wj.GetRecord()->Base(), Join::Savepoint) {
    m_failure = m_unit.Begun();
}
Buchungslauf::~Buchungslauf() = default;

TKostWerteKSt* Buchungslauf::Werte(std::uint32_t kst) {
    if (const auto held = m_werte.find(kst); held != m_werte.end()) return held->second->werte.Get();
    // The next year was brought forward from what is about to change.
    if (m_werte.empty() && !m_wj.SetAndStoreVortragUpToDate(false).Ok()) {
        GetMessageQueue().Error("buchungslauf") << "Kann Wirtschaftsjahr nicht sperren.";
        return nullptr;
    }
    auto sperre = std::make_unique<Wertesperre>(*m_wj.GetWerteContent());
    if (!sperre->content.LockQZWerteKSt(kst, sperre->werte.Out(), false).Ok()) {
        GetMessageQueue().Error() << "Kann Kostwerteobjekt KSt: " << kst << " nicht sperren.";
        return nullptr;
    }
    return m_werte.emplace(kst, std::move(sperre)).first->second->werte.Get();
}

Status Buchungslauf::Aendere(KostBuchungsStapel& stapel) {
    std::unique_ptr<Stapelsperre>& sperre = m_stapel[&stapel];
    if (!sperre) {
        sperre = std::make_unique<Stapelsperre>(stapel);
        Status changeable = sperre->lock.Result();
        if (!changeable.Ok()) {
            MeldeGesperrt(stapel);
        } else if (!IsBebuchbar(stapel)) {
            GetMessageQueue().Error() << "Stapel ist zwischenzeitlich nicht mehr bebuchbar";
            changeable = Status::Failed;
        }
        if (!changeable.Ok()) {
            m_stapel.erase(&stapel);
            return changeable;
        }
    }
    return ++sperre->aenderungen % aenderungenImSpeicher ? Status() : Speichere(stapel);
}

Status Buchungslauf::Speichere(KostBuchungsStapel& stapel) {
    // An entered control sum outlives its voucher, but not the last one of the batch.
    if (stapel.m_Kontrollsumme != 0 && stapel.m_setKostBelege.IsEmpty()) stapel.m_Kontrollsumme = 0;
    return Scheitere(stapel.Store());
}

Status Buchungslauf::Scheitere(Status failure) {
    m_failure |= failure;
    return failure;
}

Status Buchungslauf::Commit() {
    for (const auto& [stapel, sperre] : m_stapel)
        if (stapel->IsStored()) (void)Speichere(*stapel);
    for (const auto& [kst, sperre] : m_werte) (void)Scheitere(sperre->werte->GetRecord()->Store());
    if (!m_failure.Ok()) return m_failure;
    // Whoever waits for this unit to end begins in the same moment, and must not find anything locked.
    m_werte.clear();
    m_stapel.clear();
    return m_unit.Commit();
}

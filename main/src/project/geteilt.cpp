#include "project/geteilt.h"

#include "fwcore/qzmanager.h"
#include "ledgerstore/kostenstelle.h"
#include "liquidity/liquiditaetszeilen.h"
#include "objectdb/ptallset.h"
#include "objectdb/storedclass.h"
#include "project/kostkreis.h"
#include "project/mandanten.h"
#include "project/modellkostkreis.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/textlist.h"

inline namespace zerna {

template<> Port<Modellnutzung>* Port<Modellnutzung>::s_newest = nullptr;

Status Modellnutzung::Lies() {
    if (m_gelesen) return *m_gelesen;
    m_gelesen = FuerAlleMandanten("Vielleicht teilt er das Modell.", [&](const TMandant& mandant) {
        for (const Ref<KostKreis>& kreis : PtAllSet<KostKreis>(mandant.GetBase()))
            if (kreis->m_ulModell && kreis->m_ulGlobalStamm)
                m_nutzer.push_back(
                    {mandant.GetMandantNr(), kreis->Id(), kreis->m_ulModell, kreis->m_ulGlobalStamm,
                     PtString("Mandant ") + mandant.GetMandantNr() + ", " + kreis->m_strBezeichnung});
        return Status::Done;
    });
    return *m_gelesen;
}

Status Modellnutzung::FindNutzer(const KostKreis& modell, std::uint32_t stammdaten,
                                 std::vector<Nutzer>& out) {
    const QZManager* const manager = GetCurrentQZManager();
    if (manager && &manager->KanzleiBase() != &modell.Base()) return Status::Done;
    std::optional<Modellnutzung> eigene;
    Modellnutzung& nutzung = Current() ? *Current() : eigene.emplace();
    const Status read = nutzung.Lies();
    for (const Nutzer& nutzer : nutzung.m_nutzer)
        if (nutzer.modell == modell.m_ulIsModell && nutzer.stammdaten & stammdaten) out.push_back(nutzer);
    return read;
}

Status Modellnutzung::GetNutzer(const KostKreis& modell, std::uint32_t stammdaten,
                                std::vector<PtString>& out) {
    std::vector<Nutzer> gefundene;
    const Status read = FindNutzer(modell, stammdaten, gefundene);
    for (const Nutzer& nutzer : gefundene) out.push_back(nutzer.name);
    return read;
}

Status Modellnutzung::FuerNutzer(const KostKreis& modell, std::uint32_t stammdaten,
                                 const std::function<Status(TKostKreis&, const PtString&)>& f) {
    std::vector<Nutzer> gefundene;
    Status done = FindNutzer(modell, stammdaten, gefundene);
    for (const Nutzer& nutzer : gefundene) {
        Ref<TMandant> mandant;
        Ref<TKostProjectImp> projekt;
        if (done.Ok()) done = OeffneProjekt(nutzer.mandant, mandant, projekt);
        for (const std::int32_t nr : {0, 1})
            if (TKostKreis* const kreis = done.Ok() ? projekt->GetKostKreis(nr) : nullptr;
                kreis && kreis->GetRecord()->Id() == nutzer.kreis)
                done = f(*kreis, nutzer.name);
    }
    return done;
}

namespace {

// A setting that says how stored values are read, as a text to compare.
struct Merkmal {
    PtString name;
    PtString wert;
};
using Merkmale = std::vector<Merkmal>;

PtString PlaninfoOf(const TKostArt& art) {
    std::uint32_t basis = 0;
    std::int32_t planart = 0;
    (void)art.GetBaseLineDep(basis, planart);
    return art.IsProzPlanung() ? PtString(basis) : PtString();
}

void AddZahlungsweisen(TKostArt& art, Merkmale& merkmale) {
    for (const std::int32_t alternative : art.GetLiquidAlternativen()) {
        double sofort = 0, monate[12];
        std::int32_t feste = 0;
        (void)art.GetLiquidKey(sofort, monate, feste, alternative, 0);
        PtString text;
        (void)LiquidKeyToString(text, sofort, monate);
        merkmale.push_back({"Zahlungsweise der Planalternative " + PtString(alternative), text});
    }
}

Merkmale MerkmaleOf(KostZeile& zeile) {
    Merkmale merkmale{{"Art der Zeile", PtString(zeile.m_ulType)},
                      {"Bankverbindung", PtString(zeile.m_ulBankId)},
                      {"Zahlschlüssel", zeile.m_strZahlschluessel}};
    if (auto* const record = RecordAs<Kostenart>(&zeile)) {
        TKostArt art(record);
        merkmale.push_back({"Planung in Prozent", PlaninfoOf(art)});
        merkmale.push_back(
            {"Planung in Fremdwährung", art.GetPlaneingabeWaehrung() ? art.GetWaehrungISO() : PtString()});
        merkmale.push_back({"Planungsschlüssel", PtString(art.GetStatZeileSaison())});
        AddZahlungsweisen(art, merkmale);
    }
    if (zeile.m_ulType == TKostLiqZeile::Sonstige) {
        const TKostLiqSonst posten(&zeile);
        std::uint32_t bezug = 0;
        std::int32_t betragsart = 0;
        (void)posten.GetRefZeile(bezug, betragsart);
        merkmale.push_back({"Bezugszeile", PtString(bezug) + ";" + betragsart});
        merkmale.push_back({"Vorzeichenumkehr", PtString(posten.GetVorzUmkehr())});
    }
    return merkmale;
}

Merkmale MerkmaleOf(Kostenstelle& stelle) {
    return {{"Kostenstelle oder Bereich", stelle.m_ulType ? "Bereich" : "Kostenstelle"}};
}

// The name of the first that differs, empty without.
PtString Unterschied(const Merkmale& vorher, const Merkmale& nachher) {
    const auto fehlt = [](const Merkmale& alle, const Merkmal& merkmal) {
        return std::ranges::none_of(alle, [&](const Merkmal& each) {
            return each.name == merkmal.name && each.wert == merkmal.wert;
        });
    };
    for (const Merkmal& merkmal : nachher)
        if (fehlt(vorher, merkmal)) return merkmal.name;
    for (const Merkmal& merkmal : vorher)
        if (fehlt(nachher, merkmal)) return merkmal.name;
    return {};
}

template<class R> PtString Unterschied(R& record) {
    const auto vorher = Ref<PtObject>::Take(record.Class().make(record.Base()));
    record.CopyStoredFields(*vorher);
    return Unterschied(MerkmaleOf(static_cast<R&>(*vorher)), MerkmaleOf(record));
}

// What the model of a firm has in a partition.
struct Modellteil {
    std::uint32_t topf = 0; // 0 for what belongs to a unit itself
    std::uint32_t stammdaten = 0;
    PtString name;
};

Modellteil TeilOf(const PtObject& record) {
    const QZManager* const manager = GetCurrentQZManager();
    if (!manager || &manager->KanzleiBase() != &record.Base() || !record.IsStored()) return {};
    auto& objekt = const_cast<PtObject&>(record);
    if (const auto* zeile = RecordAs<KostZeile>(&objekt))
        return {zeile->m_ulTopfKostKreis, StammZeilen,
                "Die Zeile " + PtString(zeile->m_ulNummer) + ", " + zeile->m_strBezeichnung};
    if (const auto* stelle = RecordAs<Kostenstelle>(&objekt))
        return {stelle->m_ulTopfKostKreis, StammKostenstellen,
                "Die Kostenstelle " + PtString(stelle->m_ulNummer) + ", " + stelle->m_strBezeichnung};
    return {};
}

Status Lehne(const Modellteil& teil, const PtString& was, const PtObject& record) {
    std::vector<PtString> teilhaber;
    if (const Status read = GetTeilhaber(record, teilhaber); !read.Ok() || teilhaber.size() < 2) return read;
    PtString alle;
    for (const PtString& name : teilhaber) AddPart(alle, name, "; ");
    GetMessageQueue().Error() << teil.name << " wird geteilt (" << alle
                              << ") und bleibt, wie sie ist: " << was
                              << ". Wer es anders braucht, arbeitet mit einer eigenen Kopie des Modells.";
    return Status::Failed;
}

} // namespace

Status GetTeilhaber(const TBasisKostKreis& kreis, std::uint32_t stammdaten, std::vector<PtString>& out) {
    const KostKreis* const besitzer = kreis.GetStammRecord(stammdaten);
    return besitzer && besitzer->m_ulIsModell ? Modellnutzung::GetNutzer(*besitzer, stammdaten, out)
                                              : Status(Status::Done);
}

Status GetTeilhaber(const PtObject& record, std::vector<PtString>& out) {
    const Modellteil teil = TeilOf(record);
    if (!teil.topf) return Status::Done;
    for (const Ref<KostKreis>& kreis : PtAllSet<KostKreis>(record.Base()))
        if (TModellKostKreis(kreis.Get()).TopfId() == teil.topf)
            return Modellnutzung::GetNutzer(*kreis, teil.stammdaten, out);
    return PtBase::AnswerFailedRead();
}

Status PruefeGeteilteAenderung(const PtObject& record) {
    const Modellteil teil = TeilOf(record);
    if (!teil.topf) return Status::Done;
    auto& objekt = const_cast<PtObject&>(record);
    auto* const zeile = RecordAs<KostZeile>(&objekt);
    const PtString was = zeile ? Unterschied(*zeile) : Unterschied(*RecordAs<Kostenstelle>(&objekt));
    return was.IsEmpty() ? Status(Status::Done)
                         : Lehne(teil, "\"" + was + "\" sagt, wie gespeicherte Werte zu lesen sind", record);
}

// Rows and cost centres themselves go only where nobody shares them any more (see DeleteZeile).
Status PruefeGeteilteLoeschung(const PtObject& record) {
    const Modellteil teil = TeilOf(record);
    const auto* const zeile = teil.topf ? RecordAs<KostZeile>(&const_cast<PtObject&>(record)) : nullptr;
    if (!zeile || zeile->m_ulType < TKostLiqZeile::Bilanzbewegung) return Status::Done;
    return Lehne(teil, "andere können darunter Werte haben", record);
}

} // namespace zerna

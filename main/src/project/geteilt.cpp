/*
 * Protects models, which are KostKreis records in the firm's base whose master data several
 * clients can share. Modellnutzung reads the clients to learn which units use which model and for
 * which kinds of master data, and GetTeilhaber turns that into names. The Pruefe functions refuse
 * changes that would make the stored values of others read differently; SaveRecord and
 * DeleteRecord ask them before they act. Teilungshinweis covers permitted changes: it compares the
 * state before and after, and tells the user who is affected.
 */
#include "project/geteilt.h"

#include "fwcore/qzmanager.h"
#include "ledgerstore/kostenstelle.h"
#include "liquidity/liquiditaetszeilen.h"
#include "objectdb/ptallset.h"
#include "objectdb/readfailure.h"
#include "objectdb/storedclass.h"
#include "planning/detailplan.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/mandanten.h"
#include "project/modellkostkreis.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/textlist.h"
#include "values/kostumlage.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <tuple>

inline namespace zerna {

template<> Port<Modellnutzung>* Port<Modellnutzung>::s_newest = nullptr;

Modellnutzung::Modellnutzung() {
    // Only one object at a time is the first. FindNutzer looks for it, so that nested calls share
    // its reading instead of going through the clients again.
    m_isErste = !Find([](const Modellnutzung& each) { return each.m_isErste; });
}

// The delegated constructor has already settled who is the first, so this early question fills the
// reading that later ones use.
Modellnutzung::Modellnutzung(const TBasisKostKreis& kreis, std::uint32_t stammdaten)
    : Modellnutzung() {
    std::vector<PtString> teilhaber;
    (void)GetTeilhaber(kreis, stammdaten, teilhaber); // who needs it is told of a failure, too
}

Status Modellnutzung::Lies() {
    // The result is kept even if it was a failure, so the clients are gone through once at most
    // for each object.
    if (m_gelesen) return *m_gelesen;
    m_gelesen = FuerAlleMandanten("Vielleicht teilt er das Modell.", [&](const TMandant& mandant) {
        const std::uint32_t nummer = mandant.GetMandantNr();
        // A unit counts as a user only if it has a model and takes at least one kind of master
        // data from it. A client that KenntMandant turns down is entered with an empty name, so
        // that it counts without being named.
        for (const Ref<KostKreis>& kreis : PtAllSet<KostKreis>(mandant.GetBase()))
            if (kreis->m_ulModell && kreis->m_ulGlobalStamm)
                m_nutzer.push_back({nummer, kreis->Id(), kreis->m_ulModell, kreis->m_ulGlobalStamm,
                                    KenntMandant(nummer)
                                        ? "Mandant " + PtString(nummer) + ", " + kreis->m_strBezeichnung
                                        : PtString()});
        return Status::Done;
    });
    return *m_gelesen;
}

Status Modellnutzung::FindNutzer(const KostKreis& modell, std::uint32_t stammdaten,
                                 std::vector<Nutzer>& out) {
    const QZManager* const manager = GetCurrentQZManager();
    // A record outside the firm's base can't be shared, so nobody is found and that is no failure.
    if (manager && &manager->KanzleiBase() != &modell.Base()) return Status::Done;
    std::optional<Modellnutzung> eigene;
    Modellnutzung* const erste = Find([](const Modellnutzung& each) { return each.m_isErste; });
    // Without a first object a temporary one does the reading, which is lost on return. Whoever
    // asks several questions in a row should hold a Modellnutzung meanwhile, as
    // PruefeGeteilteAenderung does.
    Modellnutzung& nutzung = erste ? *erste : eigene.emplace();
    const Status read = nutzung.Lies();
    // The model must match and the kinds must overlap: a user with 0b011 is found for 0b010 but
    // not for 0b100. Users read before a failure are still added, next to the failed status.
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
    // Starts with the status of the reading, so after an incomplete one f is called for nobody.
    Status done = FindNutzer(modell, stammdaten, gefundene);
    for (const Nutzer& nutzer : gefundene) {
        // Declared before mandant and projekt, so that both references are gone before the visit
        // ends.
        const MandantVisit besuch(*GetCurrentQZManager(), nutzer.mandant);
        Ref<TMandant> mandant;
        Ref<TKostProjectImp> projekt;
        if (done.Ok()) done = OeffneProjekt(nutzer.mandant, mandant, projekt);
        // The stored id tells which of the two units of the project is the user. After a failure
        // neither f nor OeffneProjekt is called again, and that first failure is returned.
        for (const std::int32_t nr : {0, 1})
            if (TKostKreis* const kreis = done.Ok() ? projekt->GetKostKreis(nr) : nullptr;
                kreis && kreis->GetRecord()->Id() == nutzer.kreis)
                done = f(*kreis, nutzer.name);
    }
    return done;
}

namespace {

// The settings that say how stored values are read, as texts to compare. Runs save thousands of rows, so they
// stand in a plain list.
struct Merkmal {
    PtString name, wert;
    bool operator==(const Merkmal&) const = default;
};
using Merkmale = std::vector<Merkmal>;

void AddPlanung(const TKostArt& art, Merkmale& merkmale) {
    std::int32_t planart = 0, detail = 0;
    std::uint32_t basis = 0, abhaengige = 0;
    (void)art.GetPlanInfo(planart, basis, detail, abhaengige, 0);
    const bool isAnzahlung = detail == static_cast<std::int32_t>(Detailplanart::Kundenprojekt);
    // A row without a basis gets no entry. The kind of planning is in the name, so moving from
    // percent to another kind shows as a difference even with the same basis.
    if (basis)
        merkmale.push_back({planart == TKostArt::Prozentual ? "Planung in Prozent"
                            : isAnzahlung                   ? "Anzahlungen"
                                                            : "Wareneinsatz",
                            basis});
    // Both numbers go into one text, so detail 2 with dependent row 40 reads "2;40" and a change
    // of either is noticed.
    if (planart == TKostArt::Detailplan)
        merkmale.push_back({"Detailplanung", PtString(detail) + ";" + abhaengige});
    if (art.GetPlaneingabeWaehrung()) merkmale.push_back({"Planung in Fremdwährung", art.GetWaehrungISO()});
}

void AddZahlungsweisen(const TKostArt& art, Merkmale& merkmale) {
    for (const std::int32_t alternative : art.GetLiquidAlternativen()) {
        double sofort = 0, monate[12];
        std::int32_t feste = 0; // one switch for the plan and all alternatives
        (void)art.GetLiquidKey(sofort, monate, feste, alternative, 0);
        PtString text;
        (void)LiquidKeyToString(text, sofort, monate);
        if (feste) text += ";Kalendermonate";
        // The number of the alternative is part of the name, so an alternative that is added or
        // removed has no partner on the other side and is noticed too.
        merkmale.push_back({"Zahlungsweise der Planalternative " + PtString(alternative), text});
    }
}

Merkmale MerkmaleOf(KostZeile& zeile) {
    Merkmale merkmale{{"Art der Zeile", zeile.m_ulType},
                      {"Bankverbindung", zeile.m_ulBankId},
                      {"Zahlschlüssel", zeile.m_strZahlschluessel}};
    // RecordAs gives null for rows of other classes, which have no planning and no terms of
    // payment to compare.
    if (auto* const record = RecordAs<Kostenart>(&zeile)) {
        const TKostArt art(record);
        merkmale.push_back({"Planungsschlüssel", art.GetStatZeileSaison()});
        AddPlanung(art, merkmale);
        AddZahlungsweisen(art, merkmale);
    }
    if (zeile.m_ulType == TKostZeile::Umlage) // else the next run computes what people posted
        merkmale.push_back({"Manuelle Umlage", TKostUmlage::VerfahrenOf(zeile) == TKostUmlage::Manuell});
    if (zeile.m_ulType == TKostLiqZeile::Sonstige) {
        const TKostLiqSonst posten(&zeile);
        std::uint32_t bezug = 0;
        std::int32_t betragsart = 0;
        // The reference is compared only if the item has one; gaining or losing it then shows as
        // an entry without a partner.
        if (posten.GetRefZeile(bezug, betragsart))
            merkmale.push_back({"Bezugszeile", PtString(bezug) + ";" + betragsart});
        merkmale.push_back({"Vorzeichenumkehr", posten.GetVorzUmkehr()});
    }
    return merkmale;
}

// Only the change between cost centre and Bereich counts here; a new name doesn't alter how values
// are read.
Merkmale MerkmaleOf(Kostenstelle& stelle) {
    return {{"Kostenstelle oder Bereich", stelle.m_ulType ? "Bereich" : "Kostenstelle"}};
}

// The name of the first that differs, empty without.
PtString Unterschied(const Merkmale& vorher, const Merkmale& nachher) {
    // Runs both ways, because one direction misses what was dropped. From {A=1, B=2} to {A=1} the
    // first pass finds nothing, and the second returns "B".
    for (const auto& [diese, andere] : {std::tie(nachher, vorher), std::tie(vorher, nachher)})
        for (const Merkmal& merkmal : diese)
            if (std::ranges::find(andere, merkmal) == andere.end()) return merkmal.name;
    return {};
}

bool IsInVorschau(const KostZeile& zeile) {
    // Relies on the order of the type numbers: Bilanzbewegung and all above it count as lines of
    // the preview.
    return zeile.m_ulType >= TKostLiqZeile::Bilanzbewegung;
}

// Nobody has values yet on what was never saved, but for lines of the preview. Key figures don't say whether
// they were.
PtString Unterschied(KostZeile& vorher, KostZeile& nachher) {
    const bool gilt = vorher.m_ulFlags & TKostZeile::Gespeichert || vorher.m_ulType == TKostZeile::Ergebnis ||
                      IsInVorschau(vorher);
    return gilt ? Unterschied(MerkmaleOf(vorher), MerkmaleOf(nachher)) : PtString();
}
PtString Unterschied(Kostenstelle& vorher, Kostenstelle& nachher) {
    return vorher.m_ulFlags & TKostZeile::Gespeichert ? Unterschied(MerkmaleOf(vorher), MerkmaleOf(nachher))
                                                      : PtString();
}

// Begins with the full stop that ends the sentence it is added to.
constexpr const char* ausweg = ". Wer es anders braucht, arbeitet mit einer eigenen Kopie des Modells.";

// What the model of a firm has in a partition.
struct Modellteil {
    std::uint32_t topf = 0; // 0 for what belongs to a unit itself
    std::uint32_t stammdaten = 0;
    PtString name;
};

Modellteil TeilOf(const PtObject& record) {
    const QZManager* const manager = GetCurrentQZManager();
    // The empty result, with topf 0, tells callers that no sharing has to be checked. It covers
    // records outside the firm's base, ones not stored yet and, at the end, classes other than
    // rows and cost centres.
    if (!manager || &manager->KanzleiBase() != &record.Base() || !record.IsStored()) return {};
    // RecordAs wants a pointer to non-const; the record is only read here.
    auto& objekt = const_cast<PtObject&>(record);
    if (const auto* zeile = RecordAs<KostZeile>(&objekt))
        return {zeile->m_ulTopfKostKreis, StammZeilen,
                "Die Zeile " + PtString(zeile->m_ulNummer) + ", " + zeile->m_strBezeichnung};
    if (const auto* stelle = RecordAs<Kostenstelle>(&objekt))
        return {stelle->m_ulTopfKostKreis, StammKostenstellen,
                "Die Kostenstelle " + PtString(stelle->m_ulNummer) + ", " + stelle->m_strBezeichnung};
    return {};
}

// Null for a model that is gone, or can't be read.
Ref<KostKreis> FindModell(PtBase& kanzlei, const Modellteil& teil) {
    // Rows carry the number of their partition rather than a reference to the model, so the model
    // has to be searched for by it.
    for (const Ref<KostKreis>& kreis : PtAllSet<KostKreis>(kanzlei))
        if (TModellKostKreis(kreis.Get()).TopfId() == teil.topf) return kreis;
    return nullptr;
}

// A line of the preview that somebody has made, and describes now.
bool IsNochLeer(PtObject& record, const Modellteil& teil) {
    const auto* const zeile = RecordAs<KostZeile>(&record);
    // Any other line, or one already marked Gespeichert, is treated as possibly having values,
    // without opening a single project.
    if (!zeile || !IsInVorschau(*zeile) || zeile->m_ulFlags & TKostZeile::Gespeichert) return false;
    const Ref<KostKreis> modell = FindModell(record.Base(), teil);
    bool hatWerte = false;
    const auto frage = [&](TKostKreis& kreis, const PtString&) {
        // All fiscal years of each user are asked, up to their number of periods, and one hit is
        // enough to keep hatWerte true.
        for (const Ref<TKostWJ>& wj : kreis.AlleWJ())
            hatWerte |= wj->GetWerteContent()->HasWerteBis(wj->GetAnzahlPerioden(), zeile->m_ulNummer);
        return Status();
    };
    // Doubt counts against the change: a missing model or a user that can't be opened gives false,
    // just as found values do.
    return modell && Modellnutzung::FuerNutzer(*modell, teil.stammdaten, frage).Ok() && !hatWerte;
}

// A client who can't be read was named. He keeps nobody from his work, as long as others can be.
Status GetBekannte(const KostKreis& modell, std::uint32_t stammdaten, std::vector<PtString>& out) {
    const Status read = Modellnutzung::GetNutzer(modell, stammdaten, out);
    // A failure matters only if nobody was found. With three users read and a fourth client
    // failing, the answer is Done with three names.
    return out.empty() ? read : Status();
}

Status Lehne(const Modellteil& teil, const PtString& was, const PtObject& record) {
    std::vector<PtString> teilhaber;
    // A single user shares with nobody and may change everything, so it takes two for a refusal. A
    // failed reading goes back as it is, without this message.
    if (const Status read = GetTeilhaber(record, teilhaber); !read.Ok() || teilhaber.size() < 2) return read;
    GetMessageQueue().Error() << teil.name << " wird geteilt (" << NenneTeilhaber(teilhaber)
                              << ") und bleibt, wie sie ist: " << was << ausweg;
    return WirdGeteilt;
}

} // namespace

PtString NenneTeilhaber(const std::vector<PtString>& namen) {
    constexpr std::size_t hoechstens = 10;
    std::size_t genannte = 0;
    PtString text;
    for (const PtString& name : namen) {
        // Empty names are skipped but still counted in the rest. Three entries with one empty give
        // "A; B und 1 weitere", and twelve known ones give ten names "und 2 weitere".
        if (name.IsEmpty() || genannte == hoechstens) continue;
        AddPart(text, name, "; ");
        ++genannte;
    }
    if (genannte < namen.size()) AddPart(text, PtString(namen.size() - genannte) + " weitere", " und ");
    return text;
}

Status GetTeilhaber(const TBasisKostKreis& kreis, std::uint32_t stammdaten, std::vector<PtString>& out) {
    // The owner depends on the kind of master data. If it is no model, the data belongs to one
    // unit alone and out stays as it was.
    const KostKreis* const besitzer = kreis.GetStammRecord(stammdaten);
    return besitzer && besitzer->m_ulIsModell ? GetBekannte(*besitzer, stammdaten, out)
                                              : Status(Status::Done);
}

Status GetTeilhaber(const PtObject& record, std::vector<PtString>& out) {
    const Modellteil teil = TeilOf(record);
    if (!teil.topf) return Status::Done;
    const Ref<KostKreis> modell = FindModell(record.Base(), teil);
    // A model that isn't found may be gone or unreadable, so the base is asked whether a read has
    // failed.
    return modell ? GetBekannte(*modell, teil.stammdaten, out) : AnswerFailedReadOf(record.Base());
}

Status WennUngeteilt(const TBasisKostKreis& kreis, std::uint32_t stammdaten,
                     const std::function<Status()>& change) {
    std::vector<PtString> teilhaber;
    const Status read = GetTeilhaber(kreis, stammdaten, teilhaber);
    // With two or more sharers change is not called, yet the answer is the status of the reading.
    // Done therefore doesn't prove that the change was made.
    return read.Ok() && teilhaber.size() < 2 ? change() : read;
}

Status PruefeUngeteilt(const TBasisKostKreis& kreis, std::uint32_t stammdaten, const PtString& was) {
    std::vector<PtString> teilhaber;
    // The same limit as in WennUngeteilt, but here the user gets a message and the caller gets
    // WirdGeteilt. was has to be a plural subject to fit the sentence.
    if (const Status read = GetTeilhaber(kreis, stammdaten, teilhaber); !read.Ok() || teilhaber.size() < 2)
        return read;
    GetMessageQueue().Error() << was << " werden geteilt (" << NenneTeilhaber(teilhaber)
                              << ") und bleiben, wie sie sind" << ausweg;
    return WirdGeteilt;
}

void MeldeTeilhaber(const TBasisKostKreis& kreis, std::uint32_t stammdaten) {
    std::vector<PtString> teilhaber;
    (void)GetTeilhaber(kreis, stammdaten, teilhaber);
    // In a unit of a client, the unit itself is one of the sharers, so only a second one is worth
    // a message. In the model itself even a single user is somebody else.
    if (teilhaber.size() > (kreis.IsModell() ? 0 : 1))
        GetMessageQueue().Info() << "Was sich ändert, gilt für alle, die das Modell teilen: "
                                 << NenneTeilhaber(teilhaber) << ".";
}

// Has to be made before the work begins, since the state noted here is what Melde compares with
// afterwards.
Teilungshinweis::Teilungshinweis(const TBasisKostKreis& kreis)
    : m_kreis(kreis)
    , m_stand(Jetzt()) {}

std::array<Stammstand, 2> Teilungshinweis::Jetzt() const {
    return {Stammstand::Of<KostZeile>(m_kreis.GetStammort(StammZeilen)),
            Stammstand::Of<Kostenstelle, KostCategory>(m_kreis.GetStammort(StammKostenstellen))};
}

std::uint32_t Teilungshinweis::GetGeaenderte() const {
    const auto [zeilen, stellen] = Jetzt();
    // Cost centres and categories are compared as one state, so a change in either reports both
    // kinds, while rows are reported on their own.
    return (zeilen == m_stand[0] ? 0u : StammZeilen) |
           (stellen == m_stand[1] ? 0u : StammKostenstellen | StammKategorien);
}

void Teilungshinweis::Melde() const {
    if (const std::uint32_t geaenderte = GetGeaenderte()) MeldeTeilhaber(m_kreis, geaenderte);
}

// Compares two rows or two cost centres and returns the name of the first setting that differs.
// The text is empty if nothing differs, or if the two aren't of the same kind.
PtString GetLesartunterschied(const PtObject& vorher, const PtObject& nachher) {
    auto &alt = const_cast<PtObject&>(vorher), &neu = const_cast<PtObject&>(nachher);
    auto *const alteZeile = RecordAs<KostZeile>(&alt), *const neueZeile = RecordAs<KostZeile>(&neu);
    if (alteZeile && neueZeile) return Unterschied(*alteZeile, *neueZeile);
    auto *const alteStelle = RecordAs<Kostenstelle>(&alt), *const neueStelle = RecordAs<Kostenstelle>(&neu);
    return alteStelle && neueStelle ? Unterschied(*alteStelle, *neueStelle) : PtString();
}

Status PruefeGeteilteAenderung(const PtObject& record) {
    const Modellteil teil = TeilOf(record);
    if (!teil.topf) return Status::Done;
    // Held to the end of the function, so that IsNochLeer and Lehne use one reading of the
    // clients.
    const Modellnutzung nutzung;
    // A fresh object of the same class takes the stored fields and serves as the old state, so the
    // record with its pending changes stays untouched.
    const auto gespeichert = Ref<PtObject>::Take(record.Class().make(record.Base()));
    record.CopyStoredFields(*gespeichert);
    const PtString was = GetLesartunterschied(*gespeichert, record);
    // IsNochLeer may open the projects of all users, so it is asked only once a difference has
    // been found.
    return was.IsEmpty() || IsNochLeer(*gespeichert, teil)
               ? Status(Status::Done)
               : Lehne(teil, "\"" + was + "\" sagt, wie gespeicherte Werte zu lesen sind", record);
}

// Rows and cost centres themselves go only where nobody shares them any more (see DeleteZeile).
Status PruefeGeteilteLoeschung(const PtObject& record) {
    const Modellteil teil = TeilOf(record);
    // Without a partition zeile stays null, and the deletion passes like that of any row outside
    // the preview.
    const auto* const zeile = teil.topf ? RecordAs<KostZeile>(&const_cast<PtObject&>(record)) : nullptr;
    if (!zeile || !IsInVorschau(*zeile)) return Status::Done;
    // Sharing alone is enough to refuse; whether anybody really has values on the line isn't
    // looked up.
    return Lehne(teil, "andere können darunter Werte haben", record);
}

} // namespace zerna

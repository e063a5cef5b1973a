// A report definition as a document asks for it.
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/auswertung.h"
#include "reportdefs/berichtsarten.h"
#include "rows/kostzeile.h"
#include "utilbox/numbers.h"

namespace {

// The settings of a request; a missing one is empty.
class Wunsch {
public:
    explicit Wunsch(const QZXMLItem* item)
        : m_item(item) {}

    bool IsEmpty() const { return !m_item || m_item->Count() == 0; }
    PtString Text(const PtString& name) const {
        const QZXMLItem* const found = m_item ? m_item->SearchSubItem(name) : nullptr;
        return found ? found->Text() : PtString();
    }
    bool Has(const PtString& name) const { return m_item && m_item->SearchSubItem(name); }
    std::int32_t Zahl(const PtString& name, std::int32_t sonst = 0) const {
        return Has(name) ? Text(name).ToInt() : sonst;
    }

private:
    const QZXMLItem* m_item;
};

enum Auswahl { KeineAuswahl = -1, NachNummer = 0, NachSchemen = 1, NachBereich = 2 };
enum Modus { NachSchema = 0, Einzeln = 1, Liste = 2 };

// Rows or cost centres: by a scheme, a single number, or a list of ranges. `name` is how the settings begin.
Ref<TKostLayoutSchema> Schema(const Wunsch& wunsch, std::int32_t typ, const char* name,
                              TBasisKostKreis& kreis) {
    const PtString einzeln = name;
    const std::int32_t modus = wunsch.Zahl(einzeln + "modus", wunsch.Has(einzeln) ? std::int32_t{Einzeln}
                                                                                  : std::int32_t{NachSchema});
    Ref<TKostLayoutSchema> schema;
    if (modus == NachSchema) {
        (void)TKostLayoutSchemen(kreis, typ)
            .Get(static_cast<std::uint32_t>(wunsch.Zahl(einzeln + "schema", 0)), schema.Out());
        return schema;
    }
    schema = MakeRef<TKostLayoutSchema>(0u, typ, kreis);
    schema->FillIntervalleByString(wunsch.Text(modus == Einzeln ? einzeln : einzeln + "liste"));
    return schema;
}

Ref<TKostLayoutSchema> Bereich(const Wunsch& wunsch, TBasisKostKreis& kreis) {
    auto schema = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Stellen, kreis);
    schema->FillIntervalleByString(wunsch.Text("kstvon") + "-" + wunsch.Text("kstbis"));
    return schema;
}

TKostLayoutSchema::Grenzwert Grenze(const Wunsch& wunsch, TBasisKostKreis& kreis) {
    Ref<TKostZeile> zeile;
    auto* const eigener = dynamic_cast<TKostKreis*>(&kreis);
    if (!eigener || !kreis.GetZeile(zeile.Out(), wunsch.Zahl("koagrenzwert")).Ok() || zeile->IsText())
        return {};
    TKostLayoutSchema::Grenzwert grenze{zeile->GetNummer(), wunsch.Zahl("wertart"),
                                        wunsch.Zahl("zeitraum") != 0, wunsch.Zahl("vergleich")};
    (void)eigener->GetProject()->GetPrognoseDatum(grenze.datum);
    grenze.alternative = wunsch.Zahl("simulation");
    grenze.grenze = ConvertATOF(wunsch.Text("grenzwert"));
    return grenze;
}

} // namespace

Status TKostAuswertungen::GetAndConfigFromXML(Ref<TKostAuswertung>& auswertung, const QZXMLItem* item,
                                              std::int32_t berichtsart) {
    const Wunsch wunsch(item);
    const std::int32_t auswahl = wunsch.Zahl("auswahl", KeineAuswahl);
    if (auswahl >= NachNummer && auswahl <= NachBereich && wunsch.Has("auswertungsnummer"))
        (void)Get(static_cast<std::uint32_t>(wunsch.Zahl("auswertungsnummer")), auswertung.Out());
    if (auswahl == NachSchemen || auswahl == NachBereich) {
        // Changed is a copy: the definition stays as its user stored it.
        const Ref<TKostLayoutSchema> zeilen = Schema(wunsch, TKostLayoutSchema::Zeilen, "koa", m_kreis);
        const Ref<TKostLayoutSchema> stellen =
            auswahl == NachBereich ? Bereich(wunsch, m_kreis)
                                   : Schema(wunsch, TKostLayoutSchema::Stellen, "kst", m_kreis);
        Ref<TKostSpaltenSchema> spalten;
        (void)TKostSpaltenSchemen(m_kreis).Get(static_cast<std::uint32_t>(wunsch.Zahl("spaltenschema")),
                                               spalten.Out());
        const Ref<TKostAuswertung> bisher = auswertung;
        auswertung =
            bisher ? MakeRef<TKostAuswertung>(bisher->Zeilen(), bisher->Stellen(), bisher->Spalten(), m_kreis)
                   : MakeRef<TKostAuswertung>(nullptr, nullptr, nullptr, m_kreis);
        if (bisher) auswertung->SetBezeichnung(bisher->GetBezeichnung());
        auswertung->SetSchemen(zeilen.Get(), stellen.Get(), spalten.Get());
    }
    if (!auswertung) (void)GetDefault(auswertung.Out(), berichtsart);
    if (!auswertung || !auswertung->Stellen() || wunsch.IsEmpty())
        return wunsch.IsEmpty() ? Status::Failed : Status::Done;

    TKostLayoutSchema& stellen = *auswertung->Stellen();
    const bool fuerGrafik = !wunsch.Text("grafik").IsEmpty();
    if (!fuerGrafik || berichtsart == Kostenartenuebersicht || berichtsart == Kostenstellenuebersicht)
        stellen.SetGrenzwert(Grenze(wunsch, m_kreis));
    stellen.SetKStSearchString(wunsch.Text("searchstring"));
    PtString kategorien[10];
    for (std::size_t typ = 0; typ < 10; ++typ)
        kategorien[typ] =
            wunsch.Text("kostcategories" + PtString(std::string(1, static_cast<char>('A' + typ))));
    stellen.SetKostCategoriesSelection(kategorien);
    return Status::Done;
}

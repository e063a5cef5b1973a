// A report definition as a document asks for it.
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/auswertung.h"
#include "reportdefs/berichtsarten.h"
#include "rows/kostzeile.h"
#include "utilbox/numbers.h"

inline namespace zerna {

namespace {

// The settings of a request; a missing one is empty.
class Wunsch {
public:
    // Null is allowed and acts like a request without settings. The item is not owned and has to
    // outlive this object.
    explicit Wunsch(const QZXMLItem* item)
        : m_item(item) {}

    bool IsEmpty() const { return !m_item || m_item->Count() == 0; }
    PtString Text(const PtString& name) const {
        const QZXMLItem* const found = m_item ? m_item->SearchSubItem(name) : nullptr;
        return found ? found->Text() : PtString();
    }
    bool Has(const PtString& name) const { return m_item && m_item->SearchSubItem(name); }
    // The default stands in only for a setting that is missing, not for one that is there with an
    // empty text.
    std::int32_t Zahl(const PtString& name, std::int32_t sonst = 0) const {
        return Has(name) ? Text(name).ToInt() : sonst;
    }
    // Of something that has a number; none is given by one below 0, too.
    std::optional<std::uint32_t> Nummer(const PtString& name) const {
        // 0 is a number like others here; a missing setting becomes -1 and so gives none.
        const std::int32_t zahl = Zahl(name, -1);
        return zahl < 0 ? std::nullopt : std::optional(static_cast<std::uint32_t>(zahl));
    }

private:
    const QZXMLItem* m_item;
};

// How a request picks its definition: by number, by separate schemes, or by a range of cost
// centres. The values are those that the documents write.
enum Auswahl { KeineAuswahl = -1, NachNummer = 0, NachSchemen = 1, NachBereich = 2 };
// How rows or cost centres are given within a request: by the number of a scheme, as a single one,
// or as a list.
enum Modus { KeinModus = -1, NachSchema = 0, Einzeln = 1, Liste = 2 };

// The scheme exists only for this request: it has number 0 and its ranges come from the text.
Ref<TKostLayoutSchema> MitIntervallen(std::int32_t typ, const PtString& text, TBasisKostKreis& kreis) {
    auto schema = MakeRef<TKostLayoutSchema>(0u, typ, kreis);
    schema->FillIntervalleByString(text);
    return schema;
}

// Rows or cost centres: by a scheme, a single number, or a list of ranges. `name` is how the settings begin.
// Null for what says nothing.
Ref<TKostLayoutSchema> Schema(const Wunsch& wunsch, std::int32_t typ, const PtString& name,
                              std::int32_t modus, TBasisKostKreis& kreis) {
    // Without a mode the settings themselves decide: a number under the bare name, such as "kst",
    // means a single one, otherwise a scheme is looked for.
    if (modus == KeinModus) modus = wunsch.Nummer(name) ? Einzeln : NachSchema;
    if (modus == Liste) return MitIntervallen(typ, wunsch.Text(name + "liste"), kreis);
    if (modus == Einzeln) {
        const bool einzige = typ == TKostLayoutSchema::Stellen && TKostAuswertung::IsKompakt(kreis);
        // A compact unit takes cost centre 1 if the request names none. A negative number is named
        // but not valid, so it leads to an empty text rather than to 1.
        const PtString sonst = einzige && !wunsch.Has(name) ? "1" : "";
        return MitIntervallen(typ, wunsch.Nummer(name) ? wunsch.Text(name) : sonst, kreis);
    }
    Ref<TKostLayoutSchema> schema;
    // The result stays null if the number is missing or unknown, or if the mode is none of the
    // three. SetSchemen then keeps the scheme that was there.
    if (const auto nummer = wunsch.Nummer(name + "schema"); nummer && modus == NachSchema)
        (void)TKostLayoutSchemen(kreis, typ).Get(*nummer, schema.Out());
    return schema;
}

Ref<TKostLayoutSchema> Zeilen(const Wunsch& wunsch, std::int32_t auswahl, TBasisKostKreis& kreis) {
    // With a range of cost centres "koamodus" is not looked at: a row scheme goes first, then a
    // single row.
    const bool schemaZuerst = auswahl == NachBereich && wunsch.Nummer("koaschema");
    const std::int32_t modus = schemaZuerst             ? std::int32_t{NachSchema}
                               : auswahl == NachBereich ? std::int32_t{KeinModus}
                                                        : wunsch.Zahl("koamodus", KeinModus);
    return Schema(wunsch, TKostLayoutSchema::Zeilen, "koa", modus, kreis);
}

Ref<TKostLayoutSchema> Stellen(const Wunsch& wunsch, std::int32_t auswahl, TBasisKostKreis& kreis) {
    constexpr std::int32_t typ = TKostLayoutSchema::Stellen;
    // Both ends are needed: 100 and 200 become "100-200". If one is missing the result is a scheme
    // made from an empty text and not null, so it still replaces the one of the definition.
    if (auswahl == NachBereich) {
        const auto von = wunsch.Nummer("kstvon"), bis = wunsch.Nummer("kstbis");
        return MitIntervallen(typ, von && bis ? PtString(*von) + "-" + *bis : PtString(), kreis);
    }
    // Makes a compact unit go the way of the single cost centre, where Schema can fall back to 1.
    const std::int32_t sonst = TKostAuswertung::IsKompakt(kreis) ? Einzeln : KeinModus;
    return Schema(wunsch, typ, "kst", wunsch.Zahl("kstmodus", sonst), kreis);
}

// The definition with other schemes, where the request names some. It is a copy: the definition stays as its
// user stored it.
Ref<TKostAuswertung> MitSchemen(const TKostAuswertung* bisher, const Wunsch& wunsch, std::int32_t auswahl,
                                TBasisKostKreis& kreis) {
    auto neu = bisher
                   ? MakeRef<TKostAuswertung>(bisher->Zeilen(), bisher->Stellen(), bisher->Spalten(), kreis)
                   : MakeRef<TKostAuswertung>(nullptr, nullptr, nullptr, kreis);
    if (bisher) neu->SetBezeichnung(bisher->GetBezeichnung());
    Ref<TKostSpaltenSchema> spalten;
    if (const auto nummer = wunsch.Nummer("spaltenschema"))
        (void)TKostSpaltenSchemen(kreis).Get(*nummer, spalten.Out());
    // The temporary references last until the call is over, and SetSchemen takes its own, so the
    // raw pointers stay valid. Null ones leave the schemes of the previous definition in place.
    neu->SetSchemen(Zeilen(wunsch, auswahl, kreis).Get(), Stellen(wunsch, auswahl, kreis).Get(),
                    spalten.Get());
    return neu;
}

// Builds the condition that a row's value is compared against. An unknown row, a text row or a
// unit that is no TKostKreis gives an empty condition. Other settings that are missing count as 0.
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

// Which cost centres of a scheme count.
void WaehleStellen(TKostLayoutSchema& stellen, const Wunsch& wunsch) {
    stellen.SetKStSearchString(wunsch.Text("searchstring"));
    PtString kategorien[10];
    // All ten are passed on, the missing ones as empty texts, so the scheme gets a complete
    // selection from this request.
    for (std::int32_t typ = 0; typ < 10; ++typ) kategorien[typ] = wunsch.Text(KostCategoriesKey(typ));
    stellen.SetKostCategoriesSelection(kategorien);
}

} // namespace

// The type picks the letter: 0 gives "kostcategoriesA" and 3 gives "kostcategoriesD". Where there
// is no letter the key is empty.
PtString KostCategoriesKey(std::int32_t typ) {
    const PtString buchstabe = PtString("ABCDEFGHIJ").At(typ);
    return buchstabe.IsEmpty() ? PtString() : "kostcategories" + buchstabe;
}

// `auswertung` goes in as the definition in use and comes out as the one to show. First the number
// is looked up, then schemes from the request are put in, and the default for the report type is
// the last resort. The limit and the choice of cost centres are then set on the scheme in memory;
// nothing is saved.
Status TKostAuswertungen::GetAndConfigFromXML(Ref<TKostAuswertung>& auswertung, const QZXMLItem* item,
                                              std::int32_t berichtsart) {
    const Wunsch wunsch(item);
    const std::int32_t auswahl = wunsch.Zahl("auswahl", KeineAuswahl);
    const auto nummer = wunsch.Nummer("auswertungsnummer");
    if (nummer && auswahl >= NachNummer && auswahl <= NachBereich) {
        Ref<TKostAuswertung> benannt;
        (void)Get(*nummer, benannt.Out());
        // Asked for by number alone, an unknown number clears the definition passed in, so the
        // default follows. In the other two cases the one passed in stays as the base for
        // MitSchemen.
        if (benannt || auswahl == NachNummer) auswertung = benannt;
    }
    if (auswahl == NachSchemen || auswahl == NachBereich)
        auswertung = MitSchemen(auswertung.Get(), wunsch, auswahl, m_kreis);
    // Has to be noted before the default is fetched, because a default gets no limit from the
    // request.
    const bool gefragt{auswertung};
    if (!gefragt) (void)GetDefault(auswertung.Out(), berichtsart);
    // The status only tells whether there were settings. An empty request fails even if a default
    // was found, and Done may come without a definition, so callers have to look at the reference.
    if (!auswertung || !auswertung->Stellen() || wunsch.IsEmpty())
        return wunsch.IsEmpty() ? Status::Failed : Status::Done;

    TKostLayoutSchema& stellen = *auswertung->Stellen();
    // When a chart is asked for, the limit is set only for kinds of report that have `grenzwert`;
    // otherwise the scheme keeps the one it has.
    const bool fuerGrafik = !wunsch.Text("grafik").IsEmpty();
    if (gefragt && (!fuerGrafik || MerkmaleOf(berichtsart).grenzwert))
        stellen.SetGrenzwert(Grenze(wunsch, m_kreis));
    WaehleStellen(stellen, wunsch);
    return Status::Done;
}

Ref<TKostLayoutSchema> GetStellenFromXML(const QZXMLItem& item, TBasisKostKreis& kreis) {
    const Wunsch wunsch(&item);
    // Unlike in the functions above, a missing mode means a single cost centre here.
    const std::int32_t modus = wunsch.Zahl("kstmodus", Einzeln);
    // List mode without a list can mean a range: "kstmodus" 2 with "auswahl" 1 and no "kstliste"
    // reads "kstvon" and "kstbis". Here "auswahl" 1 does not have the meaning of NachSchemen.
    const bool vonBis = modus == Liste && wunsch.Zahl("auswahl") == 1 && !wunsch.Has("kstliste");
    const Ref<TKostLayoutSchema> stellen =
        vonBis ? Stellen(wunsch, NachBereich, kreis)
               : Schema(wunsch, TKostLayoutSchema::Stellen, "kst", modus, kreis);
    // Null if the request names no scheme or one that doesn't exist; callers have to expect it.
    if (!stellen) return nullptr;
    stellen->SetGrenzwert(Grenze(wunsch, kreis));
    WaehleStellen(*stellen, wunsch);
    return stellen;
}

} // namespace zerna

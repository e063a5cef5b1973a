// Row schemes and cost-centre schemes: which lines a report has, and in which order. A scheme keeps the lines
// that its user wrote; what they come to on a date (the members of areas, whom the user may see) is a list of
// its own, which is never stored.
//
// Users keep theirs under numbers from 1 to 999. Number 0 is made in memory for one report, 1000 and above
// are built in.
#pragma once

#include "ledgerstore/auswschema.h"
#include "reportdefs/schemen.h"

#include <map>
#include <optional>

inline namespace zerna {

class TKostStelle;

class ZERNA_API TKostLayoutSchema : public TSchema<AuswSchemaArtStellen> {
public:
    enum Typ : std::int32_t { Zeilen = 0, Stellen = 1 };
    // Built-in numbers of cost-centre schemes: the first three with their automatic area as total.
    enum Eingebaut : std::uint32_t {
        AlleStellen = 1000,
        NichtAbgerechnete = 1001,
        Abgerechnete = 1002,
        GesamtMitTeilen = 1004,
        AlleUngefiltert = 1099,
        GesamtZuerst = 1100,
        GesamtZuletzt = 1101,
    };
    // ... and of row schemes.
    enum EingebauteZeilen : std::uint32_t {
        KostenartenUndUmlagen = 1000,
        Statistikzeilen = 1001,
        AlleZeilen = 1002,
        NurKostenarten = 1003,
    };
    // How a line is shown. A report line carries the same bits.
    enum Format : std::uint32_t {
        Fett = 0x80000000,
        Kursiv = 0x40000000,
        Abstand = 0x20000000,
        Hintergrund = 0x10000000,
        Seitenvorschub = 0x08000000,
        Grafik = 0x00F00000,
        Grafikgruppe1 = 0x00100000,
    };
    // What a line does with an area, or with the warnings of a key figure.
    enum Flag : std::uint32_t {
        Detailed = 0x1,        // its cost centres are shown
        Expanded = 0x2,        // ... and unfolded
        WithoutRange = 0x4,    // the area itself is not
        AddParentBefore = 0x8, // it stands before them
        Warnung = 0x10,
    };

    // A line as its user wrote it; number 0 is an empty one.
    struct Eintrag {
        std::uint32_t nummer = 0;
        std::uint32_t format = 0;
        std::uint32_t flags = 0;

        bool operator==(const Eintrag&) const = default;
    };
    struct Intervall {
        std::uint32_t von = 0;
        std::uint32_t bis = 0;

        bool operator==(const Intervall&) const = default;
    };
    // A line as a report meets it.
    struct sListInfo : Eintrag {
        PtString bezeichnung;
        std::int32_t attribut = 0; // the kind of row; 1 for an area
        std::uint32_t bereich = 0; // that brought the cost centre in

        bool IsBereich() const { return attribut == 1; }
    };
    // Only cost centres with a value of a row below (-1), above (1) or other than (0) a limit.
    struct Grenzwert {
        std::uint32_t zeile = 0;
        std::int32_t wertart = 0; // 0 actual, 1 plan, 2 the deviation in percent
        bool gesamt = false;      // since the beginning instead of in the month
        std::int32_t vergleich = 0;
        PtDate datum{0};
        std::int32_t alternative = -1;
        double grenze = 0;

        bool operator==(const Grenzwert&) const = default;
    };

    // The unit outlives its schemes.
    TKostLayoutSchema(std::uint32_t nummer, std::int32_t typ, TBasisKostKreis& kreis)
        : TSchema(nullptr, nummer)
        , m_kreis(kreis)
        , m_typ(typ) {}
    TKostLayoutSchema(AuswSchemaArtStellen& record, TBasisKostKreis& kreis)
        : TSchema(&record)
        , m_kreis(kreis)
        , m_typ(record.m_iTyp) {}
    // The same with all that was set, for a report of its own.
    Ref<TKostLayoutSchema> Kopie() const;

    std::int32_t GetType() const { return m_typ; }
    PtString GetBezeichnung() const;
    void SetBezeichnung(const PtString& name) { Change(&AuswSchemaArtStellen::m_strBezeichnung, name); }

    // --- what a report shows

    // Expands the scheme for a report (a Berichtsart), or for the editor (0). The dates are the first and
    // last that the report covers. Cost centres that the user may not see are left out last.
    Status Initialize(std::int32_t berichtsart, const PtDate& von, const PtDate& bis);
    const std::vector<sListInfo>& GetListIncl() const { return m_liste; }
    // The cost centre that a report's list begins with for whoever may see all; 0 for none.
    std::uint32_t GetErsteStelle() const { return m_ersteStelle; }
    bool ContainsItems(std::uint32_t flag) const;
    // Keeps these kinds of lines only, as bits: 1 << attribute.
    void SetFilter(std::int32_t arten);

    // --- which cost centres count, in memory

    // By settlement, see Abrechnung.
    std::int32_t GetKStSelection() const;
    void SetKStSelection(std::int32_t modus);
    void SetKStInterval(std::uint32_t von, std::uint32_t bis) { m_kstIntervall = Intervall{von, bis}; }
    // A part of the responsible person, or of the name.
    void SetKStSearchString(const PtString& text, bool imNamen = false);
    // For each type the numbers of the values that count ("3;7"), or all types in one text ("2:3;7,4:1").
    void SetKostCategoriesSelection(const PtString (&auswahl)[10]);
    void SetKostCategoriesSelection(const PtString& auswahl);
    // For people; empty without selection.
    PtString GetKostCategoriesSelection() const;
    // Row 0 lifts it.
    void SetGrenzwert(const Grenzwert& grenzwert);
    // Search text, categories and limit of another scheme.
    void UebernimmAuswahl(const TKostLayoutSchema& quelle);

    // --- the lines of the scheme, in memory until SaveDBObj. Positions from 0; Failed for one that there is
    // not

    const std::vector<Eintrag>& Eintraege() const;
    // The rows or cost centres that the scheme does not have, by number.
    std::vector<std::uint32_t> GetListExcl() const;
    // Before the position, or at the end (-1). Failed for one that the scheme has already. A row is shown as
    // the unit shows its kind.
    Status Add(std::uint32_t nummer, std::int32_t position = -1);
    void AddAll();
    void AddTail(const Eintrag& eintrag) { Eigene().push_back(eintrag); }
    Status Remove(std::int32_t position);
    void RemoveAll() { Eigene().clear(); }
    // Answers how far the line moved, -1 for one that there is not.
    std::int32_t Up(std::int32_t position, std::int32_t schritte);
    Status Down(std::int32_t position) { return Up(position + 1, 1) == 1 ? Status::Done : Status::Failed; }
    Status ChangeFmt(std::int32_t position, std::uint32_t format);
    Status InsertEmptyline(std::int32_t position);

    // An interval scheme has numbers from one to another in place of lines. Stored schemes of rows have
    // lines: SaveDBObj writes those that the intervals come to.
    bool IsIntervall() const { return m_record ? Has(MitIntervallen) : m_mitIntervallen; }
    void SetIntervall(bool an);
    const std::vector<Intervall>& GetListIntervalle() const;
    // Replaces one, or adds it at the end.
    void SetIntervallAt(std::int32_t index, const Intervall& intervall);
    Status DelIntervallAt(std::int32_t index);
    // Both answer where it is then, -1 for one that there is not.
    std::int32_t UpIntervall(std::int32_t index, std::int32_t schritte);
    std::int32_t DownIntervall(std::int32_t index);
    // "100-199, 250;300" in place of those that there were. What is neither a number nor parts two of them is
    // skipped.
    void FillIntervalleByString(const PtString& text);

    Status SaveDBObj(TransKontext* = nullptr);
    // Takes over name, selection and lines. With `pruefen` lines that the unit does not have are left out,
    // and the user is told.
    Status CopyData(const TKostLayoutSchema& quelle, bool pruefen);

private:
    static constexpr std::uint32_t MitIntervallen = 0x4; // of the record's flags

    void ReadRecord() const;
    std::vector<Eintrag>& Eigene();
    std::vector<Intervall>& EigeneIntervalle();
    // Its lines follow from the unit's rows or cost centres, and it has none of its own.
    bool IsRegel() const { return m_nummer >= ErstesEingebautes || m_kstIntervall; }
    // Those that a copy gets.
    std::vector<Eintrag> BleibendeZeilen() const;

    sListInfo ZeilenInfo(const TKostZeile& zeile, const Eintrag& eintrag) const;
    sListInfo StellenInfo(const TKostStelle& stelle, const Eintrag& eintrag) const;
    std::uint32_t Zeilenformat(const TKostZeile& zeile) const;
    Eintrag NeuerEintrag(std::uint32_t nummer) const;
    void EntfalteZeilen(std::int32_t berichtsart);
    void EntfalteStellen(std::int32_t berichtsart);
    void EntfalteStandard(std::int32_t berichtsart);
    void EntfalteIntervalle(std::int32_t berichtsart);
    void EntfalteBereich(const TKostStelle& bereich, std::uint32_t flags);
    void EntfalteAlle(std::int32_t berichtsart);
    Ref<TKostStelle> Gesamtzeile(std::int32_t modus) const;
    Ref<TKostStelle> GesamtDerListe() const;
    bool CanAddKSt(const TKostStelle& stelle, std::int32_t modus) const;
    void UseLimits();

    TBasisKostKreis& m_kreis;
    std::int32_t m_typ;
    mutable std::vector<Eintrag> m_eintraege;
    mutable std::vector<Intervall> m_intervalle;
    bool m_mitIntervallen = false; // without record
    std::vector<sListInfo> m_liste;
    std::uint32_t m_ersteStelle = 0;

    std::optional<Intervall> m_kstIntervall;
    PtString m_suche;
    bool m_sucheImNamen = false;
    std::map<std::uint32_t, bool> m_kategorien[10];
    std::optional<Grenzwert> m_grenzwert;
    PtDate m_von{0}, m_bis{0};
};

// The row schemes or the cost-centre schemes of a unit. Behind the latter stand the first three built-in
// ones.
class ZERNA_API TKostLayoutSchemen : public TSchemen<TKostLayoutSchema, AuswSchemaArtStellen> {
public:
    TKostLayoutSchemen(TBasisKostKreis& kreis, std::int32_t typ)
        : TSchemen(kreis, typ == TKostLayoutSchema::Zeilen ? StammZeilenSchemata : StammStellenSchemata,
                   typ == TKostLayoutSchema::Zeilen ? 7 : 6)
        , m_typ(typ) {}

    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return TSchemen::GetNum() + Standardschemen(); }

    // NotFound for a stored one that there is not.
    Status Get(std::uint32_t nummer, TKostLayoutSchema*& out) const;
    Status CreateLayoutSchema(std::uint32_t nummer, TKostLayoutSchema*& out) { return Create(nummer, out); }
    // Stores a copy of any scheme, also of one made in memory, under a number of its own.
    Status CreateLayoutSchemaForDB(const TKostLayoutSchema& quelle, std::uint32_t nummer,
                                   TKostLayoutSchema*& out);

private:
    std::int32_t Standardschemen() const { return m_typ == TKostLayoutSchema::Stellen ? 3 : 0; }
    Ref<TKostLayoutSchema> Make(AuswSchemaArtStellen& record) const override {
        return MakeRef<TKostLayoutSchema>(record, m_kreis);
    }
    void Kennzeichne(AuswSchemaArtStellen& neu) const override { neu.m_iTyp = m_typ; }
    PtQuery<AuswSchemaArtStellen> Auswahl() const override {
        return TSchemen::Auswahl().Set(&AuswSchemaArtStellen::m_iTyp, m_typ);
    }

    std::int32_t m_typ;
};

} // namespace zerna

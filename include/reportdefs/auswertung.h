// Report definitions: which rows, cost centres and columns a report has. Users keep theirs under numbers
// below 100,000,000; a number from there on names three built-in schemes. A report may also be made of
// schemes that nobody stored.
#pragma once

#include "reportdefs/layoutschema.h"
#include "reportdefs/spaltenschema.h"

inline namespace zerna {

class QZXMLItem;
class TAbstractBWA;

class ZERNA_API TKostAuswertung : public TSchema<AuswSchema> {
public:
    static constexpr std::uint32_t ErstesEingebautes = 100'000'000;

    // The unit outlives its definitions.
    TKostAuswertung(AuswSchema& record, TBasisKostKreis& kreis);
    // A built-in one, whose own number is 0. The months count for columns that stand for one each.
    TKostAuswertung(std::uint32_t nummer, TBasisKostKreis& kreis, std::int32_t monate = 12);
    // Of schemes made in memory; any may be null.
    TKostAuswertung(TKostLayoutSchema* zeilen, TKostLayoutSchema* stellen, TKostSpaltenSchema* spalten,
                    TBasisKostKreis& kreis);

    // In a language, -1 the main one, to which the others fall back.
    PtString GetBezeichnung(std::int32_t sprache = -1) const;
    void SetBezeichnung(const PtString& name, std::int32_t sprache = -1);
    std::int32_t GetDruckVariante() const { return Read(&AuswSchema::m_nDruckVariante); }
    void SetDruckVariante(std::int32_t variante) { Change(&AuswSchema::m_nDruckVariante, variante); }

    // Offered for the cost-centre list, and for the overview of cost centres.
    bool IsKStListeRelevant() const { return !Has(NichtListe); }
    bool IsBABListeRelevant() const { return !Has(NichtUebersicht); }
    void SetRelevantListen(bool liste, bool uebersicht) {
        SetFlag(NichtListe, !liste);
        SetFlag(NichtUebersicht, !uebersicht);
    }

    bool IsKategorie(std::uint32_t kategorie) const;
    void SetKategorie(std::uint32_t kategorie);
    // Failed where it was none of its own.
    Status RemoveKategorie(std::uint32_t kategorie);

    // Lent; null for none.
    TKostLayoutSchema* Zeilen() const { return m_zeilen.Get(); }
    TKostLayoutSchema* Stellen() const { return m_stellen.Get(); }
    TKostSpaltenSchema* Spalten() const { return m_spalten.Get(); }
    // Those that are not null take the place of the old ones.
    void SetSchemen(TKostLayoutSchema* zeilen, TKostLayoutSchema* stellen, TKostSpaltenSchema* spalten);
    // The same for a report that shows a built-in scheme of cost centres, selected as they are here. Storing
    // it leaves the record the scheme that it has.
    Ref<TKostAuswertung> MitStellen(TKostLayoutSchema::Eingebaut schema) const;

    Status SaveDBObj(TransKontext* = nullptr);
    Status DeleteDBObj(TransKontext* = nullptr) { return DeleteRecord(m_record.Get()); }
    // The name, and the schemes with the same numbers. Nothing where this unit lacks one: the user is told
    // which.
    Status CopyData(const TKostAuswertung& quelle);

    // In a compact project there is one cost centre, and schemes of them mean nothing.
    static bool IsKompakt(TBasisKostKreis& kreis);

private:
    friend class TKostAuswertungen;

    static constexpr std::uint32_t NichtListe = 0x1, NichtUebersicht = 0x2;

    void LadeSchemen(std::uint32_t zeilen, std::uint32_t stellen, std::uint32_t spalten, std::int32_t monate);

    TBasisKostKreis& m_kreis;
    Ref<TKostLayoutSchema> m_zeilen, m_stellen;
    Ref<TKostSpaltenSchema> m_spalten;
    PtString m_name;                             // without record
    Ref<TKostLayoutSchema> m_stellenDesBerichts; // while it has them, see MitStellen
};

class ZERNA_API TKostAuswertungen : public TSchemen<TKostAuswertung, AuswSchema> {
public:
    explicit TKostAuswertungen(TBasisKostKreis& kreis)
        : TSchemen(kreis, StammAuswertungen, 5) {}

    // Only those of a report category; 0 all.
    void SetKategorie(std::uint32_t kategorie) { m_kategorie = kategorie; }
    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override;

    // NotFound for a stored one that there is not.
    Status Get(std::uint32_t nummer, TKostAuswertung*& out, std::int32_t monate = 12) const;
    // The first one made of these schemes.
    Status GetAuswertung(TKostAuswertung*& out, std::uint32_t spalten, std::uint32_t stellen,
                         std::uint32_t zeilen);
    // What a report of this kind (a Berichtsart) begins with: the first that is offered for it, else the
    // first.
    Status GetDefault(TKostAuswertung*& out, std::int32_t berichtsart);

    // Failed for a number that one has.
    Status CreateAuswertung(std::uint32_t nummer, TKostAuswertung*& out) {
        const Status created = Create(nummer, out);
        return created == Vergeben ? Status(Status::Failed) : created;
    }
    // All schemes and definitions of another unit, or none. Categories are each unit's own business, and of
    // the definitions that are offered for a report the first one stays offered.
    Status CreateCopy(const TKostAuswertungen& quelle);
    // What a new unit begins with: the rows of an evaluation scheme, seen in three ways.
    Status CreateCopy(TAbstractBWA& vorlage);
    // The same without evaluation scheme: all rows that the unit will ever have.
    Status CreateStandard(std::uint32_t zeilen = TKostLayoutSchema::AlleZeilen);
    // Only this one stays offered.
    Status ResetAllRelevantFlags(bool liste, bool uebersicht, std::uint32_t ausser);

    // Configures a definition as a document asks for it, or finds or makes another one. Failed for a request
    // that says nothing; a definition is found all the same. A number below 0 is as good as none.
    //
    //     auswahl            0 a definition by number, 1 schemes or single numbers, 2 a range of cost centres
    //     auswertungsnummer  that number; with 1 and 2 the definition that they change
    //     kstmodus, koamodus 0 kstschema, koaschema; 1 kst, koa; 2 kstliste, koaliste ("100-199;300")
    //     kstvon, kstbis     the range; its rows are those of koaschema, else koa
    //     spaltenschema
    //     koagrenzwert, grenzwert, wertart, zeitraum, vergleich, simulation    see Grenzwert; not for a
    //                        definition that was neither given nor named
    //     searchstring       a part of the responsible person
    //     kostcategoriesA to J
    //     grafik             for a chart, which takes no limit in lists
    Status GetAndConfigFromXML(Ref<TKostAuswertung>& auswertung, const QZXMLItem* wunsch,
                               std::int32_t berichtsart);

private:
    Ref<TKostAuswertung> Make(AuswSchema& record) const override {
        return MakeRef<TKostAuswertung>(record, m_kreis);
    }

    std::uint32_t m_kategorie = 0;
};

// The setting that chooses categories of a type, 0 to 9, above; empty for others.
ZERNA_API PtString KostCategoriesKey(std::int32_t typ);

// The cost centres that a document asks for where there is no definition, as for an analysis: by the same
// settings, but `kstmodus` is 1 unless it says something else, and `auswahl` 1 lets kstvon and kstbis stand
// for a list that is missing. Null for a scheme that there is not.
ZERNA_API Ref<TKostLayoutSchema> GetStellenFromXML(const QZXMLItem& wunsch, TBasisKostKreis& kreis);

// A category that users sort their report definitions by.
class ZERNA_API TKostKategorie : public TObject {
public:
    explicit TKostKategorie(KostBerichtskategorie& record)
        : m_record(Ref<KostBerichtskategorie>::Hold(&record)) {}

    std::uint32_t GetNummer() const { return m_record->m_ulNummer; }
    PtString GetBezeichnung() const { return m_record->m_strBezeichnung; }
    // Both at once.
    Status SetBezeichnung(const PtString& name);
    Status DeleteDBObj();

private:
    Ref<KostBerichtskategorie> m_record;
};

class ZERNA_API TKostBerichtsKategorien : public TContent {
public:
    explicit TKostBerichtsKategorien(TBasisKostKreis& kreis)
        : m_kreis(kreis) {}

    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return static_cast<std::int32_t>(Alle().size()); }
    Status Get(TKostKategorie*& out, std::uint32_t nummer) const;
    // With a number that no category has, nor any definition still carries.
    Status CreateBerichtsKategorie(TKostKategorie*& out, const PtString& name);

private:
    const std::vector<Ref<KostBerichtskategorie>>& Alle() const;

    TBasisKostKreis& m_kreis;
    mutable Stammsaetze<KostBerichtskategorie> m_alle;
};

} // namespace zerna

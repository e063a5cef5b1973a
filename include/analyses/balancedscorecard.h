// A balanced scorecard of a client: four groups of figures from the data cube, each judged by its deviation
// from the plan or the year before, and tasks with a due date. A card is read from its record, edited in
// memory, and written back under its lock.
#pragma once

#include "analyses/bewertung.h"
#include "corestore/vxguid.h"
#include "fwcore/wuerfel.h"
#include "ledgerstore/kostbalancedscorecard.h"
#include "project/verwendungen.h"
#include "utilbox/rounding.h"

#include <array>
#include <map>
#include <optional>

inline namespace zerna {

class TAuswertProp;
class TKostProjectImp;
class QZXMLTree;

class ZERNA_API TKostBalancedScoreCard : public TObject {
public:
    static constexpr std::int32_t Gruppen = 4;
    static constexpr std::int32_t Standardzeilen = 4; // that each group of a new card has
    static constexpr std::int32_t Version = 2;        // of the stored text

    // What a line shows for a month: that of the forecast date (0), and the one before (1).
    struct Ergebnis : Urteil {
        Ergebnis()
            : Urteil{OhneDefinition} {}

        TDataInterface::Antwort wert{0, TDataInterface::NichtsDa};
        TDataInterface::Antwort vergleich{0, TDataInterface::NichtsDa};
    };

    // What is stored of a line.
    struct Einstellung : Rechnungswesen::Grenzen {
        PtString name;              // the user's own
        bool individuell = false;   // it is shown with that
        PtString definition;        // its cell of the cube, see wertedefinition.h; empty while it has none
        bool eigeneGrenzen = false; // count also where the accounting has some for a key figure
        bool mitVorjahr = false;    // compared with the year before in place of the plan
        double plan = 0;            // entered on the card; counts in place of the plan
        bool aktuellerMandant = false;

        // That counts: one entered on the card.
        bool HasEigenenPlan() const { return !mitVorjahr && !IsGleich(plan, 0); }
        bool operator==(const Einstellung&) const = default;
    };
    struct sBSCLine : Einstellung {
        VxGUID id = VxGUID::New(); // as long as the card is in memory
        PtString text;             // what the cube calls the cell, and its cost centre or scheme
        PtString zusatz;
        std::array<Ergebnis, 2> ergebnisse;

        bool operator==(const sBSCLine& other) const { return Einstellung::operator==(other); }
    };
    struct sBSCMeasure {
        PtString beschreibung;
        PtDate faellig{0};
        bool erledigt = false;

        bool operator==(const sBSCMeasure&) const = default;
    };
    struct sBSCGroup {
        PtString name;
        PtString bild; // as it is stored
        std::vector<sBSCLine> zeilen;
        std::vector<sBSCMeasure> massnahmen; // what is open first, the latest one before others
    };

    // Names a line by its place, or by its id while the card is in memory.
    class Zeile {
    public:
        Zeile(std::int32_t gruppe, std::int32_t position)
            : m_gruppe(gruppe)
            , m_position(position) {}
        Zeile(const VxGUID& id)
            : m_id(id) {}

    private:
        friend TKostBalancedScoreCard;

        std::int32_t m_gruppe = 0, m_position = 0;
        std::optional<VxGUID> m_id;
    };

    // Reads the record. Without project no figure can be asked for.
    explicit TKostBalancedScoreCard(KostBalancedScoreCard* record, TKostProjectImp* project = nullptr);
    ~TKostBalancedScoreCard() override;

    // Lent.
    KostBalancedScoreCard* GetRecord() const { return m_record.Get(); }
    // Its text could be read.
    bool IsLesbar() const { return m_lesbar; }
    // Rows and cost centres that it shows.
    std::vector<Nennung> GetNennungen() const;
    // Stores the card so that it shows the same data after the units have changed places.
    Status TauscheKreise();

    // What others have stored meanwhile replaces what was not changed here.
    Status LockObject() override;
    Status UnLockObject() override;
    // A card that could not be read is not stored.
    Status SaveDBObj(TransKontext* = nullptr);
    Status DeleteDBObj(TransKontext* = nullptr);

    // --- as XML

    // Reads the stored text in place of what the card holds; Failed, and all stays, where it can't be read.
    Status LoadXMLContent();
    // Puts it into the record, as SaveDBObj does, too. A card of an older program remains one until
    // Aktualisiere has converted it.
    Status SaveXMLContent();
    Status GetXMLContent(PtString& xml) const;
    // Another text, or that of a file, in place of what the card holds. Failed, and nothing changes, where it
    // is no scorecard.
    Status SetXMLContent(const PtString& xml);
    Status LoadFile(const Path& datei);
    // The definition of a cell from the words and numbers in files: "Kost 1", "4400", "100".
    static PtString Encode(const PtString& art, const PtString& code1, const PtString& code2);
    // Deletes lines and tasks in memory; names and pictures of the groups stay.
    void ClearCache();
    // Makes a card of an older program ready for this one. The limits of a line that has some count from now
    // on, whatever the accounting says; Aktualisiere does the rest.
    Status Convert();
    // The settings in which older programs kept the one scorecard of a client. 1, and the card stays, where
    // they hold none.
    Status LoadAuswertProp(const TAuswertProp& einstellungen);

    // --- the card. Number 0 is the client's standard card, which has no name of its own

    PtString GetBezeichnung() const { return BezeichnungOf(m_record.Get()); }
    static PtString BezeichnungOf(const KostBalancedScoreCard* record);
    Status SetBezeichnung(const PtString& name);
    std::uint32_t GetNummer() const;
    Status SetNummer(std::uint32_t nummer);
    // The plan alternative of the figures that are asked for from now on.
    void SetSimulation(std::int32_t alternative) { m_simulation = alternative; }
    Status GetWuerfel(TWuerfel*& out);

    // --- groups, from 0; others are refused

    Status GetGroupName(PtString& name, std::int32_t gruppe) const;
    Status SetGroupName(const PtString& name, std::int32_t gruppe);
    // Its picture. One in the installation's folder is kept relative to that.
    Status GetGroupBMP(PtString& datei, std::int32_t gruppe) const;
    Status SetGroupBMP(const PtString& datei, std::int32_t gruppe);
    // To another place, with all that belongs to it; those between make room.
    Status MoveGroup(std::int32_t von, std::int32_t nach);
    // Name, picture and four key figures as a new card has them.
    Status SetGroupStandard(std::int32_t gruppe);
    // All groups, stored at once.
    Status LoadDefaultSettings();
    std::int32_t GetCodeCount(std::int32_t gruppe) const;

    // --- tasks

    std::vector<sBSCMeasure> GetMeasures(std::int32_t gruppe) const;
    bool AreMeasuresAvailable(bool nurFaellige) const;

    // --- lines; Failed for one that there is not

    Status AddNewBSCLine(std::int32_t gruppe, VxGUID& id);
    // Only in a group without lines.
    Status CreateEmptyCodeLine(std::int32_t gruppe);
    Status RemoveBSCLine(const VxGUID& id);
    VxGUID GetObjectId(std::int32_t gruppe, std::int32_t position) const;
    // Lent; null for none.
    const sBSCLine* GetBSCLine(const Zeile& zeile) const;

    // Failed for a line without definition, too.
    Status GetName(PtString& name, const Zeile& zeile) const;
    Status GetNames(PtString& name, PtString& text, PtString& zusatz, bool& individuell,
                    const Zeile& zeile) const;
    Status SetName(const PtString& name, bool individuell, const Zeile& zeile);
    Status GetDefinitionString(PtString& definition, const Zeile& zeile) const;
    // Of a cell, see Encode. With `rechnen` its figures are asked for.
    Status SetDefinition(const PtString& art, const PtString& code1, const PtString& code2,
                         const Zeile& zeile, bool rechnen);

    // --- figures

    // Limits of its own, and those that the accounting has for its key figure, 0 for none.
    Status GetMinMax(bool& eigeneGrenzen, bool& kleinerIstBesser, double& grenze1, double& grenze2,
                     double& geringfuegig, const Zeile& zeile) const;
    Status SetMinMax(bool eigeneGrenzen, bool kleinerIstBesser, double grenze1, double grenze2,
                     double geringfuegig, const Zeile& zeile);
    Status GetLimitsDW(bool& kleinerIstBesser, double& grenze1, double& grenze2, double& geringfuegig,
                       const Zeile& zeile) const;
    Status GetComparsionValue(bool& mitVorjahr, double& plan, const Zeile& zeile) const;
    Status SetComparsionValue(bool mitVorjahr, double plan, const Zeile& zeile);
    bool HasValidPlan(const Zeile& zeile) const;

    // Asks for all figures of the card anew, at the project's forecast date; without `geladenes` it is read
    // again first, and one of an older program is converted for good. Failed where it can't be read: then it
    // shows the figures of what it holds.
    Status Aktualisiere(bool geladenes);
    // The figures of one line for a month, 0 or 1. Failed, and there is none, for a cell that nobody knows.
    Status SetDefinition(const PtString& definition, const Zeile& zeile, std::int32_t monat);
    // Judges what was asked for.
    Status RechneMinMax(const Zeile& zeile, std::int32_t monat);

    enum Was : std::int32_t { Wert = 2, Vergleich = 3, Abweichung = 4, Verhaeltnis = 5 };
    // Done, or Prozentwert for a percentage. Others say why there is no figure, as the cube does.
    static constexpr std::int32_t Prozentwert = 1;
    Status GetWert(double& wert, std::int32_t& zustand, bool& geringfuegig, const Zeile& zeile,
                   std::int32_t was, std::int32_t monat) const;
    // From 9, the best, to 1; 0 for what was not judged. What doesn't matter is as good as the best.
    static std::int32_t CalculateStatus(double verhaeltnis, bool geringfuegig);
    // The accounting has the key figures that a standard card shows.
    bool TestForKennzahl();

private:
    friend class TKostBalancedScoreCards;

    // Null for one that there is not.
    const sBSCGroup* GetGruppe(std::int32_t gruppe) const {
        return gruppe >= 0 && gruppe < Gruppen ? &m_gruppen[static_cast<std::size_t>(gruppe)] : nullptr;
    }
    sBSCGroup* GetGruppe(std::int32_t gruppe) {
        return const_cast<sBSCGroup*>(std::as_const(*this).GetGruppe(gruppe));
    }
    sBSCLine* Find(const Zeile& zeile) { return const_cast<sBSCLine*>(GetBSCLine(zeile)); }
    // Stores the card under its own lock.
    Status Sichere();
    void MerkeGespeichertes() {
        m_gespeichert = m_gruppen;
        m_gespeicherteVersion = m_version;
    }
    void Lies(const QZXMLTree& xml);
    // Refuses what is no card.
    Status Uebernimm(const QZXMLTree& xml);

    // Another cell has other figures.
    static void SetzeDefinition(sBSCLine& zeile, const PtString& definition);
    // At the project's forecast date, opened when first needed. Null without project.
    TWuerfel* OpenWuerfel();
    std::uint32_t LadeBereich(const PtDate& datum);
    // The source of the cube that knows a cell, asked for once. Null for none.
    TDataInterface* OpenQuelle(const TIdentifikation& zelle);
    Status Frage(sBSCLine& zeile, std::int32_t monat);
    Status FrageWerte(sBSCLine& zeile, Ergebnis& ergebnis, std::int32_t versatz);
    TDataInterface::Antwort FrageWert(TDataInterface& quelle, const TIdentifikation& zelle, AddWertart art,
                                      std::int32_t versatz);

    Ref<KostBalancedScoreCard> m_record;
    Ref<TKostProjectImp> m_project;
    std::array<sBSCGroup, Gruppen> m_gruppen;
    std::array<sBSCGroup, Gruppen> m_gespeichert; // as they were read or stored last
    bool m_lesbar = true;
    std::int32_t m_version = Version; // less where an older program wrote the text
    std::int32_t m_gespeicherteVersion = Version;
    std::int32_t m_simulation = 0;
    Ref<TWuerfel> m_wuerfel;
    std::uint32_t m_bereich = 0;
    std::map<PtString, Ref<TDataInterface>> m_quellen; // by name
};

} // namespace zerna

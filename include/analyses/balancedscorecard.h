// A balanced scorecard of a client: four groups of figures from the data cube, each judged by its deviation
// from the plan or the year before, and tasks with a due date. A card is read from its record, edited in
// memory, and written back under its lock. What it judges is arithmetic (`analyses/bewertung.h`).
#pragma once

#include "corestore/vxguid.h"
#include "fwcore/wuerfel.h"
#include "ledgerstore/kostbalancedscorecard.h"
#include "project/export.h"

#include <array>
#include <optional>

inline namespace zerna {

class TKostProjectImp;

class ZERNA_API TKostBalancedScoreCard : public TObject {
public:
    static constexpr std::int32_t Gruppen = 4;

    // What a line shows for a month: that of the forecast date (0), and the one before (1).
    struct Ergebnis {
        static constexpr std::int32_t OhneDefinition = -1, Gut = 0, Gelb = 1, Rot = 2;

        std::int32_t zustand = OhneDefinition;
        double wert = 0;
        double vergleich = 0;
        double abweichung = 0;      // in percent of the figure that it is compared with
        double verhaeltnis = -1;    // see CalculateStatus; -1 where nothing could be judged
        Status wertStatus{-1};      // how the cube answered: 0 and 1 are a figure
        Status vergleichStatus{-1}; // 2 nothing was asked, 3 a position of the balance sheet has no plan
        Status abweichungStatus{-1};
        bool geringfuegig = false;
    };

    struct sBSCLine {
        VxGUID id = VxGUID::New(); // as long as the card is in memory
        PtString name;             // the user's own
        bool individuell = false;  // it is shown with that
        PtString definition;       // its cell of the cube, see wertedefinition.h; empty while it has none
        PtString text;             // what the cube calls the cell, and its cost centre or scheme
        PtString zusatz;
        // Limits of its own, also where the accounting has some for a key figure.
        bool eigeneGrenzen = false;
        bool kleinerIstBesser = false;
        double grenze1 = 0, grenze2 = 0; // deviations in percent
        double geringfuegig = 0;         // amounts that don't matter
        bool mitVorjahr = false;         // compared with the year before in place of the plan
        double plan = 0;                 // entered on the card; counts in place of the plan
        bool aktuellerMandant = false;
        std::array<Ergebnis, 2> ergebnisse;
    };

    struct sBSCMeasure {
        PtString beschreibung;
        PtDate faellig{0};
        bool erledigt = false;

        bool operator==(const sBSCMeasure&) const = default;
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

    // Reads the record. Without project no figure can be asked for; tasks that weren't read stay as they are
    // stored, and are read when somebody asks for them.
    explicit TKostBalancedScoreCard(KostBalancedScoreCard* record, TKostProjectImp* project = nullptr,
                                    bool mitMassnahmen = true);
    ~TKostBalancedScoreCard() override;

    Status LockObject() override;
    Status UnLockObject() override;
    Status SaveDBObj(TransKontext* = nullptr);
    Status DeleteDBObj(TransKontext* = nullptr);

    // --- as XML

    // Reads the stored text in place of what the card holds; Failed, and all stays, where it can't be read.
    Status LoadXMLContent(bool mitMassnahmen);
    // Into the record, which SaveDBObj stores. A card without a version is converted when it is computed
    // next.
    Status SaveXMLContent(bool mitMassnahmen, bool ohneVersion = false);
    Status GetXMLContent(PtString& xml) const;
    Status SetXMLContent(const PtString& xml);
    // Failed, and nothing changes, for a file that holds no scorecard.
    Status LoadFile(const Path& datei);
    // The definition of a cell from the words and numbers in files: "Kost 1", "4400", "100".
    static PtString Encode(const PtString& art, const PtString& code1, const PtString& code2);
    // Deletes lines and tasks in memory; names and pictures of the groups stay.
    void ClearCache();

    // --- the card. Number 0 is the client's standard card, which has no name of its own

    PtString GetBezeichnung() const;
    Status SetBezeichnung(const PtString& name);
    std::uint32_t GetNummer() const;
    Status SetNummer(std::uint32_t nummer);
    // The plan alternative of the figures that are asked for from now on.
    void SetSimulation(std::int32_t alternative) { m_simulation = alternative; }
    Status GetWuerfel(TWuerfel*& out) const;

    // --- groups, from 0; others are refused

    Status GetGroupName(PtString& name, std::int32_t gruppe) const;
    Status SetGroupName(const PtString& name, std::int32_t gruppe);
    // Its picture. One in the installation's folder is kept relative to that.
    Status GetGroupBMP(PtString& datei, std::int32_t gruppe) const;
    Status SetGroupBMP(const PtString& datei, std::int32_t gruppe);
    // Name, picture and four key figures as a new card has them.
    Status SetGroupStandard(std::int32_t gruppe);
    // All groups, stored at once.
    Status LoadDefaultSettings();
    std::int32_t GetCodeCount(std::int32_t gruppe) const;

    // --- tasks

    // Those of a group: what is open first, the latest one before others.
    const std::vector<sBSCMeasure>& GetMeasures(std::int32_t gruppe);
    bool AreMeasuresAvailable(bool nurFaellige);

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

    // Limits by which it is judged, and those that the accounting has for its key figure.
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
    // again first. A card of an older program is converted and stored once.
    void Aktualisiere(bool geladenes);
    // The figures of one line for a month, 0 or 1.
    Status SetDefinition(const PtString& definition, const Zeile& zeile, std::int32_t monat);
    // Judges what was asked for.
    Status RechneMinMax(const Zeile& zeile, std::int32_t monat);

    enum Was : std::int32_t { Wert = 2, Vergleich = 3, Abweichung = 4, Verhaeltnis = 5 };
    // 0 and 1 are a figure, 2 none.
    Status GetWert(double& wert, std::int32_t& zustand, bool& geringfuegig, const Zeile& zeile,
                   std::int32_t was, std::int32_t monat) const;
    // From 9, the best, to 1; 0 for what was not judged. What doesn't matter is as good as the best.
    static std::int32_t CalculateStatus(double verhaeltnis, bool geringfuegig);
    // The accounting has the key figures that a standard card shows.
    bool TestForKennzahl() const;

private:
    struct sBSCGroup {
        PtString name;
        PtString bild; // as it is stored
        std::vector<sBSCLine> zeilen;
        std::vector<sBSCMeasure> massnahmen;
    };

    sBSCLine* Find(const Zeile& zeile);
    void OpenWuerfel();

    Ref<KostBalancedScoreCard> m_record;
    Ref<TKostProjectImp> m_project;
    std::array<sBSCGroup, Gruppen> m_gruppen;
    bool m_massnahmenGelesen = false;
    std::int32_t m_version = 0;
    std::int32_t m_simulation = 0;
    Ref<TWuerfel> m_wuerfel;
    std::uint32_t m_bereich = 0;
    PtDate m_datum{0}; // that the cube stands on
};

} // namespace zerna

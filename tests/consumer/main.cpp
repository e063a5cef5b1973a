// A small host, as project/entry.h describes it: it makes an installation with one client in a new folder,
// posts, and shows what a report says of it.
#include "cfgsvc/destinations.h"
#include "cfgsvc/settings.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/kursquelle.h"
#include "fwcore/qzmanager.h"
#include "postings/belege.h"
#include "project/change.h"
#include "project/entry.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/flexreport.h"
#include "reports/berichte.h"
#include "rows/zeilenverwaltung.h"
#include "userguard/userguard.h"

#include <iostream>

#include <filesystem>

// Goes through the host's own Clock, whose Now() aborts the program on a second call, so main may
// ask for the ticks once.
int Ticks();

namespace {

// Furnish creates the row and the cost centre under these numbers and Post names them by the same
// ones, so both uses must change together.
constexpr std::int32_t material = 5100, workshop = 100;
constexpr PtDate january(2025, 1, 1), december(2025, 12, 31);

// Joins the statuses instead of stopping, so later steps run even after one has failed and main
// looks at the sum once.
Status Furnish(TKostProjectImp& project, TKostKreis& unit) {
    Ref<TKostZeile> row;
    Ref<TKostStelle> costCentre;
    Status done = project.CreateWj(january, december, nullptr, 0, 0, false);
    done |= EditObject(unit, [&] { unit.SetUsed(); });
    done |= TKostAuswertungen(unit).CreateStandard();
    done |= unit.GetZeilenVerwaltung()->CreateZeile(row.Out(), material, TKostZeile::Kostenart);
    done |= unit.GetStellenVerwaltung()->CreateKostStelle(costCentre.Out(), workshop);
    return done;
}

// Stops at the first failure, since each step needs the object that the one before it made: the
// batch gives the voucher, and the voucher takes the entry.
Status Post(TKostWJ& year, double amount) {
    Ref<TKostBuchungsstapel> batch;
    TKostBuchungsstapelWJ batches(year);
    Status done = batches.AddBuchungsstapel(batch.Out(), "Januar", year.PeriodeOf(january), Kostenrechnung);
    if (!done.Ok()) return done;
    Ref<TKostBelegI> voucher;
    done = MakeRef<TKostBuchBelege>(*batch)->GetNew(voucher.Out());
    if (!done.Ok()) return done;
    KostEingabePuffer entry;
    entry.BelegDatum.Aendere(january);
    entry.KostenArt.Aendere(material);
    entry.KostenStelle.Aendere(workshop);
    entry.Wertart.Aendere(Belegwert::Gesamt);
    entry.SetBetrag(amount);
    done = voucher->UpdateEingabe(entry);
    return done.Ok() ? voucher->BucheUndAktualisiere() : done;
}

// The first value in the last line.
double Reported(TKostKreis& unit) {
    Ref<TKostFlexReportDescr> report;
    Ref<TFlexReportLine> line;
    double value = 0;
    std::int32_t kind = 0;
    // Each step runs if the one before it succeeded, and a failure before GetWert leaves the value
    // at 0.
    Status done = CreateBericht(unit, Kostenstellenliste, nullptr, january, 0, report.Out());
    if (done.Ok()) done = report->ReadXMLData();
    if (done.Ok()) done = report->Init();
    if (done.Ok()) done = report->GetLast(line.Out());
    // Columns count from 0 with the text columns in front: after two of them, 0 and 1, the first
    // value is column 2.
    if (done.Ok()) done = line->GetWert(report->GetAnzahlTextSpalten(), value, kind);
    return value;
}

} // namespace

int main(int, char** arguments) {
    const Path folder(arguments[1]);
    const InstalledFolders folders(Path(SHIPPED_FILES), folder);
    if (!std::filesystem::exists(CDestinationManager::Get(21).Native())) return 1;
    const IniFiles settings(folder);
    const RightsFile users(folder);
    const KursDatei rates(folder / "kurse.txt");
    std::unique_ptr<QZManager> manager;
    if (!QZManager::Open(folder, manager).Ok()) return 1;
    InitQZExtentDll();
    {
        // A block of its own, so that year, project and client are released before
        // DeInitQZExtentDll runs.
        Ref<TMandant> client;
        Ref<TKostProjectImp> project;
        Ref<TKostWJ> year;
        if (!manager->CreateMandant(20, "Beck Möbel", client.Out()).Ok()) return 1;
        if (!manager->SetCurrentMandantNr(20).Ok()) return 1;
        if (!client->GetProject(18, project.Out()).Ok()) return 1;
        TKostKreis& unit = *project->GetKostKreis(0);
        // Evaluated from left to right: the project is locked after it has been furnished, and
        // posting waits for both.
        if (!Furnish(*project, unit).Ok() || !project->LockProject(0).Ok()) return 1;
        if (!unit.GetKostWJAt(january, year.Out()).Ok() || !Post(*year, 120).Ok()) return 1;
        std::cout << unit.GetBez().Utf8() << ": " << Reported(unit) << ", " << Ticks() << " ticks\n";
    }
    DeInitQZExtentDll();
}

// A unit that adds up other clients: its members from a file, and the months that it gets.
#include "report.h"
#include "takelines.h"

#include "consolidation/konsolidierung.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"

#include <set>

namespace {

// --- members

using Range = TKostStelle::Intervall;

// Ends messages up to the point where StoreMembers begins. From there on figures may have been
// written, and other words are needed.
constexpr const char* notChanged = "the members stay as they were";
// Taken where a line names no cost centres.
constexpr Range allCostCentres{1, 999'999'999};

// Some cost centres of a member's unit, and where they go.
struct Mapping {
    // Counted from 0: "KOST 1" is 0, which an empty field means, too.
    std::int32_t unit;
    Range from, to;

    // The three can hold together: 210 to 210 fits all, 210 to 500 is moved and single. 100-199 to
    // 5100-5199 is only moved, 100-199 to 500 only single. WayOf decides by the order of its
    // tests.
    bool IsSame() const { return from == to; }
    // The target may not start lower, since Add stores the distance between both starts.
    bool IsMoved() const { return from.von <= to.von && to.bis - to.von == from.bis - from.von; }
    bool IsSingle() const { return to.von == to.bis; }
};

std::uint32_t ReadClient(const PtString& text, const std::vector<Ref<Mandant>>& clients) {
    const std::optional<std::uint32_t> number = ParseNumber32(text);
    if (!number ||
        std::ranges::count(clients, *number, [](const auto& each) { return each->m_ulNummer; }) == 0)
        throw Refused{"there is no client " + text};
    return *number;
}

std::vector<Mapping> ReadMappings(const DataLine& line) {
    const PtString unit = line["Kreis"], from = line["Kostenstellen"], to = line["Ziel"];
    std::vector<Mapping> mappings;
    // Each range gets the same target: "100-199;210" with "500" makes two mappings into 500. With
    // "5100-5199" the 210 is refused, because the target is neither a single cost centre nor as
    // long as that range.
    for (const Range& range : from.IsEmpty() ? std::vector{allCostCentres} : ReadRanges(from)) {
        const Mapping mapping{unit.IsEmpty() ? 0 : ReadWord(unit, {"KOST 1", "KOST 2"}), range,
                              to.IsEmpty() ? range : ReadRange(to)};
        if (!mapping.IsMoved() && !mapping.IsSingle())
            throw Refused{
                "\"Ziel\" is one cost centre, or as many as the \"Kostenstellen\", with numbers that "
                "are not lower"};
        mappings.push_back(mapping);
    }
    return mappings;
}

// A client has one way for all of its cost centres.
KStZuordnung WayOf(const std::vector<Mapping>& mappings, std::uint32_t client) {
    // Same is tested first because it also counts as moved, by 0. A line such as 210 to 500 is
    // both moved and single, so it can stand beside 100-199 to 5100-5199 as well as beside 300-399
    // to 500.
    if (std::ranges::all_of(mappings, &Mapping::IsSame)) return KStZuordnung::Gleich;
    if (std::ranges::all_of(mappings, &Mapping::IsMoved)) return KStZuordnung::Dynamisch;
    if (std::ranges::all_of(mappings, &Mapping::IsSingle)) return KStZuordnung::Fest;
    throw Failure{
        "client " + PtString(client) +
        " has lines that put cost centres into one, and others that keep them apart; let all of them "
        "do the same. Now " +
        notChanged};
}

void Add(TKostKonsMandant& member, const std::vector<Mapping>& mappings) {
    const KStZuordnung way = WayOf(mappings, member.GetNummer());
    member.SetKStMapping(way);
    for (const Mapping& mapping : mappings) {
        KostKonEntry* entry = nullptr;
        (void)member.AddEntry(entry);
        Status added = entry->SetKreis(mapping.unit);
        if (added.Ok()) added = entry->SetVonKSt(mapping.from.von);
        if (added.Ok()) added = entry->SetBisKSt(mapping.from.bis);
        // Fest stores the target itself, such as 500. Dynamisch stores the distance, 5000 for
        // 100-199 to 5100-5199, and Gleich sets nothing.
        if (added.Ok() && way == KStZuordnung::Fest) added = entry->SetDestKSt(mapping.to.von);
        if (way == KStZuordnung::Dynamisch) (void)entry->SetDestKSt(mapping.to.von - mapping.from.von);
        if (!added.Ok())
            throw Failure{"cost centres of client " + PtString(member.GetNummer()) +
                          " stand in two lines, or are none; " + notChanged};
    }
}

// Those of the file take the place of all that there are, or none does. A file without lines ends it. Nothing
// is stored before a run has brought their figures.
void SetMembers(Installation& installation, TKostKonsolidierung& settings, const PtString& file) {
    const std::vector<Ref<Mandant>> clients = installation.Clients();
    // Lines of the same client are gathered first, because WayOf has to see all of its mappings to
    // choose one way.
    std::map<std::uint32_t, std::vector<Mapping>> members;
    const Lines lines =
        ReadDataFile(file, {"Mandant", "Kreis", "Kostenstellen", "Ziel"}, {"Kreis", "Kostenstellen"});
    PtBase& base = installation.Project().GetMandant()->GetBase();
    const Refusals refusals = TakeOnce(lines, base, base, [&](const DataLine& line) {
        const std::vector<Mapping> mappings = ReadMappings(line);
        // ReadClient is done before the map makes an entry, and ReadMappings before that, so a
        // refused line leaves nothing behind in members.
        std::ranges::copy(mappings, std::back_inserter(members[ReadClient(line["Mandant"], clients)]));
    });
    // All refused lines are named before the program ends, and the settings are untouched up to
    // here.
    for (const auto& [place, reason] : refusals) std::cerr << "Line " << place << ": " << reason << '\n';
    if (!refusals.empty()) throw Failure{PtString("correct these lines; ") + notChanged};

    // Entry 0 is taken out until that fails, which empties the member. The member itself stays in
    // the list for now.
    for (const Ref<TKostKonsMandant>& member : settings.Alle())
        while (member->RemoveEntry(0).Ok()) {
        }
    settings.SetGlobalKStMapping(false);
    for (const auto& [client, mappings] : members) {
        Ref<TKostKonsMandant> member;
        (void)settings.AddMandant(member.Out(), client);
        Add(*member, mappings);
    }
    Ref<TKostKonsMandant> member; // whoever moves on drops those that are left without cost centres
    // The walk has to reach the end, because Consolidate takes an empty Alle() as the sign that
    // the consolidation has ended.
    for (Status found = settings.GetFirst(member.Out()); found.Ok();) found = settings.GetNext(member.Out());
    Require(settings.PruefeVorSave(false), notChanged);
}

void StoreMembers(TKostKreis& unit, TKostKonsolidierung& settings) {
    constexpr const char* notStored = "the members are not stored, only their figures; run it again";
    // The settings and the mark on the unit belong together, so one unit of work commits both. The
    // run is over by then, which is why the messages speak of figures without members and ask for
    // another run.
    JointUnitOfWork work = unit.GetProject()->MitModellen(First::Shared);
    Require(work.Begun(), notStored);
    Require(settings.Save2DB(false), notStored);
    // The mark is taken away again when a file without lines has left no members.
    Require(EditObject(unit,
                       [&] {
                           (void)unit.SetKonsolidiert(!settings.Alle().empty());
                           if (unit.IsNew()) unit.SetUsed();
                       }),
            notStored);
    Require(work.Commit(), notStored);
}

// --- the run

void CheckOptions(const Arguments& arguments) {
    // A check is stopped here, before the installation is opened, if it has options that would
    // change something or concern the plan. So it never gets new members to store.
    if (!arguments.Has("check")) return;
    for (const char* const option : {"members", "plan", "alternative", "create", "names", "totals"})
        if (arguments.Has(option))
            throw UsageError{PtString("--check only compares actual values; it takes no --") + option};
}

Konsolidierungsauftrag ReadOrder(Installation& installation, TKostKreis& unit) {
    const Arguments& arguments = installation.GetArguments();
    Konsolidierungsauftrag order;
    order.bis = Arguments::ToDate(arguments[0]).Monat();
    // Without --from both ends are the same, and the order covers one month.
    order.von = arguments.Has("from") ? arguments.Date("from").Monat() : order.bis;
    if (order.bis < order.von) throw UsageError{"--from is a later month than " + arguments[0]};
    (void)FindYear(unit, order.bis);
    // --plan adds 0 for the plan itself, --alternative its own number: both together with
    // alternative 2 give the list 0, 2.
    order.plan = arguments.Has("plan") || arguments.Has("alternative");
    if (arguments.Has("plan")) order.alternativen.push_back(0);
    if (arguments.Has("alternative")) order.alternativen.push_back(installation.Alternative("alternative"));
    order.anlageKoA = order.anlageKSt = arguments.Has("create");
    order.abgleichBez = arguments.Has("names");
    order.gesamtkosten = arguments.Has("totals");
    order.pruefen = arguments.Has("check");
    return order;
}

void Consolidate(const Arguments& arguments) {
    CheckOptions(arguments);
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    CheckSeesAll(unit, "a consolidation is about all cost centres");
    // The command itself asks only for Access::Read, so that --check runs for those who may not
    // write. Every other run needs the right from here on.
    if (!arguments.Has("check")) installation.CheckRight(Access::Write);
    const Konsolidierungsauftrag order = ReadOrder(installation, unit);
    // Testing anlageKoA is enough, as ReadOrder sets anlageKSt to the same value.
    if (order.anlageKoA || order.abgleichBez)
        installation.CheckRightToShared(StammZeilen | StammKostenstellen);
    TKostKonsolidierung consolidation(unit);
    const bool hasNewMembers = arguments.Has("members");
    if (hasNewMembers) SetMembers(installation, consolidation, arguments.Text("members"));
    // Read after SetMembers, so that it tells of the new list. An ended consolidation still runs,
    // because the run takes away what the members brought for these months.
    const bool ended = consolidation.Alle().empty();
    if (ended && !hasNewMembers)
        throw Failure{"this unit has no members yet; --members takes them from a file"};
    const Teilungshinweis shared(unit);
    const Status done = consolidation.Konsolidiere(order);
    // This comes before the status is looked at, so that a failed run gets its notice, too.
    shared.Melde();
    // A failed run that wrote nothing leaves the stored members as they were. One that failed
    // after writing has figures of the new members in the unit, so these are stored all the same,
    // and the failure is reported further down.
    if (hasNewMembers && !consolidation.HatGeschrieben())
        Require(done, PtString("nothing was consolidated, and ") + notChanged);
    if (hasNewMembers) StoreMembers(unit, consolidation);
    if (!order.pruefen) (void)consolidation.Save2DB(true); // other programs begin with these options
    const PtString months = (order.von == order.bis ? PtString() : StrmFmt(order.von, 5).Text() + " to ") +
                            StrmFmt(order.bis, 5).Text();
    Require(done, order.pruefen ? months + " does not agree with the members, or can't be compared"
                                : PtString("not all of it was consolidated"));
    if (ended)
        return Tell("This unit has no members any more, and nothing of them in " + months +
                    ". Other months keep what they have until they run with such a file.");
    Tell(months + (order.pruefen ? " agrees with the members." : " is the sum of the members."));
}

} // namespace

const Command consolidateCommand{
    "consolidate",
    "MONTH",
    "makes a unit the sum of other clients",
    WithUnit({{"members", "FILE", "which clients; needed once, and when they change"},
              {"from", "MONTH", "all months from this one on; that one month without"},
              {"plan", nullptr, "the plan of these fiscal years, too"},
              {"alternative", "NUMBER", "... and that plan alternative"},
              {"create", nullptr, "makes rows and cost centres that the unit lacks"},
              {"names", nullptr, "gives cost centres the names that they have at the members"},
              {"totals", nullptr, "splits costs into fixed and variable ones as the unit does"},
              {"check", nullptr, "only compares actual values with those that the members have now"}}),
    "  zerna-host create 30 \"Muster Holding\" --from 01.2025\n"
    "  printf 'Mandant;Kreis;Kostenstellen;Ziel\\n10010;;;\\n' > members.csv\n"
    "  zerna-host consolidate 03.2025 --client 30 --members members.csv --create\n"
    "  zerna-host consolidate 06.2025 --from 01.2025 --client 30\n"
    "\n"
    "All cost centres of a client come with their numbers, unless its lines name some (\"100-199;210\") and\n"
    "where these go: to a single one (\"500\"), or to as many others (\"5100-5199\"). \"Kreis\" is KOST 1\n"
    "without, or KOST 2.\n"
    "\n"
    "A month that runs again gets the new amounts in place of the old ones. The messages name all that the\n"
    "unit lacks. What it has planned itself stays where no member plans.\n"
    "\n"
    "A file with nothing below its first line ends the consolidation: it takes away the members, and what\n"
    "they brought for these months.\n",
    Consolidate,
    Access::Read};

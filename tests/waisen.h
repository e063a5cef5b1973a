// Records without owner: what a deletion, exchange or emptying may have left behind in the client's and in
// the accounting firm's database. What is declared of the stored classes says where to look.
//
//     EXPECT_THAT(Waisen(host), IsEmpty());
#pragma once

#include "costcentres/kostenstelle.h"
#include "fwcore/tmandant.h"
#include "kosthost.h"
#include "ledgerstore/kostprojekt.h"
#include "objectdb/ptallset.h"
#include "project/modellkostkreis.h"
#include "project/verwendungen.h"
#include "rows/kostzeile.h"

#include <algorithm>
#include <map>
#include <set>

// Those of one database, in its file: partitions that nobody has, parts without their whole, references that
// lead nowhere, and what SQLite finds.
class Waisensuche {
public:
    // Goes over the tables twice: the first pass collects in m_parts who owns what and reports
    // dead references, the second judges each table by it. One pass wouldn't do, because the whole
    // of a table's records may be declared by a class whose table comes later.
    Waisensuche(const PtBase& base, std::uint32_t mandantTopf, std::vector<std::string>& out)
        : m_out(out) {
        EXPECT_EQ(m_file.Open(base.File().Native(), std::chrono::seconds(5)), 0);
        for (const auto& table : ClassInfo::Tables())
            for (const ClassInfo* info : table->classes) AddOwners(*info);
        // The client's own partition is named by the manager's database.
        const std::string topf = "SELECT " + std::to_string(mandantTopf);
        // A SELECT of a constant is a query with one row, so the client's partition fits among the
        // other queries of Union.
        m_parts["Topf"].insert(topf);
        for (const auto& table : ClassInfo::Tables()) {
            const std::string partition = table->classes.front()->partition;
            // The conditions m_odTopf > 0 also drop NULL. With a single NULL in the list, NOT IN
            // is never true in SQL, and no stray partition would be reported.
            if (!partition.empty())
                Report(table->name, "in partition ", partition,
                       partition +
                           " NOT IN (SELECT m_odTopf FROM KostKreis WHERE m_odTopf > 0 UNION ALL "
                           "SELECT m_odTopf FROM KostWj WHERE m_odTopf > 0 UNION ALL " +
                           topf + ")");
            if (const auto wholes = m_parts.find(table->name); wholes != m_parts.end())
                Report(table->name, "part of nothing, ", "id", "id NOT IN (" + Union(wholes->second) + ")");
        }
        // SQLite answers one row "ok" when it finds nothing, otherwise a row for each problem.
        for (const std::string& text : Ask("PRAGMA integrity_check"))
            if (text != "ok") m_out.push_back(text);
    }

    // The numbers of records of a class that declared fields hold, whether or not there are such records.
    std::set<std::uint32_t> Numbers(std::string_view of) {
        // Looks in three places: plain columns, fields inside JSON columns and the tables of
        // lists. A negative number wraps here, -3 to 4294967293, and the cast in Waisen turns it
        // back into -3.
        std::set<std::uint32_t> numbers;
        // Prefix and suffix make an expression of the column. For a field f in the JSON column c
        // of table t the query is SELECT DISTINCT json_extract(value, '$.f') FROM t, json_each(c).
        const auto collect = [&](const std::vector<Column>& columns, const std::string& source,
                                 const std::string& prefix, const std::string& suffix) {
            for (const Column& column : columns)
                for (const NamedRecord& named : column.names)
                    if (named.of == of)
                        for (const std::string& number :
                             Ask("SELECT DISTINCT " + prefix + column.name + suffix + " FROM " + source))
                            numbers.insert(static_cast<std::uint32_t>(std::atoll(number.c_str())));
        };
        for (const auto& table : ClassInfo::Tables()) {
            collect(table->columns, table->name, "", "");
            for (const Column& column : table->columns)
                collect(column.fields, table->name + ", json_each(" + column.name + ")",
                        "json_extract(value, '$.", "')");
            for (const ClassInfo* info : table->classes)
                for (const ListInfo& list : info->lists) collect(list.columns, list.table, "", "");
        }
        // 0 names no record. Text without digits at its start has become 0 in atoll, too.
        numbers.erase(0);
        return numbers;
    }

private:
    // What is owned becomes a query in m_parts and is judged later, when all owners are known; a
    // mere reference is checked at once. For an owned reference r from table a to table b,
    // m_parts["b"] gets SELECT r FROM a WHERE r > 0.
    void AddOwners(const ClassInfo& info) {
        for (const ReferenceInfo& reference : info.references) {
            if (reference.owned == Owned::Yes)
                m_parts[reference.member().table->name].insert("SELECT " + reference.name + " FROM " +
                                                               info.table->name + " WHERE " + reference.name +
                                                               " > 0");
            else
                Report(info.table->name, reference.name + " leads nowhere: ", reference.name,
                       LeadsNowhere(reference.name));
        }
        for (const ListInfo& list : info.lists) {
            const std::string hasOwner = "owner IN (SELECT id FROM " + info.table->name + ")";
            // Children wait in m_parts, too: if several classes keep theirs in one table, a child
            // is an orphan only when none of the queries has its id.
            if (list.kind == ListInfo::Kind::Children)
                m_parts[list.table].insert("SELECT id FROM " + list.table + " WHERE " + hasOwner);
            else
                Report(list.table, "of nobody, ", "owner", "NOT " + hasOwner);
            if (list.kind == ListInfo::Kind::References)
                Report(list.table, "leads nowhere: ", "member", LeadsNowhere("member"));
            if (list.owned == Owned::Yes)
                m_parts[list.member().table->name].insert("SELECT member FROM " + list.table);
        }
    }

    // No record of any class has the number. That of another file stands in the upper half.
    static std::string LeadsNowhere(const std::string& reference) {
        std::set<std::string> all;
        for (const auto& table : ClassInfo::Tables()) all.insert("SELECT id FROM " + table->name);
        // The number may be that of a record in any table, whatever its class. BETWEEN leaves out
        // 0, NULL and what is above 4294967295.
        return reference + " BETWEEN 1 AND 0xFFFFFFFF AND " + reference + " NOT IN (" + Union(all) + ")";
    }

    // Records with the same fault share a line: three in partition 17 end in "in partition 17
    // (3)". Both searches of Waisen write to one list, so a line that both databases would give
    // appears once.
    void Report(const std::string& table, const std::string& fault, const std::string& what,
                const std::string& condition) {
        for (const std::string& text : Ask("SELECT " + what + " || ' (' || count(*) || ')' FROM " + table +
                                           " WHERE " + condition + " GROUP BY " + what))
            if (const std::string found = table + ": " + fault + text; // derived classes have the same lists
                std::ranges::find(m_out, found) == m_out.end())
                m_out.push_back(found);
    }

    // Identical queries are already one in the set. Duplicate rows don't matter to IN, so UNION
    // ALL spares SQLite their removal.
    static std::string Union(const std::set<std::string>& selects) {
        std::string all;
        for (const std::string& each : selects) all += (all.empty() ? "" : " UNION ALL ") + each;
        return all;
    }

    std::vector<std::string> Ask(const std::string& sql) {
        std::vector<std::string> answers;
        SqlStatement rows = m_file.Prepare(sql);
        while (rows.Step()) answers.emplace_back(rows.Text(0));
        // The loop also ends at an error; without this check a broken query would look like a
        // database without orphans.
        EXPECT_EQ(rows.Result(), 0) << sql;
        return answers;
    }

    SqlConnection m_file;
    std::map<std::string, std::set<std::string>> m_parts; // by table, the queries for those that have a whole
    std::vector<std::string>& m_out;
};

// Also of numbers of rows and cost centres that a unit or a model doesn't have: who still holds them.
inline std::vector<std::string> Waisen(KostHost& host) {
    std::vector<std::string> gefunden;
    std::set<std::uint32_t> zeilen, stellen;
    for (PtBase* const base : {&host.Base(), &host.Kanzlei()}) {
        Waisensuche suche(*base, host.Mandant().GetMandantID(), gefunden);
        zeilen.merge(suche.Numbers("KostZeile"));
        stellen.merge(suche.Numbers("Kostenstelle"));
    }
    const auto pruefe = [&](TBasisKostKreis& kreis, const std::string& name) {
        const auto melde = [&](Nummernart art, const char* was, std::uint32_t nummer) {
            // The numbers come from both databases and all units, so it is no fault in itself that
            // this unit lacks one. Only the uses that GetVerwendungen finds in it become lines,
            // one for each.
            std::vector<Verwendung> verwendungen;
            EXPECT_EQ(GetVerwendungen(kreis, art, nummer, verwendungen), 0) << was << nummer;
            for (const Verwendung& each : verwendungen)
                gefunden.push_back(name + " has no " + was + std::to_string(nummer) + ": " +
                                   each.name.Utf8());
        };
        Ref<TKostZeile> zeile;
        for (const std::uint32_t nummer : zeilen)
            if (!kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok())
                melde(Nummernart::Zeile, "row ", nummer);
        Ref<TKostStelle> stelle;
        for (const std::uint32_t nummer : stellen)
            if (!kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok())
                melde(Nummernart::Stelle, "cost centre ", nummer);
    };
    for (const std::int32_t nr : {0, 1})
        if (TKostKreis* const kreis = host.Project().GetKostKreis(nr))
            pruefe(*kreis, "KOST " + std::to_string(nr + 1));
    for (const Ref<KostKreis>& modell : PtAllSet<KostKreis>(host.Kanzlei()))
        pruefe(*MakeRef<TModellKostKreis>(modell.Get()), "Model " + std::to_string(modell->m_ulIsModell));
    return gefunden;
}

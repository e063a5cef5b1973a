#include "process.h"
#include "schaeden.h"

#include <algorithm>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

// One line for each row of the client's file, without what tells when and by whom it was written.
using Inhalt = std::vector<std::string>;

class Behebung : public Abstimmung {
protected:
    Inhalt Lies() {
        SqlConnection file;
        EXPECT_EQ(file.Open(host.Base().File().Native(), std::chrono::seconds(5)), 0);
        const auto ask = [&](const std::string& sql) {
            Inhalt answers;
            SqlStatement rows = file.Prepare(sql);
            while (rows.Step()) answers.emplace_back(rows.Text(0));
            EXPECT_EQ(rows.Result(), 0) << sql;
            return answers;
        };
        Inhalt inhalt;
        for (const std::string& table :
             ask("SELECT name FROM sqlite_master WHERE type = 'table' AND name LIKE 'Kost%'")) {
            const std::string spalten = ask("SELECT group_concat(name) FROM pragma_table_info('" + table +
                                            "') WHERE name NOT IN ('version', 'm_dateCreateDate', "
                                            "'m_dateChangeDate', 'm_strChangeUser', 'm_sAenderungsart')")
                                            .front();
            std::ranges::move(ask("SELECT '" + table + "' || json_array(" + spalten + ") FROM " + table),
                              std::back_inserter(inhalt));
        }
        std::ranges::sort(inhalt);
        return inhalt;
    }

    // "-" for rows that are gone, "+" for new ones.
    static Inhalt Unterschiede(const Inhalt& vorher, const Inhalt& nachher) {
        Inhalt unterschiede;
        for (const auto& [vorzeichen, diese, andere] :
             {std::tuple("-", &vorher, &nachher), std::tuple("+", &nachher, &vorher)})
            for (const std::string& zeile : *diese)
                if (!std::ranges::binary_search(*andere, zeile)) unterschiede.push_back(vorzeichen + zeile);
        return unterschiede;
    }
};

class Behebungsfall : public Behebung, public testing::WithParamInterface<Schaden> {};

TEST_P(Behebungsfall, LeavesOnlyWhatPeopleHaveToPutRight) {
    const Inhalt vorher = Lies();
    Beschaedige(GetParam().sql);
    const Inhalt beschaedigt = Lies();
    const bool behebbar = GetParam().antwort == KostAbstimm::Behebbar;
    EXPECT_EQ(Stimme(true).code, behebbar ? 0 : KostAbstimm::NichtBehebbar);
    const Antwort danach = Stimme();
    EXPECT_EQ(danach.code, behebbar ? 0 : KostAbstimm::NichtBehebbar);
    if (behebbar) {
        EXPECT_THAT(danach.zeilen, IsEmpty());
    }
    for (const std::string& zeile : Unterschiede(vorher, Lies()))
        std::cout << GetParam().name << zeile << '\n';
    const Inhalt nachher = Lies();
    EXPECT_EQ(Stimme(true).code, danach.code);
    EXPECT_THAT(Unterschiede(nachher, Lies()), IsEmpty()); // there is nothing left to do
}

INSTANTIATE_TEST_SUITE_P(Alle, Behebungsfall, testing::ValuesIn(Schaeden()),
                         [](const auto& schaden) { return std::string(schaden.param.name); });

} // namespace

// Commands on a small client, as a person gives them.
#pragma once

#include "shell.h"

#include <gmock/gmock.h>

struct Case {
    std::string command;
    int code;
    const char* text; // of the output or the messages
};

// A client with two fiscal years, some rows, and cost centres 100 and 110 in the area 900.
class Kommandos : public testing::Test {
protected:
    Kommandos() {
        Good(R"("$host" create 10010 "Muster GmbH" --from 01.2025 --years 2 --data "$data")");
        Import("rows", "Nummer;Bezeichnung;Art;Formel\n"
                       "100;Rohertrag;Kennzahl;8000-8999 - 4000-4999\n"
                       "4000;Material;Kostenart;\n"
                       "8000;Erlöse;Kostenart;\n");
        Import("cost-centres", "Nummer;Bezeichnung;Verantwortlich;Mitglieder\n"
                               "900;Werk;;100-199\n"
                               "100;Fertigung;Anna Abel;\n"
                               "110;Lager;;\n");
    }

    std::string Good(const std::string& command) {
        const auto [code, output, errors] = shell.Run(command);
        EXPECT_EQ(code, 0) << command << '\n' << errors;
        return output;
    }
    std::string Import(const std::string& what, const std::string& text) {
        Write(what + ".csv", text);
        return Good("\"$host\" import " + what + " \"$data/" + what + ".csv\" --data \"$data\"");
    }
    void Write(const std::string& name, const std::string& text) const {
        std::ofstream((shell.Data() / name).Native()) << text;
    }
    std::string List(const std::string& what) { return Good("\"$host\" list " + what + " --data \"$data\""); }
    void Check(std::initializer_list<Case> cases) {
        for (const Case& each : cases) {
            SCOPED_TRACE(each.command);
            const auto [code, output, errors] = shell.Run("cd \"$data\" && " + each.command);
            EXPECT_EQ(code, each.code) << errors;
            EXPECT_THAT(output + errors, testing::HasSubstr(each.text));
        }
    }
    // For Check: by who sees only the cost centres that he is responsible for.
    static std::string ByResponsible(const std::string& commands) {
        return R"(cp rechte.ini all.ini
                  printf "[$(id -un)]\nControlling=1\nControlling/Schreiben=1\n" >rechte.ini
                  )" +
               commands + R"(; code=$?
                  mv all.ini rechte.ini; exit $code)";
    }
    std::string Ask(const std::string& sql) { return Good("sqlite3 \"$data/mandant3.db\" '" + sql + "'"); }
    // Number and sum of the vouchers of a row.
    std::string Posted(const std::string& row) {
        return Ask("SELECT count(*), sum(m_Betrag) FROM KostBeleg WHERE m_KostenArt = " + row);
    }

    const Shell shell;
};

// Small lists inside a record are stored as JSON, so that a person and any SQL tool can read them.
#pragma once

#include "utilbox/export.h"

#include <cstdint>
#include <string>
#include <string_view>

inline namespace zerna {

class PLATFORM_API JsonWriter {
public:
    explicit JsonWriter(std::string& out)
        : m_out(out) {}

    void Begin(char bracket);
    void End(char bracket);
    void Key(std::string_view name);

    void PutNull();
    void Put(std::int64_t value);
    void Put(double value);
    void Put(std::string_view text);
    // Bytes travel as the characters 0 to 255.
    void PutBytes(std::string_view bytes);

private:
    void Separate();

    std::string& m_out;
};

// Reads what the writer wrote, and the same content in any other valid form. Broken text ends the reading,
// and so does one that is nested deeper than anything we write.
class PLATFORM_API JsonReader {
public:
    explicit JsonReader(std::string_view text)
        : m_rest(text) {}

    // Enters a list or an object: false when none begins here.
    bool Enter(char bracket);
    // The same where one has to begin.
    void Expect(char bracket) {
        if (!Enter(bracket)) Break();
    }
    bool IsBroken() const { return m_broken; }
    // Moves to the next element; false, and behind the closing bracket, when there is none.
    bool Next();
    // The name of the element, in an object.
    std::string Key();
    // Reads the element's value, which the functions below then tell.
    void Value();
    void Skip();

    bool IsNull() const { return m_kind == 'n'; }
    std::int64_t Int() const;
    double Real() const;
    std::string_view Text() const { return m_value; }
    std::string Bytes() const;

private:
    void SkipBlanks();
    std::string String();
    void Break() {
        m_rest = {};
        m_broken = true;
    }

    std::string_view m_rest;
    bool m_broken = false;
    int m_depth = 0; // of what is skipped
    std::string m_value;
    char m_kind = 'n'; // n null, 0 number, " text
};

} // namespace zerna

// How the type of a member is written to and read from a column, or an element of a JSON list. A value goes
// into anything that has Put, PutNull and PutBytes, and comes from anything that has IsNull, Int, Real, Text
// and Bytes.
#pragma once

#include "objectdb/json.h"
#include "utilbox/ptblob.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"
#include "utilbox/pttime.h"

#include <charconv>
#include <cmath>
#include <concepts>
#include <limits>
#include <map>
#include <type_traits>
#include <vector>

inline namespace zerna {

// Only declared, so a member type without a specialisation fails to compile.
template<class M> struct ColumnType;

template<class M>
requires std::integral<M>
struct ColumnType<M> {
    static constexpr const char* Sql = "INTEGER";
    // An unsigned 64-bit value from 2^63 on is passed as a negative number, and the cast in Read
    // turns it back.
    static void Write(auto&& to, M value) { to.Put(static_cast<std::int64_t>(value)); }
    static void Read(const auto& from, M& value) { value = static_cast<M>(from.Int()); }
};

template<> struct ColumnType<double> {
    static constexpr const char* Sql = "REAL";
    // NaN stands for "no value" in memory and becomes null in the column; Read makes the reverse
    // step.
    static void Write(auto&& to, double value) { std::isnan(value) ? to.PutNull() : to.Put(value); }
    static void Read(const auto& from, double& value) {
        value = from.Real();
        // A 0 may be a stored 0 or what Real gives for null, so IsNull is asked only then.
        if (value == 0 && from.IsNull()) value = std::numeric_limits<double>::quiet_NaN();
    }
};

template<> struct ColumnType<PtString> {
    static constexpr const char* Sql = "TEXT";
    static void Write(auto&& to, const PtString& text) { to.Put(std::string_view(text.Utf8())); }
    static void Read(const auto& from, PtString& text) { text.Assign(from.Text()); }
};

// "2024-03-05", the whole month "2024-03-00"; the empty date is an empty text, so it sorts first.
struct PLATFORM_API DateText {
    explicit DateText(PtDate date);
    static PtDate Parse(std::string_view text);

    // Not terminated, so it must be used together with length. The longest result has a sign, five
    // digits of year, three each of month and day, and two separators: 14 characters.
    char text[16];
    std::size_t length = 0;
};

template<> struct ColumnType<PtDate> {
    static constexpr const char* Sql = "TEXT";
    static void Write(auto&& to, PtDate date) {
        const DateText text(date);
        to.Put(std::string_view(text.text, text.length));
    }
    static void Read(const auto& from, PtDate& date) { date = DateText::Parse(from.Text()); }
};

// Seconds of the day.
template<> struct ColumnType<PtTime> {
    static constexpr const char* Sql = "INTEGER";
    static void Write(auto&& to, PtTime time) {
        to.Put(std::int64_t{time.m_bStunde} * 3600 + time.m_bMinute * 60 + time.m_bSekunde);
    }
    // Reverses the sum in Write: 01:02:03 is stored as 3723, and 3723 / 3600 gives 1, 3723 / 60 %
    // 60 gives 2 and 3723 % 60 gives 3.
    static void Read(const auto& from, PtTime& time) {
        const int seconds = static_cast<int>(from.Int());
        time = PtTime(seconds / 3600, seconds / 60 % 60, seconds % 60);
    }
};

template<> struct ColumnType<PtBlob> {
    static constexpr const char* Sql = "BLOB";
    static void Write(auto&& to, const PtBlob& blob) { to.PutBytes(blob.Bytes()); }
    static void Read(const auto& from, PtBlob& blob) {
        const auto& bytes = from.Bytes();
        blob.Assign(bytes.data(), bytes.size());
    }
};

// Values with fields of their own, and lists and numbered texts of values, are JSON.
struct FieldProbe {
    template<class M, class C> void Field(const char*, M C::*, const auto&...) {}
};

template<class E>
concept Embedded = requires(FieldProbe& visitor) {
    // Tests only whether Fields can be called with such a visitor. The body of a Fields template
    // that returns void is not checked here, so one that also calls Index or Owns passes and then
    // fails to compile in ElementWriter.
    E::Fields(visitor);
};

// These two and the visitors below call each other, so values with fields and fixed arrays can be
// nested in one another.
template<class E> void WriteElement(JsonWriter& to, const E& element);
template<class E> void ReadElement(JsonReader& from, E& element);

template<class E> struct ElementWriter {
    JsonWriter& to;
    const E& element;

    // Further arguments, such as the NamedRecord of a number field, have no effect on the JSON.
    template<class M, class C> void Field(const char* name, M C::*member, const auto&...) {
        to.Key(name);
        WriteElement(to, element.*member);
    }
};

// Serves a single key: Fields offers it each member in turn, and the one whose name equals the key
// reads the value.
template<class E> struct ElementReader {
    JsonReader& from;
    E& element;
    std::string key;
    bool found = false;

    template<class M, class C> void Field(const char* name, M C::*member, const auto&...) {
        // Once a member has taken the value, the reader has moved on, so a later member must not
        // read again.
        if (found || key != name) return;
        found = true;
        ReadElement(from, element.*member);
    }
};

template<class E> void WriteElement(JsonWriter& to, const E& element) {
    if constexpr (Embedded<E>) {
        to.Begin('{');
        ElementWriter<E> writer{to, element};
        E::Fields(writer);
        to.End('}');
    } else if constexpr (std::is_array_v<E>) {
        to.Begin('[');
        for (const auto& part : element) WriteElement(to, part);
        to.End(']');
    } else {
        // A vector or map inside an element also ends here. It is handed over as one text that
        // holds its own JSON, not as nested objects or arrays.
        ColumnType<E>::Write(to, element);
    }
}

template<class E> void ReadElement(JsonReader& from, E& element) {
    if constexpr (Embedded<E>) {
        // A value of another kind is skipped, and the element keeps what it held, normally its
        // default.
        if (!from.Enter('{')) return from.Skip();
        while (from.Next()) {
            ElementReader<E> reader{from, element, from.Key()};
            E::Fields(reader);
            // A key that no member claims still has its value ahead, which must be passed before
            // Next can find the following key. Records with additional fields therefore stay
            // readable.
            if (!reader.found) from.Skip();
        }
    } else if constexpr (std::is_array_v<E>) {
        if (!from.Enter('[')) return from.Skip();
        for (std::size_t i = 0; from.Next(); ++i) {
            // The array has a fixed size: for three places, [1,2,3,4] fills them and skips the 4,
            // while [1,2] leaves the third as it was.
            if (i < std::extent_v<E>)
                ReadElement(from, element[i]);
            else
                from.Skip();
        }
    } else {
        // Must come before Read, which takes the current value from the reader.
        from.Value();
        ColumnType<E>::Read(from, element);
    }
}

// Tells the database, where the text comes from one, that not all of it could be read.
template<class F> void EndReading(const JsonReader& json, const F& from) {
    // Decided at compile time: a source without Refuse, which may be the case for a list inside a
    // JSON element, gets no report of broken text.
    if constexpr (requires { from.Refuse(); }) {
        if (json.IsBroken()) from.Refuse();
    }
}

template<class E> struct ColumnType<std::vector<E>> {
    static constexpr const char* Sql = "TEXT";
    static void Write(auto&& to, const std::vector<E>& list) {
        // An empty list is stored as null, not as "[]".
        if (list.empty()) return to.PutNull();
        std::string text;
        JsonWriter json(text);
        json.Begin('[');
        for (const E& element : list) WriteElement(json, element);
        json.End(']');
        to.Put(std::string_view(text));
    }
    static void Read(const auto& from, std::vector<E>& list) {
        // Cleared before the test for empty text, so a reused list does not keep its former
        // elements.
        list.clear();
        if (from.Text().empty()) return;
        JsonReader json(from.Text());
        json.Expect('[');
        while (json.Next()) ReadElement(json, list.emplace_back());
        // Comes after the loop, since broken text may show only while elements are read. Those
        // read until then stay in the list.
        EndReading(json, from);
    }
};

template<class K, class V> struct ColumnType<std::map<K, V>> {
    static constexpr const char* Sql = "TEXT";
    static void Write(auto&& to, const std::map<K, V>& map) {
        if (map.empty()) return to.PutNull();
        std::string text;
        JsonWriter json(text);
        json.Begin('{');
        for (const auto& [key, value] : map) {
            // JSON keys are text, so keys of other types are converted here and MapKey converts
            // them back.
            json.Key(PtString(key).Utf8());
            WriteElement(json, value);
        }
        json.End('}');
        to.Put(std::string_view(text));
    }
    static void Read(const auto& from, std::map<K, V>& map) {
        map.clear();
        // Matches the null that Write puts for an empty map.
        if (from.Text().empty()) return;
        JsonReader json(from.Text());
        json.Expect('{');
        while (json.Next()) ReadElement(json, map[MapKey(json.Key())]);
        EndReading(json, from);
    }

private:
    static K MapKey(const std::string& text) {
        if constexpr (std::integral<K>) {
            // Keeps the value 0 if the text does not begin with a number; from_chars reads "12" as
            // 12.
            K key{};
            std::from_chars(text.data(), text.data() + text.size(), key);
            return key;
        } else {
            return K(text);
        }
    }
};

} // namespace zerna

// Walks over every member of a stored record, whatever its class. The first walk gives each member a value of
// its own, the second compares it with that value: both draw the same samples in the same order.
#pragma once

#include "corestore/mandant.h"
#include "corestore/sharedrecords.h"
#include "ledgerstore/kostbuchungsstapel.h"

#include <gtest/gtest.h>

// The counter is the only state, so two Samples give the same values as long as both are asked for
// the same types in the same order.
class Samples {
public:
    // From a fresh counter an int draws 1, a double after it 2.1 and a date after that
    // PtDate(1903, 3, 3). bool, PtBlob and VxGUID return constants and leave the counter alone.
    template<class M> M Next() {
        if constexpr (std::is_same_v<M, bool>)
            return true;
        else if constexpr (std::is_arithmetic_v<M>)
            return static_cast<M>(++m_count + (std::is_floating_point_v<M> ? 0.1 : 0));
        else if constexpr (std::is_same_v<M, PtString>)
            return "Text \"ä\"\n" + PtString(++m_count);
        else if constexpr (std::is_same_v<M, PtDate>)
            return ++m_count, PtDate(1900 + m_count % 200, m_count % 16, m_count % 32);
        else if constexpr (std::is_same_v<M, PtBlob>)
            return PtBlob("\0\xFF{", 3);
        else if constexpr (std::is_same_v<M, VxGUID>)
            return VxGUID::FromDigits("00112233445566778899AABBCCDDEEFF");
        else if constexpr (std::is_same_v<M, Key>)
            return Key(++m_count);
        else
            return NextMap<M>();
    }

private:
    template<class M> M NextMap() {
        M map;
        for (int i = 0; i < 2; ++i) {
            // The key is drawn in a statement of its own because an assignment evaluates its right
            // side first, which would number the value before the key. With the counter at 4 an
            // integer map becomes {5: 6, 7: 8}.
            const auto key = Next<typename M::key_type>();
            map[key] = Next<typename M::mapped_type>();
        }
        return map;
    }

    int m_count = 0;
};

struct Fill {
    PtBase& base;
    std::uint32_t partition = 0; // where all records lie, 0 for one of their own
    Samples samples{};

    template<class M> void Value(const char* name, M& member) {
        // A member that already held its sample could not show whether it was stored, so it must
        // differ before it is set.
        const M sample = samples.Next<M>();
        EXPECT_FALSE(member == sample) << name;
        member = sample;
    }
    template<class E, class Walk> void Values(const char*, std::vector<E>& list, Walk walk) {
        list.resize(2);
        for (E& value : list) walk(value);
    }
    template<class E, class Walk> void Values(const char*, PtValues<E>& list, Walk walk) {
        for (int i = 0; i < 2; ++i) {
            E value;
            walk(value);
            list.Put(value);
        }
    }
    template<class U, class Walk> void Record(const char*, PtOnDemand<U>& reference, Owned owned, Walk walk) {
        reference.SetReference(Make<U>(owned, walk).Get());
    }
    template<class U, class Walk> void Records(const char*, PtOnDemandSet<U>& list, Owned owned, Walk walk) {
        for (int i = 0; i < 2; ++i) list.Append(*Make<U>(owned, walk));
    }
    // No sample is drawn here, which lets Compare skip the partition without its counter falling
    // behind.
    void Partition(std::uint32_t& member) {
        if (partition) member = partition;
    }

private:
    // What the record does not own must be stored before it.
    template<class U, class Walk> Ref<U> Make(Owned owned, Walk walk) {
        const auto record = MakeRef<U>(base);
        // Walking comes before Store, so the records this one refers to exist by the time it is
        // stored. An owned record stays unstored here and is left to its owner's Store.
        walk(*record);
        if (owned != Owned::Yes) {
            EXPECT_EQ(record->Store(), 0);
        }
        return record;
    }
};

struct Compare {
    // Starts where a fresh Fill starts, so records must be shown in the order in which they were
    // filled, across all classes and not just within one.
    Samples samples{};

    template<class M> void Value(const char* name, const M& member) {
        EXPECT_TRUE(member == samples.Next<M>()) << name;
    }
    template<class List, class Walk> void Values(const char* name, List& list, Walk walk) {
        // A wrong size returns from this function alone. The samples of the elements are then not
        // drawn, so later members can fail as well and the first failure is the one to read.
        ASSERT_EQ(list.size(), 2u) << name;
        for (auto value : list) walk(value);
    }
    template<class U, class Walk>
    void Record(const char* name, const PtOnDemand<U>& reference, Owned, Walk walk) {
        Ref<U> record;
        ASSERT_EQ(reference.Get(record.Out()), 0) << name;
        walk(*record);
    }
    template<class U, class Walk> void Records(const char* name, PtOnDemandSet<U>& list, Owned, Walk walk) {
        ASSERT_EQ(list.Count(), 2) << name;
        for (const Ref<U>& record : list) walk(*record);
    }
    void Partition(std::uint32_t&) {}
};

template<int Depth, class T, class Do> void Walk(T& record, Do& todo);

// The declaration of a class shows it every member. References and lists are followed `Depth` records deep.
template<class T, class Do, int Depth> struct MemberWalk {
    T& record;
    Do& todo;

    // The member may belong to a base of T, which is how inherited members reach the same record.
    template<class M, class C> void Field(const char* name, M C::*member, const auto&...) {
        Visit(name, record.*member);
    }
    template<class C> void Created(const char* name, PtDate C::*member) { Field(name, member); }
    template<class M, class C> void Texts(const char* name, M C::*member) { Field(name, member); }
    template<class List, class C, class... K> void Values(const char* name, List C::*member, K...) {
        todo.Values(name, record.*member, [&](auto& value) { Visit(name, value); });
    }
    template<class U, class C> void Ref(const char* name, PtOnDemand<U> C::*member, Owned owned = Owned::No) {
        // Walk<2> sees the record at depth 2, its references at 1 and theirs at 0, where both
        // walks skip further references. The compile-time test also ends the instantiation for
        // classes that refer to each other.
        if constexpr (Depth > 0) todo.Record(name, record.*member, owned, Deeper());
    }
    // A source of any class: here a posting.
    template<class C> void Ref(const char* name, PtOnDemand<PtObject> C::*member) {
        // The typed copy lets Fill create a posting and Compare load one by its id. It is written
        // back because Fill changes only the copy.
        PtOnDemand<FibuBuchung> source((record.*member).Id());
        todo.Record(name, source, Owned::No, [](PtObject&) {});
        (record.*member).SetReference(source);
    }
    template<class U, class C>
    void Refs(const char* name, PtOnDemandSet<U> C::*member, Owned owned = Owned::No) {
        if constexpr (Depth > 0) todo.Records(name, record.*member, owned, Deeper());
    }
    template<class U, class C> void Owns(const char* name, PtOwnedSet<U> C::*member, Stored = {}) {
        if constexpr (Depth > 0) todo.Records(name, record.*member, Owned::Yes, Deeper());
    }
    template<class... K> void Index(const char*, Unique, K...) {}
    int Owner() const { return 0; }
    template<class C> void Partition(std::uint32_t C::*member, Deleted = {}) {
        todo.Partition(record.*member);
    }
    template<class U, class C> void Partition(PtOnDemand<U> C::*) {}

private:
    template<class M> void Visit(const char* name, M& member) {
        if constexpr (std::is_array_v<M>) {
            // Elements are visited singly: with the counter at 4, an int[3] takes 5, 6 and 7.
            for (auto& element : member) Visit(name, element);
        } else if constexpr (Embedded<M>) {
            // Depth 0 keeps references and record lists inside an embedded value from being
            // followed.
            MemberWalk<M, Do, 0> walk{member, todo};
            M::Fields(walk);
        } else {
            todo.Value(name, member);
        }
    }
    auto Deeper() {
        return [this](auto& other) { Walk<Depth - 1>(other, todo); };
    }
};

// A derived class declares its own members only.
template<class Base, class T, class V> void ShowInherited(V& v) {
    // is_base_of also holds for a class and itself, so the second test keeps the members of T from
    // being visited twice.
    if constexpr (std::is_base_of_v<Base, T> && !std::is_same_v<Base, T>) Base::Fields(v);
}

template<int Depth, class T, class Do> void Walk(T& record, Do& todo) {
    MemberWalk<T, Do, Depth> walk{record, todo};
    // Bases are listed by hand. Members declared in a base that is not named here are seen by
    // neither walk.
    ShowInherited<MandantenProjektVj, T>(walk);
    ShowInherited<KostZeile, T>(walk);
    ShowInherited<KostBuchungsStapel, T>(walk);
    T::Fields(walk);
}

// A small ledger for the tests of the database: accounts with vouchers, notes and monthly values.
#pragma once

#include "database.h"

// A note has no index and is reached through the account that refers to it.
struct Notizzettel : PtObject {
    using PtObject::PtObject;
    PtString m_strText;

    // Names the members for whatever visitor is passed in, so this one list serves different
    // purposes. A member left out here is unknown to the visitor.
    template<class V> static void Fields(V& v) { v.Field("m_strText", &Notizzettel::m_strText); }
};

struct Beleg : PtObject {
    using PtObject::PtObject;
    std::uint32_t m_ulNummer = 0;
    double m_dBetrag = 0;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulNummer", &Beleg::m_ulNummer);
        v.Field("m_dBetrag", &Beleg::m_dBetrag);
    }
};

// A child of an account.
struct Vermerk : PtObject {
    using PtObject::PtObject;
    std::uint32_t m_ulArt = 0;
    PtString m_strText;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulArt", &Vermerk::m_ulArt);
        v.Field("m_strText", &Vermerk::m_strText);
        // The owner comes first in the key, which keeps the children of one account together.
        // Several may have the same kind.
        v.Index("VermerkIndex", Unique::No, v.Owner(), &Vermerk::m_ulArt);
    }
};

struct Monatswert {
    std::uint32_t m_ulZeile = 0;
    std::uint16_t m_wArt = 0;
    double m_dWerte[3] = {};

    // Line and kind identify an entry and the amounts do not, so putting {10, 0} again replaces
    // the earlier entry. Taking auto& lets the tie refer to constant and changeable values alike.
    static auto Keys(auto& value) { return std::tie(value.m_ulZeile, value.m_wArt); }
    template<class V> static void Fields(V& v) {
        v.Field("m_ulZeile", &Monatswert::m_ulZeile);
        v.Field("m_wArt", &Monatswert::m_wArt);
        v.Field("m_dWerte", &Monatswert::m_dWerte);
    }
};

struct Konto : PtObject {
    using PtObject::PtObject;
    std::uint32_t m_ulTopf = 0;
    std::uint32_t m_ulNummer = 0;
    PtString m_strBezeichnung;
    PtDate m_dateCreateDate{0};
    PtTexte m_mapFremdsprache;
    // Kept in the order given and replaced as a whole, whereas m_setWerte is ordered by key and
    // merged entry by entry.
    std::vector<Monatswert> m_setVorgaben;
    PtOnDemand<Notizzettel> m_odNotiz;
    PtOnDemand<Konto> m_odGegenkonto;
    // The lists and the values get the account they belong to.
    PtOnDemandSet<Beleg> m_setBelege{*this};
    PtOwnedSet<Vermerk> m_setVermerke{*this};
    PtValues<Monatswert> m_setWerte{*this};

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopf", &Konto::m_ulTopf);
        v.Field("m_ulNummer", &Konto::m_ulNummer);
        v.Field("m_strBezeichnung", &Konto::m_strBezeichnung);
        v.Created("m_dateCreateDate", &Konto::m_dateCreateDate);
        v.Texts("m_mapFremdsprache", &Konto::m_mapFremdsprache);
        v.Values("m_setVorgaben", &Konto::m_setVorgaben);
        v.Ref("m_odNotiz", &Konto::m_odNotiz, Owned::Yes);
        // Not owned: deleting an account leaves its counter account alone.
        v.Ref("m_odGegenkonto", &Konto::m_odGegenkonto);
        v.Refs("m_setBelege", &Konto::m_setBelege, Owned::Yes);
        v.Owns("m_setVermerke", &Konto::m_setVermerke);
        v.Values("m_setWerte", &Konto::m_setWerte);
        // A number has to be unique only within its partition.
        v.Index("KontoIndex", Unique::Yes, &Konto::m_ulTopf, &Konto::m_ulNummer);
        v.Partition(&Konto::m_ulTopf);
    }
};

struct Bankkonto : Konto {
    using Konto::Konto;
    PtString m_strBank;

    // Names only what is added to Konto. The members of the base are not repeated here.
    template<class V> static void Fields(V& v) { v.Field("m_strBank", &Bankkonto::m_strBank); }
};

class Ledger : public Database {
protected:
    Ref<Konto> NewKonto(std::uint32_t nummer, const PtString& name = {}) {
        auto konto = MakeRef<Konto>(*m_base);
        // Find() looks in partition 7 only, so a test that sets another one cannot find its
        // account that way.
        konto->m_ulTopf = 7;
        konto->m_ulNummer = nummer;
        konto->m_strBezeichnung = name;
        return konto;
    }
    Ref<Konto> StoredKonto(std::uint32_t nummer, const PtString& name = {}) {
        auto konto = NewKonto(nummer, name);
        // An ASSERT cannot be used in a function that returns a value. After a failed store the
        // test goes on with an account that is not stored.
        EXPECT_EQ(konto->Store(), 0);
        return konto;
    }
    // The voucher is not stored yet. It is written by its own Store() or with an account that owns
    // it.
    Ref<Beleg> NewBeleg(std::uint32_t nummer, double betrag = 0) {
        auto beleg = MakeRef<Beleg>(*m_base);
        beleg->m_ulNummer = nummer;
        beleg->m_dBetrag = betrag;
        return beleg;
    }
    Ref<Konto> Find(std::uint32_t nummer) { return Database::Find<Konto>("KontoIndex", 7u, nummer); }
};

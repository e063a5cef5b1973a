// What people know of planned values: comments, and who planned them last.
#include "erfassung.h"

#include "objectdb/ptallset.h"
#include "userguard/userguard.h"

namespace {

// Adds alternative 2 to the planning fixture and reads comments and change notes as text.
// Altbestand and Planer write straight to the stored records, past the plan object, to imitate old
// data that the conversion then has to take over.
class Planobjekte : public Planerfassung {
protected:
    static constexpr std::int32_t Variante = 2;

    // EXPECT and not ASSERT, because a fatal assertion returns from its function, which a
    // constructor does not allow.
    Planobjekte() { EXPECT_EQ(host.Project().CreateSimulation({}, Variante), 0); }

    static Planzelle In(std::int32_t alternative, std::int32_t periode = 0, std::uint32_t zeile = 10) {
        Planzelle zelle = Zelle(zeile, periode);
        zelle.alternative = alternative;
        return zelle;
    }
    PtString Kommentar(const Planzelle& zelle) {
        PtString text;
        EXPECT_GE(plan.GetKommentar(text, zelle), 0);
        return text;
    }
    // "H05.03.2024* meier"
    PtString Aenderung(const Planzelle& zelle) {
        // A note without a user is returned alone, so a cell that was never planned gives an empty
        // text and not a lone space.
        PtString text, user;
        EXPECT_GE(plan.GetAenderungsdaten(text, user, zelle), 0);
        return user.IsEmpty() ? text : text + " " + user;
    }

    // What an older program stored: values that nobody signed, and who planned them beside the comments.
    void Altbestand(std::uint32_t zeile, std::int32_t art, std::int32_t alternative = 0) {
        const Ref<KostWerteKSt> werte = Gespeicherte(1);
        // January gets 100 and the other eleven months are 0. Source 0 and date 0 below leave the
        // values unsigned.
        const double monate[12] = {100};
        werte->SetValueRange(zeile, Wertindex::Art(Wertindex::OfAlternative(alternative), art), monate, 12,
                             {}, 0, PtDate(0));
        EXPECT_EQ(werte->Store(), 0);
    }
    void Planer(std::uint32_t zeile, const PtDate& datum, const PtString& user, std::int32_t alternative = 0,
                std::uint32_t kst = 1) {
        Ref<KostKommentare> alte = Kommentare(kst);
        (void)alte->SetAenderungsdaten(datum, user, zeile, alternative);
        EXPECT_EQ(alte->Store(), 0);
    }
    Ref<KostKommentare> Kommentare(std::uint32_t kst) {
        return Find<KostKommentare>("KostKommentareIndex", kst);
    }
    Ref<KostWerteKSt> Gespeicherte(std::uint32_t kst) { return Find<KostWerteKSt>("KostWerteKStIndex", kst); }

private:
    // Looks the record up by year and cost centre and creates it if there is none. The index has
    // to be set first, since the two key values belong to its columns. Callers get a record from
    // the database and not one that the plan object holds.
    template<class T> Ref<T> Find(const char* index, std::uint32_t kst) {
        PtAllSet<T> alle(host.Base());
        (void)alle.SortByIndex(index);
        Ref<T> record;
        EXPECT_EQ(alle.SearchOrCreate(record.Out(), Wj()->TopfId(), kst), 0);
        return record;
    }
};

} // namespace

TEST_F(Planobjekte, KeepTheirComments) {
    ASSERT_EQ(plan.SetKommentar("Messe", In(Variante, 3)), 0);
    ASSERT_EQ(plan.SetKommentar("mehr Kunden", In(Variante, Planzelle::Jahr)), 0);
    ASSERT_EQ(plan.SetKommentar("bleibt", In(0, 4)), 0);
    ASSERT_EQ(plan.SetKommentar("zweite Stelle", Zelle(10, 3, 2)), 0);
    // The cell names January, but the comments of the other periods and of the year are copied,
    // too, with their origin added. The alternative has none for period 4, and that must not erase
    // "bleibt" in the plan.
    ASSERT_EQ(plan.CopyKommentare(In(Variante), 0), 0);
    EXPECT_EQ(Kommentar(In(0, 3)), "Messe (Alternativplan 2)");
    EXPECT_EQ(Kommentar(In(0, 4)), "bleibt");
    EXPECT_EQ(Kommentar(In(0, Planzelle::Jahr)), "mehr Kunden (Alternativplan 2)");
    ASSERT_EQ(plan.CopyKommentare(In(0), Variante), 0);
    EXPECT_EQ(Kommentar(In(Variante, 4)), "bleibt (Originalplan)");

    // Deleting clears the row in this plan and cost centre; alternative 2 and cost centre 2 keep
    // theirs.
    ASSERT_EQ(plan.DeleteKommentare(In(0)), 0);
    EXPECT_FALSE(plan.AreCommentsAvailable(In(0)));
    EXPECT_TRUE(plan.AreCommentsAvailable(In(Variante)));
    EXPECT_EQ(Kommentar(Zelle(10, 3, 2)), "zweite Stelle");
    PtString text;
    EXPECT_LT(plan.GetKommentar(text, In(-1, 3)), 0) << "of actual values";
}

TEST_F(Planobjekte, SayWhoPlannedThem) {
    EXPECT_EQ(Aenderung(In(0)), "");
    ASSERT_EQ(Plane(In(0), 100), 0);
    const PtString user = QrvAskUserName(host.Base());
    // The asterisk marks a first entry; the change five days later has none.
    EXPECT_EQ(Aenderung(In(0)), "15.03.2024* " + user);
    host.clock.Set({2024, 3, 20});
    ASSERT_EQ(Plane(In(0), 200), 0);
    EXPECT_EQ(Aenderung(In(0)), "20.03.2024 " + user);
    for (const auto& [art, buchstabe] :
         {std::pair{DestKopie, "A"}, {DestImport, "I"}, {DestProjektion, "H"}, {DestVerteilung, "B"}}) {
        // The amount differs in each round, so that there is a change to be signed.
        const double betrag = 300 + art;
        ASSERT_EQ(Wj()->GetWerteContent()->Werte().ChangeAll([&](TKostWerteKSt& werte) {
            return werte.SetValRange(10, TKostElementWerte::ZeileVariabel, Wertindex::Plan, &betrag, 1, art);
        }),
                  0);
        // The parentheses are needed: two plain character pointers cannot be added, so the user's
        // name has to join first.
        EXPECT_EQ(Aenderung(In(0)), buchstabe + ("20.03.2024 " + user));
    }
}

TEST_F(Planobjekte, TakeOverWhatOlderDatabasesKnow) {
    Altbestand(10, TKostElementWerte::ZeileVariabel);
    Altbestand(11, TKostElementWerte::ZeileFix, Variante);
    Altbestand(40, TKostElementWerte::ZeileMenge);
    Altbestand(20, TKostElementWerte::ZeileVariabel);
    EXPECT_EQ(Aenderung(In(0)), "vor Stand 3/2005");
    const PtDate damals(2004, 12, 24);
    // The asterisk before the name is not part of it: after the conversion it has become the
    // letter B before the date.
    Planer(10, damals, "*meier");
    Planer(11, damals, "schulz", Variante);
    Planer(40, damals, "schulz");
    Planer(20, damals, "schulz");
    Planer(10, damals, "schulz", 0, 2); // without values
    ASSERT_EQ(plan.SetKommentar("Messe", In(0)), 0);
    ASSERT_EQ(Plane(In(0, 1, 20), 5), 0); // and again since
    const PtString seither = Aenderung(In(0, 0, 20));
    // Brings the carry-forward up to date, so that the check after the conversion can tell whether
    // signing old values has made it stale.
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, true), 0);
    {
        // While another login holds the values, the conversion has to fail and leave the old note
        // in place.
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(Gespeicherte(1)->Id().id, LockMode::Write), 0);
        EXPECT_NE(plan.KonvertierePlanobjekte(20), 0);
    }
    EXPECT_EQ(Aenderung(In(0)), "vor Stand 3/2005");
    // The second run finds nothing left to convert and must not change the result.
    for (const int mal : {1, 2}) {
        ASSERT_EQ(plan.KonvertierePlanobjekte(20), 0);
        EXPECT_EQ(Aenderung(In(0)), "B24.12.2004 meier") << mal;
    }
    EXPECT_EQ(Aenderung(In(Variante, 0, 11)), "24.12.2004 schulz");
    EXPECT_EQ(Aenderung(In(0, 0, 40)), "24.12.2004 schulz");
    // Row 20 was planned again before the conversion, so its newer note wins over the one from
    // 2004.
    EXPECT_EQ(Aenderung(In(0, 0, 20)), seither);
    EXPECT_EQ(Plan(10), Monate{100});
    EXPECT_TRUE(Wj(2023)->IsVortragUpToDate()) << "no value has changed";
    // Notes that were taken over are removed, while the comment beside them stays. Cost centre 2
    // has no values to sign and keeps its note.
    EXPECT_TRUE(Kommentare(1)->m_setAenderungsdaten.empty());
    EXPECT_EQ(Kommentar(In(0)), "Messe");
    EXPECT_EQ(Kommentare(2)->m_setAenderungsdaten.size(), 1u);
}

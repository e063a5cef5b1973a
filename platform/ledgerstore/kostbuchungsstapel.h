// Posting batches with their vouchers, and how postings without cost centre and the figures of subsidiaries
// find their way to cost centres.
#pragma once

#include "corestore/key.h"
#include "corestore/vxguid.h"
#include "ledgerstore/kostzeile.h"

inline namespace zerna {

// The posted vouchers of a cost type and cost centre are what stands behind its stored values: the same index
// finds them, so that there is no second list to keep in step.
struct PLATFORM_API KostBeleg : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_TopfIDWJ = 0; // of the batch's fiscal year
    std::uint32_t m_KostenArt = 0;
    std::uint32_t m_KostenStelle = 0; // 0 still to be distributed
    PtOnDemand<PtObject> m_Quelle;    // record of any class and file that it was made from
    PtString m_strFibuBeleg;          // key in the sending program
    double m_dKonto = 0;              // account or wage type
    double m_dUnterkonto = 0;
    std::uint32_t m_BuchungsNr = 0; // in the batch, from 1
    PtDate m_Buchungsdatum{0};      // of the batch
    PtDate m_BelegDatum{0};
    PtString m_BelegNr;
    double m_Betrag = 0; // in home currency, or a quantity
    double m_WaehrungsBetrag = 0;
    Key m_Waehrung;
    double m_Menge = 0; // quantity and price of an allocation line
    double m_Preis = 0;
    double m_FixProzent = -1;          // of the cost type when it was posted, -1 none
    double m_KontrollsummeEingabe = 0; // as entered; 0.002 for an entered zero
    std::int32_t m_WerteArt = 0;       // what its amount is
    std::int32_t m_Aktualisiert = 100; // 100 new, 0 not posted, 1 posted, 6 and 7 posted and journalised
    PtString m_BuchungsText;
    std::int32_t m_Herkunft = 0;             // as in the batch
    PtOnDemand<KostBeleg> m_Umbuchungsbeleg; // counter voucher; both lead to each other
    PtString m_Link;                         // to the source in the sending program

    template<class V> static void Fields(V& v) {
        v.Field("m_TopfIDWJ", &KostBeleg::m_TopfIDWJ);
        v.Field("m_KostenArt", &KostBeleg::m_KostenArt, Zeilennummer(Role::Owner));
        v.Field("m_KostenStelle", &KostBeleg::m_KostenStelle, Stellennummer(Role::Owner));
        v.Ref("m_Quelle", &KostBeleg::m_Quelle);
        v.Field("m_strFibuBeleg", &KostBeleg::m_strFibuBeleg);
        v.Field("m_dKonto", &KostBeleg::m_dKonto);
        v.Field("m_dUnterkonto", &KostBeleg::m_dUnterkonto);
        v.Field("m_BuchungsNr", &KostBeleg::m_BuchungsNr);
        v.Field("m_Buchungsdatum", &KostBeleg::m_Buchungsdatum);
        v.Field("m_BelegDatum", &KostBeleg::m_BelegDatum);
        v.Field("m_BelegNr", &KostBeleg::m_BelegNr);
        v.Field("m_Betrag", &KostBeleg::m_Betrag);
        v.Field("m_WaehrungsBetrag", &KostBeleg::m_WaehrungsBetrag);
        v.Field("m_Waehrung", &KostBeleg::m_Waehrung);
        v.Field("m_Menge", &KostBeleg::m_Menge);
        v.Field("m_Preis", &KostBeleg::m_Preis);
        v.Field("m_FixProzent", &KostBeleg::m_FixProzent);
        v.Field("m_KontrollsummeEingabe", &KostBeleg::m_KontrollsummeEingabe);
        v.Field("m_WerteArt", &KostBeleg::m_WerteArt);
        v.Field("m_Aktualisiert", &KostBeleg::m_Aktualisiert);
        v.Field("m_BuchungsText", &KostBeleg::m_BuchungsText);
        v.Field("m_Herkunft", &KostBeleg::m_Herkunft);
        v.Ref("m_Umbuchungsbeleg", &KostBeleg::m_Umbuchungsbeleg, Owned::Yes);
        v.Field("m_Link", &KostBeleg::m_Link);
        v.Index("KostBelegFibuIndex", Unique::No, &KostBeleg::m_strFibuBeleg);
        v.Index("KostBelegWerteIndex", Unique::No, &KostBeleg::m_TopfIDWJ, &KostBeleg::m_KostenStelle,
                &KostBeleg::m_KostenArt);
        v.Partition(&KostBeleg::m_TopfIDWJ);
    }
};

struct PLATFORM_API KostBuchungsStapel : PtObject {
    using PtObject::PtObject;

    PtOnDemandSet<KostBeleg> m_setKostBelege{*this}; // in posting order, without counter vouchers
    PtDate m_Buchungsdatum{0};                       // posting month; empty for recurring batches
    std::uint32_t m_TopfIDWJ = 0;
    std::int32_t m_Buchungsstatus = 0; // 0 not all posted, 1 up to date, 6 and 7 journalised, 100 recurring
    PtString m_ObjektBezeichnung;
    double m_Kontrollsumme = 0;
    std::uint32_t m_ulLetzteNr = 0;      // the highest posting number that was given
    std::uint32_t m_ulLetzteEingabe = 0; // that of the last voucher with a control sum of its own
    // How it came about: 0 entered, 1 entered with a reversed control sum, 2 manual allocations, 3
    // distribution, 4 consolidation, 5 another program or a file, 6 depreciation, 7 entered for a host's own
    // purpose
    std::int16_t m_sArt = 0;
    std::int32_t m_Herkunft = 0;  // 5 KANZLEI, 6 FIBU, 7 LOHN, 18 cost accounting
    std::int32_t m_JournalNr = 0; // in the year's journal, from 1
    VxGUID m_GUID;                // identity for transfer programs

    template<class V> static void Fields(V& v) {
        v.Refs("m_setKostBelege", &KostBuchungsStapel::m_setKostBelege, Owned::Yes);
        v.Field("m_Buchungsdatum", &KostBuchungsStapel::m_Buchungsdatum);
        v.Field("m_TopfIDWJ", &KostBuchungsStapel::m_TopfIDWJ);
        v.Field("m_Buchungsstatus", &KostBuchungsStapel::m_Buchungsstatus);
        v.Field("m_ObjektBezeichnung", &KostBuchungsStapel::m_ObjektBezeichnung);
        v.Field("m_Kontrollsumme", &KostBuchungsStapel::m_Kontrollsumme);
        v.Field("m_ulLetzteNr", &KostBuchungsStapel::m_ulLetzteNr);
        v.Field("m_ulLetzteEingabe", &KostBuchungsStapel::m_ulLetzteEingabe);
        v.Field("m_sArt", &KostBuchungsStapel::m_sArt);
        v.Field("m_Herkunft", &KostBuchungsStapel::m_Herkunft);
        v.Field("m_JournalNr", &KostBuchungsStapel::m_JournalNr);
        v.Field("m_GUID", &KostBuchungsStapel::m_GUID);
        v.Index("KostBuchungsStapelIndex", Unique::No, &KostBuchungsStapel::m_TopfIDWJ,
                &KostBuchungsStapel::m_Buchungsstatus, &KostBuchungsStapel::m_Buchungsdatum);
        v.Index("KostBuchungsStapelGUIDIndex", Unique::No, &KostBuchungsStapel::m_GUID);
        v.Partition(&KostBuchungsStapel::m_TopfIDWJ);
    }
};

// A recurring batch: its vouchers are templates and never posted.
struct PLATFORM_API KostDauerBuchungsStapel : KostBuchungsStapel {
    using KostBuchungsStapel::KostBuchungsStapel;

    PtDate m_LetzteAenderung{0};
    PtDate m_LetzteUebernahme{0}; // latest month posted from it

    template<class V> static void Fields(V& v) {
        v.Field("m_LetzteAenderung", &KostDauerBuchungsStapel::m_LetzteAenderung);
        v.Field("m_LetzteUebernahme", &KostDauerBuchungsStapel::m_LetzteUebernahme);
    }
};

// Settings of a distribution key from a date on, in place of all of its own.
struct PLATFORM_API KostVerteilValidity : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulFlags = 0;
    std::uint32_t m_ulBezugsZeile = 0;
    PtOwnedSet<KostKstBezug> m_setKostKstBezug{*this};
    PtDate m_dateGueltigAb{0};

    template<class V> static void Fields(V& v) {
        v.Field("m_ulFlags", &KostVerteilValidity::m_ulFlags);
        v.Field("m_ulBezugsZeile", &KostVerteilValidity::m_ulBezugsZeile, Zeilennummer(Role::Basis));
        v.Owns("m_setKostKstBezug", &KostVerteilValidity::m_setKostKstBezug);
        v.Field("m_dateGueltigAb", &KostVerteilValidity::m_dateGueltigAb);
    }
};

// A distribution key: how postings on an account without cost centre are spread.
struct PLATFORM_API Kostverteilung : PtObject, Stempel {
    using PtObject::PtObject;

    std::uint32_t m_ulFlags = 0;
    std::uint32_t m_ulTopfKostKreis = 0;
    double m_dKonto = 0;                // account or wage type
    double m_dKontoBis = 0;             // last of a range; 0 or the same for a single one
    std::int32_t m_nIntegrationsKz = 0; // 0 FIBU account, 1 LOHN wage type, 2 FIBU account with sub-account
    double m_dUnterkonto = 0;
    std::uint32_t m_ulZeile = 0;       // receiving row; copied, but not evaluated
    std::uint32_t m_ulStufe = 0;       // order of the run
    std::uint32_t m_ulBezugsZeile = 0; // row whose values are the shares
    PtOwnedSet<KostKstBezug> m_setKostKstBezug{*this};
    PtOwnedSet<KostVerteilValidity> m_setVerteilValidity{*this}; // by date
    std::uint32_t m_ulNummer = 0;                                // always 0, only sorted by

    template<class V> static void Fields(V& v) {
        v.Field("m_ulFlags", &Kostverteilung::m_ulFlags);
        v.Field("m_ulTopfKostKreis", &Kostverteilung::m_ulTopfKostKreis);
        v.Field("m_dKonto", &Kostverteilung::m_dKonto);
        v.Field("m_dKontoBis", &Kostverteilung::m_dKontoBis);
        v.Field("m_nIntegrationsKz", &Kostverteilung::m_nIntegrationsKz);
        v.Field("m_dUnterkonto", &Kostverteilung::m_dUnterkonto);
        v.Field("m_ulZeile", &Kostverteilung::m_ulZeile, Zeilennummer(Role::Choice));
        v.Field("m_ulStufe", &Kostverteilung::m_ulStufe);
        v.Field("m_ulBezugsZeile", &Kostverteilung::m_ulBezugsZeile, Zeilennummer(Role::Basis));
        v.Owns("m_setKostKstBezug", &Kostverteilung::m_setKostKstBezug);
        v.Owns("m_setVerteilValidity", &Kostverteilung::m_setVerteilValidity);
        v.Field("m_ulNummer", &Kostverteilung::m_ulNummer);
        Stempel::Fields(v);
        v.Index("KreisIKzKontoVerteil", Unique::No, &Kostverteilung::m_ulTopfKostKreis,
                &Kostverteilung::m_nIntegrationsKz, &Kostverteilung::m_dKonto);
        v.Partition(&Kostverteilung::m_ulTopfKostKreis);
    }
};

// Where the cost centres of a subsidiary go.
struct KostKonsEntry {
    std::int32_t Kreis = 0; // unit of the subsidiary, 0 or 1
    std::uint32_t VonKSt = 0;
    std::uint32_t BisKSt = 0;
    std::uint32_t DestKSt = 0; // destination or offset

    template<class V> static void Fields(V& v) {
        v.Field("Kreis", &KostKonsEntry::Kreis);
        v.Field("VonKSt", &KostKonsEntry::VonKSt);
        v.Field("BisKSt", &KostKonsEntry::BisKSt);
        // The head record may say how all subsidiaries are mapped: 1 with fixed destinations.
        v.Field("DestKSt", &KostKonsEntry::DestKSt,
                Stellennummer(Role::Basis)
                    .Where("1 = coalesce((SELECT head.m_ulFlags & 15 FROM KostKonsMandant AS head WHERE "
                           "head.m_TopfKK = KostKonsMandant.m_TopfKK AND head.m_ulNummer = 0 AND "
                           "head.m_ulFlags & 0x80000000), KostKonsMandant.m_ulFlags)"));
    }
};

// Consolidation settings of a subsidiary client. The head record, number 0, holds those of the whole.
struct PLATFORM_API KostKonsMandant : PtObject, Stempel {
    using PtObject::PtObject;

    std::uint32_t m_TopfKK = 0;
    std::uint32_t m_ulNummer = 0;
    std::uint32_t m_ulFlags = 0;
    std::vector<KostKonsEntry> m_setEntries;

    template<class V> static void Fields(V& v) {
        v.Field("m_TopfKK", &KostKonsMandant::m_TopfKK);
        v.Field("m_ulNummer", &KostKonsMandant::m_ulNummer);
        v.Field("m_ulFlags", &KostKonsMandant::m_ulFlags);
        v.Values("m_setEntries", &KostKonsMandant::m_setEntries);
        Stempel::Fields(v);
        v.Index("KostKonsMandantIdx", Unique::Yes, &KostKonsMandant::m_TopfKK, &KostKonsMandant::m_ulNummer);
        v.Partition(&KostKonsMandant::m_TopfKK);
    }
};

} // namespace zerna

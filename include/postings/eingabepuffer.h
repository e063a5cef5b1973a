// The record through which a posting travels between who enters it (a mask, another program, a file) and its
// voucher. Each field carries flags: who fills one marks it as set, and as changed where it differs from the
// voucher; the check marks what is wrong, and what a mask must not accept.
#pragma once

#include "objectdb/ptobject.h"
#include "project/export.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <optional>
#include <vector>

inline namespace zerna {

struct Feld {
    enum Flag : std::uint32_t {
        Gesetzt = 1,
        Unberuehrt = 2,
        Geaendert = 4,
        NurLesen = 8,
        Sichtbar = 16,
        Fehler = 32,
        Eingegeben = 64, // not derived from another field
    };
    std::uint32_t flags = Eingegeben;

    bool Is(std::uint32_t flag) const { return (flags & flag) == flag; }
    // Set and different from what the voucher holds.
    bool IsNeu() const { return Is(Gesetzt | Geaendert); }
    void Add(std::uint32_t flag) { flags |= flag; }
    void Remove(std::uint32_t flag) { flags &= ~flag; }
};

template<class T> struct Eingabefeld : Feld {
    T wert{};

    Eingabefeld() = default;
    explicit Eingabefeld(const T& leer)
        : wert(leer) {}

    // As it stands in the voucher, or follows from other fields.
    void Set(const T& neu) {
        wert = neu;
        Add(Gesetzt);
    }
    // Another value than the voucher has.
    void Aendere(const T& neu) {
        Set(neu);
        Add(Geaendert);
        Remove(Unberuehrt);
    }
};

// What the amount of a voucher is.
struct Belegwert {
    enum : std::int32_t {
        Gesamt = 1, // split by the cost type's fixed share
        Fix = 2,
        Variabel = 3,
        Menge = 4,
        // of manual allocation lines:
        MengeMalIBL = 5, // quantity by the internal price of the allocation row
        MengeMalPreis = 6,
        Betrag = 7,
    };
    // On a cost type.
    static constexpr bool IsKostenart(std::int32_t wertart) { return wertart >= Gesamt && wertart <= Menge; }
    static constexpr bool IsUmlage(std::int32_t wertart) {
        return wertart >= MengeMalIBL && wertart <= Betrag;
    }
};

// Where a posting comes from.
enum Herkunft : std::int32_t { KeineHerkunft = 0, Kanzlei = 5, Fibu = 6, Lohn = 7, Kostenrechnung = 18 };
inline bool IsSelbstErfasst(std::int32_t herkunft) {
    return herkunft == Kostenrechnung || herkunft == KeineHerkunft;
}

// The counter-posting of a voucher that moves an amount to another cost type or cost centre.
struct KostEingabeErweiterung {
    Eingabefeld<PtString> GegenKostenArt;
    PtString GegenKostenArtBez;
    Eingabefeld<PtString> GegenKostenStelle;
    PtString GegenKostenStelleBez;
    Eingabefeld<std::int32_t> GegenWertart;
    double GegenSaldo = 0;
};

struct ZERNA_API KostEingabePuffer {
    // Of the record's own flags: the amount in home currency was found already and stays.
    static constexpr std::uint32_t OhneUmrechnung = 2;
    // Amounts are in home currency, and no currency is looked at.
    static constexpr std::uint32_t KeineWaehrung = 4;
    // The currency's rate is the user's to enter.
    static constexpr std::uint32_t FreierKurs = 1024;

    explicit KostEingabePuffer(bool mitErweiterung = false, bool umlagezeile = false);

    std::uint32_t Flags = 0;
    std::uint32_t BuchungsNr = 0;
    std::int32_t Schreibschutz = 0;
    Eingabefeld<PtDate> BelegDatum{PtDate(0)};
    Eingabefeld<PtString> BelegNr;
    Eingabefeld<PtString> UmlageKSt; // of an allocation line: the cost centre that gives
    PtString UmlageKStBez;
    Eingabefeld<PtString> KostenArt; // of an allocation line: the allocation row
    PtString KostenArtBez;
    bool FixProzent = false;
    double FixAnteil = 0;
    Eingabefeld<PtString> KostenStelle;
    PtString KostenStelleBez;
    PtString KontoBez;
    bool Umlagezeile = false;
    Eingabefeld<double> Menge;
    Eingabefeld<double> Preis;
    std::int32_t Herkunft = Kostenrechnung;
    double Saldo = 0;           // what the cost type has on the cost centre, up to the posting month
    Eingabefeld<double> Betrag; // in home currency
    Eingabefeld<std::int32_t> Wertart;
    Eingabefeld<PtString> Text;
    Eingabefeld<double> Kontrollsumme;
    std::optional<KostEingabeErweiterung> pErweiterung;
    Ref<PtObject> pQuelle; // the record that the posting was made from
    Eingabefeld<PtString> Konto;
    Eingabefeld<PtString> Unterkonto;
    Eingabefeld<PtString> WaehrungsID; // empty or "0": home currency
    Eingabefeld<double> WaehrungsBetrag;
    Eingabefeld<double> Kurs;
    PtString WaehrungKuerzel;
    PtString HauswaehrungKuerzel;
    PtString Link;

    // The voucher's rate; 0 without one, and where the currency is another one by now.
    double GetBelegkurs() const { return WaehrungsID.wert.ToInt() == Kurswaehrung ? Belegkurs : 0; }
    void SetBelegkurs(double kurs);
    double Belegkurs = 0;
    std::int32_t Kurswaehrung = 0;
    // The foreign amount that SetBetrag found by it. As long as that stands there, the one in home currency
    // stays as it was typed.
    std::optional<double> Folgebetrag;
    bool FolgtHausbetrag() const;

    // An amount in home currency, as a mask enters it. That of a voucher in foreign currency changes with it,
    // at the rate that the voucher has.
    void SetBetrag(double betrag);
    // The amount was entered in a currency, the home currency included.
    bool IsInWaehrung() const;

    // For the next voucher: what stands in the fields stays as a proposal, in home currency.
    void Reset();
    // Switches all fields but sub-account and rate to reading.
    void SetSchreibschutz(std::int16_t schutz);
    std::vector<Feld*> Felder();
};

} // namespace zerna

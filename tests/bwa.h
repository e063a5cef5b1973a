// An evaluation scheme of the financial accounting, written row by row.
#pragma once

#include "fwcore/abstractbwa.h"

#include <vector>

// Answers the virtual getters from plain fields, so a test describes a row by assigning to them.
struct BwaZeile : TAbstractBWAZeile {
    double nummer = 0;
    PtString name;
    bool kostenart = false, umkehr = false, fett = false, versteckt = false;
    std::int32_t vergleich = 0, grafik = 0, abstand = 0;
    bwaRechenOp op = bwaRechenOp::Produkt;
    std::vector<VonBis> zuordnungen; // accounts, or rows

    KontoNummer GetNummer() override { return nummer; }
    PtString GetBezeichnung() override { return name; }
    bool IsKostenart() override { return kostenart; }
    bool IsBold() override { return fett; }
    bool IsHidden() override { return versteckt; }
    bool GetVorzUmkehr() override { return umkehr; }
    std::int32_t IsGrafik() override { return grafik; }
    std::int32_t GetLinesAfter() override { return abstand; }
    // Only the first row can be set; the second is always 0, and the call succeeds even if both
    // are 0.
    Status GetVerglZeilen(std::int32_t& erste, std::int32_t& zweite) override {
        erste = vergleich;
        zweite = 0;
        return Status::Done;
    }
    bwaRechenOp GetRechenOp() override { return op; }
    // Callers count up from 0 until EndOfSet, which leaves out as it was. The index must not be
    // negative, since only the upper end is checked.
    Status GetZuordnung(std::int32_t index, VonBis& out) override {
        if (index >= std::ssize(zuordnungen)) return Status::EndOfSet;
        out = zuordnungen[static_cast<std::size_t>(index)];
        return Status::Done;
    }
};

struct Bwa : TAbstractBWA {
    std::vector<Ref<BwaZeile>> zeilen;

    KontoNummer GetNummer() override { return 20; }
    PtString GetBezeichnung() override { return "Kurzfristige Erfolgsrechnung"; }
    // The position belongs to the caller, who starts at 0 and passes it back unchanged; at the end
    // out is null.
    Status Step(std::int32_t& position, TObject*& out) override {
        out = nullptr;
        if (position >= std::ssize(zeilen)) return Status::EndOfSet;
        // Copying the Ref before Release gives the caller a reference of its own to give back,
        // while zeilen keeps the row alive.
        out = Ref(zeilen[static_cast<std::size_t>(position++)]).Release();
        return Status::Done;
    }

    // The result refers to the row itself and not to its slot in the vector, so it stays valid
    // when more rows are added.
    BwaZeile& Add(double nummer, const PtString& name = {}) {
        zeilen.push_back(MakeRef<BwaZeile>());
        zeilen.back()->nummer = nummer;
        zeilen.back()->name = name;
        return *zeilen.back();
    }
    // One with accounts ...
    BwaZeile& Konten(double nummer, const PtString& name, std::vector<VonBis> konten) {
        BwaZeile& zeile = Add(nummer, name);
        zeile.kostenart = true;
        zeile.zuordnungen = std::move(konten);
        return zeile;
    }
    // ... and one that is computed from others.
    BwaZeile& Ergebnis(double nummer, const PtString& name, bwaRechenOp op, std::vector<VonBis> aus) {
        // Here kostenart stays false, so the ranges mean rows of the scheme and op says how they
        // are combined.
        BwaZeile& zeile = Add(nummer, name);
        zeile.op = op;
        zeile.zuordnungen = std::move(aus);
        return zeile;
    }
};

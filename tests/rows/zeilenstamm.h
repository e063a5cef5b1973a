// The rows of a unit, made and changed by a few lines.
#pragma once

#include "formeln.h"

class Zeilenstamm : public MitKennzahlen {
protected:
    TKostZeilenVerwaltung& Verwaltung(std::int32_t kreis = 0) {
        return *host.Kreis(kreis).GetZeilenVerwaltung();
    }

    template<class T = TKostArt>
    Ref<T> Neu(std::int32_t nummer, const PtString& name = {}, std::int32_t art = TKostZeile::Kostenart,
               std::int32_t kreis = 0) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(Verwaltung(kreis).CreateZeile(zeile.Out(), nummer, art), 0) << nummer;
        return Aendere(zeile.As<T>(), [&](T& neu) { neu.SetBezeichnung(name); });
    }
    // A key figure that is twice another row.
    Ref<TKostKennZahl> Doppeltes(std::int32_t nummer, std::uint32_t zeile) {
        return Kennzahl(nummer, {Term(Node::Multiplikation, {Z(zeile), K(2)})});
    }
    template<class T, class F> Ref<T> Aendere(Ref<T> zeile, F change) {
        EXPECT_EQ(zeile->LockObject(), 0);
        change(*zeile);
        EXPECT_EQ(zeile->SaveDBObj(), 0);
        EXPECT_EQ(zeile->UnLockObject(), 0);
        return zeile;
    }
    // As it is now, or as the files hold it after host.Restart().
    template<class T = TKostArt> Ref<T> Zeile(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0) << nummer;
        return zeile.As<T>();
    }
};

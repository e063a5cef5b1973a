// The rows of a unit, made and changed by a few lines.
#pragma once

#include "kosthost.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"

#include <gmock/gmock.h>

class Zeilenstamm : public testing::Test {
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
        const auto wert = [](const PtString& definition) {
            return "<Term><Operation>Wert</Operation><Definition>" + definition + "</Definition></Term>";
        };
        const PtString formel =
            "<Formeldefinition><Formel><Term><Operation>Multiplikation</Operation><Operanden>" +
            wert("<Typ>Zeile</Typ><Zeile>" + PtString(zeile) + "</Zeile>") +
            wert("<Typ>Konstante</Typ><Konstante>2</Konstante>") +
            "</Operanden></Term></Formel><Ergebnis></Ergebnis></Formeldefinition>";
        return Aendere(Neu<TKostKennZahl>(nummer, "", TKostZeile::Ergebnis), [&](TKostKennZahl& neu) {
            EXPECT_EQ(neu.SetXmlFormelBlob(PtBlob::FromText(formel)), 0);
        });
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

    KostHost host;
};

/*
 * Gets the employees of a client from the payroll program and offers them for planning, all or
 * those of one cost centre. FillList checks the right to payroll data, sends an XML request and
 * reads the answer out of the same item into m_alle. GetListe then picks from m_alle by the cost
 * centre that FillList remembered.
 */
#include "planning/personalimport.h"

#include "fwcore/lohnprogramm.h"
#include "fwcore/tmandant.h"
#include "project/kostkreis.h"
#include "project/rechte.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

namespace {

void AddFeld(QZXMLItem& felder, std::vector<QZXMLItem::Parameter> params) {
    felder.AddItem(std::make_unique<QZXMLItem>("field", PtString(), std::move(params)));
}

void SchreibeAnfrage(QZXMLItem& anfrage, bool kostentraeger) {
    anfrage.AddItem("ergebnistyp", "arbeitnehmer");
    QZXMLItem& felder = anfrage.AddItem("fields");
    AddFeld(felder, {{"name", "nummer"}, {"feldname", "Personalstammdaten.PersNummer"}});
    AddFeld(felder, {{"name", "name"}, {"feldname", "Personalstammdaten.Name"}});
    AddFeld(felder, {{"name", "vorname"}, {"feldname", "Personalstammdaten.Vorname"}});
    AddFeld(felder, {{"name", "gesbrutto"}, {"feldname", "Abrechnungsdaten.Gesamtbrutto"}});
    AddFeld(felder, {{"name", "ebz"}, {"feldname", "Abrechnungsdaten.Einmalbezug"}});
    // Gross pay without one-off payments, computed from the two fields before: 5000 with 1000 of
    // Einmalbezug gives 4000.
    AddFeld(felder, {{"name", "brutto"}, {"type", "Wert"}, {"formel", "gesbrutto;-;ebz"}, {"format", "0"}});
    AddFeld(felder,
            {{"name", "kostenstelle"},
             {"feldname", kostentraeger ? "Personalstammdaten.Stammktr" : "Personalstammdaten.Stammkst"}});
    // Belongs to the cost centre field added just before, so no other field may be added in
    // between.
    felder.Items().back()->AddItem("parameter", "true").SetParam("name", "aufteilung_aktivieren");
    anfrage.AddItem("sortoptions").AddItem("sortoption").SetParam("col", "nummer");
}

} // namespace

Status PruefeLohnrecht(const PtBase& base) {
    if (HatRecht(base, recht::Lohn)) return Status::Done;
    GetMessageQueue().Error() << "Es liegt keine Benutzerberechtigung für Lohndaten vor ("
                              << recht::Lohn.modul << "/" << recht::Lohn.name << ").";
    return Status::Failed;
}

Status TKostPersonalImport::FillList(TKostKreis& kreis, std::uint32_t kst, bool kostentraeger) {
    if (const Status darf = PruefeLohnrecht(*kreis.GetMandantBase()); !darf.Ok()) return darf;
    Lohnprogramm* const lohn = Lohnprogramm::Current();
    QZXMLItem anfrage;
    SchreibeAnfrage(anfrage, kostentraeger);
    const Status asked =
        lohn ? lohn->Frage(kreis.GetProject()->GetMandant()->GetMandantNr(), anfrage) : Status::Failed;
    // Leaves before m_kst and m_alle change, so a refused or failed request keeps the previous
    // list. Having no payroll program counts as failed.
    if (!asked.Ok()) return asked;

    m_kst = kst;
    m_alle.clear();
    for (const QZXMLItem* const item : anfrage.QuerySubItem("arbeitnehmer")) {
        const auto nummer = [&](const char* feld) {
            return static_cast<std::uint32_t>(item->GetParam(feld).ToInt());
        };
        m_alle.push_back({nummer("nummer"), item->GetParam("name"), item->GetParam("vorname"),
                          item->GetParam("brutto").ToDouble(), nummer("kostenstelle")});
    }
    return Status::Done;
}

std::vector<TKostArbeitnehmer*> TKostPersonalImport::GetListe(bool alle) {
    std::vector<TKostArbeitnehmer*> liste;
    // The pointers lead into m_alle, so they are good only until the next successful FillList.
    // With 0 as m_kst everybody is listed, whatever alle says.
    for (TKostArbeitnehmer& einer : m_alle)
        if (alle || m_kst == 0 || einer.kst == m_kst) liste.push_back(&einer);
    return liste;
}

} // namespace zerna

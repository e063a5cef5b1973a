// The balanced scorecards of a client. Number 0 is his standard card; the host chooses the numbers of others.
// A card is there with all that it begins with, or not at all.
#pragma once

#include "analyses/balancedscorecard.h"
#include "fwcore/tcontent.h"
#include "objectdb/ptallset.h"

inline namespace zerna {

class TMandant;

class ZERNA_API TKostBalancedScoreCards : public TContent {
public:
    static constexpr std::int32_t KeineKopie = -1;

    explicit TKostBalancedScoreCards(TKostProjectImp* project);
    explicit TKostBalancedScoreCards(TMandant& mandant);
    ~TKostBalancedScoreCards() override;

    // Before it the list is empty.
    Status Filter();
    // By number.
    Status Step(std::int32_t& position, TObject*& out) override;

    // NotFound for a number that no card has.
    Status Find(std::uint32_t nummer, TKostBalancedScoreCard*& out) const;
    // As a copy of another card, from a template, or with an empty line in each group. Card 0 without
    // template shows what SetGroupStandard chooses, also where it can't be copied. Failed for a number that
    // is in use, whose card is handed out; -2 without project.
    Status CreateBalancedScoreCard(std::uint32_t nummer, const PtString& name, std::int32_t kopieVon,
                                   const Path& vorlage, TKostBalancedScoreCard*& out);
    // Card 0, from the template that the installation ships.
    Status CreateStandardBalancedScoreCard(TKostBalancedScoreCard*& out);
    // The card that watches over risks, made of its template where there is none.
    Status FindOrCreateRiskBSC(std::uint32_t& nummer);

    // Makes card 0 of the settings in which older programs kept the scorecard, and deletes these. Done, too,
    // where there is nothing to convert or card 0 exists: then they stay.
    Status ConvertToThis();

private:
    PtAllSet<KostBalancedScoreCard> Karten() const;
    Ref<KostBalancedScoreCard> NeuerSatz(std::uint32_t nummer, const PtString& name) const;
    // The content of another card, or of a template where `von` is below 0.
    Status Kopiere(std::int32_t von, const Path& vorlage, TKostBalancedScoreCard& karte) const;

    Ref<TKostProjectImp> m_project;
    std::optional<PtAllSet<KostBalancedScoreCard>> m_liste;
};

} // namespace zerna

#pragma once
// The stage on which several heroes come out of one book, one at a time as the player asks for them:
//
//     stage->InitTimeline();
//     stage->StartTimeline(results);              // the book waits
//     stage->OnBookSelected();                    // the book opens; heroWanted fires when the next hero may come
//     stage->OnNextHeroEvent(false, &results[1]);
//     stage->OnNextHeroEvent(true, nullptr);      // all heroes have been shown
//
// Between its markers OnBookIdleStart and OnBookIdleEnd the timeline loops until the book is tapped. It also loops for
// each hero, and forever at the end.
#include "engine/draw/Color.h"
#include "services/heroes/HeroInstance.h"
#include "ui/collectibles/SummonResultsView.h"

namespace data
{
struct HeroDataT;
}

namespace engine
{
class ParticleSystem;
}

namespace collectibles
{
struct HeroRewardResultData
{
    const data::HeroDataT* data = nullptr;
    HeroRecord tempInstance; // for display
    bool isDupe = false;
    int amount = 1;
    int exp2Amount = 0; // how much exp2_currency comes with the hero
};

using HeroResults = std::vector<HeroRewardResultData>;

class HeroSummonTimelineInterface : public SummonResultsView
{
    REFLECTED(HeroSummonTimelineInterface)
  public:
    engine::Signal<> heroWanted;

    void InitTimeline();
    void StartTimeline(const HeroResults& heroResults);
    void ShowHero() { SummonResultsView::OnHeroShowStart(); } // shows the hero that was set up

    void OnBookSelected();
    void OnNextHeroEvent(bool finished, const HeroRewardResultData* heroResult);
    void SetToHeroPreview() { Director()->SetTime(_heroShowStart); }
    void SetToFinalDisplay() { Director()->SetTime(_skipToTime); }
    bool TriggerSkipEvent(); // skips to the first hero; returns true if it was already reached

    // --- called by the timeline's markers
    void OnBookIdleStart() { _bookIdleStart = Director()->Time(); }
    void OnBookIdleEnd();
    void OnPostBookStart() { _didtrigger = false; }
    void OnHeroBeginMarker();
    void OnFullBeamHeroStartMarker();
    void OnHeroShowStart() override { heroWanted.Fire(); }
    void OnHeroIdleStart() { _heroIdleStart = Director()->Time(); }
    void OnHeroIdleEnd();
    void OnFinalLoopStart() { _finalLoopStart = Director()->Time(); }
    void OnFinalLoopEnd() { Director()->SetTime(_finalLoopStart); }

  protected:
    void SetupStarAnimation(int stars) override; // without the crystal, which all heroes share

  private:
    void GetTargetTimes();
    void Repeat(double from);
    void SetTierOrbColors(const HeroResults& heroResults);

    std::string _bookLoopEndMarker = "book-loop-end", _heroStartMarker = "hero-start",
                _fullHeroStartMarker = "full-hero-start";
    std::vector<Ref<engine::ParticleSystem>> _summonOrbMaterials, _portalOrbMaterials; // one for each result
    std::vector<Color> _tierColors;
    int _fullBeamBaseTier = 5; // the number of stars from which a hero gets the full beam

    bool _didtrigger = false; // the player has tapped
    double _skipToTime = 0, _bookIdleStart = 0, _bookIdleEnd = 0, _heroShowStart = 0, _fullBeamHeroShowStart = 0,
           _heroIdleStart = 0, _finalLoopStart = 0; // 0: not known yet
};

// Clips without an effect. They only mark where in a timeline heroes are summoned.
struct HeroSummonClip
{
    RECORD(HeroSummonClip)
    double start = 0, end = 0;
};

class HeroSummonTrack : public engine::TimelineTrack
{
    REFLECTED(HeroSummonTrack)
  public:
    std::vector<HeroSummonClip> clips;

    double EndTime() const override;
};
} // namespace collectibles

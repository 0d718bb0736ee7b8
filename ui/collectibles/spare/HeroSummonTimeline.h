#pragma once
// The place where several heroes come out of one book, each when the player asks for the next:
//
//     stage->InitTimeline();
//     stage->StartTimeline(results);              // the book waits
//     stage->OnBookSelected();                    // the book opens; heroWanted fires when the next hero may come
//     stage->OnNextHeroEvent(false, &results[1]);
//     stage->OnNextHeroEvent(true, nullptr);      // all have come
//
// Between its markers OnBookIdleStart and OnBookIdleEnd the timeline repeats itself until the book is tapped; so it
// does for each hero, and for ever at the end.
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
    HeroRecord tempInstance; // to be shown
    bool isDupe = false;
    int amount = 1;
    int exp2Amount = 0; // what such a hero brings in addition
};

using HeroResults = std::vector<HeroRewardResultData>;

class HeroSummonTimelineInterface : public SummonResultsView
{
    REFLECTED(HeroSummonTimelineInterface)
  public:
    engine::Signal<> heroWanted;

    void InitTimeline();
    void StartTimeline(const HeroResults& heroResults);
    void ShowHero() { SummonResultsView::OnHeroShowStart(); } // the hero who was set up

    void OnBookSelected();
    void OnNextHeroEvent(bool finished, const HeroRewardResultData* heroResult);
    void SetToHeroPreview() { Director()->SetTime(_heroShowStart); }
    void SetToFinalDisplay() { Director()->SetTime(_skipToTime); }
    bool TriggerSkipEvent(); // goes to the first hero; true if that was reached already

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
    void SetupStarAnimation(int stars) override; // leaves out the crystal, which is for all heroes together

  private:
    void GetTargetTimes();
    void Repeat(double from);
    void SetTierOrbColors(const HeroResults& heroResults);

    std::string _bookLoopEndMarker = "book-loop-end", _heroStartMarker = "hero-start",
                _fullHeroStartMarker = "full-hero-start";
    std::vector<Ref<engine::ParticleSystem>> _summonOrbMaterials, _portalOrbMaterials; // one for each result
    std::vector<Color> _tierColors;
    int _fullBeamBaseTier = 5; // stars from which on a hero has the whole light

    bool _didtrigger = false; // the player has tapped on
    double _skipToTime = 0, _bookIdleStart = 0, _bookIdleEnd = 0, _heroShowStart = 0, _fullBeamHeroShowStart = 0,
           _heroIdleStart = 0, _finalLoopStart = 0; // 0: not known yet
};

// Clips that do nothing: they show in a timeline where heroes are summoned.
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

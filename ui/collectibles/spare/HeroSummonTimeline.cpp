#include "ui/collectibles/spare/HeroSummonTimeline.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "engine/effects/ParticleSystem.h"
#include "toolkit/ui/Shown.h"
#include <algorithm>

using namespace engine;

namespace collectibles
{
REFLECT(HeroSummonTimelineInterface, SummonResultsView, Field(_bookLoopEndMarker), Field(_heroStartMarker),
        Field(_fullHeroStartMarker), Field(_summonOrbMaterials), Field(_portalOrbMaterials), Field(_tierColors),
        Field(_fullBeamBaseTier), Method(OnBookIdleStart), Method(OnBookIdleEnd), Method(OnPostBookStart),
        Method(OnHeroBeginMarker), Method(OnFullBeamHeroStartMarker), Method(OnHeroIdleStart), Method(OnHeroIdleEnd),
        Method(OnFinalLoopStart), Method(OnFinalLoopEnd))
REFLECT(HeroSummonClip, void, Field(start), Field(end))
REFLECT(HeroSummonTrack, TimelineTrack, Field(clips))

double HeroSummonTrack::EndTime() const
{
    double end = 0;
    for (const HeroSummonClip& clip : clips) end = std::max(end, clip.end);
    return end;
}

// --- how the summoning begins

void HeroSummonTimelineInterface::InitTimeline()
{
    _skipToTime = _heroShowStart = 0;
    GetTargetTimes();
    _didtrigger = false;
}

void HeroSummonTimelineInterface::GetTargetTimes()
{
    const std::pair<const std::string&, double&> targets[] = {{_bookLoopEndMarker, _bookIdleEnd},
                                                              {_skipToMarker, _skipToTime},
                                                              {_heroStartMarker, _heroShowStart},
                                                              {_fullHeroStartMarker, _fullBeamHeroShowStart}};
    for (const auto* track : Director()->Tracks<SignalTrack>())
        for (const Marker& marker : track->markers)
            for (const auto& [signal, time] : targets)
                if (marker.signal == signal && time <= 0) time = marker.time;
}

void HeroSummonTimelineInterface::SetupStarAnimation(int stars)
{
    Choose("Stars Animation Track", _starLevelAnimations, stars - 1);
    Choose("Portal Animation Track", _portalTierAnimations, TierOf(stars));
    Director()->Rebuild();
}

void HeroSummonTimelineInterface::StartTimeline(const HeroResults& heroResults)
{
    if (heroResults.empty()) return;
    int best = 0;
    for (const auto& result : heroResults) best = std::max(best, result.data->NatStar);
    Choose("Crystal Explosion Track", _bookExplosionAnimations, TierOf(best));
    SetupStarAnimation(heroResults.front().data->NatStar);
    SetTierOrbColors(heroResults);
    StartSequence();
}

void HeroSummonTimelineInterface::SetTierOrbColors(const HeroResults& heroResults)
{
    for (const auto* orbs : {&_summonOrbMaterials, &_portalOrbMaterials})
        for (std::size_t i = 0; i < orbs->size(); i++)
        {
            const auto& orb = (*orbs)[i];
            SetShown(orb, i < heroResults.size());
            if (!orb || i >= heroResults.size()) continue;
            const auto tier = static_cast<std::size_t>(TierOf(heroResults[i].data->NatStar));
            if (tier < _tierColors.size()) orb->SetColor(_tierColors[tier]);
        }
}

// --- what the player does

void HeroSummonTimelineInterface::OnBookSelected()
{
    _didtrigger = true;
    if (Director()->Time() < _bookIdleEnd) Director()->SetTime(_bookIdleEnd);
}

void HeroSummonTimelineInterface::OnNextHeroEvent(bool finished, const HeroRewardResultData* heroResult)
{
    if (finished)
    {
        _didtrigger = true;
        if (Director()->Time() < _skipToTime) SetToFinalDisplay();
        return;
    }
    const int stars = heroResult ? heroResult->data->NatStar : 0;
    if (heroResult) SetupStarAnimation(stars);
    Director()->SetTime(stars < _fullBeamBaseTier ? _heroShowStart : _fullBeamHeroShowStart);
    Director()->Play();
}

bool HeroSummonTimelineInterface::TriggerSkipEvent()
{
    if (_fullBeamHeroShowStart <= 0) return false;
    if (Director()->Time() >= _fullBeamHeroShowStart) return true;
    Director()->SetTime(_fullBeamHeroShowStart);
    return false;
}

// --- the timeline's markers

// Repeats the part of the timeline from `from` until the player taps.
void HeroSummonTimelineInterface::Repeat(double from)
{
    if (!std::exchange(_didtrigger, false)) Director()->SetTime(from);
}

void HeroSummonTimelineInterface::OnBookIdleEnd()
{
    _bookIdleEnd = Director()->Time();
    Repeat(_bookIdleStart);
}

void HeroSummonTimelineInterface::OnHeroIdleEnd()
{
    Repeat(_heroIdleStart);
}

void HeroSummonTimelineInterface::OnHeroBeginMarker()
{
    if (_heroShowStart <= 0) _heroShowStart = Director()->Time();
}

void HeroSummonTimelineInterface::OnFullBeamHeroStartMarker()
{
    if (_fullBeamHeroShowStart <= 0) _fullBeamHeroShowStart = Director()->Time();
}
} // namespace collectibles

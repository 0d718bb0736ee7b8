#include "ui/collectibles/SummonResultsView.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/visuals/HeroBarracksView.h"
#include "engine/assets/Template.h"
#include "services/above/TutorialEvents.h"
#include "toolkit/ui/Easing.h"
#include "toolkit/ui/Resources.h"
#include "ui/home/HomeStage.h"

using namespace engine;

namespace collectibles
{
REFLECT(SummonResultsView, Component, Field(_skipToMarker), Field(_tomeParent), Field(_heroPlace), Field(_circle),
        Field(_eye), Field(_tierLimits), Field(_starLevelAnimations), Field(_portalTierAnimations),
        Field(_bookExplosionAnimations), Method(OnLoopStartEvent), Method(OnLoopEndEvent), Method(OnHeroShowStart),
        Method(OnHeroInfoStart))

// --- the book and the hero

Task<> SummonResultsView::SetupTome(std::string address, std::string resourceGroup)
{
    const auto turn = _tomes.Next();
    const auto model = co_await LoadToGroup<Template>(std::move(address), std::move(resourceGroup));
    if (!turn.IsLatest() || !model) co_return;
    if (_tome) Destroy(_tome.Get());
    _tome = Copy(*model->Root(), _tomeParent.Get());
    for (auto* track : Director()->Tracks<ObjectTrack>())
        if (track->Name().find("Tome Control Track") != std::string::npos) track->SetObject(_tome.Get());
}

Task<> SummonResultsView::SetupHero(std::string assetName, int stars, std::string resourceGroup)
{
    _heroPlace->SetActive(true); // an inactive hero wouldn't take its idle pose
    co_await Host()->Need<home::HomeStage>().ShowHero(std::move(assetName), std::move(resourceGroup));
    SetupStarAnimation(stars);
    _heroPlace->SetActive(false);
}

battle::HeroBarracksView* SummonResultsView::GetBarracksView() const
{
    const auto views = _heroPlace->GetInChildren<battle::HeroBarracksView>(Inactive::Include);
    return views.empty() ? nullptr : views.front();
}

int SummonResultsView::TierOf(int stars) const
{
    std::size_t tier = 0;
    for (std::size_t i = 0; i < _tierLimits.size(); i++)
        if (_tierLimits[i] <= stars && _tierLimits[i] > _tierLimits[tier]) tier = i;
    return static_cast<int>(tier);
}

void SummonResultsView::Choose(const std::string& track, const Clips& clips, int index)
{
    if (index < 0 || index >= std::ssize(clips)) return;
    for (auto* found : Director()->Tracks<AnimationTrack>())
        if (found->Name() == track && !found->clips.empty())
            found->clips.front().clip = clips[static_cast<std::size_t>(index)];
}

void SummonResultsView::SetupStarAnimation(int stars)
{
    const int tier = TierOf(stars);
    Choose("Stars Animation Track", _starLevelAnimations, stars - 1);
    Choose("Portal Animation Track", _portalTierAnimations, tier);
    Choose("Crystal Explosion Track", _bookExplosionAnimations, tier);
    Director()->Rebuild();
}

// --- playing the timeline

void SummonResultsView::StartSequence()
{
    Director()->Stop();
    Director()->Play();
}

void SummonResultsView::Rest()
{
    if (Director()->IsPlaying()) _restsAt = Director()->Time();
    Host()->SetActive(false); // an inactive timeline loses its time
}

void SummonResultsView::GoOn()
{
    Host()->SetActive(true);
    if (!_restsAt) return;
    Director()->SetTime(*std::exchange(_restsAt, {}));
    Director()->Play();
}

void SummonResultsView::SetDirectorTime(float seconds)
{
    Director()->SetTime(static_cast<double>(seconds));
}

// Jumps to a marker, but only forwards.
void SummonResultsView::JumpTo(const std::string& name)
{
    TimelinePlayer* director = Director();
    for (const auto* track : director->Tracks<SignalTrack>())
        for (const Marker& marker : track->markers)
            if (marker.signal == _skipToMarker && marker.name == name)
            {
                if (marker.time > director->Time()) director->SetTime(marker.time);
                return;
            }
}

Task<> SummonResultsView::GoOnFrom(Ref<SummonResultsView> before)
{
    JumpTo("BookIdleStart"); // skips the book's fall from the sky
    Director()->Evaluate();
    struct Way
    {
        Ref<SceneObject> object;
        Vec3 start;
    };
    std::vector<Way> ways;
    const auto add = [&ways](SceneObject* moved, const SceneObject* here, const SceneObject* there) {
        if (moved && here && there)
            ways.push_back({moved, moved->Rotation().Inverse() * (there->Position() - here->Position())});
    };
    add(_tomeParent.Get(), _tome.Get(), before->_tome.Get());
    add(_circle.Get(), _circle.Get(), before->_circle.Get());
    add(_eye.Get(), _eye.Get(), before->_eye.Get());
    constexpr double seconds = 0.6;
    for (double time = 0; time < seconds; time += MainLoop::FrameTime())
    {
        const auto share = static_cast<float>(time / seconds);
        for (const Way& way : ways)
            way.object->Displace({Easing::Ease(Easing::Types::EaseInOutCubic, way.start, Vec3(), share)});
        co_await NextFrame();
    }
    for (const Way& way : ways) way.object->Displace({});
}

void SummonResultsView::GoToBookOpenStart()
{
    JumpTo("BookOpenStart");
}

void SummonResultsView::GoToHeroShowStart()
{
    JumpTo("HeroShowStart"); // the timeline's markers show the hero
}

void SummonResultsView::OnLoopStartEvent()
{
    _loopStartTime = Director()->Time();
}

void SummonResultsView::OnLoopEndEvent()
{
    Director()->SetTime(_loopStartTime);
}

void SummonResultsView::OnHeroShowStart()
{
    if (battle::HeroBarracksView* hero = GetBarracksView())
    {
        _heroPlace->SetActive(true);
        hero->PlaySummoningAnim();
    }
    TutorialEvents::SummonedHeroShown::Fire();
    heroShown.Fire();
}
} // namespace collectibles

#include "ui/collectibles/spare/SummonedHeroCells.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/game/GameController.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/motion/Animator.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

using namespace engine;

namespace collectibles
{
REFLECT(HeroSummonCard, BasicHeroViewModel, Method(OnClick))
REFLECT(SummonedHeroResultCell, Component, Field(_heroCard), Field(_newHeroBanner), Field(_portraitAnimator),
        Field(_portraitVfxObjects), Field(_portraitSummonAnim))
REFLECT(HeroBannerInfo, Component, Field(_heroId), Field(_stars), Method(OnClick), Field(_heroName))
REFLECT(BannerDetails, Component, Field(_bannerName), Field(_bannerDescription), Field(_bannerTimerText),
        Field(_expirationFormat))
REFLECT(SummoningUnscaledTimeParticle, Component, Field(_particleSystems))

// --- a summoned hero

void HeroSummonCard::InitWithHeroData(const data::HeroDataT* hero, HeroClicked heroSelected)
{
    _heroData = hero;
    _onHeroClicked = std::move(heroSelected);
    Host()->SetActive(hero != nullptr);
    if (!hero) return;
    SetModel(heroes::MakeHeroCard(HeroInstance::CreateFake(hero->Id, 1, 0, hero->NatStar)));
}

void HeroSummonCard::OnClick()
{
    if (_onHeroClicked) _onHeroClicked(*_heroData);
}

static void PlayFrom(const Ref<Animator>& animator, const std::string& state, float share, float speed = 1)
{
    if (!animator) return;
    animator->SetSpeed(speed);
    animator->Play(state, share);
}

void SummonedHeroResultCell::InitWithHeroData(const data::HeroDataT* heroData, int index, HeroSelected heroSelected)
{
    _index = index;
    _onHeroSelected = std::move(heroSelected);
    _heroCard->InitWithHeroData(heroData,
                                HeroSummonCard::HeroClicked::To<&SummonedHeroResultCell::OnHeroClicked>(this));
    SetShown(_portraitVfxObjects, false);
    const std::size_t stars = heroData ? static_cast<std::size_t>(std::max(heroData->NatStar, 0)) : 0;
    _activePortraitEffect =
        stars > 0 && stars <= _portraitVfxObjects.size() ? _portraitVfxObjects[stars - 1] : Ref<SceneObject>();
    PlayFrom(_portraitAnimator, _portraitSummonAnim, 0, 0);
    _newHeroBanner->SetActive(false);
}

void SummonedHeroResultCell::ShowHero(bool isNew)
{
    SetShown(_activePortraitEffect, true);
    _newHeroBanner->SetActive(isNew);
    PlayFrom(_portraitAnimator, _portraitSummonAnim, 0);
}

void SummonedHeroResultCell::SetToFinalHeroState(bool isDupe)
{
    PlayFrom(_portraitAnimator, _portraitSummonAnim, 1);
    SetShown(_activePortraitEffect, !isDupe);
    _newHeroBanner->SetActive(!isDupe);
}

// --- banners

void HeroBannerInfo::Init(const data::HeroDataT* hero, HeroClicked heroSelected)
{
    _onHeroClicked = std::move(heroSelected);
    if (!hero) hero = Row<SO_HeroData>(_heroId);
    if (!hero) return;
    _heroName->SetText(Translate(hero->Name));
    for (int i = 0; i < std::ssize(_stars); i++) SetShown(_stars[static_cast<std::size_t>(i)], i < hero->NatStar);
}

void HeroBannerInfo::OnClick()
{
    if (_onHeroClicked) _onHeroClicked(_heroId);
}

void BannerDetails::Init()
{
    _bannerName->SetText("Banner Name");
    _bannerDescription->SetText("Description of the banner and the heroes contained within.");
    std::string ends;
    _bannerTimerText->SetText(The<LocalizationService>().GetLocalizedString("Ends", ends)
                                  ? Format(_expirationFormat, ends, "7/30", "24:00")
                                  : "<sprite name=clock> Expiration");
}

void SummoningUnscaledTimeParticle::OnFrame()
{
    const auto* game = ServicesManager::Get<battle::GameController>();
    if (!game || game->State() != battle::GameState::HeroSummoning) return;
    for (const auto& particles : _particleSystems)
        if (particles) particles->Advance(static_cast<float>(MainLoop::UnscaledFrameTime()), Reach::WithChildren);
}
} // namespace collectibles

#pragma once
// Cells for heroes on the classic summoning screens: one for each summoned hero, and the entries of a banner.
//
//     cell->InitWithHeroData(hero, 3, Delegate<void(int)>::To<&SummonResultsScreen::OnPostHeroSelected>(this));
//     cell->ShowHero(true);
#include "ui/heroes/HeroCards.h"

namespace engine
{
class Animator;
class ParticleSystem;
} // namespace engine

class ZorvikText;

namespace collectibles
{
class HeroSummonCard : public heroes::BasicHeroViewModel
{
    REFLECTED(HeroSummonCard)
  public:
    using HeroClicked = Delegate<void(const data::HeroDataT&)>;

    void InitWithHeroData(const data::HeroDataT* hero, HeroClicked heroSelected); // null hides the card

  private:
    void OnClick();

    const data::HeroDataT* _heroData = nullptr;
    HeroClicked _onHeroClicked;
};

class SummonedHeroResultCell : public engine::Component
{
    REFLECTED(SummonedHeroResultCell)
  public:
    using HeroSelected = Delegate<void(int /*index*/)>;

    void InitWithHeroData(const data::HeroDataT* heroData, int index, HeroSelected heroSelected); // ShowHero shows it
    void ShowHero(bool isNew);
    void SetToFinalHeroState(bool isDupe);

  private:
    void OnHeroClicked(const data::HeroDataT&) { _onHeroSelected(_index); }

    Ref<HeroSummonCard> _heroCard;
    Ref<engine::SceneObject> _newHeroBanner;
    Ref<engine::Animator> _portraitAnimator;
    std::vector<Ref<engine::SceneObject>> _portraitVfxObjects; // one for each number of stars
    std::string _portraitSummonAnim = "SummonPortraitFadeIn";

    int _index = 0;
    Ref<engine::SceneObject> _activePortraitEffect;
    HeroSelected _onHeroSelected;
};

class HeroBannerInfo : public engine::Component
{
    REFLECTED(HeroBannerInfo)
  public:
    using HeroClicked = Delegate<void(const std::string& /*hero id*/)>;

    void Init(const data::HeroDataT* hero, HeroClicked heroSelected); // null: the hero named in the template
    const std::string& GetHeroId() const { return _heroId; }

  private:
    void OnClick();

    std::string _heroId;
    std::vector<Ref<engine::SceneObject>> _stars;
    Ref<ZorvikText> _heroName;
    HeroClicked _onHeroClicked;
};

class BannerDetails : public engine::Component
{
    REFLECTED(BannerDetails)
  public:
    void Init();

  private:
    Ref<ZorvikText> _bannerName, _bannerDescription, _bannerTimerText;
    std::string _expirationFormat = "<sprite name=clock>{0} {1} {2} GMT";
};

// Keeps effects moving while the battle is paused for the summoning of a hero.
class SummoningUnscaledTimeParticle : public engine::Component, public engine::IFrameStep
{
    REFLECTED(SummoningUnscaledTimeParticle)
  public:
    void OnFrame() override;

  private:
    std::vector<Ref<engine::ParticleSystem>> _particleSystems;
};
} // namespace collectibles

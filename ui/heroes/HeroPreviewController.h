#pragma once
// Presents a hero that has just been found: the panel slides in beside it, and the stars appear one by one.
//
//     panel->InitWithHeroData(hero, true);              // the panel stays hidden
//     co_await panel->PlayHeroInfoReveal();             // ends when the last star has appeared
//
// The template "panel-hero_preview" contains this component.
#include "battle/hud/HeroInfoViewModel.h"
#include "ui/heroes/HeroRecords.h"

namespace engine
{
class Animator;
}

namespace heroes
{
// Shows a hero in menus: the stats with all bonuses, and what can be improved.
class BarrackHeroInfo : public battle::HeroInfoViewModel
{
    REFLECTED(BarrackHeroInfo)
  public:
    void Show(const HeroRecord& hero);
    void EnableAbilityTooltips(bool enabled);
    bool IsShowing() const { return _isShowing; }

    PROPERTY(std::string, LevelCap) // "/30"
    PROPERTY(std::string, Element)
    PROPERTY(std::string, ElementIcon)
    PROPERTY(std::string, Evolution)
    PROPERTY(std::string, Ascension)
    PROPERTY(std::string, SkillRank)
    PROPERTY(std::string, Rarity)
    PROPERTY(Color, RarityColor, 0, 0, 0, 0)
    PROPERTY(std::string, Cooldown)
    PROPERTY(std::string, CritDamage)
    PROPERTY(std::string, CritRate)
    PROPERTY(std::string, ArmorPierce)
    PROPERTY(std::string, Evasion)
    PROPERTY(std::string, ManaRegen)
    PROPERTY(bool, CanLevelUp)
    PROPERTY(bool, CanEvolve)
    PROPERTY(bool, CanAscend)
    PROPERTY(bool, CanRankUp)

  private:
    void ShowComingTalents(const HeroInstance& hero);

    bool _isShowing = false;
};

// An icon with a number beside it. A tap shows what it means.
class HeroSign : public engine::Component
{
    REFLECTED(HeroSign)

  private:
    void OnTapped();

    std::string _title; // a text key
};

class HeroPreviewController : public engine::Component
{
    REFLECTED(HeroPreviewController)
  public:
    void InitWithHeroData(const HeroRecord& hero, bool animate); // `animate`: hidden until PlayHeroInfoReveal
    void EnableTooltips(bool enabled);
    Task<> PlayHeroInfoReveal();

  private:
    int StarCount() const;

    Ref<BarrackHeroInfo> _displayedHeroInfo;
    Ref<engine::Animator> _contentAnimator;
    std::vector<Ref<engine::Animator>> _starAnimators;
    std::string _heroInfoAnim = "in", _starsAnim = "in"; // states of both animators
    float _starStartDelay = 0.7f, _starAnimDelay = 0.3f; // seconds
    const data::HeroDataT* _heroData = nullptr;
};
} // namespace heroes

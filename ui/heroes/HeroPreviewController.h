#pragma once
// Tells about a hero who has just been found: the panel slides in beside him, and his stars appear one by one.
//
//     panel->InitWithHeroData(hero, true);              // the panel waits, unseen
//     co_await panel->PlayHeroInfoReveal();             // until the last star is there
//
// The template "panel-hero_preview" has one.
#include "battle/hud/HeroInfoViewModel.h"
#include "ui/heroes/HeroRecords.h"

namespace engine
{
class Animator;
}

namespace heroes
{
// All that menus tell of a hero: his numbers with all that adds to them, and what can be improved.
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

// A sign with a number beside it. Who taps it reads what it means.
class HeroSign : public engine::Component
{
    REFLECTED(HeroSign)

  private:
    void OnTapped();

    std::string _title; // a text's id
};

class HeroPreviewController : public engine::Component
{
    REFLECTED(HeroPreviewController)
  public:
    void InitWithHeroData(const HeroRecord& hero, bool animate); // `animate`: the panel waits unseen for its reveal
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

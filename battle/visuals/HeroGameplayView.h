#pragma once
// The view of a hero in a player's team. It exists for the whole battle, whether the hero is on the map or not:
//
//     if (hero->State().CurMp == hero->State().MaxMp) ...
#include "KeltoRules/HeroSnapshot.h"
#include "battle/visuals/UnitGameplayView.h"

namespace data
{
struct HeroDataT;
}

namespace sim
{
struct ActionData;
}

namespace battle
{
struct HeroState : UnitState
{
    const data::HeroDataT* HeroData = nullptr;
    sim::HeroSnapshot Progress; // also has the hero's Id and HeroUniqueId
    int HeroScore = 0;
    data::EntityPlacementFlags PlacementType{};
    sim::PlayerHandle OwningPlayerHandle;
    bool HasAutoAbility = false;
    data::Facing SpawnFacing = data::Facing::WEST;

    int Cost = 0;
    int SellValue = 0;
    float RemainingDeployCDPercent = 0; // from 1 to 0
    float DeployCooldownSecondsRemaining = 0;
    float LastOutOfPlaySeconds = 0; // when the hero was last out of play, in the battle's time

    sim::HeroAbilState AbilState{};
    bool AbilReadyWithTargets = false;
    int CurMp = 0;
    int MaxMp = 0;
    float ManaProgressPercent = 0; // from 0 to 1
    int CurAtk = 0;
    int BoostLevel = 0;
    int VisibleChargeCount = 0;
    int MaxChargeCount = 0;
    int ChargeSlot = 0;
    float TimerPercent = 0; // above 0, a timer is shown in place of the mana
    // A fully charged hero gains no mana.
    bool IsCharged() const { return MaxChargeCount > 0 && VisibleChargeCount >= MaxChargeCount; }
    bool LacksMana() const { return ManaProgressPercent < 1 && VisibleChargeCount == 0; }

    const sim::ActionData* AttackData = nullptr; // attack and ability change while the hero is morphed
    const sim::ActionData* AbilData = nullptr;
    const sim::GridRange* AttackGrid = nullptr;
};

struct HeroViewDeployData
{
    sim::EntityHandle EntityHandle;
    sim::TimeStreamHandle TimeStreamHandle;
    Int2 TileCoord;
    data::Facing SpawnFacing{};
};

class HeroGameplayView : public UnitGameplayView, public IGridViewTargetable
{
  public:
    const HeroState& State() const override { return _state; }

    // --- called by the EntityViewManager: updates from frames, and events
    void SetHeroInPlay(const HeroViewDeployData& deployData);
    void RemoveHeroFromPlay();
    void UpdateInPlayHero(const frames::ClientDeployedHeroStateT& state);
    void UpdateOutOfPlayHero(const frames::ClientUndeployedHeroStateT& state);
    void UpdateProg(int level, int ascension, int evolution, int skill);
    void NotifyActionBindingChanged(data::ActionSlots slot, const std::string& newDataId);
    void OnActionPrep(data::ActionSlots slot);
    void OnActionBuffered(data::ActionSlots slot);
    void OnActionWindup(data::ActionSlots slot);
    void OnActionInterrupted(data::ActionSlots slot);
    void OnTick(float seconds) override;

    // --- while the player drags the hero over the map
    void InitDragView();
    void SetSpawnFacing(data::Facing facing);

    bool ShouldDisplayTimer() const { return State().TimerPercent > 0; }
    bool DeployCooldownReady() const;
    bool NeglectingAbility() const; // the player could use the ability, and doesn't

    // Boosts cost deployment points and make a deployed hero stronger.
    int GetBoostLevel() const { return State().BoostLevel; }
    bool GetBoostLevelMaxed() const;
    int GetBoostCost() const; // 999 if there is no further level
    bool CanAffordBoost() const;
    bool CanBoost() const;
    bool TryBoost(); // returns whether the request was sent

    bool ShouldShowHealthBar() const override;
    bool CanBeSelected() const override; // not while the battle plays itself
    bool CanBePicked() const override;   // not right after being placed
    Vec3 GetPosition() const override { return UnitGameplayView::GetPosition(); }
    data::Facing GetSpawnedFacing() const override { return _state.SpawnFacing; }
    const std::string& GetIdentifier() const override { return _state.Progress.Id.Str(); }
    const sim::GridRange* GetGridCoords() const override { return _state.AttackGrid; }
    const TileView* GetTile() const override;
    bool IsHealer() const override;
    void Dispose() override;

    // --- called by the GameplayEntityViewFactory
    void BindToSim(const sim::HeroSnapshot& hero, sim::PlayerHandle owner, bool hasAutoAbility,
                   const UnitViewBindingData& binding);
    static const sim::ActionData* FindAbility(const sim::HeroSnapshot& hero); // for the hero's skill rank

  private:
    UnitState& ChangedState() override { return _state; }
    void OnUnitDeathInternal(const frames::UnitDestroyedEventDataT& death) override;
    void OnRestartInternal() override;
    void UpdateSkillData();
    void PlayAbilityTellVfx();
    void PlayBoostVfx();

    HeroState _state;
    std::optional<std::uint32_t> _bufferVfxId, _abilityTellVfx;
};
} // namespace battle

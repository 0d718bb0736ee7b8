#pragma once
// What is seen on the battlefield: heroes, enemies, runes and gadgets. A view shows what the frames say of its entity,
// and everybody reads the entity's state from it:
//
//     if (hero->State().CurMp == hero->State().MaxMp) ...
//     target.Init(hero->GetTransformMarker(data::EntityMarkers::Overhead));
//
// Views are components of their objects, so a Ref<HeroGameplayView> or Ref<IEntityView> reads as nothing when they are
// gone. An enemy's view serves one enemy after another: to follow an enemy, keep its handle.
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/HeroSnapshot.h"
#include "KeltoRules/Positions.h"
#include "SimUpdateDataTypes/ClientRecords.h"
#include "ZorvikCore/Event.h"
#include "engine/scene/SceneObject.h"
#include <memory>
#include <optional>

namespace data
{
struct EnemyDataT;
struct GadgetsDataT;
struct HeroDataT;
struct RunesDataT;
} // namespace data

namespace engine
{
class Animator;
}

namespace sim
{
class GridRange;
struct ActionData;
} // namespace sim

namespace battle
{
struct Figure; // battle/visuals/Figure.h
class EntityMaterialController;
class TileView;        // battle/client/LevelMapView.h
class TargetingInfo;   // battle/client/Positions.h
class TransformMarker; // the same

// What a tap can choose.
class ISelectable
{
  public:
    virtual ~ISelectable() = default;
    virtual bool CanBeSelected() const = 0;
    virtual bool CanBePicked() const { return true; }
};

class IEntityView : public sim::IHasTransformInfo, public ISelectable
{
  public:
    virtual engine::SceneObject* GetSceneObject() const = 0;
    virtual sim::EntityHandle EntityHandle() const = 0; // unset while the entity is out of play
    virtual sim::TimeStreamHandle TimestreamHandle() const = 0;
    virtual bool IsInPlay() const = 0;

    // A point on the model; its root if the model lacks this point.
    virtual const TransformMarker& GetTransformMarker(data::EntityMarkers marker) const = 0;

    // Takes the view out of play and out of sight. A second call does nothing.
    virtual void Dispose() = 0;
};

// A view whose range can be shown on the ground.
class IGridViewTargetable : public sim::IHasFacing
{
  public:
    virtual const std::string& GetIdentifier() const = 0;
    virtual const sim::GridRange* GetGridCoords() const = 0; // for a unit that looks north; may be missing
    virtual const TileView* GetTile() const = 0;             // nothing while the unit stands on no tile
    virtual bool IsHealer() const = 0;                       // its attack heals allies
    virtual Vec3 GetPosition() const = 0;
};

// What the frames last said of a unit.
struct UnitState
{
    data::ElementSystemTypes Element{};
    std::string ViewKey; // the address of the view's template
    std::string HitsplatColor;
    Vec3 HpBarScale{1, 1, 1};
    float HpBarYOffset = 0; // how high its bar and texts are
    int CurHp = 0;
    int MaxHp = 0;
    bool IsDead = false;
    bool IsStunned = false;
};

struct HeroState : UnitState
{
    const data::HeroDataT* HeroData = nullptr;
    sim::HeroSnapshot Progress; // with Id and HeroUniqueId
    int HeroScore = 0;
    data::EntityPlacementFlags PlacementType{};
    sim::PlayerHandle OwningPlayerHandle;
    bool HasAutoAbility = false;
    data::Facing SpawnFacing = data::Facing::WEST;

    int Cost = 0;
    int SellValue = 0;
    float RemainingDeployCDPercent = 0; // from 1 to 0
    float DeployCooldownSecondsRemaining = 0;
    float LastOutOfPlaySeconds = 0; // of the battle's time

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

    const sim::ActionData* AttackData = nullptr; // attack and ability change while the hero is morphed
    const sim::ActionData* AbilData = nullptr;
    const sim::GridRange* AttackGrid = nullptr;
};

struct EnemyState : UnitState
{
    const data::EnemyDataT* EnemyData = nullptr;
    std::string EnemyId;
    std::string CreepBuffId1, CreepBuffId2; // empty: none
    data::PathEnum PathId{};
    int SpawnLevel = 0;
    bool UseStallAnim = false;
};

// What a view needs to know of its unit.
struct UnitViewBindingData
{
    std::string TemplateAddress;
    std::string HitSplatColor;
    Vec3 HpBarScale{1, 1, 1};
    float HpBarYOffset = 0;
    data::ElementSystemTypes Element{};
};

class UnitGameplayView : public engine::Component, public IEntityView
{
  public:
    UnitGameplayView();
    ~UnitGameplayView() override;

    virtual const UnitState& State() const = 0;

    // Whether a bar is shown over the unit now.
    virtual bool ShouldShowHealthBar() const = 0;
    float GetOverheadUIOffset() const { return State().HpBarYOffset; }
    TargetingInfo Overhead(Vec3 offset = {}) const; // the place of the unit's bar and texts
    float GetPercentHealth() const;                 // from 0 to 1

    engine::SceneObject* GetSceneObject() const override { return Host(); }
    sim::EntityHandle EntityHandle() const override { return _entity; }
    sim::TimeStreamHandle TimestreamHandle() const override { return _timeStream; }
    bool IsInPlay() const override { return _isInPlay; }
    const TransformMarker& GetTransformMarker(data::EntityMarkers marker) const override;
    Vec3 GetPosition() const override;
    Quat GetRotation() const override; // of the figure
    void Dispose() override;

    // --- from the frames, by the EntityViewManager
    void UpdateInPlayUnit(const frames::ClientCoreUnitStateT& data);

    // --- by the GameplayEntityViewFactory, which tells its views what happens
    void Init(); // once, from the template's UnitViewDataConfig
    void SetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream);
    void OnInvisChanged(bool isInvisible);
    void OnUnitDeath(const frames::UnitDestroyedEventDataT& death);
    void OnRestart();
    void OnSimEnd() { _hasSimEnded = true; }
    void Animate(float seconds);
    void UpdateLook(float seconds); // fades, dissolves and flashes

    EntityMaterialController& MaterialController();
    void SetAnimMorphSpeed(float factor); // the pace of the figure's movements
    const Figure& GetFigure() const { return *_figure; }

  protected:
    virtual UnitState& ChangedState() = 0;
    virtual void OnUnitDeathInternal(const frames::UnitDestroyedEventDataT&) {}
    virtual void OnRestartInternal() {}

    void BindNewUnitView(const UnitViewBindingData& binding);
    void RemoveFromPlay();
    void Turn(const Quat& rotation);

  private:
    void ToggleStunVfx(bool isOn);
    void PlayDeathVfx();
    void HideView();
    void SetParticlesActive(bool isActive);

    std::unique_ptr<Figure> _figure;
    sim::EntityHandle _entity;
    sim::TimeStreamHandle _timeStream;
    bool _isInPlay = false;
    bool _hasSimEnded = false; // no more frames will come
    std::optional<std::uint32_t> _stunVfxId, _invisVfxId;
};

struct HeroViewDeployData
{
    sim::EntityHandle EntityHandle;
    sim::TimeStreamHandle TimeStreamHandle;
    Int2 TileCoord;
    data::Facing SpawnFacing{};
};

// The view of a hero of a team, there for the whole battle, whether he stands on the map or not.
class HeroGameplayView : public UnitGameplayView, public IGridViewTargetable
{
  public:
    const HeroState& State() const override { return _state; }

    // --- from the frames, by the EntityViewManager
    void SetHeroInPlay(const HeroViewDeployData& deployData);
    void RemoveHeroFromPlay();
    void UpdateInPlayHero(const frames::ClientDeployedHeroStateT& state);
    void UpdateOutOfPlayHero(const frames::ClientUndeployedHeroStateT& state);
    void UpdateProg(int level, int ascension, int evolution, int skill);
    void NotifyActionBindingChanged(data::ActionSlots slot, const std::string& newDataId);

    // --- as a picture that the player drags over the map
    void InitDragView();
    void SetSpawnFacing(data::Facing facing);

    bool ShouldDisplayTimer() const { return State().TimerPercent > 0; }
    bool DeployCooldownReady() const;
    bool NeglectingAbility() const; // the player could use the ability, and doesn't

    // Boosts make a deployed hero stronger for deployment points.
    int GetBoostLevel() const { return State().BoostLevel; }
    bool GetBoostLevelMaxed() const;
    int GetBoostCost() const; // 999 where there is no further level
    bool CanAffordBoost() const;
    bool CanBoost() const;
    bool TryBoost(); // whether the simulation was asked for it

    bool ShouldShowHealthBar() const override;
    bool CanBeSelected() const override; // not while the battle plays itself
    bool CanBePicked() const override;   // not right after he was placed
    Vec3 GetPosition() const override { return UnitGameplayView::GetPosition(); }
    data::Facing GetSpawnedFacing() const override { return _state.SpawnFacing; }
    const std::string& GetIdentifier() const override { return _state.Progress.Id.Str(); }
    const sim::GridRange* GetGridCoords() const override { return _state.AttackGrid; }
    const TileView* GetTile() const override;
    bool IsHealer() const override;
    void Dispose() override;

    // --- by the GameplayEntityViewFactory
    void BindToSim(const sim::HeroSnapshot& hero, sim::PlayerHandle owner, bool hasAutoAbility,
                   const UnitViewBindingData& binding);
    static const sim::ActionData* FindAbility(const sim::HeroSnapshot& hero); // at his skill rank
    void OnActionPrep(data::ActionSlots slot);
    void OnActionBuffered(data::ActionSlots slot);
    void OnActionWindup(data::ActionSlots slot);
    void OnActionInterrupted(data::ActionSlots slot);
    void OnTick(float seconds);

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

// The view of an enemy while it lives; then the view serves another enemy.
class EnemyGameplayView : public UnitGameplayView
{
  public:
    const EnemyState& State() const override { return _state; }
    bool ShouldShowHealthBar() const override;
    bool CanBeSelected() const override { return true; }

    // For the GameplayEntityViewFactory.
    void BindEnemyView(const frames::EnemySpawnInitDataT& spawned, const data::EnemyDataT& enemy,
                       const UnitViewBindingData& binding);

  private:
    UnitState& ChangedState() override { return _state; }
    void OnUnitDeathInternal(const frames::UnitDestroyedEventDataT& death) override;

    EnemyState _state;
};

// The view of an entity that keeps its tile for the whole battle.
class TileObjectView : public engine::Component, public IEntityView
{
  public:
    TileObjectView();
    ~TileObjectView() override;

    engine::SceneObject* GetSceneObject() const override { return Host(); }
    sim::EntityHandle EntityHandle() const override { return _entity; }
    sim::TimeStreamHandle TimestreamHandle() const override { return _timeStream; }
    bool IsInPlay() const override { return _isInPlay; }
    const TransformMarker& GetTransformMarker(data::EntityMarkers) const override { return *_marker; }
    Vec3 GetPosition() const override;
    Quat GetRotation() const override;
    bool CanBeSelected() const override { return true; }
    void Dispose() override;

    void OnCreated() override;

  protected:
    void StandOn(const TileView& tile);
    void SetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream);

    const TileView* _tile = nullptr;
    std::unique_ptr<TransformMarker> _marker;
    sim::EntityHandle _entity;
    sim::TimeStreamHandle _timeStream;
    bool _isInPlay = false;
};

// The view of a rune: only its effect is seen.
class RuneView : public TileObjectView
{
  public:
    void InitNewRune(const TileView& tile, const data::RunesDataT& rune);
    void SetNewRuneInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream);

    const TileView* GetTile() const { return _tile; }
    const data::RunesDataT* RuneData() const { return _rune; }

    void Dispose() override;

  private:
    const data::RunesDataT* _rune = nullptr;
};

// The view of a gadget, a component of the gadget's template.
class GadgetView : public TileObjectView, public IGridViewTargetable
{
    REFLECTED(GadgetView)
  public:
    void InitNewGadget(const TileView& tile, const data::GadgetsDataT& gadget);
    void SetNewGadgetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream);
    void UpdateGadget(sim::GadgetViewActionState actionState, float cooldownPercent);

    const data::GadgetsDataT* GadgetData() const { return _gadget; }
    const sim::ActionData* ActionData() const { return _actionData; }
    sim::GadgetViewActionState ActionState() const { return _actionState; }
    float ActionCooldownProgressPercent() const { return _cooldownPercent; } // 1: ready
    int CpCost() const { return _cpCost; }                                   // deployment points

    Vec3 GetPosition() const override { return TileObjectView::GetPosition(); }
    data::Facing GetSpawnedFacing() const override { return data::Facing::NORTH; }
    const std::string& GetIdentifier() const override;
    const sim::GridRange* GetGridCoords() const override { return _grid; }
    const TileView* GetTile() const override { return _tile; }
    bool IsHealer() const override { return false; }

  private:
    Ref<engine::Animator> _animator; // with the state "activate" and the flag "cd_ready"
    const data::GadgetsDataT* _gadget = nullptr;
    const sim::ActionData* _actionData = nullptr;
    const sim::GridRange* _grid = nullptr;
    sim::GadgetViewActionState _actionState{};
    float _cooldownPercent = 0;
    int _cpCost = 0;
};

// A unit was stunned, or can act again.
struct ClientUnitStunStatusChanged : Event<ClientUnitStunStatusChanged, UnitGameplayView&>
{
};
} // namespace battle

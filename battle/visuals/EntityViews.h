#pragma once
// Who and what is seen on the battlefield: heroes, enemies, runes and gadgets. A view shows what the frames say of its
// entity, and is where everybody reads it:
//
//     if (hero->State().CurMp == hero->State().MaxMp) ...
//     target.Init(hero->GetTransformMarker(data::EntityMarkers::Overhead));
//
// Views are components of their objects, so a Ref<HeroGameplayView> or Ref<IEntityView> reads as nothing when they are
// gone. Enemies' views serve one enemy after another: whoever means the enemy keeps its handle.
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/HeroSnapshot.h"
#include "KeltoRules/Positions.h"
#include "SimUpdateDataTypes/ClientRecords.h"
#include "ZorvikCore/Event.h"
#include "engine/scene/SceneObject.h"

namespace data
{
struct EnemyDataT;
struct GadgetsDataT;
struct HeroDataT;
struct RunesDataT;
} // namespace data

namespace sim
{
class GridRange;
struct ActionData;
} // namespace sim

namespace battle
{
class TileView;        // battle/client/LevelMapView.h
class TransformMarker; // battle/client/Positions.h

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
    virtual sim::EntityHandle EntityHandle() const = 0; // unset while it is out of play
    virtual sim::TimeStreamHandle TimestreamHandle() const = 0;
    virtual bool IsInPlay() const = 0;

    // A point on the model. One that it lacks is its root.
    virtual const TransformMarker& GetTransformMarker(data::EntityMarkers marker) const = 0;

    // Out of play and out of sight. Does nothing the second time.
    virtual void Dispose() = 0;
};

// Whose range can be shown on the ground.
class IGridViewTargetable : public sim::IHasFacing
{
  public:
    virtual const std::string& GetIdentifier() const = 0;
    virtual const sim::GridRange* GetGridCoords() const = 0; // for one who looks north; may be missing
    virtual const TileView* GetTile() const = 0;             // nothing while it stands on none
    virtual bool IsHealer() const = 0;                       // its attack is for allies
    virtual Vec3 GetPosition() const = 0;
};

// What the frames last said of a unit.
struct UnitState
{
    data::ElementSystemTypes Element{};
    std::string ViewKey; // the address of its template
    std::string HitsplatColor;
    Vec3 HpBarScale{1, 1, 1};
    float HpBarYOffset = 0; // where what hangs over it has its place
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
    float TimerPercent = 0; // above 0 it is shown in place of the mana

    const sim::ActionData* AttackData = nullptr; // these change while the hero is morphed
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

class UnitGameplayView : public engine::Component, public IEntityView
{
  public:
    virtual const UnitState& State() const = 0;

    // Whether a bar belongs over it now.
    virtual bool ShouldShowHealthBar() const = 0;
    float GetOverheadUIOffset() const { return State().HpBarYOffset; }
    float GetPercentHealth() const; // from 0 to 1

    virtual void UpdateInPlayUnit(const frames::ClientCoreUnitStateT& data) = 0; // for each frame that is applied
};

struct HeroViewDeployData
{
    sim::EntityHandle EntityHandle;
    sim::TimeStreamHandle TimeStreamHandle;
    Int2 TileCoord;
    data::Facing SpawnFacing{};
};

// One for each hero of a team for the whole battle, whether he stands on the map or not.
class HeroGameplayView : public UnitGameplayView, public IGridViewTargetable
{
  public:
    const HeroState& State() const override = 0;

    // From the frames, by the client's manager of views.
    virtual void SetHeroInPlay(const HeroViewDeployData& deployData) = 0;
    virtual void RemoveHeroFromPlay() = 0;
    virtual void UpdateInPlayHero(const frames::ClientDeployedHeroStateT& state) = 0;
    virtual void UpdateOutOfPlayHero(const frames::ClientUndeployedHeroStateT& state) = 0;
    virtual void UpdateProg(int level, int ascension, int evolution, int skill) = 0;
    virtual void NotifyActionBindingChanged(data::ActionSlots slot, const std::string& newDataId) = 0;

    // As a picture that the player drags over the map.
    virtual void InitDragView() = 0;
    virtual void SetSpawnFacing(data::Facing facing) = 0;

    bool ShouldDisplayTimer() const { return State().TimerPercent > 0; }
    bool DeployCooldownReady() const;
    bool NeglectingAbility() const; // the player could use it, and doesn't

    // Boosts make a deployed hero stronger for deployment points.
    int GetBoostLevel() const { return State().BoostLevel; }
    bool GetBoostLevelMaxed() const;
    int GetBoostCost() const; // 999 where there is no further level
    bool CanAffordBoost() const;
    bool CanBoost() const;
    bool TryBoost(); // whether it was asked for

    Vec3 GetPosition() const override = 0;
};

// From its birth to its end; then the view is somebody else's.
class EnemyGameplayView : public UnitGameplayView
{
  public:
    const EnemyState& State() const override = 0;
};

class RuneView : public engine::Component, public IEntityView
{
  public:
    virtual void InitNewRune(const TileView& tile, const data::RunesDataT& rune) = 0;
    virtual void SetNewRuneInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream) = 0;

    virtual const TileView* GetTile() const = 0;
    virtual const data::RunesDataT* RuneData() const = 0;
};

class GadgetView : public engine::Component, public IEntityView, public IGridViewTargetable
{
  public:
    virtual void InitNewGadget(const TileView& tile, const data::GadgetsDataT& gadget) = 0;
    virtual void SetNewGadgetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream) = 0;
    virtual void UpdateGadget(sim::GadgetViewActionState actionState, float cooldownPercent) = 0;

    virtual const data::GadgetsDataT* GadgetData() const = 0;
    virtual const sim::ActionData* ActionData() const = 0;
    virtual sim::GadgetViewActionState ActionState() const = 0;
    virtual float ActionCooldownProgressPercent() const = 0; // 1: ready
    virtual int CpCost() const = 0;                          // deployment points

    Vec3 GetPosition() const override = 0;
};

// A unit that can't act begins or ends to be so.
struct ClientUnitStunStatusChanged : Event<ClientUnitStunStatusChanged, UnitGameplayView&>
{
};
} // namespace battle

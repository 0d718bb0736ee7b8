#pragma once
// Interfaces of everything visible on the battlefield: heroes, enemies, runes and gadgets. Views are components of
// their objects, so a Ref<IEntityView> becomes null when they are gone.
//
//     target.Init(view->GetTransformMarker(data::EntityMarkers::Overhead));
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/Handles.h"
#include "KeltoRules/Positions.h"
#include "ZorvikCore/Vectors.h"

namespace engine
{
class SceneObject;
}

namespace sim
{
class GridRange;
}

namespace battle
{
class TileView;        // battle/visuals/LevelMapView.h
class TransformMarker; // battle/client/Positions.h

// Something that a tap can select.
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

    // Returns a point on the model, or its root if the model lacks this point.
    virtual const TransformMarker& GetTransformMarker(data::EntityMarkers marker) const = 0;

    // Takes the view out of play and out of sight. A second call does nothing.
    virtual void Dispose() = 0;
};

// A view whose range can be shown on the ground.
class IGridViewTargetable : public sim::IHasFacing
{
  public:
    virtual const std::string& GetIdentifier() const = 0;
    virtual const sim::GridRange* GetGridCoords() const = 0; // for a unit that looks north; may be null
    virtual const TileView* GetTile() const = 0;             // null while the unit stands on no tile
    virtual bool IsHealer() const = 0;                       // its attack heals allies
    virtual Vec3 GetPosition() const = 0;
};
} // namespace battle

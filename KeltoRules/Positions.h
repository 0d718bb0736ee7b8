#pragma once
// Interfaces for everything that has a position on the battlefield: units, projectiles and tiles in the simulation,
// views and their bones in the client. The spawned facing of a hero is the direction in which it was placed: north,
// east, south or west.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Vectors.h"

namespace sim
{
class IHasPosition
{
  public:
    virtual ~IHasPosition() = default;
    virtual Vec3 GetPosition() const = 0; // y is height; a tile is 1 wide
};

class IHasRotation
{
  public:
    virtual ~IHasRotation() = default;
    virtual Quat GetRotation() const = 0;
};

class IHasTransformInfo : public IHasPosition, public IHasRotation
{
};

class IHasFacing
{
  public:
    virtual ~IHasFacing() = default;
    virtual data::Facing GetSpawnedFacing() const = 0;
};
} // namespace sim

#pragma once
// Whatever has a place on the battlefield: units, projectiles and tiles of the simulation, views and their bones in the
// client. Heroes look north, east, south or west, from the moment when they are placed.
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

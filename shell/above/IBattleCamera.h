#pragma once

namespace engine
{
class Camera;
}

// Gives the quality settings access to the camera that shows the battle.
class IBattleCamera
{
  public:
    virtual ~IBattleCamera() = default;
    virtual engine::Camera* GetCamera() const = 0; // null outside of battles
};

#pragma once

namespace engine
{
class Camera;
}

// The camera that shows the battle, for who decides how much it draws.
class IBattleCamera
{
  public:
    virtual ~IBattleCamera() = default;
    virtual engine::Camera* GetCamera() const = 0; // nothing outside of battles
};

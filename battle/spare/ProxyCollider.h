#pragma once
// Tracks which other colliders touch the collider of this object, and reports when they enter and exit.
//
//     auto* near = object->Add<ProxyCollider>();
//     near->SetCollisionMask(GameLayers::TargetableMask());
//     near->OnColliderEnter = {this, [this](engine::Collider& other) { ... }};
#include "ZorvikCore/Delegate.h"
#include "engine/world/Picking.h"

namespace battle
{
enum class ProxyColliderShapes
{
    Box,
    Cylinder
};

class ProxyCollider : public engine::Component, public engine::IFrameStep
{
    REFLECTED(ProxyCollider)
  public:
    Delegate<void(engine::Collider&)> OnColliderEnter, OnColliderExit;

    void SetShape(ProxyColliderShapes shape) { _shape = shape; }
    void SetCollisionMask(int layers) { _mask = layers; } // the layers whose colliders are reported
    void SetLayer(int layer) { Host()->SetLayer(layer); }

    engine::Collider* Collider() const { return Host()->Get<engine::Collider>(); }
    Vec3 GetCenter() const;
    const std::vector<Ref<engine::Collider>>& GetOverlaps() const { return _overlaps; } // contains each one once

    int CheckOverlap();      // how many colliders touch it now, on any layer
    void RecollectTargets(); // reports all touching colliders again
    void ReleaseCollider(engine::Collider& other);

    void OnFrame() override;

  private:
    void Enter(engine::Collider& other);
    void Exit(std::size_t index);

    ProxyColliderShapes _shape = ProxyColliderShapes::Box;
    int _mask = engine::Layers::All;
    std::vector<Ref<engine::Collider>> _overlaps;
    std::vector<Ref<engine::Collider>> _found; // what the last check has found
};
} // namespace battle

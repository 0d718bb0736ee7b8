#pragma once
// Knows who touches its object's collider, and tells who comes and who goes.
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
    void SetCollisionMask(int layers) { _mask = layers; } // of all whom it heeds
    void SetLayer(int layer) { Host()->SetLayer(layer); }

    engine::Collider* Collider() const { return Host()->Get<engine::Collider>(); }
    Vec3 GetCenter() const;
    const std::vector<Ref<engine::Collider>>& GetOverlaps() const { return _overlaps; } // each once

    int CheckOverlap();      // how many touch it now, whoever they are
    void RecollectTargets(); // tells of all of them again
    void ReleaseCollider(engine::Collider& other);

    void OnFrame() override;

  private:
    void Enter(engine::Collider& other);
    void Exit(std::size_t index);

    ProxyColliderShapes _shape = ProxyColliderShapes::Box;
    int _mask = engine::Layers::All;
    std::vector<Ref<engine::Collider>> _overlaps;
    std::vector<Ref<engine::Collider>> _found; // by the last check
};
} // namespace battle

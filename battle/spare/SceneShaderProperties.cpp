#include "engine/scene/Engine.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/World.h"

namespace battle
{
// Sets the wind and the light of the whole landscape. The light goes out when this object is disabled.
class SceneShaderProperties : public engine::Component
{
    REFLECTED(SceneShaderProperties)
  public:
    void OnEnabled() override { SetProperties(); }
    void OnDisabled() override { ResetProperties(); }
    void SetProperties() const;
    void ResetProperties() const;

  private:
    Ref<engine::SceneObject> _windDirection;      // null: this object's own direction
    Ref<engine::SceneObject> _fakeLightDirection; // null: from above
    Color _fakeLightColor{0, 0, 0, 1};
};

REFLECT(SceneShaderProperties, engine::Component, Field(_windDirection), Field(_fakeLightDirection),
        Field(_fakeLightColor))

void SceneShaderProperties::SetProperties() const
{
    const engine::SceneObject* wind = _windDirection ? _windDirection.Get() : Host();
    const Vec3 light = _fakeLightDirection ? _fakeLightDirection->Rotation() * Vec3{0, 0, 1} : Vec3{0, -1, 0};
    engine::Values& globals = engine::Engine::Current()->Part<engine::World>().Globals();
    globals.Set("_DirectionalWindMatrix", wind->WorldMatrix());
    globals.Set("_FakeLightDir", engine::Vec4{light.x, light.y, light.z, 0});
    globals.Set("_FakeLightColor", _fakeLightColor);
}

void SceneShaderProperties::ResetProperties() const
{
    engine::Engine::Current()->Part<engine::World>().Globals().Set("_FakeLightColor", Color{0, 0, 0, 1});
}
} // namespace battle

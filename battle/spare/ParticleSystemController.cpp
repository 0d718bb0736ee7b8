#include "engine/effects/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "shell/QualitySettingsService.h"

namespace battle
{
// Particles that are removed on weak devices.
class ParticleSystemController : public engine::Component
{
    REFLECTED(ParticleSystemController)
  public:
    void OnCreated() override { InitForCurrentGraphicsQualityLevel(); }
    void InitForCurrentGraphicsQualityLevel();

  private:
    std::vector<Ref<engine::ParticleSystem>> _optionalParticleSystemRoots;
};

REFLECT(ParticleSystemController, engine::Component, Field(_optionalParticleSystemRoots))

void ParticleSystemController::InitForCurrentGraphicsQualityLevel()
{
    if (QualitySettingsService::AllowOptionalVFXForCurrentQualityLevel()) return;
    for (const auto& particles : std::exchange(_optionalParticleSystemRoots, {}))
        if (particles) Destroy(particles->Host());
}
} // namespace battle

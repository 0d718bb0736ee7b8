#include "battle/hud/RunningBattle.h"
#include "battle/visuals/CombatFloatyService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "engine/world/Camera.h"

namespace battle
{
bool Battle::IsLocalPlayers(const HeroGameplayView& hero)
{
    return IsLocalPlayer(hero.State().OwningPlayerHandle);
}

IEntityView* Battle::Entity(sim::EntityHandle handle)
{
    return handle.IsValid() ? View().GetEntityViewManager().TryGetEntityView(handle) : nullptr;
}

bool Battle::InActionCamState()
{
    return The<GameplayCameraService>().InActionCamState();
}

void Battle::PlaceOver(engine::SceneObject& widget, Vec3 world, float sideRoom)
{
    const engine::Camera* camera = The<GameplayCameraService>().LevelMainCamera();
    const auto* canvas = widget.GetInParents<engine::Canvas>();
    if (!camera || !canvas) return;
    const Vec3 screen = camera->ToScreen(world);
    const Vec3 place = canvas->Outermost().FromScreen({screen.x, screen.y});
    widget.SetPosition({place.x, place.y, widget.Position().z});
    if (sideRoom <= 0) return;
    const float most = std::max(0.f, canvas->Outermost().Host()->LocalRect().width / 2 - sideRoom);
    const Vec3 local = widget.LocalPosition();
    widget.SetLocalPosition({std::clamp(local.x, -most, most), local.y, local.z});
}

void Battle::Tell(Tag anchor, const char* textId)
{
    The<CombatFloatyService>().Tell(anchor, textId);
}
} // namespace battle

#include "battle/hud/RunningBattle.h"
#include "battle/visuals/CombatFloatyService.h"
#include "battle/visuals/EntityViews.h"
#include "battle/visuals/GameplayCameraService.h"

namespace battle
{
bool Battle::IsLocalPlayers(const HeroGameplayView& hero)
{
    return IsLocalPlayer(hero.State().OwningPlayerHandle);
}

IEntityView* Battle::Entity(sim::EntityHandle handle)
{
    return View() && handle.IsValid() ? View()->GetEntityViewManager().TryGetEntityView(handle) : nullptr;
}

bool Battle::InActionCamState()
{
    const auto* camera = ServicesManager::Get<GameplayCameraService>();
    return camera && camera->InActionCamState();
}

void Battle::Refuse(Tag anchor, const char* textId)
{
    if (auto* texts = ServicesManager::Get<CombatFloatyService>())
        texts->ShowForTag({anchor}, FloatyStyle::NormalStatic, textId, {.size = 25, .lifetime = 7});
}
} // namespace battle

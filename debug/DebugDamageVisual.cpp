#include "debug/DebugDamageVisual.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/assets/Template.h"
#include "services/GameDefs.h"
#include "toolkit/ui/Resources.h"

namespace debug
{
REFLECT(DebugDamageVisual, engine::Component)

static Task<> ShowTemplate(std::string address, Vec3 pos, Vec3 scale, float dur)
{
    const auto marker = co_await LoadToGroup<engine::Template>(address, "main_combat");
    if (marker) engine::Copy(*marker->Root())->Need<DebugDamageVisual>().Show(pos, scale, dur);
}

Task<> DebugDamageVisual::ShowBox(Vec3 pos, Vec3 scale, float dur)
{
    return ShowTemplate(SO_GameDefs::Current().DEBUG_DAMAGE_BOX_VISUAL, pos, scale, dur);
}

Task<> DebugDamageVisual::ShowSphere(Vec3 pos, Vec3 scale, float dur)
{
    return ShowTemplate(SO_GameDefs::Current().DEBUG_DAMAGE_RADIUS_VISUAL, pos, scale, dur);
}

void DebugDamageVisual::Show(Vec3 pos, Vec3 scale, float dur)
{
    Host()->SetPosition(pos);
    Host()->SetLocalScale(scale);
    _showStartTime = MainLoop::GameTime();
    _dur = dur;
    Host()->SetActive(true);
}

void DebugDamageVisual::OnFrame()
{
    if (MainLoop::GameTime() > _showStartTime + _dur) Destroy(Host());
}

static Task<> MarkArea(int x, int z, int size)
{
    const auto width = static_cast<float>(size);
    return DebugDamageVisual::ShowSphere({static_cast<float>(x), 0, static_cast<float>(z)}, {width, 1, width}, 5);
}

static const DebugCommand markArea{
    "Mark Area", "Format is 'x z size', from the middle of the battlefield. Shows for five seconds how far it reaches.",
    &MarkArea};
} // namespace debug

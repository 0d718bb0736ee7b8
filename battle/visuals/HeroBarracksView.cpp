#include "battle/visuals/HeroBarracksView.h"
#include "ZorvikCore/MainLoop.h"

namespace battle
{
REFLECT(HeroBarracksView, engine::Component)

void HeroBarracksView::Init()
{
    const auto* config = Host()->Get<UnitViewDataConfig>();
    if (!config) return;
    _figure = std::make_unique<Figure>(*config);
    _fidgetController = std::make_unique<FidgetController>(_figure->animator);
    Host()->SetLocalRotation(Quat::FromEulerDegrees(config->_viewerRotationOffset));
    PlayBarracksIdle();
}

void HeroBarracksView::Play(engine::NameHash state)
{
    if (_figure) _figure->animator.PlayAnimation(state, 0);
}

void HeroBarracksView::PlayBarracksIdle()
{
    Play("barracks_idle");
}

void HeroBarracksView::PlaySummoningAnim()
{
    Play("deploy_barracks");
}

void HeroBarracksView::PlayLevelUpAnim()
{
    Play("hvlevelupascension1a");
}

const TransformMarker& HeroBarracksView::GetTransformMarker(data::EntityMarkers marker) const
{
    return _figure->bones.GetEntityMarker(marker);
}

void HeroBarracksView::OnFrame()
{
    if (!_figure) return;
    const auto seconds = static_cast<float>(MainLoop::FrameTime());
    _fidgetController->UpdateActivity(seconds);
    if (_figure->animator.IsInState("battle_idle")) PlayBarracksIdle(); // all battle animations end in this state
    _figure->animator.Update(seconds);
}

// Markers follow the hero's bones again while it is visible.
void HeroBarracksView::OnEnabled()
{
    if (_figure) _figure->bones.EnterPlay();
}

void HeroBarracksView::OnDisabled()
{
    if (_figure) _figure->bones.ExitPlay();
}
} // namespace battle

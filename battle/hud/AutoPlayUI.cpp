#include "battle/hud/AutoPlayUI.h"
#include "battle/game/AutoPlayService.h"
#include "battle/hud/RunningBattle.h"
#include "engine/motion/Animator.h"
#include "toolkit/ui/ZorvikButton.h"

namespace battle
{
REFLECT(AutoPlayUI, engine::Component, Method(TakeCommand), Field(_runningNormalObject),
        Field(_divergenceWarningObject))

void AutoPlayUI::OnCreated()
{
    SetDivergenceState(false);
    ClientLevelRestartEvent::RegisterListener<&AutoPlayUI::OnLevelRestarted>(this);
}

void AutoPlayUI::OnFrame()
{
    if (!_hasDiverged && The<AutoPlayService>().AutoPlayHasDiverged()) SetDivergenceState(true);
}

void AutoPlayUI::SetDivergenceState(bool hasDiverged)
{
    _hasDiverged = hasDiverged;
    _runningNormalObject->SetActive(!hasDiverged);
    _divergenceWarningObject->SetActive(hasDiverged);
}

void AutoPlayUI::TakeCommand()
{
    The<AutoPlayService>().TakeControl();
    Play("footer_out");
}

void AutoPlayUI::OnLevelRestarted(const frames::LevelRestartEventDataT&)
{
    SetDivergenceState(false);
    if (!Battle::Game().GameStartedAsAuto()) return;
    Host()->SetActive(true);
    Play("footer_in");
}

void AutoPlayUI::Play(const char* state) const
{
    if (auto* animator = Host()->Get<engine::Animator>()) animator->Play(state);
}
} // namespace battle

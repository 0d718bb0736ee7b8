#include "battle/hud/BattleGauges.h"
#include "ZorvikCore/Format.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/RunningBattle.h"
#include "engine/ui/Controls.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikText.h"

namespace battle
{
using namespace GameEvents;

REFLECT(BaseHealthUI, engine::Component, Field(_display), Field(_healthSymbol), Field(_slider), Field(_particlesRoot),
        Field(_isLocalPlayer))
REFLECT(EnemyProgressUI, engine::Component, Field(_display), Field(_slider))

static void Show(const Ref<engine::Slider>& slider, int part, int whole)
{
    if (slider) slider->SetValueSilently(whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0);
}

// --- a kelto

void BaseHealthUI::OnStarted()
{
    ClientPlayerViewInitialized::RegisterListener<&BaseHealthUI::OnPlayerViewInit>(this);
    ClientPlayerHealthChanged::RegisterListener<&BaseHealthUI::OnPlayerHealthChanged>(this);
    ClientLevelRestartEvent::RegisterListener<&BaseHealthUI::OnRestart>(this);
    Init();
}

void BaseHealthUI::Init()
{
    ShowHit(false);
    const PlayerView* player = _isLocalPlayer ? Battle::LocalPlayer() : Battle::Opponent();
    const GameplayLevelData* level = Battle::Level();
    if (!player || !level) return;
    _startingHealth = level->StartingHealth(player->PlayerIndex());
    UpdateDisplay(_startingHealth);
}

void BaseHealthUI::UpdateDisplay(int health)
{
    if (_display) _display->SetText(Format("{0} {1}", health, Translate(_healthSymbol)));
    Show(_slider, health, _startingHealth);
}

void BaseHealthUI::ShowHit(bool isShown)
{
    if (!_particlesRoot) return;
    _particlesRoot->SetActive(false); // restarts the effect
    _particlesRoot->SetActive(isShown);
}

void BaseHealthUI::OnPlayerViewInit(PlayerView& player)
{
    if (player.IsLocalPlayer() == _isLocalPlayer) Init();
}

void BaseHealthUI::OnPlayerHealthChanged(PlayerView& player, int before)
{
    if (player.IsLocalPlayer() != _isLocalPlayer) return;
    if (player.Health() < before) ShowHit(true);
    UpdateDisplay(player.Health());
}

// --- the enemies

void EnemyProgressUI::OnStarted()
{
    Init();
    ClientUnitDestroyedEvent::RegisterListener<&EnemyProgressUI::OnKilledEnemyCountChanged>(this);
    ClientLevelRestartEvent::RegisterListener<&EnemyProgressUI::OnLevelRestart>(this);
}

void EnemyProgressUI::Init()
{
    _remainingEnemies = Battle::View().GetCombatStats().GetTotalEnemyCount();
    UpdateDisplay();
}

void EnemyProgressUI::UpdateDisplay()
{
    const int total = Battle::View().GetCombatStats().GetTotalEnemyCount();
    _display->SetText(Format("{0} / {1}", _remainingEnemies, total));
    Show(_slider, _remainingEnemies, total);
}

void EnemyProgressUI::OnKilledEnemyCountChanged(const frames::UnitDestroyedEventDataT& destroyed)
{
    using frames::DestroyType;
    if (destroyed.DestroyType != DestroyType::KilledInCombat && destroyed.DestroyType != DestroyType::Leaked) return;
    if (!Battle::View().GetEntityViewManager().TryGetEnemyView(destroyed.DestroyedEntityHandle)) return;
    _remainingEnemies = std::max(0, _remainingEnemies - 1);
    UpdateDisplay();
}
} // namespace battle

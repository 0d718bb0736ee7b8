#include "battle/hud/CurrencyUI.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/above/Contingencies.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/LevelScreen.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/CombatFloatyService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "engine/ui/Image.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikText.h"

namespace battle
{
using namespace GameEvents;

REFLECT(CurrencyUI, engine::Component, Field(_display), Field(_gainCurrencyVfx), Field(_progressFill),
        Field(_currencySymbol))
REFLECT(HeroLimitUI, engine::Component, Field(_display), Field(_underLimitColor), Field(_overLimitColor))

// --- points

void CurrencyUI::OnCreated()
{
    OnLevelScreenBegin::RegisterListener<&CurrencyUI::Init>(this);
    ClientLevelRestartEvent::RegisterListener<&CurrencyUI::OnLevelRestarted>(this);
    ClientPlayerDeployPointsChanged::RegisterListener<&CurrencyUI::OnDeploymentPointsChanged>(this);
    ClientDeploymentPointsSourcedEvent::RegisterListener<&CurrencyUI::OnPointsSourced>(this);
    SimTimeDeltaEvent::RegisterListener<&CurrencyUI::OnSimTimeStream>(this);
    OnDeploymentPointsAnimate::RegisterListener<&CurrencyUI::OnAnimateCurrency>(this);
    _gainCurrencyVfx->SetActive(false);
}

void CurrencyUI::Init()
{
    _progressFill->SetFillAmount(0);
    _lastDisplayedValue = -1;
    UpdateDisplay();
    The<GameplayCameraService>().SetPointsCounter(Host()); // coins fly here
}

void CurrencyUI::UpdateDisplay()
{
    const PlayerView* player = Battle::LocalPlayer();
    const GameplayLevelData* level = Battle::Level();
    const bool isFirst = _lastDisplayedValue < 0;
    if (!player || !level || (!isFirst && !Battle::Game().GameIsRunning())) return;
    const int points = player->DeploymentCurrency();
    if (std::exchange(_lastDisplayedValue, points) == points) return;
    _display->SetText(points < level->CurrencyCap()
                          ? Format("{0}{1}", _currencySymbol, points)
                          : Format("<color=#EE4545>{0}{1}<size=50%> MAX</size></color>", _currencySymbol, points));
}

void CurrencyUI::OnDeploymentPointsChanged(PlayerView& player)
{
    if (!player.IsLocalPlayer()) return;
    if (const auto* screen = dynamic_cast<LevelScreen*>(The<ScreenDirector>().GetCurrentScreen()))
        TutorialEvents::Contingency::DeploymentPointsReached::Fire(player.DeploymentCurrency(),
                                                                   screen->CountDeployableHeroes().deployable > 0);
    UpdateDisplay();
}

void CurrencyUI::OnSimTimeStream(float)
{
    const PlayerView* player = Battle::LocalPlayer();
    if (player && Battle::View().GetCombatStats().WavesStarted())
        _progressFill->SetFillAmount(player->PercentToNextDeploymentCurrency());
}

void CurrencyUI::OnPointsSourced(const frames::DeploymentPointsSourcedEventDataT& points)
{
    if (!Battle::IsLocalPlayer(points.PlayerHandle) || points.Increment == 0 ||
        points.Source == frames::DeploymentPointSource::Uncategorized)
        return;
    The<CombatFloatyService>().RequestUI(FloatyStyle::Battle, Translate("floaty_cp_reward", points.Increment), *Host(),
                                         {.offset = {0, 90}, .size = 50, .lifetime = 1, .scale = 0.8f});
}

void CurrencyUI::OnAnimateCurrency()
{
    ShowGain().Forget();
}

Task<> CurrencyUI::ShowGain()
{
    _gainCurrencyVfx->SetActive(false); // restarts the effect
    _gainCurrencyVfx->SetActive(true);
    const auto turn = _gains.Next();
    co_await Delay(1);
    if (turn.IsLatest()) _gainCurrencyVfx->SetActive(false);
}

// --- the hero limit

void HeroLimitUI::OnCreated()
{
    OnLevelScreenBegin::RegisterListener<&HeroLimitUI::UpdateDisplay>(this);
    ClientLevelRestartEvent::RegisterListener<&HeroLimitUI::OnLevelRestarted>(this);
    ClientPlayerHeroDeployCountChanged::RegisterListener<&HeroLimitUI::OnPlayerChanged>(this);
    ClientPlayerHeroCapChanged::RegisterListener<&HeroLimitUI::OnPlayerChanged>(this);
}

void HeroLimitUI::UpdateDisplay()
{
    const PlayerView* player = Battle::LocalPlayer();
    if (!player) return;
    _display->SetText(Translate("hero_limit", player->DeployedHeroCount(), player->DeploymentCap()));
    _display->SetColor(player->IsDeployCapped() ? _overLimitColor : _underLimitColor);
}
} // namespace battle

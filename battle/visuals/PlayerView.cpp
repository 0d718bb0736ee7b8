#include "battle/visuals/PlayerView.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/GameEvents.h"
#include "battle/client/SimInputService.h"
#include "battle/visuals/GameplayEntityViewFactory.h"
#include "battle/visuals/SimViewService.h"

namespace battle
{
static constexpr int maxChargesWithProgress = 3; // with this many, no bar towards the next one is shown

PlayerView::PlayerView(const sim::SimInitResultPlayerData& data, const std::string& levelId, bool considerFirstClear,
                       bool isLocalPlayer)
    : _handle(data.playerHandle), _playerIndex(data.playerIndex), _playerId(data.playerId), _aiLogicId(data.aiLogicId),
      _isLocalPlayer(isLocalPlayer)
{
    SetDeployedHeroCount(0);
    const auto& abGameData = The<AbGameDataService>();
    if (const auto level = LevelUtility::GetGameplayLevelData(levelId, abGameData, true))
    {
        SetDeploymentCurrency(level->StartingCurrency(_playerIndex));
        SetDeploymentCap(sim::PlayerUtility::GetHeroDeployCap(levelId, considerFirstClear, _playerIndex, abGameData));
    }
    AddHeroes(data.heroInfos);
    GameEvents::ClientHeroDeployStateChanged::RegisterListener<&PlayerView::OnHeroDeployStateChanged>(this);
    GameEvents::ClientPlayerViewInitialized::Fire(*this);
    GameEvents::ClientPlayerDeployPointsChanged::Fire(*this);
}

void PlayerView::AddHeroes(const std::vector<sim::HeroSnapshot>& heroes)
{
    auto& factory = The<GameplayEntityViewFactory>();
    for (const sim::HeroSnapshot& hero : heroes)
    {
        if (_views.Contains(hero.HeroUniqueId)) continue;
        HeroGameplayView* view = factory.CreateHeroView(hero, _handle);
        if (!view) continue;
        _views.Add(hero.HeroUniqueId, view);
        _heroUniqueIds.push_back(hero.HeroUniqueId);
        _heroIds.push_back(hero.Id);
    }
}

// --- change events

template <class Changed>
static void Set(int& value, int now, PlayerView& player)
{
    if (std::exchange(value, now) != now) Changed::Fire(player);
}

void PlayerView::SetDeploymentCurrency(int points)
{
    Set<GameEvents::ClientPlayerDeployPointsChanged>(_deploymentCurrency, points, *this);
}

void PlayerView::SetSendMoreCharges(int charges)
{
    if (charges != -1) Set<GameEvents::ClientPlayerSendMoreChargesChanged>(_sendMoreCharges, charges, *this);
}

void PlayerView::SetSendMoreCount(int count)
{
    if (count != -1) Set<GameEvents::ClientPlayerSendMoreCountChanged>(_sendMoreCount, count, *this);
}

void PlayerView::SetDeployedHeroCount(int count)
{
    Set<GameEvents::ClientPlayerHeroDeployCountChanged>(_deployedHeroCount, count, *this);
}

void PlayerView::SetDeploymentCap(int cap)
{
    Set<GameEvents::ClientPlayerHeroCapChanged>(_deploymentCap, cap, *this);
}

void PlayerView::SetHealth(int health)
{
    const int before = std::exchange(_health, health);
    if (before != health) GameEvents::ClientPlayerHealthChanged::Fire(*this, before);
}

void PlayerView::ProcessUpdate(const frames::PlayerFrameStateT& update)
{
    SetHealth(update.Health);
    SetDeploymentCap(update.DeployCap);
    SetSendMoreCount(update.SendMoreCount);
    _nextDeploymentCurrency = update.NextDeploymentPointPercent;
    _nextSendMoreCharge = update.SendMoreCharges < maxChargesWithProgress ? update.NextSendMoreChargePercent : 0;
    _predictedDeploymentCurrency.ProvideLatestServerValue(update.DeploymentPoints);
    SetDeploymentCurrency(_predictedDeploymentCurrency.GetValue());
    _predictedSendMoreCharges.ProvideLatestServerValue(update.SendMoreCharges);
    SetSendMoreCharges(_predictedSendMoreCharges.GetValue());
}

void PlayerView::RestartLevel()
{
    SetDeployedHeroCount(0);
    GameEvents::ClientPlayerHeroDeployCountChanged::Fire(*this);
}

// --- heroes

std::vector<HeroGameplayView*> PlayerView::GetViewList() const
{
    std::vector<HeroGameplayView*> views;
    for (const HeroUniqueId& id : _heroUniqueIds)
        if (HeroGameplayView* view = GetHeroView(id)) views.push_back(view);
    return views;
}

HeroGameplayView* PlayerView::GetHeroView(const HeroUniqueId& id) const
{
    const auto* view = _views.Find(id);
    return view ? view->Get() : nullptr;
}

HeroGameplayView* PlayerView::GetHeroViewWithHeroId(const std::string& heroId) const
{
    HeroGameplayView* found = nullptr;
    for (HeroGameplayView* view : GetViewList())
    {
        if (view->State().Progress.Id != heroId) continue;
        if (found) Logger::Error("Teams with duplicate heroIds are not supported.", Owner::Tag10, {{"heroId", heroId}});
        found = view;
    }
    return found;
}

bool PlayerView::OwnsHero(const HeroGameplayView& hero) const
{
    return GetHeroView(hero.State().Progress.HeroUniqueId) == &hero;
}

bool PlayerView::HasHeroDeployed(const HeroUniqueId& id) const
{
    const HeroGameplayView* view = GetHeroView(id);
    return view && view->IsInPlay();
}

void PlayerView::OnHeroDeployStateChanged(HeroGameplayView& hero)
{
    if (OwnsHero(hero)) SetDeployedHeroCount(std::max(0, _deployedHeroCount + (hero.IsInPlay() ? 1 : -1)));
}

// --- the player's actions

void PlayerView::ClientSidePurchase(HeroGameplayView& hero)
{
    ClientInputBuffer* commands = SimInputService::Commands();
    const TileView* tile = hero.GetTile();
    if (!commands || !tile) return;
    const int before = _deploymentCurrency;
    SetDeploymentCurrency(std::max(0, before - hero.State().Cost));
    const std::uint32_t request =
        commands->PurchaseHero(hero.State().Progress.HeroUniqueId, tile->GetCoord(), hero.State().SpawnFacing,
                               {this, [this, placed = Ref(&hero)](std::uint32_t id, bool success) {
                                    OnPurchaseResponseReceived(id, success, placed.Get());
                                }});
    _predictedDeploymentCurrency.AddChange(request, _deploymentCurrency - before);
}

void PlayerView::ClientSideSendMore()
{
    ClientInputBuffer* commands = SimInputService::Commands();
    if (!commands) return;
    const int before = _sendMoreCharges;
    SetSendMoreCharges(std::max(0, before - 1));
    const std::uint32_t request =
        commands->SendMore(ClientInputBuffer::Reply::To<&PlayerView::OnSendMoreResponseReceived>(this));
    _predictedSendMoreCharges.AddChange(request, _sendMoreCharges - before);
}

// The prediction is undone whatever the reply says: the simulation's own number already includes the outcome.
void PlayerView::OnPurchaseResponseReceived(std::uint32_t requestId, bool success, HeroGameplayView* hero)
{
    _predictedDeploymentCurrency.UndoChange(requestId);
    SetDeploymentCurrency(_predictedDeploymentCurrency.GetValue());
    if (success || !hero || hero->IsInPlay()) return;

    // The refused hero stands on the map already, and mustn't keep the tile.
    if (LevelMapView* map = The<SimViewService>().GetMapView()) map->RemoveHeroFromMap(*hero);
    hero->GetSceneObject()->SetActive(false);
}

void PlayerView::OnSendMoreResponseReceived(std::uint32_t requestId, bool)
{
    _predictedSendMoreCharges.UndoChange(requestId);
    SetSendMoreCharges(_predictedSendMoreCharges.GetValue());
}
} // namespace battle

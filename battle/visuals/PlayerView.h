#pragma once
// A player of the battle as shown on the screen: points, health and heroes.
//
//     PlayerView* player = The<SimViewService>().GetLocalPlayerView();
//     if (player->DeploymentCurrency() >= cost) player->ClientSidePurchase(hero);
//
// The player's actions count at once: points drop before the simulation has answered, and come back if it refuses.
// Changes fire the events "ClientPlayer…" of battle/client/GameEvents.h.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Object.h"
#include "ZorvikCore/Places.h"
#include "battle/client/ClientPredictedInt.h"

namespace sim
{
struct HeroSnapshot;
struct SimInitResultPlayerData; // KeltoSimulation/GameSim.h
} // namespace sim

namespace battle
{
class HeroGameplayView;

class PlayerView : public Object
{
  public:
    // `considerFirstClear`: the level may allow fewer heroes until it is won.
    PlayerView(const sim::SimInitResultPlayerData& data, const std::string& levelId, bool considerFirstClear,
               bool isLocalPlayer);

    sim::PlayerHandle Handle() const { return _handle; }
    int PlayerIndex() const { return _playerIndex; }
    const std::string& PlayerId() const { return _playerId; }
    const std::string& AiLogicId() const { return _aiLogicId; }
    bool IsAi() const { return !_aiLogicId.empty(); }
    bool IsLocalPlayer() const { return _isLocalPlayer; }
    // Says which tiles the player may use in a match.
    data::PvpPlayerRestrictionTypes PvpPlayerRestriction() const { return _restriction; }

    int DeploymentCurrency() const { return _deploymentCurrency; }
    float PercentToNextDeploymentCurrency() const { return _nextDeploymentCurrency; } // from 0 to 1
    int SendMoreCharges() const { return _sendMoreCharges; }
    float PercentToNextSendMoreCharge() const { return _nextSendMoreCharge; }
    int SendMoreCount() const { return _sendMoreCount; } // how often the player has called more enemies
    int DeployedHeroCount() const { return _deployedHeroCount; }
    int DeploymentCap() const { return _deploymentCap; }
    bool IsDeployCapped() const { return _deployedHeroCount >= _deploymentCap; }
    int Health() const { return _health; }

    // --- heroes, in the order of the team
    const std::vector<HeroUniqueId>& GetHeroUniqueIds() const { return _heroUniqueIds; }
    const std::vector<std::string>& GetHeroIds() const { return _heroIds; } // ids of their rows
    std::vector<HeroGameplayView*> GetViewList() const;
    HeroGameplayView* GetHeroView(const HeroUniqueId& id) const; // or null
    HeroGameplayView* GetHeroViewWithHeroId(const std::string& heroId) const;
    bool OwnsHero(const HeroGameplayView& hero) const;
    bool HasHeroDeployed(const HeroUniqueId& id) const;

    // --- the player's actions
    void ClientSidePurchase(HeroGameplayView& hero); // on the tile of the hero's view, with its facing
    void ClientSideSendMore();

    // --- for the SimViewService
    void SetPvpPlayerRestriction(data::PvpPlayerRestrictionTypes restriction) { _restriction = restriction; }
    void ProcessUpdate(const frames::PlayerFrameStateT& update);
    void RestartLevel();

  private:
    void AddHeroes(const std::vector<sim::HeroSnapshot>& heroes);
    void SetDeploymentCurrency(int points);
    void SetSendMoreCharges(int charges);
    void SetSendMoreCount(int count);
    void SetDeployedHeroCount(int count);
    void SetDeploymentCap(int cap);
    void SetHealth(int health);
    void OnHeroDeployStateChanged(HeroGameplayView& hero);
    void OnPurchaseResponseReceived(std::uint32_t requestId, bool success, HeroGameplayView* hero);
    void OnSendMoreResponseReceived(std::uint32_t requestId, bool success);

    sim::PlayerHandle _handle;
    int _playerIndex = 0;
    std::string _playerId, _aiLogicId;
    bool _isLocalPlayer = false;
    data::PvpPlayerRestrictionTypes _restriction{};

    ClientPredictedInt _predictedDeploymentCurrency, _predictedSendMoreCharges;
    int _deploymentCurrency = 0, _sendMoreCharges = 0, _sendMoreCount = 0;
    int _deployedHeroCount = 0, _deploymentCap = 0, _health = 0;
    float _nextDeploymentCurrency = 0, _nextSendMoreCharge = 0;

    std::vector<HeroUniqueId> _heroUniqueIds;
    std::vector<std::string> _heroIds;
    PlaceMap<HeroUniqueId, Ref<HeroGameplayView>> _views;
};
} // namespace battle

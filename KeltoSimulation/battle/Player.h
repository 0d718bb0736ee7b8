#pragma once
// One side of a battle: its kelto, its heroes and what it can pay.
//
//     player.TryPlaceAndPurchaseHero(*map.GetTile({3, 4}), heroId, data::Facing::NORTH);
//
// Players and their heroes stay for as long as the battle does.
#include "KeltoRules/HeroSnapshot.h"
#include "KeltoSimulation/battle/CombatCurrency.h"
#include "KeltoSimulation/entities/IEntity.h"
#include <memory>

namespace sim
{
struct PlayerSetup
{
    std::string playerId;
    int playerIndex = 0; // 0 or 1
    PlayerHandle playerHandle;
    HostilityGroup hostilityGroup = HostilityGroup::PlayerGroupA;
    std::string levelId;
    std::vector<HeroSnapshot> heroes;
    int heroLimit = 0; // on the map at a time
};

// A hero of the player's team. Its unit takes part in the battle each time it is deployed.
class PlayerHero
{
  public:
    const HeroIdentity& GetIdentity() const;
    HeroUnit& GetHeroSpawnInstance();
    bool IsDeployed() const;
    float GetRemainingDeployCooldown() const; // seconds
    float GetRemainingCooldownPerc() const;   // 1 to 0
    int CalculateCost() const;                // of the next deployment
};

struct PlayerUtility
{
    // Heroes on the map at a time. Some levels allow more or fewer until they are won.
    static int GetHeroDeployCap(std::string_view levelId, bool isFirstClear, int playerIndex,
                                const AbGameDataProvider& abGameData);
};

class Player
{
  public:
    Player(ISimContext& context, PlayerSetup setup);
    virtual ~Player();

    virtual void Update(float dt);
    virtual void Reset(); // when the level starts anew

    int GetPlayerIndex() const;
    PlayerHandle GetPlayerHandle() const;
    const std::string& GetPlayerId() const;
    HostilityGroup GetHostility() const;

    int GetHealth() const;
    int GetDamagedAmount() const;
    bool IsDead() const;
    void Damage(int damage);

    CombatCurrency& GetCurrency();
    std::vector<std::unique_ptr<PlayerHero>>& GetAllHeroInfo(); // in the order of the team
    PlayerHero* GetHeroInfo(const HeroUniqueId& hero);
    int GetDeploymentCap() const;

    // Where it is refused, the log says why.
    bool TryPlaceAndPurchaseHero(Tile& tile, const HeroUniqueId& hero, data::Facing facing);
    bool TryBoostHero(EntityHandle hero);
    bool TrySendMore();
    int GetSendMoreCount() const;
};
} // namespace sim

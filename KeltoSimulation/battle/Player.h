#pragma once
// One side of a battle: the kelto that it defends, its heroes and its deployment points.
//
//     player.TryPlaceAndPurchaseHero(*map.GetTile({3, 4}), heroId, data::Facing::NORTH);
//
// Players and their heroes live as long as the battle.
#include "KeltoRules/Events.h"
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
    int heroLimit = 0; // the number of heroes allowed on the map at a time
};

// A hero of the player's team. Its unit enters play each time the hero is deployed.
class PlayerHero
{
  public:
    PlayerHero(ISimContext& context, Player& owner, HeroSnapshot hero);
    ~PlayerHero();

    const HeroIdentity& GetIdentity() const { return _identity; }
    HeroUnit& GetHeroSpawnInstance() { return *_unit; }
    bool IsDeployed() const { return _isDeployed; }
    bool ReadyForDeployment() const;
    float GetRemainingDeployCooldown() const { return _cooldown; } // seconds
    float GetRemainingCooldownPerc() const;                        // falls from 1 to 0
    int CalculateCost() const;                                     // the price of the next deployment
    int GetPaidCost() const { return _paidCost; }                  // the price of the last deployment

  private:
    friend Player;

    ISimContext& _context;
    const HeroSnapshot _hero;
    const HeroIdentity _identity;
    const int _baseCost;
    std::unique_ptr<HeroUnit> _unit;
    bool _isDeployed = false;
    int _timesDeployed = 0;
    int _paidCost = 0;
    float _cooldown = 0;
    float _fullCooldown = 0; // seconds, set when the hero was last removed
};

struct PlayerUtility
{
    // Returns how many heroes may be on the map at a time. Some levels allow more or fewer until they are won.
    static int GetHeroDeployCap(std::string_view levelId, bool isFirstClear, int playerIndex,
                                const AbGameDataProvider& abGameData);
};

class Player : public HubListener
{
  public:
    Player(ISimContext& context, PlayerSetup setup);
    virtual ~Player();

    virtual void Update(float dt);
    virtual void Reset(); // called when the level restarts

    int GetPlayerIndex() const { return _setup.playerIndex; }
    PlayerHandle GetPlayerHandle() const { return _setup.playerHandle; }
    const std::string& GetPlayerId() const { return _setup.playerId; }
    HostilityGroup GetHostility() const { return _setup.hostilityGroup; }

    int GetHealth() const { return _health; }
    int GetDamagedAmount() const { return _startingHealth - _health; }
    bool IsDead() const { return _health < 1; }
    void Damage(int damage);

    CombatCurrency& GetCurrency() { return _currency; }
    std::vector<std::unique_ptr<PlayerHero>>& GetAllHeroInfo() { return _heroes; } // in the order of the team
    PlayerHero* GetHeroInfo(const HeroUniqueId& hero);
    int GetDeploymentCap() const { return _setup.heroLimit; }
    bool IsDeploymentCapped() const { return _deployedCount >= _setup.heroLimit; }

    bool CanPurchaseHero(const PlayerHero& hero) const { return !WhyNotPurchase(hero); } // if a tile is free

    // Returns false if the hero can't be deployed, and logs why.
    bool TryPlaceAndPurchaseHero(Tile& tile, const HeroUniqueId& hero, data::Facing facing);
    bool TryBoostHero(EntityHandle hero);
    bool TrySendMore();
    int GetSendMoreCount() const { return _sendMoreCount; } // in this battle

  private:
    Player(ISimContext& context, PlayerSetup&& setup, const GameplayLevelData& level);

    const char* WhyNotPurchase(const PlayerHero& hero) const; // null if it can be bought
    void DeployHero(PlayerHero& hero, Vec3 position, data::Facing facing);
    PlayerHero* FindHeroOf(EntityHandle unit);
    void HandleUnitWillBeDestroyed(EntityHandle unit, DestroyType, SkillContextHandle);
    void HandleUnitDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle);

    ISimContext& _context;
    const PlayerSetup _setup;
    const int _startingHealth;
    int _health;
    int _deployedCount = 0;
    int _sendMoreCount = 0;
    CombatCurrency _currency;
    std::vector<std::unique_ptr<PlayerHero>> _heroes;
};
} // namespace sim

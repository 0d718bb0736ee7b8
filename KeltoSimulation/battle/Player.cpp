#include "KeltoSimulation/battle/Player.h"
#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/DataSets.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/PurchaseFailure.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "KeltoSimulation/units/UnitFactory.h"
#include <algorithm>

namespace sim
{
PlayerHero::PlayerHero(ISimContext& context, Player& owner, HeroSnapshot hero)
    : _context(context), _hero(std::move(hero)),
      _identity{&_hero, HeroUtility::GetHeroData(_hero.Id, context.GetGameDataProvider()), &owner},
      _baseCost(HeroUtility::GetBaseCost(_hero, context.GetGameDataProvider()))
{
    if (!_identity.HeroData) throw std::invalid_argument("There is no such hero: " + _hero.Id.Str());
    _unit = context.GetUnitFactory().BuildHero(_identity);
    HeroProgModifiedEvent::Fire(context.GetEventHub(), *_unit);
}

PlayerHero::~PlayerHero() = default;

// The unit of a killed hero stays in play until its death duration is over. Until then, it can't be deployed again.
bool PlayerHero::ReadyForDeployment() const
{
    return !_isDeployed && _cooldown <= 0 && !_unit->IsInPlay();
}

float PlayerHero::GetRemainingCooldownPerc() const
{
    return _fullCooldown > 0 ? _cooldown / _fullCooldown : 0;
}

int PlayerHero::CalculateCost() const
{
    const auto& defs = Needed<SO_SimDefs>(_context.GetGameDataProvider());
    const int less = ToInteger(_unit->GetStatValue(StatTypes::DeployCostFlatReduction));
    const int base = std::max(0, _baseCost - less);
    const bool isPvp = _context.GetSimController().GetGameplayLevelData().IsPvp();
    const float more = isPvp ? defs.PVP_HERO_REDEPLOY_COST_MULTIPLIER : defs.HERO_REDEPLOY_COST_MULTIPLIER;
    const float cost = (more * static_cast<float>(_timesDeployed) + 1) * static_cast<float>(base);
    return ToInteger(std::ceil(Min(cost, static_cast<float>(defs.HERO_REDEPLOY_COST_MAX))));
}

int PlayerUtility::GetHeroDeployCap(std::string_view levelId, bool isFirstClear, int playerIndex,
                                    const AbGameDataProvider& abGameData)
{
    const auto level = LevelUtility::GetGameplayLevelData(levelId, abGameData).value();
    if (isFirstClear && level.HeroLimitFirstClearOverride() > 0) return level.HeroLimitFirstClearOverride();
    return level.HeroLimit(playerIndex);
}

Player::Player(ISimContext& context, PlayerSetup setup)
    : Player(context, std::move(setup),
             LevelUtility::GetGameplayLevelData(setup.levelId, context.GetAbGameDataFetcher()).value())
{
}

Player::Player(ISimContext& context, PlayerSetup&& setup, const GameplayLevelData& level)
    : _context(context), _setup(std::move(setup)), _startingHealth(level.StartingHealth(_setup.playerIndex)),
      _health(_startingHealth), _currency(context, level, _setup.playerIndex, _setup.playerHandle)
{
    for (const HeroSnapshot& hero : _setup.heroes)
        _heroes.push_back(std::make_unique<PlayerHero>(context, *this, hero));
    UnitWillBeDestroyedEvent::RegisterListener<&Player::HandleUnitWillBeDestroyed>(context.GetEventHub(), this);
    UnitDestroyedEvent::RegisterListener<&Player::HandleUnitDestroyed>(context.GetEventHub(), this);
}

Player::~Player() = default;

void Player::Update(float dt)
{
    for (const auto& hero : _heroes) hero->_cooldown = Max(0.0f, hero->_cooldown - dt);
    if (_context.GetSimController().GetWaveStarted()) _currency.Update(dt);
}

void Player::Reset()
{
    for (const auto& hero : _heroes)
    {
        hero->_unit->Destroy(DestroyType::Cleanup);
        hero->_timesDeployed = 0;
        hero->_cooldown = 0;
    }
    _currency.Reset();
    _deployedCount = 0;
    _health = _startingHealth;
}

void Player::Damage(int damage)
{
    _health = std::max(0, _health - damage);
    Logger::Verbose("Player took dmg", Owner::Tag10,
                    {{"pHandle", std::to_string(GetPlayerHandle().GetId())}, {"new_hp", std::to_string(_health)}});
}

PlayerHero* Player::GetHeroInfo(const HeroUniqueId& hero)
{
    const auto found =
        std::ranges::find_if(_heroes, [&](const auto& mine) { return mine->_hero.HeroUniqueId == hero; });
    return found == _heroes.end() ? nullptr : found->get();
}

PlayerHero* Player::FindHeroOf(EntityHandle unit)
{
    const auto found = std::ranges::find_if(
        _heroes, [&](const auto& mine) { return mine->_unit->IsInPlay() && mine->_unit->GetEntityHandle() == unit; });
    return found == _heroes.end() ? nullptr : found->get();
}

// Deployment

const char* Player::WhyNotPurchase(const PlayerHero& hero) const
{
    if (!hero.ReadyForDeployment()) return "hero not ready for deployment";
    if (IsDeploymentCapped()) return "deployment cap reached";
    if (!_currency.CanAfford(hero.CalculateCost())) return "cannot afford cost";
    return nullptr;
}

bool Player::TryPlaceAndPurchaseHero(Tile& tile, const HeroUniqueId& heroId, data::Facing facing)
{
    PlayerHero* hero = GetHeroInfo(heroId);
    if (!hero)
    {
        ReportPurchaseFailure(_context, "TryPlaceAndPurchaseHero Player", {{"hero_is_null", "True"}});
        return false;
    }
    if (!tile.CanPlaceHero(*hero->_unit))
    {
        ReportPurchaseFailure(_context, "CanPlaceHero Player");
        return false;
    }
    if (const char* reason = WhyNotPurchase(*hero))
    {
        ReportPurchaseFailure(_context, "CanPurchaseHero Player", {{"reason", reason}});
        return false;
    }
    hero->_paidCost = hero->CalculateCost();
    _currency.TryPurchase(hero->_paidCost);
    tile.TryPlaceHero(*hero->_unit);
    DeployHero(*hero, tile.GetPosition(), facing);
    return true;
}

void Player::DeployHero(PlayerHero& hero, Vec3 position, data::Facing facing)
{
    if (facing != data::Facing::NONE) hero._unit->SetDefaultFacing(facing);
    _deployedCount++;
    hero._isDeployed = true;
    hero._timesDeployed++;
    hero._unit->SetInPlay({position.x, position.z});
    if (!hero._isDeployed) return; // it was destroyed as it entered play
    HeroSummonStateChangedEvent::Fire(_context.GetEventHub(), hero, true, HeroSummonCause::Deployed);
    HeroDeployedEvent::Fire(_context.GetEventHub(), hero);
}

void Player::HandleUnitWillBeDestroyed(EntityHandle unit, DestroyType, SkillContextHandle)
{
    if (PlayerHero* hero = FindHeroOf(unit))
        hero->_fullCooldown =
            Max(0.5f, hero->_unit->GetStats().GetCompositeValue(CompositeStatTypes::TotalDeployCooldown));
}

static HeroSummonCause CauseOf(DestroyType type)
{
    switch (type)
    {
    case DestroyType::KilledInCombat: return HeroSummonCause::Killed;
    case DestroyType::Sold: return HeroSummonCause::Sold;
    default: return HeroSummonCause::RemovedFromPlay;
    }
}

void Player::HandleUnitDestroyed(EntityHandle handle, DestroyType type, SkillContextHandle)
{
    IUnit* unit = _context.GetEntitySystem().GetActiveEntity<IUnit>(handle);
    if (!unit) return;
    if (PlayerHero* hero = FindHeroOf(handle))
    {
        if (!std::exchange(hero->_isDeployed, false)) return; // destroyed again while it is still dying
        _deployedCount--;
        if (_context.GetSimController().GetWaveStarted()) hero->_cooldown = hero->_fullCooldown;
        HeroSummonStateChangedEvent::Fire(_context.GetEventHub(), *hero, false, CauseOf(type));
    }
    else if (type == DestroyType::KilledInCombat && IsAggressiveTowards(GetHostility(), unit->GetTeam()))
        _currency.GainCurrency(ToInteger(unit->GetStatValue(StatTypes::FlatBounty)));
}

// Boosts and more enemies

bool Player::TryBoostHero(EntityHandle handle)
{
    HeroUnit* hero = _context.GetEntitySystem().GetActiveEntity<HeroUnit>(handle);
    if (!hero || hero->IsDead() || hero->GetBoostLevelIsMaxed()) return false;
    const int cost = hero->GetBoostCost();
    if (!_currency.TryPurchase(cost)) return false;
    hero->IncrementBoostLevel();
    if (const auto* boost = _context.GetStatusEffectLibrary().GetStatusEffectDefinition("pvp_boost", "Player"))
        hero->GetStatusEffects().ApplyStatusEffect(*boost, {.sourceEntity = handle}, 1, -1);
    HeroBoostedEvent::Fire(_context.GetEventHub(), *hero, cost);
    return true;
}

bool Player::TrySendMore()
{
    if (!_currency.TrySendMore()) return false;
    _sendMoreCount++;
    return true;
}
} // namespace sim

#include "KeltoSimulation/battle/AiPlayer.h"
#include "KeltoGameDataTypes/AiLogic.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/ailogic_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoSimulation/DataSets.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Reflect.h"
#include <algorithm>

namespace sim
{
AiPlayer::AiPlayer(ISimContext& context, PlayerSetup setup, std::string_view logicId)
    : Player(context, setup), _context(context), _levelId(setup.levelId),
      _logic(Needed<SO_AiLogic>(context.GetGameDataProvider()).GetAiLogic(logicId))
{
    if (!_logic) Logger::Error("Failed to get ai logic", Owner::Tag10);
    Start();
}

void AiPlayer::Start()
{
    _deployCooldown = deployInterval;
    _placements.clear();
    if (!_logic) return;
    for (const data::PlacementT& placement : _logic->Placements) _placements.push_back(&placement);
}

void AiPlayer::Reset()
{
    Player::Reset();
    Start();
}

void AiPlayer::Update(float dt)
{
    Player::Update(dt);
    if (dt <= 0 || !_logic) return;
    UpdateDeploys(dt);
    for (const auto& hero : GetAllHeroInfo())
    {
        HeroUnit& unit = hero->GetHeroSpawnInstance();
        if (unit.IsInPlay() && unit.AbilityReadyWithTargets()) unit.TryUseAbility();
    }
}

void AiPlayer::UpdateDeploys(float dt)
{
    if (_deployCooldown > 0)
    {
        _deployCooldown -= dt;
        return;
    }
    bool isSaving = false;
    auto urgent = _placements.begin();
    _later.clear();
    for (const data::PlacementT* placement : _placements)
    {
        if (IsUrgent(*placement, isSaving))
            *urgent++ = placement;
        else
            _later.push_back(placement);
    }
    std::ranges::copy(_later, urgent);
}

static bool Passes(const data::HeroFilterT& filter, const data::HeroDataT& hero)
{
    const auto allows = [](const std::vector<std::int8_t>& list, auto value) {
        return list.empty() || std::ranges::find(list, static_cast<std::int8_t>(value)) != list.end();
    };
    return allows(filter.Elements, hero.Element) && allows(filter.Roles, hero.Role);
}

// Places the hero if it can be afforded. Returns false for placements that aren't urgent, including one that was just
// carried out: they go behind the urgent ones.
bool AiPlayer::IsUrgent(const data::PlacementT& placement, bool& isSaving)
{
    const auto& heroes = GetAllHeroInfo();
    const auto found = std::ranges::find_if(
        heroes, [&](const auto& hero) { return hero->GetIdentity().HeroInstance->Id == placement.HeroId; });
    if (found == heroes.end()) return false;
    PlayerHero& hero = **found;
    const HeroUnit& unit = hero.GetHeroSpawnInstance();
    if (unit.IsInPlay()) return false;
    if (hero.GetRemainingDeployCooldown() > 0) return true;

    if (placement.UsesFilter && !placement.Filter)
    {
        ReportOnce("Ai placement has no filter.", placement);
        return false;
    }
    if (placement.UsesFilter && !Passes(*placement.Filter, *hero.GetIdentity().HeroData)) return false;
    Tile* tile = _context.GetSimController().GetLevelMap().GetTile({placement.Tile.X(), placement.Tile.Y()});
    if (!tile) return false;
    if (!tile->PlacementTypeMatches(unit))
    {
        ReportOnce("Ai tried to place hero of wrong placement type.", placement,
                   {{"hero", placement.HeroId},
                    {"tilePlacement", ToText(tile->GetData().PlacementType)},
                    {"heroPlacement", ToText(hero.GetIdentity().HeroData->Placement)}});
        return false;
    }
    if (!CanPurchaseHero(hero)) isSaving = true;
    if (isSaving || tile->GetOccupyingHero()) return true;
    Deploy(placement, hero, *tile);
    return false;
}

void AiPlayer::Deploy(const data::PlacementT& placement, PlayerHero& hero, Tile& tile)
{
    const auto facing = static_cast<data::Facing>(placement.Facing);
    if (!TryPlaceAndPurchaseHero(tile, hero.GetIdentity().HeroInstance->HeroUniqueId, facing))
        ReportOnce("Ai failed to purchase hero.", placement);
    _deployCooldown = deployInterval;
}

void AiPlayer::ReportOnce(const char* error, const data::PlacementT& placement, LogFields more)
{
    if (std::exchange(_hasReported, true)) return;
    LogFields fields{{"aiName", _logic->AiInfo ? _logic->AiInfo->Name.Str() : ""},
                     {"lvlId", _levelId},
                     {"tile", Format("int2({0}, {1})", placement.Tile.X(), placement.Tile.Y())}};
    fields.insert(fields.end(), more.begin(), more.end());
    Logger::Error(error, Owner::Tag10, std::move(fields));
}
} // namespace sim

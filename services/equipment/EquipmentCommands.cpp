// Developer commands for gear.
#include "KeltoNetworking/game/equipment_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "engine/world/Chance.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/HeroService.h"

static Task<DebugResult> EquipAny()
{
    auto& chance = engine::Engine::Current()->Part<engine::Chance>();
    const auto heroes = The<HeroService>().GetAllOwnedHeroUniqueIds();
    const auto gear = The<EquipmentService>().GetAllUnequippedEquipment();
    if (heroes.empty()) co_return DebugResult{false, "you have no varnos"};
    if (gear.empty()) co_return DebugResult{false, "you have no unequipped equipment"};
    const HeroUniqueId hero = heroes[chance.Between(0, static_cast<int>(heroes.size()) - 1)];
    const std::string piece = gear[chance.Between(0, static_cast<int>(gear.size()) - 1)];
    const auto result = co_await The<EquipmentService>().EquipEquipment(piece, hero);
    if (result == gamemsg::EquipmentEquipResult::Success)
        co_return DebugResult{true, Format("{0} was equipped on {1}", piece, hero.ToText().Str())};
    co_return DebugResult{false, Format("Failed to equip: {0}", gamemsg::EnumNameEquipmentEquipResult(result))};
}

static const DebugCommand equip{"Equip - random", "find a random hero and equipment and tries to equip it", &EquipAny};

#include "battle/hud/EnemyTexts.h"
#include "KeltoGameDataTypes/Families.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoRules/Element.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Words.h"
#include "toolkit/LocalizationService.h"

namespace battle
{
using data::ElementSystemTypes;

std::string EnemyTexts::GetEnemyNameWithBuffInfo(const data::EnemyDataT& enemy, const data::CreepBuffDataT* buff)
{
    const std::string name = Translate(enemy.Name);
    const std::string buffName = buff ? Translate(buff->PreviewName) : std::string();
    return buffName.empty() ? name : Format("{0}: {1}.", name, buffName);
}

std::string EnemyTexts::GetEnemyDescWithBuffInfo(const data::EnemyDataT& enemy, const data::CreepBuffDataT* buff)
{
    const std::string description = Translate(enemy.Description);
    return buff ? Format("{0} {1}", description, Translate(buff->PreviewDesc)) : description;
}

std::string EnemyTexts::GetElementTitle(ElementSystemTypes element)
{
    return TranslateOr("title_element_" + ToLower(ToText(element)), "title_element");
}

std::string_view EnemyTexts::GetCounterTextId(ElementSystemTypes counter)
{
    switch (counter)
    {
    case ElementSystemTypes::Fire: return "counter_with_fire";
    case ElementSystemTypes::Nature: return "counter_with_nature";
    case ElementSystemTypes::Water: return "counter_with_water";
    case ElementSystemTypes::Light: return "counter_with_light";
    case ElementSystemTypes::Dark: return "counter_with_dark";
    default: return {};
    }
}

std::string EnemyTexts::GetCounterTip(ElementSystemTypes element)
{
    return TranslateOr(GetCounterTextId(sim::Element::GetCounterTo(The<GameDataService>(), element)), "");
}

const data::CreepBuffDataT* EnemyTexts::GetBuff(std::string_view id)
{
    return !id.empty() ? Row<SO_CreepBuffData>(id) : nullptr;
}
} // namespace battle

// The pictures and texts of heroes.
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/hero_variables_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoRules/HeroVariables.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include "engine/draw/Sprite.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include <algorithm>

using data::ElementSystemTypes;
using data::Role;
using data::StatTypes;

// --- Pictures

static Task<Hero::Picture> LoadPicture(std::string address, std::string group = "ui_menus")
{
    if (address.empty()) return DoneTask(Hero::Picture());
    return LoadToGroup<engine::Sprite>(std::move(address), std::move(group));
}

Task<Hero::Picture> Hero::LoadHeroIcon(const data::HeroDataT* row)
{
    if (row && row->IconAddress.Str().empty())
        Logger::Error("hero is missing icon", Owner::Tag10, {{"hero", row->Name}});
    return LoadPicture(row ? row->IconAddress.Str() : "");
}

Task<Hero::Picture> Hero::LoadHeroTriangleIcon(const data::HeroDataT* row)
{
    return LoadPicture(row ? row->TriangleIcon.Str() : "");
}

Task<Hero::Picture> Hero::LoadRoleIcon(Role role)
{
    return LoadPicture(GetRoleIcon(role));
}

Task<Hero::Picture> Hero::LoadAttributeIcon(ElementSystemTypes element)
{
    return LoadPicture(GetAttributeIcon(element));
}

Task<Hero::Picture> Hero::LoadPlacementIcon(data::EntityPlacementFlags placement)
{
    return LoadPicture(GetPlacementIcon(placement));
}

template <class Key>
static Task<std::map<Key, Hero::Picture>> LoadPictures(std::vector<Key> keys, std::string (*address)(Key),
                                                       std::string group)
{
    std::map<Key, Hero::Picture> pictures;
    for (const Key key : keys) pictures[key] = co_await LoadPicture(address(key), group);
    co_return pictures;
}

Task<std::map<Role, Hero::Picture>> Hero::LoadRoleIcons(std::string resourceGroup)
{
    using enum Role;
    return LoadPictures<Role>({Specialist, Defender, Healer, MeleeDps, RangedDps}, &GetRoleIcon, resourceGroup);
}

Task<std::map<ElementSystemTypes, Hero::Picture>> Hero::LoadElementIcons(std::string resourceGroup)
{
    using enum ElementSystemTypes;
    return LoadPictures<ElementSystemTypes>({Fire, Nature, Water, Light, Dark}, &GetAttributeIcon, resourceGroup);
}

Task<std::map<Rarity, Hero::Picture>> Hero::LoadRarityFrames(std::string resourceGroup)
{
    using enum Rarity;
    return LoadPictures<Rarity>({Common, Epic, Legendary, Rare, Uncommon}, &GetRarityFrame, resourceGroup);
}

std::string Hero::GetRoleIcon(Role role)
{
    switch (role)
    {
    case Role::Healer: return "atlas-roles[healer]";
    case Role::RangedDps: return "atlas-roles[range]";
    case Role::MeleeDps: return "atlas-roles[melee]";
    case Role::Defender: return "atlas-roles[shield]";
    case Role::Specialist: return "atlas-roles[slow]";
    }
    return "";
}

std::string Hero::GetAttributeIcon(ElementSystemTypes element)
{
    return Format("atlas-icons[icon_attribute_{0}]", ToLower(data::EnumNameElementSystemTypes(element)));
}

std::string Hero::GetPlacementIcon(data::EntityPlacementFlags placement)
{
    // A hero that may be placed anywhere is shown as one for high tiles.
    for (const auto place : {data::EntityPlacementFlags::HIGH, data::EntityPlacementFlags::LOW})
        if (static_cast<int>(placement) & static_cast<int>(place))
            return Format("atlas-icons[placement_{0}]", ToLower(data::EnumNameEntityPlacementFlags(place)));
    return "atlas-icons[placement_none]";
}

std::string Hero::GetRarityFrame(Rarity rarity)
{
    return Format("atlas-dialogs[item_frame_{0}]", ToLower(ToText(rarity)));
}

// --- Texts

std::string Hero::GetName(const data::HeroDataT* row)
{
    return row ? TranslateOr(row->Name, "") : "";
}

std::string Hero::GetTraitDescription(const data::HeroDataT* row)
{
    return row ? TranslateOr(row->TraitDescription, "") : "";
}

std::string Hero::GetRoleString(Role role)
{
    switch (role)
    {
    case Role::Healer: return TranslateOr("hero_role_healer", "");
    case Role::RangedDps: return TranslateOr("hero_role_ranged_dps", "");
    case Role::MeleeDps: return TranslateOr("hero_role_melee_dps", "");
    case Role::Defender: return TranslateOr("hero_role_defender", "");
    case Role::Specialist: return TranslateOr("hero_role_specialist", "");
    }
    return "";
}

std::string Hero::GetRoleInlineSpriteString(Role role)
{
    switch (role)
    {
    case Role::Healer: return "<sprite name=healer>";
    case Role::RangedDps: return "<sprite name=ranged>";
    case Role::MeleeDps: return "<sprite name=melee>";
    case Role::Defender: return "<sprite name=tank>";
    case Role::Specialist: return "<sprite name=slow>";
    }
    return "";
}

std::string Hero::GetSubRoleString(data::SubRole subRole)
{
    using enum data::SubRole;
    switch (subRole)
    {
    case AntiArmor: return TranslateOr("title_subrole_antiarmor", "");
    case Buffer: return TranslateOr("title_subrole_buffer", "");
    case MultiTarget: return TranslateOr("title_subrole_multitarget", "");
    case SingleTarget: return TranslateOr("title_subrole_singletarget", "");
    case CrowdControl: return TranslateOr("title_subrole_crowdcontrol", "");
    case CpGenerator: return TranslateOr("title_subrole_cpgeneration", "");
    case Aoe: return TranslateOr("title_subrole_AoE", "");
    case AntiArmorAoe: return TranslateOr("title_subrole_antiarmorAoE", "");
    }
    return "";
}

std::string Hero::GetElementText(ElementSystemTypes element)
{
    const std::string id = ToLower(data::EnumNameElementSystemTypes(element));
    const auto* row = Rules().gameData.GetItem<SO_ElementsData>(id);
    return row ? TranslateOr(row->TitleId, "") : id;
}

// --- Stars

static std::string Stars(int count, int ascended, bool inColor)
{
    const Constants constants(Hero::Rules().gameData);
    const std::string star = constants.StarSpriteId(inColor), ascendedStar = constants.AscensionSpriteId();
    std::string text;
    for (int i = 0; i < count; i++) text += Format("<sprite name=\"{0}\"/>", i < ascended ? ascendedStar : star);
    return text;
}

std::string Hero::BuildAscensionStarsString(const data::HeroDataT& row, int ascension, bool inColor)
{
    return Stars(row.NatStar, ascension, inColor);
}

std::string Hero::BuildAscendedStarsString(const data::HeroDataT& row, int ascension)
{
    return Stars(std::min(row.NatStar, ascension), ascension, false);
}

std::string Hero::BuildStarsString(int evolution, int ascension, bool inColor)
{
    return Stars(std::max(evolution, ascension), ascension, inColor);
}

// --- Numbers

std::string Hero::GenerateStatDataString(StatTypes stat, float value)
{
    using enum StatTypes;
    switch (stat)
    {
    case MaxHealth:
    case Armor:
    case AttackDamage:
    case Block:
    case HealthRegeneration:
    case HealthDecay:
    case DeployCostFlatReduction:
    case DeployCooldownFlatReduction: return Format("{0}", static_cast<int>(value));
    case MoveSpeed:
    case FlatBounty: return Format("{0:0.#}", value);
    case None:
    case PercentMovementIncrease:
    case SellValueIncrease:
    case PercentMaxHealthReduction:
    case CritDamageMultFlatReduction:
    case DeployCooldownFlatIncrease:
        Logger::Error("Stat type missing from GenerateStatDataString", Owner::Tag10,
                      {{"stat", data::EnumNameStatTypes(stat)}});
        return "0";
    default: return Format("{0:0.##%}", value);
    }
}

static std::string TraitVariable(const std::string& name, std::string_view traitId, std::string_view text)
{
    const IGameDataProvider& gameData = Hero::Rules().gameData;
    const auto* trait = gameData.GetItem<SO_TraitsData>(traitId);
    if (!trait) return "";
    LogFields fields{{"traitId", std::string(traitId)}, {"scriptId", trait->ScriptId}};
    const auto* rows = gameData.GetItem<SO_TraitVariablesFloatData>(trait->ScriptId);
    if (!rows)
    {
        Logger::Error("Trait scriptId does not exist in trait variables CSV", Owner::Tag10, fields);
        return "";
    }
    const auto row = std::ranges::find_if(*rows, [&](const auto& each) { return each.Variable.Str() == name; });
    const auto quality = static_cast<std::size_t>(trait->LootQuality);
    if (row == rows->end() || quality >= row->ValueForLootQualities.size())
    {
        fields.insert(fields.end(), {{"variable", name}, {"string", std::string(text)}});
        Logger::Error("Trait variable in string does not exist in trait variables CSV for matching script ID",
                      Owner::Tag10, fields);
        return "";
    }
    const float value = row->ValueForLootQualities[quality];
    return row->DisplayAsPercent ? Format("{0:0.####%}", value) : Format("{0:0.####}", value);
}

std::string Hero::GenerateVarString(const sim::HeroSnapshot& hero, std::string_view text, int skillRank, int ascension,
                                    std::string_view traitId)
{
    std::string filled;
    std::size_t rest = 0;
    for (auto open = text.find('{'); open != std::string_view::npos; open = text.find('{', rest))
    {
        filled += text.substr(rest, open - rest);
        rest = open + 1;
        const auto close = text.find('}', rest);
        if (close == std::string_view::npos) break;
        const std::string name(text.substr(rest, close - rest));
        filled += traitId.empty() ? Rules().variables.GetNumberVarString(name, hero, skillRank, ascension)
                                  : TraitVariable(name, traitId, text);
        rest = close + 1;
    }
    return filled.append(text.substr(rest));
}

REFLECT_ENUM(Rarity, Common, Uncommon, Rare, Epic, Legendary)

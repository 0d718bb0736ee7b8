#pragma once
// Converts heroes from the records in server messages, and back. The game server and the match server each have their
// own hero record, with the same member names; these functions take both.
//
//     for (const HeroSnapshot& hero : BuildHeroSnapshotListFromNetMessage(reply->HeroSnapshots)) ...
//     request.Heroes.push_back(BuildNetMessageFromHeroSnapshot<gamemsg::HeroSnapshotT>(hero));
#include "KeltoRules/HeroSnapshot.h"
#include <memory>
#include <optional>

namespace sim
{
// The first two ignore case. For an unknown name, they log an error and return 0.
data::LootQuality ParseLootQuality(const Text& name);
data::StatTypes ParseStatType(const Text& name, std::string_view complaint);
std::optional<HeroUniqueId> ParseHeroUniqueId(const Text& id);

// Returns nullopt and logs an error if HeroUniqueId refuses the hero's id.
template <class Message>
std::optional<HeroSnapshot> BuildHeroSnapshotFromNetMessage(const Message& message)
{
    const auto uniqueId = ParseHeroUniqueId(message.HeroUniqueId);
    if (!uniqueId) return {};
    HeroSnapshot hero{message.Id, *uniqueId, message.Level, message.Ascension, message.Evolution, message.Skill};
    if (const auto& rolled = message.Randomization)
    {
        hero.Randomization = {rolled->TraitIds,         rolled->PersonalityId,          rolled->StatUpgradeTableId,
                              rolled->UpgradeStatTypes, rolled->StatUpgradeBonusParams, rolled->Version};
        if constexpr (requires { rolled->IsFoil; }) hero.Randomization.IsFoil = rolled->IsFoil;
    }
    for (const auto& piece : message.EquipmentInfos)
    {
        EquipmentInfo& info = hero.EquipmentInfos.emplace_back(EquipmentInfo{
            piece->Id, piece->Set, piece->Stars, piece->Level, ParseLootQuality(piece->Quality),
            ParseStatType(piece->PrimaryStat, "Failed to parse primary stat in BuildHeroSnapshotFromNetMessage")});
        for (const auto& subStat : piece->SubStats)
            info.subStats.push_back(
                {ParseStatType(subStat->SubStatType, "Failed to parse sub stat in BuildHeroSnapshotFromNetMessage"),
                 subStat->SubStatLevel});
    }
    return hero;
}

// Converts all heroes whose id isn't refused.
template <class Messages>
std::vector<HeroSnapshot> BuildHeroSnapshotListFromNetMessage(const Messages& messages)
{
    std::vector<HeroSnapshot> heroes;
    for (const auto& message : messages)
        if (auto hero = BuildHeroSnapshotFromNetMessage(*message)) heroes.push_back(std::move(*hero));
    return heroes;
}

template <class Message>
std::shared_ptr<Message> BuildNetMessageFromHeroSnapshot(const HeroSnapshot& hero)
{
    const auto addTo = [](auto& list) -> auto& {
        using Record = typename std::remove_cvref_t<decltype(list)>::value_type::element_type;
        return *list.emplace_back(std::make_shared<Record>());
    };
    auto message = std::make_shared<Message>();
    message->Id = hero.Id;
    message->HeroUniqueId = hero.HeroUniqueId.ToText();
    message->Level = hero.Level;
    message->Ascension = hero.Ascension;
    message->Evolution = hero.Evo;
    message->Skill = hero.Skill;

    const HeroRandomization& rolled = hero.Randomization;
    auto& randomization = message->Randomization;
    randomization = std::make_shared<typename std::remove_cvref_t<decltype(randomization)>::element_type>();
    randomization->TraitIds = rolled.TraitIds;
    randomization->PersonalityId = rolled.PersonalityId;
    randomization->StatUpgradeTableId = rolled.StatUpgradeTableId;
    randomization->UpgradeStatTypes = rolled.UpgradeStatTypes;
    randomization->StatUpgradeBonusParams = rolled.StatUpgradeBonusParams;
    randomization->Version = rolled.Version;
    if constexpr (requires { randomization->IsFoil; }) randomization->IsFoil = rolled.IsFoil;

    for (const EquipmentInfo& info : hero.EquipmentInfos)
    {
        auto& piece = addTo(message->EquipmentInfos);
        piece.Id = info.id;
        piece.Set = info.set;
        piece.Stars = info.star;
        piece.Level = info.level;
        piece.Quality = data::EnumNameLootQuality(info.quality);
        piece.PrimaryStat = data::EnumNameStatTypes(info.primaryStat);
        for (const SubStatInfo& subInfo : info.subStats)
        {
            auto& subStat = addTo(piece.SubStats);
            subStat.SubStatType = data::EnumNameStatTypes(subInfo.statType);
            subStat.SubStatLevel = subInfo.statLevel;
        }
    }
    return message;
}
} // namespace sim

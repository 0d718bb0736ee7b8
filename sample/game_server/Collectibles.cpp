// What the player has of heroes and gear, as JSON. It stands in for the collectible service.
#include "sample/game_server/SamplePlayer.h"
#include <nlohmann/json.hpp>

// In the order in which he got them.
template <class T, class Write>
static nlohmann::json List(const ById<T>& things, Write write)
{
    std::map<int, nlohmann::json> sorted;
    for (const auto& [id, thing] : things) sorted[std::stoi(id)] = write(id, thing);
    nlohmann::json list = nlohmann::json::array();
    for (auto& [number, json] : sorted) list.push_back(std::move(json));
    return list;
}

std::string SamplePlayer::DescribeCollectibles() const
{
    const auto writeHero = [&](const std::string& id, const gamemsg::HeroSnapshotT& hero) {
        nlohmann::json worn = nlohmann::json::array();
        for (const auto& [pieceId, piece] : gear)
            if (piece.wornBy == id) worn.push_back(pieceId);
        return nlohmann::json{{"id", id},
                              {"hero", hero.Id.Str()},
                              {"level", hero.Level},
                              {"ascension", hero.Ascension},
                              {"evolution", hero.Evolution},
                              {"skill", hero.Skill},
                              {"equipment", worn}};
    };
    const auto writeGear = [](const std::string& id, const Gear& piece) {
        return nlohmann::json{{"id", id},
                              {"type", piece.type},
                              {"slot", static_cast<int>(piece.slot)},
                              {"rarity", data::EnumNameLootQuality(piece.quality)},
                              {"stars", piece.stars},
                              {"level", piece.level},
                              {"stored_xp", piece.storedXp}};
    };
    return nlohmann::json{{"heroes", List(heroes, writeHero)}, {"gear", List(gear, writeGear)}}.dump();
}

#include "tools/gamedata/AssetNames.h"
#include <filesystem>
#include <fstream>

// The places for levels on the map of a campaign.
static void AddPlaces(const nlohmann::json& value, std::set<std::string>& places)
{
    if (value.is_object() && value.contains("levelNodePositions"))
        for (const auto& node : value["levelNodePositions"]) places.insert(node);
    if (value.is_structured())
        for (const auto& item : value) AddPlaces(item, places);
}

// Files are called NAME.KIND.json, or GROUP.KINDs.json and have several by name.
Ids ReadAssetNames(const std::string& folder)
{
    static const std::string levels = "Assets/Scenes/Levels/"; // rows name these without it
    static const std::string atlas = "asset.atlas";
    Ids ids;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
    {
        const auto path = entry.path();
        if (path.extension() != ".json" || path.stem().extension().empty()) continue;
        const std::string kind = "asset." + path.stem().extension().string().substr(1);
        const std::string address = path.stem().stem().string();
        ids[kind].insert(address);
        const bool isMap = kind == "asset.template" && address.starts_with("levels-");
        if (!kind.ends_with("s") && kind != atlas && !isMap) continue;
        std::ifstream file(path);
        const auto group = nlohmann::json::parse(file, nullptr, false);
        if (!group.is_object()) continue; // the game tells of it
        if (isMap) AddPlaces(group, ids["asset." + address]);
        if (isMap) continue;
        if (kind == atlas)
        {
            for (const auto& [name, _] : group.items())
            {
                ids["asset." + address].insert(name);
                ids["asset.sprite"].insert(address + "[" + name + "]");
            }
            continue;
        }
        auto& names = ids[kind.substr(0, kind.size() - 1)];
        for (const auto& [name, _] : group.items())
            names.insert(name.starts_with(levels) ? name.substr(levels.size()) : name);
    }
    return ids;
}

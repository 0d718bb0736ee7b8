#include "tools/gamedata/AssetNames.h"
#include <filesystem>
#include <fstream>

// Adds the names of the places for levels on a campaign's map.
static void AddPlaces(const nlohmann::json& value, std::set<std::string>& places)
{
    if (value.is_object() && value.contains("levelNodePositions"))
        for (const auto& node : value["levelNodePositions"]) places.insert(node);
    if (value.is_structured())
        for (const auto& item : value) AddPlaces(item, places);
}

static void AddAtlas(Ids& ids, const std::string& atlas, const nlohmann::json& sprites)
{
    for (const auto& [name, _] : sprites.items())
    {
        ids["asset." + atlas].insert(name);
        ids["asset.sprite"].insert(atlas + "[" + name + "]");
    }
}

// Adds the names of a group whose assets are of one kind, such as "sprites".
static void AddGroup(Ids& ids, const std::string& kinds, const nlohmann::json& group)
{
    static const std::string levels = "Assets/Scenes/Levels/"; // rows leave this out
    const std::string kind = kinds.substr(0, kinds.size() - (kinds == "atlases" ? 2 : 1));
    auto& names = ids["asset." + kind];
    for (const auto& [name, asset] : group.items())
    {
        const std::string address = name.substr(0, name.find(" +"));
        names.insert(address.starts_with(levels) ? address.substr(levels.size()) : address);
        if (kind == "atlas") AddAtlas(ids, address, asset);
    }
}

static nlohmann::json ReadAssets(const std::filesystem::path& path)
{
    std::ifstream file(path);
    try
    {
        return nlohmann::json::parse(file, nullptr, true, true); // comments are allowed, as in the game
    }
    catch (const nlohmann::json::exception& error) // otherwise its assets would be reported missing
    {
        throw std::runtime_error(path.string() + ": " + Reason(error));
    }
}

// Lists the assets by their files. NAME.KIND.json is one asset, GROUP.KINDs.json has several by name, and
// GROUP.assets.json several such groups.
Ids ReadAssetNames(const std::string& folder)
{
    Ids ids;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(
             folder, std::filesystem::directory_options::follow_directory_symlink))
    {
        const auto path = entry.path();
        if (path.extension() != ".json" || path.stem().extension().empty()) continue;
        const std::string kind = path.stem().extension().string().substr(1);
        const std::string address = path.stem().stem().string();
        ids["asset." + kind].insert(address);
        const bool isMap = kind == "template" && address.starts_with("levels-");
        if (!kind.ends_with("s") && !isMap) continue;
        const auto json = ReadAssets(path);
        if (!json.is_object()) continue; // the game reports such a file
        if (isMap)
            AddPlaces(json, ids["asset." + address]);
        else if (kind == "atlas")
            AddAtlas(ids, address, json);
        else if (kind == "assets")
            for (const auto& [kinds, group] : json.items()) AddGroup(ids, kinds, group);
        else
            AddGroup(ids, kind, json);
    }
    return ids;
}

#pragma once
// One reward, granted or promised. Everything that shows rewards uses this record.
//
//     for (const auto& reward : reply->Rewards) rewards.push_back(LootReward::BuildFromServerReward(*reward));
//
// Rewards that game data writes as text are read by Parsing.h.
#include "engine/draw/Color.h"
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace gamemsg
{
struct RewardT;
}

struct LootReward
{
    enum class LootType : std::int32_t
    {
        None = -1,
        Currency = 0,
        Hero = 1,
        LootTable = 3,
        Tome = 6,
        Treasury = 7,
        Equipment = 8
    };

    enum class Category : std::int32_t
    {
        Other,
        FirstClear,
        ThreeStar,
        Regular,
        Extra,
        Limited,
        TimespanLimited
    };

    LootType Type = LootType::None;
    std::string Id;       // in game data
    std::string uniqueId; // of the owned item that it created, if any
    Category LootCategory = Category::Other;
    int Amount = 0;

    LootReward() = default;
    LootReward(LootType type, std::string id, int amount) : Type(type), Id(std::move(id)), Amount(amount) {}
    LootReward(LootType type, Category category, std::string id, int amount)
        : Type(type), Id(std::move(id)), LootCategory(category), Amount(amount)
    {
    }

    // --- Rewards from the server: ServerRewards.cpp
    static LootReward BuildFromServerReward(const gamemsg::RewardT& reward);
    static std::vector<LootReward> BuildFromServerRewards(
        const std::vector<std::shared_ptr<gamemsg::RewardT>>& rewards);

    // Returns the type of a collectible that is still on its way to the player.
    static LootType GetLootTypeForNftTransaction(const std::string& id, const std::string& uniqueId);

    friend bool operator==(const LootReward&, const LootReward&) = default;
};

using LootRewards = std::vector<LootReward>;

// A reward as a cell shows it, with a tag such as "rare" or "first clear".
class LootDisplayData
{
  public:
    LootDisplayData() = default;
    LootDisplayData(const LootReward& reward, bool showAmount)
        : _lootId(reward.Id), _lootType(reward.Type), _amount(reward.Amount), _showAmount(showAmount)
    {
    }

    LootReward::LootType GetLootType() const { return _lootType; }
    const std::string& GetLootId() const { return _lootId; }
    const std::string& GetDisplayId() const { return _lootId; } // rewards with the same one are shown together
    const std::string& GetTag() const { return _tag; }
    const Color& GetTagColor() const { return _tagColor; }
    int GetTotalAmount() const { return _amount; }
    bool ShouldShowAmount() const { return _showAmount; }

    void SetTag(std::string tag) { _tag = std::move(tag); }
    void SetTagColor(const Color& color) { _tagColor = color; }
    void SetAmount(int amount) { _amount = amount; }
    void SetShouldShowAmount(bool show) { _showAmount = show; }

  private:
    std::string _lootId;
    std::string _tag;
    Color _tagColor{0, 0, 0, 0};
    LootReward::LootType _lootType = LootReward::LootType::None;
    int _amount = 0;
    bool _showAmount = false;
};

// Every condition and every reward that the sample's rows name is understood.
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "services/rewards/LootReward.h"
#include "services/rewards/Parsing.h"
#include "tests/support/SampleGameTest.h"
#include <nlohmann/json.hpp>

namespace
{
using Visit = std::function<void(const std::string& member, const std::string& text)>;

void Walk(const nlohmann::json& value, const std::string& member, const Visit& visit)
{
    if (value.is_object())
        for (const auto& [name, inner] : value.items()) Walk(inner, name, visit);
    else if (value.is_array())
        for (const auto& inner : value) Walk(inner, member, visit);
    else if (value.is_string())
        visit(member, value.get<std::string>());
}

bool IsCondition(const std::string& member)
{
    return (member.find("Condition") != member.npos && member != "ConditionType") || member.ends_with("Prereq");
}

bool IsReward(const std::string& member)
{
    return member == "Items" || member == "Reward" || member == "RewardItems" ||
           (member.ends_with("Rewards") && member != "LeaderboardRewards");
}
} // namespace

TEST_F(SampleGame, EveryConditionAndRewardIsUnderstood)
{
    const auto* checker = ServicesManager::Get<ConditionsChecker>();
    int count = 0;
    const auto data = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../../sample/data";
    for (const auto& file : std::filesystem::recursive_directory_iterator(data))
    {
        if (file.path().extension() != ".json" ||
            file.path().string().find("/texts/", data.string().size()) != std::string::npos)
            continue;
        std::ifstream stream(file.path());
        Walk(nlohmann::json::parse(stream), "", [&](const std::string& member, const std::string& text) {
            if (IsCondition(member))
                EXPECT_TRUE(checker->IsConditionValid(text)) << file.path() << " " << text;
            else if (IsReward(member))
                EXPECT_TRUE(Parsing::ParseLootRewardsFromString(text)) << file.path() << " " << text;
            else
                return;
            count++;
        });
    }
    EXPECT_GT(count, 300);
}

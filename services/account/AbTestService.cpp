#include "services/account/AbTestService.h"
#include "KeltoGameDataTypes/schema/tuning_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "ZorvikCore/Logger.h"
#include "net/ServerCommunicator.h"
#include <algorithm>

static const LoadsAtStart<&AbTestService::StartupTaskSync> loads{"AbTestService-groups"};

AbTestService::AbTestService()
{
    if (auto* gameData = ServicesManager::Get<AbGameDataService>()) gameData->SetAbTests(this);
}

Task<TaskResult> AbTestService::StartupTaskSync(Ref<net::ServerCommunicator> server)
{
    const auto reply = co_await server.Get()->GetABTestGroups();
    if (!reply->Success) co_return TaskResult::Failure("Failed to sync ab groups");
    InitGroups(*reply);
    co_return TaskResult::Success();
}

void AbTestService::InitGroups(const gamemsg::GetABTestGroupsResponseT& reply)
{
    _groupAssignments.clear();
    _activeTests.clear();
    _inited = true;
    const auto* gameData = ServicesManager::Get<GameDataService>();
    if (!gameData) return;
    for (const auto& assigned : reply.TestGroups)
    {
        const auto* groups = gameData->GetItem<SO_AbTestsData>(assigned->TestId);
        if (!groups) continue;
        for (const data::AbTestsDataT& group : *groups)
        {
            if (group.GroupId != assigned->GroupId) continue;
            _groupAssignments.emplace_back(assigned->TestId, &group);
            if (group.TestType != data::AbTestTypes::DefaultData &&
                std::ranges::find(_activeTests, group.TestType) == _activeTests.end())
                _activeTests.push_back(group.TestType);
        }
    }
}

const data::AbTestsDataT* AbTestService::GetAbTestDataForThisAccount(const std::string& testId) const
{
    for (const auto& [test, group] : _groupAssignments)
        if (test == testId) return group;
    const auto* gameData = ServicesManager::Get<GameDataService>();
    const bool exists = gameData && gameData->GetItem<SO_AbTestsData>(testId);
    Logger::Error(
        "AB Test Error", Owner::Default,
        {{"reason", exists ? "This account is missing a group assignment for this test" : "This test does not exist"}});
    return nullptr;
}

std::vector<std::string> AbTestService::GetAllActiveGroupIds() const
{
    std::vector<std::string> ids;
    for (const auto& [test, group] : _groupAssignments) ids.push_back(group->GroupId);
    return ids;
}

std::string AbTestService::GetGroupString()
{
    const auto* service = ServicesManager::Get<AbTestService>();
    if (!service || !service->IsInited()) return "AbTestService not intialized at this point in startup";
    auto ids = service->GetAllActiveGroupIds();
    std::ranges::sort(ids);
    std::string text;
    for (const std::string& id : ids) text += (text.empty() ? "" : " | ") + id;
    return text;
}

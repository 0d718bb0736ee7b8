#include "services/account/AbTestService.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/tuning_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/Logger.h"
#include "net/ServerCommunicator.h"
#include <algorithm>

static const LoadsAtStart<&AbTestService::StartupTaskSync> loads{"AbTestService-groups"};

AbTestService::AbTestService()
{
    The<AbGameDataService>().SetAbTests(this);
}

Task<TaskResult> AbTestService::StartupTaskSync(Ref<net::ServerCommunicator> server)
{
    const auto reply = co_await server->GetABTestGroups();
    if (!reply->Success) co_return TaskResult::Failure("Failed to sync ab groups");
    InitGroups(*reply);
    co_return TaskResult::Success();
}

static const data::AbTestsDataT* FindGroup(std::string_view testId, std::string_view groupId)
{
    const auto* groups = Row<SO_AbTestsData>(testId);
    if (!groups) return nullptr;
    const auto found = std::ranges::find_if(*groups, [&](const auto& group) { return group.GroupId == groupId; });
    return found == groups->end() ? nullptr : &*found;
}

void AbTestService::InitGroups(const gamemsg::GetABTestGroupsResponseT& reply)
{
    _groupAssignments.clear();
    _inited = true;
    for (const auto& assigned : reply.TestGroups)
        if (const auto* group = FindGroup(assigned->TestId, assigned->GroupId))
            _groupAssignments.emplace_back(assigned->TestId, group);
    UpdateActiveTests();
}

Task<bool> AbTestService::DebugChangeTestGroup(std::string testId, std::string groupId)
{
    const auto reply = co_await The<net::ServerCommunicator>().DebugSetAbTestGroup(testId, groupId);
    if (reply->Success) co_await StartupTaskSync(&The<net::ServerCommunicator>()); // looked up again: it may be new
    co_return reply->Success;
}

void AbTestService::UpdateActiveTests()
{
    _activeTests.clear();
    for (const auto& [test, group] : _groupAssignments)
        if (group->TestType != data::AbTestTypes::DefaultData &&
            std::ranges::find(_activeTests, group->TestType) == _activeTests.end())
            _activeTests.push_back(group->TestType);
}

const data::AbTestsDataT* AbTestService::GetAbTestDataForThisAccount(const std::string& testId) const
{
    for (const auto& [test, group] : _groupAssignments)
        if (test == testId) return group;
    const bool exists = Row<SO_AbTestsData>(testId);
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

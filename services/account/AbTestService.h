#pragma once
// The A/B test groups that this player belongs to. They decide between variants of game data rows: ask
// AbGameDataService for such rows.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "services/GameService.h"

namespace data
{
struct AbTestsDataT;
}

namespace gamemsg
{
struct GetABTestGroupsResponseT;
}

class AbTestService : public GameService, public IHasAbDataConfig
{
  public:
    AbTestService();

    Task<TaskResult> StartupTaskSync(Ref<net::ServerCommunicator> server);
    bool IsInited() const { return _inited; }

    // Returns the tests in the server's order. If several have a variant of a row, the first one counts.
    const AbTests& GetActiveNonDefaultTestTypes() const override { return _activeTests; }

    const data::AbTestsDataT* GetAbTestDataForThisAccount(const std::string& testId) const;
    Task<bool> DebugChangeTestGroup(std::string testId, std::string groupId); // false for an unknown one
    std::vector<std::string> GetAllActiveGroupIds() const;
    static std::string GetGroupString(); // for telemetry

  private:
    void InitGroups(const gamemsg::GetABTestGroupsResponseT& reply);
    void UpdateActiveTests();

    std::vector<std::pair<std::string, const data::AbTestsDataT*>> _groupAssignments; // the player's group in each test
    AbTests _activeTests;
    bool _inited = false;
};

// Developer commands for the player's account and clock.
#include "KeltoGameDataTypes/schema/tuning_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "net/PlayerLaunch.h"
#include "net/ServerCommunicator.h"
#include "services/account/AbTestService.h"
#include "services/account/AccountService.h"

static net::ServerCommunicator* Server()
{
    return ServicesManager::Get<net::ServerCommunicator>();
}

static Task<> ExpireSession()
{
    Server()->DebugForceExpireSession();
    return net::ServerCommunicator::NextSession();
}

static Task<DebugResult> SetOffset(int days, int hours, int minutes)
{
    const auto reply = co_await Server()->DebugSetTimeOffset(days, hours, minutes);
    if (!reply->Success) co_return DebugResult{false, "Failed to set offset."};
    co_await ExpireSession(); // the new session brings the new clock
    co_return DebugResult();
}

static Task<DebugResult> SetTimeOffset(std::string input)
{
    const bool isRelative = input.starts_with("+");
    if (isRelative) input.erase(0, 1);
    const auto words = Split(input, " ");
    if (words.size() > 3)
        co_return DebugResult{false, Format("Invalid number of parts, expected at most 3, got {0}", words.size())};
    int parts[3] = {};
    for (std::size_t i = 0; i < words.size(); i++)
        if (!StandardParser::ParseInt(words[i], parts[i])) co_return DebugResult{false, "Failed to parse a number."};
    const TimeOffset now = isRelative ? The<AccountService>().GetTimeOffset() : TimeOffset();
    co_return co_await SetOffset(now.days + parts[0], now.hours + parts[1], now.minutes + parts[2]);
}

static std::string DescribeTimeOffset()
{
    const TimeOffset now = The<AccountService>().GetTimeOffset();
    return Format("CURRENT TIME: {0}\nCURRENT OFFSET: {1} Days, {2} Hours, {3} Minutes.\n\nSets the current time "
                  "offset. Format is '(+)days hours minutes' or '(+)days hours' or '(+)days'. Blank will clear any "
                  "offset. The plus is optional and it will add to your current offset instead of setting an absolute "
                  "time.",
                  TimeService::UTCNow().ToText(), now.days, now.hours, now.minutes);
}

static Task<DebugResult> AddFlag(std::string input)
{
    const auto words = Split(input, " \t\r\n");
    if (words.size() != 1)
        co_return DebugResult{false, words.empty() ? "input can not be blank" : "input can not have whitespace"};
    const auto reply = co_await Server()->DebugAddAccountFlag(words[0]);
    co_return DebugResult{reply->Success, reply->Success ? "Flag added" : "failed to add flag"};
}

static Task<DebugResult> GetTestGroup(std::string test)
{
    const auto* group = The<AbTestService>().GetAbTestDataForThisAccount(test);
    return DoneTask(group ? DebugResult{true, group->GroupId} : DebugResult{false, "Invalid test id"});
}

static Task<DebugResult> SetTestGroup(std::string test, std::string group)
{
    const bool isSet = co_await The<AbTestService>().DebugChangeTestGroup(test, group);
    co_return isSet ? DebugResult()
                    : DebugResult{false, "Invalid test or group id, or the chosen group is not active."};
}

static gamemsg::Reply<gamemsg::DebugResponseT> SetTermsVersion(int version)
{
    return Server()->DebugSetLastAcceptedTermsVersion(version);
}

static std::string DescribeTermsVersion()
{
    const auto* platform = net::PlayerLaunch::GetClientVars();
    return Format("Sets the given number as the last accepted terms version for current player.<br>Current accepted "
                  "terms version (slow to update): {0}<br>Current terms version in portal config: {1}",
                  The<AccountService>().GetLastAcceptedTermsVersion(), platform ? platform->current_terms_version : 0);
}

static const DebugCommand commands[] = {
    {"Set Time Offset", &DescribeTimeOffset, &SetTimeOffset},
    {"Force Session Expire", "With will fake expiring your session for easy testing.", &ExpireSession},
    {"Add Account Flag",
     "input: any string which is an account flag. can not have spaces and will be saved as lowercase", &AddFlag},
    {"Set Accepted Terms Version", &DescribeTermsVersion, &SetTermsVersion},
    {"Set Test Group", "Sets user's test group for a specific test\nFormat: <test_id> <group_id>", &SetTestGroup},
    {"Get Test Group", "Get's a user's test group for a specific test\nFormat: <test_id>", &GetTestGroup}};

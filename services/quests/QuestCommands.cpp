// Developer commands for quests.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Words.h"
#include "net/ServerCommunicator.h"
#include "services/quests/QuestService.h"
#include <algorithm>

using Ids = std::vector<std::string>;

static Task<bool> Complete(Ids ids, bool collects)
{
    const auto reply =
        co_await The<net::ServerCommunicator>().DebugCompleteQuests(gamemsg::Texts(ids.begin(), ids.end()), collects);
    co_await The<QuestService>().RefreshAllQuests();
    co_return reply->Success;
}

// Returns the quests that must be collected before this one. A header waits for its whole group.
static Ids GetDependencies(const std::string& id)
{
    Ids needed;
    const auto* quest = Quest::GetData(id);
    if (!quest) return needed;
    for (const auto* conditions : {&quest->UnlockPrereq, &quest->VisiblePrereq})
        for (const Text& condition : *conditions)
            if (const auto words = Split(ToLower(condition), " "); words.size() == 2 && words[0] == "quest_collected")
                needed.push_back(words[1]);
    if (!quest->IsUberHeader || quest->GroupId.Str().empty()) return needed;
    const auto* rows = AllRows<SO_QuestData>();
    for (const std::string_view other : rows->GetKeys())
        if (other != id && rows->GetItem(other)->GroupId == quest->GroupId) needed.emplace_back(other);
    return needed;
}

// Adds all direct and indirect dependencies of a quest: the deepest first, each once. `seen` also breaks cycles.
static void AddDependencies(const std::string& id, Ids& ids, std::set<std::string>& seen)
{
    for (const std::string& needed : GetDependencies(id))
        if (Quest::GetData(needed) && seen.insert(needed).second)
        {
            AddDependencies(needed, ids, seen);
            if (std::ranges::find(ids, needed) == ids.end()) ids.push_back(needed);
        }
}

static std::optional<DebugResult> Refuse(const Ids& ids)
{
    if (ids.empty()) return DebugResult{false, "Invalid Quest Ids, must include at least one quest Id"};
    const auto unknown = std::ranges::find_if_not(ids, [](const std::string& id) { return Quest::GetData(id); });
    return unknown == ids.end() ? std::nullopt
                                : std::optional(DebugResult{false, Format("Invalid quest ID '{0}'", *unknown)});
}

static Task<DebugResult> CompleteQuests(Ids ids)
{
    if (const auto refusal = Refuse(ids)) co_return *refusal;
    co_return co_await Complete(ids, false) ? DebugResult() : DebugResult{false, "Failed"};
}

static Task<DebugResult> CompleteDependencies(Ids ids)
{
    if (const auto refusal = Refuse(ids)) co_return *refusal;
    Ids needed;
    for (const std::string& id : ids)
    {
        std::set<std::string> seen{id};
        AddDependencies(id, needed, seen);
    }
    for (const std::string& id : needed) // in this order, since each unlocks the next
        if (!co_await Complete({id}, true)) co_return DebugResult{false, Format("Failed at '{0}'", id)};
    co_return DebugResult();
}

static const DebugCommand commands[] = {
    {"Complete Quests", "Sets the progress of quests to their completed value\nFormat: \"<quest ID> ...\"",
     &CompleteQuests},
    {"Complete Quest Dependencies",
     "Sets the progress of all quests which are required to unlock this quest to their completed value\nFormat: "
     "\"<quest ID> ...\"",
     &CompleteDependencies}};

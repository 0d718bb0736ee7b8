#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;
using data::QuestObjective;

namespace
{
struct QuestRecords
{
    ById<QuestT> open;
    std::set<std::string> collected;
};
} // namespace

void SamplePlayer::SetQuestProgress(const std::string& quest, int progress)
{
    QuestT& record = Of<QuestRecords>().open[quest];
    record = {.Id = quest, .Progress = progress};
    Tell(updates->UpdatedQuests, record);
}

CompleteQuestResult SamplePlayer::CompleteQuest(const std::string& id, Rewards& given)
{
    const auto* row = gameData.GetItem<SO_QuestData>(id);
    auto& [open, collected] = Of<QuestRecords>();
    const auto quest = open.find(id);
    if (!row || quest == open.end()) return CompleteQuestResult::ErrorUnknownQuest;
    if (quest->second.Progress < row->ObjectiveValue) return CompleteQuestResult::ErrorRequirementsNotMet;
    Give(ReadRewards(row->Reward), given);
    if (!row->GroupId.Str().empty()) Count(QuestObjective::QuestGroupCollected, row->GroupId);
    if (row->Repeatable > 0)
    {
        SetQuestProgress(id, 0);
        return CompleteQuestResult::Success;
    }
    open.erase(quest);
    collected.insert(id);
    updates->CollectedQuests.push_back(id);
    return CompleteQuestResult::Success;
}

// Whether it counts for the quest, which may name levels, currencies and so on.
static bool IsMeant(const data::QuestDataT& quest, const std::string& what)
{
    return quest.ObjectiveParameters.empty() || Contains(quest.ObjectiveParameters, what);
}

void SamplePlayer::Count(CountedObjective objective, const std::string& what, int amount)
{
    for (const auto& [id, quest] : ById<QuestT>(Of<QuestRecords>().open))
    {
        const auto* row = gameData.GetItem<SO_QuestData>(id);
        if (!row || row->Objective != objective.id || quest.Progress >= row->ObjectiveValue || amount == 0) continue;
        if (IsMeant(*row, what))
            SetQuestProgress(id, static_cast<int>(std::clamp<std::int64_t>(std::int64_t{quest.Progress} + amount, 0,
                                                                           row->ObjectiveValue)));
    }
}

void SamplePlayer::HearOfLink()
{
    account.HasLinkedAccount = true;
    Count(QuestObjective::LinkAccount);
}

namespace
{
struct Quests
{
    SamplePlayer& player;
    QuestRecords& records = player.Of<QuestRecords>();

    template <class T>
    T NextResets() const
    {
        const DateTime today = player.Now().Date();
        T reply;
        reply.NextDailyReset = (today + TimeSpan::FromDays(1)).FileTime();
        reply.NextWeeklyReset = (today + TimeSpan::FromDays(7 - (today.DayOfWeek() + 6) % 7)).FileTime(); // on Monday
        reply.NextMonthlyReset = (today - TimeSpan::FromDays(today.Day() - 1)).AddMonths(1).FileTime();
        return reply;
    }

    QuestsInitResponseT Answer(const QuestsInitRequestT&)
    {
        for (const auto& [id, quest] : records.open) // one that is missing from the game data waits until it is back
            if (player.gameData.GetItem<SO_QuestData>(id)) Tell(player.updates->UpdatedQuests, quest);
        player.updates->CollectedQuests.assign(records.collected.begin(), records.collected.end());
        return NextResets<QuestsInitResponseT>();
    }

    CalculateQuestResetTimersResponseT Answer(const CalculateQuestResetTimersRequestT&)
    {
        return NextResets<CalculateQuestResetTimersResponseT>();
    }

    // Returns the progress with which a quest begins: what can't be done again, such as winning a level for the first
    // time, counts even if it was done before.
    int ProgressAtStart(const data::QuestDataT& quest) const
    {
        int stars = 0;
        switch (quest.Objective)
        {
        case QuestObjective::PlayerLogin: return 1;
        case QuestObjective::AccountLevel: return player.account.Level;
        case QuestObjective::LinkAccount: return player.account.HasLinkedAccount;
        case QuestObjective::DefeatLevel:
            return std::ranges::any_of(player.runs, [&](const auto& run) {
                return run.second.Attempts > run.second.FailedAttempts && IsMeant(quest, run.first);
            });
        case QuestObjective::EarnCombatStars:
            for (const auto& [level, run] : player.runs)
                if (IsMeant(quest, player.rows.GetItem<SO_LevelData>(level)->CampaignId)) stars += run.Stars;
            return stars;
        default: return 0;
        }
    }

    StartQuestsResponseT Answer(const StartQuestsRequestT& request)
    {
        for (const Text& quest : request.QuestIds)
        {
            const auto* row = player.gameData.GetItem<SO_QuestData>(quest);
            if (row && !records.open.contains(quest) && !records.collected.contains(quest))
                player.SetQuestProgress(quest, std::min(ProgressAtStart(*row), row->ObjectiveValue));
        }
        return {};
    }

    // Takes over progress that only the client sees, such as defeated enemies.
    ProgressQuestsResponseT Answer(const ProgressQuestsRequestT& request)
    {
        for (std::size_t i = 0; i < std::min(request.QuestIds.size(), request.Progress.size()); i++)
        {
            const auto quest = records.open.find(request.QuestIds[i]);
            const auto* row = player.gameData.GetItem<SO_QuestData>(request.QuestIds[i]);
            if (quest == records.open.end() || !row) continue;
            const int progress = std::min(request.Progress[i], row->ObjectiveValue);
            if (progress > quest->second.Progress) player.SetQuestProgress(quest->first, progress);
        }
        return {};
    }

    CompleteQuestResponseT Answer(const CompleteQuestRequestT& request)
    {
        CompleteQuestResponseT reply;
        reply.QuestId = request.QuestId;
        reply.Result = player.CompleteQuest(request.QuestId, reply.Rewards);
        return reply;
    }

    CompleteQuestsResponseT Answer(const CompleteQuestsRequestT& request)
    {
        CompleteQuestsResponseT reply;
        for (const Text& quest : request.QuestIds)
            if (player.CompleteQuest(quest, reply.Rewards) == CompleteQuestResult::Success)
                reply.CompletedQuestIds.push_back(quest);
        return reply;
    }

    // Whether the timespans were closed on any day since then, looking back a year at most: a quest that opens again
    // starts over.
    bool WasClosed(const std::vector<Text>& timespans, DateTime since) const
    {
        const DateTime now = player.Now();
        for (DateTime day = std::max(since, now - TimeSpan::FromDays(365)); day < now; day += TimeSpan::FromDays(1))
            if (!player.IsOpen(timespans, day)) return true;
        return !player.IsOpen(timespans);
    }

    // Mails the rewards that the player has earned but not collected.
    template <class F>
    void SendWhatWaits(F isOver) const
    {
        const auto rowOfWaiting = [&](const QuestT& quest) {
            const auto* row = player.gameData.GetItem<SO_QuestData>(quest.Id);
            return row && quest.Progress >= row->ObjectiveValue && isOver(quest.Id) ? row : nullptr;
        };
        for (const auto& [id, quest] : ById<QuestT>(records.open)) // they count towards the prize of their group
            if (const auto* row = rowOfWaiting(quest); row && !row->GroupId.Str().empty())
                player.Count(QuestObjective::QuestGroupCollected, row->GroupId);
        Rewards waiting;
        for (const auto& [id, quest] : records.open)
        {
            const auto* row = rowOfWaiting(quest);
            if (!row) continue;
            for (const auto& reward : ReadRewards(row->Reward))
                if (reward->Id != "daily_currency" && reward->Id != "weekly_currency") // these points expire
                    AddTo(waiting, *reward);
        }
        if (waiting.empty()) return;
        if (MessagesInfoT* letter = player.SendMail("mail_quest_rewards")) letter->Attachments = std::move(waiting);
    }

    void Reset(const SamplePlayer::Due& due)
    {
        const auto isOver = [&](const std::string& id) {
            const auto* quest = player.gameData.GetItem<SO_QuestData>(id);
            if (!quest) return false;
            switch (quest->ResetFreq)
            {
            case data::QuestResetType::Daily: return due.day;
            case data::QuestResetType::Weekly: return due.week;
            case data::QuestResetType::Monthly: return due.month;
            case data::QuestResetType::Timespan: return WasClosed(quest->Timespans, due.since);
            default: return false;
            }
        };
        SendWhatWaits(isOver);
        const auto reset = [&](const std::string& id) {
            if (!isOver(id)) return false;
            player.updates->ResetQuests.push_back(id);
            return true;
        };
        std::erase_if(records.open, [&](const auto& quest) { return reset(quest.first); });
        std::erase_if(records.collected, reset);
    }
};
} // namespace

static void LearnQuests(SamplePlayer& player)
{
    player.resets.push_back([&player](const SamplePlayer::Due& due) { Quests{player}.Reset(due); });
    player.Learn<ProgressQuestsRequestT, CompleteQuestRequestT, CompleteQuestsRequestT>(Quests{player});
    player.LearnQuestions<QuestsInitRequestT, CalculateQuestResetTimersRequestT, StartQuestsRequestT>(Quests{player});
}

static const SampleFeature quests(&LearnQuests);

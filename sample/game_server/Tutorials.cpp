#include "KeltoGameDataTypes/schema/tutorials_generated.h"
#include "KeltoNetworking/game/tutorials_generated.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

namespace
{
struct TutorialRecords
{
    ById<int> finished; // how often, by tutorial
};

struct Tutorials
{
    SamplePlayer& player;
    ById<int>& finished = player.Of<TutorialRecords>().finished;

    GetTutorialRecordsResponseT Answer(const GetTutorialRecordsRequestT&)
    {
        if (!player.IsNewcomer()) FinishAll();
        GetTutorialRecordsResponseT reply;
        for (const auto& [id, times] : finished)
        {
            reply.TutorialIds.push_back(id);
            reply.TimesPlayed.push_back(times);
            reply.Completed.push_back(true);
        }
        return reply;
    }

    void FinishAll()
    {
        for (const std::string_view place : player.gameData.GetResource<SO_TutorialsData>()->GetKeys())
            for (const auto& tutorial : *player.gameData.GetItem<SO_TutorialsData>(place))
                finished.try_emplace(tutorial.AddressableID, 1);
    }

    EndTutorialRecordResponseT Answer(const EndTutorialRecordRequestT& request)
    {
        finished[request.TutorialId]++;
        return {};
    }

    // Only finished tutorials count.
    TutorialInitResponseT Answer(const TutorialInitRequestT&) { return {}; }
    StartTutorialRecordResponseT Answer(const StartTutorialRecordRequestT&) { return {}; }
    TutorialTelemetryResponseT Answer(const TutorialTelemetryRequestT&) { return {}; }
};
} // namespace

static void LearnTutorials(SamplePlayer& player)
{
    player.LearnQuestions<GetTutorialRecordsRequestT, EndTutorialRecordRequestT, TutorialInitRequestT,
                          StartTutorialRecordRequestT, TutorialTelemetryRequestT>(Tutorials{player});
}

static const SampleFeature tutorials(&LearnTutorials);

// The sample's player has the tutorials behind him.
#include "KeltoGameDataTypes/schema/tutorials_generated.h"
#include "sample/game_server/SamplePlayer.h"

static void LearnTutorials(SamplePlayer& player)
{
    if (player.IsNewcomer()) return;
    for (const std::string_view place : player.gameData.GetResource<SO_TutorialsData>()->GetKeys())
        for (const auto& tutorial : *player.gameData.GetItem<SO_TutorialsData>(place))
            player.tutorials[tutorial.AddressableID] = 1;
}

static const SampleFeature tutorials(&LearnTutorials);

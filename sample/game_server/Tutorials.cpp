// The sample's player has the tutorials behind him, unless TUTORIALS=new is in the environment.
#include "KeltoGameDataTypes/schema/tutorials_generated.h"
#include "sample/game_server/SamplePlayer.h"
#include <cstdlib>

static void LearnTutorials(SamplePlayer& player)
{
    if (player.IsNewcomer() || std::getenv("TUTORIALS")) return;
    for (const std::string_view place : player.gameData.GetResource<SO_TutorialsData>()->GetKeys())
        for (const auto& tutorial : *player.gameData.GetItem<SO_TutorialsData>(place))
            player.tutorials[tutorial.AddressableID] = 1;
}

static const SampleFeature tutorials(&LearnTutorials);

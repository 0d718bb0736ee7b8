#pragma once
// Where the player goes from a battle. It remembers what outlives the battle, and ends the battle on his arrival.
//
//     The<BattleReturn>().GoToHome().Forget();
#include "ZorvikCore/Delegate.h"
#include "services/GameService.h"
#include "widgets/Navigation.h"

namespace data
{
struct LevelDataT;
}

namespace battle
{
class BattleReturn : public GameService
{
  public:
    BattleReturn();

    // What the map does when the player arrives.
    enum class InitStyle
    {
        Nothing,
        SelectNextLevel,
        OpenLevel, // shows the team select for it
        FocusNextLevel,
        ReselectLevel
    };

    // The dialogs that tell how a battle has ended.
    static constexpr const char* results[] = {"ui-screen-victory", "ui-screen-defeat", "ui-screen-retry",
                                              "ui-screen-pvp_gameover"};

    bool IsAutoPlay = false; // the battle plays itself
    std::string LastLevelId; // the level whose result was shown last

    // These tasks end when the player is there, and the battle is gone.
    Task<> GoToHome(Instruction instruction = nullptr);
    Task<> GoAlong(std::vector<std::string> way); // to any place that a go-to location names
    Task<> GoToMap(std::string levelId, InitStyle style);
    Task<> GoToNextLevel(std::string levelId);
    Task<> GoBackToLevelSelect(std::string levelId, InitStyle style);
    Task<> GoBackToCampaignSelect(std::string levelId);

    static bool DoesNextLevelExist(std::string_view levelId);

  private:
    Task<> Cover();
    Task<> GoHomeWith(Instruction instruction);
    Task<> Leave(Delegate<Task<>()> way);
    Task<> ArriveAtHome(Instruction instruction);
    Task<> ArriveAlong(std::vector<std::string> way);
    Task<> ArriveAtChapters(const data::LevelDataT* level);
    Task<> ArriveAtLevel(const data::LevelDataT* level, InitStyle style);
    void EndBattle();
    void OnScreenDidAppear(const std::string& screen, bool isFirstAppearance);

    bool _isLeaving = false;
};
} // namespace battle

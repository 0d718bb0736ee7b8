#pragma once
// Takes the player from a battle to another screen, and ends the battle on arrival. Keeps what must outlive the battle.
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
        OpenLevel, // shows the team selection for the level
        FocusNextLevel,
        ReselectLevel
    };

    // The dialogs that show a battle's result.
    static constexpr const char* results[] = {"ui-screen-victory", "ui-screen-defeat", "ui-screen-retry",
                                              "ui-screen-pvp_gameover"};

    bool IsAutoPlay = false; // the battle plays itself
    std::string LastLevelId; // the level whose result was shown last

    // These tasks end when the player has arrived and the battle is gone.
    Task<> GoToHome(Instruction instruction = nullptr);
    Task<> GoAlong(std::vector<std::string> way); // `way`: the screens to go through, as in a go-to location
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

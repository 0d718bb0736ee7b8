#pragma once
// Introduces the player to matches: a practice match against the computer, with borrowed heroes.
//
//     PvpIntroductionDialogController::Show("pvp_practice").Forget();
#include "engine/ui/Command.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "widgets/Rewards.h"

namespace data
{
struct LevelDataT;
}

namespace matchmaking
{
class PvpIntroductionViewModel : public ViewModel
{
    REFLECTED(PvpIntroductionViewModel)
  public:
    Task<> FetchData(std::string levelId);

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Description)
    PROPERTY(std::string, ItemTitle) // this and the next two describe the level
    PROPERTY(std::string, ItemDescription)
    PROPERTY(std::string, Sprite)
    LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)
    PROPERTY(std::shared_ptr<engine::Command>, BattleCommand)

  private:
    Task<> OnBattleCommand();
    Task<> StartBattle();

    const data::LevelDataT* _levelData = nullptr;
    bool _processingBattleStart = false;
};

class PvpIntroductionDialogController : public ScreenDialogController
{
    REFLECTED(PvpIntroductionDialogController)
  public:
    static Task<bool> Show(std::string levelId); // ends when the dialog has opened

    Task<> WillBeginScreen(Any levelId) override;

  private:
    Ref<PvpIntroductionViewModel> _model;
};
} // namespace matchmaking

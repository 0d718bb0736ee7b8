#pragma once
// The quest screen: the quests of a super-category. The older screen, the class ObjectivesScreen, is in
// spare/ClassicObjectives.h.
//
//     ObjectivesScreenController::Show(data::QuestSuperCategory::Missions).Forget();
//     NavigationController::DirectNavigationCheck("ui-screen-objectives | missions | daily").Forget();
#include "KeltoGameDataTypes/Enums.h"
#include "toolkit/screens/ScreenController.h"
#include "widgets/Navigation.h"

namespace quests
{
class ObjectivesViewModel;

class ObjectivesScreenController : public ScreenController, public INavigatable
{
    REFLECTED(ObjectivesScreenController)
  public:
    struct InitData
    {
        data::QuestSuperCategory questSuperCategory = data::QuestSuperCategory::Missions;
        Instruction navigationInstruction;
    };

    static Task<> Show(Instruction instruction);
    static Task<> Show(data::QuestSuperCategory superCategory, Instruction instruction = nullptr);

    Task<> WillBeginScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;

    Instruction ExtractNavigationInstruction(const Any& userData) const override;
    // `key` names a super-category or a category. After a super-category, the instruction may name a category.
    Task<bool> TryNavigate(std::string key, Instruction instruction) override;

  private:
    Ref<ObjectivesViewModel> _viewModel;
};
} // namespace quests

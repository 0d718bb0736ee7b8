#include "ui/quests/ObjectivesScreen.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/Reflect.h"
#include "services/account/FeatureUnlocks.h"
#include "services/quests/QuestService.h"
#include "shell/OverlayManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/quests/ObjectivesViewModel.h"
#include "widgets/NavigationController.h"
#include <algorithm>

using data::QuestCategory;
using data::QuestSuperCategory;

namespace quests
{
REFLECT(ObjectivesScreenController, ScreenController, Field(_viewModel))

template <QuestSuperCategory category>
static bool HasQuests()
{
    return The<QuestService>().HasActiveQuests(category);
}

template <QuestSuperCategory category>
static bool HasRewards()
{
    return FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Quests) &&
           The<QuestService>().HasAQuestReadyToCollect(category);
}

static const Route route{
    "ui-screen-objectives",
    &ObjectivesScreenController::Show,
    {.needs = {data::SystemId::Quests, "quests_unlock_title", "quests_unlock_desc", Route::Anywhere, Route::Buttons},
     .hasMenuDot = &HasRewards<QuestSuperCategory::Missions>,
     .parts = {{"missions", &HasQuests<QuestSuperCategory::Missions>, &HasRewards<QuestSuperCategory::Missions>},
               {"trials", &HasQuests<QuestSuperCategory::Trials>, &HasRewards<QuestSuperCategory::Trials>},
               {"limited", &HasQuests<QuestSuperCategory::Limited>, &HasRewards<QuestSuperCategory::Limited>}}}};

Task<> ObjectivesScreenController::Show(Instruction instruction)
{
    return Show(InitData().questSuperCategory, std::move(instruction));
}

Task<> ObjectivesScreenController::Show(QuestSuperCategory superCategory, Instruction instruction)
{
    return The<ScreenDirector>().PushScreenWithAddress("ui-screen-objectives", InitData{superCategory, instruction});
}

Instruction ObjectivesScreenController::ExtractNavigationInstruction(const Any& userData) const
{
    const auto* init = userData.Get<InitData>();
    return init ? init->navigationInstruction : nullptr;
}

Task<> ObjectivesScreenController::WillBeginScreen(Any userData)
{
    const Instruction way = ExtractNavigationInstruction(userData);
    if (way && !way->IsEmpty() && co_await TryNavigate(way->Dequeue(), way)) co_return;
    const auto* init = userData.Get<InitData>();
    co_await _viewModel->Initialize(init ? init->questSuperCategory : InitData().questSuperCategory, 0);
}

Task<> ObjectivesScreenController::OnBeginScreen(Any)
{
    The<OverlayManager>().RequestHideLoadingOverlay();
    return DoneTask();
}

static std::optional<QuestSuperCategory> SuperCategoryOf(QuestCategory category)
{
    const auto* rows = AllRows<SO_QuestCategoryTimespansData>();
    if (!rows) return {};
    const auto row = std::ranges::find(*rows, category, [](const auto& each) { return each.Category; });
    return row == rows->end() ? std::nullopt : std::optional(row->SuperCategory);
}

Task<bool> ObjectivesScreenController::TryNavigate(std::string key, Instruction instruction)
{
    auto superCategory = FromText<QuestSuperCategory>(key, Case::Ignored);
    if (superCategory) key = instruction ? instruction->Dequeue() : "";
    const auto category = FromText<QuestCategory>(key, Case::Ignored);
    if (!superCategory && category) superCategory = SuperCategoryOf(*category);
    if (superCategory) co_await _viewModel->Initialize(*superCategory, 0);
    if (category) _viewModel->GoToCategory(*category);
    if (superCategory || _viewModel->GoToTab(0)) co_return true;
    NavigationController::DirectNavigationCheck(key).Forget();
    co_return false;
}
} // namespace quests

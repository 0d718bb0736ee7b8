// What is still to be written: it bears being asked.
#pragma clang diagnostic ignored "-Wunused-private-field"
#include "engine/ui/InputField.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/BadWordFilter.h"
#include "widgets/ConditionalImage.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/CountdownText.h"
#include "widgets/CurrencyWidget.h"
#include "widgets/DungeonDialogs.h"
#include "widgets/GrantedRewards.h"
#include "widgets/GridLayout.h"
#include "widgets/InformationDialogs.h"
#include "widgets/InputDialog.h"
#include "widgets/NavigationController.h"
#include "widgets/QuitGameDialog.h"
#include "widgets/RewardDialogs.h"
#include "widgets/ScrollRectHelpers.h"
#include "widgets/Tabs.h"
#include "widgets/ThemedZorvikToggle.h"

GoToLocationHelper GoToLocationHelper::TryGetNavigation(const std::string&)
{
    return {};
}
REFLECT(NavigationButton, engine::Component)
void NavigationButton::SetNotificationDot(bool) {}
REFLECT(NavigationController, engine::Component)
Task<> NavigationController::DirectNavigationCheck(std::string)
{
    return DoneTask();
}
Task<> NavigationController::DirectNavigationCheck(std::vector<std::string>)
{
    return DoneTask();
}
void NavigationController::RunNavigation(Instruction) {}
Task<> NavigationController::RunNavigationTask(Instruction)
{
    return DoneTask();
}
Task<> NavigationController::OnQuickBattleButton()
{
    return DoneTask();
}
const data::LevelDataT* NavigationController::GetQuickBattleLevelData()
{
    return nullptr;
}
bool NavigationController::TryGetQuickBattleLevelDataTitle(std::string&)
{
    return false;
}
Task<> NavigationController::OnBackButton()
{
    return DoneTask();
}
void NavigationController::OnMenuButton() {}
void NavigationController::OnStarted() {}
void NavigationController::OnLateFrame() {}

REFLECT(TooltipContainer, engine::Component)
void TooltipContainer::SetText(const std::string&, const std::string&) {}
void TooltipContainer::SetTarget(engine::SceneObject*) {}
void TooltipContainer::OnUpdate() {}
void TooltipContainer::UpdateTooltipPosition() {}
void TooltipContainer::SetActive(bool) {}
void TooltipContainer::OnCreated() {}
REFLECT(DescriptiveTooltipContainer, TooltipContainer)
void DescriptiveTooltipContainer::SetText(const std::string&, const std::string&, const std::string&) {}
REFLECT(EnemyTooltipContainer, TooltipContainer)
void EnemyTooltipContainer::UpdateTooltipPosition() {}
TooltipManager::TooltipManager() = default;
void TooltipManager::ShowGenericTooltip(engine::SceneObject*, const std::string&, const std::string&, Update) {}
void TooltipManager::ShowGenericTooltipWithOffset(engine::SceneObject*, Vec2, const std::string&, const std::string&,
                                                  bool, Update)
{
}
void TooltipManager::ShowDescriptiveTooltip(engine::SceneObject*, const std::string&, const std::string&,
                                            const std::string&, Update)
{
}
void TooltipManager::ShowDescriptiveTooltipWithOffset(engine::SceneObject*, Vec2, const std::string&,
                                                      const std::string&, const std::string&, bool, Update)
{
}
void TooltipManager::ShowCustomTooltip(engine::SceneObject*, TooltipContainer*, const Any&, const std::string&,
                                       const std::string&, Update)
{
}
void TooltipManager::ClearTooltip() {}
void TooltipManager::ClearTooltipIfChildIsTarget(const engine::SceneObject*) {}
void TooltipManager::OnDestroy() {}

REFLECT(TabWidget, engine::Component)
bool TabWidget::IsOn() const
{
    return false;
}
void TabWidget::SetTabState(TabState) {}
void TabWidget::SetTabInfo(int, std::string) {}
void TabWidget::SetClickActions(Click, Click) {}
void TabWidget::SetText(const std::string&) {}
void TabWidget::SetText(const std::string&, const std::string&) {}
void TabWidget::OnEnabled() {}
REFLECT(TabViewModel, ViewModel)
void TabViewModel::SetModel(const Any&) {}
void TabViewModel::OnCreated() {}
void TabViewModel::Refresh() {}
Task<> TabViewModel::OnTabPressed()
{
    return DoneTask();
}
REFLECT(TabView, UIViewBase)
void TabView::OnInitialize() {}

REFLECT(ThemedZorvikToggle, engine::Toggle)
Task<> ThemedZorvikToggle::SetTheme(std::string, bool)
{
    return DoneTask();
}
void ThemedZorvikToggle::SetOnTabClickedAction(Delegate<void(bool)>) {}
void ThemedZorvikToggle::PlayNaturalCallback(const Delegate<void()>&) {}
void ThemedZorvikToggle::OverrideOnToggleAction(Delegate<void()>) {}
void ThemedZorvikToggle::OnCreated() {}
void ThemedZorvikToggle::OnStarted() {}
void ThemedZorvikToggle::OnToggled(bool) {}
REFLECT(ThemedZorvikTextToggle, ThemedZorvikToggle)
Task<> ThemedZorvikTextToggle::SetTheme(std::string, bool)
{
    return DoneTask();
}
void ThemedZorvikTextToggle::SetText(std::string) {}
void ThemedZorvikTextToggle::SetLocalizedString(std::string) {}
void ThemedZorvikTextToggle::OnCreated() {}
REFLECT(ThemedZorvikIconTextToggle, ThemedZorvikTextToggle)
void ThemedZorvikIconTextToggle::SetSprite(engine::Share<engine::Sprite>) {}
void ThemedZorvikIconTextToggle::OnCreated() {}
REFLECT(ThemedZorvikIconTextButton, ThemedZorvikTextButton)
void ThemedZorvikIconTextButton::SetSprite(engine::Share<engine::Sprite>) {}
void ThemedZorvikIconTextButton::OnCreated() {}
REFLECT(TaggedToggle, Tagger)
ThemedZorvikToggle* TaggedToggle::Toggle() const
{
    return Host()->Get<ThemedZorvikToggle>();
}

REFLECT(CurrencyWidget, engine::Component)
void CurrencyWidget::ResetTargetCurrency(std::string) {}
void CurrencyWidget::TriggerTooltip() {}
void CurrencyWidget::OnEnabled() {}
void CurrencyWidget::OnDisabled() {}
void CurrencyWidget::OnCurrencyChanged(const std::string&, int) {}
REFLECT(CurrencyWidgetSettable, CurrencyWidget)
void CurrencyWidgetSettable::Set(const std::string&, const std::string&) {}
void CurrencyWidgetSettable::OnEnabled() {}

REFLECT(GridLayoutParams, engine::Component)
REFLECT(GridLayout, engine::LayoutGroup)
void GridLayout::Measure(engine::Axis) {}
void GridLayout::Arrange(engine::Axis) {}

REFLECT(ScrollRectHelpers, engine::Component)
void ScrollRectHelpers::ScrollToTargetPosition(const engine::SceneObject*, const engine::SceneObject*, bool) {}
void ScrollRectHelpers::CenterItem(const engine::SceneObject*, bool) {}
void ScrollRectHelpers::SetContentWidth(float) {}
void ScrollRectHelpers::OnFrame() {}
void ScrollRectHelpers::OnBeginDrag(engine::PointerEvent&) {}
void ScrollRectHelpers::OnEndDrag(engine::PointerEvent&) {}

REFLECT(ConditionalImage, engine::Image)
void ConditionalImage::OnEnabled() {}

bool BadWordFilter::Matches(const std::string&)
{
    return false;
}
std::string BadWordFilter::Replace(const std::string& text, const std::string&)
{
    return text;
}

REFLECT(CountdownText, engine::Component)
void CountdownText::SetEndTime(DateTime) {}
void CountdownText::OnEnabled() {}
void CountdownText::OnFrame() {}

REFLECT(RewardViewModel, ViewModel)
void RewardViewModel::SetModel(const Any&) {}
void RewardViewModel::Refresh(const RewardModel&) {}
REFLECT(RewardView, UIViewBase)
void RewardView::TriggerTooltip() {}
void RewardView::OnInitialize() {}
std::shared_ptr<RewardModel> RewardModel::FromLootReward(const LootReward&)
{
    return std::make_shared<RewardModel>();
}
REFLECT(RewardItemCell, ScrollViewContentCell)
void RewardItemCell::Init(int, const LootDisplayData&, Selected) {}
void RewardItemCell::SetSelected(bool) {}
void RewardItemCell::TriggerTooltip() {}
void RewardItemCell::OnCreated() {}
Task<> RewardItemCell::OnContentCellSelected()
{
    return DoneTask();
}
REFLECT(RewardItemClaimableCell, RewardItemCell)
void RewardItemClaimableCell::SetClaimed(bool) {}
REFLECT(RewardListContainer, engine::Component)

REFLECT(RewardsDialog, ScreenDialogController)
Task<> RewardsDialog::OnBeginScreen(Any)
{
    return DoneTask();
}
REFLECT(LevelRewardsDialog, ScreenDialogController)
void LevelRewardsDialog::Show(std::shared_ptr<const LevelLootDisplayData>) {}
Task<> LevelRewardsDialog::OnBeginScreen(Any)
{
    return DoneTask();
}
void LevelRewardsDialog::EndScreen() {}
void LevelRewardsDialog::OnPointerDown(engine::PointerEvent&) {}
REFLECT(AccountLevelUpDialog, ScreenDialogController)
Task<> AccountLevelUpDialog::Ask(int)
{
    return DoneTask();
}
Task<> AccountLevelUpDialog::OnBeginScreen(Any)
{
    return DoneTask();
}

REFLECT(MatLocationInfoCell, engine::Component)
REFLECT(MaterialInfoDialog, ScreenDialogController)
void MaterialInfoDialog::Show(std::string) {}
Task<> MaterialInfoDialog::OnBeginScreen(Any)
{
    return DoneTask();
}
void MaterialInfoDialog::OnFrame() {}
REFLECT(SummonRatesDialog, ScreenDialogController)
Task<> SummonRatesDialog::Show(std::string)
{
    return DoneTask();
}
Task<> SummonRatesDialog::OnBeginScreen(Any)
{
    return DoneTask();
}
REFLECT(ElementInformationDialog, ScreenDialogController)
void ElementInformationDialog::Show() {}
Task<> ElementInformationDialog::OnBeginScreen(Any)
{
    return DoneTask();
}

REFLECT(UnlockDungeonDialog, ScreenDialogController)
void UnlockDungeonDialog::Show(std::string) {}
std::string UnlockDungeonDialog::GetDuration(TimeSpan)
{
    return {};
}
Task<> UnlockDungeonDialog::OnBeginScreen(Any)
{
    return DoneTask();
}
DungeonClosedDialog::Text DungeonClosedDialog::GetDungeonClosedDialogText(const std::string&)
{
    return {};
}
void DungeonClosedDialog::Show(const std::string&, Delegate<void()>) {}

// The panel on home with a beginner's next quest.
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "services/rewards/LootReward.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/quests/QuestRow.h"
#include "widgets/GrantedRewards.h"
#include <algorithm>

namespace quests
{
class QuestChainWidget : public engine::Component
{
    REFLECTED(QuestChainWidget)
  public:
    void OnCreated() override;
    void OnStarted() override { Init(); }

  private:
    void Init();
    void OnQuestRewardsReceived(const std::vector<std::string>& questIds,
                                const net::Records<gamemsg::RewardT>& rewards);

    Ref<engine::SceneObject> _panel; // hidden if there is no next quest
    Ref<ObjectivesQuestViewModel> _viewModel;
    Ref<engine::SceneObject> _gain; // rewards rise from here, above the text of the next quest
};

REFLECT(QuestChainWidget, engine::Component, Field(_panel), Field(_viewModel), Field(_gain))

void QuestChainWidget::OnCreated()
{
    QuestsRefreshed::RegisterListener<&QuestChainWidget::Init>(this);
    QuestRewardsReceived::RegisterListener<&QuestChainWidget::OnQuestRewardsReceived>(this);
}

static bool IsInChain(const std::string& questId)
{
    const auto* row = Quest::GetData(questId);
    return row && row->SuperCategory == data::QuestSuperCategory::Chain &&
           row->Category == data::QuestCategory::OnboardingChain;
}

void QuestChainWidget::Init()
{
    const auto& service = The<QuestService>();
    const QuestRecords quests = service.GetSortedActiveQuestList();
    const auto next = std::ranges::find_if(quests, [&](const QuestRecord& quest) {
        return IsInChain(quest->Id) && service.IsQuestVisible(*Quest::GetData(quest->Id), *quest);
    });
    if (next != quests.end()) _viewModel->SetModel(QuestModel::Make(**next));
    _panel->SetActive(next != quests.end());
}

void QuestChainWidget::OnQuestRewardsReceived(const std::vector<std::string>& questIds,
                                              const net::Records<gamemsg::RewardT>& rewards)
{
    const auto* screen = Host()->GetInParents<ScreenController>();
    if (std::ranges::any_of(questIds, &IsInChain) && screen && screen->IsRootScreen())
        GrantedRewards::Show(LootReward::BuildFromServerRewards(rewards), _gain).Forget();
}
} // namespace quests

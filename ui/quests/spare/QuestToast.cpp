#include "ui/quests/spare/QuestToast.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/Words.h"
#include "engine/motion/Animator.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Animations.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/quests/QuestModel.h"
#include <regex>

namespace quests
{
REFLECT(QuestToast, engine::Component, Field(_titleText), Field(_animator))

Task<> QuestToast::Init(const data::QuestDataT* quest)
{
    const float value = QuestModel::ApplyProgressOperationToValue(
        static_cast<float>(quest->ObjectiveValue), quest->ProgressBarOperation, QuestModel::Progress::Exact);
    std::string text = Translate(quest->Description.Str(), value, "");
    text = std::regex_replace(text.substr(0, ToLower(text).find("<br>")), std::regex("<style=header>|</style>"), "");
    text = Translate("quest_toast", text, "");
    _titleText->SetText(std::regex_replace(text, std::regex(R"(\\n)"), "\n"));
    Host()->SetActive(true);
    co_await PlayAndWaitForAnimation(_animator, "Toaster");
    Host()->SetActive(false);
}
} // namespace quests

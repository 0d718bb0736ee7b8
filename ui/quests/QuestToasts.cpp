// Toasts about the progress of quests. They drop in from above, and let touches through to the screen below.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "engine/assets/Template.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Canvas.h"
#include "services/GameService.h"
#include "services/above/IQuestToasts.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Animations.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/quests/QuestRow.h"

namespace quests
{
class QuestToast2 : public engine::Component, public engine::IFrameStep
{
    REFLECTED(QuestToast2)
  public:
    Task<> Init(std::vector<QuestRow> quests);
    void OnFrame() override { KeepTitlesFree(); } // the next screen may have another place for them, or none

  private:
    std::size_t Room() const;
    void KeepTitlesFree();

    std::vector<Ref<ObjectivesQuestViewModel>> _cells; // as many rows as fit
    Ref<engine::Animator> _animator;
    Ref<engine::SceneObject> _notes;
    Ref<engine::SceneObject> _place, _placeOnHome, _placeInBattle, _placeAboveDialogs, _placeAboveResults;
    Turns _showings;
};

REFLECT(QuestToast2, engine::Component, Field(_cells), Field(_animator), Field(_notes), Field(_place),
        Field(_placeOnHome), Field(_placeInBattle), Field(_placeAboveDialogs), Field(_placeAboveResults))

std::size_t QuestToast2::Room() const
{
    const auto* screen = Row<SO_QuestToastsData>(The<ScreenDirector>().GetCurrentScreenKey());
    return screen ? static_cast<std::size_t>(screen->Count) : _cells.size();
}

void QuestToast2::KeepTitlesFree()
{
    const auto& director = The<ScreenDirector>();
    const std::string screen = director.GetCurrentScreenKey();
    _notes->SetActive(Row<SO_QuestToastsData>(screen) != nullptr);
    for (std::size_t i = Room(); i < _cells.size(); i++) SetShown(_cells[i], false); // the last screen had more room
    const bool isBattle = screen == "level";
    const auto& place = director.GetCurrentDialog() ? (isBattle ? _placeAboveResults : _placeAboveDialogs)
                        : screen == "home"          ? _placeOnHome
                        : isBattle                  ? _placeInBattle
                                                    : _place;
    _notes->SetPosition(place->Position());
    _notes->SetLocalScale(place->LocalScale());
}

Task<> QuestToast2::Init(std::vector<QuestRow> quests)
{
    const auto showing = _showings.Next();
    const Ref<QuestToast2> self = this;
    int step = 0;
    try
    {
        _notes->SetActive(true); // so that the rows are initialized before they get a quest
        Host()->SetActive(true);
        for (std::size_t i = 0; i < _cells.size(); i++, step++)
        {
            if (i < quests.size()) _cells[i]->SetModel(quests[i]);
            SetShown(_cells[i], i < quests.size());
        }
        KeepTitlesFree();
        co_await PlayAndWaitForAnimation(_animator, "Toaster");
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "QuestToast2 issue", Owner::Default,
                          {{"toast nonnull", Format("{0}", self.Get() != nullptr)},
                           {"animator nonnull", Format("{0}", _animator.Get() != nullptr)},
                           {"step", std::to_string(step)}});
        co_return;
    }
    if (showing.IsLatest()) Host()->SetActive(false);
}

class QuestToasts : public GameService, public IQuestToasts
{
  public:
    QuestToasts() { ServicesManager::Share<IQuestToasts>(this); }

    void OnDestroy() override
    {
        if (_toast) Destroy(_toast->Host());
    }

    void Show(std::vector<::QuestToast> quests) override
    {
        std::vector<QuestRow> rows;
        for (const ::QuestToast& toast : quests)
            if (QuestRow row = QuestModel::Make({toast.questId, toast.progress}, QuestModel::Progress::Rounded))
                rows.push_back(row);
        Show(std::move(rows)).Forget();
    }

  private:
    Task<> Show(std::vector<QuestRow> rows)
    {
        const auto made = co_await LoadToGroup<engine::Template>("quest_toast_2", "ui_menus");
        auto& director = The<ScreenDirector>();
        if (!made || !director.GetCanvas()) co_return;
        if (!_toast)
        {
            engine::SceneObject* object = Copy(*made->Root(), director.GetCanvas()->Host());
            director.AddToOverlay(object);
            _toast = object->Get<QuestToast2>();
        }
        if (_toast) _toast->Init(std::move(rows)).Forget();
    }

    Ref<QuestToast2> _toast;
};

static const MadeForPlayer<QuestToasts> toasts;
} // namespace quests

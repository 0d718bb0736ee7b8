#include "ui/chat/ChatSettingsDialog.h"
#include "services/heroes/Hero.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/chat/ChatService.h"
#include "ui/chat/PlayerInfoDialog.h"
#include "ui/heroes/HeroCards.h"
#include "ui/heroes/HeroViewModel.h"
#include "widgets/FloatingMessage.h"

namespace chat
{
REFLECT(ChatSettingsDialog, ScreenDialogController, Method(OnBlockedPlayers), Field(_tabs))
REFLECT(ChatHeroInfoDialog, ScreenDialogController, Field(_card))

Task<> ChatSettingsDialog::Show()
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-chat_settings");
}

Task<> ChatSettingsDialog::OnPreloadScreen(Any)
{
    for (const auto& tab : _tabs) tab->Host()->SetActive(false);
    return DoneTask();
}

Task<> ChatSettingsDialog::OnBeginScreen(Any)
{
    ShowRooms().Forget();
    return DoneTask();
}

Task<> ChatSettingsDialog::OnBlockedPlayers()
{
    return ChatBlockedPlayersDialog::Show();
}

Task<> ChatSettingsDialog::ShowRooms()
{
    auto circle = The<ScreenDirector>().ShowLoadingCircle();
    const auto rooms = co_await The<ChatService>().GetAvailableRooms();
    circle.reset();
    for (std::size_t i = 0; i < std::min(rooms.size(), _tabs.size()); i++)
    {
        TabWidget* tab = _tabs[i].Get();
        tab->Host()->SetActive(true);
        tab->SetTabInfo(static_cast<int>(i), rooms[i]);
        tab->SetText(std::to_string(i + 1));
        tab->SetClickActions(TabWidget::Click::To<&ChatSettingsDialog::OnRoomAgain>(this),
                             TabWidget::Click::To<&ChatSettingsDialog::OnRoom>(this));
    }
    SelectTab(The<ChatService>().CurrentGlobalRoomId());
}

void ChatSettingsDialog::SelectTab(const std::string& roomId)
{
    for (const auto& tab : _tabs) tab->SetTabState(tab->TabId() == roomId);
}

void ChatSettingsDialog::OnRoom(int, const std::string& roomId)
{
    if (_joining.IsRunning()) return; // two joins could reach the servers in any order
    SelectTab(roomId);
    _joining = Join(roomId);
}

Task<> ChatSettingsDialog::Join(std::string roomId)
{
    if (co_await The<ChatService>().JoinRoom(roomId)) co_return DialogDidCancel().Forget();
    FloatingMessage::Show(Host(), "chat_no_answer");
    SelectTab(The<ChatService>().CurrentGlobalRoomId());
}

// --- a hero

static const Route route{"ui-screen-chat_hero_info", &ChatHeroInfoDialog::Show, {.reachedFrom = Route::Elsewhere}};

Task<> ChatHeroInfoDialog::Show(Instruction instruction)
{
    const std::string heroId = instruction ? instruction->Dequeue() : "";
    if (!Hero::GetHeroData(heroId)) return DoneTask();
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-chat_hero_info", false, heroId);
}

Task<> ChatHeroInfoDialog::WillBeginScreen(Any userData)
{
    auto* view = Host()->Get<heroes::HeroViewModel>();
    if (view && view->SetUnloadedHero(userData.GetOr(std::string())))
        _card->SetModel(heroes::MakeHeroCard(*view->Hero()->Instance));
    return DoneTask();
}
} // namespace chat

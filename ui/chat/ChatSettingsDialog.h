#pragma once
// The settings of the chat: the choice of a room, and the blocked players.
#include "toolkit/screens/ScreenController.h"
#include "widgets/Navigation.h"
#include "widgets/Tabs.h"

namespace heroes
{
class BasicHeroViewModel;
}

namespace chat
{
class ChatSettingsDialog : public ScreenDialogController
{
    REFLECTED(ChatSettingsDialog)
  public:
    static Task<> Show();

    Task<> OnPreloadScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> OnBlockedPlayers();
    Task<> ShowRooms();
    void OnRoom(int index, const std::string& roomId);
    void OnRoomAgain(int, const std::string&) {}
    Task<> Join(std::string roomId);
    void SelectTab(const std::string& roomId);

    std::vector<Ref<TabWidget>> _tabs; // one for each possible room
    Task<> _joining = DoneTask();
};

// Shows a hero that a message mentions.
class ChatHeroInfoDialog : public ScreenDialogController
{
    REFLECTED(ChatHeroInfoDialog)
  public:
    static Task<> Show(Instruction instruction); // the instruction's entry is the hero's id

    Task<> WillBeginScreen(Any userData) override;

  private:
    Ref<heroes::BasicHeroViewModel> _card;
};
} // namespace chat

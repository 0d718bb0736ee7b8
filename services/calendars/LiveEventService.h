#pragma once
// Live events: what is currently going on in the game.
//
//     for (const auto& event : The<LiveEventService>().GetActiveEvents()) ...
//
// LiveEventsDataUpdated fires whenever the list has been rebuilt.
#include "net/Records.h"
#include "services/GameService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/rewards/LootReward.h"

namespace gamemsg
{
struct CampaignProgressT;
}

struct LiveEventsDataUpdated : Event<LiveEventsDataUpdated>
{
};

struct LiveEventGoToLocationModel
{
    std::string ButtonLabel;  // a translation key, like LockedMessageLocKey
    std::string GoToLocation; // empty without a button
    std::string LockedMessageLocKey;
    bool IsUnlocked = false;
};

// A reward of an event, ready to be shown.
struct LiveEventReward : LootReward
{
    std::string Name; // translated
    std::string IconKey;
    std::string TooltipLocKey;
};

struct LiveEventModel
{
    std::string Id;
    std::string Title, Description, InfoLocKey; // translation keys
    std::string Label, LabelColor;
    std::string ImageLarge;
    std::string PreviewLocation;
    TimeSpan PreviewOffset;
    int Priority = 0;
    bool IsUnlocked = false;
    bool IsShownInMarquee = false;
    std::vector<LiveEventGoToLocationModel> GoToLocations; // always three
    std::vector<LiveEventReward> Rewards;
    std::vector<TimespanRow> Timespans; // empty: always active
    std::vector<Text> ConditionsShow, ConditionsHide;
};

class LiveEventService : public GameService
{
  public:
    using Event = std::shared_ptr<const LiveEventModel>;
    using Events = std::vector<Event>; // sorted by priority

    LiveEventService();

    Task<TaskResult> StartupTaskLoadEvents(Ref<net::ServerCommunicator> server);

    const Events& GetActiveEvents() const { return _activeEvents; }
    Events GetLiveEventMarqueeEvents() const;

    // Loads the images before the events are first shown.
    Task<> LoadEventImages(Events events, std::string resourceGroup);
    Task<> LoadActiveEventImages(std::string resourceGroup) { return LoadEventImages(_activeEvents, resourceGroup); }

  private:
    void OnCampaignProgressUpdated(net::Records<gamemsg::CampaignProgressT>&) { LoadEventsSoon(); }
    void OnQuestsCollected(std::vector<Text>&) { LoadEventsSoon(); }
    void LoadEventsSoon();
    Task<> LoadInNextFrame();
    void LoadEvents();

    Events _activeEvents;
    bool _isStale = false;
};

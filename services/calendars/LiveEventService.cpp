#include "services/calendars/LiveEventService.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Sort.h"
#include "engine/draw/Sprite.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountEvents.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/heroes/Hero.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ResourceCache.h"

static const LoadsAtStart<&LiveEventService::StartupTaskLoadEvents> loads{"LiveEventService-LoadEvents",
                                                                          {.after = {"AccountService-server"}}};

LiveEventService::LiveEventService()
{
    AccountInitialized::RegisterListener<&LiveEventService::LoadEventsSoon>(this);
    net::CampaignProgressUpdated::RegisterListener<&LiveEventService::OnCampaignProgressUpdated>(this);
    DailyReset::RegisterListener<&LiveEventService::LoadEventsSoon>(this);
    net::QuestsCollected::RegisterListener<&LiveEventService::OnQuestsCollected>(this);
}

Task<TaskResult> LiveEventService::StartupTaskLoadEvents(Ref<net::ServerCommunicator>)
{
    LoadEvents();
    return DoneTask(TaskResult::Success());
}

// Waits for the next frame, since the conditions of events read services that may not have processed the change yet.
void LiveEventService::LoadEventsSoon()
{
    if (!std::exchange(_isStale, true)) LoadInNextFrame().Forget();
}

Task<> LiveEventService::LoadInNextFrame()
{
    co_await NextFrame();
    _isStale = false;
    LoadEvents();
}

namespace
{
bool Holds(const std::vector<Text>& conditions)
{
    return The<ConditionsChecker>().HasMetAllConditions(conditions);
}

LiveEventReward Describe(const LootReward& reward)
{
    LiveEventReward shown{reward};
    if (reward.Type == LootReward::LootType::Tome)
    {
        if (const auto* book = Row<SO_TomeData>(reward.Id))
        {
            shown.Name = Translate(book->TitleId);
            shown.IconKey = book->Image;
            shown.TooltipLocKey = book->DescriptionId;
        }
    }
    else if (reward.Type == LootReward::LootType::Hero)
    {
        if (const auto* hero = Hero::GetHeroData(std::string_view(reward.Id)))
        {
            shown.Name = Hero::GetName(hero) + " " + Hero::BuildAscensionStarsString(*hero, 0, true);
            shown.IconKey = hero->IconAddress;
            shown.TooltipLocKey = hero->Description;
        }
    }
    else if (reward.Type == LootReward::LootType::Currency)
    {
        if (const auto* currency = Currency::GetData(reward.Id))
        {
            shown.Name = Currency::GetName(*currency, reward.Amount);
            shown.IconKey = currency->Icon;
            shown.TooltipLocKey = currency->DescId;
        }
    }
    return shown;
}

LiveEventModel MakeModel(std::string_view id, const data::EventDataT& row)
{
    LiveEventModel event{.Id = std::string(id),
                         .Title = row.Title,
                         .Description = row.Description,
                         .InfoLocKey = row.Info,
                         .Label = row.Label,
                         .LabelColor = row.LabelColor,
                         .ImageLarge = row.ImageLarge,
                         .PreviewLocation = row.PreviewLocation,
                         .PreviewOffset = TimeSpanHelper::ParseOffset(row.PreviewOffset, ":"),
                         .Priority = row.Priority,
                         .IsUnlocked = Holds(row.UnlockCondition),
                         .IsShownInMarquee = row.IsShownInMarquee,
                         .ConditionsShow = row.ConditionsShow,
                         .ConditionsHide = row.ConditionsHide};
    event.GoToLocations = {
        {row.GoToLocationTitle1, row.GoToLocation1, row.LocationLockedMessage1, Holds(row.LocationCondition1)},
        {row.GoToLocationTitle2, row.GoToLocation2, row.LocationLockedMessage2, Holds(row.LocationCondition2)},
        {row.GoToLocationTitle3, row.GoToLocation3, row.LocationLockedMessage3, Holds(row.LocationCondition3)}};
    for (const LootReward& reward : Parsing::ParseLootRewardsList(row.PreviewRewards))
        event.Rewards.push_back(Describe(reward));
    for (const Text& timespan : row.Timespans) event.Timespans.push_back(TimeSpanHelper::GetTimespanData(timespan));
    return event;
}
} // namespace

void LiveEventService::LoadEvents()
{
    _activeEvents.clear();
    if (const auto* rows = AllRows<SO_EventData>())
        for (const std::string_view id : rows->GetKeys())
        {
            auto event = std::make_shared<LiveEventModel>(MakeModel(id, *rows->GetItem(id)));
            if (event->IsUnlocked &&
                (event->Timespans.empty() || TimeSpanHelper::IsAnyTimespanActive(event->Timespans)))
                _activeEvents.push_back(std::move(event));
        }
    StableSort(_activeEvents, [](const Event& a, const Event& b) { return a->Priority < b->Priority; });
    LiveEventsDataUpdated::Fire();
}

LiveEventService::Events LiveEventService::GetLiveEventMarqueeEvents() const
{
    const auto& checker = The<ConditionsChecker>();
    Events events;
    for (const Event& event : _activeEvents)
        if (event->IsShownInMarquee && Holds(event->ConditionsShow) &&
            !checker.HasMetACondition(event->ConditionsHide, false, false))
            events.push_back(event);
    return events;
}

Task<> LiveEventService::LoadEventImages(Events events, std::string resourceGroup)
{
    auto& cache = The<ResourceCache>();
    if (events.empty()) co_return;
    std::vector<Task<engine::Share<engine::Atlas>>> atlases;
    for (const char* atlas : {"atlas-events", "atlas-hero_banner"})
        atlases.push_back(cache.LoadAssetToGroup<engine::Atlas>(atlas, resourceGroup));
    co_await WhenAll(std::move(atlases));

    std::vector<Task<engine::Share<engine::Sprite>>> loads;
    const auto load = [&](const std::string& address) {
        if (!address.empty() && !cache.IsLoaded(address))
            loads.push_back(cache.LoadAssetToGroup<engine::Sprite>(address, resourceGroup));
    };
    for (const Event& event : events)
    {
        load(event->ImageLarge);
        for (const LiveEventReward& reward : event->Rewards) load(reward.IconKey);
    }
    co_await WhenAll(std::move(loads));
}

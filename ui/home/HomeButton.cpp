#include "ui/home/HomeButton.h"
#include "engine/assets/Template.h"
#include "net/above/ICollectibles.h"
#include "services/account/FeatureUnlocks.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/mail/MailService.h"
#include "services/quests/QuestService.h"
#include "services/store/StoreService.h"
#include "ui/home/HomeScreen.h"
#include "widgets/GenericDialog.h"
#include "widgets/NavigationController.h"
#include <algorithm>

using data::QuestSuperCategory;
using data::SystemId;

namespace home
{
REFLECT(HomeButton, engine::Component, Field(_goTo), Field(_shownIf), Field(_dot))
REFLECT(HomeShortcuts, engine::LayoutGroup, Field(_side), Field(_cellSize))

namespace
{
bool Unlocked(SystemId feature)
{
    return FeatureUnlocks::IsFeatureUnlocked(feature);
}

template <QuestSuperCategory category>
bool HasQuests()
{
    return The<QuestService>().HasActiveQuests(category);
}

template <QuestSuperCategory category>
bool HasRewards()
{
    return Unlocked(SystemId::Quests) && The<QuestService>().HasAQuestReadyToCollect(category);
}

bool HasHeroesToImprove()
{
    const auto& heroes = The<HeroService>();
    return Unlocked(SystemId::Barracks) && std::ranges::any_of(heroes.GetAllOwnedHeroes(), [](const HeroRecord& hero) {
               return Hero::HasProgressionAvailable(*hero);
           });
}

bool HasNewOffers()
{
    const auto& store = The<StoreService>();
    return Unlocked(SystemId::Store) && !store.GetBadgedAisles().empty() && store.HaveAnyBadgedAislesNotBeenSeenToday();
}

bool HasBooks()
{
    const auto* collectibles = ServicesManager::Get<net::ICollectibles>();
    return collectibles && collectibles->HasTomesToReveal();
}

// All calendars have dots when the daily one is open.
template <const char* address>
bool HasCalendarDays()
{
    return Unlocked(SystemId::Calendars) && Route::HasDot(address);
}

constexpr char daily[] = "ui-screen-calendars", threeDays[] = "ui-screen-three_day_calendar",
               sevenDays[] = "ui-screen-seven_day_calendar";

struct Place
{
    const char* goTo;
    std::optional<SystemId> feature; // without one it is always open
    const char *lockedTitle, *lockedDescription;
    bool (*hasDot)() = nullptr;
    bool (*isShown)() = nullptr;
};

// The mailbox is locked with the words of the settings.
const Place places[] = {
    {"ui-screen-battle_mode", {}, "", ""},
    {"ui-screen-summon", SystemId::Summon, "summon_unlock_title", "summon_unlock_desc", &HasBooks},
    {"ui-screen-barracks", SystemId::Barracks, "barracks_unlock_title", "barracks_unlock_desc", &HasHeroesToImprove},
    {"ui-screen-shop", SystemId::Store, "shop_unlock_title", "shop_unlock_desc", &HasNewOffers},
    {"ui-screen-objectives | missions | daily", SystemId::Quests, "quests_unlock_title", "quests_unlock_desc",
     &HasRewards<QuestSuperCategory::Missions>, &HasQuests<QuestSuperCategory::Missions>},
    {"ui-screen-objectives | trials", SystemId::Quests, "quests_unlock_title", "quests_unlock_desc",
     &HasRewards<QuestSuperCategory::Trials>, &HasQuests<QuestSuperCategory::Trials>},
    {"ui-screen-objectives | limited", SystemId::Quests, "quests_unlock_title", "quests_unlock_desc",
     &HasRewards<QuestSuperCategory::Limited>, &HasQuests<QuestSuperCategory::Limited>},
    {"ui-screen-onboarding_quests", SystemId::Quests, "quests_unlock_title", "quests_unlock_desc"},
    {"ui-screen-bounty_board_dialog", {}, "", ""},
    {"ui-screen-mailbox", SystemId::Mailbox, "settings_unlock_title", "settings_unlock_desc"},
    {"ui-screen-settings", SystemId::Settings, "settings_unlock_title", "settings_unlock_desc"},
    {"ui-screen-leaderboards", SystemId::Pvp, "pvp_unlock_title", "pvp_unlock_desc"},
    {daily, SystemId::Calendars, "calendar_unlock_title", "calendar_unlock_desc", &HasCalendarDays<daily>},
    {threeDays, SystemId::StandaloneCalendars, "calendar_unlock_title", "new_player_calendar_unlock_desc",
     &HasCalendarDays<threeDays>},
    {sevenDays, SystemId::StandaloneCalendars, "calendar_unlock_title", "new_player_calendar_unlock_desc",
     &HasCalendarDays<sevenDays>},
};

const Place* Find(const std::string& goTo)
{
    const auto* found = std::ranges::find(places, std::string_view(goTo), &Place::goTo);
    return found == std::end(places) ? nullptr : found;
}
} // namespace

void HomeButton::OnCreated()
{
    if (auto* button = Host()->Get<ZorvikButton>()) button->SetAction<&HomeButton::OnPressed>(this);
}

void HomeButton::Refresh()
{
    const Place* place = Find(_goTo);
    const std::string address = NavigationInstruction::From(_goTo)->Peek();
    const Route* route = Route::Find(address);
    const bool isShown = HomeScreen::CheckUnlockCondition(_shownIf, true) &&
                         (place && place->isShown ? place->isShown() : !route || Route::IsShown(address));
    Host()->SetActive(isShown);
    if (isShown && _dot) _dot->SetActive(place && place->hasDot ? place->hasDot() : Route::HasDot(address));
}

Task<> HomeButton::OnPressed()
{
    const Instruction way = NavigationInstruction::From(_goTo);
    const std::string address = way->Dequeue();
    const auto& mail = The<MailService>();
    const Place* place = Find(_goTo);
    Task<> showing = DoneTask();
    const auto go = [&] {
        if (address == "ui-screen-mailbox" && Route::Find(address) && (!mail.MailIsAvailable()))
            GenericDialog::Show("generic_error_title", "desc_inbox_unavailable");
        else
            showing = ShowRoute(address, way->IsEmpty() ? nullptr : way);
    };
    if (place && place->feature)
        FeatureUnlocks::AttemptUnlockableFeatureAction(*place->feature, go, place->lockedTitle,
                                                       place->lockedDescription);
    else
        go();
    return showing;
}

void HomeShortcuts::OnCreated()
{
    auto& assets = engine::Engine::Current()->Part<engine::Assets>();
    for (const std::string& address : assets.Addresses<engine::Template>())
        if (address.starts_with("home-" + _side + "-"))
            if (const auto shortcut = assets.LoadNow<engine::Template>(address))
                Copy(*shortcut->Root(), Host())->SetName(shortcut->Root()->Name());
}

void HomeShortcuts::Arrange(engine::Axis axis)
{
    const int count = ChildCount();
    const int inColumn = std::max(1, static_cast<int>(RoomOn(engine::Axis::Y) / _cellSize.y));
    int index = 0;
    EachChild([&](engine::SceneObject& child) {
        const int column = index / inColumn, last = std::min(count, (column + 1) * inColumn);
        if (axis == engine::Axis::X)
            PlaceChild(child, axis, static_cast<float>(_side == "left" ? column : -column) * _cellSize.x,
                       child.LocalRect().width);
        else
            PlaceChild(child, axis, RoomOn(axis) - static_cast<float>(last - index) * _cellSize.y,
                       child.LocalRect().height);
        index++;
    });
}
} // namespace home

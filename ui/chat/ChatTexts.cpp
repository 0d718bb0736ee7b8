#include "ui/chat/ChatTexts.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/social_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Words.h"
#include "engine/draw/Markup.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/chat/ChatService.h"
#include "ui/chat/PlayerInfoDialog.h"
#include "widgets/GenericDialog.h"
#include "widgets/NavigationController.h"

namespace chat
{
static bool IsChatEvent(const ChatMessageModel& message)
{
    return ToLower(message.Subtype) == "chat_event";
}

static bool IsAboutHero(const ChatMessageModel& message)
{
    constexpr std::string_view aboutHeroes[] = {
        "summon",           "summon_1star",      "summon_2star",      "summon_3star",
        "summon_4star",     "summon_5star",      "summon_6star",      "evolve",
        "fully_ascend",     "fully_ascend_nat4", "fully_ascend_nat5", "fully_ascend_nat6",
        "hero_full_ascend", "hero_full_evolve",  "hero_full_skill",   "hero_max_skill_rank"};
    return std::ranges::find(aboutHeroes, ToLower(message.Subtype)) != std::end(aboutHeroes);
}

// Returns false for messages that would have no text: they aren't shown.
bool MessageIsValid(const ChatMessageModel& message)
{
    if (message.Type != "broadcast" || IsChatEvent(message)) return true;
    return Row<SO_ChatBroadcastsData>(message.Subtype) && (!IsAboutHero(message) || Row<SO_HeroData>(message.Hero));
}

// --- the text of messages

static std::string Repeat(const std::string& sprite, int times)
{
    std::string text;
    for (int i = 0; i < std::min(times, 10); i++) text += "<sprite name=" + sprite + ">";
    return text;
}

std::string StarBuilder(int stars)
{
    return Repeat(Constants().StarSpriteId(true), stars);
}

std::string StarBuilder(int stars, int ascension)
{
    return Repeat(Constants().AscensionSpriteId(), ascension) + StarBuilder(stars - ascension);
}

static std::string Fill(const ChatMessageModel& message, std::string_view place, bool localize)
{
    if (place == "stars") return StarBuilder(message.Stars);
    if (place == "ascension") return StarBuilder(message.Stars, message.Ascension);
    if (place == "level") return std::to_string(message.Level);
    if (place == "hero")
    {
        const auto* hero = localize ? Row<SO_HeroData>(message.Hero) : nullptr;
        if (hero) return Hero::GetName(hero);
        return localize ? engine::WithoutMarkup(message.Hero) : message.Hero;
    }
    return message.Sender ? "<link=player>" + engine::WithoutMarkup(message.Sender->ScreenName.Str()) + "</link>" : "";
}

// Fills in all placeholders in one pass, so that inserted texts aren't parsed again.
std::string ModifyBroadcastMessage(const ChatMessageModel& message, std::string_view pattern, bool localize)
{
    constexpr std::string_view places[] = {"player", "hero",  "stars",  "ascension",
                                           "level",  "event", "banner", "dungeon"};
    std::string text;
    while (!pattern.empty())
    {
        const std::size_t begin = std::min(pattern.find("{{"), pattern.size());
        text += pattern.substr(0, begin);
        pattern.remove_prefix(begin);
        const std::size_t end = pattern.find("}}");
        const std::string_view place = end == pattern.npos ? "" : pattern.substr(2, end - 2);
        const bool isKnown = std::ranges::find(places, place) != std::end(places);
        if (isKnown)
            text += Fill(message, place, localize);
        else
            text += pattern.substr(0, 2);
        pattern.remove_prefix(isKnown ? end + 2 : std::min<std::size_t>(2, pattern.size()));
    }
    return text;
}

// Returns the text of a broadcast: for an event, the server's text or else that of its row.
static std::string BroadcastText(const ChatMessageModel& message)
{
    const auto* row = Row<SO_ChatBroadcastsData>(message.Subtype);
    if (!row && !IsChatEvent(message)) return "";
    const auto rowText = [&] {
        return row ? ModifyBroadcastMessage(message, Translate(row->LocalizationKey), true) : "";
    };
    if (IsAboutHero(message)) return Row<SO_HeroData>(message.Hero) ? rowText() : "";
    return "<style=player_name>[Chat Event]</style> " + (message.Data.empty() ? rowText() : message.Data);
}

// Returns the text of an announcement's row, or else the server's `Data`, or else the message's own text.
static std::string AnnouncementText(const ChatMessageModel& message)
{
    const auto* row = Row<SO_ChatBroadcastsData>(message.Subtype);
    std::string text = message.Text;
    if (!message.Data.empty()) text = message.Data;
    if (row && !row->LocalizationKey.Str().empty()) text = row->LocalizationKey;
    text = ModifyBroadcastMessage(message, Translate(text), true);
    return text.find("<link=") == text.npos ? "<link>" + text + "</link>" : text;
}

std::string MessageBuilder(const ChatMessageModel& message)
{
    if (message.Type == "error") return "<Connecting to chat>";
    if (ToLower(message.Type) == "sticky") return AnnouncementText(message);
    if (message.Type == "broadcast" && (message.Sender || !IsAboutHero(message))) return BroadcastText(message);
    if (!message.Sender) return "<can't find player>";
    return Format("<style=player_name>{0}</style>: {1}", engine::WithoutMarkup(message.Sender->ScreenName.Str()),
                  engine::WithoutMarkup(message.Text));
}

std::string TimestampBuilder(std::int64_t timestamp)
{
    const TimeSpan age = DateTime::UtcNow() - DateTime::FromUnixSeconds(timestamp);
    const auto ago = [](double value, std::string_view unit) {
        const int whole = static_cast<int>(value);
        return Format("{0} {1}{2} ago", whole, unit, whole >= 2 ? "s" : "");
    };
    if (timestamp == 0 || age.TotalSeconds() < 1) return "";
    if (age.TotalDays() > 1) return ago(age.TotalDays(), "day");
    if (age.TotalHours() >= 1) return ago(age.TotalHours(), "hour");
    if (age.TotalMinutes() >= 1) return ago(age.TotalMinutes(), "minute");
    return ago(age.TotalSeconds(), "second");
}

// --- where links lead

template <class T>
static std::optional<std::string> WayOf(const T& row)
{
    const auto* screen = The<ScreenDirector>().GetCurrentScreen();
    const bool isInBattle = screen && screen->GetScreenConst() == "ui-screen-level";
    if (!(isInBattle ? row.LevelEnabled : row.HomeEnabled)) return {};
    return isInBattle ? row.LevelGoToLocation.Str() : row.HomeGoToLocation.Str();
}

bool TryHandleLink(const std::string& linkId, const ChatMessageModel& message)
{
    const auto& chat = The<ChatService>();
    if (linkId == "player")
    {
        if (message.Sender)
            PlayerInfoDialog::Show(PlayerInfoJson::FromLookupInfo(*message.Sender), chat.CurrentGlobalRoomId(), "",
                                   false)
                .Forget();
        return true;
    }
    std::optional<std::string> way;
    const auto* announcement = message.Type == "sticky" && message.Id.empty() ? chat.GetAnnouncement() : nullptr;
    if (announcement)
        way = WayOf(*announcement);
    else if (message.Type == "broadcast" || message.Type == "sticky")
    {
        const auto* row = Row<SO_ChatBroadcastsData>(message.Subtype);
        if (!row) return false;
        way = WayOf(*row);
    }
    if (!way)
    {
        GenericDialog::Show("chat_broadcast_link_fail_title", "chat_broadcast_link_fail_desc");
        return false;
    }
    std::vector<std::string> entries;
    for (const std::string& entry : Split(*way, "|")) entries.push_back(ModifyBroadcastMessage(message, entry, false));
    if (entries.empty()) return false;
    NavigationController::DirectNavigationCheck(entries).Forget();
    return true;
}
} // namespace chat

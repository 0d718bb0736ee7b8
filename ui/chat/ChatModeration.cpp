// The moderation part of ChatService.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/social_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "engine/draw/Markup.h"
#include "engine/scene/Engine.h"
#include "services/GameDefs.h"
#include "services/calendars/TimeSpanHelper.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/chat/ChatService.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/URLHelper.h"

namespace chat
{
// --- bans

// Returns when a ban ends: DateTime::Max() if it never does, or doesn't say when.
static DateTime EndOf(const Ban& ban)
{
    std::int64_t end = 0;
    return StandardParser::ParseLong(ban.expiration, end) ? DateTime::FromUnixSeconds(end) : DateTime::Max();
}

void ChatService::SetBan(std::optional<Ban> ban)
{
    _ban = std::move(ban);
    if (!_ban && _banNotice) _banNotice->PopDialog(true).Forget();
    ChatEvents::LocalBanUpdated::Fire();
}

void ChatService::CheckBanEnd()
{
    if (_ban && EndOf(*_ban) < TimeService::UTCNow()) SetBan({});
}

static std::string TimeLeftOf(const Ban& ban)
{
    const DateTime end = EndOf(ban);
    if (end == DateTime::Max()) return ban.timeRemaining.empty() ? "?" : engine::WithoutMarkup(ban.timeRemaining);
    const TimeSpan left = end - TimeService::UTCNow();
    if (left.TotalDays() > 1) return Format("{0}d", left.Days());
    if (left.TotalHours() > 1) return Format("{0}h", left.Hours());
    return Format("{0}m", left.Minutes());
}

std::string ChatService::GetBanText() const
{
    const std::string left = _ban ? TimeLeftOf(*_ban) : "?";
    const std::string reason = _ban && !_ban->reason.empty() ? engine::WithoutMarkup(_ban->reason) : "?";
    return Translate("chat_ban", left, reason);
}

void ChatService::CheckBanPopup()
{
    if (_ban && !std::exchange(_hasShownBannedPopup, true)) ShowBan().Forget();
}

static Task<> OnBannedReturn(ConfirmationDialog::RequestState state, Ref<ScreenDialogController> dialog)
{
    if (state == ConfirmationDialog::RequestState::Confirm)
        URLHelper::Open(SO_GameDefs::Current().SUPPORT_URL).Forget();
    return dialog ? dialog->PopDialog(true) : DoneTask();
}

Task<> ChatService::ShowBan()
{
    auto& director = The<ScreenDirector>();
    co_await director.PushDialogWithAddress(ConfirmationDialog::address, false,
                                            ConfirmationDialog::InitData{.callback = &OnBannedReturn,
                                                                         .titleText = "title_chat_disabled",
                                                                         .bodyText = GetBanText(),
                                                                         .confirmButtonText = "label_contact_support",
                                                                         .showCancelButton = false});
    _banNotice = director.GetCurrentDialog();
}

// --- blocked players, and reports

bool ChatService::IsBlocked(const std::string& accountId) const
{
    return std::ranges::find(_blockedPlayers, accountId, &PlayerInfoJson::aid) != _blockedPlayers.end();
}

static std::set<std::string> AccountsOf(const std::vector<PlayerInfoJson>& players)
{
    std::set<std::string> ids;
    for (const PlayerInfoJson& player : players) ids.insert(player.aid);
    return ids;
}

void ChatService::OnSettings(const ChatSettings& settings)
{
    if (!settings.mutedPlayers) return;
    const auto before = AccountsOf(_blockedPlayers), now = AccountsOf(*settings.mutedPlayers);
    _blockedPlayers = *settings.mutedPlayers;
    std::set<std::string> blocked, unblocked;
    std::ranges::set_difference(now, before, std::inserter(blocked, blocked.end()));
    std::ranges::set_difference(before, now, std::inserter(unblocked, unblocked.end()));
    if (!blocked.empty() || !unblocked.empty()) ChatEvents::PlayerBlockedStatusChanged::Fire(blocked, unblocked);
}

Task<bool> ChatService::BlockPlayer(PlayerInfoJson player)
{
    return _blocking = ChangeBlocked(_blocking, "/chat/settings/mute", std::move(player));
}

Task<bool> ChatService::UnblockPlayer(PlayerInfoJson player)
{
    return _blocking = ChangeBlocked(_blocking, "/chat/settings/unmute", std::move(player));
}

// Waits for the change before: each reply has the whole list, and an older one would undo a newer change.
Task<bool> ChatService::ChangeBlocked(Task<bool> before, std::string path, PlayerInfoJson player)
{
    co_await WhenAny(before);
    const auto reply =
        co_await ChatBackend::TrySendRequest<ChatSettingsBlockResponse>(path, ChatSettingsBlockRequest{player});
    if (Note(reply.success)) OnSettings(reply.chatSettings);
    co_return reply.success;
}

bool ChatService::MayReport() const
{
    return TimeService::UTCNow() >= _reportRefreshTime ||
           _reportsMadeSinceLastRefresh < SO_GameDefs::Current().CHAT_MAXIMUM_REPORTS_PER_5_MINUTES;
}

Task<bool> ChatService::ReportPlayer(std::string roomId, std::string messageId)
{
    if (!MayReport()) co_return false;
    if (const DateTime now = TimeService::UTCNow(); now >= _reportRefreshTime)
    {
        _reportRefreshTime = now + TimeSpan::FromMinutes(5);
        _reportsMadeSinceLastRefresh = 0;
    }
    _reportsMadeSinceLastRefresh++;
    const auto reply = co_await ChatBackend::TrySendRequest<ChatMessageReportResponse>(
        "/chat/messages/report",
        ChatMessageReportRequest{.lastRead = std::to_string(_lastRead), .messageId = messageId, .roomId = roomId});
    co_return Note(reply.success);
}

// --- announcements

ChatMessage ChatService::GetStickyMessage() const
{
    return _globalStickyMessage && !_globalStickyMessage->Text.empty() ? _globalStickyMessage : _csvStickyMessage;
}

const data::ChatAnnouncementsDataT* ChatService::GetAnnouncement() const
{
    return Row<SO_ChatAnnouncementsData>(_announcementId);
}

// Shows the active announcement with the lowest Priority.
void ChatService::UpdateAnnouncement()
{
    const auto* rows = AllRows<SO_ChatAnnouncementsData>();
    std::string first;
    const data::ChatAnnouncementsDataT* announcement = nullptr;
    if (rows)
        for (const std::string_view id : rows->GetKeys())
            if (const auto* row = rows->GetItem(id); (!announcement || row->Priority < announcement->Priority) &&
                                                     TimeSpanHelper::IsAnyTimespanActive(row->Timespans))
            {
                announcement = row;
                first = id;
            }
    if (first == _announcementId) return;
    _announcementId = first;
    _csvStickyMessage = announcement ? std::make_shared<ChatMessageModel>(ChatMessageModel{
                                           .IsSticky = true, .Text = announcement->LocalizationKey, .Type = "sticky"})
                                     : nullptr;
    ChatEvents::GlobalAnnouncementUpdated::Fire();
}
} // namespace chat

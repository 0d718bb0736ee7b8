#include "ui/mail/MailboxMessageDialog.h"
#include "ZorvikCore/Logger.h"
#include "engine/draw/Markup.h"
#include "services/account/AccountService.h"
#include "services/players/Leaderboards.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"

using engine::Command;

namespace mail
{
REFLECT(MailboxMessageViewModel, MailboxMessageViewModelBase, Prop(Body), Prop(BannerImage), Prop(HasBanner),
        Prop(HasOthers), Prop(NextMessageCommand), Prop(PreviousMessageCommand))
REFLECT(MailboxMessageDialogController, ScreenDialogController)

static void Replace(std::string& text, std::string_view place, const std::string& value)
{
    for (std::size_t at = 0; (at = text.find(place, at)) != text.npos; at += value.size())
        text.replace(at, place.size(), value);
}

// Fills in data about a leaderboard. The order matters: the text about the promotion contains placeholders itself.
static void AddLeaderboardInformation(std::string& text, const gamemsg::ExtendedDataT& data)
{
    using namespace LeaderboardUtilities;
    const Rows* rows = GetRows(data.LeaderboardId);
    if (!rows)
        Logger::Error("Leaderboard Data not found for mail message", Owner::Default,
                      {{"leaderboard Id", data.LeaderboardId.Str()}}, ReportingMethod::LocalOnly);
    const int tier = data.LeaderboardTier, next = GetPostTierRolloverTierId(rows, tier, data.LeaderboardRank);
    Replace(text, "{{promote_demote_remain_status}}", GetPromotionDemotionText(tier, next));
    Replace(text, "{{tier}}", GetTierTitle(rows, tier));
    Replace(text, "{{new_tier}}", GetTierTitle(rows, next));
    Replace(text, "{{rank}}", std::to_string(data.LeaderboardRank));
    Replace(text, "{{score}}", std::to_string(data.LeaderboardScore));
    Replace(text, "{{max_tier}}", GetTierTitle(rows, data.LeaderboardSeasonalMaxTier));
    Replace(text, "{{final_tier}}", GetTierTitle(rows, data.LeaderboardSeasonFinalTier));
    Replace(text, "{{reset_tier}}", GetTierTitle(rows, data.LeaderboardPostSeasonRolloverTier));
}

void MailboxMessageViewModel::OnCreated()
{
    SetNextMessageCommand(Command::To<&MailboxMessageViewModel::OnNextMessage>(this));
    SetPreviousMessageCommand(Command::To<&MailboxMessageViewModel::OnPreviousMessage>(this));
    MailboxMessagesUpdated::RegisterListener<&MailboxMessageViewModel::OnMessagesUpdated>(this);
    MailboxMessageViewModelBase::OnCreated();
}

// Shows a letter. From there, the player can page to all others of the same status, even expired ones.
void MailboxMessageViewModel::Initialize(const std::string& messageId)
{
    const auto& service = The<MailService>();
    const auto letter = service.GetMessage(messageId);
    if (!letter) return;
    std::vector<MailService::Message> letters;
    for (const auto& other : service.GetMessages())
        if (other->status == letter->status) letters.push_back(other);
    std::ranges::sort(letters, std::greater(), [](const auto& one) { return one->visibleFrom; });
    for (const auto& one : letters)
    {
        if (one->messageId == messageId) _index = _messageIds.size();
        _messageIds.push_back(one->messageId);
    }
    SetHasOthers(_messageIds.size() > 1);
    FetchData(messageId);
}

void MailboxMessageViewModel::FetchData(const std::string& messageId)
{
    if (const auto letter = The<MailService>().GetMessage(messageId)) SetModel(MessageModel::From(*letter));
}

void MailboxMessageViewModel::OnMessagesUpdated()
{
    const bool wasUnclaimed = CanBeClaimed();
    if (Letter()) FetchData(std::string(Letter()->Id));
    if (wasUnclaimed && !CanBeClaimed() && Letter()->Rewards.empty()) // the player has tapped "OK"
        The<ScreenDirector>().PopDialog("ui-screen-mailbox_message").Forget();
}

Task<> MailboxMessageViewModel::Step(std::size_t places)
{
    if (!_messageIds.empty())
    {
        _index = (_index + places) % _messageIds.size();
        FetchData(_messageIds[_index]);
    }
    return DoneTask();
}

void MailboxMessageViewModel::Refresh(const MessageModel& message)
{
    std::string body = Translate(message.Body);
    if (message.Data && !message.Data->LeaderboardId.Str().empty()) AddLeaderboardInformation(body, *message.Data);
    Replace(body, "{{player}}", engine::WithoutMarkup(The<AccountService>().GetAccountName()));
    SetBody(body);
    SetBannerImage(message.Image);
    SetHasBanner(!message.Image.empty());
    MailboxMessageViewModelBase::Refresh(message);
}

Task<> MailboxMessageDialogController::WillBeginScreen(Any userData)
{
    if (auto* model = Host()->Get<MailboxMessageViewModel>()) model->Initialize(userData.GetOr(std::string()));
    return DoneTask();
}
} // namespace mail

#include "ui/mail/MailboxScreen.h"
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "engine/ui/ScrollView.h"
#include "services/calendars/TimeSpanHelper.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/GenericDialog.h"
#include "widgets/GrantedRewards.h"
#include <algorithm>

using engine::Command;

namespace mail
{
REFLECT_ENUM(MessageStatus, Unclaimed, Claimed)
REFLECT(MailboxTabViewModel, ViewModel, Prop(Label), Prop(Icon), Prop(UnclaimedMessageCount),
        Prop(HasClaimableMessages), Prop(IsSelected), Prop(TabPressedCommand))
REFLECT(MailboxMessageViewModelBase, ViewModel, Prop(Subject), Prop(IconAddress), Prop(ExpirationTimeText),
        Prop(SentDate), Read(Rewards), Prop(CanBeClaimed), Prop(ClaimLabel), Prop(ClaimRewardsCommand))
REFLECT(MailboxMessageItemViewModel, MailboxMessageViewModelBase, Prop(AdditionalRewards), Prop(ReadMessageCommand))
REFLECT(MailboxViewModel, ViewModel, Read(Tabs), Read(Messages), Prop(SelectedStatus), Prop(HasMessages),
        Prop(CurrentGroupIsUnclaimed), Prop(ClaimAllCommand), Field(_letters))
REFLECT(MailboxScreenController, ScreenController)

static bool HasMail()
{
    return The<MailService>().HasUnclaimedMessage();
}

static bool IsAvailable()
{
    return The<MailService>().MailIsAvailable();
}

// While locked, the mailbox shows the same message as the locked settings.
static const Route route{"ui-screen-mailbox",
                         {.needs = {data::SystemId::Mailbox, "settings_unlock_title", "settings_unlock_desc"},
                          .hours = {&IsAvailable, "generic_error_title", "desc_inbox_unavailable"},
                          .reachedFrom = Route::Buttons,
                          .hasDot = &HasMail}};

static DateTime ReadTime(const std::string& seconds)
{
    std::int64_t time = 0;
    StandardParser::ParseLong(seconds, time);
    return DateTime::FromUnixSeconds(time);
}

Message MessageModel::From(const MailService::MessageData& letter)
{
    MessageModel message{.Id = letter.messageId,
                         .Icon = letter.icon,
                         .Image = letter.banner,
                         .Subject = letter.subject,
                         .Body = letter.body,
                         .Status = letter.IsUnclaimed() ? MessageStatus::Unclaimed : MessageStatus::Claimed,
                         .SentDate = ReadTime(letter.visibleFrom),
                         .ExpirationDate = ReadTime(letter.expiration),
                         .Rewards = RewardModel::FromLootRewards(letter.attachments),
                         .Data = letter.data};
    for (const auto& reward : message.Rewards) reward->HasBeenCollected = !letter.IsUnclaimed();
    return std::make_shared<const MessageModel>(std::move(message));
}

// Returns a tab with its letters, except expired ones.
static MailboxGroup CreateGroupForStatus(MessageStatus status)
{
    const bool isUnclaimed = status == MessageStatus::Unclaimed;
    MailboxGroupModel group{.Status = status,
                            .LabelLocKey = isUnclaimed ? "label_unclaimed" : "label_claimed",
                            .IconAddress = isUnclaimed ? "atlas-icons[unclaimed]" : "atlas-icons[claimed]"};
    const DateTime now = TimeService::UTCNow();
    for (const auto& letter : The<MailService>().GetMessages())
    {
        if (letter->IsUnclaimed() != isUnclaimed) continue;
        if (Message message = MessageModel::From(*letter); now <= message->ExpirationDate)
            group.Messages.push_back(std::move(message));
    }
    std::ranges::sort(group.Messages, std::greater(), [](const Message& message) { return message->SentDate; });
    return std::make_shared<const MailboxGroupModel>(std::move(group));
}

Task<> Claim(std::vector<std::string> messageIds, Ref<engine::SceneObject> from)
{
    if (messageIds.empty()) co_return;
    auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    const auto reply = co_await The<MailService>().ClaimMessages(messageIds);
    circle.reset();
    if (reply->Success)
        GrantedRewards::Show(LootReward::BuildFromServerRewards(reply->Rewards), from).Forget();
    else
        GenericDialog::Show("generic_error_title",
                            The<MailService>().MailIsAvailable() ? "desc_claim_mail_error" : "desc_inbox_unavailable");
}

// --- tabs

void MailboxTabViewModel::OnCreated()
{
    SetTabPressedCommand(Command::To<&MailboxTabViewModel::OnPressed>(this));
    MailboxTabSelected::RegisterListener<&MailboxTabViewModel::OnSelected>(this);
}

void MailboxTabViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    _group = model.GetOr(MailboxGroup());
    if (!_group) return;
    SetHasClaimableMessages(_group->Status == MessageStatus::Unclaimed && !_group->Messages.empty());
    SetUnclaimedMessageCount(HasClaimableMessages() ? static_cast<int>(_group->Messages.size()) : 0);
    SetLabel(Translate(_group->LabelLocKey));
    SetIcon(_group->IconAddress);
    ViewModel* mailbox = FindViewModelWithProperty("SelectedStatus");
    OnSelected(mailbox ? mailbox->GetValueOfProperty<MessageStatus>("SelectedStatus") : MessageStatus::Unclaimed);
}

void MailboxTabViewModel::OnSelected(MessageStatus status)
{
    SetIsSelected(_group && _group->Status == status);
}

Task<> MailboxTabViewModel::OnPressed()
{
    if (_group) MailboxTabSelected::Fire(_group->Status);
    return DoneTask();
}

// --- letters

void MailboxMessageViewModelBase::OnCreated()
{
    SetClaimRewardsCommand(Command::To<&MailboxMessageViewModelBase::HandleClaimCommand>(this));
}

void MailboxMessageViewModelBase::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    _message = model.GetOr(Message());
    if (_message) Refresh(*_message);
}

// Returns a short date in the format of the player's language.
static std::string ShortDate(const DateTime& time)
{
    const DateTime local = time.ToLocal();
    return TranslateOr("short_date", Format("{0:d}", local), local);
}

void MailboxMessageViewModelBase::Refresh(const MessageModel& message)
{
    SetCanBeClaimed(message.Status == MessageStatus::Unclaimed);
    SetClaimLabel(Translate(message.Rewards.empty() ? "btn_ok" : "btn_claim"));
    SetSubject(Translate(message.Subject));
    SetExpirationTimeText(
        Translate("label_expires_in", TimeSpanHelper::GetTimeFromNowUntilDateText(message.ExpirationDate)));
    SetSentDate(ShortDate(message.SentDate));
    SetIconAddress(message.Icon);
    Rewards()->Assign(message.Rewards);
}

Task<> MailboxMessageViewModelBase::HandleClaimCommand()
{
    return _message ? Claim({_message->Id}, Host()) : DoneTask();
}

void MailboxMessageItemViewModel::OnCreated()
{
    SetReadMessageCommand(Command::To<&MailboxMessageItemViewModel::OnReadMessage>(this));
    MailboxMessageViewModelBase::OnCreated();
}

void MailboxMessageItemViewModel::Refresh(const MessageModel& message)
{
    MailboxMessageViewModelBase::Refresh(message);
    const int more = static_cast<int>(message.Rewards.size()) - 3;
    SetAdditionalRewards(more > 0 ? Format("+{0}", more) : "");
}

Task<> MailboxMessageItemViewModel::OnReadMessage()
{
    return Letter() ? The<ScreenDirector>().PushDialogWithAddress("ui-screen-mailbox_message", false, Letter()->Id)
                    : DoneTask();
}

// --- the mailbox

void MailboxViewModel::OnCreated()
{
    SetClaimAllCommand(Command::To<&MailboxViewModel::OnClaimAll, &MailboxViewModel::CanClaimAll>(this));
    MailboxTabSelected::RegisterListener<&MailboxViewModel::OnTabSelected>(this);
    MailboxMessagesUpdated::RegisterListener<&MailboxViewModel::OnMessagesUpdated>(this);
    OnMessagesUpdated();
}

void MailboxViewModel::OnMessagesUpdated()
{
    Tabs()->Assign({CreateGroupForStatus(MessageStatus::Unclaimed), CreateGroupForStatus(MessageStatus::Claimed)});
    OnTabSelected(SelectedStatus());
    ClaimAllCommand()->NotifyCanExecuteChanged();
}

void MailboxViewModel::OnTabSelected(MessageStatus status)
{
    const MailboxGroup& group = (*Tabs())[static_cast<std::size_t>(status)];
    if (SetSelectedStatus(status)) _letters->SetNormalizedPosition({0, 1});
    SetCurrentGroupIsUnclaimed(status == MessageStatus::Unclaimed);
    Messages()->Assign(group->Messages);
    SetHasMessages(!group->Messages.empty());
}

bool MailboxViewModel::CanClaimAll() const
{
    return Tabs()->Count() > 0 && !(*Tabs())[0]->Messages.empty();
}

Task<> MailboxViewModel::OnClaimAll()
{
    std::vector<std::string> ids;
    for (const Message& message : (*Tabs())[0]->Messages) ids.push_back(message->Id);
    return Claim(ids, Host());
}

Task<> MailboxScreenController::WillBeginScreen(Any)
{
    return The<MailService>().UpdateLatestMessages();
}
} // namespace mail

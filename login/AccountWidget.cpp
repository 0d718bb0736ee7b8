#include "login/AccountWidget.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/accountrecords_generated.h"
#include "ZorvikCore/StandardParser.h"
#include "engine/device/Device.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Controls.h"
#include "net/PlayerLaunchRecords.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "services/campaigns/Level.h"
#include "services/players/PlayerService.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include <ctime>
#include <iomanip>
#include <sstream>

using namespace engine;

namespace login
{
REFLECT(AccountWidget, Component, Field(_name), Field(_level), Field(_xpProgress), Field(_avatar), Field(_xpSlider),
        Field(_includeDiscriminator))

REFLECT(AccountWidgetManual, AccountWidget, Field(_campaignProgress), Field(_lastConnected), Field(_lastOs),
        Method(OnPressed), Field(_check))

static constexpr const char* experienceId = "account_xp_currency";

void AccountWidget::OnEnabled()
{
    HearWhileEnabled<CurrencyChanged, &AccountWidget::OnCurrencyChanged>();
    HearWhileEnabled<AccountDetailsUpdatedEvent, &AccountWidget::OnAccountDetailsUpdated>();
    HearWhileEnabled<AccountLevelChanged, &AccountWidget::ShowLevel>();
    SetName();
    SetAvatar();
    ShowLevel();
}

void AccountWidget::OnAccountDetailsUpdated(const std::shared_ptr<const gamemsg::AccountDetailsT>& details)
{
    SetName(details->AccountName.Str());
    SetAvatar(details->AccountAvatar.Str());
}

void AccountWidget::ShowLevel()
{
    OnCurrencyChanged(experienceId, The<WalletService>().GetCurrency(experienceId));
}

void AccountWidget::OnCurrencyChanged(const std::string& currencyId, int balance)
{
    const auto& account = The<AccountService>();
    if (currencyId == experienceId && account.IsInitied()) SetLevel(account.GetLevel(), balance);
}

void AccountWidget::SetName(const std::string& name)
{
    const auto& account = The<AccountService>();
    if (auto* label = _name->GetLabel()) label->SetPlain(true); // a player's name may contain markup
    std::string text = !name.empty() ? name : account.GetAccountName();
    if (_includeDiscriminator)
        if (const auto player = The<PlayerService>().GetPlayerInfo(account.GetId()))
            text += " #" + player->Discriminator.Str();
    _name->SetText(text);
}

void AccountWidget::SetAvatar(const std::string& heroId)
{
    std::string id = heroId;
    bool isFallback = false;
    if (id.empty()) The<AccountService>().TryGetAccountAvatar(id, isFallback);
    const auto* row = Row<SO_HeroData>(id);
    if (row) LoadAvatar(row->IconAddress.Str()).Forget();
}

Task<> AccountWidget::LoadAvatar(std::string icon)
{
    const auto turn = _avatars.Next();
    const auto picture = co_await LoadForWidget<Sprite>(Host(), icon, "ui_menus");
    if (picture && turn.IsLatest()) _avatar->SetSprite(picture);
}

void AccountWidget::SetLevel(int level, int experience)
{
    _level->SetText(std::to_string(level));
    if (!_xpSlider || !_xpProgress) return;
    const auto* next = Row<SO_AccountLevelData>(std::to_string(level + 1));
    const bool hasWay = next && experience < next->AccountXP; // false: the next level is imminent, or there is none
    const float share = hasWay ? static_cast<float>(experience) / static_cast<float>(next->AccountXP) : 1;
    _xpProgress->SetText(next ? Translate("label_level_progress", static_cast<int>(share * 100))
                              : Translate("label_max_level"));
    _xpSlider->SetValue(share);
}

// --- Any account

static void Write(const Ref<ZorvikText>& target, const std::string& key, const std::string& value)
{
    if (target) target->SetText(Translate(key, value));
}

// Returns a date in the format of the device's region or, if that is unknown, of the game's language.
static std::string ShortDate(const std::string& fileTime)
{
    std::int64_t ticks = 0;
    if (!StandardParser::ParseInt64(fileTime, ticks) || ticks == 0) return "?";
    const DateTime date = DateTime::FromFileTime(ticks);
    const std::locale& culture = Engine::Current()->Part<Device>().culture;
    if (culture == std::locale::classic()) return Translate("short_date", date.ToLocal());
    const std::time_t seconds = date.UnixSeconds();
    std::tm time{};
    localtime_r(&seconds, &time);
    std::ostringstream text;
    text.imbue(culture);
    text << std::put_time(&time, "%x");
    return text.str();
}

void AccountWidgetManual::Init(const net::ServerPlayerSummary& summary, int index, Delegate<void(int)> onSelected)
{
    _index = index;
    _callback = std::move(onSelected);
    SetAvatar(summary.accountAvatar);
    SetName(summary.accountName);
    SetLevel(summary.accountLevel, 0);
    const auto* level =
        summary.highestCampaignLevel.empty() ? nullptr : Level::GetLevelData(summary.highestCampaignLevel);
    _campaignProgress->SetText(level ? Level::GetLevelNumber(*level) : "");
    Write(_lastConnected, "label_account_conflict_last_connected", ShortDate(summary.lastConnectedTime));
    Write(_lastOs, index == 0 ? "label_account_conflict_last_os_current" : "label_account_conflict_last_os",
          summary.lastDeviceInfo.os);
}

void AccountWidgetManual::SetEnabled(bool isSelected)
{
    SetShown(_check, isSelected);
}

void AccountWidgetManual::OnPressed()
{
    _callback(_index);
}
} // namespace login

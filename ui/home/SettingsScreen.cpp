#include "ui/home/SettingsScreen.h"
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "ZorvikCore/Utf8.h"
#include "ZorvikCore/Words.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Controls.h"
#include "login/LoginEvents.h"
#include "login/LoginWidgetViewModel.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "services/above/IDialogs.h"
#include "services/account/AccountService.h"
#include "services/heroes/HeroService.h"
#include "services/store/StoreService.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "shell/AudioManager.h"
#include "shell/OverlayManager.h"
#include "shell/QualitySettingsService.h"
#include "toolkit/LocalNotificationsService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/home/AvatarDialog.h"
#include "widgets/BadWordFilter.h"
#include "widgets/GenericDialog.h"
#include "widgets/URLHelper.h"
#include <algorithm>

using namespace engine;

namespace home
{
REFLECT(TabPair, void, Field(tab), Field(page))
REFLECT(SettingsScreen, ScreenController, Method(OnEditUsername), Method(OnEditAvatar), Method(OnMusicLess),
        Method(OnMusicMore), Method(OnSfxLess), Method(OnSfxMore), Field(_forumButton), Field(_supportButton),
        Field(_deleteAccountButton), Field(_tabPairs), Field(_loginWidgets), Field(_musicSlider), Field(_sfxSlider),
        Field(_qualities), Field(_regionUs), Field(_regionAp), Field(_notifications), Field(_camToggleParent))

static const Route route{"ui-screen-settings",
                         {.needs = {data::SystemId::Settings, "settings_unlock_title", "settings_unlock_desc"}}};

static constexpr const char* usernameOffer = "username_change"; // also the currency that makes the next change free

static Task<> OpenPage(std::string url)
{
    co_await URLHelper::Open(std::move(url));
}

static void BindPage(const Ref<ZorvikButton>& button, const std::string& url)
{
    if (!button) return;
    button->Host()->SetActive(!url.empty());
    button->SetActionCallback(ButtonAction([url] { return OpenPage(url); }));
}

Task<> SettingsScreen::WillBeginScreen(Any)
{
    RefreshLoginWidgets();
    return DoneTask();
}

Task<> SettingsScreen::OnBeginScreen(Any)
{
    SetUpTabs();
    const auto& defs = SO_GameDefs::Current();
    BindPage(_forumButton, defs.FORUM_URL);
    BindPage(_supportButton, defs.SUPPORT_URL);
    BindPage(_deleteAccountButton, defs.DELETE_ACCOUNT_URL);

    _musicSlider->changed.Add<&SettingsScreen::ChangeMusicVolume>(this);
    _sfxSlider->changed.Add<&SettingsScreen::ChangeSfxVolume>(this);

    const auto nothing = [](int, const std::string&) {}; // the selected tab stays selected
    for (std::size_t i = 0; i < _qualities.size(); i++)
        if (TabWidget* tab = _qualities[i].Get())
        {
            tab->SetTabInfo(static_cast<int>(i), "");
            tab->SetClickActions(nothing, TabWidget::Click::To<&SettingsScreen::SetQuality>(this));
        }
    ShowOptions();
    for (const auto& [tab, region] : {std::pair(_regionUs, 1), std::pair(_regionAp, 2)})
        if (tab)
        {
            tab->SetTabInfo(region, "");
            tab->SetClickActions(nothing, TabWidget::Click::To<&SettingsScreen::SetRegion>(this));
        }
    auto& account = The<AccountService>();
    ShowRegion(account.GetPrefferedPvpRegion());
    account.SetUseActionCams(true);
    if (_camToggleParent) _camToggleParent->SetActive(false);

    const auto& notes = The<LocalNotificationsService>();
    _notifications->SetOnSilently(notes.HasAuth() && notes.HasRegistered());
    _notifications->changed.Add<&SettingsScreen::OnNotificationsChanged>(this);
    NotificationEvents::RegistrationChanged::RegisterListener<&SettingsScreen::OnRegistrationChanged>(this);
    login::LoginEvents::ProceedOutOfLoginRequestedEvent::RegisterListener<&SettingsScreen::RefreshLoginWidgets>(this);
    The<OverlayManager>().RequestHideLoadingOverlay();
    return DoneTask();
}

void SettingsScreen::RefreshLoginWidgets()
{
    for (const auto& widget : _loginWidgets)
        if (widget) widget->FetchData(false);
}

// --- pages

void SettingsScreen::SetUpTabs()
{
    for (std::size_t i = 0; i < _tabPairs.size(); i++)
        if (TabWidget* tab = _tabPairs[i].page ? _tabPairs[i].tab.Get() : nullptr)
        {
            tab->SetTabInfo(static_cast<int>(i), "");
            tab->SetClickActions([](int, const std::string&) {},
                                 TabWidget::Click::To<&SettingsScreen::SelectTab>(this));
        }
    SelectTab(0, "");
}

void SettingsScreen::SelectTab(int index, const std::string&)
{
    for (std::size_t i = 0; i < _tabPairs.size(); i++)
    {
        const bool isSelected = static_cast<int>(i) == index;
        if (_tabPairs[i].page) _tabPairs[i].page->SetActive(isSelected);
        if (_tabPairs[i].tab) _tabPairs[i].tab->SetTabState(isSelected);
    }
}

// --- options

void SettingsScreen::ShowOptions()
{
    const auto& audio = The<AudioManager>();
    _musicSlider->SetValueSilently(audio.GetMusicVolume());
    _sfxSlider->SetValueSilently(audio.GetSFXVolume());
    ShowQuality(static_cast<int>(The<QualitySettingsService>().GetGameplayQualityLevelPreference()));
}

void SettingsScreen::ChangeMusicVolume(float value)
{
    The<AudioManager>().ChangeMusicVolume(value);
    _musicSlider->SetValueSilently(value);
}

void SettingsScreen::ChangeSfxVolume(float value)
{
    The<AudioManager>().ChangeSFXVolume(value);
    _sfxSlider->SetValueSilently(value);
}

void SettingsScreen::ChangeMusicVolumeDelta(float delta)
{
    ChangeMusicVolume(std::clamp(The<AudioManager>().GetMusicVolume() + delta, 0.0f, 1.0f));
}

void SettingsScreen::ChangeSfxVolumeDelta(float delta)
{
    ChangeSfxVolume(std::clamp(The<AudioManager>().GetSFXVolume() + delta, 0.0f, 1.0f));
}

void SettingsScreen::SetQuality(int level, const std::string&)
{
    The<QualitySettingsService>().SetGameplayQualityLevelPreference(static_cast<QualityLevel>(level));
    ShowQuality(level);
}

void SettingsScreen::ShowQuality(int level)
{
    for (const auto& tab : _qualities)
        if (tab) tab->SetTabState(tab->Index() == level);
}

void SettingsScreen::SetRegion(int region, const std::string&)
{
    ShowRegion(region);
    The<net::ServerCommunicator>().SetPrefferedPvpRegion(region).Forget();
}

void SettingsScreen::ShowRegion(int region)
{
    for (const auto& tab : {_regionUs, _regionAp})
        if (tab) tab->SetTabState(tab->Index() == region);
}

void SettingsScreen::OnNotificationsChanged(bool areWanted)
{
    auto& notes = The<LocalNotificationsService>();
    if (areWanted)
        notes.RegisterForNotifications();
    else
        notes.ResetRegistration();
}

void SettingsScreen::OnRegistrationChanged(bool isRegistered)
{
    _notifications->SetOnSilently(isRegistered);
}

// --- name and avatar. These flows continue even if the screen closes meanwhile.

static Task<> EditAvatar()
{
    const std::string heroId = co_await GridSelectionAvatarModal::Ask();
    if (heroId.empty() || !The<HeroService>().PlayerOwnsAtLeastOneWithHeroId(heroId)) co_return;
    const auto circle = The<ScreenDirector>().ShowLoadingCircle();
    co_await The<net::ServerCommunicator>().SetAccountAvatar(heroId);
}

void SettingsScreen::OnEditAvatar()
{
    EditAvatar().Forget();
}

// Trims the text, and collapses white space within it into single spaces.
static std::string WithSingleBlanks(const std::string& text)
{
    std::string clean;
    for (const char c : text)
        if (!std::isspace(static_cast<unsigned char>(c)))
            clean += c;
        else if (!clean.empty() && clean.back() != ' ')
            clean += ' ';
    if (clean.ends_with(' ')) clean.pop_back();
    return clean;
}

LiveFeedbackInputModal::Verdict SettingsScreen::LiveFeedback(const std::string& name)
{
    const std::string trimmed(Trim(name));
    const std::size_t length = Utf16Length(trimmed);
    if (length < 3) return {false, "label_username_feedback_too_small"};
    if (length > 13) return {false, "label_username_feedback_too_large"};
    const auto isAllowed = [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == ' ';
    };
    if (!std::ranges::all_of(trimmed, isAllowed)) return {false, "label_username_feedback_special_characters"};
    if (BadWordFilter::Matches(trimmed)) return {false, "label_username_feedback_bad_word"};
    return {true, ""};
}

static CurrencyPairs PriceOfName()
{
    const auto* offer = The<AbGameDataService>().GetItem<SO_StoreOfferData>(usernameOffer);
    return offer ? Currency::ParseCurrencyRequirements(offer->Price.Str()) : CurrencyPairs();
}

static bool HasNameToken()
{
    return The<WalletService>().HasCurrency(usernameOffer, 1);
}

// Pays for a new name, unless the player has a free change. Returns false if the payment fails.
static Task<bool> PayForName()
{
    if (HasNameToken()) co_return true;
    const auto reply = co_await The<StoreService>().TryPurchaseSilently(usernameOffer, "ui-screen-settings");
    co_return reply && reply->Result == gamemsg::PurchaseResult::Success;
}

static Task<> EditUsername()
{
    const std::string price =
        Currency::BuildCostString(PriceOfName(), &Currency::SpritedCurrencyCostBuilder, false, ", ");
    const std::string body = Translate(HasNameToken() ? "desc_edit_username_first" : "desc_edit_username", price);
    const auto answer = co_await LiveFeedbackInputModal::Ask(
        {.titleText = Translate("title_edit_username"), .bodyText = body, .localize = false},
        &SettingsScreen::LiveFeedback);
    const std::string name = WithSingleBlanks(answer.text);
    if (answer.state != InputDialog::RequestState::Confirm || !SettingsScreen::LiveFeedback(name).ok) co_return;

    auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    const bool isPaid = co_await PayForName();
    const auto reply = isPaid ? co_await The<net::ServerCommunicator>().SetAccountNameAsync(name) : nullptr;
    circle.reset();
    if (!isPaid && !The<WalletService>().HasCurrencies(PriceOfName()))
        co_return co_await The<IDialogs>().ShowNotEnoughCurrency(PriceOfName().front().id,
                                                                 PriceOfName().front().quantity);
    const bool succeeded = reply && reply->Success;
    if (reply) net::AccessTokenUpdated::Fire(reply->AccessToken.Str());
    GenericDialog::Show(succeeded ? "title_edit_username_success" : "title_edit_username_failure",
                        succeeded ? "desc_edit_username_success" : "desc_edit_username_failure");
}

void SettingsScreen::OnEditUsername()
{
    EditUsername().Forget();
}
} // namespace home

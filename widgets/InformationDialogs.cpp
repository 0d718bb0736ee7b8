#include "widgets/InformationDialogs.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include "engine/ui/Image.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/NavigationController.h"
#include "widgets/Rewards.h"
#include "widgets/ShowDialog.h"
#include <algorithm>

using namespace engine;

REFLECT(MatLocationInfoCell, Component, Field(_levelOrCampaignTitleText), Field(_oddsText), Field(_goText),
        Field(_goButton), Method(GoToLocation))
REFLECT(MaterialInfoDialog, ScreenDialogController, Field(_title), Field(_body), Field(_ownText), Field(_opensInText),
        Field(_icon), Field(_howToObtainHideObj), Field(_matLocationInfoCells), Field(_owershipFormatId))
REFLECT(SummonRatesDialog, ScreenDialogController, Field(_rgbRatesText), Field(_ldRatesText), Field(_combinedRates))
REFLECT(ElementInformationDialog, ScreenDialogController)

// --- a material

void MatLocationInfoCell::Init(const MaterialLocationInfo& place)
{
    Host()->SetActive(true);
    _goToLocation = place.GoToLocation;
    _levelOrCampaignTitleText->SetText(place.TitleString);
    _oddsText->SetText(place.Rarity);
    _goText->SetText(Translate(place.GoToForceLocked ? "label_locked" : "label_show_me"));
    _goButton->SetInteractable(!place.GoToForceLocked);
}

void MatLocationInfoCell::Disable()
{
    Host()->SetActive(false);
}

// Going there closes all dialogs, including this one, so the button can't wait for the end.
void MatLocationInfoCell::GoToLocation()
{
    NavigationController::DirectNavigationCheck(_goToLocation).Forget();
}

Task<> MaterialInfoDialog::Show(std::string materialId)
{
    return ShowDialogUntilGone("ui-screen-material_info", std::move(materialId));
}

Task<> MaterialInfoDialog::OnBeginScreen(Any userData)
{
    _materialId = userData.GetOr(std::string());
    const auto* row = Currency::GetData(_materialId);
    UpdateDialog();
    if (!row) co_return;
    if (const auto icon = co_await LoadForWidget<Sprite>(Host(), row->Icon.Str(), "ui_menus"); icon && _icon)
        _icon->SetSprite(icon);
}

void MaterialInfoDialog::OnFrame()
{
    if (Clock::Seconds() - _lastUpdateTime >= 1) UpdateDialog();
}

std::vector<MaterialLocationInfo> ParseMatObtainInfoSting(std::string_view currencyId)
{
    std::vector<MaterialLocationInfo> places;
    const auto* currency = Currency::GetData(currencyId);
    if (!currency) return places;
    const auto& world = The<WorldService>();
    const auto entries = Split(currency->ObtainInfoString.Str(), "|", EmptyParts::Keep);
    for (std::size_t i = 0; i < std::min(entries.size(), currency->GoToLocations.size()); i++)
    {
        const auto words = Split(entries[i], " \t\r\n");
        const std::string& goTo = currency->GoToLocations[i];
        if (goTo.empty() || words.size() != 2 || entries[i].find(words[0] + " " + words[1]) == std::string::npos)
            continue;
        const std::string& place = words[0];
        MaterialLocationInfo info{.Rarity = Translate(words[1]), .GoToLocation = goTo};
        if (const auto* level = Level::GetLevelData(place))
        {
            info.TitleString = Level::GetLevelNumber(*level) + "  " + Level::GetLevelTitle(*level);
            info.CampaignId = level->CampaignId;
            info.GoToForceLocked = !world.IsLevelUnlocked(place);
        }
        else if (const auto* campaign = Level::GetCampaignData(place))
        {
            info.TitleString = Translate(campaign->TitleId);
            info.CampaignId = campaign->Id;
            info.GoToForceLocked = !world.IsCampaignAvailable(place);
        }
        else
        {
            info.TitleString = Translate(place);
            info.GoToForceLocked = Route::IsLocked(goTo, Route::Sources | Route::Elsewhere);
        }
        places.push_back(std::move(info));
    }
    return places;
}

// Returns how long it takes until the first place opens, or nullopt if one is open, or none is known to open.
static std::optional<TimeSpan> SoonestOpening(const std::vector<MaterialLocationInfo>& places)
{
    std::optional<TimeSpan> soonest;
    for (const auto& place : places)
    {
        const auto* campaign = !place.CampaignId.empty() ? Row<SO_CampaignData>(place.CampaignId) : nullptr;
        TimeSpan left;
        if (campaign && TimeSpanHelper::TryGetCurrentOrNextActiveTimespan(campaign->Timespan, &left) &&
            (!soonest || left < *soonest))
            soonest = left;
    }
    return soonest && *soonest > TimeSpan() ? soonest : std::nullopt;
}

void MaterialInfoDialog::UpdateDialog()
{
    _lastUpdateTime = Clock::Seconds();
    if (const auto* row = Currency::GetData(_materialId))
    {
        _title->SetText(Currency::GetName(*row, 1));
        _body->SetText(Translate(row->DescId.Str()));
        _ownText->SetText(RewardLook::OwnedText(_materialId, _owershipFormatId));
    }
    const auto places = ParseMatObtainInfoSting(_materialId);
    for (std::size_t i = 0; i < _matLocationInfoCells.size(); i++)
    {
        MatLocationInfoCell* cell = _matLocationInfoCells[i].Get();
        if (!cell) continue;
        if (i < places.size())
            cell->Init(places[i]);
        else
            cell->Disable();
    }
    for (const auto& object : _howToObtainHideObj)
        if (object) object->SetActive(!places.empty());

    const auto end =
        places.begin() + static_cast<std::ptrdiff_t>(std::min(places.size(), _matLocationInfoCells.size()));
    const bool areAllLocked = places.begin() != end &&
                              std::all_of(places.begin(), end, [](const auto& place) { return place.GoToForceLocked; });
    const auto opening = areAllLocked ? SoonestOpening(places) : std::nullopt;
    _opensInText->Host()->SetActive(opening.has_value());
    std::string text;
    if (opening &&
        The<LocalizationService>().GetFormattedString(
            "opens_in_time_remaining", text, {std::string_view(TimeSpanHelper::GetTimeSpanLeftText(*opening))}))
        _opensInText->SetText(text);
}

// --- the odds of a book

Task<> SummonRatesDialog::Show(std::string tomeId)
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-summon_rates", false, std::move(tomeId));
}

struct SummonRates
{
    std::vector<float> rgb, ld; // shares of 1, in the order of the table's entries
};

static SummonRates CalculateRates(const std::string& tomeId)
{
    const auto* tome = !tomeId.empty() ? Row<SO_TomeData>(tomeId) : nullptr;
    const auto* rows = tome ? Row<SO_LootTableData>(tome->LootTableId.Str()) : nullptr;
    SummonRates rates;
    if (!rows) return rates;
    float sum = 0;
    for (const auto& row : *rows) sum += static_cast<float>(row.Weighting);
    for (const auto& row : *rows)
    {
        if (!Trim(row.Conditionals.Str()).empty() || row.Priority != 0)
            Logger::Warning("Loot for tome has illegal conditional or priority", Owner::Tag10, {{"tomeId", tomeId}});
        const std::string key = row.LootTableKey.Str();
        const float rate = key.empty() || row.Weighting < 1 ? 0 : static_cast<float>(row.Weighting) / sum;
        const bool isRgb = key.find("rgb") != std::string::npos, isLd = key.find("ld") != std::string::npos;
        if (isRgb || !isLd) rates.rgb.push_back(rate);
        if (!isRgb) rates.ld.push_back(rate);
    }
    return rates;
}

Task<> SummonRatesDialog::OnBeginScreen(Any userData)
{
    const SummonRates rates = CalculateRates(userData.GetOr(std::string()));
    const auto at = [](const std::vector<float>& values, std::size_t i) { return i < values.size() ? values[i] : 0; };
    const auto write = [](const std::vector<Ref<ZorvikText>>& texts, const auto& rateOf) {
        for (std::size_t i = 0; i < texts.size(); i++)
            if (const float rate = rateOf(i); texts[i]) texts[i]->SetText(rate == 0 ? "-" : Format("{0:0.00%}", rate));
    };
    write(_rgbRatesText, [&](std::size_t i) { return at(rates.rgb, i); });
    write(_ldRatesText, [&](std::size_t i) { return at(rates.ld, i); });
    write(_combinedRates, [&](std::size_t i) { return at(rates.rgb, i) + at(rates.ld, i); });
    return DoneTask();
}

// --- the elements

void ElementInformationDialog::Show()
{
    ShowDialog("ui-screen-elemental_information_dialog");
}

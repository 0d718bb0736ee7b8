#include "shell/overlays/LoadingOverlay.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/StandardParser.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Controls.h"
#include "shell/Loading.h"
#include "shell/LoadingEvents.h"
#include "shell/overlays/StatusOverlays.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ZorvikText.h"
#include <algorithm>
#include <ranges>

using namespace engine;
using data::LoadingScreenDataT, data::LoadingTipsDataT;

REFLECT(LoadingOverlay, Component, Field(_blackOverlay), Field(_background), Field(_loadingSlider), Field(_tooltipText),
        Field(_loadPercentText), Field(_fadeTimeInSecs), Field(_fadeEasingType))
using Entry = LoadingOverlay::Entry;
using SaveData = LoadingOverlay::LoadingScreenSaveData;
REFLECT(Entry, void, Field(id), Field(timestamp))
REFLECT(SaveData, void, Field(screenEntries), Field(tipEntries))

static constexpr const char* preferenceKey = "LOADING_SCREENS";
static constexpr float minLoadingScreenTime = 1.5f; // seconds

namespace
{
bool HasEntry(const std::vector<Entry>& seen, std::string_view id)
{
    return std::ranges::find(seen, id, &Entry::id) != seen.end();
}

// Returns whether it is too early to show a picture or tip again: it was seen today, and its interval hasn't passed.
template <class Set>
bool StillCounts(const Entry& entry, const Set& rows, DateTime now)
{
    std::int64_t fileTime = 0;
    if (!StandardParser::ParseInt64(entry.timestamp, fileTime)) return false;
    const DateTime seen = DateTime::FromFileTime(fileTime);
    if (seen.Date() < now.Date()) return false;
    bool isKnown = false;
    for (const auto& row : rows)
    {
        if (row.Id != entry.id) continue;
        isKnown = true;
        if (row.FrequencyInSecs < 1 || (now - seen).TotalSeconds() >= row.FrequencyInSecs) return false;
    }
    return isKnown;
}

// Chooses the next picture or tip, and notes it as seen.
template <class Set, class MayBeShown>
const typename Set::value_type* TakeTurn(const Set& rows, std::vector<Entry>& seen, const MayBeShown& mayBeShown,
                                         const char* what, const char* complaint)
{
    using Row = typename Set::value_type;
    const auto& checker = The<ConditionsChecker>();
    std::vector<const Row*> possible, candidates;
    for (const Row& row : rows)
        if (mayBeShown(row) && !checker.HasMetAllConditions(row.DisabledConditions, false) &&
            checker.HasMetAllConditions(row.EnabledConditions, true))
            possible.push_back(&row);
    std::ranges::copy_if(possible, std::back_inserter(candidates),
                         [&seen](const Row* row) { return !HasEntry(seen, row->Id); });

    const DateTime now = DateTime::UtcNow(); // the device's, which is the same before and after the login
    if (candidates.empty())
    {
        // The one seen last comes first, and wins among those of the same priority.
        for (const Entry& entry : seen | std::views::reverse)
            if (!StillCounts(entry, rows, now))
                std::ranges::copy_if(possible, std::back_inserter(candidates),
                                     [&entry](const Row* row) { return row->Id == entry.id; });
        std::erase_if(seen, [&](const Entry& entry) { return !StillCounts(entry, rows, now); });
    }
    if (candidates.empty())
    {
        Logger::Warning(complaint, Owner::Tag10,
                        {{"reason", Format(possible.empty() ? "no possible {0}" : "all {0} seen", what)}});
        return nullptr;
    }
    const Row* next = *std::ranges::min_element(candidates, {}, &Row::Priority);
    seen.push_back({next->Id, std::to_string(now.FileTime())});
    return next;
}

constexpr const char* noScreen = "No possible loading screens to show";
constexpr const char* noTip = "No possible loading tip to show";

template <class Set>
const Set* Rows(const char* complaint)
{
    const Set* rows = The<GameDataService>().GetResource<Set>(false);
    if (!rows) Logger::Error(complaint, Owner::Tag10, {{"reason", "its game data isn't loaded"}});
    return rows;
}

SaveData ReadSaveData()
{
    SaveData data;
    const auto text = Engine::Current()->Part<Preferences>().Text(preferenceKey);
    if (!text || ReadJson(*text, data)) return data;
    Logger::Verbose("failed to load loading screen save data", Owner::Tag10);
    return {};
}

void Save(const SaveData& data)
{
    auto& preferences = Engine::Current()->Part<Preferences>();
    preferences.Set(preferenceKey, WriteJson(data));
    preferences.Save();
}

const LoadingScreenDataT* ChooseScreen(SaveData& saved)
{
    const auto* screens = Rows<SO_LoadingScreenData>(noScreen);
    const auto any = [](const auto&) { return true; };
    return screens ? TakeTurn(*screens, saved.screenEntries, any, "screens", noScreen) : nullptr;
}

std::string ChooseTip(SaveData& saved, const LoadingScreenDataT* screen)
{
    if (screen && !screen->TooltipOverride.Str().empty()) return Translate(screen->TooltipOverride);
    const auto* tips = Rows<SO_LoadingTipsData>(noTip);
    if (!tips) return {};
    const auto suits = [screen](const LoadingTipsDataT& tip) {
        return !screen || std::ranges::find(screen->DisabledTips, tip.Id) == screen->DisabledTips.end();
    };
    const auto* tip = TakeTurn(*tips, saved.tipEntries, suits, "tips", noTip);
    return tip ? Translate(tip->StringId) : std::string();
}
} // namespace

Task<> LoadingOverlay::Setup(bool showLoadingBar)
{
    _update.Core()->End();
    _usingLoadingBar = showLoadingBar;
    _hideRequested = false;
    _targetPercent = 0;
    _blackOverlay->SetActive(true);

    SaveData saved = ReadSaveData();
    const LoadingScreenDataT* screen = ChooseScreen(saved);
    const std::string tip = ChooseTip(saved, screen);
    Save(saved);
    const float minDuration =
        screen && screen->MinShowTimeInMs > 0 ? screen->MinShowTimeInMs / 1000.0f : minLoadingScreenTime;
    _tooltipText->SetText(tip);
    co_await ShowPicture(screen ? screen->AddressableId.Str() : "");

    _blackOverlay->SetActive(false);
    _loadingSlider->Host()->SetActive(showLoadingBar);
    _loadPercentText->Host()->SetActive(showLoadingBar);
    ShowPercent(0);
    if (showLoadingBar) LoadingPercentChanged::RegisterListener<&LoadingOverlay::OnPercentChanged>(this);
    _update = DoUpdate(minDuration);
}

// Shows a picture, or darkness if there is none.
Task<> LoadingOverlay::ShowPicture(std::string address)
{
    Share<Sprite> picture;
    if (!address.empty()) picture = co_await LoadToGroup<Sprite>(std::move(address), "loading_screens");
    if (picture) _background->SetSprite(picture);
    _background->SetColor(picture ? Color{1, 1, 1, 1} : Color{0, 0, 0, 1});
}

void LoadingOverlay::ShowPercent(float percent)
{
    if (!_usingLoadingBar) return;
    _loadingSlider->SetValueSilently(percent);
    _loadPercentText->SetText(Format("{0:0.00%}", percent));
}

Task<> LoadingOverlay::DoUpdate(float minDuration)
{
    const double start = MainLoop::GameTime();
    float percent = 0;
    const auto share = [&] { return static_cast<float>(MainLoop::GameTime() - start) / minDuration; };
    while (!_hideRequested)
    {
        // The bar never runs ahead of the overlay's minimum time.
        percent = std::min(share(), Loading::LerpLoadPercent(percent, _targetPercent));
        ShowPercent(percent);
        co_await NextFrame();
    }

    // Fills the rest of the bar over what is left of the minimum time.
    const float shareThen = _usingLoadingBar && share() >= 1 ? percent : share();
    const double left = (1 - shareThen) * minDuration, then = MainLoop::GameTime();
    for (double passed = 0; passed < left; passed = MainLoop::GameTime() - then)
    {
        ShowPercent(percent + (1 - percent) * static_cast<float>(passed / left));
        co_await NextFrame();
    }
    ShowPercent(1);
    co_await NextFrame();
    co_await FadeAway(Host(), _fadeTimeInSecs, _fadeEasingType);
}

void LoadingOverlay::OnDestroyed()
{
    _update.Core()->End();
}

#include "tutorial/SoftGuidanceService.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/tutorials_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "engine/assets/Template.h"
#include "engine/ui/Canvas.h"
#include "services/above/ITutorials.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ZorvikButton.h"
#include "tutorial/TutorialOverlay.h"
#include <algorithm>

using namespace engine;

namespace tutorial
{
static const MadeForPlayer<SoftGuidanceService> made;

SoftGuidanceService::SoftGuidanceService()
{
    ScreenDirectorEvents::ScreenDidAppear::RegisterListener<&SoftGuidanceService::OnScreenAppeared>(this);
    ScreenDirectorEvents::ScreenDidHideDialogs::RegisterListener<&SoftGuidanceService::OnScreenHidDialog>(this);
    TagEnableStateChanged::RegisterListener<&SoftGuidanceService::OnTaggerChanged>(this);
    Watch().Forget();
}

// --- which rows apply

static bool Holds(const data::SoftGuidanceDataT& row)
{
    const auto isMet = [](const Text& conditions, bool ifBlank, bool ifWrong) {
        bool hadError = false;
        const bool met = The<ConditionsChecker>().HasMetAllConditions(conditions, ifBlank, {}, &hadError);
        return hadError ? ifWrong : met;
    };
    return std::ranges::all_of(row.ConditionsEnable, [&](const Text& one) { return isMet(one, true, false); }) &&
           std::ranges::none_of(row.ConditionsDisable, [&](const Text& one) { return isMet(one, false, true); });
}

void SoftGuidanceService::OnScreenAppeared(const std::string& screenId, bool)
{
    _rows.clear();
    _refreshNextFrame = true;
    const auto* rows = ::Row<SO_SoftGuidanceData>(screenId);
    if (!rows) return;
    for (const data::SoftGuidanceDataT& row : *rows)
        if (Holds(row)) _rows.push_back(&row);
}

// --- which row is shown

Task<> SoftGuidanceService::Watch()
{
    while (true)
    {
        co_await NextFrame();
        const bool isRunning = The<ITutorials>().IsAnyTutorialRunning();
        if (std::exchange(_isTutorialRunning, isRunning) != isRunning) _refreshNextFrame = true;
        if (std::exchange(_refreshNextFrame, false)) ShowHighestPriorityActive();
    }
}

std::vector<TaggedButton*> SoftGuidanceService::FindButtons(const data::SoftGuidanceDataT& row)
{
    std::vector<TaggedButton*> found;
    const auto& registry = The<TagRegistry>();
    for (const Text& text : row.Tags)
    {
        const std::string name = ToLower(text.Str());
        const auto tag = FromText<Tag>(name.substr(0, name.find('.')), Case::Ignored);
        if (!tag) continue;
        for (Tagger* tagger : registry.FindAll({*tag, {}}))
            if (auto* button = dynamic_cast<TaggedButton*>(tagger); button && button->IsActiveAndEnabled())
                if (ToLower(TagRegistry::NameOf(*tag, button->Key())) == name) found.push_back(button);
    }
    return found;
}

void SoftGuidanceService::ShowHighestPriorityActive()
{
    Row best = nullptr;
    for (const Row row : _rows)
        if (row->Priority > (best ? best->Priority : -1) && !_isTutorialRunning && !FindButtons(*row).empty())
            best = row;
    std::map<TaggedButton*, Row> buttons;
    for (const Row row : _rows)
        if (best && row->Id == best->Id)
            for (TaggedButton* button : FindButtons(*row)) buttons[button] = row;
    std::erase_if(_markers, [&](const auto& known) {
        const auto button = buttons.find(known.first);
        return button == buttons.end() || button->second != known.second.row;
    });
    for (const auto& [button, row] : buttons)
    {
        if (!_markers.try_emplace(button, row).second) continue;
        const auto* themed = dynamic_cast<const ThemedZorvikButton*>(button->Button());
        const std::string address = row->OverridePrefab.Str();
        ShowMarker(button, address.empty() ? GetKeyForTheme(themed ? themed->GetThemeName() : "") : address,
                   row->FadeIn)
            .Forget();
    }
}

std::string SoftGuidanceService::GetKeyForTheme(const std::string& theme)
{
    if (theme == "button-hud") return "soft_guidance-hud_circle";
    const bool isLarge = theme == "button-primary-large" || theme == "button-secondary-large" ||
                         theme == "button-primary-large-disabled";
    return isLarge ? "soft_guidance-primary_large" : "soft_guidance-primary";
}

// Shows a marker, which fades in after `secondsBefore`, in ten small steps.
Task<> SoftGuidanceService::ShowMarker(Ref<TaggedButton> button, std::string address, float secondsBefore)
{
    const auto marker = co_await LoadToGroup<Template>(address, "tutorial");
    const auto known = _markers.find(button.Get());
    if (!marker || !button || known == _markers.end() || known->second.effect) co_return;
    const Ref<SceneObject> shown = Cover(*button->Host(), *marker);
    known->second.effect = ShownUntilThen(shown);
    const Ref<GroupFader> fader = shown->GetOrAdd<GroupFader>();
    fader->SetBlocksInput(false);
    fader->SetOpacity(secondsBefore > 0 ? 0.0f : 1.0f);
    if (secondsBefore <= 0) co_return;
    co_await Delay(secondsBefore);
    for (int step = 1; step <= 10 && fader; step++)
    {
        fader->SetOpacity(static_cast<float>(step) / 10);
        co_await Delay(0.1);
    }
}
} // namespace tutorial

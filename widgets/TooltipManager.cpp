#include "widgets/TooltipManager.h"
#include "engine/assets/Template.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Rectangles.h"
#include "net/ServerCommunicator.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/DevicePerformanceCapabilities.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Resources.h"
#include <algorithm>

using namespace engine;

REFLECT(TooltipContainer, Component, Field(_title), Field(_description), Field(_offset),
        Field(_autoAdjustToTarget, "autoAdjustToTarget"), Field(_canvasGroup, "canvasGroup"))
REFLECT(DescriptiveTooltipContainer, TooltipContainer, Field(_dataText))
REFLECT(EnemyTooltipContainer, TooltipContainer, Field(enemyName), Field(groundOrFly), Field(enemyDescription),
        Field(damageRatingSlider), Field(healthRatingSlider), Field(armorRatingSlider), Field(speedRatingSlider),
        Field(groundedUnitText), Field(arielUnitText))

static const LoadsAtStart<&TooltipManager::LoadDefaultTooltips> defaults{"TooltipManager-LoadDefaultTooltop"};

// --- the panel

// Sets a text. An empty one is hidden, so that it takes no line.
static void Write(const Ref<ZorvikText>& label, const std::string& text)
{
    if (!label) return;
    label->SetText(text);
    label->Host()->SetActive(!text.empty());
}

void TooltipContainer::OnCreated()
{
    if (Fader()) Fader()->SetOpacity(0);
}

GroupFader* TooltipContainer::Fader()
{
    if (!_canvasGroup)
    {
        const auto faders = Host()->GetInChildren<GroupFader>(Inactive::Include);
        if (!faders.empty()) _canvasGroup = faders.front();
    }
    return _canvasGroup.Get();
}

void TooltipContainer::SetText(const std::string& title, const std::string& description)
{
    Write(_title, title);
    Write(_description, description);
}

void TooltipContainer::SetTarget(SceneObject* target)
{
    _target = target;
    UpdateTooltipPosition();
}

void TooltipContainer::SetActive(bool enabled)
{
    if (enabled && Host()->ActiveSelf()) return;
    if (Fader()) Fader()->SetOpacity(0);
    Host()->SetActive(enabled);
    _requestActive = enabled;
    _requestActiveFrames = 0;
}

void TooltipContainer::OnUpdate()
{
    UpdateTooltipPosition();
    if (!_requestActive || ++_requestActiveFrames < 2) return;
    if (Fader()) Fader()->SetOpacity(1);
    _requestActive = false;
}

namespace
{
struct Box // a rectangle in world coordinates
{
    Vec2 min, max;

    explicit Box(const SceneObject& object)
    {
        const auto corners = WorldCorners(object);
        min = {corners[0].x, corners[0].y};
        max = {corners[2].x, corners[2].y};
    }
};
} // namespace

// Returns the upper edge of the safe area, above which a display cutout may hide the panel.
static float TopOfSafeArea(const SceneObject& object)
{
    const auto* canvas = object.GetInParents<Canvas>();
    return canvas ? canvas->FromScreen({0, The<DevicePerformanceCapabilities>().GetScreenSafeArea().Top()}).y : 1e9f;
}

void TooltipContainer::UpdateTooltipPosition()
{
    SceneObject* target = _target.Get();
    if (!target) return;
    Vec3 place = target->Position();
    if (_autoAdjustToTarget && target->HasRect())
    {
        const Box around(*target), panel(*Host());
        const Vec3 pivot = Host()->Position();
        place.x = (around.min.x + around.max.x) / 2 + pivot.x - (panel.min.x + panel.max.x) / 2;
        place.y = around.max.y + pivot.y - panel.min.y;
    }
    Host()->SetPosition(place + Vec3{_offset.x, _offset.y, 0});

    const SceneObject* parent = Host()->Parent();
    if (!parent || !parent->HasRect()) return;
    const Box panel(*Host()), room(*parent);
    const float top = std::min(room.max.y, TopOfSafeArea(*Host()));
    const Vec3 correction{WayInside(panel.min.x, panel.max.x, room.min.x, room.max.x),
                          -WayInside(-panel.max.y, -panel.min.y, -top, -room.min.y), 0};
    Host()->SetPosition(Host()->Position() + correction);
}

void DescriptiveTooltipContainer::SetText(const std::string& title, const std::string& description,
                                          const std::string& data)
{
    SetText(title, description);
    Write(_dataText, data);
}

void EnemyTooltipContainer::UpdateTooltipPosition()
{
    if (const SceneObject* content = Host()->Child(0)) Host()->SetSize(content->LocalRect().Size());
    TooltipContainer::UpdateTooltipPosition();
}

// --- the shown tooltip

TooltipManager::TooltipManager()
{
    AppLoopEvents::OnUpdate::RegisterListener<&TooltipManager::OnUpdate>(this);
    ScreenDirectorEvents::ScreenWillDisappear::RegisterListener<&TooltipManager::OnScreenWillDisappear>(this);
    ScreenDirectorEvents::ScreenWillPresentDialog::RegisterListener<&TooltipManager::OnScreenWillPresentDialog>(this);
}

void TooltipManager::OnDestroy()
{
    ClearTooltip();
    for (TooltipContainer* panel : {_genericTooltip.Get(), static_cast<TooltipContainer*>(_descriptiveTooltip.Get())})
        if (panel) Destroy(panel->Host());
}

Task<Ref<TooltipContainer>> TooltipManager::MakePanel(std::string address)
{
    const auto made = co_await LoadToGroup<Template>(std::move(address), "ui_menus");
    auto& director = The<ScreenDirector>();
    if (!made || !director.GetCanvas()) co_return nullptr;
    SceneObject* object = Copy(*made->Root(), director.GetCanvas()->Host());
    director.AddToOverlay(object);
    auto* panel = object->Get<TooltipContainer>();
    if (panel) panel->SetActive(false);
    co_return panel;
}

Task<TaskResult> TooltipManager::LoadDefaultTooltips(Ref<net::ServerCommunicator>)
{
    if (!ServicesManager::Has<ScreenDirector>()) co_return TaskResult::Success(); // no screens, so no tooltips
    _genericTooltip = co_await MakePanel("generic_tootip");
    const Ref<TooltipContainer> descriptive = co_await MakePanel("tooltip_currency");
    _descriptiveTooltip = dynamic_cast<DescriptiveTooltipContainer*>(descriptive.Get());
    co_return TaskResult::Success();
}

void TooltipManager::Show(SceneObject* target, TooltipContainer* panel, Update onTooltipUpdate)
{
    _currentTarget = target;
    _currentTooltip = panel;
    _onUpdate = std::move(onTooltipUpdate);
    KeepOnTop();
    panel->SetActive(true);
}

void TooltipManager::KeepOnTop()
{
    if (_currentTooltip) The<ScreenDirector>().AddToOverlay(_currentTooltip->Host());
}

void TooltipManager::ShowGenericTooltip(SceneObject* target, const std::string& title, const std::string& description,
                                        Update onTooltipUpdate)
{
    ShowGenericTooltipWithOffset(target, {}, title, description, true, std::move(onTooltipUpdate));
}

void TooltipManager::ShowGenericTooltipWithOffset(SceneObject* target, Vec2 offset, const std::string& title,
                                                  const std::string& description, bool autoAdjust,
                                                  Update onTooltipUpdate)
{
    TooltipContainer* panel = _genericTooltip.Get();
    if (!target || !panel) return;
    ClearTooltip();
    panel->SetOffset(offset);
    panel->SetAutoAdjust(autoAdjust);
    panel->SetTarget(target);
    panel->SetText(title, description);
    Show(target, panel, std::move(onTooltipUpdate));
}

void TooltipManager::ShowDescriptiveTooltip(SceneObject* target, const std::string& title, const std::string& data,
                                            const std::string& description, Update onTooltipUpdate)
{
    ShowDescriptiveTooltipWithOffset(target, {}, title, data, description, true, std::move(onTooltipUpdate));
}

void TooltipManager::ShowDescriptiveTooltipWithOffset(SceneObject* target, Vec2 offset, const std::string& title,
                                                      const std::string& data, const std::string& description,
                                                      bool autoAdjust, Update onTooltipUpdate)
{
    DescriptiveTooltipContainer* panel = _descriptiveTooltip.Get();
    if (!target || !panel) return;
    ClearTooltip();
    panel->SetOffset(offset);
    panel->SetAutoAdjust(autoAdjust);
    panel->SetTarget(target);
    panel->SetText(title, description, data);
    Show(target, panel, std::move(onTooltipUpdate));
}

void TooltipManager::ShowCustomTooltip(SceneObject* target, TooltipContainer* tooltip, const Any& userData,
                                       const std::string& title, const std::string& description, Update onTooltipUpdate)
{
    if (!target || !tooltip) return;
    ClearTooltip();
    tooltip->SetTarget(target);
    tooltip->SetText(title, description);
    tooltip->SetCustomData(userData);
    Show(target, tooltip, std::move(onTooltipUpdate));
}

void TooltipManager::ClearTooltip()
{
    TooltipContainer* panel = _currentTooltip.Get();
    _currentTooltip = nullptr;
    _currentTarget = nullptr;
    _onUpdate = {};
    if (!panel) return;
    panel->SetActive(false);
    panel->OnTooltipCleared();
}

void TooltipManager::ClearTooltipIfChildIsTarget(const SceneObject* parent)
{
    if (parent && _currentTarget && _currentTarget->IsBelow(*parent)) ClearTooltip();
}

void TooltipManager::OnUpdate()
{
    TooltipContainer* panel = _currentTooltip.Get();
    if (!panel) return;
    const auto& input = Engine::Current()->Part<Input>();
    if (!_currentTarget || !_currentTarget->Active() || input.IsButtonDown(0) || input.IsButtonDown(1) ||
        input.IsButtonDown(2))
    {
        ClearTooltip();
        return;
    }
    panel->OnUpdate();
    _onUpdate(*panel);
}

#pragma once
// Shows at most one tooltip: a small panel above the widget that asks for it. It disappears with the next press
// anywhere, with its widget, and when a screen closes or a dialog covers it.
//
//     The<TooltipManager>().ShowGenericTooltip(Host(), "Ember Shard", "Found in the forge.");
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Delegate.h"
#include "services/GameService.h"
#include "toolkit/ui/ZorvikText.h"

namespace engine
{
class GroupFader;
class Slider;
} // namespace engine

// Implemented by widgets that show their tooltip on request, even while a tutorial takes the touches.
class ITooltipable
{
  public:
    virtual ~ITooltipable() = default;
    virtual void TriggerTooltip() = 0;
};

class TooltipContainer : public engine::Component
{
    REFLECTED(TooltipContainer)
  public:
    virtual void SetText(const std::string& title, const std::string& description);
    virtual void SetTarget(engine::SceneObject* target);
    virtual void SetCustomData(const Any& /*userData*/) {}
    virtual void OnTooltipCleared() {}
    virtual void OnUpdate();
    virtual void UpdateTooltipPosition(); // places the panel above its target, within its parent

    void SetOffset(Vec2 offset) { _offset = offset; }
    void SetAutoAdjust(bool autoAdjust) { _autoAdjustToTarget = autoAdjust; }
    void SetActive(bool enabled); // the panel is visible from the second frame on, when it has its size

    void OnCreated() override;

  protected:
    Ref<ZorvikText> _title, _description;

  private:
    engine::GroupFader* Fader();

    Vec2 _offset;
    bool _autoAdjustToTarget = true; // otherwise the panel is placed at its target's position
    Ref<engine::GroupFader> _canvasGroup;
    Ref<engine::SceneObject> _target;
    bool _requestActive = false;
    int _requestActiveFrames = 0;
};

class DescriptiveTooltipContainer : public TooltipContainer
{
    REFLECTED(DescriptiveTooltipContainer)
  public:
    using TooltipContainer::SetText;
    void SetText(const std::string& title, const std::string& description, const std::string& data);

  private:
    Ref<ZorvikText> _dataText;
};

// A tooltip about an enemy. The code that shows the tooltip fills it.
class EnemyTooltipContainer : public TooltipContainer
{
    REFLECTED(EnemyTooltipContainer)
  public:
    Ref<ZorvikText> enemyName, groundOrFly, enemyDescription;
    Ref<engine::Slider> damageRatingSlider, healthRatingSlider, armorRatingSlider, speedRatingSlider;
    std::string groundedUnitText, arielUnitText; // keys

    void SetText(const std::string&, const std::string&) override {}
    void UpdateTooltipPosition() override;
};

class TooltipManager : public GameService
{
  public:
    using Update = Delegate<void(TooltipContainer&)>; // called every frame while it is shown

    TooltipManager();

    void ShowGenericTooltip(engine::SceneObject* target, const std::string& title, const std::string& description,
                            Update onTooltipUpdate = {});
    void ShowGenericTooltipWithOffset(engine::SceneObject* target, Vec2 offset, const std::string& title,
                                      const std::string& description, bool autoAdjust = true,
                                      Update onTooltipUpdate = {});
    void ShowDescriptiveTooltip(engine::SceneObject* target, const std::string& title, const std::string& data,
                                const std::string& description, Update onTooltipUpdate = {});
    void ShowDescriptiveTooltipWithOffset(engine::SceneObject* target, Vec2 offset, const std::string& title,
                                          const std::string& data, const std::string& description,
                                          bool autoAdjust = true, Update onTooltipUpdate = {});
    // Shows a panel of the caller's own as the tooltip.
    void ShowCustomTooltip(engine::SceneObject* target, TooltipContainer* tooltip, const Any& userData,
                           const std::string& title, const std::string& description, Update onTooltipUpdate = {});

    void KeepOnTop(); // above what has been added to the overlay since
    void ClearTooltip();
    void ClearTooltipIfChildIsTarget(const engine::SceneObject* parent); // also if the parent itself is the target
    engine::SceneObject* CurrentTarget() const { return _currentTarget.Get(); }

    Task<TaskResult> LoadDefaultTooltips(Ref<net::ServerCommunicator> server);
    void OnDestroy() override;

  private:
    Task<Ref<TooltipContainer>> MakePanel(std::string address);
    void Show(engine::SceneObject* target, TooltipContainer* panel, Update onTooltipUpdate);
    void OnUpdate();
    void OnScreenWillDisappear(const std::string&) { ClearTooltip(); }
    void OnScreenWillPresentDialog(const std::string&, const std::string&) { ClearTooltip(); }

    Ref<TooltipContainer> _genericTooltip, _currentTooltip;
    Ref<DescriptiveTooltipContainer> _descriptiveTooltip;
    Ref<engine::SceneObject> _currentTarget;
    Update _onUpdate;
};

#pragma once
// The button by which the player calls more enemies into their own lane of a match; those defeated there go over to the
// opponent. It shows a pip for each charge, the progress to the next charge, and the enemy that would come. Hidden
// outside of matches.
#include "battle/client/ClientSimEvents.h"
#include "engine/scene/SceneObject.h"

class ZorvikUndeadImageButton;

namespace engine
{
class Image;
class Sprite;
} // namespace engine

namespace battle
{
class PlayerView;

class NextWaveButtonGroup : public engine::Component
{
    REFLECTED(NextWaveButtonGroup)
  public:
    void Initialize(bool isPvp);
    void Deinitialize();

  private:
    Task<> SetUp();
    void OnTick(float);
    void OnCombatControllerStarted(const frames::CombatControllerStartedEventDataT& data);
    void OnNextCombatStep(const frames::CombatStepAdvancedEventDataT& data);
    void OnSendMoreChargesChanged(PlayerView& player);
    bool IsSendMoreButtonDisabled() const;
    void SendMore();

    void ReadSendMoreWave();
    std::string GetPreviewAddress() const;
    Task<> ShowPreview();

    Ref<ZorvikUndeadImageButton> _sendMoreButton;
    Ref<engine::Image> _sendMorePreviewIcon, _sendMorePreviewDisabledIcon;
    Ref<engine::SceneObject> _stateOnContainer, _stateOffContainer; // shown with a charge, and without one
    Ref<engine::SceneObject> _onPressVfx;
    Ref<engine::Image> _radialImage;
    std::vector<Ref<engine::Image>> _sendMoreCharges;
    std::string _sendMoreChargesEnabled = "atlas-dialogs[btn_primary]";
    std::string _sendMoreChargesDisabled = "atlas-dialogs[btn_disabled]";

    std::shared_ptr<const engine::Sprite> _filledPip, _emptyPip;
    std::string _sendMoreWaveData; // the id of the wave that would come
    Turns _setUps, _previews;
};
} // namespace battle

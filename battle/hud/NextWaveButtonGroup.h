#pragma once
// Calls more enemies into the player's own lane of a match; those whom he defeats go over to his opponent. It has a pip
// for each charge, how soon the next charge comes, and which enemy would come. Outside of matches it is hidden.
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
    Ref<engine::SceneObject> _stateOnContainer, _stateOffContainer; // with and without a charge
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

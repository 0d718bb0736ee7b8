#pragma once
// Shows the player's own account: name, avatar, level, and progress to the next level. It updates itself.
//
//     { "template": "widget-account", "name": "Player" }
#include "ZorvikCore/Delegate.h"
#include "engine/scene/Component.h"
#include <memory>
#include <string>

class ZorvikText;

namespace engine
{
class Image;
class Slider;
} // namespace engine

namespace gamemsg
{
struct AccountDetailsT;
}

namespace net
{
struct ServerPlayerSummary;
}

namespace login
{
class AccountWidget : public engine::Component
{
    REFLECTED(AccountWidget)
  public:
    void OnEnabled() override;

  protected:
    virtual void OnCurrencyChanged(const std::string& currencyId, int balance);

    void SetName(const std::string& name = {});     // by default, the player's own
    void SetAvatar(const std::string& heroId = {}); // by default, the player's own
    void SetLevel(int level, int experience);       // `experience` counts towards the next level

  private:
    void OnAccountDetailsUpdated(const std::shared_ptr<const gamemsg::AccountDetailsT>& details);
    void ShowLevel();
    Task<> LoadAvatar(std::string icon);

    Ref<ZorvikText> _name, _level, _xpProgress;
    Ref<engine::Image> _avatar;
    Ref<engine::Slider> _xpSlider;
    bool _includeDiscriminator = false; // to tell players with the same name apart: "Ada #0042"
    Turns _avatars;
};

// Shows any account, as one of several from which the player chooses.
//
//     card->Init(summary, 1, Delegate<void(int)>::To<&AccountConflictDialog::Select>(this));
class AccountWidgetManual : public AccountWidget
{
    REFLECTED(AccountWidgetManual)
  public:
    void OnEnabled() override {}
    void OnDisabled() override {}

    void Init(const net::ServerPlayerSummary& summary, int index, Delegate<void(int)> onSelected);
    void SetEnabled(bool isSelected);

  private:
    void OnPressed();

    Ref<ZorvikText> _campaignProgress, _lastConnected, _lastOs;
    Ref<engine::SceneObject> _check; // shown while the account is selected
    Delegate<void(int)> _callback;
    int _index = 0;
};
} // namespace login

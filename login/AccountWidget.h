#pragma once
// The player himself: name, avatar, level and how far he is to the next one; kept current.
//
//     { "template": "widget-account", "name": "Player" }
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

namespace login
{
class AccountWidget : public engine::Component
{
    REFLECTED(AccountWidget)
  public:
    void OnEnabled() override;
    void OnDisabled() override;

  protected:
    virtual void OnCurrencyChanged(const std::string& currencyId, int balance);

    void SetName(const std::string& name = {});     // by default the player's
    void SetAvatar(const std::string& heroId = {}); // likewise
    void SetLevel(int level, int experience);       // gathered towards the next one

  private:
    void OnAccountDetailsUpdated(const std::shared_ptr<const gamemsg::AccountDetailsT>& details);
    Task<> LoadAvatar(std::string icon);

    Ref<ZorvikText> _name, _level, _xpProgress;
    Ref<engine::Image> _avatar;
    Ref<engine::Slider> _xpSlider;
    Turns _avatars;
};
} // namespace login

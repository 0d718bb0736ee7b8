#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Logger.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

namespace login
{
// A smaller panel to sign in, with other content for players who are signed in already.
class LoginController : public engine::Component
{
    REFLECTED(LoginController)
  public:
    void Init(Delegate<void()> customPostLoginAction); // only the first call counts

    void OnStarted() override;

  private:
    Ref<engine::SceneObject> _unconnectedContainer, _connectedContainer, _loadingSpinner;
    Ref<ThemedZorvikButton> _googleButton;
    Ref<ZorvikText> _connectedText, _connectedDisconnectText;
    Ref<ZorvikButton> _connectedDisconnectButton;
    Delegate<void()> _customPostLoginAction;
    bool _inited = false;
};

REFLECT(LoginController, engine::Component, Field(_unconnectedContainer), Field(_connectedContainer),
        Field(_loadingSpinner), Field(_googleButton), Field(_connectedText), Field(_connectedDisconnectText),
        Field(_connectedDisconnectButton))

void LoginController::Init(Delegate<void()> customPostLoginAction)
{
    if (std::exchange(_inited, true)) return;
    _customPostLoginAction = std::move(customPostLoginAction);
}

void LoginController::OnStarted()
{
    if (!_loadingSpinner) Logger::Error("Login Controller's LoadingSpinner is null", Owner::Default);
    SetShown(_loadingSpinner, false);
    if (_inited) return;
    SetShown(_unconnectedContainer, false);
    SetShown(_connectedContainer, false);
}
} // namespace login

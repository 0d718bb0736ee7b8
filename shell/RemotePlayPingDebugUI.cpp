#include "engine/scene/SceneObject.h"
#include "shell/above/RemoteSimPingUpdated.h"
#include "toolkit/ui/ZorvikText.h"

// A developer's label with the ping of the match; hidden until there is one.
class RemotePlayPingDebugUI : public engine::Component
{
    REFLECTED(RemotePlayPingDebugUI)
  public:
    void OnStarted() override
    {
        Host()->SetActive(false);
        RemoteSimPingUpdated::RegisterListener<&RemotePlayPingDebugUI::OnPing>(this);
    }

  private:
    void OnPing(int milliseconds)
    {
        Host()->SetActive(true);
        _text->SetText("ping: " + std::to_string(milliseconds));
    }

    Ref<ZorvikText> _text;
};

REFLECT(RemotePlayPingDebugUI, engine::Component, Field(_text, "Text"))

#include "shell/overlays/StatusOverlays.h"
#include "ZorvikCore/ClientBuild.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/device/Device.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipPlayer.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "shell/EntryPoint.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

using namespace engine;

REFLECT(SplashOverlay, Component, Field(_background), Field(_logo), Field(_versionText), Field(_logoAnimator))
REFLECT(StartupOverlay, Component, Field(_lines), Field(_numberOfLines))
REFLECT(NetworkErrorOverlay, Component, Field(_title), Field(_body), Field(_resetButton), Field(_retryButton))
REFLECT(UpdateRequiredOverlay, Component, Field(_title), Field(_body), Field(_updateButton), Method(OnUpdateButton))
REFLECT(WipeTransitionOverlay, Component, Field(_wipeDuration), Field(_holdDuration), Field(_anim))

Task<> FadeAway(Ref<SceneObject> object, float seconds, Easing::Types easing)
{
    if (!object) co_return;
    const Ref<GroupFader> fader = object->GetOrAdd<GroupFader>();
    // A slow frame must not skip the fade.
    for (double passed = 0; fader && passed < seconds; passed += std::min(0.1, MainLoop::UnscaledFrameTime()))
    {
        fader->SetOpacity(Easing::Ease(easing, 1, 0, static_cast<float>(passed) / seconds));
        co_await NextFrame();
    }
    if (object) Destroy(object.Get());
}

// --- splash

void SplashOverlay::Setup()
{
    _versionText->SetText(Format("{0}.{1}", ClientBuild::version, ClientBuild::number));
}

void SplashOverlay::Destroy()
{
    if (_logoAnimator) _logoAnimator->SetTrigger("EndTrigger");
    End().Forget();
}

Task<> SplashOverlay::End()
{
    co_await FadeAway(_background, 0.25f);
    const bool isBelow = The<ScreenDirector>().GetCurrentScreenKey() == "login"; // has a logo in the same place
    if (!isBelow) co_await FadeAway(_logo, 0.15f);
    engine::Destroy(Host());
}

// --- the startup log

void StartupOverlay::OnStarted()
{
    StartupEvents::TaskStarted::RegisterListener<&StartupOverlay::OnTaskStarted>(this);
    StartupEvents::TaskFinished::RegisterListener<&StartupOverlay::OnTaskFinished>(this);
    StartupEvents::AddLog::RegisterListener<&StartupOverlay::OnLog>(this);
}

void StartupOverlay::OnTaskStarted(const std::string& name)
{
    OnLog(name + " Started");
}

void StartupOverlay::OnTaskFinished(const std::string& name, bool success)
{
    OnLog(name + (success ? " Finished Successfully" : " Failed"));
}

void StartupOverlay::OnLog(const std::string& text)
{
    AddLine(Format("[{0:T}] {1}", DateTime::Now(), text));
}

void StartupOverlay::AddLine(const std::string& line)
{
    _log.push_back(line);
    const auto count = std::min(_log.size(), static_cast<std::size_t>(std::max(_numberOfLines, 0)));
    std::string text;
    for (std::size_t i = _log.size() - count; i < _log.size(); i++) text += _log[i] + "\n";
    _lines->SetText(text);
}

// --- errors

static void ShowButton(ThemedZorvikTextButton* button, const NetworkErrorOverlay::Action& action,
                       const std::string& caption)
{
    if (!button) return;
    button->Host()->SetActive(static_cast<bool>(action));
    button->SetActionCallback(action);
    std::string text = Translate(caption);
    if (action && !text.empty()) button->SetText(std::move(text));
}

void NetworkErrorOverlay::Setup(const std::string& title, const std::string& body, Action reset, Action retry,
                                const std::string& resetText, const std::string& retryText)
{
    auto& director = The<ScreenDirector>();
    if (!director.IsInputEnabled()) director.EnableInput();
    Host()->SetActive(true);
    _title->SetText(Translate(title));
    _body->SetText(Translate(body));
    const std::string usual = retry ? "btn_restart" : "btn_ok";
    ShowButton(_resetButton.Get(), reset, resetText.empty() ? usual : resetText);
    ShowButton(_retryButton.Get(), retry, retryText.empty() ? "btn_retry" : retryText);
}

void UpdateRequiredOverlay::Setup(const std::string& title, const std::string& body, bool requiresClientUpdate)
{
    _title->SetText(Translate(title));
    _body->SetText(Translate(body));
    _requiresClientUpdate = requiresClientUpdate;
    _updateButton->SetText(Translate(requiresClientUpdate ? "btn_update" : "btn_restart"));
}

void UpdateRequiredOverlay::OnUpdateButton()
{
    if (_requiresClientUpdate)
        Engine::Current()->Part<Device>().OpenStorePage();
    else
        EntryPoint::RestartGame();
}

// --- the wipe

void WipeTransitionOverlay::BeginWipe(Delegate<void()> onFullyBlack)
{
    _wipe.Core()->End();
    Host()->SetActive(true);
    _wipe = Wipe(std::move(onFullyBlack));
}

Task<> WipeTransitionOverlay::Wipe(Delegate<void()> onFullyBlack)
{
    _anim->Play("wipe_in");
    co_await GameDelay(_wipeDuration);
    onFullyBlack();
    co_await GameDelay(_holdDuration);
    _anim->Play("wipe_out");
    co_await GameDelay(_wipeDuration);
    Host()->SetActive(false);
}

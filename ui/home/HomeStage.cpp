#include "ui/home/HomeStage.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "battle/visuals/HeroBarracksView.h"
#include "engine/assets/Template.h"
#include "engine/draw/Ahead.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/motion/Animator.h"
#include "toolkit/ui/Resources.h"

using namespace engine;

namespace home
{
REFLECT(HomeStage, Component, Field(_heroPlace), Field(_camera), Field(_wideView), Field(_wideLens), Field(_maxSwing))

static constexpr float phoneShape = 9 / 16.f; // the widest screen for which the high view is meant

Task<> HomeStage::DrawBeforehand(std::string assetName, std::string resourceGroup)
{
    const auto model = co_await LoadToGroup<Template>(ToLower(assetName), std::move(resourceGroup));
    if (model) co_await DrawAhead(model);
}

Task<> HomeStage::ShowHero(std::string assetName, std::string resourceGroup)
{
    const auto turn = _heroes.Next();
    co_await DrawBeforehand(assetName, resourceGroup);
    const auto model = co_await LoadToGroup<Template>(ToLower(assetName), std::move(resourceGroup));
    if (!turn.IsLatest() || !model || !_heroPlace) co_return;
    if (_hero) Destroy(_hero.Get());
    SceneObject* hero = Copy(*model->Root(), _heroPlace.Get());
    hero->SetLocalPosition({});
    _hero = hero;
    hero->GetOrAdd<battle::HeroBarracksView>()->Init();
    PlayIdle();
}

void HomeStage::PlayIdle()
{
    if (!_hero) return;
    _hero->GetOrAdd<battle::HeroBarracksView>()->PlayBarracksIdle();
}

void HomeStage::Greet()
{
    auto* animator = _hero ? _hero->Get<Animator>() : nullptr;
    if (animator) animator->CrossFade("barracks_fidget", 0.1f);
}

void HomeStage::OnFrame()
{
    const auto& input = Engine::Current()->Part<Input>();
    if (!input.IsButtonHeld(0)) _finger.reset();
    if (_finger)
    {
        const Vec2 before = std::exchange(*_finger, input.PointerPosition());
        const float share = (_finger->x - before.x) / std::max(Engine::Current()->Part<Screen>().Size().x, 1.f);
        _swing = std::clamp(_swing + share * 60, -_maxSwing, _maxSwing);
    }
    else if (_swing != 0)
        _swing =
            std::abs(_swing) < 0.01f ? 0 : _swing * std::max(0.f, 1 - static_cast<float>(MainLoop::FrameTime()) * 5);
    FitToScreen();
}

void HomeStage::FollowFinger()
{
    _finger = Engine::Current()->Part<Input>().PointerPosition();
}

void HomeStage::FitToScreen()
{
    Camera* camera = _camera.Get();
    if (!camera || !_wideView) return;
    SceneObject& eye = *camera->Host();
    if (!_highView) _highView = {eye.LocalPosition(), eye.LocalRotation(), camera->GetLens()};
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    const SceneObject& wide = *_wideView.Get();
    View view = screen.x > screen.y ? View{wide.LocalPosition(), wide.LocalRotation(), _wideLens} : *_highView;
    if (const float breadth = screen.x / screen.y / phoneShape; screen.x <= screen.y && breadth > 1)
        view.lens.fieldOfView = // the hero is as tall as on a phone, with more room on both sides
            ToDegrees(2 * std::atan(std::tan(ToRadians(view.lens.fieldOfView) / 2) * breadth));
    const Quat swing = Quat::FromAxisDegrees({0, 1, 0}, _swing);
    const Vec3 middle = _heroPlace->LocalPosition();
    eye.SetLocalPosition(middle + swing * (view.position - middle));
    eye.SetLocalRotation(swing * view.rotation);
    _heroPlace->SetLocalRotation(swing); // the hero keeps facing the player
    camera->SetLens(view.lens);
}
} // namespace home

#include "engine/world/VirtualCamera.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/scene/Engine.h"
#include "engine/world/World.h"
#include <numbers>

namespace engine
{
REFLECT(NoiseProfile, void, Field(position), Field(turn), Field(frequency))
REFLECT(VirtualCamera, Component, Field(_priority), Field(_lens), Field(_noise), Field(_noiseAmplitude))
REFLECT(CameraBrain, Component, Field(_blendTime))

static const bool registered = Assets::Register<CameraNoise>(
    "noise", [](const AssetSource& source) { return std::make_shared<CameraNoise>(source.As<NoiseProfile>()); });

Vec3 NoiseProfile::At(double time, const Vec3& reach) const
{
    // Waves whose lengths have no common multiple don't seem to repeat.
    const double turns = time * frequency * 2 * std::numbers::pi;
    const auto wave = [turns](double first, double second) {
        return static_cast<float>((std::sin(turns * first) + std::sin(turns * second + 1)) / 2);
    };
    return {reach.x * wave(1, 1.618), reach.y * wave(1.13, 2.236), reach.z * wave(0.91, 1.414)};
}

VirtualCamera::Pose VirtualCamera::GetPose() const
{
    Pose pose{Host()->Position(), Host()->Rotation(), _lens};
    if (!_noise || _noiseAmplitude == 0) return pose;
    const NoiseProfile& noise = _noise->Profile();
    const double time = MainLoop::GameTime();
    pose.position += pose.rotation * (noise.At(time, noise.position) * _noiseAmplitude);
    pose.rotation = pose.rotation * Quat::FromEulerDegrees(noise.At(time + 10, noise.turn) * _noiseAmplitude);
    return pose;
}

void VirtualCamera::OnEnabled()
{
    Engine::Current()->Part<World>().Add(*this);
}

void CameraBrain::OnEnabled()
{
    Engine::Current()->Part<World>().Add(*this);
}

void CameraBrain::OnDisabled()
{
    _live = nullptr;
    _hasLooked = false;
    _blended = _blendLength = 0;
}

void CameraBrain::MoveCamera()
{
    auto* camera = Host()->Get<Camera>();
    VirtualCamera* best = nullptr;
    for (const auto& one : Engine::Current()->Part<World>().VirtualCameras())
        if (!best || one->Priority() > best->Priority()) best = one.Get();
    if (!camera || !best)
    {
        _live = nullptr;
        _blended = _blendLength = 0;
        return;
    }
    if (best == _live.Get())
        _blended += static_cast<float>(MainLoop::FrameTime());
    else
    {
        _from = {Host()->Position(), Host()->Rotation(), camera->GetLens()};
        _blendLength = std::exchange(_hasLooked, true) ? _blendTime : 0;
        _blended = 0;
        _live = best;
    }

    VirtualCamera::Pose pose = best->GetPose();
    if (IsBlending())
    {
        const float share = _blended / _blendLength;
        const float eased = share * share * (3 - 2 * share);
        pose = {Lerp(_from.position, pose.position, eased), Slerp(_from.rotation, pose.rotation, eased),
                Lens::Between(_from.lens, pose.lens, eased)};
    }
    if (Host()->Position() != pose.position) Host()->SetPosition(pose.position);
    if (Host()->Rotation() != pose.rotation) Host()->SetRotation(pose.rotation);
    camera->SetLens(pose.lens);
}
} // namespace engine

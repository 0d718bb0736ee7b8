#pragma once
// Virtual cameras are viewpoints. The brain on a camera's object moves it to the virtual camera with the highest
// priority, and blends when another one takes over.
//
//     brain->SetBlendTime(0.45f);
//     closeUp->SetPriority(2);
//     while (brain->IsBlending() || brain->Live() != closeUp) co_await NextFrame();
#include "engine/assets/Assets.h"
#include "engine/world/Camera.h"

namespace engine
{
// How a camera shakes at an amplitude of 1.
struct NoiseProfile
{
    RECORD(NoiseProfile)
    Vec3 position;       // in units
    Vec3 turn;           // in degrees
    float frequency = 8; // of the slowest waves, per second

    Vec3 At(double time, const Vec3& reach) const;
};

class CameraNoise : public Asset
{
  public:
    explicit CameraNoise(const NoiseProfile& profile) : _profile(profile) {}
    const NoiseProfile& Profile() const { return _profile; }

  private:
    NoiseProfile _profile;
};

class VirtualCamera : public Component
{
    REFLECTED(VirtualCamera)
  public:
    int Priority() const { return _priority; }
    void SetPriority(int priority) { _priority = priority; }
    const Lens& GetLens() const { return _lens; }
    void SetLens(const Lens& lens) { _lens = lens; }

    void SetNoise(Share<CameraNoise> noise) { _noise = std::move(noise); }
    void SetNoiseAmplitude(float amplitude) { _noiseAmplitude = amplitude; }

    struct Pose
    {
        Vec3 position;
        Quat rotation;
        Lens lens;
    };

    Pose GetPose() const; // including the shake

    void OnEnabled() override;

  private:
    int _priority = 10;
    Lens _lens;
    Share<CameraNoise> _noise;
    float _noiseAmplitude = 0;
};

class CameraBrain : public Component
{
    REFLECTED(CameraBrain)
  public:
    // The duration of the blends that follow, in seconds; 0 cuts.
    void SetBlendTime(float seconds) { _blendTime = seconds; }

    // Returns the virtual camera that the brain currently follows; null while the brain is disabled or hasn't run yet.
    // Among equal priorities, the first one wins.
    VirtualCamera* Live() const { return IsActiveAndEnabled() ? _live.Get() : nullptr; }
    bool IsBlending() const { return IsActiveAndEnabled() && _blended < _blendLength; }

    void MoveCamera();
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    float _blendTime = 2;
    Ref<VirtualCamera> _live;
    bool _hasLooked = false;
    VirtualCamera::Pose _from; // where the blend began
    float _blended = 0, _blendLength = 0;
};
} // namespace engine

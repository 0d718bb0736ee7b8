#pragma once
// The properties that clips animate on the objects below a root, with their values. Clip players, animators and
// timelines each have one.
//
//     const int open = pose.Bind(clip);        // cheap for a known clip
//     pose.Begin(open);
//     pose.Take(open, time);                   // in each frame
//     pose.Show();
#include "engine/motion/Clip.h"
#include "engine/scene/SceneObject.h"

namespace engine
{
class Pose
{
  public:
    explicit Pose(SceneObject& root) : _root(root) {}

    // Returns the clip's number. Skips objects and members that don't exist, so that a clip can serve several objects.
    int Bind(const Share<Clip>& clip);

    // Makes the next Show set all that the clip moves, even if other code has changed it in the meantime.
    void Begin(int clip);

    // Resets all values to what they are without a clip.
    void Rest() { _values = _rest; }

    // Takes over the clip's values at a time within it.
    void Take(int clip, float time);

    // Starts a blend from the current values to those that are taken later.
    void StartBlend() { _blendFrom = _values; }
    void Blend(float share);

    // Sets the properties whose values have changed since the last Show.
    void Show();

  private:
    enum class Kind
    {
        Displacement, // nine numbers: move, turn, scale
        Size,
        Active,
        Member
    };

    struct Property
    {
        Kind kind;
        Ref<SceneObject> object;
        std::size_t first = 0, count = 0; // its range among the values
        Ref<Component> component;
        const MemberInfo* member = nullptr;
        void* owner = nullptr; // the part of the component that has the member
    };

    struct BoundTrack
    {
        const Curve* curve;
        std::size_t first, count; // the range of values that it sets
    };

    struct BoundClip
    {
        Share<Clip> clip;
        std::vector<BoundTrack> tracks;
    };

    const Property* Find(SceneObject& object, const std::string& name);
    const Property* FindMember(SceneObject& object, std::string name);
    const Property* Add(Property property, const float* rest, std::size_t count);
    static void Set(const Property& property, const float* values);

    SceneObject& _root;
    std::vector<Property> _properties;
    std::vector<BoundClip> _clips;
    std::vector<float> _rest, _values, _shown, _blendFrom;
};
} // namespace engine

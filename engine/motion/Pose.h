#pragma once
// What clips move on the objects below a root, and the values that they give it. Clip players, animators and timelines
// each have one.
//
//     const int open = pose.Bind(clip);        // cheap for a clip that it knows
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

    // Objects and members that aren't there are left out: clips serve objects that differ.
    int Bind(const Share<Clip>& clip);

    // What the clip moves is set by the next Show, whatever others made of it meanwhile.
    void Begin(int clip);

    // Everything as it is by itself.
    void Rest() { _values = _rest; }

    // The clip's values at a time within it.
    void Take(int clip, float time);

    // From the values of now to later ones.
    void StartBlend() { _blendFrom = _values; }
    void Blend(float share);

    // Changes what has other values than when it was last shown.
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
        std::size_t first = 0, count = 0; // among the values
        Ref<Component> component;
        const MemberInfo* member = nullptr;
        void* owner = nullptr; // the part of the component that has the member
    };

    struct BoundTrack
    {
        const Curve* curve;
        std::size_t first, count; // values that it sets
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

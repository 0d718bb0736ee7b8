#pragma once
// Advances animators, then clip players, timelines and effects, in each frame after the frame steps.
//
//     engine->Part<Motion>().Add(Motion::Turn::Clips, this);       // until MoveOn returns false or it is disabled
//
// An animation shows its beginning in the frame in which it starts, however long the previous frame took, and advances
// once the screen has shown it.
#include "engine/scene/EnginePart.h"
#include "engine/scene/SceneObject.h"
#include <array>
#include <optional>

namespace engine
{
class Moving
{
  public:
    virtual ~Moving() = default;

    // Moves it on by a frame. Returns true to be called in the next frame too.
    virtual bool MoveOn(float seconds) = 0;

  private:
    friend class Motion;
    bool _isListed = false;
};

class Motion : public EnginePart
{
  public:
    enum class Turn
    {
        Animators,
        Clips,
        Timelines,
        Effects
    };

    template <class T>
    void Add(Turn turn, T* component)
    {
        Moving& moving = *component;
        if (!std::exchange(moving._isListed, true))
            _turns[static_cast<std::size_t>(turn)].push_back({component, &moving, {}});
    }

    void OnStep(Step step) override;

  private:
    struct Entry
    {
        Ref<Component> component;
        Moving* moving;
        std::optional<std::uint32_t> picturesBefore; // how many the screen had shown when it began
    };

    std::array<std::vector<Entry>, 4> _turns;
};
} // namespace engine

#include "engine/motion/Motion.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/draw/Screen.h"
#include "engine/scene/CallIn.h"
#include "engine/scene/Engine.h"

namespace engine
{
void Motion::OnStep(Step step)
{
    if (step != Step::Animation) return;
    const auto frameTime = static_cast<float>(MainLoop::FrameTime());
    const std::uint32_t pictures = Engine::Current()->Part<Screen>().PicturesShown();
    for (auto& entries : _turns)
    {
        const std::size_t count = entries.size(); // newcomers wait for the next frame
        for (std::size_t i = 0; i < count; i++)
        {
            Component* component = entries[i].component.Get();
            Moving* const moving = entries[i].moving;
            if (!component) continue;
            if (!entries[i].picturesBefore) entries[i].picturesBefore = pictures;
            const float seconds = entries[i].picturesBefore == pictures ? 0 : frameTime;
            bool goesOn = false;
            if (component->IsActiveAndEnabled()) CallIn(*component, [&] { goesOn = moving->MoveOn(seconds); });
            if (goesOn || !entries[i].component) continue;
            moving->_isListed = false;
            entries[i].component = nullptr;
        }
        std::erase_if(entries, [](const Entry& entry) { return !entry.component; });
    }
}
} // namespace engine

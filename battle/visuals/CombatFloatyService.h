#pragma once
// Shows short texts over units and on the battle's screen: damage, healing, hints.
//
//     floaties->Request(FloatyStyle::Battle, "<color=green>12</color>", target, {.size = 25, .lifetime = 2});
//     const auto hint = floaties->RequestUI(FloatyStyle::Normal, "hint_boost", *button, {.size = 30});
//     floaties->Dispose(hint);                             // a text without a lifetime stays until then
#include "ZorvikCore/Event.h"
#include "toolkit/ui/Tagger.h"
#include <memory>
#include <string>

class FloatyText;

namespace battle
{
class TargetingInfo;

enum class FloatyStyle
{
    Normal,
    NormalStatic,
    Battle
};

struct FloatyLook
{
    Vec2 offset = {}; // on the screen; for units, the target has an offset of its own
    float size = 25;
    float lifetime = 0; // seconds of the battle, during which the text fades; 0: it stays
    float scale = 1;
};

class CombatFloatyService : public Service
{
  public:
    static constexpr std::uint32_t NoFloaty = ~0u; // returned while the style's template is loading

    CombatFloatyService();
    ~CombatFloatyService() override;

    std::uint32_t Request(FloatyStyle style, const std::string& text, const TargetingInfo& target,
                          const FloatyLook& look);

    // RequestUI and ShowForTag translate the text.
    std::uint32_t RequestUI(FloatyStyle style, const std::string& text, engine::SceneObject& parent,
                            const FloatyLook& look);
    // Shows a message beside a tagged object. It replaces the previous one.
    void ShowForTag(const TagInfo& tag, FloatyStyle style, const std::string& text, const FloatyLook& look);
    void Tell(Tag anchor, const std::string& textId); // stays long enough to be read

    void Dispose(std::uint32_t id);

    void OnDestroy() override;

  private:
    struct Floaties;

    Task<> Load(std::size_t style);
    FloatyText* Take(std::size_t style);
    Vec2 BesideOthers(Vec2 place, float scale, float width) const;
    void OnTick(float seconds);
    static std::string IdForGamespaceUI(std::uint32_t id);

    std::unique_ptr<Floaties> _floaties;
};
} // namespace battle

#include "engine/draw/Ahead.h"
#include "engine/assets/Template.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteDescription.h"
#include "engine/draw/Textures.h"
#include "engine/scene/Engine.h"
#include <set>

namespace engine
{
namespace
{
class Pictures
{
  public:
    void AddAllOf(const Asset* asset)
    {
        if (!asset || !_seen.insert(asset).second) return;
        if (const auto* sprite = dynamic_cast<const Sprite*>(asset))
            found.push_back(sprite->Noted(Sprite::Look::Colored, sprite->Description().first));
        else if (const auto* below = dynamic_cast<const Template*>(asset))
            below->Root()->Walk(Inactive::Include, [this](const SceneObject& object) {
                for (const auto& component : object.Components()) AddAllOf(component->Reflect());
            });
    }

    std::vector<Textures::Noted> found;

  private:
    void AddAllOf(Reflected component)
    {
        auto* object = static_cast<char*>(component.object);
        for (const ClassInfo* info = component.type; info; object += info->toBase, info = info->base)
            for (const MemberInfo& member : info->members)
                if (!member.IsField())
                    continue;
                else if (member.type == &TypeOf<Share<Sprite>>())
                    AddAllOf(reinterpret_cast<const Share<Sprite>*>(object + member.offset)->get());
                else if (member.type == &TypeOf<Share<Template>>())
                    AddAllOf(reinterpret_cast<const Share<Template>*>(object + member.offset)->get());
    }

    std::set<const Asset*> _seen;
};
} // namespace

Task<> DrawAhead(Share<Asset> asset)
{
    auto* engine = Engine::Current();
    if (!engine || !engine->Part<Screen>().HasWindow()) co_return;
    Pictures pictures;
    pictures.AddAllOf(asset.get());
    if (!engine->Part<Textures>().DrawAhead(std::move(pictures.found))) co_return;
    while (Engine::Current() && Engine::Current()->Part<Textures>().IsDrawingAhead()) co_await NextFrame();
}
} // namespace engine

#include "widgets/FloatingMessage.h"
#include "engine/assets/Template.h"
#include "engine/ui/Rectangles.h"
#include "toolkit/screens/ScreenController.h"
#include "widgets/FloatyText.h"
#include <algorithm>

using namespace engine;

namespace
{
// Component of a screen. All messages of the screen share one text object.
class FloatingMessages : public Component
{
  public:
    Task<> Show(std::string text, Ref<SceneObject> above)
    {
        const auto turn = _messages.Next();
        const auto loaded = co_await LoadForWidget<Template>(Host(), "floaty-message", "ui_menus");
        if (!loaded || !turn.IsLatest()) co_return;
        if (!_text) _text = Copy(*loaded->Root(), Host())->Get<FloatyText>();
        if (!_text) co_return;
        SceneObject* shown = _text->Host();
        shown->SetSiblingIndex(Host()->ChildCount());
        const SceneObject* at = above ? above.Get() : Host();
        const Rect place = at->LocalRect();
        const auto point = [&](float height) { return at->WorldMatrix().Point({place.Center().x, height, 0}); };
        constexpr float way = 220; // how far the text's upper edge rises
        Vec3 start = point(above ? place.Top() : place.Center().y);
        const float top = Host()->WorldMatrix().Point({0, Host()->LocalRect().Top(), 0}).y;
        if (start.y + way > top) // no room above: the text ends below the element, or over a tall one
            start.y = std::max(point(place.y).y, start.y - way) - way;
        shown->SetPosition(start);
        KeepInParent(*shown, 20);
        _text->SetLocalizedText(text, 42);
        _text->Show(false); // its clip leaves time to read it, then fades it
    }

  private:
    void OnDisabled() override
    {
        if (_text) _text->Hide(); // otherwise the text's clip would restart with the screen
    }

    Ref<FloatyText> _text;
    Turns _messages;
};
} // namespace

void FloatingMessage::Show(SceneObject* widget, std::string text, SceneObject* above)
{
    if (!widget) return;
    const auto* screen = widget->GetInParents<ScreenController>();
    SceneObject* place = screen ? screen->Host() : widget;
    place->GetOrAdd<FloatingMessages>()->Show(std::move(text), above).Forget();
}

#include "engine/ui/Pointers.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/input/Input.h"
#include "engine/ui/CanvasRenderer.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Spotlight.h"
#include <algorithm>

namespace engine
{
// --- hit tests

namespace
{
struct HitWalk
{
    Vec2 screenPoint;
    std::vector<SceneObject*>& hits;
    const Canvas& canvas;

    // Visits objects in drawing order. The pointer passes through an object if one of its components says so.
    void Visit(SceneObject& object)
    {
        if (!object.ActiveSelf() || object.WorldMatrix().IsFlat()) return;
        bool isHit = false;
        for (const auto& component : object.Components())
        {
            const auto* fader = Cast<const GroupFader>(component.get());
            const auto* nested = Cast<const Canvas>(component.get());
            const auto* filter = Cast<const IPointerFilter>(component.get());
            const auto* graphic = Cast<const Graphic>(component.get());
            if (nested && !(nested->Enabled() && nested->TakesPointer())) return;
            if (!component->Enabled()) continue;
            if (fader && !fader->BlocksInput()) return;
            if (filter && !filter->IsRaycastLocationValid(screenPoint)) return;
            if (Cast<const RectMask>(component.get()) && !object.LocalRect().Contains(Local(object))) return;
            if (graphic && graphic->ReceivesPointer() && !isHit)
            {
                const Vec2 point = Local(object);
                isHit = object.LocalRect().Contains(point) && graphic->Accepts(point);
            }
        }
        if (isHit) hits.push_back(&object);
        const auto* spotlight = object.Get<Spotlight>();
        if (spotlight && spotlight->Target() && spotlight->Target()->Active()) Visit(*spotlight->Target());
        for (std::size_t i = 0; i < object.ChildCount(); i++) Visit(*object.Child(i));
    }

    Vec2 Local(const SceneObject& object) const
    {
        const Vec3 point = object.WorldMatrix().Inverse().Point(canvas.FromScreen(screenPoint));
        return {point.x, point.y};
    }
};

// Whether the object reacts to input: a group fader above can disable that for everything below it.
bool TakesInput(const SceneObject* object)
{
    for (; object; object = object->Parent())
        if (const auto* fader = object->Get<GroupFader>(); fader && fader->Enabled() && !fader->TakesInput())
            return false;
    return true;
}

template <class Handler>
SceneObject* FindListener(SceneObject* from)
{
    SceneObject* found = FindHandler<Handler>(from);
    return TakesInput(found) ? found : nullptr;
}
} // namespace

void Pointers::HitTest(Vec2 screenPoint, std::vector<SceneObject*>& hits)
{
    hits.clear();
    Engine* engine = Engine::Current();
    if (!engine) return;
    for (const auto& canvas : engine->Part<CanvasRenderer>().Canvases())
        HitWalk{screenPoint, hits, *canvas.Get()}.Visit(*canvas->Host());
    std::reverse(hits.begin(), hits.end());
}

// --- events

void Pointers::OnStep(Step step)
{
    if (step != Step::Pointer) return;
    const Input& input = Engine::Current()->Part<Input>();
    Follow(input.Mouse());
    for (std::size_t i = 0; i < input.Touches().size(); i++) Follow(input.Touches()[i]);
    if (input.Wheel() != Vec2{}) Turn(input);
    std::erase_if(_pointers, [](const Pointer& pointer) { return pointer.isGone; });
}

void Pointers::Follow(const TouchSlot& slot)
{
    const bool hasMoved = slot.movement != Vec2{};
    const bool hasEnded = slot.phase == TouchPhase::Ended || slot.phase == TouchPhase::Canceled;
    const bool isResting = !hasMoved && !hasEnded && slot.phase != TouchPhase::Began;
    const auto isSame = [&](const Pointer& known) { return known.event.id == slot.id; };
    auto found = std::find_if(_pointers.begin(), _pointers.end(), isSame);
    if (found == _pointers.end() && isResting) return;
    if (found == _pointers.end()) found = _pointers.insert(found, Pointer{.event = {.id = slot.id}});
    Pointer& pointer = *found;
    pointer.event.position = slot.position;
    pointer.event.movement = slot.movement;

    // A resting mouse needs no new hit test as long as the picture under it stays the same.
    if (isResting && !Engine::Current()->Part<Screen>().HasChangedAt(slot.position)) return;
    HitTest(slot.position, _hits);
    const Ref<SceneObject> top = _hits.empty() ? nullptr : _hits.front();
    MoveOver(pointer, top.Get());
    if (slot.phase == TouchPhase::Began)
        Press(pointer, top.Get());
    else if (hasMoved)
        Drag(pointer);
    if (!hasEnded) return;
    Release(pointer, top.Get(), slot.phase == TouchPhase::Canceled);
    if (slot.id == Input::mouseId) return;
    MoveOver(pointer, nullptr);
    pointer.isGone = true;
}

void Pointers::Turn(const Input& input)
{
    const Vec2 position = input.Mouse().position;
    PointerEvent event{.id = Input::mouseId, .position = position, .pressPosition = position, .wheel = input.Wheel()};
    HitTest(position, _hits);
    if (!_hits.empty()) TellHandlers<&IPointerWheel::OnPointerWheel>(FindListener<IPointerWheel>(_hits[0]), event);
}

void Pointers::MoveOver(Pointer& pointer, SceneObject* top)
{
    if (top ? !pointer.over.empty() && pointer.over.front().Get() == top : pointer.over.empty()) return;
    std::vector<Ref<SceneObject>> now; // a copy, since handlers may change the tree
    for (SceneObject* at = top; at; at = at->Parent()) now.emplace_back(at);
    const auto before = std::exchange(pointer.over, now);
    const auto isIn = [](const auto& list, const auto& object) {
        return std::find(list.begin(), list.end(), object) != list.end();
    };
    for (const auto& object : before)
        if (!isIn(now, object)) TellHandlers<&IPointerExit::OnPointerExit>(object.Get(), pointer.event);
    for (const auto& object : now)
        if (!isIn(before, object)) TellHandlers<&IPointerEnter::OnPointerEnter>(object.Get(), pointer.event);
}

bool Pointers::WasMeantForOther(Vec2 position, const SceneObject* click) const
{
    constexpr double doubleTap = 0.4; // seconds
    return click && click != _lastClick.object.Get() && MainLoop::GameTime() < _lastClick.time + doubleTap &&
           Length(position - _lastClick.position) < 3 * _dragThreshold;
}

void Pointers::Press(Pointer& pointer, SceneObject* top)
{
    PointerEvent& event = pointer.event;
    if (WasMeantForOther(event.position, FindListener<IPointerClick>(top))) return;
    event.pressPosition = event.position;
    event.useDragThreshold = true;
    event.isDragging = false;
    SceneObject* const down = FindListener<IPointerDown>(top);
    SceneObject* const potentialDrag = FindListener<IPotentialDrag>(top);
    pointer.click = FindListener<IPointerClick>(top);
    pointer.pressed = down ? down : pointer.click;
    pointer.up = FindListener<IPointerUp>(top);
    pointer.beginDrag = FindListener<IBeginDrag>(top);
    pointer.drag = FindListener<IDrag>(top);
    pointer.endDrag = FindListener<IEndDrag>(top);

    Select(FindListener<ISelection>(top));
    TellHandlers<&IPointerDown::OnPointerDown>(down, event);
    TellHandlers<&IPotentialDrag::OnInitializePotentialDrag>(potentialDrag, event);
}

void Pointers::Drag(Pointer& pointer) const
{
    PointerEvent& event = pointer.event;
    if (!pointer.drag) return;
    if (!event.isDragging)
    {
        if (event.useDragThreshold && Length(event.position - event.pressPosition) < _dragThreshold) return;
        event.isDragging = true;
        TellHandlers<&IBeginDrag::OnBeginDrag>(pointer.beginDrag.Get(), event);
        if (pointer.pressed != pointer.drag)
        {
            TellHandlers<&IPointerUp::OnPointerUp>(std::exchange(pointer.up, {}).Get(), event);
            pointer.click = nullptr;
        }
    }
    TellHandlers<&IDrag::OnDrag>(pointer.drag.Get(), event);
}

// Whether a release counts as a click. It does even if a list has scrolled a neighbour under the resting finger.
bool Pointers::IsStillMeant(const SceneObject& click, const SceneObject* now, const PointerEvent& event) const
{
    const bool hasStayed = Length(event.position - event.pressPosition) < _dragThreshold;
    return &click == now || (now && hasStayed && now->Parent() == click.Parent());
}

void Pointers::Release(Pointer& pointer, SceneObject* top, bool isCanceled)
{
    PointerEvent& event = pointer.event;
    TellHandlers<&IPointerUp::OnPointerUp>(std::exchange(pointer.up, {}).Get(), event);
    SceneObject* const click = std::exchange(pointer.click, {}).Get();
    if (click && !isCanceled && IsStillMeant(*click, FindListener<IPointerClick>(top), event))
    {
        _lastClick = {click, event.position, MainLoop::GameTime()};
        TellHandlers<&IPointerClick::OnPointerClick>(click, event);
    }
    if (event.isDragging) TellHandlers<&IEndDrag::OnEndDrag>(pointer.endDrag.Get(), event);
    event.isDragging = false;
    pointer.drag = nullptr;
}

void Pointers::Select(SceneObject* object)
{
    if (_selected.Get() == object) return;
    const Ref<SceneObject> before = std::exchange(_selected, object);
    TellHandlers<&ISelection::OnDeselect>(before.Get());
    if (_selected.Get() == object) TellHandlers<&ISelection::OnSelect>(object);
}
} // namespace engine

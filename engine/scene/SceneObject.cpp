#include "engine/scene/SceneObject.h"
#include "ZorvikCore/Logger.h"
#include "engine/scene/CallIn.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <unordered_map>

namespace engine
{
SceneObject::SceneObject(std::string name) : _name(std::move(name)) {}

SceneObject::~SceneObject()
{
    // Components may still access their object while they are destroyed.
    for (const auto& component : _components) component->End();
}

bool SceneObject::MayBeFreed() const
{
    const auto mayBeFreed = [](const auto& owned) { return owned->MayBeFreed(); };
    return !HasFlows() && std::all_of(_components.begin(), _components.end(), mayBeFreed) &&
           std::all_of(_children.begin(), _children.end(), mayBeFreed);
}

// --- the tree

SceneObject* SceneObject::Root()
{
    SceneObject* root = this;
    while (root->_parent) root = root->_parent;
    return root;
}

Scene* SceneObject::GetScene() const
{
    return const_cast<SceneObject*>(this)->Root()->_scene;
}

bool SceneObject::IsBelow(const SceneObject& other) const
{
    for (const SceneObject* at = this; at; at = at->_parent)
        if (at == &other) return true;
    return false;
}

SceneObject* SceneObject::FindChild(std::string_view path) const
{
    const std::string_view name = path.substr(0, path.find('/'));
    for (const auto& child : _children)
    {
        if (child->_name != name) continue;
        if (name.size() == path.size()) return child.get();
        if (SceneObject* found = child->FindChild(path.substr(name.size() + 1))) return found;
    }
    return nullptr;
}

// Returns the list that holds this object; null for a template's root.
std::vector<Owned<SceneObject>>* SceneObject::Siblings() const
{
    if (_parent) return &_parent->_children;
    return _scene ? &_scene->_roots : nullptr;
}

std::size_t SceneObject::SiblingIndex() const
{
    const auto* siblings = Siblings();
    if (!siblings) return 0;
    const auto place =
        std::find_if(siblings->begin(), siblings->end(), [this](const auto& s) { return s.get() == this; });
    return static_cast<std::size_t>(place - siblings->begin());
}

void SceneObject::SetSiblingIndex(std::size_t index)
{
    auto* siblings = Siblings();
    if (!siblings) return;
    const std::size_t now = SiblingIndex();
    index = std::min(index, siblings->size() - 1);
    if (index == now) return;
    const auto first = siblings->begin();
    if (index < now)
        std::rotate(first + static_cast<long>(index), first + static_cast<long>(now),
                    first + static_cast<long>(now) + 1);
    else
        std::rotate(first + static_cast<long>(now), first + static_cast<long>(now) + 1,
                    first + static_cast<long>(index) + 1);
    if (_parent) _parent->TellChildrenChanged();
}

Owned<SceneObject> SceneObject::TakeOut()
{
    auto* siblings = Siblings();
    if (!siblings) return nullptr;
    const auto place = siblings->begin() + static_cast<long>(SiblingIndex());
    Owned<SceneObject> self = std::move(*place);
    siblings->erase(place);
    _parent = nullptr;
    _scene = nullptr;
    return self;
}

void SceneObject::SetParent(SceneObject* parent, Keep keep)
{
    Scene* scene = GetScene();
    if (parent == _parent) return;
    if (!_parent && !_scene) // a template's root is owned by its creator
    {
        Logger::Error("An object that is not in the scene can't be given a parent", Owner::Tag10, {{"object", _name}});
        return;
    }
    if ((parent && parent->IsBelow(*this)) || (!parent && !scene))
    {
        Logger::Error("An object can't be moved there", Owner::Tag10, {{"object", _name}});
        return;
    }
    const Ref<SceneObject> oldParent = _parent;
    const auto displacement = std::exchange(_displacement, std::nullopt);
    if (displacement) Moved();
    const WorldPlace place = GetWorldPlace();

    Owned<SceneObject> self = TakeOut();
    _parent = parent;
    _scene = parent ? nullptr : scene;
    Siblings()->push_back(std::move(self));
    Moved();
    if (keep == Keep::WorldPlace) SetWorldPlace(place);
    _displacement = displacement;
    Moved();

    UpdateActive();
    TellParentChanged();
    if (oldParent) oldParent->TellChildrenChanged();
    if (_parent) _parent->TellChildrenChanged();
}

SceneObject* SceneObject::AddChild(Owned<SceneObject> child)
{
    SceneObject* added = child.get();
    added->_parent = this;
    _children.push_back(std::move(child));
    added->Moved();
    added->UpdateActive();
    TellChildrenChanged();
    return added;
}

Owned<SceneObject> SceneObject::Detach()
{
    const Ref<SceneObject> oldParent = _parent;
    Owned<SceneObject> self = TakeOut();
    Moved();
    UpdateActive();
    if (oldParent) oldParent->TellChildrenChanged();
    return self;
}

void SceneObject::TellParentChanged()
{
    std::vector<Ref<Component>> components;
    ListComponents(components);
    for (const auto& component : components)
        if (auto* listener = Cast<IParentChanged>(component.Get()); listener && component->_isCreated)
            CallIn(*component.Get(), [&] { listener->OnParentChanged(); });
}

void SceneObject::TellChildrenChanged() const
{
    if (!_active) return;
    for (std::size_t i = 0; i < _components.size(); i++)
        if (auto* listener = Cast<IChildrenChanged>(_components[i].get()); listener && _components[i]->_isCreated)
            CallIn(*_components[i], [&] { listener->OnChildrenChanged(); });
}

// --- waking and sleeping

void SceneObject::SetActive(bool active)
{
    if (_activeSelf == active) return;
    _activeSelf = active;
    UpdateActive();
    if (_parent) _parent->TellChildrenChanged();
}

void SceneObject::UpdateActive()
{
    const bool active = _activeSelf && !_isEnding && (_parent ? _parent->_active : _scene != nullptr);
    if (active == _active) return;
    SpreadActive(active);

    // Call-ins may enable and disable further objects and components, so each is checked again before its own call.
    std::vector<Ref<Component>> components;
    ListComponents(components);
    if (active)
    {
        for (const auto& component : components)
            if (component) CreateIfDue(*component.Get());
        for (const auto& component : components)
            if (component) EnableIfDue(*component.Get());
    }
    else
        for (const auto& component : components)
            if (component) DisableIfDue(*component.Get());
}

void SceneObject::SpreadActive(bool active)
{
    _active = active;
    if (!active) _sleeps++;
    for (const auto& child : _children)
        if (child->_activeSelf && child->_active != active) child->SpreadActive(active);
}

void SceneObject::ListComponents(std::vector<Ref<Component>>& list) const
{
    for (const auto& component : _components) list.emplace_back(component.get());
    for (const auto& child : _children) child->ListComponents(list);
}

void SceneObject::CreateIfDue(Component& component)
{
    if (!component._host->_active || std::exchange(component._isCreated, true)) return;
    CallIn(component, [&] { component.OnCreated(); });
}

void SceneObject::EnableIfDue(Component& component)
{
    if (!component._host->_active || !component._enabled || !component._isCreated || component._isOn) return;
    component._isOn = true;
    if (Engine* engine = Engine::Current()) engine->Enabled(component);
    CallIn(component, [&] { component.OnEnabled(); });
}

void SceneObject::DisableIfDue(Component& component)
{
    if (component._host->_active && component._enabled) return;
    component._routines.reset(); // even if it was never enabled: OnCreated may have started some
    if (!std::exchange(component._isOn, false)) return;
    for (const auto unregister : std::exchange(component._heard, {})) unregister(&component);
    CallIn(component, [&] { component.OnDisabled(); });
}

Component* SceneObject::AddComponent(Owned<Component> component)
{
    Component* added = component.get();
    added->_host = this;
    _components.push_back(std::move(component));
    CreateIfDue(*added);
    if (added->Alive()) EnableIfDue(*added);
    return added;
}

// --- its place

void SceneObject::Moved()
{
    if (_placeIsStale) return; // and so is everything below
    _placeIsStale = true;
    for (const auto& child : _children) child->Moved();
}

void SceneObject::Settle() const
{
    if (!_placeIsStale) return;
    if (_parent) _parent->Settle();
    const Rect above = _parent ? _parent->_rect : Rect{};
    Vec3 position = _position;
    _rect = {};
    if (_anchoring)
    {
        const Anchoring& a = *_anchoring;
        const Vec2 span = a.anchorMax - a.anchorMin;
        const Vec2 size = Vec2{above.width * span.x, above.height * span.y} + a.sizeDelta;
        _anchorPoint = {above.x + above.width * (a.anchorMin.x + span.x * a.pivot.x),
                        above.y + above.height * (a.anchorMin.y + span.y * a.pivot.y)};
        position.x = _anchorPoint.x + a.anchoredPosition.x;
        position.y = _anchorPoint.y + a.anchoredPosition.y;
        _rect = {-a.pivot.x * size.x, -a.pivot.y * size.y, size.x, size.y};
    }
    _localPosition = position;
    _worldMatrix = Matrix::From(position, _rotation, _scale);
    if (_displacement)
        _worldMatrix =
            _worldMatrix * Matrix::From(_displacement->position, _displacement->rotation, _displacement->scale);
    _worldRotation = LocalTurn();
    if (_parent)
    {
        _worldMatrix = _parent->_worldMatrix * _worldMatrix;
        _worldRotation = _parent->_worldRotation * _worldRotation;
    }
    _placeIsStale = false;
}

Vec3 SceneObject::LocalPosition() const
{
    Settle();
    return _localPosition;
}

void SceneObject::SetLocalPosition(Vec3 position)
{
    if (_anchoring)
    {
        Settle();
        _anchoring->anchoredPosition = Vec2{position.x, position.y} - _anchorPoint;
    }
    _position = position;
    Moved();
}

void SceneObject::SetLocalRotation(const Quat& rotation)
{
    _rotation = rotation;
    Moved();
}

void SceneObject::SetLocalScale(Vec3 scale)
{
    _scale = scale;
    Moved();
}

void SceneObject::Displace(const Displacement& displacement)
{
    _displacement = displacement;
    Moved();
}

const Matrix& SceneObject::WorldMatrix() const
{
    Settle();
    return _worldMatrix;
}

void SceneObject::SetPosition(Vec3 position)
{
    SetLocalPosition(_parent ? _parent->WorldMatrix().Inverse().Point(position) : position);
}

Quat SceneObject::Rotation() const
{
    Settle();
    return _worldRotation;
}

void SceneObject::SetRotation(const Quat& rotation)
{
    SetLocalRotation(_parent ? _parent->Rotation().Inverse() * rotation : rotation);
}

Vec3 SceneObject::WorldScale() const
{
    const Matrix& matrix = WorldMatrix();
    return {Length(matrix.x), Length(matrix.y), Length(matrix.z)};
}

SceneObject::WorldPlace SceneObject::GetWorldPlace() const
{
    return {Position(), WorldScale(), Rotation(), LocalRect().Size()};
}

void SceneObject::SetWorldPlace(const WorldPlace& place)
{
    const Vec3 above = _parent ? _parent->WorldScale() : Vec3{1, 1, 1};
    const auto share = [](float whole, float part) { return part == 0 ? whole : whole / part; };
    SetLocalScale({share(place.scale.x, above.x), share(place.scale.y, above.y), share(place.scale.z, above.z)});
    SetRotation(place.rotation);
    if (_anchoring) SetSize(place.size);
    SetPosition(place.position);
}

// --- its rectangle

const Anchoring& SceneObject::GetAnchoring() const
{
    static const Anchoring none;
    return _anchoring ? *_anchoring : none;
}

void SceneObject::SetAnchoring(const Anchoring& anchoring)
{
    _anchoring = anchoring;
    Moved();
}

void SceneObject::SetAnchoredPosition(Vec2 position)
{
    Anchoring anchoring = GetAnchoring();
    anchoring.anchoredPosition = position;
    SetAnchoring(anchoring);
}

void SceneObject::SetSizeDelta(Vec2 size)
{
    Anchoring anchoring = GetAnchoring();
    anchoring.sizeDelta = size;
    SetAnchoring(anchoring);
}

void SceneObject::SetSize(Vec2 size)
{
    SetSizeDelta(size - LocalRect().Size() + GetAnchoring().sizeDelta);
}

Rect SceneObject::LocalRect() const
{
    Settle();
    return _rect;
}

Vec2 SceneObject::OffsetMin() const
{
    const Anchoring& a = GetAnchoring();
    return {a.anchoredPosition.x - a.sizeDelta.x * a.pivot.x, a.anchoredPosition.y - a.sizeDelta.y * a.pivot.y};
}

Vec2 SceneObject::OffsetMax() const
{
    return OffsetMin() + GetAnchoring().sizeDelta;
}

void SceneObject::SetOffsets(Vec2 min, Vec2 max)
{
    Anchoring a = GetAnchoring();
    a.sizeDelta = max - min;
    a.anchoredPosition = {min.x + a.sizeDelta.x * a.pivot.x, min.y + a.sizeDelta.y * a.pivot.y};
    SetAnchoring(a);
}

// --- copies

namespace
{
using Twins = std::unordered_map<const ::Object*, ::Object*>; // the copies, by original

// Redirects references within the copied tree to the copies.
void FollowTwins(const ValueType& type, void* value, const Twins& twins)
{
    switch (type.kind)
    {
    case ValueKind::Object:
        if (type.setObject)
            if (const auto twin = twins.find(type.object(value)); twin != twins.end())
                type.setObject(value, twin->second);
        break;
    case ValueKind::List:
    case ValueKind::Map:
        for (std::size_t i = 0; i < type.elements->count(value); i++)
            FollowTwins(type.elements->type(), type.elements->at(value, i), twins);
        break;
    case ValueKind::Record:
        for (const ClassInfo* at = &type.record(); at; value = static_cast<char*>(value) + at->toBase, at = at->base)
            for (const MemberInfo& member : at->members)
                if (member.IsField()) FollowTwins(*member.type, static_cast<char*>(value) + member.offset, twins);
        break;
    default: break;
    }
}

void CopyMembers(Reflected from, Reflected to, const Twins& twins)
{
    for (const ClassInfo* at = from.type; at; at = at->base)
    {
        for (const MemberInfo& member : at->members)
        {
            if (!member.IsField())
            {
                if (!member.set) continue;
                const Any value = member.get(from.object); // for a property of type Any, the value itself
                if (member.type != &TypeOf<Any>())
                    member.set(to.object, value.Data());
                else if (value)
                    member.set(to.object, &value);
                continue;
            }
            void* const copy = static_cast<char*>(to.object) + member.offset;
            if (member.type->assign) member.type->assign(copy, static_cast<const char*>(from.object) + member.offset);
            FollowTwins(*member.type, copy, twins);
        }
        from.object = static_cast<char*>(from.object) + at->toBase;
        to.object = static_cast<char*>(to.object) + at->toBase;
    }
}
} // namespace

Owned<SceneObject> SceneObject::CopyTree(Twins& twins) const
{
    auto copy = Make<SceneObject>(_name);
    copy->_tag = _tag;
    copy->_layer = _layer;
    copy->_activeSelf = _activeSelf;
    copy->_position = _position;
    copy->_rotation = _rotation;
    copy->_scale = _scale;
    copy->_anchoring = _anchoring;
    twins[this] = copy.get();
    for (const auto& component : _components)
    {
        const ClassInfo& type = *component->Reflect().type;
        if (!type.create || !type.asObject)
        {
            Logger::Error("A component can't be copied", Owner::Tag10, {{"type", type.name.full}, {"object", _name}});
            continue;
        }
        Owned<Component> twin(dynamic_cast<Component*>(type.asObject(type.create())));
        twin->_enabled = component->_enabled;
        twin->_host = copy.get();
        twins[component.get()] = twin.get();
        copy->_components.push_back(std::move(twin));
    }
    for (const auto& child : _children)
    {
        auto twin = child->CopyTree(twins);
        twin->_parent = copy.get();
        copy->_children.push_back(std::move(twin));
    }
    return copy;
}

Owned<SceneObject> CopyAside(const SceneObject& source)
{
    Twins twins;
    auto copy = source.CopyTree(twins);
    source.Walk(Inactive::Include, [&twins](const SceneObject& original) {
        for (const auto& component : original.Components())
            if (const auto twin = twins.find(component.get()); twin != twins.end())
                CopyMembers(component->Reflect(), static_cast<Component*>(twin->second)->Reflect(), twins);
    });
    copy->SetName(source.Name() + "(Clone)");
    return copy;
}

SceneObject* Copy(const SceneObject& source, SceneObject* parent, Keep keep)
{
    auto copy = CopyAside(source);
    if (keep == Keep::WorldPlace)
    {
        copy->_parent = parent; // its anchors refer to the parent
        copy->Moved();
        copy->SetWorldPlace(source.GetWorldPlace());
    }
    if (parent) return parent->AddChild(std::move(copy));
    Engine* engine = Engine::Current();
    return engine ? engine->ActiveScene()->AddRoot(std::move(copy)) : nullptr;
}

// --- destruction

void Destroy(SceneObject* object)
{
    if (Engine* engine = Engine::Current(); engine && object) engine->_destroyedObjects.emplace_back(object);
}

void Destroy(Component* component)
{
    if (Engine* engine = Engine::Current(); engine && component) engine->_destroyedComponents.emplace_back(component);
}

void DestroyNow(SceneObject* object)
{
    if (object) object->End();
}

void SceneObject::End()
{
    if (!Alive() || std::exchange(_isEnding, true)) return;
    SpreadActive(false);
    std::vector<Ref<Component>> components;
    ListComponents(components);
    for (const auto& component : components)
        if (component) DisableIfDue(*component.Get());
    for (const auto& component : components) // a component that a call-in has moved elsewhere lives on
        if (component && component->Host()->IsBelow(*this)) EndComponent(*component.Get());

    const Ref<SceneObject> oldParent = _parent;
    const Owned<SceneObject> self = TakeOut();
    Walk(Inactive::Include, [](const SceneObject& dead) { const_cast<SceneObject&>(dead).Die(); });
    if (oldParent) oldParent->TellChildrenChanged();
}

// Makes the component's last call-ins and ends its life. The object keeps its memory.
void SceneObject::EndComponent(Component& component)
{
    component._enabled = false;
    DisableIfDue(component);
    if (std::exchange(component._isCreated, false)) CallIn(component, [&] { component.OnDestroyed(); });
    component.End();
}

void SceneObject::RemoveComponent(Component& component)
{
    EndComponent(component);
    std::erase_if(_components, [&](const auto& owned) { return owned.get() == &component; });
}
} // namespace engine

#pragma once
// The objects of the scene: a tree in which each object is placed relative to its parent, and gets its behaviour from
// components. Objects of the interface have a rectangle too.
//
//     SceneObject* cell = Copy(*_cellTemplate, Host());          // created and enabled inside the call
//     cell->Get<HeroCell>()->Show(hero);
//     cell->SetActive(false);
//     Destroy(cell);                                             // after this frame's late steps
//
// A parent owns its children, a scene its roots. An object that was created or loaded but isn't part of a scene is a
// template: it never wakes, but can be called and copied.
#include "ZorvikCore/Cast.h"
#include "engine/scene/Component.h"
#include "engine/scene/Place.h"
#include <optional>
#include <stdexcept>
#include <unordered_map>

namespace engine
{
class Scene;

enum class Keep
{
    WorldPlace, // the object keeps its place and size in the world
    LocalPlace  // the object keeps its values, anchors and offsets
};

enum class Inactive
{
    Skip,
    Include
};

class SceneObject final : public ::Object
{
  public:
    explicit SceneObject(std::string name = {});
    ~SceneObject() override;

    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag) { _tag = std::move(tag); }
    int Layer() const { return _layer; }
    void SetLayer(int layer) { _layer = layer; }

    // --- the tree
    SceneObject* Parent() const { return _parent; }
    SceneObject* Root();
    Scene* GetScene() const;
    std::size_t ChildCount() const { return _children.size(); }
    SceneObject* Child(std::size_t index) const { return index < _children.size() ? _children[index].get() : nullptr; }
    SceneObject* FindChild(std::string_view path) const; // such as "Header/Title"
    bool IsBelow(const SceneObject& other) const;        // or is the same object

    // The position among siblings: later ones are drawn on top. An index past the end means the end.
    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);

    // Moves the object below another parent; null makes it a root of its scene. One below the object itself is refused.
    void SetParent(SceneObject* parent, Keep keep = Keep::WorldPlace);
    SceneObject* AddChild(Owned<SceneObject> child);
    Owned<SceneObject> Detach(); // takes the object out of the tree; it falls asleep

    // --- waking and sleeping
    bool ActiveSelf() const { return _activeSelf; }
    bool Active() const { return _active; } // the object and all above it are switched on, in a scene
    void SetActive(bool active);
    std::uint32_t Sleeps() const { return _sleeps; } // how often the object has fallen asleep

    // --- components
    template <class T>
    T* Add()
    {
        auto component = Make<T>();
        T* added = component.get();
        AddComponent(std::move(component));
        return added;
    }

    Component* AddComponent(Owned<Component> component);
    const std::vector<Owned<Component>>& Components() const { return _components; }

    // Returns the first component of a class or interface, or null.
    template <class T>
    T* Get() const
    {
        for (const auto& component : _components)
            if (T* found = Cast<T>(component.get())) return found;
        return nullptr;
    }

    // Returns a component that must be there: throws if the object's template lacks it.
    template <class T>
    T& Need() const
    {
        if (T* found = Get<T>()) return *found;
        throw std::runtime_error(_name + " has no " + std::string(NameOf<T>().brief));
    }

    template <class T>
    T* GetOrAdd()
    {
        T* found = Get<T>();
        return found ? found : Add<T>();
    }

    // Returns the component on this object, or on the nearest one above that has it; null if there is none.
    template <class T>
    T* GetInParents() const
    {
        for (const SceneObject* at = this; at; at = at->_parent)
            if (T* found = at->Get<T>()) return found;
        return nullptr;
    }

    // Returns the components on this object and below, in the order of the tree.
    template <class T>
    std::vector<T*> GetInChildren(Inactive inactive = Inactive::Skip) const
    {
        std::vector<T*> found;
        Walk(inactive, [&found](const SceneObject& object) {
            for (const auto& component : object._components)
                if (T* fits = Cast<T>(component.get())) found.push_back(fits);
        });
        return found;
    }

    // Calls `visit` for this object and all below, parents first.
    template <class F>
    void Walk(Inactive inactive, F&& visit) const
    {
        if (inactive == Inactive::Skip && !_active) return;
        visit(*this);
        for (const auto& child : _children) child->Walk(inactive, visit);
    }

    // --- its place
    Vec3 LocalPosition() const;
    void SetLocalPosition(Vec3 position);
    const Quat& LocalRotation() const { return _rotation; }
    void SetLocalRotation(const Quat& rotation);
    Vec3 LocalScale() const { return _scale; }
    void SetLocalScale(Vec3 scale);

    // Offsets the object temporarily, as an animation does: it is drawn and hit there, but its own place stays the
    // same. Copies don't have the displacement.
    void Displace(const Displacement& displacement);

    Vec3 Position() const { return WorldMatrix().origin; }
    void SetPosition(Vec3 position);
    Quat Rotation() const;
    void SetRotation(const Quat& rotation);
    Vec3 WorldScale() const;
    Vec3 Forward() const { return Rotation() * Vec3{0, 0, 1}; }
    const Matrix& WorldMatrix() const;

    // --- its rectangle, if it has one
    bool HasRect() const { return _anchoring.has_value(); }
    const Anchoring& GetAnchoring() const;         // the defaults if there is no rectangle
    void SetAnchoring(const Anchoring& anchoring); // gives the object a rectangle
    void SetAnchoredPosition(Vec2 position);
    void SetSizeDelta(Vec2 size);
    void SetSize(Vec2 size); // whatever the anchors are
    Rect LocalRect() const;  // around the object's pivot
    Vec2 OffsetMin() const;  // of the lower left corner from the lower anchor
    Vec2 OffsetMax() const;
    void SetOffsets(Vec2 min, Vec2 max);

    bool MayBeFreed() const override;

  private:
    friend class Component;
    friend class Engine;
    friend class Scene;

    friend SceneObject* Copy(const SceneObject& source, SceneObject* parent, Keep keep);
    friend Owned<SceneObject> CopyAside(const SceneObject& source);
    friend void DestroyNow(SceneObject* object);

    using Twins = std::unordered_map<const ::Object*, ::Object*>; // the copies, by original

    struct WorldPlace
    {
        Vec3 position, scale;
        Quat rotation;
        Vec2 size; // of its rectangle
    };

    std::vector<Owned<SceneObject>>* Siblings() const;
    Owned<SceneObject> TakeOut();
    void ListComponents(std::vector<Ref<Component>>& list) const;
    void UpdateActive();
    void SpreadActive(bool active);
    static void CreateIfDue(Component& component);
    static void EnableIfDue(Component& component);
    static void DisableIfDue(Component& component);
    void TellParentChanged();
    void TellChildrenChanged() const;
    void Moved();
    void Settle() const;
    WorldPlace GetWorldPlace() const;
    void SetWorldPlace(const WorldPlace& place);
    Quat LocalTurn() const { return _displacement ? _rotation * _displacement->rotation : _rotation; }
    Owned<SceneObject> CopyTree(Twins& twins) const;
    void End();
    static void EndComponent(Component& component);
    void RemoveComponent(Component& component);

    std::string _name, _tag;
    int _layer = 0;
    bool _activeSelf = true;
    bool _active = false;
    std::uint32_t _sleeps = 0;
    Scene* _scene = nullptr; // only set for a root
    SceneObject* _parent = nullptr;
    std::vector<Owned<SceneObject>> _children;
    std::vector<Owned<Component>> _components;

    Vec3 _position; // for a rectangle, only z is used
    Quat _rotation;
    Vec3 _scale{1, 1, 1};
    std::optional<Anchoring> _anchoring;
    std::optional<Displacement> _displacement;
    bool _isEnding = false;

    // A cache, computed from the members above and the parent's place.
    mutable bool _placeIsStale = true;
    mutable Vec2 _anchorPoint;
    mutable Vec3 _localPosition;
    mutable Rect _rect;
    mutable Matrix _worldMatrix;
    mutable Quat _worldRotation;
};

// Copies an object, and names the copy "<name>(Clone)". References inside the copied tree point into the copy, others
// stay. Without a parent, the copy becomes a root of the active scene.
SceneObject* Copy(const SceneObject& source, SceneObject* parent = nullptr, Keep keep = Keep::LocalPlace);

// Makes a copy that is outside of the tree until it is added.
Owned<SceneObject> CopyAside(const SceneObject& source);

// Destroys after this frame's late steps. Until then the object is still there, and still a child.
void Destroy(SceneObject* object);
void Destroy(Component* component);

// Destroys at once, but the memory is only freed at the end of the frame.
void DestroyNow(SceneObject* object);
} // namespace engine

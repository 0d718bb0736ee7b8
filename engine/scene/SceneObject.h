#pragma once
// The objects of the scene: a tree in which each object stands relative to its parent, with components that make it do
// something. Objects of the interface have a rectangle too.
//
//     SceneObject* cell = Copy(*_cellTemplate, Host());          // created and enabled inside the call
//     cell->Get<HeroCell>()->Show(hero);
//     cell->SetActive(false);
//     Destroy(cell);                                             // after this frame's late steps
//
// A parent owns its children, a scene its roots. An object that was made or read but not put anywhere is a template: it
// never wakes, and can be called and copied.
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
    WorldPlace, // the object stays where it is seen, as large as it is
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
    SceneObject* FindChild(std::string_view path) const; // "Header/Title"
    bool IsBelow(const SceneObject& other) const;        // or the same object

    // Later siblings are drawn on top. An index behind the end is the end.
    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);

    // Without a parent the object becomes a root of its scene. A parent below the object itself is refused.
    void SetParent(SceneObject* parent, Keep keep = Keep::WorldPlace);
    SceneObject* AddChild(Owned<SceneObject> child);
    Owned<SceneObject> Detach(); // takes the object out of the tree; it falls asleep

    // --- waking and sleeping
    bool ActiveSelf() const { return _activeSelf; }
    bool Active() const { return _active; } // the object and all above it are switched on, in a scene
    void SetActive(bool active);
    std::uint32_t Sleeps() const { return _sleeps; } // how often the object fell asleep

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

    // The first component of a class or interface, or nothing.
    template <class T>
    T* Get() const
    {
        for (const auto& component : _components)
            if (T* found = Cast<T>(component.get())) return found;
        return nullptr;
    }

    // The same, for components without which the object's template is wrong.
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

    // The component on this object, or on the nearest above that has one.
    template <class T>
    T* GetInParents() const
    {
        for (const SceneObject* at = this; at; at = at->_parent)
            if (T* found = at->Get<T>()) return found;
        return nullptr;
    }

    // The components on this object and below, in the order of the tree.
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

    // Moves the object for a while, as an animation does: it is seen and touched there, but its own place stays as it
    // is. Copies don't have the displacement.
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
    const Anchoring& GetAnchoring() const;         // all at its default without a rectangle
    void SetAnchoring(const Anchoring& anchoring); // gives the object a rectangle
    void SetAnchoredPosition(Vec2 position);
    void SetSizeDelta(Vec2 size);
    void SetSize(Vec2 size); // with any anchors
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
    Scene* _scene = nullptr; // of a root
    SceneObject* _parent = nullptr;
    std::vector<Owned<SceneObject>> _children;
    std::vector<Owned<Component>> _components;

    Vec3 _position; // of a rectangle only z counts
    Quat _rotation;
    Vec3 _scale{1, 1, 1};
    std::optional<Anchoring> _anchoring;
    std::optional<Displacement> _displacement;
    bool _isEnding = false;

    // Results of the members above and of the parent's place.
    mutable bool _placeIsStale = true;
    mutable Vec2 _anchorPoint;
    mutable Vec3 _localPosition;
    mutable Rect _rect;
    mutable Matrix _worldMatrix;
    mutable Quat _worldRotation;
};

// The copy is named "<name>(Clone)". References inside the copied tree point into the copy, others stay. Without a
// parent the copy becomes a root of the active scene.
SceneObject* Copy(const SceneObject& source, SceneObject* parent = nullptr, Keep keep = Keep::LocalPlace);

// Makes a copy that isn't put anywhere yet.
Owned<SceneObject> CopyAside(const SceneObject& source);

// Destroys after this frame's late steps; until then an object is still there, and still a child.
void Destroy(SceneObject* object);
void Destroy(Component* component);

// Destroys at once. Memory stays until the end of the frame.
void DestroyNow(SceneObject* object);
} // namespace engine

#pragma once
// Objects: how to own them, and how to refer to them.
//
// An object has one owner (`Owned<T>`); everything else that keeps it holds a `Ref<T>`. It dies first and is freed
// later. Once it is dead, every Ref to it reads as null, its listeners are gone and its flows have ended. It is freed
// at the end of a frame, after its last flow, so that callers further up the stack may still touch it.
//
//     Owned<Panel> panel = Make<Panel>(title);
//     Ref<Panel> target = panel.get();          // keep this across a wait or in a field, never a raw pointer
//     if (target) target->Show();
//
// Use `->` and `*` where the object must exist. If it doesn't, they throw: the listener, flow or step that asked ends,
// the log says what was missing, and the game goes on.
//
// Objects that an object owns live until it is freed: until then, they receive events and run flows. Reset those that
// must stop earlier, as services do in OnDestroy.
//
// Main thread only, like everything that is an Object.
#include "ZorvikCore/TypeName.h"
#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

class ListenerList;
class Object;
struct FlowCore;

// Says whether an object is alive. It outlives the object while somebody still refers to it.
struct Life
{
    int refs = 1;
    bool alive = true;
    std::vector<ListenerList*> heard; // events that this object listens to

    void Release()
    {
        if (--refs == 0) delete this;
    }
};

class Object
{
  public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    // Ends listeners and flows while all members still exist. `Owned` calls it before it deletes.
    void Die();

    bool Alive() const { return _alive; }
    bool HasFlows() const { return _flows || _movedFlows > 0; }

    // Tells the bin whether the dead object can be freed; false while something may still touch its memory.
    virtual bool MayBeFreed() const { return !HasFlows(); }

    Life* GetLife() const
    {
        if (!_life) _life = NewLife();
        return _life;
    }

  private:
    friend struct FlowCore;
    friend class Bin;
    Life* NewLife() const;

    FlowCore* _flows = nullptr;
    int _movedFlows = 0; // flows that end with another object, but still use this one's memory
    mutable Life* _life = nullptr;
    bool _alive = true;
    bool _isBuried = false;
};

// Returns the object behind a pointer, even a pointer to an interface.
template <class T>
Object* AsObject(T* t)
{
    if constexpr (std::is_base_of_v<Object, T>)
        return t;
    else
        return dynamic_cast<Object*>(t);
}

[[noreturn]] void ThrowMissing(const TypeName& type); // throws a std::logic_error

// A reference that reads as null once its object is dead. Also works for interfaces whose objects are Objects.
template <class T>
class Ref
{
  public:
    Ref() = default;
    Ref(std::nullptr_t) {}

    Ref(T* t) : _target(t), _life(t ? AsObject(const_cast<std::remove_const_t<T>*>(t))->GetLife() : nullptr)
    {
        if (_life) ++_life->refs;
    }

    Ref(const Ref& other) : _target(other._target), _life(other._life)
    {
        if (_life) ++_life->refs;
    }

    Ref(Ref&& other) noexcept
        : _target(std::exchange(other._target, nullptr)), _life(std::exchange(other._life, nullptr))
    {
    }

    Ref& operator=(Ref other) noexcept
    {
        std::swap(_target, other._target);
        std::swap(_life, other._life);
        return *this;
    }

    ~Ref()
    {
        if (_life) _life->Release();
    }

    T* Get() const { return _life && _life->alive ? _target : nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const
    {
        if (T* target = Get()) return *target;
        ThrowMissing(NameOf<T>());
    }
    explicit operator bool() const { return Get() != nullptr; }

    // Two references are equal when they read as the same object, or both as null.
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }

  private:
    T* _target = nullptr;
    Life* _life = nullptr;
};

// Holds dead objects until none of their functions can be running any more.
class Bin
{
  public:
    Bin() = default;
    Bin(const Bin&) = delete;
    ~Bin();

    void Bury(Object* dead);

    // Frees dead objects that have no flow left, and those that die in the process.
    void Empty();
    std::size_t Count() const { return _dead.size(); }

  private:
    std::vector<Object*> _dead;
};

// The bin for the dead objects of all owners. The main loop empties it at the end of each frame.
Bin& TheBin();

struct BuryObject
{
    template <class T>
    void operator()(T* t) const
    {
        if (Object* object = AsObject(t))
        {
            object->Die();
            TheBin().Bury(object);
        }
        else
            delete t;
    }
};

template <class T>
using Owned = std::unique_ptr<T, BuryObject>;

template <class T, class... A>
Owned<T> Make(A&&... arguments)
{
    return Owned<T>(new T(std::forward<A>(arguments)...));
}

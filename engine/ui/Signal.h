#pragma once
// An event of one object: a button was clicked, a slider moved. Code listens by object and method, templates by name:
//
//     _close->clicked.Add<&Dialog::OnClose>(this);
//
//     { "type": "Toggle", "changed": [ { "target": "@", "method": "OnTermsToggled" } ] }
//
// A listener is removed when its object dies, and adding it twice has no effect. The template's listeners are called
// first, and stay when all others are removed. Fire calls the listeners that were there when it began, if they are
// still alive; an exception is logged, and the others are still called. Copies have only the template's listeners.
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Reflect.h"
#include <algorithm>

namespace engine
{
class SceneObject;

// A listener from a template file. The method, or the command, belongs to any component of the target. It gets the
// event's argument, or `value` if there is one.
struct EventHandler
{
    RECORD(EventHandler)
    Ref<SceneObject> target;
    std::string method;
    Any value;
    Ref<SceneObject> object; // passed to methods that take an object: this one, or a component of it

    void Call(const Any& told) const;
};

// Logs the current exception. Call it in a catch block.
void ReportListener();

template <class... A>
class Signal
{
  public:
    using Listener = Delegate<void(A...)>;

    Signal() = default;
    Signal(const Signal& other) : handlers(other.handlers) {}
    Signal& operator=(const Signal& other)
    {
        handlers = other.handlers;
        return *this;
    }

    template <auto M, class T>
    void Add(T* object)
    {
        Add(Listener::template To<M>(object));
    }

    template <auto M, class T>
    void Remove(T* object)
    {
        Remove(Listener::template To<M>(object));
    }

    void Add(const Listener& listener)
    {
        Change([&](auto& listeners) {
            std::erase_if(listeners, [](const Listener& known) { return !known; });
            if (std::find(listeners.begin(), listeners.end(), listener) == listeners.end())
                listeners.push_back(listener);
        });
    }

    void Remove(const Listener& listener)
    {
        Change([&](auto& listeners) { std::erase(listeners, listener); });
    }

    void RemoveAll() { _listeners = nullptr; }

    void Fire(A... arguments) const
    {
        const auto now = _listeners; // a call may change the listeners
        for (std::size_t i = 0; i < handlers.size(); i++) Guard([&] { handlers[i].Call(Any{arguments...}); });
        if (!now) return;
        for (const Listener& listener : *now) Guard([&] { listener(arguments...); });
    }

    std::vector<EventHandler> handlers; // the template's listeners

  private:
    template <class F>
    static void Guard(F&& call)
    {
        try
        {
            call();
        }
        catch (...)
        {
            ReportListener();
        }
    }

    // Changes a copy of the list, so that a running Fire keeps the one that it began with.
    template <class F>
    void Change(F&& change)
    {
        auto changed = _listeners ? std::make_shared<std::vector<Listener>>(*_listeners)
                                  : std::make_shared<std::vector<Listener>>();
        change(*changed);
        _listeners = std::move(changed);
    }

    std::shared_ptr<const std::vector<Listener>> _listeners;
};
} // namespace engine

// Templates read and write a signal as the list of its handlers.
template <class... A>
struct valuetype::Elements<engine::Signal<A...>>
{
    using Handlers = Elements<std::vector<engine::EventHandler>>;
    static constexpr bool exist = true;
    static constexpr ValueKind kind = ValueKind::List;
    static auto& Of(const void* signal)
    {
        return static_cast<engine::Signal<A...>*>(const_cast<void*>(signal))->handlers;
    }
    static std::size_t Count(const void* signal) { return Handlers::Count(&Of(signal)); }
    static void* At(void* signal, std::size_t index) { return Handlers::At(&Of(signal), index); }
    static void Resize(void* signal, std::size_t count) { Handlers::Resize(&Of(signal), count); }
    static constexpr ElementAccess access{&TypeOf<engine::EventHandler>, &Count, &At, &Resize};
};

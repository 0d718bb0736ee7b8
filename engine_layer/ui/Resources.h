#pragma once
// How widgets load what they show.
//
//     auto sprite = co_await LoadForWidget<Sprite>(Host(), "icon-gold", "main_ui");
#include "platform/assets/Assets.h"

// The group of assets that lives as long as a screen does. The nearest one above a widget keeps what the widget loads.
class IResourceGroup
{
  public:
    virtual ~IResourceGroup() = default;
    virtual std::string GetResourceGroup() const = 0;
};

std::string ResourceGroupOf(const engine::SceneObject* widget, std::string otherwise);

// Done at once when it is there already; nothing when it can't be had.
template <class T>
Task<engine::Share<T>> LoadToGroup(std::string address, std::string /*group*/)
{
    auto* engine = engine::Engine::Current();
    if (!engine) co_return nullptr;
    co_return (co_await engine->Part<engine::Assets>().Load<T>(address)).result;
}

template <class T>
Task<engine::Share<T>> LoadForWidget(const engine::SceneObject* widget, std::string address, std::string otherwise)
{
    return LoadToGroup<T>(std::move(address), ResourceGroupOf(widget, std::move(otherwise)));
}

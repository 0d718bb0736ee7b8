#include "toolkit/ui/ViewModel.h"
#include "engine/ui/Command.h"
#include "toolkit/ui/Bindings.h"
#include <algorithm>

REFLECT(ViewModel, engine::Component, Prop(Model))

void INotifyPropertyChanged::AddPropertyListener(const Handler& handler)
{
    auto handlers =
        _handlers ? std::make_shared<std::vector<Handler>>(*_handlers) : std::make_shared<std::vector<Handler>>();
    std::erase_if(*handlers, [&](const Handler& known) { return !known || known == handler; });
    handlers->push_back(handler);
    _handlers = std::move(handlers);
}

void INotifyPropertyChanged::RemovePropertyListener(const Handler& handler)
{
    if (!_handlers) return;
    auto handlers = std::make_shared<std::vector<Handler>>(*_handlers);
    std::erase_if(*handlers, [&](const Handler& known) { return !known || known == handler; });
    _handlers = std::move(handlers);
}

void INotifyPropertyChanged::NotifyPropertyChanged(std::string_view name, const Any& previous, const Any& now) const
{
    if (!_handlers) return;
    const auto handlers = _handlers;
    const PropertyChange change{name, previous, now};
    for (const Handler& handler : *handlers) handler(change);
}

void ViewModel::BindOneWay(std::string sourceProperty, std::string targetProperty)
{
    ViewModel* source = FindViewModelWithProperty(sourceProperty);
    if (!source) return;
    auto* binding = source->Host()->Add<OneWayBinding>();
    binding->SetTarget(this, std::move(targetProperty));
    binding->BindTo(source, std::move(sourceProperty));
}

ViewModel* ViewModel::FindViewModelWithProperty(std::string_view name)
{
    if (HasMember(*this, name)) return this;
    return FindPropertyOwner<ViewModel>(Host()->Parent(), name);
}

std::shared_ptr<engine::Command> ViewModel::FindCommandInParent(std::string_view name)
{
    ViewModel* owner = FindViewModelWithProperty(name);
    return owner ? owner->GetValueOfProperty<std::shared_ptr<engine::Command>>(name) : nullptr;
}

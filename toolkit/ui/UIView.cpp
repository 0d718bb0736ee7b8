#include "toolkit/ui/UIView.h"
#include "ZorvikCore/Logger.h"

REFLECT(UIViewBase, engine::Component)

bool UIViewBase::CanBind(const void* target)
{
    const char* problem = !Context() ? "Trying to bind a property without a binding context"
                          : !target  ? "Trying to bind to null game object"
                                     : nullptr;
    if (problem) Logger::Warning(problem, Owner::Tag7, {{"object", Host()->Name()}}, ReportingMethod::LocalOnly);
    return !problem;
}

void UIViewBase::BindText(const std::string& property, engine::SceneObject* target)
{
    if (CanBind(target)) target->Add<TextBinding>()->BindTo(Context(), property);
}

void UIViewBase::BindImage(const std::string& property, engine::SceneObject* target)
{
    if (CanBind(target)) target->Add<ImageBinding>()->BindTo(Context(), property);
}

void UIViewBase::BindOneWay(const std::string& property, engine::Component* target, const std::string& targetProperty)
{
    if (!CanBind(target)) return;
    auto* binding = target->Host()->Add<OneWayBinding>();
    binding->SetTarget(target, targetProperty);
    binding->BindTo(Context(), property);
}

void UIViewBase::BindList(const std::string& property, engine::SceneObject* target, engine::SceneObject* rowTemplate)
{
    BindList(property, target, ListBinding::TemplateChooser(rowTemplate, [rowTemplate](const Any& item) {
                 return item ? rowTemplate : nullptr;
             }));
}

void UIViewBase::BindList(const std::string& property, engine::SceneObject* target,
                          ListBinding::TemplateChooser chooser)
{
    if (!CanBind(target)) return;
    auto* binding = target->Add<ListBinding>();
    binding->SetTemplateChooser(std::move(chooser));
    binding->BindTo(Context(), property);
}

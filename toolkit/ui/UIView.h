#pragma once
// Views: components beside a view model, for what a template's bindings can't do.
//
//     class SkillView : public UIView<SkillViewModel>
//     {
//         REFLECTED(SkillView)
//         void OnInitialize() override { BindList("Skills", _list.Get(), ListBinding::TemplateChooser::To<…>(this)); }
//     };
#include "toolkit/ui/ListBinding.h"

class UIViewBase : public engine::Component
{
    REFLECTED(UIViewBase)
  public:
    // For when the screen, or the view above, has come to the front or has been covered. Nothing calls these yet.
    virtual void OnGainedFocus() {}
    virtual void OnLostFocus() {}

  protected:
    // These keep a target in sync with a property of the view model.
    void BindText(const std::string& property, engine::SceneObject* target);
    void BindImage(const std::string& property, engine::SceneObject* target); // the property is an address
    void BindOneWay(const std::string& property, engine::Component* target, const std::string& targetProperty);
    void BindList(const std::string& property, engine::SceneObject* target, engine::SceneObject* rowTemplate);
    void BindList(const std::string& property, engine::SceneObject* target, ListBinding::TemplateChooser chooser);

  private:
    virtual ViewModel* Context() = 0;
    bool CanBind(const void* target);
};

template <class VM>
class UIView : public UIViewBase, public engine::IParentChanged
{
  public:
    // Returns the view model on the same object, or null.
    VM* BindingContext()
    {
        if (!_context) FindContext();
        return _context.Get();
    }

    void SetBindingContext(VM* context)
    {
        VM* before = _context.Get();
        if (context == before) return;
        _context = context;
        OnBindingContextChanged(before, context);
    }

    void OnEnabled() override { FindContext(); }
    void OnParentChanged() override { FindContext(); }
    void OnStarted() override { OnInitialize(); }

  protected:
    virtual void OnInitialize() {} // called once
    virtual void OnBindingContextChanged(VM* /*before*/, VM* /*now*/) {}

  private:
    ViewModel* Context() final { return BindingContext(); }

    void FindContext()
    {
        const engine::SceneObject* host = Host();
        SetBindingContext(host->Get<VM>());
    }

    Ref<VM> _context;
};

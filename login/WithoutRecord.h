#pragma once
// Base class of view models that present no record, only the dialog itself. Bindings can only set its `Model` to a
// `Nothing`, an empty record; anything else is dropped.
#include "toolkit/ui/ViewModel.h"

namespace login
{
struct LoginWidgetModel
{
};

struct SigninSignupModel
{
};

struct ForgotPasswordModel
{
};

template <class Nothing>
class WithoutRecord : public ViewModel
{
  public:
    void SetModel(const Any& model) override
    {
        const bool wasThere = !!Model(), isThere = model.Get<Nothing>();
        if (wasThere == isThere) return;
        ViewModel::SetModel(isThere ? model : Any());
        NotifyPropertyChanged(NameOf<Nothing>().brief);
    }
};
} // namespace login

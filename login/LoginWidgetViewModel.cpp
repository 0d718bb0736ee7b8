#include "login/LoginWidgetViewModel.h"

namespace login
{
REFLECT(LoginWidgetViewModel, ViewModel, Prop(IsGoogleSupported), Prop(IsAppleSupported), Prop(IsDravoniPlaySupported),
        Prop(IsSsoSupported), Prop(SignedIn), Prop(SignedInApple), Prop(SignedInDravoni), Prop(SignedInGoogle),
        Prop(SignedInZorvik), Prop(AccountAvatar), Prop(AccountName), Prop(AccountLevel))

Task<> LoginWidgetViewModel::FetchData(bool)
{
    return DoneTask();
}

void LoginWidgetViewModel::Hide() {}
} // namespace login

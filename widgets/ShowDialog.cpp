#include "widgets/ShowDialog.h"
#include "toolkit/screens/ScreenDirector.h"

Task<> ShowScreen(std::string address, Any userData)
{
    return The<ScreenDirector>().PushScreenWithAddress(std::move(address), std::move(userData));
}

void ShowDialog(std::string address, Any userData)
{
    The<ScreenDirector>().PushDialogWithAddress(std::move(address), false, std::move(userData)).Forget();
}

Task<> ShowDialogUntilGone(std::string address, Any userData)
{
    return The<ScreenDirector>().ShowDialogUntilGone(std::move(address), std::move(userData));
}

#include "widgets/ShowDialog.h"
#include "toolkit/screens/ScreenDirector.h"

void ShowDialog(std::string address, Any userData)
{
    if (auto* director = ServicesManager::Get<ScreenDirector>())
        director->PushDialogWithAddress(std::move(address), false, std::move(userData)).Forget();
}

Task<> ShowDialogUntilGone(std::string address, Any userData)
{
    auto* director = ServicesManager::Get<ScreenDirector>();
    return director ? director->ShowDialogUntilGone(std::move(address), std::move(userData)) : DoneTask();
}

#include "ui/collectibles/SummonResultsScreenController.h"
#include "ui/collectibles/SummonResultsView.h"

namespace collectibles
{
REFLECT(SummonResultsScreenController, ScreenController)

Task<> SummonResultsScreenController::Show(std::string tomeAssetAddress, std::shared_ptr<const gamemsg::RewardT> reward)
{
    return Show(std::move(tomeAssetAddress), Summonable{std::move(reward)});
}

Task<> SummonResultsScreenController::Show(std::string, Summonable)
{
    return DoneTask();
}

Task<> SummonResultsScreenController::ShowForUnit(std::string, Summonable)
{
    return DoneTask();
}

SummonResultsView* SummonResultsScreenController::View() const
{
    return nullptr;
}
} // namespace collectibles

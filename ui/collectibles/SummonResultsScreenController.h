#pragma once
// A book opens, and somebody comes out of it: a hero whom the player was given, or an enemy whom a tutorial presents.
//
//     co_await SummonResultsScreenController::Show("moss_book", reward);      // ends when the screen is there
//
// The address of a book is that of its template, the TomePrefab of its row.
#include "toolkit/screens/ScreenController.h"

namespace data
{
struct EnemyDataT;
}

namespace gamemsg
{
struct RewardT;
}

namespace collectibles
{
class SummonResultsView;

// One of them.
struct Summonable
{
    std::shared_ptr<const gamemsg::RewardT> Reward; // a hero, with the id by which the player owns him
    const data::EnemyDataT* EnemyData = nullptr;

    bool IsReward() const { return Reward != nullptr; }
};

class SummonResultsScreenController : public ScreenController
{
    REFLECTED(SummonResultsScreenController)
  public:
    struct InitData
    {
        Summonable summonable;
        std::string tomeAssetAddress;
    };

    static Task<> Show(std::string tomeAssetAddress, std::shared_ptr<const gamemsg::RewardT> reward);
    static Task<> Show(std::string tomeAssetAddress, Summonable summonable);
    static Task<> ShowForUnit(std::string tomeAssetAddress, Summonable summonable); // "ui-screen-unit_summon_results"

    SummonResultsView* View() const; // the place where it happens; nothing while it loads
};
} // namespace collectibles

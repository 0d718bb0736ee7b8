#pragma once
// How strong a team is, beside what the level recommends.
#include "engine/draw/Color.h"
#include "engine/scene/SceneObject.h"

class ZorvikText;

namespace data
{
struct LevelDataT;
}

namespace engine
{
class Image;
}

namespace campaigns
{
class TeamScore : public engine::Component
{
    REFLECTED(TeamScore)
  public:
    // Without a level there is nothing to compare with.
    void Show(int score, const data::LevelDataT* level);

  private:
    Ref<ZorvikText> _currentScore, _recommendedScore;
    Ref<engine::Image> _recommendation; // coloured by the comparison
    Ref<engine::SceneObject> _met, _notMet;
    Color _greaterOrEqualTeamScoreColor, _lessThanTeamScoreColor;
};

// The level's score as it is shown: half goes to the even number.
int RecommendedScore(const data::LevelDataT& level);
} // namespace campaigns

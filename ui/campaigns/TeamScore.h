#pragma once
// The score of a team, beside the one that the level recommends.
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
    // Shows the team's score. If `level` is null, no recommended score is shown.
    void Show(int score, const data::LevelDataT* level);

  private:
    Ref<ZorvikText> _currentScore, _recommendedScore;
    Ref<engine::Image> _recommendation; // its colour says whether the score is high enough
    Ref<engine::SceneObject> _met, _notMet;
    Color _greaterOrEqualTeamScoreColor, _lessThanTeamScoreColor;
};

// Returns the score that the level recommends, as it is shown: rounded half to even.
int RecommendedScore(const data::LevelDataT& level);
} // namespace campaigns

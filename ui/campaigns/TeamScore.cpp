#include "ui/campaigns/TeamScore.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "engine/ui/Image.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikText.h"
#include <cmath>

namespace campaigns
{
REFLECT(TeamScore, engine::Component, Field(_currentScore), Field(_recommendedScore), Field(_recommendation),
        Field(_met), Field(_notMet), Field(_greaterOrEqualTeamScoreColor), Field(_lessThanTeamScoreColor))

int RecommendedScore(const data::LevelDataT& level)
{
    return static_cast<int>(std::nearbyint(level.PowerScore));
}

void TeamScore::Show(int score, const data::LevelDataT* level)
{
    _currentScore->SetText(Translate("label_team_score", score));
    const int recommended = level ? RecommendedScore(*level) : 0;
    const bool isMet = level && score >= recommended;
    _recommendedScore->Host()->SetActive(level);
    _recommendedScore->SetText(Translate("label_recommended_team_score", recommended));
    if (level) _recommendation->SetColor(isMet ? _greaterOrEqualTeamScoreColor : _lessThanTeamScoreColor);
    _met->SetActive(isMet);
    _notMet->SetActive(level && !isMet);
}
} // namespace campaigns

#include "ui/collectibles/SummonResultsView.h"

using namespace engine;

namespace collectibles
{
REFLECT(SummonResultsView, Component)

void SummonResultsView::SetDirectorTime(float) {}

battle::HeroBarracksView* SummonResultsView::GetBarracksView() const
{
    return nullptr;
}
} // namespace collectibles

#include "ui/campaigns/HeroSelectMultScreen.h"

namespace campaigns
{
REFLECT(HeroSelectMultScreen, ScreenController)

Task<> HeroSelectMultScreen::Show(InitData)
{
    return DoneTask();
}
} // namespace campaigns

#include "ui/campaigns/TeamModel.h"

namespace campaigns
{
std::shared_ptr<TeamModel> TeamModel::From(const TeamInstance&, int)
{
    return std::make_shared<TeamModel>();
}
} // namespace campaigns

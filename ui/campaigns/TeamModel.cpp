#include "ui/campaigns/TeamModel.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"

namespace campaigns
{
std::shared_ptr<TeamModel> TeamModel::From(const TeamInstance& team, int places)
{
    auto model = std::make_shared<TeamModel>();
    model->Id = team.Id;
    model->Name = team.Name;
    model->Slot = team.TeamSlot;
    for (const HeroRecord& hero : Hero::GetHeroes(team)) model->Heroes.push_back(heroes::MakeHeroCard(*hero));
    model->HeroCount = static_cast<int>(model->Heroes.size());
    model->Heroes.resize(std::max(model->Heroes.size(), static_cast<std::size_t>(places)));
    return model;
}
} // namespace campaigns

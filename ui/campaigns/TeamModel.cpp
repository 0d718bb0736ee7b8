#include "ui/campaigns/TeamModel.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "widgets/InputDialog.h"

namespace campaigns
{
Task<std::string> AskTeamName(std::string titleText, std::string bodyText, std::string before)
{
    constexpr int longest = 14;
    const auto answer = co_await InputDialog::Ask({.titleText = std::move(titleText),
                                                   .bodyText = std::move(bodyText),
                                                   .prompt = std::move(before),
                                                   .longest = longest});
    const bool isBlank = answer.text.find_first_not_of(' ') == std::string::npos;
    co_return answer.state != InputDialog::RequestState::Confirm || isBlank ? "" : answer.text;
}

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

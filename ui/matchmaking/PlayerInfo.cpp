#include "ui/matchmaking/PlayerInfo.h"
#include "KeltoGameDataTypes/AiLogic.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/ailogic_generated.h"
#include "KeltoNetworking/game/matchrecords_generated.h"
#include "battle/game/GameplayLoadingService.h"
#include "engine/ui/Label.h"
#include "services/GameDefs.h"
#include "services/account/AccountService.h"
#include "services/players/PlayerService.h"
#include "toolkit/ui/ZorvikText.h"

namespace matchmaking
{
REFLECT(PlayerInfoViewModel, ViewModel, Prop(PlayerName), Prop(PlayerAvatar), Prop(PlayerLevel))
REFLECT(PlayerInfoView, engine::Component)

std::string AvatarAddress(const std::string& avatar)
{
    return "atlas-hero_icons[" + (avatar.empty() ? SO_GameDefs::Current().DefaultAvatarHeroID : avatar) + "]";
}

static std::string NameOr(const Text& name)
{
    return name.Str().empty() ? "?" : name.Str();
}

PlayerInfo PlayerInfoModel::Of(const gamemsg::PlayerLookupInfoT& player)
{
    return std::make_shared<const PlayerInfoModel>(player.AccountId, NameOr(player.ScreenName),
                                                   AvatarAddress(player.AccountAvatar), player.AccountLevel);
}

PlayerInfo PlayerInfoModel::OfComputer(const data::AiLogicT* logic, int level)
{
    const auto* info = logic ? logic->AiInfo.get() : nullptr;
    const bool hasPicture = info && !info->Avatar.Str().empty();
    return std::make_shared<const PlayerInfoModel>("", NameOr(info ? info->Name : Text()),
                                                   hasPicture ? info->Avatar.Str() : AvatarAddress(""), level);
}

static const data::AiLogicT* FindLogic(const std::string& id)
{
    const auto* all = AllRows<SO_AiLogic>();
    const auto* battle = ServicesManager::Get<battle::GameplayLoadingService>();
    if (id.empty()) return battle ? battle->AiLogic() : nullptr;
    return all ? all->GetAiLogic(id) : nullptr;
}

Task<MatchPlayers> MatchPlayers::Of(std::shared_ptr<const gamemsg::MatchInfoT> match)
{
    static constexpr int levelOfComputer = 2; // if the player's level is unknown
    const std::string me = The<AccountService>().GetId();
    std::string opponent, aiLogicId;
    std::vector<std::string> people{me};
    const auto listed = match ? match->Players : std::vector<std::shared_ptr<gamemsg::MatchPlayerT>>();
    for (const auto& player : listed)
        if (player->IsAi)
            aiLogicId = player->AiLogicId;
        else if (player->PlayerId != me)
            people.push_back(opponent = player->PlayerId);

    PlayerService::PlayerInfos infos;
    infos = co_await The<PlayerService>().FetchPlayerInfos(people);
    const auto find = [&](const std::string& id) {
        const auto found = infos.find(id);
        return found == infos.end() ? std::make_shared<const PlayerInfoModel>(id, "?", AvatarAddress(""))
                                    : PlayerInfoModel::Of(*found->second);
    };
    MatchPlayers players{.mine = find(me), .isAgainstComputer = opponent.empty()};
    const int level = players.mine->PlayerLevel > 0 ? players.mine->PlayerLevel : levelOfComputer;
    players.theirs = opponent.empty() ? PlayerInfoModel::OfComputer(FindLogic(aiLogicId), level) : find(opponent);
    co_return players;
}

void PlayerInfoView::OnStarted()
{
    const auto* text = Host()->Get<ZorvikText>();
    if (auto* label = text ? text->GetLabel() : nullptr) label->SetPlain(true);
}

void PlayerInfoViewModel::SetModel(const Any& player)
{
    ViewModel::SetModel(player);
    const auto* model = player.Get<PlayerInfo>();
    if (!model || !*model) return;
    SetPlayerName((*model)->PlayerName);
    SetPlayerAvatar((*model)->PlayerAvatar);
    SetPlayerLevel(std::max((*model)->PlayerLevel, 1));
}
} // namespace matchmaking

#pragma once
// One player of a match, as the versus screen and the result show him: the template "widget-match_player".
//
//     SetLocalPlayerInfo(PlayerInfoModel::Of(*lookupInfo));         // { "type": "OneWayBinding", "Property":
//                                                                   //   "LocalPlayerInfo", "Target": "@./", … "Model" }
#include "toolkit/ui/ViewModel.h"
#include <memory>

namespace data
{
struct AiLogicT; // KeltoGameDataTypes/schema/ailogic_generated.h
}

namespace gamemsg
{
struct MatchInfoT;
struct PlayerLookupInfoT;
} // namespace gamemsg

namespace matchmaking
{
struct PlayerInfoModel
{
    std::string AccountId, PlayerName;
    std::string PlayerAvatar; // an address
    int PlayerLevel = 0;      // 0: unknown

    static std::shared_ptr<const PlayerInfoModel> Of(const gamemsg::PlayerLookupInfoT& player);
    static std::shared_ptr<const PlayerInfoModel> OfComputer(const data::AiLogicT* logic, int level); // "?" without
};

using PlayerInfo = std::shared_ptr<const PlayerInfoModel>;

std::string AvatarAddress(const std::string& avatar);

// Both players of a match, or of the battle that runs on this device; also if one of them is unknown. The computer has
// the level of the player against it.
struct MatchPlayers
{
    PlayerInfo mine, theirs;
    bool isAgainstComputer = false;

    static Task<MatchPlayers> Of(std::shared_ptr<const gamemsg::MatchInfoT> match);
};

class PlayerInfoViewModel : public ViewModel
{
    REFLECTED(PlayerInfoViewModel)
  public:
    void SetModel(const Any& player) override; // a PlayerInfo

    PROPERTY(std::string, PlayerName)
    PROPERTY(std::string, PlayerAvatar)
    PROPERTY(int, PlayerLevel, 1)
};

// Beside the text with the name: players write what they like, and their names are shown as they are.
class PlayerInfoView : public engine::Component
{
    REFLECTED(PlayerInfoView)
  public:
    void OnStarted() override;
};
} // namespace matchmaking

#pragma once
// One player of a match, as shown on the versus screen and the result: the template "widget-match_player".
//
//     SetLocalPlayerInfo(PlayerInfoModel::Of(*lookupInfo));     // { "type": "OneWayBinding", "Property":
//                                                               //   "LocalPlayerInfo", "Target": "@./", … "Model" }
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
    std::string PlayerAvatar; // the address of a picture
    int PlayerLevel = 0;      // 0 if unknown

    static std::shared_ptr<const PlayerInfoModel> Of(const gamemsg::PlayerLookupInfoT& player);
    static std::shared_ptr<const PlayerInfoModel> OfComputer(const data::AiLogicT* logic, int level); // null: named "?"
};

using PlayerInfo = std::shared_ptr<const PlayerInfoModel>;

std::string AvatarAddress(const std::string& avatar);

// Both players of a match, or of the battle running on this device, even if one of them is unknown. The computer gets
// the player's level.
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
    void SetModel(const Any& player) override; // takes a PlayerInfo

    PROPERTY(std::string, PlayerName)
    PROPERTY(std::string, PlayerAvatar)
    PROPERTY(int, PlayerLevel, 1)
};

// Makes the text beside it show a player's name without interpreting markup, as players can type anything.
class PlayerInfoView : public engine::Component
{
    REFLECTED(PlayerInfoView)
  public:
    void OnStarted() override;
};
} // namespace matchmaking

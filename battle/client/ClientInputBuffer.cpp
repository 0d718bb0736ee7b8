#include "battle/client/ClientInputBuffer.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/UpdateState.h"

namespace battle
{
// Both players of a match receive all replies, so each player has their own range of request ids.
ClientInputBuffer::ClientInputBuffer(sim::PlayerHandle localPlayer)
    : _localPlayer(localPlayer), _nextRequestId((localPlayer.GetId() << 16) + 1)
{
    ProcessingClientUpdateState::RegisterListener<&ClientInputBuffer::ProcessRpcResponses>(this);
}

template <class Command>
Command& ClientInputBuffer::Add(frames::Items<Command>& commands)
{
    if (!std::exchange(_hasInput, true)) frames::Clear(_frame);
    return commands.Add();
}

template <class Command>
Command& ClientInputBuffer::Ask(frames::Items<Command>& commands)
{
    Command& command = Add(commands);
    command.RequestId = _nextRequestId++;
    Logger::Verbose("ClientInputBuffer.GetRequestId", Owner::Tag10, {{"ID", std::to_string(command.RequestId)}});
    return command;
}

std::uint32_t ClientInputBuffer::Expect(std::uint32_t requestId, Reply reply)
{
    _replies.emplace(requestId, std::move(reply));
    return requestId;
}

std::uint32_t ClientInputBuffer::PurchaseHero(const HeroUniqueId& hero, Int2 tile, data::Facing facing, Reply reply)
{
    auto& command = Ask(_frame.PurchaseHeroInputItems);
    command.HeroUniqueId = hero;
    command.TilePosX = _mirror.ReflectTileXCoord(tile.x);
    command.TilePoxY = tile.y;
    command.Facing = frames::Convert(_mirror.ReflectFacing(facing));
    return Expect(command.RequestId, std::move(reply));
}

std::uint32_t ClientInputBuffer::SellHero(const HeroUniqueId& hero, Reply reply)
{
    auto& command = Ask(_frame.SellHeroInputItems);
    command.HeroUniqueId = hero;
    return Expect(command.RequestId, std::move(reply));
}

std::uint32_t ClientInputBuffer::UseHeroAbil(const HeroUniqueId& hero, Reply reply)
{
    auto& command = Ask(_frame.UseHeroAbilInputItems);
    command.HeroUniqueId = hero;
    return Expect(command.RequestId, std::move(reply));
}

std::uint32_t ClientInputBuffer::CancelHeroAbil(const HeroUniqueId& hero, Reply reply)
{
    auto& command = Ask(_frame.CancelHeroAbilInputItems);
    command.HeroUniqueId = hero;
    return Expect(command.RequestId, std::move(reply));
}

void ClientInputBuffer::BoostHero(sim::PlayerHandle player, sim::EntityHandle hero)
{
    Add(_frame.BoostHeroInputItems) = {player, hero};
}

std::uint32_t ClientInputBuffer::ActivateGadget(Int2 tile, Reply reply)
{
    auto& command = Ask(_frame.ActivateGadgetInputItems);
    command.TilePosX = _mirror.ReflectTileXCoord(tile.x);
    command.TilePoxY = tile.y;
    return Expect(command.RequestId, std::move(reply));
}

std::uint32_t ClientInputBuffer::SendMore(Reply reply)
{
    return Expect(Ask(_frame.SendMoreInputItems).RequestId, std::move(reply));
}

std::uint32_t ClientInputBuffer::CancelAutoplay(Reply reply)
{
    return Expect(Ask(_frame.CancelAutoInputItems).RequestId, std::move(reply));
}

std::uint32_t ClientInputBuffer::GetUnitsOnTile(Int2 tile, Units reply)
{
    auto& command = Ask(_frame.TileTargetQueryInputItems);
    command.TilePosX = _mirror.ReflectTileXCoord(tile.x);
    command.TilePoxY = tile.y;
    _unitReplies.emplace(command.RequestId, std::move(reply));
    return command.RequestId;
}

void ClientInputBuffer::AddDeployCurrency(int amount)
{
    Add(_frame.AddCurrencyInputItems) = {amount};
}

void ClientInputBuffer::SetHeroAbilEnabled(const HeroUniqueId& hero, bool enabled)
{
    Add(_frame.SetHeroAbilEnabledInputItems) = {hero, enabled};
}

void ClientInputBuffer::SetHeroCurManaPercent(const HeroUniqueId& hero, float percent)
{
    Add(_frame.SetHeroCurManaPercentInputItems) = {hero, percent};
}

void ClientInputBuffer::SetHeroManaCapPercent(const HeroUniqueId& hero, float percent)
{
    Add(_frame.SetHeroManaCapPercentInputItems) = {hero, percent};
}

void ClientInputBuffer::ApplyCustomStatusEffect(sim::EntityHandle unit, const std::vector<data::StatTypes>& stats,
                                                const std::vector<float>& values, data::StatusCombatEffects effects,
                                                float seconds)
{
    auto& command = Add(_frame.ApplyCustomStatusEffectInputItems);
    command.EntityHandle = unit;
    for (const auto stat : stats) command.StatTypes.push_back(frames::Convert(stat));
    command.StatValues = values;
    command.CombatEfects = frames::Convert(effects);
    command.Dur = seconds;
}

const frames::SimInputFrameT& ClientInputBuffer::TakeFrame()
{
    _hasInput = false;
    _frame.FrameNumber = _nextInputFrameId++;
    _frame.PlayerInputInfoItem.PlayerHandle = _localPlayer;
    return _frame;
}

void ClientInputBuffer::RefuseAll()
{
    _hasInput = false;
    _firstAfterRefusal = _nextRequestId;
    const auto replies = std::exchange(_replies, {});
    const auto unitReplies = std::exchange(_unitReplies, {});
    for (const auto& [id, reply] : replies) reply(id, false);
    for (const auto& [id, reply] : unitReplies) reply(id, {});
}

template <class Callback, class... A>
void ClientInputBuffer::Answer(std::map<std::uint32_t, Callback>& waiting, std::uint32_t requestId, const A&... answer)
{
    if (!IsMine(requestId) || IsRefused(requestId)) return;
    const auto found = waiting.extract(requestId);
    if (found)
        found.mapped()(requestId, answer...);
    else
        Logger::Error("An RPC callback was not found. This should not happen.", Owner::Tag10,
                      {{"ID", std::to_string(requestId)}}, ReportingMethod::LocalOnly);
}

void ClientInputBuffer::ProcessRpcResponses(const UpdateState& update)
{
    for (const auto& reply : update.BaseFrame.GenericRpcResponseItems) Answer(_replies, reply.RequestId, reply.Success);
    for (const auto& reply : update.BaseFrame.TargetQueryRpcResponseItems)
        Answer(_unitReplies, reply.RequestId, reply.Entities);
}
} // namespace battle

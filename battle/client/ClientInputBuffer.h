#pragma once
// Collects the player's commands in a battle. They are sent together with the next frame, and the simulation replies.
//
//     if (auto* commands = SimInputService::Commands()) commands->UseHeroAbil(hero->State().Progress.HeroUniqueId);
//
//     commands->ActivateGadget(tile, {this, [this](std::uint32_t, bool wasUsed) { ... }});
//
// Commands given while the battle is paused take effect when it resumes. A reply repeats the id that its command has
// returned. Selling or boosting a hero, cancelling an ability and ending automatic play get no reply.
#include "KeltoGameDataTypes/Enums.h"
#include "SimUpdateDataTypes/Frames.h"
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Vectors.h"
#include "battle/client/CoordinateMirror.h"
#include <map>

namespace battle
{
struct UpdateState;

class ClientInputBuffer : public Object
{
  public:
    using Reply = Delegate<void(std::uint32_t requestId, bool success)>;
    using Units = Delegate<void(std::uint32_t requestId, const std::vector<sim::EntityHandle>& units)>;

    explicit ClientInputBuffer(sim::PlayerHandle localPlayer);

    // --- heroes
    std::uint32_t PurchaseHero(const HeroUniqueId& hero, Int2 tile, data::Facing facing, Reply reply = {});
    std::uint32_t SellHero(const HeroUniqueId& hero, Reply reply = {});
    std::uint32_t UseHeroAbil(const HeroUniqueId& hero, Reply reply = {});
    std::uint32_t CancelHeroAbil(const HeroUniqueId& hero, Reply reply = {});
    void BoostHero(sim::PlayerHandle player, sim::EntityHandle hero);

    // --- the rest
    std::uint32_t ActivateGadget(Int2 tile, Reply reply = {});
    std::uint32_t SendMore(Reply reply = {});
    std::uint32_t CancelAutoplay(Reply reply = {});
    std::uint32_t GetUnitsOnTile(Int2 tile, Units reply);

    // --- for tutorials and debugging
    void AddDeployCurrency(int amount);
    void SetHeroAbilEnabled(const HeroUniqueId& hero, bool enabled);
    void SetHeroCurManaPercent(const HeroUniqueId& hero, float percent); // 1: as much as the ability needs
    void SetHeroManaCapPercent(const HeroUniqueId& hero, float percent); // 0 or less: no cap
    void ApplyCustomStatusEffect(sim::EntityHandle unit, const std::vector<data::StatTypes>& stats,
                                 const std::vector<float>& values, data::StatusCombatEffects effects, float seconds);

    // --- for the SimInputService
    bool HasInput() const { return _hasInput; }
    const frames::SimInputFrameT& TakeFrame(); // valid until the next command
    void SetMirror(CoordinateMirror mirror) { _mirror = mirror; }

    // Call this when the battle restarts: answers pending requests as refused, and drops unsent commands.
    void RefuseAll();

  private:
    template <class Command>
    Command& Add(frames::Items<Command>& commands);
    template <class Command>
    Command& Ask(frames::Items<Command>& commands);
    std::uint32_t Expect(std::uint32_t requestId, Reply reply);

    void ProcessRpcResponses(const UpdateState& update);
    template <class Callback, class... A>
    void Answer(std::map<std::uint32_t, Callback>& waiting, std::uint32_t requestId, const A&... answer);
    bool IsMine(std::uint32_t requestId) const { return requestId >> 16 == _nextRequestId >> 16; }
    bool IsRefused(std::uint32_t requestId) const { return requestId < _firstAfterRefusal; }

    const sim::PlayerHandle _localPlayer;
    frames::SimInputFrameT _frame;
    bool _hasInput = false;
    std::uint32_t _nextRequestId, _firstAfterRefusal = 0, _nextInputFrameId = 1;
    CoordinateMirror _mirror;
    std::map<std::uint32_t, Reply> _replies;
    std::map<std::uint32_t, Units> _unitReplies;
};
} // namespace battle

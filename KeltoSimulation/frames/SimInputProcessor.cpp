#include "KeltoSimulation/frames/SimInputProcessor.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/battle/AutoplaySystem.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include <map>

namespace sim
{
using frames::Convert;

SimInputProcessor::SimInputProcessor(ISimContext& context) : _context(context)
{
    LevelRestartedEvent::RegisterListener<&SimInputProcessor::HandleRestart>(context.GetEventHub(), this);
}

// Commands still in the queue were meant for the previous battle.
void SimInputProcessor::HandleRestart()
{
    const std::scoped_lock lock(_lock);
    _outdatedCount = _inputsToProcess.size();
}

void SimInputProcessor::PushInput(std::span<const std::uint8_t> frame)
{
    const std::scoped_lock lock(_lock);
    if (!frames::ReadFrame(frame, _received)) throw std::invalid_argument("This is no input frame");
    const PlayerHandle player = _received.PlayerInputInfoItem.PlayerHandle;
    if (!player.IsValid()) throw std::invalid_argument("An input frame names no player");
    std::uint32_t& latest = _latestFrames[player];
    if (_received.FrameNumber != latest + 1) return;
    latest++;
    _inputsToProcess.Add() = _received;
}

// Carries out the commands of one frame.
class SimInputProcessor::FrameRun
{
  public:
    FrameRun(SimInputProcessor& processor, const frames::SimInputFrameT& frame, bool isOutdated)
        : _context(processor._context), _selfRange(processor._selfRange), _frame(frame),
          _updateFrame(_context.GetSimViewCollectionSystem().GetFrame()), _hasFailed(isOutdated)
    {
    }

    void Process();

  private:
    template <class Command>
    void Apply(const frames::Items<Command>& commands, void (FrameRun::*handler)(const Command&));
    template <class Command>
    void Answer(const frames::Items<Command>& commands, bool (FrameRun::*handler)(const Command&));
    template <class Function>
    void Try(Function function);

    Player& GetPlayer() const;
    PlayerHero& GetHero(const HeroUniqueId& hero) const;
    HeroUnit& GetUnit(const HeroUniqueId& hero) const { return GetHero(hero).GetHeroSpawnInstance(); }
    IAction& GetAbility(const HeroUniqueId& hero) const;
    Tile* GetTile(int x, int y) const { return _context.GetSimController().GetLevelMap().GetTile({x, y}); }

    bool ActivateGadget(const frames::ActivateGadgetInputT& command);
    bool TrySendMore(const frames::SendMoreInputT& command);
    void CancelAuto(const frames::CancelAutoInputT& command);
    bool TryPurchaseHero(const frames::PurchaseHeroInputT& command);
    void CancelHeroAbil(const frames::CancelHeroAbilInputT& command);
    void DebugAddCurrency(const frames::AddCurrencyInputT& command);
    void SellHero(const frames::SellHeroInputT& command);
    bool TryUseAbil(const frames::UseHeroAbilInputT& command);
    void ApplyStatusEffect(const frames::ApplyStatusEffectInputT& command);
    void ApplyCustomStatusEffect(const frames::ApplyCustomStatusEffectInputT& command);
    void SetHeroAbilityEnabled(const frames::SetHeroAbilEnabledInputT& command);
    void SetHeroManaPercent(const frames::SetHeroCurManaPercentInputT& command);
    void SetHeroManaCapPercent(const frames::SetHeroManaCapPercentInputT& command);
    void TileTargetQuery(const frames::TileTargetQueryInputT& command);
    void TryBoostHero(const frames::BoostHeroInputT& command);

    ISimContext& _context;
    const GridRange& _selfRange;
    const frames::SimInputFrameT& _frame;
    frames::SimUpdateFrameT& _updateFrame;
    bool _hasFailed; // if so, the rest of the frame is refused
};

void SimInputProcessor::ProcessInputs()
{
    std::size_t outdatedCount;
    {
        const std::scoped_lock lock(_lock);
        std::swap(_inputs, _inputsToProcess);
        outdatedCount = std::exchange(_outdatedCount, 0);
    }
    for (std::size_t i = 0; i < _inputs.size(); i++) FrameRun(*this, _inputs[i], i < outdatedCount).Process();
    _inputs.Clear();
}

void SimInputProcessor::FrameRun::Process()
{
    // Tutorials and the debug menu may change a battle that runs on the device, but never a match.
    const bool isOwnBattle = !_context.GetEnvSettings().IsHostedRemotely;
    Answer(_frame.ActivateGadgetInputItems, &FrameRun::ActivateGadget);
    Answer(_frame.SendMoreInputItems, &FrameRun::TrySendMore);
    Apply(_frame.CancelAutoInputItems, &FrameRun::CancelAuto);
    Answer(_frame.PurchaseHeroInputItems, &FrameRun::TryPurchaseHero);
    Apply(_frame.CancelHeroAbilInputItems, &FrameRun::CancelHeroAbil);
    if (isOwnBattle) Apply(_frame.AddCurrencyInputItems, &FrameRun::DebugAddCurrency);
    Apply(_frame.SellHeroInputItems, &FrameRun::SellHero);
    Answer(_frame.UseHeroAbilInputItems, &FrameRun::TryUseAbil);
    if (isOwnBattle)
    {
        Apply(_frame.ApplyStatusEffectInputItems, &FrameRun::ApplyStatusEffect);
        Apply(_frame.ApplyCustomStatusEffectInputItems, &FrameRun::ApplyCustomStatusEffect);
        Apply(_frame.SetHeroAbilEnabledInputItems, &FrameRun::SetHeroAbilityEnabled);
        Apply(_frame.SetHeroCurManaPercentInputItems, &FrameRun::SetHeroManaPercent);
        Apply(_frame.SetHeroManaCapPercentInputItems, &FrameRun::SetHeroManaCapPercent);
    }
    for (const frames::TileTargetQueryInputT& query : _frame.TileTargetQueryInputItems) TileTargetQuery(query);
    Apply(_frame.BoostHeroInputItems, &FrameRun::TryBoostHero);
}

template <class Command>
void SimInputProcessor::FrameRun::Apply(const frames::Items<Command>& commands,
                                        void (FrameRun::*handler)(const Command&))
{
    for (const Command& command : commands) Try([&] { (this->*handler)(command); });
}

template <class Command>
void SimInputProcessor::FrameRun::Answer(const frames::Items<Command>& commands,
                                         bool (FrameRun::*handler)(const Command&))
{
    for (const Command& command : commands)
    {
        bool success = false;
        Try([&] { success = (this->*handler)(command); });
        _updateFrame.GenericRpcResponseItems.Add() = {command.RequestId, success};
    }
}

template <class Function>
void SimInputProcessor::FrameRun::Try(Function function)
{
    if (_hasFailed) return;
    try
    {
        function();
    }
    catch (...)
    {
        _hasFailed = true;
        Logger::Exception(std::current_exception(), "Failed to process input", Owner::Tag10,
                          {{"input_type", "Simulation.SimInputFrameT"}});
    }
}

Player& SimInputProcessor::FrameRun::GetPlayer() const
{
    return _context.GetSimController().GetPlayer(_frame.PlayerInputInfoItem.PlayerHandle);
}

PlayerHero& SimInputProcessor::FrameRun::GetHero(const HeroUniqueId& id) const
{
    PlayerHero* hero = GetPlayer().GetHeroInfo(id);
    if (!hero) throw std::out_of_range("The player has no such hero: " + id.ToText().Str());
    return *hero;
}

IAction& SimInputProcessor::FrameRun::GetAbility(const HeroUniqueId& id) const
{
    IAction* ability = GetUnit(id).GetCoreAbility();
    if (!ability) throw std::logic_error("The hero has no ability: " + id.ToText().Str());
    return *ability;
}

// Requests of players

bool SimInputProcessor::FrameRun::ActivateGadget(const frames::ActivateGadgetInputT& command)
{
    const Tile* tile = GetTile(command.TilePosX, command.TilePoxY);
    if (!tile) return false;
    Gadget* gadget = _context.GetEntitySystem().GetActiveEntity<Gadget>(tile->GetTileObjectHandle());
    return gadget && gadget->TryUseAbility(GetPlayer());
}

bool SimInputProcessor::FrameRun::TrySendMore(const frames::SendMoreInputT&)
{
    return _context.GetSimController().RequestSendMore(_frame.PlayerInputInfoItem.PlayerHandle);
}

void SimInputProcessor::FrameRun::CancelAuto(const frames::CancelAutoInputT&)
{
    if (_context.GetAutoState() != AutoState::NotRunning) _context.GetAutoplaySystem().StopAutoPlay();
}

bool SimInputProcessor::FrameRun::TryPurchaseHero(const frames::PurchaseHeroInputT& command)
{
    const data::Facing facing = Convert(command.Facing);
    if (facing == data::Facing::NONE)
    {
        Logger::Warning("GameSim: Trying to Purchse hero with invalid facing", Owner::Tag10);
        return false;
    }
    Tile* tile = GetTile(command.TilePosX, command.TilePoxY);
    if (!tile)
    {
        const std::string coords = std::to_string(command.TilePosX) + ", " + std::to_string(command.TilePoxY);
        Logger::Warning("GameSim: Trying to Purchase hero with invalid tile coords", Owner::Tag10,
                        {{"coords", coords}});
        return false;
    }
    return GetPlayer().TryPlaceAndPurchaseHero(*tile, command.HeroUniqueId, facing);
}

void SimInputProcessor::FrameRun::CancelHeroAbil(const frames::CancelHeroAbilInputT& command)
{
    GetUnit(command.HeroUniqueId).CancelAbility();
}

void SimInputProcessor::FrameRun::SellHero(const frames::SellHeroInputT& command)
{
    const EntityHandle hero = GetUnit(command.HeroUniqueId).GetEntityHandle();
    _context.GetCombatManager().ProcessOperation(SellData{.hero = hero});
}

bool SimInputProcessor::FrameRun::TryUseAbil(const frames::UseHeroAbilInputT& command)
{
    HeroUnit& hero = GetUnit(command.HeroUniqueId);
    return hero.IsInPlay() && hero.TryUseAbility();
}

void SimInputProcessor::FrameRun::TileTargetQuery(const frames::TileTargetQueryInputT& command)
{
    const auto found = _context.GetScratchLists().Take<EntityHandle>();
    Try([&] {
        const Tile* tile = GetTile(command.TilePosX, command.TilePoxY);
        if (!tile) return;
        const Vec3 pos = tile->GetPosition();
        TargetingQuery::FindTargetsInGrid(_context, KeltoPhysicsLayers::EntityTargeting, {pos.x, pos.z}, _selfRange,
                                          data::Facing::EAST, *found);
    });
    frames::TargetQueryRpcResponseT& response = _updateFrame.TargetQueryRpcResponseItems.Add();
    response.RequestId = command.RequestId;
    response.Entities = *found;
}

void SimInputProcessor::FrameRun::TryBoostHero(const frames::BoostHeroInputT& command)
{
    if (command.PlayerHandle.IsValid() && command.PlayerHandle == _frame.PlayerInputInfoItem.PlayerHandle)
        GetPlayer().TryBoostHero(command.EntityHandle);
}

// Tutorials and the debug menu

void SimInputProcessor::FrameRun::DebugAddCurrency(const frames::AddCurrencyInputT& command)
{
    if (command.Amount > 0) GetPlayer().GetCurrency().GainCurrency(command.Amount);
}

void SimInputProcessor::FrameRun::ApplyStatusEffect(const frames::ApplyStatusEffectInputT& command)
{
    if (!command.EntityHandle.IsValid() || command.StatusId.empty()) return;
    const auto* effect =
        _context.GetStatusEffectLibrary().GetStatusEffectDefinition(command.StatusId, "InputProcessor");
    IUnit* unit = _context.GetEntitySystem().GetActiveEntity<IUnit>(command.EntityHandle);
    if (effect && unit)
        unit->GetStatusEffects().ApplyStatusEffect(*effect, {.sourceEntity = command.EntityHandle}, command.Stacks,
                                                   command.Dur);
}

void SimInputProcessor::FrameRun::ApplyCustomStatusEffect(const frames::ApplyCustomStatusEffectInputT& command)
{
    if (!command.EntityHandle.IsValid()) return;
    if (command.StatValues.size() < command.StatTypes.size())
    {
        Logger::Warning("A custom status effect input failed due to non-matching inputs", Owner::Tag10);
        return;
    }
    std::map<StatTypes, float> stats;
    for (std::size_t i = 0; i < command.StatTypes.size(); i++)
        stats[Convert(command.StatTypes[i])] = command.StatValues[i];
    IUnit* unit = _context.GetEntitySystem().GetActiveEntity<IUnit>(command.EntityHandle);
    if (!unit) return;
    const auto& effect = _context.GetStatusEffectLibrary().MakeCustomDefinition(stats, Convert(command.CombatEfects));
    unit->GetStatusEffects().ApplyStatusEffect(effect, {.sourceEntity = command.EntityHandle}, 1, command.Dur);
}

void SimInputProcessor::FrameRun::SetHeroAbilityEnabled(const frames::SetHeroAbilEnabledInputT& command)
{
    GetUnit(command.HeroUniqueId).SetAbilityEnabled(command.Enabled);
}

void SimInputProcessor::FrameRun::SetHeroManaPercent(const frames::SetHeroCurManaPercentInputT& command)
{
    GetAbility(command.HeroUniqueId).SetManaPercent(command.ManaPercent);
}

void SimInputProcessor::FrameRun::SetHeroManaCapPercent(const frames::SetHeroManaCapPercentInputT& command)
{
    GetAbility(command.HeroUniqueId).SetManaCapPercent(command.ManaPercent);
}
} // namespace sim

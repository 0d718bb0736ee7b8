#include "battle/visuals/TileObjectViews.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoRules/SkillData.h"
#include "battle/visuals/LevelMapView.h"
#include "battle/visuals/VfxService.h"
#include "engine/motion/Animator.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/heroes/TargetingService.h"

namespace battle
{
TileObjectView::TileObjectView() = default;
TileObjectView::~TileObjectView() = default;

void TileObjectView::OnCreated()
{
    if (!_marker) _marker = std::make_unique<TransformMarker>(Host());
}

Vec3 TileObjectView::GetPosition() const
{
    return Alive() ? Host()->Position() : Vec3{};
}

Quat TileObjectView::GetRotation() const
{
    return Host()->Rotation();
}

void TileObjectView::StandOn(const TileView& tile)
{
    OnCreated(); // the battle's first frame may come while the level is still inactive
    _tile = &tile;
    Host()->SetPosition(tile.GetWorldPosition());
}

void TileObjectView::SetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream)
{
    _entity = entity;
    _timeStream = timeStream;
    _isInPlay = true;
}

void TileObjectView::Dispose()
{
    if (Alive() && _marker) _marker->Expire();
}

// --- runes

void RuneView::InitNewRune(const TileView& tile, const data::RunesDataT& rune)
{
    _rune = &rune;
    StandOn(tile);
}

// Shows no effect: the simulation itself requests the rune's effect.
void RuneView::SetNewRuneInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream)
{
    SetInPlay(entity, timeStream);
    _marker->Refresh();
}

void RuneView::Dispose()
{
    if (!Alive()) return;
    TileObjectView::Dispose();
    _isInPlay = false;
    _entity = {};
    _timeStream = {};
    _tile = nullptr;
    _rune = nullptr;
}

// --- gadgets

REFLECT(GadgetView, engine::Component, Field(_animator))

const std::string& GadgetView::GetIdentifier() const
{
    static const std::string none;
    return _gadget ? _gadget->Id.Str() : none;
}

void GadgetView::InitNewGadget(const TileView& tile, const data::GadgetsDataT& gadget)
{
    _gadget = &gadget;
    _actionData = The<SkillDefinitionService>().GetActionData(gadget.ActiveSkill);
    _cpCost = _actionData ? static_cast<int>(_actionData->CPCost.RawValue) : 0;
    _grid = _actionData ? The<TargetingService>().GetRange(_actionData->TargetingGrid.SelectedRangeId) : nullptr;
    Host()->SetActive(true);
    StandOn(tile);
}

void GadgetView::SetNewGadgetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream)
{
    SetInPlay(entity, timeStream);
    Host()->SetActive(true);
}

void GadgetView::UpdateGadget(sim::GadgetViewActionState actionState, float cooldownPercent)
{
    _cooldownPercent = cooldownPercent;
    engine::Animator* animator = _animator.Get();
    if (std::exchange(_actionState, actionState) == actionState || !animator) return;
    if (actionState == sim::GadgetViewActionState::ActionActive) animator->Play("activate", 0, 0);
    animator->SetFlag("cd_ready", actionState == sim::GadgetViewActionState::ActionReady);
}
} // namespace battle

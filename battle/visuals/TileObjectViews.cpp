#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoRules/SkillData.h"
#include "battle/client/LevelMapView.h"
#include "battle/visuals/EntityViews.h"
#include "battle/visuals/VfxService.h"
#include "engine/motion/Animator.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/heroes/TargetingService.h"

namespace battle
{
static Vec3 PositionOf(const engine::Component& view)
{
    return view.Alive() ? view.Host()->Position() : Vec3{};
}

// --- runes

RuneView::~RuneView() = default;

void RuneView::OnCreated()
{
    _marker = std::make_unique<TransformMarker>(Host());
}

Vec3 RuneView::GetPosition() const
{
    return PositionOf(*this);
}

Quat RuneView::GetRotation() const
{
    return Host()->Rotation();
}

void RuneView::InitNewRune(const TileView& tile, const data::RunesDataT& rune)
{
    _tile = &tile;
    _rune = &rune;
    Host()->SetPosition(tile.GetWorldPosition());
}

// Its effect comes from the simulation.
void RuneView::SetNewRuneInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream)
{
    _entity = entity;
    _timeStream = timeStream;
    _isInPlay = true;
    _marker->Refresh();
}

void RuneView::Dispose()
{
    if (!Alive()) return;
    if (_marker) _marker->Expire();
    PositionSourceDisposedEvent::Fire(*this);
    _isInPlay = false;
    _entity = {};
    _timeStream = {};
    _tile = nullptr;
    _rune = nullptr;
}

// --- gadgets

REFLECT(GadgetView, engine::Component, Field(_animator))

GadgetView::GadgetView() = default;
GadgetView::~GadgetView() = default;

void GadgetView::OnCreated()
{
    _marker = std::make_unique<TransformMarker>(Host());
}

Vec3 GadgetView::GetPosition() const
{
    return PositionOf(*this);
}

Quat GadgetView::GetRotation() const
{
    return Host()->Rotation();
}

const std::string& GadgetView::GetIdentifier() const
{
    static const std::string none;
    return _gadget ? _gadget->Id.Str() : none;
}

void GadgetView::InitNewGadget(const TileView& tile, const data::GadgetsDataT& gadget)
{
    _tile = &tile;
    _gadget = &gadget;
    Host()->SetActive(true);
    Host()->SetPosition(tile.GetWorldPosition());
}

void GadgetView::SetNewGadgetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream)
{
    _entity = entity;
    _timeStream = timeStream;
    const auto* skills = ServicesManager::Get<SkillDefinitionService>();
    const auto* ranges = ServicesManager::Get<TargetingService>();
    _actionData = skills && _gadget ? skills->GetActionData(_gadget->ActiveSkill) : nullptr;
    _cpCost = _actionData ? static_cast<int>(_actionData->CPCost.RawValue) : 0;
    _grid = _actionData && ranges ? ranges->GetRange(_actionData->TargetingGrid.SelectedRangeId) : nullptr;
    _isInPlay = true;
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

void GadgetView::Dispose()
{
    if (!Alive()) return;
    if (_marker) _marker->Expire();
    PositionSourceDisposedEvent::Fire(*this);
}
} // namespace battle

#include "battle/visuals/HitVfxDispatcher.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoRules/Element.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Format.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/visuals/CombatFloatyService.h"
#include "battle/visuals/CommonVfxLibrary.h"
#include "battle/visuals/Figure.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/VfxService.h"
#include "engine/world/Chance.h"
#include "services/GameDefs.h"
#include "toolkit/LocalizationService.h"
#include <cmath>

namespace battle
{
using data::EntityMarkers;

HitVfxDispatcher::HitVfxDispatcher()
{
    ClientUnitDamagedEvent::RegisterListener<&HitVfxDispatcher::CheckForHitVfx>(this);
    ClientUnitHealedEvent::RegisterListener<&HitVfxDispatcher::ShowHealText>(this);
    ClientUnitEvadeEvent::RegisterListener<&HitVfxDispatcher::ShowEvasionText>(this);
    ClientActionManaBurnEvent::RegisterListener<&HitVfxDispatcher::CheckForManaBurnVfx>(this);
    ClientActionManaGainSpecialEvent::RegisterListener<&HitVfxDispatcher::CheckForManaGainVfx>(this);
    ClientActionBufferedEvent::RegisterListener<&HitVfxDispatcher::HandleBuffer>(this);
    ClientUnitStunnedEvent::RegisterListener<&HitVfxDispatcher::HandleStun>(this);
    ClientPlayerDamageEvent::RegisterListener<&HitVfxDispatcher::OnPlayerDamage>(this);
}

// --- the entity

static IEntityView* FindEntity(sim::EntityHandle entity)
{
    return entity.IsValid() ? The<SimViewService>().GetEntityViewManager().TryGetEntityView(entity) : nullptr;
}

// Returns the unit at which to show an effect, or null if none should be shown.
static UnitGameplayView* FindUnit(sim::EntityHandle entity)
{
    if (The<SimViewService>().IsCatchingUp()) return nullptr;
    return dynamic_cast<UnitGameplayView*>(FindEntity(entity));
}

static bool IsStrongAgainst(const IEntityView* source, const UnitGameplayView& target)
{
    const auto* attacker = dynamic_cast<const UnitGameplayView*>(source);
    return attacker &&
           sim::Element::GetDamageEffectiveness(The<GameDataService>(), attacker->State().Element,
                                                target.State().Element) == sim::Element::Effectiveness::Strong;
}

// --- texts

// Returns a random offset that spreads texts a little: a point in a ball of this radius, as seen from the front.
static Vec3 Jitter(float radius)
{
    auto& chance = engine::Engine::Current()->Part<engine::Chance>();
    Vec3 point;
    do point = {chance.Between(-1.0f, 1.0f), chance.Between(-1.0f, 1.0f), chance.Between(-1.0f, 1.0f)};
    while (LengthSquared(point) > 1);
    return Vec3{point.x, point.y, 0} * radius;
}

static void ShowText(const UnitGameplayView& unit, const std::string& text, Vec3 offset, float size)
{
    The<CombatFloatyService>().Request(FloatyStyle::Battle, text, unit.Overhead(offset), {.size = size, .lifetime = 2});
}

static bool AreShown(int kinds)
{
    return (static_cast<int>(SO_GameDefs::Current().BATTLE_FLOATY_ENABLE_FLAGS) & kinds) != 0;
}

void HitVfxDispatcher::PlayDamageText(const IEntityView* source, const UnitGameplayView& target,
                                      const frames::UnitDamagedEventDataT& damage)
{
    using enum BattleFloatyEnableFlags;
    const bool isStrong = IsStrongAgainst(source, target);
    const int kinds = static_cast<int>(Regular) | (isStrong ? static_cast<int>(ElementalAdvantage) : 0) |
                      (damage.IsCrit ? static_cast<int>(Critical) : 0) |
                      (damage.IsAbility ? static_cast<int>(Ability) : 0);
    if (!AreShown(kinds)) return;
    ShowText(target,
             "<color=" + target.State().HitsplatColor + ">" + (isStrong ? "<b>" : "") +
                 std::to_string(damage.DamageAmount) + (damage.IsCrit ? "!" : "") + "</color>",
             Jitter(0.2f), 25);
}

void HitVfxDispatcher::ShowHealText(const frames::UnitHealedEventDataT& healing)
{
    const auto* unit = FindUnit(healing.TargetEntityHandle);
    if (!unit || !AreShown(static_cast<int>(BattleFloatyEnableFlags::Heal))) return;
    ShowText(*unit, "<color=green>" + std::to_string(healing.HealAmount) + "</color>", Jitter(0.2f), 25);
}

void HitVfxDispatcher::ShowEvasionText(const frames::UnitEvadeEventDataT& evasion)
{
    if (const auto* unit = FindUnit(evasion.EntityHandle)) ShowText(*unit, "Dodged", Jitter(0.2f), 25);
}

void HitVfxDispatcher::CheckForManaBurnVfx(const frames::ActionManaBurnEventDataT& burn)
{
    if (const auto* unit = FindUnit(burn.SourceEntityHandle))
        ShowText(*unit, Format("-{0:F1} Mana", burn.Amount), Jitter(0.1f) + Vec3{0, 0.3f, 0}, 25);
}

void HitVfxDispatcher::CheckForManaGainVfx(const frames::ActionManaGainSpecialEventDataT& gain)
{
    if (const auto* unit = FindUnit(gain.SourceEntityHandle))
        ShowText(*unit, Format("+{0} Mana", gain.Amount), Jitter(0.1f) + Vec3{0, 0.3f, 0}, 25);
}

void HitVfxDispatcher::HandleBuffer(const frames::ActionBufferedEventDataT& buffered)
{
    if (const auto* hero = dynamic_cast<HeroGameplayView*>(FindUnit(buffered.SourceEntityHandle)))
        ShowText(*hero, "Queued!", Vec3{0, 0.25f, 0}, 28);
}

void HitVfxDispatcher::HandleStun(const frames::UnitStunnedEventDataT& stun)
{
    const auto* unit = FindUnit(stun.EntityHandle);
    if (!unit) return;
    const std::string text =
        stun.Immune ? Translate("label_immune") : Translate("label_stunned") + Format(" {0:0.#}s", stun.Duration);
    ShowText(*unit, text, {0, unit->GetOverheadUIOffset() * 0.18f, 0}, 32);
}

// --- hits

void HitVfxDispatcher::CheckForHitVfx(const frames::UnitDamagedEventDataT& damage)
{
    UnitGameplayView* unit = FindUnit(damage.AttackedEntityHandle);
    if (!unit) return;
    const IEntityView* source = FindEntity(damage.AttackingEntityHandle);
    if (damage.ShowDamageText) PlayDamageText(source, *unit, damage);
    if (!damage.ShowHitVfx) return;

    const bool isHero = dynamic_cast<HeroGameplayView*>(unit) != nullptr;
    const HitVfxColorProfile& profile = CommonVfx().GetHitProfile(isHero, IsStrongAgainst(source, *unit));
    const auto last = _lastHitEventInfo.find(damage.AttackedEntityHandle);
    const bool isBusy =
        last != _lastHitEventInfo.end() && Clock::Seconds() - last->second.LastProcessedHitTimestamp < 0.4;
    if (isBusy && profile.EffectPriority < last->second.EffectPriority) return;
    PlayHitVfx(*unit, profile, damage.DamageImpactDirection);
}

void HitVfxDispatcher::PlayHitVfx(UnitGameplayView& unit, const HitVfxColorProfile& profile, Vec3 direction)
{
    _lastHitEventInfo[unit.EntityHandle()] = {Clock::Seconds(), profile.EffectPriority};
    The<VfxService>().Spawn(profile.ImpactVfx, Following(unit.GetTransformMarker(EntityMarkers::HitLocation)),
                            {.lifetime = 1,
                             .staticRot = Length(direction) < 0.1f ? Quat{} : Quat::LookRotation(direction),
                             .timeUpdateData = {TimeMode::ClientGameTick}});
    unit.MaterialController().PlayHitFlash(profile);
    unit.StartBack(Vec3{direction.x, 0, direction.z} * profile.PushBack);
    OnHitVfx::Fire(unit.EntityHandle(), profile);
}

// --- an enemy gets through

static Quat LookAgainst(Vec3 way)
{
    Vec3 nearest{1, 0, 0};
    for (const Vec3 direction : {Vec3{-1, 0, 0}, Vec3{0, 0, 1}, Vec3{0, 0, -1}})
        if (Dot(direction, way) > std::max(Dot(nearest, way), 0.0f)) nearest = direction;
    return Quat::LookRotation(-nearest);
}

void HitVfxDispatcher::OnPlayerDamage(const frames::PlayerDamageEventDataT& damage)
{
    const auto& view = The<SimViewService>();
    const LevelMapView* map = view.IsCatchingUp() ? nullptr : view.GetMapView();
    const sim::Path* path = map ? map->TryGetPathById(frames::Convert(damage.PathEnum)) : nullptr;
    if (!path) return;

    const auto portal = path->Data->PathPortalDamageVfx;
    const char* address = portal == data::PathPortalDamageVfx::Stairs   ? "vfx-portal_stairs_hit"
                          : portal == data::PathPortalDamageVfx::Center ? "vfx-portal_center_hit"
                                                                        : "vfx-portal_side_hit";
    const bool isCenter = portal == data::PathPortalDamageVfx::Center;
    The<VfxService>().Spawn(address, Fixed(path->Points.back()),
                            {.lifetime = 5, .staticRot = isCenter ? Quat{} : LookAgainst(path->GetFinalSegmentDir())});
}
} // namespace battle

#include "battle/hud/SelectedEntityGameplayHud.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoRules/LevelRules.h"
#include "KeltoRules/SkillData.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/EnemyTexts.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/EnemyPathVisuals.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/TileObjectViews.h"
#include "engine/assets/Template.h"
#include "engine/draw/Screen.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Engine.h"
#include "services/campaigns/EnemyUtility.h"
#include "services/heroes/Hero.h"
#include "services/heroes/TargetingService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/TooltipManager.h"

namespace battle
{
using namespace GameEvents;

REFLECT(SelectedEntityGameplayHudContentBase, ViewModel)
REFLECT(SelectedHeroGameplayHudContent, SelectedEntityGameplayHudContentBase, Field(_info))
REFLECT(SelectedEnemyGameplayHudContent, SelectedEntityGameplayHudContentBase, Prop(Portrait), Prop(EnemyName),
        Prop(Description), Prop(Level), Prop(BaseDamage), Prop(ElementIcon), Prop(ElementName), Prop(ClassName),
        Field(_elementTip), Field(_classTip), Field(_tips))
REFLECT(SelectedGadgetGameplayHudContent, SelectedEntityGameplayHudContentBase, Prop(Portrait), Prop(GadgetName),
        Prop(Description), Prop(AbilityName), Prop(AbilityDescription), Prop(AbilityIcon), Prop(Range))
REFLECT(SelectedRuneGameplayHudContent, SelectedEntityGameplayHudContentBase, Prop(Portrait), Prop(RuneName),
        Prop(Description))
REFLECT(SelectedEntityGameplayHud, engine::Component, Method(CloseSelection), Field(_contents), Field(_hiddenTags),
        Field(_selectionRing), Field(_aboveSidebar))
REFLECT(EnemySelectionUI, engine::Component)

// --- heroes

void SelectedHeroGameplayHudContent::OnCreated()
{
    ClientHeroProgressionStateChanged::RegisterListener<&SelectedHeroGameplayHudContent::OnHeroChanged>(this);
    ClientHeroBoostChanged::RegisterListener<&SelectedHeroGameplayHudContent::OnHeroChanged>(this);
    ClientActionSlotChangedBindingEvent::RegisterListener<&SelectedHeroGameplayHudContent::OnActionSlotChanged>(this);
}

bool SelectedHeroGameplayHudContent::Show(ISelectable& selected)
{
    _selectedHeroView = dynamic_cast<HeroGameplayView*>(&selected);
    Refresh();
    return static_cast<bool>(_selectedHeroView);
}

void SelectedHeroGameplayHudContent::Refresh()
{
    if (_selectedHeroView) _info->SetHeroInBattle(*_selectedHeroView.Get());
}

bool SelectedHeroGameplayHudContent::LeavesSidebar() const
{
    return _selectedHeroView && !_selectedHeroView->IsInPlay();
}

void SelectedHeroGameplayHudContent::OnHeroChanged(HeroGameplayView& hero)
{
    if (&hero == _selectedHeroView.Get()) Refresh();
}

// --- enemies

void SelectedEnemyGameplayHudContent::OnCreated()
{
    for (const auto& tip : _tips)
        if (tip) tip->Hide();
}

bool SelectedEnemyGameplayHudContent::Show(ISelectable& selected)
{
    const auto* enemy = dynamic_cast<const EnemyGameplayView*>(&selected);
    if (!enemy || !enemy->State().EnemyData) return false;
    ForceSetData(*enemy);
    const LevelMapView* map = Battle::View().GetMapView();
    if (const sim::Path* path = map ? map->TryGetPathById(enemy->State().PathId) : nullptr)
        ScheduleImmediatePathVisual(*path, enemy->State().Element,
                                    enemy->GetTransformMarker(data::EntityMarkers::Root));
    return true;
}

static void Explain(const Ref<HeroAbilityInfo>& tip, std::string icon, std::string title, std::string description)
{
    if (!tip) return;
    tip->SetIcon(std::move(icon));
    tip->SetTitle(std::move(title));
    tip->SetTrigger("");
    tip->SetDescription(std::move(description));
    tip->SetIsShown(true);
}

void SelectedEnemyGameplayHudContent::ForceSetData(const EnemyGameplayView& enemy)
{
    const EnemyState& state = enemy.State();
    const data::EnemyDataT& row = *state.EnemyData;
    const std::string tier = row.EnemyTier == data::EnemyTier::Boss    ? "boss"
                             : row.EnemyTier == data::EnemyTier::Elite ? "elite"
                                                                       : "minion";
    SetPortrait(EnemyUtility::GetIcon(row));
    SetEnemyName(Translate(row.Name));
    SetDescription(Translate(row.Description));
    SetLevel(Translate("Lvl.{0}", state.SpawnLevel));
    SetBaseDamage(Format("-{0}", sim::GetPlayerBaseDamage(row.EnemyTier)));
    SetElementIcon(Hero::GetAttributeIcon(state.Element));
    SetElementName(EnemyTexts::GetElementTitle(state.Element));
    SetClassName(Translate(tier + "_title"));

    _tipCount = 0;
    const auto addSkill = [&](const Text& title, const Text& description, const Text& icon) {
        if (!title.Str().empty()) AddTip(icon.Str(), Translate(title), Translate(description));
    };
    addSkill(row.AttackTitleId, row.AttackDescId, row.AttackIconAddress);
    addSkill(row.AbilTitleId, row.AbilDescId, row.AbilIconAddress);
    addSkill(row.PassiveTitleId, row.PassiveDescId, row.PassiveIconAddress);
    if (row.IsArmored) AddTip("icon-armor", Translate("title_armored"), Translate("desc_enemy_armored"));
    for (const std::string& id : {state.CreepBuffId1, state.CreepBuffId2})
        if (const data::CreepBuffDataT* buff = EnemyTexts::GetBuff(id))
            AddTip(buff->IconAddress.Str(), Translate(buff->PreviewName), Translate(buff->PreviewDesc));
    Explain(_elementTip, ElementIcon(), ElementName(), EnemyTexts::GetCounterTip(state.Element));
    Explain(_classTip, {}, ClassName(), Translate(tier + "_desc"));
    for (std::size_t i = _tipCount; i < _tips.size(); i++)
        if (_tips[i]) _tips[i]->Hide();
}

void SelectedEnemyGameplayHudContent::AddTip(std::string icon, std::string title, std::string description)
{
    if (_tipCount < _tips.size())
        Explain(_tips[_tipCount++], std::move(icon), std::move(title), std::move(description));
}

// --- gadgets and runes

bool SelectedGadgetGameplayHudContent::Show(ISelectable& selected)
{
    const auto* gadget = dynamic_cast<const GadgetView*>(&selected);
    const data::GadgetsDataT* row = gadget ? gadget->GadgetData() : nullptr;
    if (!row) return false;
    SetPortrait(row->BannerTextureAddress.Str());
    SetGadgetName(Translate(row->NameStringId));
    SetDescription(Translate(row->DescStringId));
    SetAbilityName(Translate(row->AbilNameStringId));
    SetAbilityDescription(Translate(row->AbilDescStringId));
    if (const sim::ActionData* action = gadget->ActionData()) SetAbilityIcon(action->Icon);
    if (const sim::GridRange* range = gadget->GetGridCoords())
        SetRange({range->GetCoordinates(), range->GetCoordinates()});
    return true;
}

bool SelectedRuneGameplayHudContent::Show(ISelectable& selected)
{
    const auto* rune = dynamic_cast<const RuneView*>(&selected);
    const data::RunesDataT* row = rune ? rune->RuneData() : nullptr;
    if (!row) return false;
    SetPortrait(row->IconAddress.Str());
    SetRuneName(Translate(row->TitleStringId));
    SetDescription(Translate(row->DescStringId));
    return true;
}

// --- the panel

void SelectedEntityGameplayHud::OnStarted()
{
    OnEntitySelectionChange::RegisterListener<&SelectedEntityGameplayHud::OnSelectionChanged>(this);
    OnEntityReSelect::RegisterListener<&SelectedEntityGameplayHud::OnReSelect>(this);
    ActionCamStateStartEvent::RegisterListener<&SelectedEntityGameplayHud::OnActionCamStarted>(this);
    ActionCamStateStopEvent::RegisterListener<&SelectedEntityGameplayHud::OnActionCamStopped>(this);
    if (_selectionRing) _ring = engine::Copy(*_selectionRing->Root())->Get<EnemySelectionUI>();
    if (_ring) _ring->Hide();
    ShowContent(nullptr);
}

void SelectedEntityGameplayHud::OnDestroyed()
{
    HideTagged(false);
    if (_ring) engine::Destroy(_ring->Host());
}

void SelectedEntityGameplayHud::OnSelectionChanged(ISelectable* selected)
{
    const SelectedEntityGameplayHudContentBase* shown = nullptr;
    for (const auto& content : _contents)
        if (!shown && selected && content && content->Show(*selected)) shown = content.Get();
    ShowContent(shown);
    const auto* view = dynamic_cast<const IEntityView*>(selected);
    if (!_ring) return;
    if (shown && view && view->IsInPlay())
        _ring->Play(view);
    else
        _ring->Hide();
}

void SelectedEntityGameplayHud::ShowContent(const SelectedEntityGameplayHudContentBase* shown)
{
    if (!shown) The<TooltipManager>().ClearTooltipIfChildIsTarget(Host());
    for (const auto& content : _contents)
        if (content) content->Host()->SetActive(content.Get() == shown);
    // While the battle plays itself, the button to take over stands in the sidebar's place.
    const bool playsItself = Battle::Game().GameStartedAsAuto();
    const bool leavesSidebar = shown && (shown->LeavesSidebar() || playsItself);
    Host()->Child(0)->SetActive(shown != nullptr);
    _lift = leavesSidebar ? _aboveSidebar : 0;
    _wideLift = playsItself ? _lift : 0;
    HideTagged(shown && !leavesSidebar);
    SelectedEntityHudGameplayChanged::Fire(leavesSidebar, shown != nullptr);
}

void SelectedEntityGameplayHud::OnLateFrame()
{
    const Vec2 screen = engine::Engine::Current()->Part<engine::Screen>().Size();
    Host()->Child(0)->SetAnchoredPosition({0, screen.x > screen.y ? _wideLift : _lift});
}

// Hides the panel, because the unit that acts may be right behind it.
void SelectedEntityGameplayHud::OnActionCamStarted(const std::vector<sim::EntityHandle>&)
{
    Host()->Child(0)->SetActive(false);
}

Task<> SelectedEntityGameplayHud::Return()
{
    co_await Delay(1); // meanwhile the unit that has acted is deselected
    if (Battle::InActionCamState()) co_return;
    const auto isShown = [](const auto& content) { return content && content->Host()->ActiveSelf(); };
    Host()->Child(0)->SetActive(std::ranges::any_of(_contents, isShown));
}

void SelectedEntityGameplayHud::HideTagged(bool areHidden)
{
    if (std::exchange(_hidesTagged, areHidden) == areHidden) return;
    for (const Tag tag : _hiddenTags)
        TagDisableRequest::Fire({tag}, this, areHidden ? TagRequest::NewHideRequest : TagRequest::CancelRequest);
}

void SelectedEntityGameplayHud::CloseSelection()
{
    The<EntityPickingService>().DeselectAny();
}

// --- the ring

void EnemySelectionUI::Play(const IEntityView* target)
{
    if (!target) return;
    _target = target;
    _entity = target->EntityHandle();
    Host()->SetActive(true);
    if (auto* animator = Host()->Get<engine::Animator>()) animator->Play("SelectionCircleIn");
    OnLateFrame();
}

void EnemySelectionUI::Hide()
{
    _target = nullptr;
    Host()->SetActive(false);
}

void EnemySelectionUI::OnLateFrame()
{
    const IEntityView* target = _target.Get();
    if (!target || target->EntityHandle() != _entity) return Hide(); // the unit has left, or its view was reused
    const auto* enemy = dynamic_cast<const EnemyGameplayView*>(target);
    const data::EnemyDataT* row = enemy ? enemy->State().EnemyData : nullptr;
    const bool flies = row && row->AirGroundType == data::AirGroundTypes::Aerial;
    Host()->SetPosition(target->GetPosition() + Vec3{0, flies ? 1.08f : 0.03f, 0});
}
} // namespace battle

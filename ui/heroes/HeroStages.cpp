#include "ui/heroes/HeroStages.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/visuals/HeroBarracksView.h"
#include "battle/visuals/VirtualCameras.h"
#include "engine/assets/Template.h"
#include "engine/effects/ParticleSystem.h"
#include "services/heroes/HeroLook.h"
#include "shell/ContentDownloadService.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/home/HomeStage.h"
#include <algorithm>
#include <set>

using namespace engine;

namespace heroes
{
Task<> PlayEffect(Ref<SceneObject> effect)
{
    if (!effect) co_return;
    effect->SetActive(false); // restarts the effect
    effect->SetActive(true);
    const auto isAlive = [&] {
        return std::ranges::any_of(effect->GetInChildren<ParticleSystem>(),
                                   [](const ParticleSystem* sparks) { return sparks->IsAlive(); });
    };
    do co_await NextFrame();
    while (effect && isAlive());
    if (effect) effect->SetActive(false);
}

HeroStages::~HeroStages()
{
    SetVisible(false);
    for (const auto& [backdrop, rig] : _rigs)
        if (rig) Destroy(rig->Host());
}

void HeroStages::SetVisible(bool isVisible)
{
    _isVisible = isVisible;
    if (!_rig) return;
    if (isVisible)
        _rig->Show();
    else
        _rig->Hide();
}

battle::HeroBarracksView* HeroStages::Figure() const
{
    const auto figures =
        _rig ? _rig->Host()->GetInChildren<battle::HeroBarracksView>() : std::vector<battle::HeroBarracksView*>();
    return figures.empty() ? nullptr : figures.back(); // a figure that is being destroyed comes first
}

void HeroStages::Celebrate(const char* progress)
{
    if (auto* figure = Figure()) figure->PlayLevelUpAnim();
    if (_rig) PlayEffect(_rig->Host()->FindChild(Format("Progress/{0}", progress))).Forget();
}

void HeroStages::EndCelebration()
{
    const SceneObject* effects = _rig ? _rig->Host()->FindChild("Progress") : nullptr;
    for (std::size_t i = 0; effects && i < effects->ChildCount(); i++) effects->Child(i)->SetActive(false);
}

static const data::factionDataT* FactionOf(const std::string& heroId)
{
    const auto* row = Row<SO_HeroData>(heroId);
    const auto* faction = row ? Row<SO_factionData>(row->FactionId) : nullptr;
    if (!row)
        Logger::Error("Invalid hero ID", Owner::Default, {{"heroId", heroId}});
    else if (!faction)
        Logger::Error("Invalid faction ID", Owner::Default, {{"factionId", row->FactionId.Str()}});
    return faction;
}

Task<> HeroStages::LoadFor(HeroRecords heroes, Ref<ScreenController> screen)
{
    const std::string group = screen->GetResourceGroup();
    std::set<std::string> backdrops;
    for (const HeroRecord& hero : heroes)
        if (const auto* faction = FactionOf(hero->HeroId)) backdrops.insert(faction->BackdropTemplate);
    if (!co_await The<ContentDownloadService>().DownloadDependencies(std::vector(backdrops.begin(), backdrops.end())))
        co_return;
    std::vector<Task<Share<Template>>> loads;
    for (const std::string& backdrop : backdrops) loads.push_back(LoadToGroup<Template>(backdrop, group));
    co_await WhenAll(loads);
}

Task<> HeroStages::DrawBeforehand(std::string heroId, int evolution, Ref<ScreenController> screen)
{
    const auto* row = Row<SO_HeroData>(heroId);
    return row ? home::HomeStage::DrawBeforehand(InEvolvedLook(row->AssetName, *row, evolution),
                                                 screen->GetResourceGroup())
               : DoneTask();
}

Task<> HeroStages::ShowHero(std::string heroId, int evolution, Ref<ScreenController> screen)
{
    const auto turn = _turns.Next();
    const std::string group = screen->GetResourceGroup();
    const auto* row = Row<SO_HeroData>(heroId);
    const auto* faction = FactionOf(heroId);
    if (!faction) co_return;
    Logger::Info("LoadAndInstantiateHero3DAssets", Owner::Default, {{"heroId", heroId}}, ReportingMethod::LocalOnly);
    const std::string backdrop = faction->BackdropTemplate;
    if (!_rigs[backdrop])
    {
        const auto model = co_await LoadToGroup<Template>(backdrop, group);
        if (!screen || !turn.IsLatest()) co_return;
        if (!model)
            co_return Logger::Error("Invalid faction backdrop_prefab address", Owner::Default, {{"address", backdrop}});
        SceneObject* stage = Copy(*model->Root());
        stage->SetActive(false);
        _rigs[backdrop] = &stage->Need<ModelViewerCameraController>();
        _rigs[backdrop]->SetParentScreen(screen.Get());
    }
    auto& stage = _rigs[backdrop]->Host()->Need<home::HomeStage>();
    co_await stage.ShowHero(InEvolvedLook(row->AssetName, *row, evolution), group);
    if (!screen || !turn.IsLatest()) co_return;
    const bool wasVisible = _isVisible;
    SetVisible(false);
    _rig = _rigs[backdrop];
    SetVisible(wasVisible);
    const auto* figure = Figure();
    _rig->ApplyOverrides(figure ? figure->Host()->Get<battle::VirtualCameraCollection>() : nullptr,
                         battle::VirtualCameraSetting::HeroViewer);
}
} // namespace heroes

#include "battle/visuals/EntityDependencyLoader.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/runtime/WaveSpawnAnalysis.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoRules/Equipment.h"
#include "KeltoRules/HeroUtility.h"
#include "battle/visuals/VfxService.h"
#include "engine/assets/Template.h"
#include "engine/draw/Sprite.h"
#include "services/heroes/HeroVarService.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/heroes/TargetingService.h"
#include "toolkit/ResourceCache.h"

namespace battle
{
using Loader = EntityDependencyLoader;
using Error = Loader::Error;
using LoadResult = Loader::LoadResult;
using enum Loader::Severity;

static constexpr std::string_view battleGroup = "main_combat";

// --- roots

static const IGameDataProvider& GameData()
{
    return The<GameDataService>();
}

static Task<LoadResult> CriticalError(std::string message, std::string id)
{
    LoadResult result;
    result.Errors.push_back({Major, std::move(message), {{"id", std::move(id)}}});
    return DoneTask(std::move(result));
}

static void AddSpecialActions(Loader::Addresses& scripts, const std::string& id)
{
    if (const auto* actions = Row<SO_SpecialActionsData>(id))
        for (const auto& action : *actions) scripts.push_back(action.ScriptAddress);
}

Task<LoadResult> Loader::LoadHero(sim::HeroSnapshot hero, std::string cacheGroup)
{
    const data::HeroDataT* row = Row<SO_HeroData>(hero.Id);
    if (!row) return CriticalError("That hero does not exist", hero.Id);
    const auto* skillRanks = Row<SO_HeroStatsSkillRankData>(hero.Id);
    if (!skillRanks) return CriticalError("That hero is missing skill rank data", hero.Id);

    Addresses scripts{row->AutoAttack};
    AddSpecialActions(scripts, hero.Id);
    for (const auto& rank : *skillRanks)
        scripts.insert(scripts.end(), {rank.AbilityDef, rank.Talent1Def, rank.Talent2Def});
    for (const Text& id : hero.Randomization.TraitIds)
        if (const auto* trait = Row<SO_TraitsData>(id))
            scripts.push_back(trait->ScriptId);
        else
            Logger::Error("Hero has traitId that doesn't exist in traits.csv", Owner::Tag10,
                          {{"traitId", id}, {"heroId", hero.Id}, {"heroUniqueId", hero.HeroUniqueId.ToText()}});
    for (const auto& set : sim::EquipmentUtility::GetSetBonusDataList(hero.EquipmentInfos, GameData(), true))
        if (const auto* data = Row<SO_EquipmentSets>(set.setId)) scripts.push_back(data->Ability);
    return LoadScriptingDependencies(hero.Id, std::move(cacheGroup), std::move(scripts), {});
}

Task<LoadResult> Loader::LoadEnemy(std::string enemyId, std::string cacheGroup)
{
    const data::EnemyDataT* row = Row<SO_EnemyData>(enemyId);
    if (!row) return CriticalError("That enemy does not exist", enemyId);
    Addresses scripts{row->AttackLogic};
    AddSpecialActions(scripts, enemyId);
    return LoadScriptingDependencies(enemyId, std::move(cacheGroup), std::move(scripts), {row->InnateStatusEffectId});
}

Task<LoadResult> Loader::LoadGadget(std::string gadgetId, std::string cacheGroup)
{
    const data::GadgetsDataT* row = Row<SO_GadgetsData>(gadgetId);
    if (!row) return CriticalError("That gadget does not exist", gadgetId);
    return LoadScriptingDependencies(gadgetId, std::move(cacheGroup), {row->ActiveSkill}, {});
}

Task<LoadResult> Loader::LoadRune(std::string runeId, std::string cacheGroup)
{
    const data::RunesDataT* row = Row<SO_RunesData>(runeId);
    if (!row) return CriticalError("That rune does not exist", runeId);
    return LoadScriptingDependencies(runeId, std::move(cacheGroup), {row->PassiveSkill}, {});
}

Task<LoadResult> Loader::LoadLevel(std::string levelId, std::string cacheGroup)
{
    const auto& abGameData = The<AbGameDataService>();
    const auto level = LevelUtility::GetGameplayLevelData(levelId, abGameData, true);
    if (!level) return CriticalError("That level does not exist", levelId);
    Addresses effects = WaveSpawnAnalysis::GetStatusEffectIdsToLoad(GameData(), abGameData, *level);
    effects.insert(effects.begin(), {level->LevelStatusEffect1(), level->LevelStatusEffect2()});
    return LoadScriptingDependencies(levelId, std::move(cacheGroup), {}, std::move(effects));
}

bool Loader::Check(const LoadResult& result)
{
    for (const Error& error : result.Errors)
    {
        Logger::Error(error.message, Owner::Tag10, error.data);
        if (error.severity == Major) return false;
    }
    return true;
}

// --- the walk from script to script

namespace
{
class Walk
{
  public:
    explicit Walk(std::string rootId) : _rootId(std::move(rootId)), _hero(Row<SO_HeroData>(_rootId)) {}

    LoadResult result;

    // Adds a script to the walk, which follows each one only once, however many others lead to it. A script that is
    // only named by a step of another one isn't required, so it may be missing.
    bool TrackScript(const std::string& address, bool isRequired = true)
    {
        if (address.empty() || _tracked.contains(address)) return true;
        const sim::SkillData* script = The<SkillDefinitionService>().GetSkillData(address);
        if (script)
        {
            _tracked.insert(address);
            _waiting.emplace_back(address, script);
        }
        else if (isRequired)
            result.Errors.push_back({Major, "Script Definition Missing", {{"address", address}}});
        return script;
    }

    void TrackPassiveOf(const data::StatusEffectsDataT* effect)
    {
        if (effect) TrackScript(effect->LinkedPassiveAddress);
    }

    bool IsDone() const { return _next == _waiting.size(); }

    // Fills `sprites` and `vfx` with what the next script needs.
    void ProcessNext();
    std::vector<std::string> sprites, vfx;

  private:
    void ResolveVariables(const sim::DependencyData& needs, PlaceSet<std::string>& effects,
                          PlaceSet<std::string>& ranges);
    void AddProjectile(const std::string& id);

    void AddVfx(const std::string& address)
    {
        if (!address.empty()) vfx.push_back(address);
    }

    const std::string _rootId;
    const data::HeroDataT* _hero; // null for other units
    std::set<std::string> _tracked;
    std::vector<std::pair<std::string, const sim::SkillData*>> _waiting;
    std::size_t _next = 0;
};

void Walk::ProcessNext()
{
    const auto [address, script] = _waiting[_next++];
    const sim::DependencyData& needs = script->DependencyData;
    result.ScriptAssets.emplace(address, script);
    PlaceSet<std::string> effects = needs.StaticStatusEffects;
    PlaceSet<std::string> ranges = needs.StaticRanges;
    if (_hero) ResolveVariables(needs, effects, ranges);

    for (const std::string& sprite : needs.Sprites)
        if (!sprite.empty()) sprites.push_back(sprite);
    for (const std::string& effect : needs.DirectVfx) AddVfx(effect);
    for (const std::string& id : effects)
    {
        const auto* effect = Row<SO_StatusEffectsData>(id);
        if (!effect)
        {
            result.Errors.push_back({Minor,
                                     "Status effect does not exist, but is referenced by script",
                                     {{"statusId", id}, {"scriptAddress", address}}});
            continue;
        }
        result.StatusEffectIds.insert(id);
        TrackPassiveOf(effect);
        AddVfx(effect->VfxAddress);
    }
    const auto& targeting = The<TargetingService>();
    for (const std::string& id : ranges)
        if (const auto* range = targeting.GetRange(id)) result.RangeAssets.emplace(id, range);
    for (const std::string& reference : needs.DirectScriptRefs) TrackScript(reference, false);
    for (const std::string& id : needs.ProjUsed) AddProjectile(id);
}

void Walk::AddProjectile(const std::string& id)
{
    result.ProjectileDefIds.insert(id);
    const auto* projectile = Row<SO_ProjectileData>(id);
    if (!projectile)
    {
        result.Errors.push_back({Minor, "Missing Projectile Def", {{"id", id}}});
        return;
    }
    for (const auto& address : {projectile->ImpactVfx, projectile->ProjectileVfx, projectile->TrailVfx})
        AddVfx(address);
}

// Finds the effects and ranges of all ranks that the hero can ever reach.
void Walk::ResolveVariables(const sim::DependencyData& needs, PlaceSet<std::string>& effects,
                            PlaceSet<std::string>& ranges)
{
    if (needs.StatusEffectVars.Empty() && needs.RangeVars.Empty()) return;
    const auto* service = ServicesManager::Get<HeroVarService>();
    const auto generated = service ? std::nullopt : HeroVarService::GenerateHeroVarData(_rootId, GameData());
    const sim::HeroVarData* values = service ? service->GetHeroVarData(_rootId) : generated ? &*generated : nullptr;
    if (!values)
    {
        result.Errors.push_back({Major, "Hero var data is missing", {{"heroId", _rootId}}});
        return;
    }
    const IGameDataProvider& gameData = GameData();
    const int star = _hero->NatStar;
    const int evolution = sim::HeroUtility::GetMaxEvolution(star, gameData);
    const int maxAscension = sim::HeroUtility::GetMaxAscension(star, evolution, gameData);
    const int maxSkill = sim::HeroUtility::GetMaxSkillRank(star, evolution, maxAscension, gameData);
    sim::HeroSnapshot hero{.Id = _rootId, .Level = 1, .Evo = 1};
    const auto resolve = [&](const std::string& name, PlaceSet<std::string>& found, const Error& otherwise) {
        for (hero.Ascension = 0; hero.Ascension <= maxAscension; hero.Ascension++)
            for (hero.Skill = 1; hero.Skill <= maxSkill; hero.Skill++)
                if (const auto value = values->TryGetStringVar(name, hero, hero.Skill, hero.Ascension))
                    found.Add(*value);
                else
                    return result.Errors.push_back(otherwise);
    };
    for (const std::string& name : needs.StatusEffectVars)
        resolve(name, effects, {Minor, "Could not resolve status effect var", {{"varName", name}, {"hero", _rootId}}});
    for (const std::string& name : needs.RangeVars)
        resolve(name, ranges,
                {Major,
                 name.empty() ? "Invalid range var used by hero" : "Could not resolve range var used by hero",
                 {{"varName", name}, {"heroId", _rootId}}});
}
} // namespace

static Task<> LoadVfx(std::string address, std::string cacheGroup)
{
    if (cacheGroup == battleGroup)
        The<VfxService>().LoadInBackground(std::move(address));
    else
        co_await The<ResourceCache>().LoadAssetToGroup<engine::Template>(std::move(address), std::move(cacheGroup));
}

Task<LoadResult> Loader::LoadScriptingDependencies(std::string rootId, std::string cacheGroup, Addresses scripts,
                                                   Addresses statusEffectIds)
{
    Walk walk(std::move(rootId));
    for (const std::string& address : scripts) walk.TrackScript(address);
    for (const std::string& id : statusEffectIds)
        if (!id.empty()) walk.TrackPassiveOf(Row<SO_StatusEffectsData>(id));
    while (!walk.IsDone())
    {
        walk.ProcessNext();
        for (const std::string& address : std::exchange(walk.sprites, {}))
            co_await The<ResourceCache>().LoadAssetToGroup<engine::Sprite>(address, cacheGroup);
        for (const std::string& address : std::exchange(walk.vfx, {})) co_await LoadVfx(address, cacheGroup);
    }
    co_return std::move(walk.result);
}
} // namespace battle

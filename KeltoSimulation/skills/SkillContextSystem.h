#pragma once
// Manages all skills of a battle, and the scripts that are running, each in a context of its own.
//
//     if (SkillContextBase* killer = skills.GetActiveContext(handle)) credit = killer->GetHostSkillSourceHandle();
//
// A skill's data can be looked up even after the skill is gone. A skill may have charges: uses that regenerate while
// its owner is in play.
#include "KeltoSimulation/HandleTable.h"
#include "KeltoSimulation/skills/SkillContext.h"
#include "KeltoSimulation/time/SimTimeSystem.h"

namespace data
{
struct TraitsDataT;
}

namespace sim
{
class RuneTileSkillContext;
class UnitPassiveSkillContext;

class SkillContextSystem : public ITimeStreamSubscriber, public HubListener
{
  public:
    explicit SkillContextSystem(ISimContext& context);

    // Registers a skill, until the host has left play and the skill's last script is over. Returns an unset handle if
    // the skill has no owner or source.
    SkillHandle RegisterSkill(ISkill& skill, EntityHandle host);
    void ForgetSkill(const ISkill& skill); // call this before the skill is destroyed

    EntityHandle GetSkillOwner(SkillHandle skill) const { return Known(skill).owner; }
    const SkillData& GetSkillData(SkillHandle skill) const { return *Known(skill).data; }
    ISkill* GetActiveSkill(SkillHandle skill) const;

    // Returns null if the skill isn't registered. The context ends the time stream when it expires.
    ActionContext* CreateActionContext(SkillHandle owner, TimeStreamHandle timeStream,
                                       ActionExecutionParams::CritMode crit);

    // These start a passive script, as a skill of its own. If it has no owner or source, they log an error and return
    // null.
    UnitPassiveSkillContext* StartPassive(const PassiveData& script, EntityHandle unit,
                                          const StatusEffectApplication* effect = nullptr,
                                          const data::TraitsDataT* trait = nullptr);
    RuneTileSkillContext* StartRune(const PassiveData& script, EntityHandle rune);
    void StartProjectileSkill(const PassiveData& script, SkillContextBase& from, ProjectileHandle projectile,
                              bool copyVariables);

    void ExpireContext(SkillContextHandle context); // even while it is running
    SkillContextBase* GetActiveContext(SkillContextHandle context) const;

    void SetChargeValue(SkillHandle skill, float value); // limited to the maximum
    void ChangeChargeCount(SkillHandle skill, int change) { SetChargeValue(skill, GetChargeCount(skill) + change); }
    float GetChargeCount(SkillHandle skill) const;
    float GetMaxCharges(SkillHandle skill) const;
    bool IsMaxCharges(SkillHandle skill) const { return GetChargeCount(skill) >= GetMaxCharges(skill); }

  private:
    struct Skill
    {
        ISkill* skill = nullptr; // null once it is no longer registered
        const SkillData* data = nullptr;
        EntityHandle host;
        EntityHandle owner;
        float charges = 0;
        int maxCharges = 0;
        float chargesPerSecond = 0;
        int contextCount = 0;
        bool isLeaving = false;
    };

    using Contexts = std::vector<SkillContextBase*>;

    template <class Context>
    Context& Take(Contexts& pool);
    template <class Context>
    Context* Register(Contexts& pool, const PassiveData& script, EntityHandle owner, EntityHandle source);
    SkillContextHandle Begin(SkillContextBase& context, SkillHandle skill);

    void ProcessTime(float dt) override;
    void Expire(SkillContextBase& context);
    const Skill& Known(SkillHandle skill) const;
    void UpdateChargeData(SkillHandle handle);
    float GetFloatDataValue(EntityHandle owner, const FloatData& data) const;

    void HandleEntityLeavingPlay(EntityHandle entity);
    void HandleHeroProgModified(HeroUnit& hero);
    void HandleRestart();

    ISimContext& _context;
    HandleIds<SkillHandle> _skillIds;
    HandleTable<SkillHandle, Skill> _skills;
    std::vector<SkillHandle> _registered;   // in the order of registration
    std::vector<SkillHandle> _regenerating; // the registered skills whose charges regenerate
    bool _someLeave = false;

    HandleIds<SkillContextHandle> _contextIds;
    HandleTable<SkillContextHandle, SkillContextBase*> _contexts;
    std::vector<std::unique_ptr<SkillContextBase>> _allContexts;
    Contexts _active;  // the oldest first
    Contexts _expired; // reused from the next tick on: until then, callers may still hold them
    Contexts _unusedActions;
    Contexts _unusedPassives;
    Contexts _unusedRunes;
    Contexts _unusedProjectiles;
};
} // namespace sim

#pragma once
// All skills of a battle, and their scripts that run now: each in a context of its own.
//
//     if (SkillContextBase* killer = skills.GetActiveContext(handle)) credit = killer->GetHostSkillSourceHandle();
//
// What is told of a skill stays true when it is over. A skill may have charges: uses that come back with time while its
// owner is in play.
#include "KeltoSimulation/HandleTable.h"
#include "KeltoSimulation/skills/SkillContext.h"
#include "KeltoSimulation/time/SimTimeSystem.h"

namespace sim
{
class SkillContextSystem : public ITimeStreamSubscriber, public HubListener
{
  public:
    explicit SkillContextSystem(ISimContext& context);

    // Until the host leaves play and its last script is over. Unset where the skill has no owner or source.
    SkillHandle RegisterSkill(ISkill& skill, EntityHandle host);
    void ForgetSkill(const ISkill& skill); // that goes away

    EntityHandle GetSkillOwner(SkillHandle skill) const { return Known(skill).owner; }
    const SkillData& GetSkillData(SkillHandle skill) const { return *Known(skill).data; }
    ISkill* GetActiveSkill(SkillHandle skill) const;

    // Nothing for a skill that isn't registered. The context ends the time stream when it expires.
    ActionContext* CreateActionContext(SkillHandle owner, TimeStreamHandle timeStream,
                                       ActionExecutionParams::CritMode crit);
    SkillContextBase* GetActiveContext(SkillContextHandle context) const;

    void SetChargeValue(SkillHandle skill, float value); // up to the maximum
    void ChangeChargeCount(SkillHandle skill, int change) { SetChargeValue(skill, GetChargeCount(skill) + change); }
    float GetChargeCount(SkillHandle skill) const;
    float GetMaxCharges(SkillHandle skill) const;
    bool IsMaxCharges(SkillHandle skill) const { return GetChargeCount(skill) >= GetMaxCharges(skill); }

    // A step needs a part of the battle that isn't there. Logged once for each.
    void ReportMissingPart(std::string_view part);

  private:
    struct Skill
    {
        ISkill* skill = nullptr; // while it is registered
        const SkillData* data = nullptr;
        EntityHandle host;
        EntityHandle owner;
        float charges = 0;
        int maxCharges = 0;
        float chargesPerSecond = 0;
        int contextCount = 0;
        bool isLeaving = false;
    };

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
    std::vector<SkillHandle> _registered;   // in their order
    std::vector<SkillHandle> _regenerating; // those of them whose charges come back
    bool _someLeave = false;

    HandleIds<SkillContextHandle> _contextIds;
    HandleTable<SkillContextHandle, SkillContextBase*> _contexts;
    std::vector<SkillContextBase*> _active; // the oldest first

    // One that has expired is used again from the next tick on: until then somebody may still hold it.
    std::vector<std::unique_ptr<ActionContext>> _actionContexts;
    std::vector<ActionContext*> _expired;
    std::vector<ActionContext*> _unused;

    std::vector<std::string> _missingParts;
};
} // namespace sim

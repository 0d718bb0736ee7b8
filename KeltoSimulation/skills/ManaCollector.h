#pragma once
// Collects the mana that a hero's ability costs. The hero gains it over time, with basic attacks and with each hit
// taken; a cast consumes all of it. Some abilities turn it into charges, and cast from those.
//
// Only heroes gain mana, and none while a timer is shown over them.
#include "KeltoRules/Events.h"
#include "KeltoRules/SkillData.h"
#include "KeltoSimulation/Forward.h"
#include "ZorvikCore/Numbers.h"

namespace sim
{
class ManaCollector : public HubListener
{
  public:
    // All arguments must outlive the collector.
    ManaCollector(ISimContext& context, const IAction& host, const ManaConfig& config);

    void Update(float dt);
    void Reset() { _curMana = 0; }

    void AddMana(float gain);
    void BurnMana(float amount);
    void ForceManaVal(float value) { _curMana = Max(0.0f, value); }
    void ForceManaPercent(float percent) { _curMana = static_cast<float>(GetManaReq()) * percent; }
    void ForceManaCapPercent(float percent) { _capPercent = percent; } // 0 removes the cap

    bool ManaReqsMet() const;
    int GetCurMana() const { return ToInteger(_curMana); }
    int GetManaReq() const;
    float GetPercentMana() const; // above 1 if the mana was set to more than is needed

  private:
    void Gain(float amount);
    void Consume();
    HeroUnit* GetHero() const;

    void HandleCast(SkillHandle skill, SkillContextHandle context);
    void HandleHealthChanged(EntityHandle unit, float previous);

    ISimContext& _context;
    const IAction& _host;
    const ManaConfig& _config;
    float _curMana = 0;
    float _capPercent = 0;
    SkillContextHandle _lastBasicAttack; // the last attack that gave mana
};
} // namespace sim

#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/simdefs.families"
#include "KeltoGameDataTypes/schema/simdefs_tables.h"

SO_SimDefs::SO_SimDefs(const data::SimDefsT& values)
    : COUNTER_STRONG_MULT(values.CounterStrongMult), COUNTER_WEAK_MULT(values.CounterWeakMult),
      ARMOR_DILUTION_VALUE(values.ArmorDilutionValue), STALL_DISTANCE(values.StallDistance),
      PATH_OFFSET_VARIANCE(values.PathOffsetVariance), HERO_REDEPLOY_COST_MULTIPLIER(values.HeroRedeployCostMult),
      PVP_HERO_REDEPLOY_COST_MULTIPLIER(values.PvpHeroRedeployCostMult),
      HERO_REDEPLOY_COST_MAX(values.HeroRedeployCostMax), HERO_DEPLOY_ACTION_DURATION(values.HeroDeployActionDuration),
      CURRENCY_PROJECTILE_DELAY(values.CurrencyProjectileDelay),
      CURRENCY_PROJECTILE_DURATION(values.CurrencyProjectileDuration),
      ACTION_CAM_MIN_SLO_DURATION(values.ActionCamMinSloDuration)
{
}

static data::SimDefsT ValuesOf(const std::string& file)
{
    data::SimDefsT values;
    flatbuffers::GetRoot<data::SimDefs>(file.data())->UnPackTo(&values);
    return values;
}

SO_SimDefs::SO_SimDefs(std::string&& file) : SO_SimDefs(ValuesOf(data::Checked<data::SimDefs>(file))) {}

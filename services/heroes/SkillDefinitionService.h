#pragma once
// Every ability script of the game data, by its address: a sim::SkillDefinitionLibrary for everybody. Battles share it.
#include "KeltoRules/SkillDefinitions.h"
#include "ZorvikCore/Services.h"

class SkillDefinitionService : public Service, public sim::SkillDefinitionLibrary
{
  public:
    using SkillDefinitionLibrary::SkillDefinitionLibrary;
};

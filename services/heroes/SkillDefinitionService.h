#pragma once
// Holds all ability scripts of the game data, by address, for menus and for what a battle shows. The simulation of a
// battle has a sim::SkillDefinitionLibrary of its own.
#include "KeltoRules/SkillDefinitions.h"
#include "ZorvikCore/Services.h"

class SkillDefinitionService : public Service, public sim::SkillDefinitionLibrary
{
  public:
    using SkillDefinitionLibrary::SkillDefinitionLibrary;
};

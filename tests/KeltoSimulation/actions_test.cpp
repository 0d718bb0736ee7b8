#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"

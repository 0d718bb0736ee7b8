#pragma once
// Declares a data set for each family of game data, such as `SO_HeroData`. Cheap to include: the members of the rows
// are in the headers of the schemas.
#include "KeltoGameDataTypes/runtime/DataSet.h"

#define DECLARE_FAMILY(Name, Set)                                                                                      \
    namespace data                                                                                                     \
    {                                                                                                                  \
    struct Name##T;                                                                                                    \
    }                                                                                                                  \
    using SO_##Name = data::Set<data::Name##T>;                                                                        \
    const data::Family& FamilyOf(const SO_##Name*);
#define KEYED(Name) DECLARE_FAMILY(Name, KeyedSet)
#define KEYED_LIST(Name) DECLARE_FAMILY(Name, KeyedListSet)
#define PLAIN(Name) DECLARE_FAMILY(Name, PlainSet)
// Declares a family whose file has its own root table. Its data set has its own class, built from the file's bytes.
#define OWN_ROOT(Name, Root)                                                                                           \
    class SO_##Name;                                                                                                   \
    const data::Family& FamilyOf(const SO_##Name*);

#include "KeltoGameDataTypes/schema/ailogic.families"
#include "KeltoGameDataTypes/schema/combat_objects.families"
#include "KeltoGameDataTypes/schema/currencies_loot.families"
#include "KeltoGameDataTypes/schema/enemies.families"
#include "KeltoGameDataTypes/schema/equipment.families"
#include "KeltoGameDataTypes/schema/events.families"
#include "KeltoGameDataTypes/schema/hero_variables.families"
#include "KeltoGameDataTypes/schema/heroes.families"
#include "KeltoGameDataTypes/schema/heroprogress.families"
#include "KeltoGameDataTypes/schema/herostats.families"
#include "KeltoGameDataTypes/schema/levels.families"
#include "KeltoGameDataTypes/schema/maps.families"
#include "KeltoGameDataTypes/schema/matches.families"
#include "KeltoGameDataTypes/schema/navigation.families"
#include "KeltoGameDataTypes/schema/presentation.families"
#include "KeltoGameDataTypes/schema/quests.families"
#include "KeltoGameDataTypes/schema/simdefs.families"
#include "KeltoGameDataTypes/schema/skillscripts.families"
#include "KeltoGameDataTypes/schema/social.families"
#include "KeltoGameDataTypes/schema/store.families"
#include "KeltoGameDataTypes/schema/strings.families"
#include "KeltoGameDataTypes/schema/timespans.families"
#include "KeltoGameDataTypes/schema/tuning.families"
#include "KeltoGameDataTypes/schema/tutorials.families"
#include "KeltoGameDataTypes/schema/waves.families"

#undef KEYED
#undef KEYED_LIST
#undef PLAIN
#undef OWN_ROOT
#undef DECLARE_FAMILY

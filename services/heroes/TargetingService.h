#pragma once
// The tiles that attacks and abilities reach, by the id of the range or as far as a hero has come.
//
//     const sim::GridRange* range = The<TargetingService>().TryGetRange("attack_range", *hero);
#include "KeltoRules/GridRanges.h"
#include "ZorvikCore/Services.h"

struct HeroInstance;

class TargetingService : public Service, public sim::GridRangeLibrary
{
  public:
    using GridRangeLibrary::GridRangeLibrary;
    using GridRangeLibrary::TryGetRange;

    // The range that one of the hero's variables names.
    const sim::GridRange* TryGetRange(std::string_view variable, const HeroInstance& hero, int skillRank = -1,
                                      int ascension = -1) const;
};

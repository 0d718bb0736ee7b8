#pragma once
// Finds the tiles that attacks and abilities reach, by a range's id or a hero's variable.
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

    // Returns the range that one of the hero's variables names.
    const sim::GridRange* TryGetRange(std::string_view variable, const HeroInstance& hero, int skillRank = -1,
                                      int ascension = -1) const;
};

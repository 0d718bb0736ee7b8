#pragma once
// Areas that watch who is inside, for a while. They tell by events, with the number that the area has from its
// creation.
//
//     _area = affectors.CreateAABBAffector(*tile, {1.1f, 1.1f});           // until it is destroyed
#include "KeltoRules/Handles.h"
#include "KeltoRules/Positions.h"
#include "KeltoSimulation/Forward.h"

namespace sim
{
class AffectorSystem
{
  public:
    explicit AffectorSystem(ISimContext& context);

    // The place must outlive the area.
    std::uint32_t CreateAABBAffector(const IHasPosition& place, Vec2 size, float duration = -1,
                                     TimeStreamHandle stream = {});
    void Destroy(std::uint32_t affector);
    void DestroyAllAffectors();
};
} // namespace sim

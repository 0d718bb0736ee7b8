#pragma once
// Areas that track which units are inside. On each tick they fire events for units that entered or left, and at
// intervals for all units inside. Events name the area by the id that Create returned.
//
//     const auto fire = affectors.Create({3, 4}, AffectorCircle{2}, 5, stream);          // for 5 seconds
//     affectors.AddFiltering(fire, caster, step.TargetingFilterData);                    // else it sees all units
//     affectors.SetInterval(fire, 0.5f);
//
// An area doesn't move. Listeners may end any area, even the one whose event they are handling. Ids of areas that are
// gone are ignored, and never reused.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/Handles.h"
#include "KeltoRules/SkillSteps.h"
#include "KeltoSimulation/Forward.h"
#include <memory>
#include <optional>
#include <variant>

namespace sim
{
class GridRange;

struct AffectorCircle
{
    float radius;
};

struct AffectorBox
{
    Vec2 size;
};

struct AffectorGrid
{
    const GridRange* range;
    data::Facing facing = data::Facing::NONE; // the direction of the range
};

using AffectorShape = std::variant<AffectorCircle, AffectorBox, AffectorGrid>;

class AffectorSystem
{
  public:
    explicit AffectorSystem(ISimContext& context);
    ~AffectorSystem();

    // The center is x and z of the world. Unless the duration is above 0, the area stays until it is ended.
    std::uint32_t Create(Vec2 center, const AffectorShape& shape, float duration = -1, TimeStreamHandle stream = {});

    // Makes the area ignore units that a skill of the host can't target, and keep only the best of the others. The
    // filters must outlive the area, as those of the game data do.
    void AddFiltering(std::uint32_t affector, EntityHandle host, const TargetFiltersData& filters,
                      const SkillContextBase* context = nullptr);
    void SetInterval(std::uint32_t affector, float seconds);
    void AddVisual(std::uint32_t affector, const std::string& vfxAddress); // does nothing for an empty address

    std::optional<Vec2> GetAffectorPos(std::uint32_t affector) const;

    void Expire(std::uint32_t affector);  // fires exit events for the units inside, then AffectorExpireEvent
    void Destroy(std::uint32_t affector); // fires no events
    void DestroyAllAffectors();

  private:
    class Affector;
    Affector* Find(std::uint32_t affector) const;

    ISimContext& _context;
    std::uint32_t _nextId = 1;
    std::vector<std::unique_ptr<Affector>> _affectors;
    std::vector<Affector*> _active; // the oldest first
    std::vector<Affector*> _unused;
};
} // namespace sim

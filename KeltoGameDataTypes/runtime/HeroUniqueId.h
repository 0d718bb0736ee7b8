#pragma once
// The id that the game server gave to one of the player's heroes. Ids of rows in the hero table contain
// "_" and are refused, so the two kinds can't be mixed up.
//
//     HeroUniqueId id(reply.HeroUniqueId);        // throws std::invalid_argument for "hero_fire_mage"
//     request.HeroUniqueId = id.ToText();
//
// An id without a text isn't equal to one with an empty text; neither is valid.
#include "ZorvikCore/Text.h"
#include <functional>
#include <vector>

class HeroUniqueId
{
  public:
    HeroUniqueId() = default;
    explicit HeroUniqueId(Text id);

    bool IsValid() const { return !_id.Str().empty(); }
    const Text& ToText() const { return _id; }

    // Returns false and leaves `id` unchanged if the constructor would refuse the text.
    static bool FromText(std::string_view text, HeroUniqueId& id);

    static std::vector<HeroUniqueId> CreateList(const std::vector<Text>& texts);
    static std::vector<Text> CreateStringList(const std::vector<HeroUniqueId>& ids);

    friend bool operator==(const HeroUniqueId&, const HeroUniqueId&) = default;

  private:
    Text _id;
};

template <>
struct std::hash<HeroUniqueId>
{
    std::size_t operator()(const HeroUniqueId& id) const { return std::hash<std::string>{}(id.ToText()); }
};

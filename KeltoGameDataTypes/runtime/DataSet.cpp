#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include <algorithm>

namespace data
{
int FamilyFile::Find(std::string_view key) const
{
    const auto found = std::lower_bound(_keys.begin(), _keys.end(), key);
    return found != _keys.end() && *found == key ? static_cast<int>(found - _keys.begin()) : -1;
}

static std::vector<Family>& Families()
{
    static std::vector<Family> families;
    return families;
}

FamilyEntry::FamilyEntry(Family family)
{
    auto& families = Families();
    const auto place = std::lower_bound(families.begin(), families.end(), family.name,
                                        [](const Family& other, std::string_view name) { return other.name < name; });
    families.insert(place, family);
}

const std::vector<Family>& AllFamilies()
{
    return Families();
}
} // namespace data

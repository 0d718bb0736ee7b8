#include "KeltoGameDataTypes/runtime/DataSetImpl.h"

namespace data
{
static std::vector<const Family*>& Families()
{
    static std::vector<const Family*> families;
    return families;
}

FamilyEntry::FamilyEntry(const Family& family)
{
    auto& families = Families();
    const auto place = std::lower_bound(families.begin(), families.end(), family.name,
                                        [](const Family* other, std::string_view name) { return other->name < name; });
    families.insert(place, &family);
}

const std::vector<const Family*>& AllFamilies()
{
    return Families();
}
} // namespace data

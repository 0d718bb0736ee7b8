#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include <stdexcept>

static bool ResemblesDataId(std::string_view text)
{
    return text.find('_') != std::string::npos;
}

HeroUniqueId::HeroUniqueId(Text id) : _id(std::move(id))
{
    if (ResemblesDataId(_id.Str())) throw std::invalid_argument("Invalid HeroUniqueId, resembles ID from heroes.csv");
}

bool HeroUniqueId::FromText(std::string_view text, HeroUniqueId& id)
{
    if (ResemblesDataId(text)) return false;
    id._id.Assign(text);
    return true;
}

std::vector<HeroUniqueId> HeroUniqueId::CreateList(const std::vector<Text>& texts)
{
    return {texts.begin(), texts.end()};
}

std::vector<Text> HeroUniqueId::CreateStringList(const std::vector<HeroUniqueId>& ids)
{
    std::vector<Text> texts;
    for (const HeroUniqueId& id : ids) texts.push_back(id._id);
    return texts;
}

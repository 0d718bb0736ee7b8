#include "engine/draw/Edges.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/StandardParser.h"

namespace engine
{
std::string Edges::ToText() const
{
    return Format("{0}, {1}, {2}, {3}", left, top, right, bottom);
}

bool Edges::FromText(const std::string& text, Edges& edges)
{
    float numbers[4];
    std::size_t count = 0;
    for (std::size_t start = 0; start <= text.size(); count++)
    {
        const std::size_t end = std::min(text.find(',', start), text.size());
        if (count == 4 || !StandardParser::ParseFloat(text.substr(start, end - start), numbers[count])) return false;
        start = end + 1;
    }
    if (count == 1) numbers[1] = numbers[2] = numbers[3] = numbers[0];
    if (count != 1 && count != 4) return false;
    edges = {numbers[0], numbers[1], numbers[2], numbers[3]};
    return true;
}
} // namespace engine

#pragma once
// Lists of records, as replies of the game server bring them.
#include <memory>
#include <vector>

namespace net
{
template <class T>
using Records = std::vector<std::shared_ptr<T>>;
}

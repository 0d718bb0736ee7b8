#pragma once
// Lists of records, as in the game server's replies.
#include <memory>
#include <vector>

namespace net
{
template <class T>
using Records = std::vector<std::shared_ptr<T>>;
}

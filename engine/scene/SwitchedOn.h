#pragma once
// The enabled components of a kind, in the order in which they were enabled. Components add themselves in OnEnabled.
#include "engine/scene/Component.h"
#include <algorithm>

namespace engine
{
template <class T>
class SwitchedOn
{
  public:
    void Add(T& component)
    {
        if (_list.size() == _list.capacity()) Now(); // drops disabled ones, in case nobody calls Now for a long time
        if (std::find(_list.begin(), _list.end(), Ref<T>(&component)) == _list.end()) _list.emplace_back(&component);
    }

    const std::vector<Ref<T>>& Now()
    {
        std::erase_if(_list, [](const Ref<T>& c) { return !c || !c->IsActiveAndEnabled(); });
        return _list;
    }

  private:
    std::vector<Ref<T>> _list;
};
} // namespace engine

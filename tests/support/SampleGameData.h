#pragma once
// The built sample world for tests of rules: families are loaded on first use.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include <fstream>
#include <map>

class SampleGameData : public IGameDataProvider
{
  private:
    const void* Find(const data::Family& family, bool) const override
    {
        auto& set = _sets[&family];
        if (!set)
        {
            std::ifstream file(GameDataFolders::BesideProgram() / (std::string(family.name) + ".bin"),
                               std::ios::binary);
            set = family.load({std::istreambuf_iterator<char>(file), {}});
        }
        return set.get();
    }

    mutable std::map<const data::Family*, std::shared_ptr<void>> _sets;
};

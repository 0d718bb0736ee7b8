#pragma once
// The game data of one server: data sets belong to a single thread. A family is loaded on first use.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include <fstream>
#include <map>

class ServerGameData : public IGameDataProvider
{
  public:
    explicit ServerGameData(std::filesystem::path folder = GameDataFolders::BesideProgram())
        : _folder(std::move(folder))
    {
    }

  private:
    const void* Find(const data::Family& family, bool) const override
    {
        auto& set = _sets[&family];
        if (!set)
        {
            std::ifstream file(_folder / (std::string(family.name) + ".bin"), std::ios::binary);
            set = family.load({std::istreambuf_iterator<char>(file), {}});
        }
        return set.get();
    }

    std::filesystem::path _folder;
    mutable std::map<const data::Family*, std::shared_ptr<void>> _sets;
};

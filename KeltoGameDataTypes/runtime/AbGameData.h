#pragma once
// Some rows have variants: each is for an A/B group of players ("AbTestType"), or the default for all others.
//
//     const data::LevelDataT* level = abGameData->GetItem<SO_LevelData>(id);            // null if there is none
//     for (const data::CampaignLevelsDataT* step : abGameData->GetItemList<SO_CampaignLevelsData>(campaign)) ...
//
// If several of the player's groups have a variant, the first group counts. Every call chooses again, so a change of
// the player's groups takes effect at once; the rows themselves keep their addresses. Include the headers of the rows'
// schemas.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include <algorithm>
#include <map>

using AbTests = std::vector<data::AbTestTypes>;

// Interface of the object that knows the player's groups.
class IHasAbDataConfig
{
  public:
    virtual ~IHasAbDataConfig() = default;
    virtual const AbTests& GetActiveNonDefaultTestTypes() const = 0;
};

struct AbDataUtility
{
    template <class Rows>
    static data::AbTestTypes ChooseVariant(const Rows& rows, const AbTests& tests)
    {
        for (const auto test : tests)
            if (test != data::AbTestTypes::DefaultData &&
                std::any_of(rows.begin(), rows.end(), [&](const auto& row) { return row.AbTestType == test; }))
                return test;
        return data::AbTestTypes::DefaultData;
    }

    template <class Rows>
    static const typename Rows::value_type* GetItem(const Rows& rows, const AbTests& tests)
    {
        const auto variant = ChooseVariant(rows, tests);
        const auto row = std::find_if(rows.begin(), rows.end(), [&](const auto& r) { return r.AbTestType == variant; });
        return row == rows.end() ? nullptr : &*row;
    }

    template <class Rows>
    static std::vector<const typename Rows::value_type*> GetItems(const Rows& rows, const AbTests& tests)
    {
        const auto variant = ChooseVariant(rows, tests);
        std::vector<const typename Rows::value_type*> items;
        for (const auto& row : rows)
            if (row.AbTestType == variant) items.push_back(&row);
        return items;
    }
};

// Chooses rows from data sets by the player's groups. Both must outlive the provider.
class AbGameDataProvider
{
  public:
    template <class Set>
    using Row = const typename Set::ItemType::value_type*;
    template <class Set>
    using Rows = std::vector<Row<Set>>;

    AbGameDataProvider(const IGameDataProvider& gameData, const IHasAbDataConfig& config)
        : _gameData(gameData), _config(config)
    {
    }

    // Returns the row of a key, in this player's variant.
    template <class Set>
    Row<Set> GetItem(std::string_view id, bool logError = true) const
    {
        const Set* data = Resource<Set>();
        const auto* variants = data ? data->GetItem(id) : nullptr;
        if (!variants) return nullptr;
        const auto* row = AbDataUtility::GetItem(*variants, Tests());
        if (!row && logError) Report("GameData item does not exist", RowType<Set>(), id);
        return row;
    }

    // Returns all rows of a key that are meant for this player.
    template <class Set>
    Rows<Set> GetItemList(std::string_view id, bool logError = true) const
    {
        const Set* data = Resource<Set>();
        const auto* variants = data ? data->GetItem(id) : nullptr;
        if (!variants) return {};
        auto rows = AbDataUtility::GetItems(*variants, Tests());
        if (rows.empty() && logError) Report("GameData item does not exist", RowType<Set>(), id);
        return rows;
    }

    // Returns the rows of all keys that have one for this player.
    template <class Set>
    std::map<std::string_view, Row<Set>> GetDictionary() const
    {
        std::map<std::string_view, Row<Set>> all;
        if (const Set* data = Resource<Set>())
            for (const auto key : data->GetKeys())
                if (const auto* row = AbDataUtility::GetItem(*data->GetItem(key), Tests())) all.emplace(key, row);
        return all;
    }

    template <class Set>
    std::map<std::string_view, Rows<Set>> GetDictionaryList() const
    {
        std::map<std::string_view, Rows<Set>> all;
        if (const Set* data = Resource<Set>())
            for (const auto key : data->GetKeys())
                if (auto rows = AbDataUtility::GetItems(*data->GetItem(key), Tests()); !rows.empty())
                    all.emplace(key, std::move(rows));
        return all;
    }

    // Returns this player's rows of a family without keys.
    template <class Set>
    std::vector<const typename Set::value_type*> GetNonKeyedItemList(bool logError = true) const
    {
        const Set* data = Resource<Set>();
        if (!data) return {};
        auto rows = AbDataUtility::GetItems(*data, Tests());
        if (rows.empty() && logError) Report("GameData items do not exist", RowType<Set>());
        return rows;
    }

  private:
    template <class Set>
    const Set* Resource() const
    {
        const Set* data = _gameData.GetResource<Set>();
        if (!data) Report("Game data resource not found!", "SO_" + RowType<Set>());
        return data;
    }

    template <class Set>
    static std::string RowType()
    {
        return std::string(FamilyOf(static_cast<const Set*>(nullptr)).name);
    }

    static void Report(std::string_view message, const std::string& type, std::optional<std::string_view> id = {});
    const AbTests& Tests() const { return _config.GetActiveNonDefaultTestTypes(); }

    const IGameDataProvider& _gameData;
    const IHasAbDataConfig& _config;
};

// Chooses the variants that the client shows.
class AbGameDataService : public Service, public IHasAbDataConfig, public AbGameDataProvider
{
  public:
    explicit AbGameDataService(const IGameDataProvider& gameData) : AbGameDataProvider(gameData, *this) {}

    // Called by the object that knows the player's groups. Without one, or once it is destroyed, the player is in none.
    void SetAbTests(IHasAbDataConfig* abTests) { _abTests = abTests; }
    const AbTests& GetActiveNonDefaultTestTypes() const override;

  private:
    Ref<IHasAbDataConfig> _abTests;
};

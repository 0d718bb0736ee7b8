#pragma once
// Translated texts about enemies.
#include "KeltoGameDataTypes/Enums.h"
#include <string>
#include <string_view>

namespace data
{
struct CreepBuffDataT;
struct EnemyDataT;
} // namespace data

namespace battle
{
struct EnemyTexts
{
    // Return the name or description of the enemy, followed by that of its buff.
    static std::string GetEnemyNameWithBuffInfo(const data::EnemyDataT& enemy, const data::CreepBuffDataT* buff);
    static std::string GetEnemyDescWithBuffInfo(const data::EnemyDataT& enemy, const data::CreepBuffDataT* buff);

    static std::string GetElementTitle(data::ElementSystemTypes element);

    // Returns a text such as "Strong against it: fire", or an empty one if no element is.
    static std::string GetCounterTip(data::ElementSystemTypes element);
    static std::string_view GetCounterTextId(data::ElementSystemTypes counter);

    static const data::CreepBuffDataT* GetBuff(std::string_view id);
};
} // namespace battle

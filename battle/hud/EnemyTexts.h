#pragma once
// What players read about enemies, translated.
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
    // The name or description of the enemy, with that of his buff behind it.
    static std::string GetEnemyNameWithBuffInfo(const data::EnemyDataT& enemy, const data::CreepBuffDataT* buff);
    static std::string GetEnemyDescWithBuffInfo(const data::EnemyDataT& enemy, const data::CreepBuffDataT* buff);

    static std::string GetElementTitle(data::ElementSystemTypes element);

    // "Strong against it: fire"; empty if no element is.
    static std::string GetCounterTip(data::ElementSystemTypes element);
    static std::string_view GetCounterTextId(data::ElementSystemTypes counter);

    static const data::CreepBuffDataT* GetBuff(std::string_view id);
};
} // namespace battle

#pragma once
// Finds and loads the icons of enemies.
//
//     avatar.SetSprite(co_await EnemyUtility::LoadEnemyIcon(*enemy));
#include "ZorvikCore/Flow.h"
#include <memory>
#include <string>

namespace data
{
struct EnemyDataT;
}

namespace engine
{
class Sprite;
}

struct EnemyUtility
{
    static std::string GetIcon(const data::EnemyDataT& enemy); // its address, for templates and view models
    static Task<std::shared_ptr<const engine::Sprite>> LoadEnemyIcon(const data::EnemyDataT& enemy);
};

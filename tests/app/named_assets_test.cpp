// Whoever adds a row of game data learns which pictures and models are still to be drawn.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "engine/assets/Template.h"
#include "engine/draw/Sprite.h"
#include "tests/support/SampleGameTest.h"

namespace
{
class NamedAssets : public SampleGame
{
  protected:
    template <class Asset>
    void Expect(std::string_view row, const Text& address)
    {
        if (!address.Str().empty())
            EXPECT_TRUE(assets.template LoadNow<Asset>(address.Str())) << row << " names " << address.Str();
    }
};
} // namespace

TEST_F(NamedAssets, OfHeroesAndEnemiesAreThere)
{
    for (const std::string_view id : AllRows<SO_HeroData>()->GetKeys())
    {
        const auto& hero = *Row<SO_HeroData>(id);
        Expect<engine::Sprite>(id, hero.IconAddress);
        Expect<engine::Template>(id, hero.AssetName);
    }
    for (const std::string_view id : AllRows<SO_EnemyData>()->GetKeys())
    {
        const auto& enemy = *Row<SO_EnemyData>(id);
        Expect<engine::Template>(id, enemy.AssetName);
        for (const Text& icon : {enemy.AttackIconAddress, enemy.AbilIconAddress, enemy.PassiveIconAddress})
            Expect<engine::Sprite>(id, icon);
    }
}

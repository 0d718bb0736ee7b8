#include "battle/above/IBattleScreens.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/DefeatDialog.h"
#include "battle/hud/GameplayDebugMenu.h"
#include "battle/hud/UnitHUDService.h"
#include "battle/hud/VictoryDialog.h"
#include "services/GameService.h"

namespace battle
{
// Shows the dialogs that a battle requests, and gives its units their bars.
class BattleScreens : public GameService, public IBattleScreens
{
  public:
    BattleScreens()
    {
        ServicesManager::Share<IBattleScreens>(this);
        GameEvents::OnBattleSetUp::RegisterListener<&BattleScreens::OnBattleSetUp>(this);
        GameEvents::OnBattleCleanup::RegisterListener<&BattleScreens::OnBattleCleanup>(this);
    }

    void OnDestroy() override { OnBattleCleanup(); }

    Task<> ShowVictory(VictoryData data) override { return VictoryDialog::Show(std::move(data)); }
    Task<> ShowDefeat(DefeatData data) override { return DefeatDialog::Show(std::move(data)); }
    Task<> ShowDebugMenu() override { return GameplayDebugMenu::Show(); }

  private:
    void OnBattleSetUp(engine::SceneObject& level)
    {
        auto* unused = level.AddChild(Make<engine::SceneObject>("VFX"));
        ServicesManager::Set<UnitHUDService>(Make<UnitHUDService>(unused));
    }

    void OnBattleCleanup() { ServicesManager::Delete<UnitHUDService>(); }
};

static const MadeForPlayer<BattleScreens> screens;
} // namespace battle

#include "game/meta/loadout/TowerTrackDestination.h"

#include "engine/types/Type.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/view/ui/TowerUpgradeTrackWindow.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace Entities::Loadout {

using Orvo::Core::AGame;

Engine::Task<> TowerUpgradeTrackNavigationDestination::Navigate() {
    auto* loadout = AGame::Service<LoadoutManager>();
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    if (!loadout || !windows) co_return;
    for (Level::ATowerDefinition* tower : loadout->AllUnlockedTowers()) {
        if (tower->IsAtMaxLoadoutLevel()) continue;
        CloseWindows();
        windows->OpenWindowOnRoot(_windowDefinition.Get(), Level::TowerUpgradeTrackWindowContext{tower});
        co_return;
    }
}

void TowerUpgradeTrackNavigationDestination::Describe(Engine::TypeBuilder<TowerUpgradeTrackNavigationDestination>& type) {
    type.Base<ANavigationDestination>();
    type.Field<&TowerUpgradeTrackNavigationDestination::_windowDefinition>();
    type.Saved("_WindowDefinition", &TowerUpgradeTrackNavigationDestination::_windowDefinition);
}
static const Engine::Described<TowerUpgradeTrackNavigationDestination> described;

}  // namespace Entities::Loadout

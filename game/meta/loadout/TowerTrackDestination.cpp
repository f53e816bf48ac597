/*
 * Implements a navigation target that looks for a tower to upgrade and opens a configured window
 * for it. Navigate gets the loadout and window services, walks through the unlocked towers in the
 * order the loadout returns them, and stops at the first one below its maximum level.
 */
#include "engine/types/Type.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/NavigationDestinations.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/view/ui/TowerUpgradeTrackWindow.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace Entities::Loadout {

using Orvo::Core::AGame;

// Opens the window with all levels of the first tower that can still be upgraded.
class TowerUpgradeTrackNavigationDestination : public Global::ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackNavigationDestination>& type) {
        type.Base<ANavigationDestination>();
        type.Field<&TowerUpgradeTrackNavigationDestination::_windowDefinition>().Needed();
        type.Saved("_WindowDefinition", &TowerUpgradeTrackNavigationDestination::_windowDefinition);
    }
    bool IsValid() const override { return static_cast<bool>(_windowDefinition); }
    Engine::Task<> Navigate() override {
        auto* loadout = AGame::Service<LoadoutManager>();
        auto* windows = AGame::Service<Orvo::View::WindowManager>();
        // Without either service, navigation ends quietly and changes nothing on screen.
        if (!loadout || !windows) co_return;
        for (Level::ATowerDefinition* tower : loadout->AllUnlockedTowers()) {
            if (tower->IsAtMaxLoadoutLevel()) continue;
            // Closes the other windows only once a tower is found. If all unlocked towers are at
            // their maximum level, the open windows stay as they are.
            CloseWindows();
            windows->OpenWindowOnRoot(_windowDefinition.Get(), Level::TowerUpgradeTrackWindowContext{tower});
            co_return;
        }
    }

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;  // the window to open
};

}  // namespace Entities::Loadout

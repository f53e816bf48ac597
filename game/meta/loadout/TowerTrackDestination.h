#pragma once

#include "game/startup/NavigationDestinations.h"

namespace Entities::Loadout {

// Opens the window with all levels of the first tower that can still be upgraded.
class TowerUpgradeTrackNavigationDestination : public Global::ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackNavigationDestination>& type);
    bool IsValid() const override { return static_cast<bool>(_windowDefinition); }
    Engine::Task<> Navigate() override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
};

}  // namespace Entities::Loadout

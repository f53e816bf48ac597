#pragma once

#include "game/startup/NavigationDestinations.h"

namespace Entities::Loadout {

// To what the levels bring of the first tower that can still grow.
class TowerUpgradeTrackNavigationDestination : public Global::ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackNavigationDestination>& type);
    bool IsValid() const override { return static_cast<bool>(_windowDefinition); }
    Engine::Task<> Navigate() override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
};

}  // namespace Entities::Loadout

#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/level/towers/ILoadout.h"

namespace Entities::Level {

// Every tower that the player has, at its first level. It serves until he can choose and improve them between levels.
class PlainLoadout : public Orvo::Loader::ALoadableServiceManager<ILoadout>, public ILoadout {
public:
    static void Describe(Engine::TypeBuilder<PlainLoadout>& type);

    std::vector<ATowerDefinition*> AllUnlockedTowers() const override;
    bool IsEquipped(const ATowerDefinition& tower) const override;
    ATowerDefinition* HeroTower() const override;
    bool UpgradeTower(ATowerDefinition&) override { return false; }
    Engine::Signal<ATowerDefinition&>& TowerUpgradedSignal() override { return _towerUpgraded; }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    Engine::Signal<ATowerDefinition&> _towerUpgraded;
};

}  // namespace Entities::Level

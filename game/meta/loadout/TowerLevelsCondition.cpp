#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/progression/TowerUpgradePricing.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace Entities::Loadout {

// Counts the upgrades that the player's towers can still get, and compares the number with the value in the data. For each tower, counts up to the
// first upgrade that costs more than the reward of _nights victories.
class TowerLevelsCondition : public Orvo::Conditions::AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<TowerLevelsCondition>& type) {
        type.SaveName("TowerLevelsCondition").Base<Orvo::Conditions::AIntCondition>().Field<&TowerLevelsCondition::_nights>().AtLeast(0);
    }

protected:
    std::optional<int> TryGetValue() const override {
        auto* loadout = Orvo::Core::AGame::Service<LoadoutManager>();
        if (!loadout) return {};
        int levels = 0;
        for (const ATowerDefinition* tower : loadout->AllUnlockedTowers()) levels += LevelsOf(*tower);
        return levels;
    }

private:
    int LevelsOf(const ATowerDefinition& tower) const {
        int level = tower.CurrentLoadoutLevel(), maxPrice = Orvo::Rewards::PayScale::PriceFor(_nights).Value();
        while (tower.UpgradePricing() && level < tower.MaxLoadoutLevel() && tower.UpgradePricing()->GetPrice(level).Value() <= maxPrice) ++level;
        return level - tower.CurrentLoadoutLevel();
    }
    double _nights = 0;  // ignores upgrades that cost more than the reward of this number of victories
};

}  // namespace Entities::Loadout

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/progression/TowerUpgradePricing.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace Entities::Loadout {

// How many levels the player's towers may still rise, none of which costs more than that.
class TowerLevelsCondition : public Orvo::Conditions::AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<TowerLevelsCondition>& type) {
        type.SaveName("TowerLevelsCondition").Base<Orvo::Conditions::AIntCondition>().Field<&TowerLevelsCondition::_price>();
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
        int level = tower.CurrentLoadoutLevel();
        while (tower.UpgradePricing() && level < tower.MaxLoadoutLevel() && tower.UpgradePricing()->GetPrice(level).Value() <= _price) ++level;
        return level - tower.CurrentLoadoutLevel();
    }
    int _price = 0;  // in the first currency
};
static const Engine::Described<TowerLevelsCondition> described;

}  // namespace Entities::Loadout

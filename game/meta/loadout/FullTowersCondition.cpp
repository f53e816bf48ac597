#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

namespace Entities::Loadout {

// Counts the unlocked towers that need no more cards, and compares the number with the value in the data.
class FullTowersCondition : public Orvo::Conditions::AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<FullTowersCondition>& type) { type.SaveName("FullTowersCondition").Base<Orvo::Conditions::AIntCondition>(); }

protected:
    std::optional<int> TryGetValue() const override {
        auto* loadout = Orvo::Core::AGame::Service<LoadoutManager>();
        if (!loadout) return {};
        auto isFull = [](ATowerDefinition* tower) { return TowerMaterialRewardInstance(tower, 1).UsefulAmount() == 0; };
        return static_cast<int>(std::ranges::count_if(loadout->AllUnlockedTowers(), isFull));
    }
};

}  // namespace Entities::Loadout

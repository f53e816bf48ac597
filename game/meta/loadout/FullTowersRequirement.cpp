#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

namespace Entities::Loadout {

// Counts the unlocked towers that need no more cards for their next upgrades, and compares the number with the value in the data.
class FullTowersRequirement : public Orvo::Unlockables::AIntRequirement {
public:
    static void Describe(Engine::TypeBuilder<FullTowersRequirement>& type) {
        type.Base<Orvo::Unlockables::AIntRequirement>();
        type.Field<&FullTowersRequirement::_upgradesAhead>().AtLeast(1);
    }

    void RegisterListeners() override {
        WhenService<LoadoutManager>([this](LoadoutManager& loadout) { ListenTo(loadout.StateChangedSignal); });
    }

protected:
    std::optional<int> TryGetValue() const override {
        auto* loadout = Orvo::Core::AGame::Service<LoadoutManager>();
        if (!loadout) return {};
        auto isFull = [this](ATowerDefinition* tower) { return TowerMaterialRewardInstance(tower, 1).UsefulAmount(_upgradesAhead) == 0; };
        return static_cast<int>(std::ranges::count_if(loadout->AllUnlockedTowers(), isFull));
    }

private:
    int _upgradesAhead = UsualUpgradesAhead;  // the number of upgrades for which a tower must have enough cards
};

}  // namespace Entities::Loadout

/*
 * Declares a view with one button for the rewards of many buildings, whose two toggles show
 * whether it is unlocked and whether there is something to claim.
 */
#pragma once

#include "framework/stats/unlockables/IRequirement.h"
#include "game/meta/buildings/BuildingDisplays.h"

namespace Entities::Buildings {

// Claims the rewards of several buildings together and shows them in one window.
class ClaimAllModulesButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ClaimAllModulesButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    bool IsUnlocked() const { return !_requirement || _requirement->Evaluate(); }
    void UpdateUnlocked() { Orvo::View::SetToggle(_isUnlockedToggle, IsUnlocked()); }
    void UpdateRewards();
    void OnClicked();

    Engine::Ref<Engine::Button> _claimAllButton;
    ToggleRef _isUnlockedToggle;
    ToggleRef _hasRewardsToggle;
    // Optional: without a requirement IsUnlocked() is true, and OnShow() has nothing to listen to
    // for it.
    std::shared_ptr<Orvo::Unlockables::IRequirement> _requirement;
    std::vector<Engine::Ref<BuildingDefinition>> _claimAllBuildingDefinitions;
};

}  // namespace Entities::Buildings

#pragma once

#include "framework/ui/tutorials/TutorialParts.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

// Actions for the steps of a tutorial. They do nothing if a service that they need is missing.
namespace Entities::Tutorials {

using Orvo::Tutorials::ATutorialAction;
using Orvo::Tutorials::ATutorialSceneObjectReference;

// Pauses the battle until Release is called or the tutorial ends.
namespace TutorialPause {

void Hold();
void Release();

}  // namespace TutorialPause

// Grants the cards and the money that the player lacks to upgrade one tower. Uses _tower, or the tower of the card at _targetReference if _tower
// can't be upgraded. If neither can be upgraded, uses the first unlocked tower on the screen that isn't at its highest level, but only if the player
// can't pay for an upgrade of any tower. Waits up to 60 frames until the cards are loaded. Logs a warning if it can't help the tower of the step.
// With a _flag, grants only once, even if the tutorial is repeated.
class EnsureUpgradeableTowerAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<EnsureUpgradeableTowerAction>& type);
    void Execute() override { Grant(*this); }

private:
    static Engine::Task<> Grant(EnsureUpgradeableTowerAction action);  // has a copy, because the step may end earlier
    Loadout::ATowerDefinition* Target() const;

    Engine::Ref<Loadout::ATowerDefinition> _tower;
    Engine::Ref<ATutorialSceneObjectReference> _targetReference;
    int _materialSurplus = 0;
    bool _logDiagnostics = true;  // also logs the levels and prices of all towers if no tower can be upgraded
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _flag;
};

}  // namespace Entities::Tutorials

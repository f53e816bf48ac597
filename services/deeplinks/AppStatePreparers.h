#pragma once

#include <functional>

#include "engine/tasks/Task.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "services/deeplinks/DeepLinkAction.h"

namespace Orvo::DeepLinking {

// Brings the game into a state in which a link can be followed. Links can arrive while the game loads, during a battle or while windows are
// open.
class AAppStatePreparer {
public:
    virtual ~AAppStatePreparer() = default;
    // Returns the current state of the link's target. Can be empty.
    using TargetCheck = std::function<LinkTargetState()>;
    // Brings the game into the required state. If that isn't possible now, returns false, and the link isn't followed. checkTarget must be called before
    // the player's screen changes, because a link without an available target must not move the player.
    virtual Engine::Task<bool> TryPrepareState(TargetCheck checkTarget) = 0;
    // Called when the link has opened its target, or couldn't be followed. Resumes what TryPrepareState has stopped.
    virtual void OnLinkEnded() {}
};

// Runs its preparers in order until one returns false.
class AppStatePrepareSetup : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<AppStatePrepareSetup>& type);
    Engine::Task<bool> TryPrepareState(AAppStatePreparer::TargetCheck checkTarget);
    void OnLinkEnded();

private:
    std::vector<std::shared_ptr<AAppStatePreparer>> _preparers;
};

class CloseAllWindowsPreparer : public AAppStatePreparer {
public:
    static void Describe(Engine::TypeBuilder<CloseAllWindowsPreparer>& type);
    Engine::Task<bool> TryPrepareState(TargetCheck checkTarget) override;

private:
    bool _immediately = false;
    bool _waitForCloseAnimation = false;
};

}  // namespace Orvo::DeepLinking

#pragma once

#include "framework/stats/unlockables/BaseUnlocker.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Entities::Unlockables {

class LockedDisplayView;

// Says why something is locked for as long as its requirement isn't met.
class LockedDisplayViewController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LockedDisplayViewController>& type);
    void Refresh();

protected:
    void OnShow() override;

private:
    std::unique_ptr<Orvo::Unlockables::IRequirement> _requirement;
    Engine::Ref<LockedDisplayView> _lockedDisplayView;
};

// Switches a toggle with an unlocker of its own.
class UnlockableToggle : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<UnlockableToggle>& type);
    void OnShowView(Orvo::View::IParentViewBehaviour* parentView) override;
    void OnHideView(Orvo::View::IParentViewBehaviour* parentView) override;

private:
    void UpdateState();

    Orvo::Unlockables::BaseUnlocker _unlocker;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _unlockedToggle;
};

}  // namespace Entities::Unlockables

#pragma once

#include "framework/core/Fwd.h"
#include "framework/stats/unlockables/BaseUnlocker.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Unlockables {

class LockedDisplayView;

// Shows why something is locked while its requirement isn't met.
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

// Turns a toggle on while the requirements of _unlocker are met.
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

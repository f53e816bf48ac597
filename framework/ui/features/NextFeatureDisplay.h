#pragma once

#include "framework/stats/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Features {

// Shows the next feature that the player can unlock, and its condition. That is the first feature of the list whose conditions aren't met.
class NextFeatureDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<NextFeatureDisplay>& type);

protected:
    void OnShow() override;

private:
    std::vector<Engine::Ref<FeatureDefinition>> _features;  // in the order in which they are unlocked
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::Text> _name;
    Engine::Ref<Unlockables::LockedDisplayView> _reason;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasNextToggle;
};

}  // namespace Entities::Features

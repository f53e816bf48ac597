#pragma once

#include "framework/core/presentation/StatePreset.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Entities::InspectorScripting {

// Applies one state while a requirement is met, and another one while it isn't. Designers define it inside a component, which enables and disables
// it together with itself.
class InlineBehaviour : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<InlineBehaviour>& type);

    void SetRequirement(std::shared_ptr<Orvo::Unlockables::IRequirement> requirement);
    void Enable();
    // Stops observing the requirement. The last applied state isn't reset.
    void Disable() { _followed.End(); }

private:
    void UpdateState();

    std::shared_ptr<Orvo::Unlockables::IRequirement> _when;
    Orvo::StateControls::BaseStatePreset _then, _else;
    Orvo::Core::Subscriptions _followed;
};

}  // namespace Entities::InspectorScripting

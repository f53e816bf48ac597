#pragma once

#include "framework/core/presentation/StatePreset.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Entities::InspectorScripting {

// While something holds, things look one way, and otherwise another: a rule that designers write into a component, which switches it on and off
// with itself.
class InlineBehaviour : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<InlineBehaviour>& type);
    ~InlineBehaviour() override { Disable(); }

    void SetWhen(std::shared_ptr<Orvo::Unlockables::IRequirement> requirement);
    void Enable();
    // What was shown last stays.
    void Disable();

private:
    void UpdateState();

    std::shared_ptr<Orvo::Unlockables::IRequirement> _when;
    Orvo::StateControls::BaseStatePreset _then, _else;
    bool _isEnabled = false;
};

}  // namespace Entities::InspectorScripting

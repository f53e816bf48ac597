#pragma once

#include "framework/stats/unlockables/IRequirement.h"

namespace Orvo::Unlockables {

// Waits until a requirement is met, and then calls back once. Stops waiting when it is destroyed.
class RequirementWait : public Engine::Tracked {
public:
    ~RequirementWait() override { End(); }
    // Starts waiting for the requirement. If the requirement is null or already met, calls callback immediately.
    void Begin(IRequirement* requirement, Engine::Action<> callback);
    void End();

private:
    void Check();

    Engine::Ref<IRequirement> _requirement;  // null if the object isn't waiting
    Engine::Action<> _callback;
};

}  // namespace Orvo::Unlockables

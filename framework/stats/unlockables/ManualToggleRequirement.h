#pragma once

#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Utils {

// Met if its flag is set, in content or by code.
class ManualToggleRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ManualToggleRequirement>& type);

    bool EnabledValue() const { return _enabledValue; }
    void SetEnabledValue(bool enabled);

protected:
    bool GetValue() const override { return _enabledValue; }

private:
    bool _enabledValue = false;
};

}  // namespace Entities::Utils

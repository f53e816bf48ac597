/*
 * Lets code switch a requirement's flag and tells its followers.
 */
#include "framework/stats/unlockables/ManualToggleRequirement.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

void ManualToggleRequirement::SetEnabledValue(bool enabled) {
    _enabledValue = enabled;
    // Sent after the assignment, so that followers evaluate the new flag, and even if the value is
    // the same.
    DispatchStateChanged();
}

void ManualToggleRequirement::Describe(Engine::TypeBuilder<ManualToggleRequirement>& type) {
    type.Base<ABoolRequirement>();
    type.Field<&ManualToggleRequirement::_enabledValue>();
    type.Saved("enabledVal", &ManualToggleRequirement::_enabledValue);
}

}  // namespace Entities::Utils

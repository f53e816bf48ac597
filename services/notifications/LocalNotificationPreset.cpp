#include "services/notifications/LocalNotificationPreset.h"

#include "engine/types/Type.h"

namespace Orvo::Notifications {

std::optional<ScheduleSetup> LocalNotificationPreset::OnRescheduleRequest(CustomData& customData) const {
    for (const auto& [key, value] : _customData) customData[key] = value;
    return {};
}

void LocalNotificationPreset::Describe(Engine::TypeBuilder<LocalNotificationPreset>& type) {
    type.Base<AUniqueDefinition>().Field("customData", &LocalNotificationPreset::_customData);
}

}  // namespace Orvo::Notifications

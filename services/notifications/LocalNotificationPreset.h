#pragma once

#include <map>
#include <optional>
#include <string>

#include "framework/core/definitions/AUniqueDefinition.h"
#include "framework/core/time/DateTime.h"

// What the device tells the player while the game is closed.
namespace Orvo::Notifications {

enum class ScheduleTypes { SingleAfterTime = 0, SingleByDateTime = 1 };

struct ScheduleSetup {
    explicit ScheduleSetup(DateTime firstTrigger) : FirstTrigger(firstTrigger) {}

    ScheduleTypes Type = ScheduleTypes::SingleByDateTime;
    DateTime FirstTrigger;  // local
};

// One reminder. It is asked for its time whenever the player leaves the game.
class LocalNotificationPreset : public Data::AUniqueDefinition {
public:
    using CustomData = std::map<std::string, std::string>;
    static void Describe(Engine::TypeBuilder<LocalNotificationPreset>& type);
    // None when there is nothing to tell. The data comes back with the player who taps the reminder.
    virtual std::optional<ScheduleSetup> OnRescheduleRequest(CustomData& customData) const;

private:
    CustomData _customData;
};

}  // namespace Orvo::Notifications

#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/DateTime.h"
#include "framework/saving/Fwd.h"

namespace Orvo::Analytics::RetentionTracking {

struct EventRetentionCounterChanged : Core::IEvent {
    int CurrentRetention = 0;
};

// Counts the days since the player registered, and logs a conversion event on certain days. The count never decreases.
class RetentionManager : public Loader::ALoadableServiceManager<RetentionManager>, public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<RetentionManager>& type);

    int LastReportedRetention() const;
    Engine::Task<> UpdateRetentionCounter();
    // Returns the creation date of the player's account. If the backend doesn't provide it, returns the date of the first such request on this
    // device.
    static Engine::Task<DateTime> GetRegistrationDateAsync();

    void OnApplicationPause(bool paused) override;

    Utils::SafeSignal<> RetentionChanged;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    void SetLastReportedRetention(int days);

    Engine::Ref<Saving::PersistentIntVariable> _reportedRetention;  // null: the days are stored in the settings of the device
};

}  // namespace Orvo::Analytics::RetentionTracking

/*
 * Logs the engagement action "watched" for "intro" with the watched fraction, from 0 to 1,
 * whenever the intro has ended or was skipped.
 */
#include "game/intro/IntroAnimationController.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::IntroAnimation {

class IntroAnalyticsModule : public Orvo::Analytics::AAnalyticsModule {
    void RegisterListeners() override {
        On<IntroWatchedEvent>(
            [this](const IntroWatchedEvent& event) { LogEngagementAction(Analytics(), "intro", "watched").Value(event.PctWatched); });
    }
};
static const Engine::Described<IntroAnalyticsModule> described;

}  // namespace Entities::IntroAnimation

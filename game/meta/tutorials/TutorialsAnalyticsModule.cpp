/*
 * Turns three tutorial events into engagement actions of the kind "tutorial". Entered steps and
 * completed tutorials pass through Log, which needs an AnalyticsID, while shown windows are logged
 * directly under the id in their event.
 */
#include "framework/core/text/Debug.h"
#include "framework/ui/tutorials/TutorialController.h"
#include "framework/ui/tutorials/TutorialStep.h"
#include "framework/ui/tutorials/TutorialViews.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Tutorials {

using namespace Orvo::Analytics;
using namespace Orvo::Tutorials;

// Logs the progress of players in tutorials.
class TutorialsAnalyticsModule : public AAnalyticsModule {
    void RegisterListeners() override {
        On<EventTutorialStepEntered>([this](const EventTutorialStepEntered& event) { Log("step", *event.StepList, event.StepIndex); });
        On<EventTutorialCompleted>([this](const EventTutorialCompleted& event) { Log("complete", *event.StepList, event.Duration); });
        // A window counts as complete as soon as it is shown, and has no value. An empty id is
        // skipped without an error, unlike in Log.
        On<EventTutorialWindowShown>([this](const EventTutorialWindowShown& event) {
            if (!event.TutorialId.empty()) LogEngagementAction(Analytics(), "tutorial", "complete").TargetId(event.TutorialId);
        });
    }
    // The meaning of value depends on the action: the step index for "step", the duration for
    // "complete".
    void Log(std::string_view action, const TutorialStepList& tutorial, double value) {
        if (!tutorial.AnalyticsID().empty()) {
            LogEngagementAction(Analytics(), "tutorial", action).TargetId(tutorial.AnalyticsID()).Value(value);
        } else {
            Debug::LogError(
                fmt::format("Tutorial preset '{}' doesn't have an AnalyticsID defined! Tutorial steps will not be reported.", tutorial.Name()),
                &tutorial);
        }
    }
};
static const Engine::Described<TutorialsAnalyticsModule> described;

}  // namespace Entities::Tutorials

/*
 * Implements the ready-made queue tasks: waiting for frames or seconds, and running tutorials one
 * after another. The queue starts the next task when the coroutine returned by Execute has ended,
 * so each task lasts as long as its waits. The Describe functions list the fields that the type
 * system handles for each task.
 */
#include "framework/scheduling/taskqueue/QueueableTasks.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/events/AwaitkitUtils.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/taskqueue/ITutorialsManager.h"

namespace Orvo::TaskQueue {

using Tutorials::ATutorialStepList;
using Tutorials::ITutorialsManager;

// The stop token is needed although it has no name: a coroutine with such a parameter is cancelled
// through it, even in the middle of the wait.
Engine::Task<> WaitForFramesTask::Execute(std::stop_token) { co_await Engine::Frames(_frames); }

Engine::Task<> WaitForSecondsTask::Execute(std::stop_token) { co_await (_ignoreScale ? Engine::UnscaledSeconds(_time) : Engine::Seconds(_time)); }

static void ReportAlreadyActive(const ATutorialStepList& requested, const ATutorialStepList* active) {
    Debug::LogError(
        fmt::format("[TutorialTask] Cannot start tutorial '{}' (asset '{}') because another tutorial '{}' (asset '{}') is already active.",
                    requested.AnalyticsID(), requested.Name(), active ? active->AnalyticsID() : "", active ? active->Name() : ""));
}

Engine::Task<> TutorialTask::Execute(std::stop_token) {
    for (const auto& preset : _presets) {
        // Skipped presets cost a frame too, so three presets take at least three frames. The
        // service is looked up after the wait because it may have changed meanwhile.
        co_await Engine::NextFrame();
        auto* tutorials = Core::AGame::Service<ITutorialsManager>();
        if (!tutorials) co_return Debug::LogWarning("[TutorialTask] The tutorials manager isn't registered");
        // The null check must come first, since the other two tests dereference the preset.
        if (!preset || (_onlyNew && tutorials->HasBegun(*preset)) || !preset->IsReadyToStart()) continue;
        if (tutorials->IsTutorialActive()) {
            ReportAlreadyActive(*preset, tutorials->CurrentTutorialStepList());
            co_return;
        }
        // Created before the start, so that a deactivation during the start call isn't missed. If
        // the tutorial doesn't start, nothing waits for it.
        Engine::Task<> deactivated = Utils::AwaitkitUtils::Await(tutorials->TutorialDeactivated);
        // Ignores start blockers, because the queue itself has added one.
        if (tutorials->TryStartTutorialIfReady(preset.Get(), {}, true)) co_await deactivated;
    }
}

void AQueueableTask::Describe(Engine::TypeBuilder<AQueueableTask>& type) { type.Fields<&AQueueableTask::_priority, &AQueueableTask::_condition>(); }
void WaitForFramesTask::Describe(Engine::TypeBuilder<WaitForFramesTask>& type) {
    type.Base<AQueueableTask>();
    type.Field<&WaitForFramesTask::_frames>();
}
void WaitForSecondsTask::Describe(Engine::TypeBuilder<WaitForSecondsTask>& type) {
    type.Base<AQueueableTask>();
    type.Fields<&WaitForSecondsTask::_time, &WaitForSecondsTask::_ignoreScale>();
}
void TutorialTask::Describe(Engine::TypeBuilder<TutorialTask>& type) {
    type.Base<AQueueableTask>();
    type.Field<&TutorialTask::_presets>().Needed();
    type.Field<&TutorialTask::_onlyNew>();
}

}  // namespace Orvo::TaskQueue

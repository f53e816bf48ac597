/*
 * Frees memory in steps that depend on the trim level. OnCreate subscribes to the signal of
 * MemoryTrimHookProcessor, and HandleTrimMemory then releases preloaded objects, unloads assets
 * and finally reports the event. Reports are limited by a cooldown, and the events skipped
 * meanwhile are counted and passed on with the next report.
 */
#include "framework/core/platform/DefaultMemoryTrimHandler.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/MemoryTrimHookProcessor.h"
#include "framework/core/scene/SceneComponentExtensions.h"

namespace Orvo::Utils {

using Core::AGame;

namespace {
const Engine::Described<DefaultMemoryTrimHandler> described;
}

void DefaultMemoryTrimHandler::Describe(Engine::TypeBuilder<DefaultMemoryTrimHandler>& type) {
    type.Fields<&DefaultMemoryTrimHandler::AnalyticsLogCooldownSeconds, &DefaultMemoryTrimHandler::CleanPreloadedWindows,
                &DefaultMemoryTrimHandler::CleanPreloadedScreens>();
}

void DefaultMemoryTrimHandler::OnCreate() {
    MemoryTrimHookProcessor::OnTrimMemoryReceived().AddListener({this, &DefaultMemoryTrimHandler::HandleTrimMemory});
}

void DefaultMemoryTrimHandler::HandleTrimMemory(int level) {
    // The thresholds add up: level 80 releases and cleans up, 60 only cleans up, and 15 is only
    // reported. The release comes first, so that assets used only by released objects can count as
    // unused.
    if (level >= MemoryTrimHookProcessor::Complete) ReleasePreloaded();
    if (level >= MemoryTrimHookProcessor::Background) {
        DelayedCleanup();
        // The second pass picks up what has become unused since the first.
        Core::SceneComponentExtensions::InvokeAfterTime(*this, {this, &DefaultMemoryTrimHandler::DelayedCleanup}, 0.2);
    }
    Report(level);
}

void DefaultMemoryTrimHandler::ReleasePreloaded() const {
    // Set even if both Clean options are off. The flag is static, so it applies to all handlers
    // and can be set in a const method.
    _isPreloadDisabled = true;
    if (CleanPreloadedWindows) {
        for (auto& [key, windows] : AGame::ServicesOfType<IPreloadedWindows>()) {
            // Guarded for each service, so that an error in one doesn't keep the others from
            // releasing.
            Engine::Guarded("Releasing windows", [&] { windows->ReleaseAllPooledWindows(); });
        }
    }
    if (CleanPreloadedScreens) {
        for (auto& [key, screens] : AGame::ServicesOfType<IPreloadedScreens>()) {
            Engine::Guarded("Releasing screens", [&] { screens->ReleasePreloadedInactiveScreens(); });
        }
    }
}

void DefaultMemoryTrimHandler::DelayedCleanup() {
    Engine::Assets::UnloadUnused();
#ifdef __GLIBC__
    // Returns free heap memory to the system, which glibc may otherwise keep for later
    // allocations.
    malloc_trim(0);
#endif
}

void DefaultMemoryTrimHandler::Report(int level) {
    auto reporters = AGame::ServicesOfType<IMemoryTrimReporter>();
    if (reporters.empty()) return;
    // With a cooldown of 45 and a report at second 100, events at 110 and 130 are only counted.
    // One at 150 is reported with a count of 2, and the next report is possible from 195.
    if (Engine::Time::RealSinceStart() < _nextAnalyticsLogAtRealtime) {
        ++_suppressedEventCount;
        return;
    }
    for (auto& [key, reporter] : reporters) reporter->ReportMemoryTrim(level, _suppressedEventCount);
    _suppressedEventCount = 0;
    // A negative cooldown counts as 0, so that every event is reported.
    _nextAnalyticsLogAtRealtime = Engine::Time::RealSinceStart() + std::max(AnalyticsLogCooldownSeconds, 0.f);
}

}  // namespace Orvo::Utils

#pragma once

#include <string_view>

#include "engine/objects/Component.h"

namespace Orvo::Utils {

// Implemented by services that preload objects, so that these can be released if the device is short of memory.
class IPreloadedWindows {
public:
    virtual ~IPreloadedWindows() = default;
    virtual int ReleaseAllPooledWindows() = 0;
};
class IPreloadedScreens {
public:
    virtual ~IPreloadedScreens() = default;
    virtual int ReleasePreloadedInactiveScreens() = 0;
};

// Reports memory warnings to analytics.
class IMemoryTrimReporter {
public:
    static constexpr std::string_view EVENT_MEMORY_TRIM_RECEIVED = "memory_trim_received";
    static constexpr std::string_view PARAM_LEVEL = "level";
    static constexpr std::string_view PARAM_SUPPRESSED_COUNT = "suppressed_count";

    virtual ~IMemoryTrimReporter() = default;
    virtual void ReportMemoryTrim(int level, int suppressedCount) = 0;
};

// Releases memory when the device asks for it.
class DefaultMemoryTrimHandler : public Engine::Component {
public:
    float AnalyticsLogCooldownSeconds = 45;  // minimum real time between two reports
    bool CleanPreloadedWindows = true;
    bool CleanPreloadedScreens = true;

    static void Describe(Engine::TypeBuilder<DefaultMemoryTrimHandler>& type);

    // Returns whether preloading is disabled until the game ends, because the device was critically short of memory.
    static bool IsPreloadDisabledForSession() { return _isPreloadDisabled; }

protected:
    void OnCreate() override;

private:
    void HandleTrimMemory(int level);
    void ReleasePreloaded() const;
    void DelayedCleanup();
    void Report(int level);

    static inline bool _isPreloadDisabled = false;
    double _nextAnalyticsLogAtRealtime = 0;
    int _suppressedEventCount = 0;
};

}  // namespace Orvo::Utils

/*
 * Declares the manager between the features that log and the one implementation that delivers. It
 * keeps two kinds of state: events, which wait for the late update of the frame, and the latest
 * user and screen values, which outlast a time without consent.
 */
#pragma once

#include <deque>

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/platform/DefaultMemoryTrimHandler.h"
#include "services/analytics/AAnalyticsImplementation.h"
#include "services/analytics/IAnalytics.h"
#include "services/consent/IConsentManager.h"

namespace Orvo::Analytics {

// Queues the events of a frame and passes them on in its late update. Registers as a service once the implementation is initialized. Events
// are dropped while the player doesn't allow analytics.
class BaseAnalyticsManager : public Loader::ALoadableServiceManager<IAnalytics>, public IAnalytics, public Utils::IMemoryTrimReporter {
public:
    static void Describe(Engine::TypeBuilder<BaseAnalyticsManager>& type);

    AAnalyticsImplementation* Implementation() const { return _implementation.Get(); }
    // Call this before loading: LoadRoutine initializes and OnLoaded observes only the
    // implementation that is set at that time.
    void SetImplementation(AAnalyticsImplementation* implementation) { _implementation = implementation; }

    using IAnalytics::LogEvent;
    // This override alone would hide the overload of IAnalytics that takes a parameter list; the
    // using declaration above keeps it callable.
    AnalyticsEvent& LogEvent(std::string_view eventName, bool autoAppendContextualParameters = true) override;
    void SetUserProperty(std::string_view propertyName, std::string_view value) override;
    // Not part of IAnalytics, so the caller needs the manager itself.
    void SetUserId(std::string_view userId);
    void SetCurrentScreen(std::string_view screenName, std::string_view screenClass) override;
    const std::string& LastScreenClass() const override { return _lastScreenClass; }
    Engine::Signal<const AnalyticsEvent&>& OnConversionEvent() override { return _onConversionEvent; }
    void ReportMemoryTrim(int level, int suppressedCount) override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void OnLoaded() override;
    void OnLateFrame() override;
    int ExecutionOrder() const override { return std::numeric_limits<int>::min(); }

    // Adds the parameters that every event should have.
    virtual void AppendContextualParameters(AnalyticsEvent& event) { event.ParamTimeInGame(); }

private:
    void OnConsentManager(Consent::IConsentManager& consent);
    void OnConsentChanged(bool isGiven);
    void SendNow(AnalyticsEvent& event);
    void UpdatePlatformInfo();
    void OnAvailabilityChanged(AvailabilityState state);

    Engine::Ref<AAnalyticsImplementation> _implementation;
    // Holds pointers, so that the reference returned by LogEvent stays valid while further events
    // are queued.
    std::deque<std::unique_ptr<AnalyticsEvent>> _eventQueue;
    std::vector<std::unique_ptr<AnalyticsEvent>> _eventPool;
    std::string _lastScreenName, _lastScreenClass;
    // False until a consent manager reports consent; events sent before that are lost.
    bool _hasConsent = false;
    std::map<std::string, std::string, std::less<>> _userProperties;
    std::string _userId;
    Utils::SafeSignal<const AnalyticsEvent&> _onConversionEvent;
};

}  // namespace Orvo::Analytics

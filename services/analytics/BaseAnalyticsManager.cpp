/*
 * Collects events in a queue and hands them to the analytics implementation once per frame, if
 * consent is given. Events move from the pool to the queue in LogEvent and back to the pool in
 * OnLateFrame, so the objects are reused. User properties, the user ID and the screen take another
 * path: they are remembered at once and replayed when consent arrives. Loading initializes the
 * implementation first, then follows the consent, and registers the service only when the
 * implementation reports that it is ready.
 */
#include "services/analytics/BaseAnalyticsManager.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "services/analytics/SessionsCounterHandler.h"

namespace Orvo::Analytics {

using Core::AGame;

AnalyticsEvent& BaseAnalyticsManager::LogEvent(std::string_view eventName, bool autoAppendContextualParameters) {
    if (_eventPool.empty()) _eventPool.push_back(std::make_unique<AnalyticsEvent>());
    _eventQueue.push_back(std::move(_eventPool.back()));
    _eventPool.pop_back();
    _eventQueue.back()->Reset(eventName, autoAppendContextualParameters);
    return *_eventQueue.back();
}

void BaseAnalyticsManager::OnLateFrame() {
    while (!_eventQueue.empty()) {  // listeners may log further events
        std::unique_ptr<AnalyticsEvent> event = std::move(_eventQueue.front());
        _eventQueue.pop_front();
        // Without consent the event is discarded rather than kept for later, but its object still
        // returns to the pool.
        if (_hasConsent) Engine::Guarded("Sending an analytics event", [&] { SendNow(*event); });
        _eventPool.push_back(std::move(event));
    }
}

void BaseAnalyticsManager::SendNow(AnalyticsEvent& event) {
    if (event._autoAppendContextualParameters) AppendContextualParameters(event);
    // Runs before the event is passed on, so that the service and the conversion listeners see the
    // same value. An event logged with a value of 5 keeps it; one without a value gets 1.
    if (event.IsConversionEvent() && !event.HasParam("value")) event.Param("value", 1);
    // Suppression only skips the service. The conversion signal and the callbacks of the event
    // still run.
    if (!event._isSuppressed) Engine::Guarded("The analytics service", [&] { _implementation->LogEvent(event.EventName(), event.Parameters()); });
    if (event.IsConversionEvent()) _onConversionEvent.Dispatch(event);
    event._callbacksOnLog.CallOnce(event);
}

void BaseAnalyticsManager::ReportMemoryTrim(int level, int suppressedCount) {
    LogEvent(EVENT_MEMORY_TRIM_RECEIVED).Param(PARAM_LEVEL, level).Param(PARAM_SUPPRESSED_COUNT, suppressedCount);
}

void BaseAnalyticsManager::SetUserProperty(std::string_view propertyName, std::string_view value) {
    _userProperties.insert_or_assign(std::string(propertyName), std::string(value));
    if (_hasConsent) _implementation->SetUserProperty(propertyName, value);
}

void BaseAnalyticsManager::SetUserId(std::string_view userId) {
    _userId = userId;
    if (_hasConsent) _implementation->SetUserId(userId);
}

void BaseAnalyticsManager::SetCurrentScreen(std::string_view screenName, std::string_view screenClass) {
    // Only a repeat of both name and class is skipped; the same screen name with another class is
    // passed on.
    if (screenName == _lastScreenName && screenClass == _lastScreenClass) return;
    _lastScreenName = screenName;
    _lastScreenClass = screenClass;
    if (_hasConsent) _implementation->SetCurrentScreen(screenName, screenClass);
}

void BaseAnalyticsManager::UpdatePlatformInfo() { SetUserProperty("platform", AGame::GetPlatformInfo()); }

Engine::Task<> BaseAnalyticsManager::LoadRoutine(Loader::ProgressCallback) {
    if (!_implementation) co_return;
    // Has to finish before the consent is followed, because OnConsentChanged calls into the
    // implementation right away.
    co_await _implementation->Initialize();
    AGame::WhenService<Consent::IConsentManager>().Then({this, &BaseAnalyticsManager::OnConsentManager});
    UpdatePlatformInfo();
    AGame::OnPlatformInfoChanged().AddListener({this, &BaseAnalyticsManager::UpdatePlatformInfo});
}

void BaseAnalyticsManager::OnConsentManager(Consent::IConsentManager& consent) {
    consent.ConsentChangedSignal().AddListener({this, &BaseAnalyticsManager::OnConsentChanged});
    // The signal reports later changes only, so the current state is applied by hand.
    OnConsentChanged(consent.PersonalizedAdsConsentReceived());
}

void BaseAnalyticsManager::OnConsentChanged(bool isGiven) {
    // Stays false without an implementation, so the checks of _hasConsent elsewhere also protect
    // against a null pointer.
    _hasConsent = isGiven && _implementation;
    if (!_implementation) return;
    _implementation->SetConsent(isGiven);
    if (!isGiven) return;
    if (!_userId.empty()) _implementation->SetUserId(_userId);
    for (const auto& [name, value] : _userProperties) _implementation->SetUserProperty(name, value);
    if (!_lastScreenName.empty()) _implementation->SetCurrentScreen(_lastScreenName, _lastScreenClass);
}

void BaseAnalyticsManager::OnLoaded() {
    if (!_implementation) return;
    // Listens before it reads the current state, so that an implementation that is already
    // initialized and one that becomes ready later both lead to registration.
    _implementation->AvailabilityStateChangeSignal.AddListener({this, &BaseAnalyticsManager::OnAvailabilityChanged});
    OnAvailabilityChanged(_implementation->Availability());
}

void BaseAnalyticsManager::OnAvailabilityChanged(AvailabilityState state) {
    bool isReady = state == AvailabilityState::Initialized;
    // The check keeps a repeated Initialized state from registering the service twice.
    if (isReady && !AGame::IsServiceRegisteredWith<IAnalytics>(this)) ALoadableServiceManager::OnLoaded();
}

void BaseAnalyticsManager::Describe(Engine::TypeBuilder<BaseAnalyticsManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&BaseAnalyticsManager::_implementation>().Needed();
    type.Check([](const BaseAnalyticsManager& manager) {
        return manager.GetComponent<SessionsCounterHandler>() ? "" : "Sessions aren't counted. Add a SessionsCounterHandler.";
    });
}

}  // namespace Orvo::Analytics

/*
 * Gives tests an analytics service that writes down what it receives, and a consent service that
 * they can switch. ListenToAnalytics puts both on one object with a BaseAnalyticsManager between
 * the game and the recorder, so a logged event passes through the manager and ends as a line in
 * received. A test reaches the consent through GetObject() of the returned component.
 */
#pragma once

#include "engine/objects/StageObject.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/BaseAnalyticsManager.h"

namespace Orvo::Analytics {

// Records each event as its name and its parameters in JSON.
class ListeningAnalytics : public AAnalyticsImplementation {
public:
    AvailabilityState Availability() const override { return state; }
    void LogEvent(const std::string& name, std::span<const AnalyticsParameter> parameters) override {
        // Throws before anything is recorded, so a test can let the back end fail with this name.
        if (name == "broken") throw std::runtime_error("no line");
        received.push_back(name + " " + ToJson(parameters).dump());
    }
    // Properties and screens go into the same list as events, told apart by "=" and "/".
    void SetUserProperty(std::string_view name, std::string_view value) override { received.push_back(fmt::format("{}={}", name, value)); }
    void SetUserId(std::string_view) override {}
    void SetCurrentScreen(std::string_view name, std::string_view screenClass) override {
        received.push_back(fmt::format("{}/{}", name, screenClass));
    }

    std::vector<std::string> received;
    AvailabilityState state = AvailabilityState::Initialized;
};

inline const Engine::Described<ListeningAnalytics> describedAnalytics;

// Simulates a player who has given consent.
class GivenConsent : public Core::AServiceManager<Consent::IConsentManager>, public Consent::IConsentManager {
public:
    bool PersonalizedAdsConsentReceived() const override { return isGiven; }
    std::optional<bool> PersonalizedAdsAnswer() const override { return isGiven; }
    Engine::Signal<bool>& ConsentChangedSignal() override { return _changed; }
    bool IsSubjectToGDPR() const override { return true; }
    Engine::Task<> ShowPrivacyOptions() override { co_return; }
    // The new value is stored before the listeners run, so one that asks back gets the same
    // answer.
    void Change(bool given) { _changed.Dispatch(isGiven = given); }

    bool isGiven = true;

private:
    Utils::SafeSignal<bool> _changed;
};

// Registers analytics that record all events. Tests call this before they create a feature whose template contains an analytics module.
inline ListeningAnalytics& ListenToAnalytics() {
    Engine::StageObject& object = Engine::StageObject::Create("Analytics");
    auto& analytics = object.AddComponent<ListeningAnalytics>();
    auto& manager = object.AddComponent<BaseAnalyticsManager>();
    manager.SetImplementation(&analytics);
    object.AddComponent<GivenConsent>();
    manager.Load({});
    // Drops whatever loading has recorded, so that tests see only what they cause.
    analytics.received.clear();
    return analytics;
}

}  // namespace Orvo::Analytics

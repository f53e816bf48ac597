#pragma once

#include <filesystem>
#include <fstream>

#include "engine/callbacks/Signal.h"
#include "engine/objects/Component.h"
#include "services/analytics/AnalyticsEvent.h"

namespace Orvo::Analytics {

enum class AvailabilityState { Uninitialized = 0, Initialized = 1, Failed = 2 };

// Brings events to one place where they are evaluated.
class AAnalyticsImplementation : public Engine::Component {
public:
    // What comes before it is ready, is its own business.
    virtual AvailabilityState Availability() const = 0;
    virtual Engine::Task<> Initialize() { co_return; }
    // Whether the player allows it. Nothing else comes before he does; once he doesn't any more, what isn't evaluated yet is forgotten.
    virtual void SetConsent(bool isGiven) {}

    virtual void LogEvent(const std::string& eventName, std::span<const AnalyticsParameter> parameters) = 0;
    virtual void SetUserProperty(std::string_view propertyName, std::string_view value) = 0;
    virtual void SetUserId(std::string_view userId) = 0;
    virtual void SetCurrentScreen(std::string_view screenName, std::string_view screenClass) = 0;

    Engine::Signal<AvailabilityState> AvailabilityStateChangeSignal;
};

// Tells several. One that fails keeps nothing from the others.
class MultiAnalyticsManager : public AAnalyticsImplementation {
public:
    static void Describe(Engine::TypeBuilder<MultiAnalyticsManager>& type);

    // Ready as soon as one of them is.
    AvailabilityState Availability() const override;
    Engine::Task<> Initialize() override;
    void SetConsent(bool isGiven) override;
    void LogEvent(const std::string& eventName, std::span<const AnalyticsParameter> parameters) override;
    void SetUserProperty(std::string_view propertyName, std::string_view value) override;
    void SetUserId(std::string_view userId) override;
    void SetCurrentScreen(std::string_view screenName, std::string_view screenClass) override;

    std::vector<Engine::Ref<AAnalyticsImplementation>> Implementations;

protected:
    void OnCreate() override;

private:
    void OnAvailabilityChanged(AvailabilityState) { AvailabilityStateChangeSignal.Dispatch(Availability()); }
    template <class Visit>
    void ForEach(Visit visit) const;
};

// Tells of all that happens in JSON: {"event": "won", "params": {"stars": 3}}. No user ID is among it.
class AJsonAnalyticsImplementation : public AAnalyticsImplementation {
public:
    void LogEvent(const std::string& eventName, std::span<const AnalyticsParameter> parameters) override;
    void SetUserProperty(std::string_view propertyName, std::string_view value) override;
    void SetUserId(std::string_view) override {}
    void SetCurrentScreen(std::string_view screenName, std::string_view screenClass) override;

protected:
    virtual void Add(Engine::Json entry) = 0;
};

// Writes the events since the last start into a file beside the saves, one line for each.
class FileAnalyticsImplementation : public AJsonAnalyticsImplementation {
public:
    static std::filesystem::path FilePath();

    AvailabilityState Availability() const override { return _availability; }
    Engine::Task<> Initialize() override;
    void SetConsent(bool isGiven) override;

protected:
    void Add(Engine::Json entry) override;

private:
    std::ofstream _file;
    AvailabilityState _availability = AvailabilityState::Uninitialized;
};

}  // namespace Orvo::Analytics

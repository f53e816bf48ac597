#pragma once

#include <filesystem>
#include <fstream>

#include "engine/callbacks/Signal.h"
#include "engine/objects/Component.h"
#include "services/analytics/AnalyticsEvent.h"

namespace Orvo::Analytics {

enum class AvailabilityState { Uninitialized = 0, Initialized = 1, Failed = 2 };

// Sends analytics events to one destination.
class AAnalyticsImplementation : public Engine::Component {
public:
    // Returns whether the destination can receive events. Each implementation decides whether to keep or to drop earlier events.
    virtual AvailabilityState Availability() const = 0;
    virtual Engine::Task<> Initialize() { co_return; }
    // Sets whether the player allows analytics. It is called before anything is logged. When consent is withdrawn, events that aren't sent
    // yet are deleted.
    virtual void SetConsent(bool isGiven) {}

    virtual void LogEvent(const std::string& eventName, std::span<const AnalyticsParameter> parameters) = 0;
    virtual void SetUserProperty(std::string_view propertyName, std::string_view value) = 0;
    virtual void SetUserId(std::string_view userId) = 0;
    virtual void SetCurrentScreen(std::string_view screenName, std::string_view screenClass) = 0;

    Engine::Signal<AvailabilityState> AvailabilityStateChangeSignal;
};

// Sends all events to several destinations. An error in one of them doesn't affect the others.
class MultiAnalyticsManager : public AAnalyticsImplementation {
public:
    static void Describe(Engine::TypeBuilder<MultiAnalyticsManager>& type);

    // Returns Initialized as soon as one implementation is initialized.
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

// Turns each event into JSON, such as {"event": "won", "params": {"stars": 3}}. Never includes a user ID.
class AJsonAnalyticsImplementation : public AAnalyticsImplementation {
public:
    void LogEvent(const std::string& eventName, std::span<const AnalyticsParameter> parameters) override;
    void SetUserProperty(std::string_view propertyName, std::string_view value) override;
    void SetUserId(std::string_view) override {}
    void SetCurrentScreen(std::string_view screenName, std::string_view screenClass) override;

protected:
    virtual void Add(Engine::Json entry) = 0;
};

// Writes the events since the last start of the game into a file in the folder of the saves, one per line.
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

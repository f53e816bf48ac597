/*
 * Passes analytics calls on to several destinations, and provides one that writes JSON lines to a
 * local file and one that discards what it gets. MultiAnalyticsManager sends its logging calls
 * through ForEach, which guards each destination separately, and combines their states into one
 * availability. The JSON class turns calls into objects and hands them to Add, which the file
 * class implements. Initialize has to open the file before Add can store anything.
 */
#include "services/analytics/AAnalyticsImplementation.h"

#include "engine/Log.h"
#include "engine/content/Paths.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Analytics {

template <class Visit>
void MultiAnalyticsManager::ForEach(Visit visit) const {
    // Loops over a copy, so a visit that changes Implementations can't invalidate the iteration.
    // Empty references are skipped.
    for (const Engine::Ref<AAnalyticsImplementation>& implementation : std::vector(Implementations)) {
        if (implementation) Engine::Guarded("An analytics service", [&] { visit(*implementation); });
    }
}

void MultiAnalyticsManager::OnCreate() {
    ForEach([&](AAnalyticsImplementation& implementation) {
        if (implementation.Availability() == AvailabilityState::Initialized) return;
        // OnAvailabilityChanged ignores the state it receives and dispatches the combined one, so
        // a destination that fails doesn't hide another that works. Implementations added to the
        // list after OnCreate get no listener.
        implementation.AvailabilityStateChangeSignal.AddListener({this, &MultiAnalyticsManager::OnAvailabilityChanged});
    });
}

AvailabilityState MultiAnalyticsManager::Availability() const {
    // This is also the result for an empty list.
    AvailabilityState best = AvailabilityState::Failed;
    ForEach([&](const AAnalyticsImplementation& implementation) {
        AvailabilityState availability = implementation.Availability();
        // Initialized stays once it is found, and Failed never replaces another state.
        // Uninitialized followed by Failed gives Uninitialized, and a later Initialized still
        // wins.
        if (best != AvailabilityState::Initialized && availability != AvailabilityState::Failed) best = availability;
    });
    return best;
}

Engine::Task<> MultiAnalyticsManager::Initialize() {
    // Initializes one destination after the other, in list order. The index stays usable if the
    // list grows during a co_await, where an iterator could become invalid.
    for (std::size_t i = 0; i < Implementations.size(); ++i) {
        if (!Implementations[i]) continue;
        try {
            co_await Implementations[i]->Initialize();
        } catch (const std::exception& error) {
            // Logs the error and goes on, so the destinations after this one are still
            // initialized.
            Debug::LogException(error, this);
        }
    }
}

void MultiAnalyticsManager::SetConsent(bool isGiven) {
    ForEach([&](AAnalyticsImplementation& implementation) { implementation.SetConsent(isGiven); });
}

void MultiAnalyticsManager::LogEvent(const std::string& eventName, std::span<const AnalyticsParameter> parameters) {
    ForEach([&](AAnalyticsImplementation& implementation) { implementation.LogEvent(eventName, parameters); });
}

void MultiAnalyticsManager::SetUserProperty(std::string_view propertyName, std::string_view value) {
    ForEach([&](AAnalyticsImplementation& implementation) { implementation.SetUserProperty(propertyName, value); });
}

void MultiAnalyticsManager::SetUserId(std::string_view userId) {
    ForEach([&](AAnalyticsImplementation& implementation) { implementation.SetUserId(userId); });
}

void MultiAnalyticsManager::SetCurrentScreen(std::string_view screenName, std::string_view screenClass) {
    ForEach([&](AAnalyticsImplementation& implementation) { implementation.SetCurrentScreen(screenName, screenClass); });
}

void MultiAnalyticsManager::Describe(Engine::TypeBuilder<MultiAnalyticsManager>& type) { type.Field<&MultiAnalyticsManager::Implementations>(); }

std::filesystem::path FileAnalyticsImplementation::FilePath() { return Engine::Paths::PersistentData() / "analytics.jsonl"; }

Engine::Task<> FileAnalyticsImplementation::Initialize() {
    std::error_code ignored;
    // An error needs no handling here: if the folder is missing, opening the file fails and the
    // state becomes Failed.
    std::filesystem::create_directories(FilePath().parent_path(), ignored);
    // Opening the stream this way truncates the file, which removes the events of the previous
    // run.
    _file = std::ofstream(FilePath());
    _availability = _file ? AvailabilityState::Initialized : AvailabilityState::Failed;
    if (!_file) Debug::LogWarning(fmt::format("[Analytics] {} can't be written", FilePath().string()), this);
    // Dispatched after _availability is set, because MultiAnalyticsManager reacts by calling
    // Availability() again.
    AvailabilityStateChangeSignal.Dispatch(_availability);
    co_return;
}

void FileAnalyticsImplementation::SetConsent(bool isGiven) {
    // Opening the path again empties the file and so deletes the events written so far. After a
    // failed open the stream is in an error state, and nothing is reopened.
    if (!isGiven && _file) _file = std::ofstream(FilePath());
}

// std::endl flushes after each entry, so the lines logged before a crash of the game are already
// handed to the system.
void FileAnalyticsImplementation::Add(Engine::Json entry) { _file << entry.dump() << std::endl; }

void AJsonAnalyticsImplementation::LogEvent(const std::string& eventName, std::span<const AnalyticsParameter> parameters) {
    Add({{"event", eventName}, {"params", ToJson(parameters)}});
}

void AJsonAnalyticsImplementation::SetUserProperty(std::string_view propertyName, std::string_view value) {
    // The keys tell the kinds of lines apart: a property gives {"property": "hero", "value":
    // "warden"}, while an event has "event" and "params".
    Add({{"property", propertyName}, {"value", value}});
}

void AJsonAnalyticsImplementation::SetCurrentScreen(std::string_view screenName, std::string_view screenClass) {
    Add({{"screen", screenName}, {"class", screenClass}});
}

// Sends nothing. Designers choose whether it is available, to try the game with or without analytics.
class MockAnalyticsImplementation : public AAnalyticsImplementation {
public:
    static void Describe(Engine::TypeBuilder<MockAnalyticsImplementation>& type) { type.Field<&MockAnalyticsImplementation::_availability>(); }

    AvailabilityState Availability() const override { return _availability; }
    void LogEvent(const std::string&, std::span<const AnalyticsParameter>) override {}
    void SetUserProperty(std::string_view, std::string_view) override {}
    void SetUserId(std::string_view) override {}
    void SetCurrentScreen(std::string_view, std::string_view) override {}

private:
    // Counts as available from the start, since the inherited Initialize changes nothing.
    AvailabilityState _availability = AvailabilityState::Initialized;
};

static const Engine::Described<FileAnalyticsImplementation> described;

}  // namespace Orvo::Analytics

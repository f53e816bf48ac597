#include "services/analytics/BackendAnalyticsImplementation.h"

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Files.h"
#include "engine/content/KnownNames.h"
#include "engine/content/Paths.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/StringHelper.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/backend/ABackend.h"
#include "services/web/Http.h"

namespace Orvo::Analytics {

using namespace EngineGameServices;
using Utils::StringHelper;

static constexpr std::size_t MostEventsInBatch = 200;
static constexpr std::size_t MostBatches = 20;  // if more batches are waiting, for example without a network, the oldest one is deleted

std::filesystem::path BackendAnalyticsImplementation::FilePath() { return Engine::Paths::PersistentData() / "unsentEvents.json"; }

Engine::Task<> BackendAnalyticsImplementation::Initialize() {
    bool isServed = Utils::IsWebAddress(EngineGameServicesManager::Server);
    _availability = isServed ? AvailabilityState::Initialized : AvailabilityState::Failed;
    if (!isServed) co_return;
    _sessionId = StringHelper::GetGloballyUniqueID(16);
    Engine::Guarded("Reading the unsent analytics events", [&] {
        for (const Engine::Json& storedBatch : Engine::Json::parse(Engine::ReadFile(FilePath()).value_or("[]")))
            _batches.push_back({storedBatch.at("id"), storedBatch.at("events"), true});
    });
    SendRegularly();
}

void BackendAnalyticsImplementation::SetConsent(bool isGiven) {
    if (isGiven) return;
    _events.clear();
    _batches.clear();
    std::error_code ignored;
    std::filesystem::remove(FilePath(), ignored);
}

void BackendAnalyticsImplementation::Add(Engine::Json entry) {
    if (_availability != AvailabilityState::Initialized) return;
    entry["at"] = Timer::TimerUtils::GetTimeStampUTCForNow();
    entry["start"] = _sessionId;
    entry.dump();  // throws now if the entry can't be converted, so that it doesn't break the whole batch
    _events.push_back(std::move(entry));
    if (_events.size() >= MostEventsInBatch) MoveEventsToBatch();
}

// Extends the last batch if possible, so that a long time without a network doesn't fill the list with small batches.
void BackendAnalyticsImplementation::MoveEventsToBatch() {
    if (_events.empty()) return;
    if (!_batches.empty() && !_batches.back().wasTried && _batches.back().events.size() + _events.size() <= MostEventsInBatch) {
        for (Engine::Json& event : _events) _batches.back().events.push_back(std::move(event));
        return _events.clear();
    }
    _batches.push_back({StringHelper::GetGloballyUniqueID(16), std::exchange(_events, Engine::Json::array())});
    if (_batches.size() > MostBatches) _batches.pop_front();
}

// Sends the events when the player leaves, because the player may never return. Stores them first, because the device may end the game before they
// arrive.
void BackendAnalyticsImplementation::OnPause(bool paused) {
    if (!paused) return;
    StoreUnsentEvents();
    if (!_batches.empty()) _sendingBeforeExit = std::make_unique<Engine::WorkBeforeExit>();
}

void BackendAnalyticsImplementation::StoreUnsentEvents() {
    if (_availability != AvailabilityState::Initialized) return;
    MoveEventsToBatch();
    Engine::Json batches = Engine::Json::array();
    for (const Batch& batch : _batches) batches.push_back({{"id", batch.id}, {"events", batch.events}});
    Engine::Guarded("Storing the unsent analytics events", [&] { Engine::WriteFile(FilePath(), batches.dump()); });
}

Engine::Task<> BackendAnalyticsImplementation::SendRegularly() {
    for (;;) {
        double due = Engine::Time::UnscaledNow() + std::clamp(_remoteSeconds.Value(), 1.0f, 3600.0f);
        co_await Engine::Until([this, due] { return _sendingBeforeExit || Engine::Time::UnscaledNow() >= due; });
        std::unique_ptr<Engine::WorkBeforeExit> beforeExit = std::move(_sendingBeforeExit);
        MoveEventsToBatch();
        co_await SendAll();
        if (beforeExit) StoreUnsentEvents();  // otherwise, the next start would send the same events again
    }
}

// Tries all batches, so that a faulty one doesn't block the others. A batch that fails several times while others succeed is deleted.
Engine::Task<> BackendAnalyticsImplementation::SendAll() {
    constexpr int maxFailures = 3;
    std::vector<std::string> ids, failed;
    for (const Batch& batch : _batches) ids.push_back(batch.id);
    for (const std::string& id : ids) {
        auto batch = std::ranges::find(_batches, id, &Batch::id);
        if (batch == _batches.end()) continue;
        batch->wasTried = true;
        Outcome outcome = co_await Send(*batch);
        if (outcome == Outcome::Offline) co_return;
        if (outcome == Outcome::Failed) failed.push_back(id);
    }
    if (failed.size() == ids.size()) co_return;
    std::erase_if(_batches, [&](Batch& batch) { return std::ranges::count(failed, batch.id) > 0 && ++batch.failures >= maxFailures; });
}

Engine::Task<BackendAnalyticsImplementation::Outcome> BackendAnalyticsImplementation::Send(Batch batch) {
    auto* backend = Core::AGame::Service<ABackend>();
    if (!backend || !backend->IsAuthorized()) co_return Outcome::Offline;
    try {
        co_await backend->Call("learn", {{"batch", batch.id}, {"events", batch.events}});
    } catch (const RequestFailedError& error) {
        bool isRefused = error.ErrorCode >= BackendError::InvalidArgument && error.ErrorCode < BackendError::TooManyRequests;
        Engine::Log::Info(
            fmt::format("[Analytics] {} events {}: {}", batch.events.size(), isRefused ? "are refused" : "will be sent again", error.what()));
        if (!isRefused) co_return error.ErrorCode == BackendError::Unavailable ? Outcome::Failed : Outcome::Offline;
    }
    std::erase_if(_batches, [&](const Batch& candidate) { return candidate.id == batch.id; });
    co_return Outcome::Done;
}

void BackendAnalyticsImplementation::Describe(Engine::TypeBuilder<BackendAnalyticsImplementation>& type) {
    type.Field<&BackendAnalyticsImplementation::_secondsBetweenBatches>().AtLeast(1);
}
static const Engine::KnownNames remoteValues("remote value", [](const auto&) { return std::vector<std::string>{"analyticsSeconds"}; });

}  // namespace Orvo::Analytics

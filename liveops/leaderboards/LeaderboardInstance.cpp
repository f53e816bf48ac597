#include "liveops/leaderboards/LeaderboardInstance.h"

#include <cmath>

#include "engine/callbacks/Busy.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardsManager.h"
#include "services/account/IPlayerAccount.h"

namespace Entities::Leaderboards {

using Orvo::Core::AGame;
namespace TimerUtils = Orvo::Timer::TimerUtils;

LeaderboardInstance::LeaderboardInstance(LeaderboardDefinition& definition)
    : _definition(definition), _pastCycle(definition, _manager, {this, &LeaderboardInstance::NotifyChanged}) {}
LeaderboardInstance::~LeaderboardInstance() = default;

void LeaderboardInstance::Initialize(LeaderboardsManager& manager) {
    ALeaderboardProvider& provider = Provider();
    _manager = &manager;
    _subscriptions.Listen(provider.Changed, {this, &LeaderboardInstance::Refresh});
    provider.Initialize(_definition.ProviderLeaderboardId());
    for (const auto& updater : _definition.Updaters()) updater->Initialize(*this);
    _timer = std::make_unique<Orvo::Timer::MomentTimer>(
        TimerId(), [this] { return NextRefreshTime(); }, Engine::Action<>{this, &LeaderboardInstance::Refresh});
    if (auto* account = AGame::Service<Orvo::Accounts::IPlayerAccount>())
        _subscriptions.Listen(account->NameChangedSignal(), {this, &LeaderboardInstance::OnNameChanged});
    Refresh();
}

void LeaderboardInstance::Dispose() {
    if (!_manager.WasSet()) return;
    _subscriptions.End();
    _timer.reset();
    for (const auto& updater : _definition.Updaters()) updater->Dispose();
    Provider().Dispose();
    _manager = nullptr;
    _versions.clear();
    _loadedEntries.clear();
    _playerEntry = {};
    _loadingState = LeaderboardLoadingState::Unavailable;
}

LeaderboardData& LeaderboardInstance::Data() const { return _manager->DataOf(_definition); }

ALeaderboardProvider& LeaderboardInstance::Provider() const { return _definition.Provider(); }

std::string LeaderboardInstance::TimerId() const { return _definition.UniqueID() + "Timer"; }

Engine::Task<> LeaderboardInstance::RefreshAll() {
    if (_willRefresh) co_return;
    {
        std::optional<Engine::Busy> waiting(_willRefresh);
        auto lock = co_await _operationLock.Take();
        waiting.reset();
        if (!_manager) co_return;
        co_await RefreshVersion();
        co_await UpdatePlayerLeaderboardEntry();
    }
    NotifyChanged();
}

void LeaderboardInstance::NotifyChanged() {
    if (auto* badge = _definition.Badge()) badge->SetOwnNotificationEnabled(_pastCycle.IsRewardClaimable());
    Changed.Dispatch();
}

// Updates the name in the rows that are already loaded. Names on a local leaderboard have no number.
void LeaderboardInstance::OnNameChanged(const std::string& fullName) {
    _playerEntry.PlayerName = IsLocal() ? fullName.substr(0, fullName.rfind('#')) : fullName;
    for (LeaderboardEntry& entry : _loadedEntries) {
        if (IsPlayer(entry)) entry.PlayerName = _playerEntry.PlayerName;
    }
    Changed.Dispatch();
}

// Cycles. The provider decides when a cycle is over, regardless of the device's clock.

// Returns the end of the cycle, when the provider is asked for the next one. If the end has passed and the provider hasn't returned a new cycle,
// returns the time in one minute.
std::optional<Orvo::DateTime> LeaderboardInstance::NextRefreshTime() const {
    const LeaderboardVersion* version = CurrentVersion();
    if (!version || !version->End) return std::nullopt;
    return TimerUtils::Now() + std::max<Orvo::TimeSpan>(*version->End - TimerUtils::UtcNow(), std::chrono::minutes(1));
}

// Repeats the request, because nothing notifies when the provider can be reached again. If the provider answers but rejects the score, waits longer
// each time.
Engine::Task<> LeaderboardInstance::RetryUntilAnswered() {
    constexpr double shortest = 60, longest = 3600;
    double pause = shortest;
    while (_manager && (_versions.empty() || _isUnsent)) {
        co_await Engine::UnscaledSeconds(pause);
        if (_manager && (_versions.empty() || _isUnsent)) co_await RefreshAll();
        pause = _isReachable ? std::min(pause * 2, longest) : shortest;
    }
}

void LeaderboardInstance::RetryLater() {
    if (_retries.IsDone()) _retries = RetryUntilAnswered();
}

Engine::Task<> LeaderboardInstance::RefreshVersion() {
    if (!_manager) co_return;
    auto versions = co_await Provider().GetVersions(2);
    if (!_manager) co_return;
    _isReachable = versions && !versions->empty();
    if (!_isReachable) co_return RetryLater();
    _versions = std::move(*versions);
    bool isBetweenCycles = CurrentVersion()->VersionId.empty() && Data().Version().empty();
    if (isBetweenCycles) Data().SetScore(0);  // removes the score, because it was made while no cycle was running
    if (_timer) _timer->StartForNextMoment();
    // Looks up the rank in the past cycle first, because the next cycle would replace it.
    if (!co_await _pastCycle.CheckLastVersionRank() || !_manager) co_return;
    if (Data().Version() == CurrentVersion()->VersionId) co_return Data().SetVersion(*CurrentVersion());
    MoveToVersion(*CurrentVersion());
    co_await _pastCycle.CheckLastVersionRank();
}

void LeaderboardInstance::MoveToVersion(const LeaderboardVersion& version) {
    LeaderboardData& data = Data();
    if (data.ParticipatedInCurrentVersion() && !data.IsPaid(data.Version())) _pastCycle.MoveTo(data.Version());
    // Continues a cycle that only seemed to be over because of a wrong clock.
    const std::string& id = version.VersionId;
    if (!id.empty() && id == data.LastParticipatedVersion() && !data.IsPaid(id)) data.SetLastParticipatedVersion("");
    data.SetVersion(version);
    _playerEntry = {};
    _loadedEntries.clear();
    if (_manager && !id.empty() && _definition.AnnouncesNewCycle()) _manager->SetHasSeenNewWeek(false);
}

Engine::Task<> LeaderboardInstance::Load() {
    if (!_manager) co_return;
    _loadingState = LeaderboardLoadingState::Loading;
    Changed.Dispatch();
    std::optional<LeaderboardEntries> entries;
    std::optional<int> count;
    try {
        auto lock = co_await _operationLock.Take();
        if (!_manager) co_return;
        co_await RefreshVersion();
        entries = co_await Provider().GetTopScores(_definition.MaxEntries());
        if (entries) count = co_await Provider().GetEntryCount();
        co_await UpdatePlayerLeaderboardEntry();
    } catch (const std::exception& error) {
        Debug::LogException(error, &_definition);
    }
    if (!_manager) co_return;
    _loadedEntries = entries.value_or(LeaderboardEntries());
    _entryCount = std::max(count.value_or(0), static_cast<int>(_loadedEntries.size()));
    _loadingState = entries ? LeaderboardLoadingState::Ready : LeaderboardLoadingState::Unavailable;
    if (_definition.AnnouncesNewCycle()) _manager->SetHasSeenNewWeek(true);
    NotifyChanged();
}

Engine::Task<> LeaderboardInstance::UpdatePlayerLeaderboardEntry() {
    if (!_manager) co_return;
    std::string version = Data().Version();
    auto entry = co_await Provider().GetPlayerScore(version);
    if (!entry || !_manager || Data().Version() != version) co_return;
    ShowPlayerEntry(*entry);
    // Sends the score again if the provider hasn't received it, for example because there was no network.
    _isUnsent = Score() > std::max(entry->Score, 0.0);
    if (!_isUnsent) co_return;
    _isScoreNew = true;
    co_await SendScore();
}

void LeaderboardInstance::ShowPlayerEntry(const LeaderboardEntry& entry) {
    _playerEntry = entry;
    if (Data().Version().empty()) return;
    if (entry.Ranked()) Data().SetParticipatedInCurrentVersion();
    if (entry.Score > Score()) Data().SetScore(entry.Score);  // the player has made this score on another device
}

bool LeaderboardInstance::IsPlayer(const LeaderboardEntry& entry) {
    auto* account = AGame::Service<Orvo::Accounts::IPlayerAccount>();
    return account && entry.PlayerId == account->PlayerId();
}

Answer<float> LeaderboardInstance::FractionOfPlayersBehind() {
    auto lock = co_await _operationLock.Take();  // waits for other operations, so that new scores are sent first
    if (!_manager || IsLocal()) co_return std::nullopt;
    auto player = co_await Provider().GetPlayerScore();
    auto count = player && player->Ranked() && _manager ? co_await Provider().GetEntryCount() : std::nullopt;
    if (!count || *count < std::max(player->Rank(), 2)) co_return std::nullopt;
    co_return static_cast<float>(*count - player->Rank()) / static_cast<float>(*count - 1);
}

LeaderboardEntry LeaderboardInstance::PlayerRow() const {
    auto* account = AGame::Service<Orvo::Accounts::IPlayerAccount>();
    if (!_playerEntry.PlayerId.empty() || !account || !_manager) return _playerEntry;
    LeaderboardEntry entry = _playerEntry;
    entry.PlayerId = account->PlayerId();
    entry.PlayerName = account->PlayerFullName();
    entry.Score = Score();
    entry.Metadata = _manager->GetPlayerMetadata();
    return entry;
}

double LeaderboardInstance::Score() const { return _manager ? Data().Score() : 0; }

double LeaderboardInstance::NextScore() const { return _manager ? Data().NextScore() : 0; }

std::optional<Orvo::DateTime> LeaderboardInstance::NextCycle() const { return _manager ? Data().NextCycle() : std::nullopt; }

void LeaderboardInstance::AddScore(double score, const LeaderboardMetadata& metadata, double nextScore) {
    bool isBetweenCycles = CurrentVersion() && Data().Version().empty();
    if (!_manager || !std::isfinite(score) || score < _definition.MinScoreToEnlist() || isBetweenCycles) return;
    Data().SetScore(score);
    _scoreMetadata = metadata;
    _nextScore = nextScore;
    if (nextScore >= _definition.MinScoreToEnlist()) Data().SetNextScore(nextScore);
    _isScoreNew = true;
    SendNewScore();
}

bool LeaderboardInstance::RequiresMoreScoreToEnlist() const { return Score() < _definition.MinScoreToEnlist() && !IsRanked(); }

Engine::Task<> LeaderboardInstance::SendNewScore() {
    auto lock = co_await _operationLock.Take();
    co_await SendScore();
}

// Marks the player as participant before sending, because the answer may be lost.
Engine::Task<> LeaderboardInstance::SendScore() {
    while (_manager && _isScoreNew && Score() > 0 && Score() >= _definition.MinScoreToEnlist()) {
        std::string version = Data().Version();
        double nextScore = std::exchange(_nextScore, 0);
        // A score from another cycle doesn't count in this one.
        if (version.empty() || !CurrentVersion() || CurrentVersion()->VersionId != version) co_return;
        _isScoreNew = false;
        Data().SetParticipatedInCurrentVersion();
        LeaderboardMetadata metadata = _manager->GetPlayerMetadata();
        metadata.Merge(_scoreMetadata);
        auto entry = co_await Provider().TrySetScoreForPlayer(Score(), std::move(metadata), version);
        if (entry) {
            if (!_manager || Data().Version() != version) co_return;
            _isUnsent = false;
            Data().SetNextScore(0);  // the provider has counted the score in this cycle, so it doesn't belong to the next one
            ShowPlayerEntry(*entry);
            NotifyChanged();
            continue;
        }
        _isUnsent = true;
        co_await RefreshVersion();
        bool hasCycleEnded = _manager && Data().Version() != version;
        if (!hasCycleEnded) co_return RetryLater();
        if (nextScore >= _definition.MinScoreToEnlist()) Data().SetScore(std::max(Score(), nextScore));
        NotifyChanged();
        _isScoreNew = true;
    }
}

}  // namespace Entities::Leaderboards

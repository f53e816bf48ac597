/*
 * Answers queries about a leaderboard whose entries are all on the device. Each query takes its
 * own copy of the entries from TryGetEntries and passes nullopt on if they aren't available, so
 * that "unknown" stays different from "empty". It then searches the copy by the player's id, or
 * cuts a page out of it.
 */
#include "liveops/leaderboards/LeaderboardProvider.h"

#include "framework/core/game/AGame.h"
#include "services/account/IPlayerAccount.h"

namespace Entities::Leaderboards {

std::string ALocalLeaderboardProvider::PlayerId() const {
    auto* account = Orvo::Core::AGame::Service<Orvo::Accounts::IPlayerAccount>();
    return account ? account->PlayerId() : "";
}

// The iterator points into entries, so it must not outlive that list.
LeaderboardEntries::const_iterator ALocalLeaderboardProvider::FindPlayer(const LeaderboardEntries& entries) const {
    return std::ranges::find(entries, PlayerId(), &LeaderboardEntry::PlayerId);
}

// Clamps both values, so a page beyond either end is short or empty instead of invalid.
static std::optional<LeaderboardEntries> Page(const LeaderboardEntries& entries, std::ptrdiff_t offset, std::ptrdiff_t count) {
    std::ptrdiff_t start = std::clamp<std::ptrdiff_t>(offset, 0, std::ssize(entries)),
                   size = std::clamp<std::ptrdiff_t>(count, 0, std::ssize(entries) - start);
    return LeaderboardEntries(entries.begin() + start, entries.begin() + start + size);
}

Answer<LeaderboardEntry> ALocalLeaderboardProvider::GetPlayerScore(std::string version) {
    auto entries = TryGetEntries(version);
    if (!entries) co_return std::nullopt;
    auto player = FindPlayer(*entries);
    co_return player == entries->end() ? LeaderboardEntry() : *player;
}

Answer<LeaderboardEntries> ALocalLeaderboardProvider::GetTopScores(int count, int offset, std::string version) {
    auto entries = TryGetEntries(version);
    co_return entries ? Page(*entries, offset, count) : std::nullopt;
}

Answer<LeaderboardEntries> ALocalLeaderboardProvider::GetScoresAroundPlayer(int count, std::string version) {
    auto entries = TryGetEntries(version);
    if (!entries) co_return std::nullopt;
    auto player = FindPlayer(*entries);
    if (player == entries->end()) co_return LeaderboardEntries();
    // With count 5, index 10 gives rows 8 to 12. Index 1 gives offset -1, which Page raises to 0,
    // so rows 0 to 4 follow.
    co_return Page(*entries, player - entries->begin() - count / 2, count);
}

Answer<int> ALocalLeaderboardProvider::GetEntryCount(std::string version) {
    auto entries = TryGetEntries(version);
    co_return entries ? std::optional(static_cast<int>(entries->size())) : std::nullopt;
}

}  // namespace Entities::Leaderboards

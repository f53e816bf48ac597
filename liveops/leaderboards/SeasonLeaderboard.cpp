/*
 * Runs a season's leaderboard on the device. LocalLeaderboardModule fills the save data of a run
 * with generated entries, and SeasonalityLocalLeaderboardProvider finds that run, adds the
 * player's entry, then sorts and ranks the list. The two share LocalLeaderboardModuleSaveData,
 * which the provider finds through the ID of the season module. The ID text of a run serves as the
 * leaderboard version, and an empty version stands for the current run. Scores are accepted only
 * while a run is in progress, but its entries can be read afterwards.
 */
#include "liveops/leaderboards/SeasonLeaderboard.h"

#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/profile/IProfileManager.h"
#include "game/meta/profile/ProfileCosmetics.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/leaderboards/LeaderboardMetadataProviders.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Entities::Seasonality {

using Leaderboards::AvatarLeaderboardMetadataProvider;
using Leaderboards::LeaderboardEntries;
using Leaderboards::LeaderboardEntry;
using Leaderboards::LeaderboardVersion;
using Leaderboards::LocalLeaderboardEntry;
using Orvo::Core::AGame;
using Orvo::Seasonality::SeasonalityManager;
using Orvo::Seasonality::SeasonInstance;
using Orvo::Seasonality::SeasonState;
using Orvo::Utils::RandomHelper;
using WorldProgress::WorldManager;

// Overwrites the stored score without comparing, so a lower score replaces a higher one.
void LocalLeaderboardModuleSaveData::SetPlayerScore(double score, LeaderboardMetadata metadata) {
    _playerScore = score;
    _playerMetadata = std::move(metadata);
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void LocalLeaderboardModuleSaveData::SetLeaderboardEntries(Entries entries) {
    _leaderboardEntries = std::move(entries);
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void AvatarLocalLeaderboardMetadataPopulator::PopulateMetadata(LeaderboardMetadata& metadata, Orvo::Utils::IRandom& random) const {
    metadata.SetValue(AvatarLeaderboardMetadataProvider::AVATAR_KEY, RandomHelper::RandomItem(_definitions, &random));
}

LeaderboardMetadata LocalLeaderboardMetadataGenerator::GenerateMetadata(Orvo::Utils::IRandom& random) const {
    LeaderboardMetadata metadata;
    for (const auto& populator : _populators) populator->PopulateMetadata(metadata, random);
    return metadata;
}

// Replaces entries that were generated before the run started, because the player's highest stage may have changed since then.
void LocalLeaderboardModule::OnSeasonStarting() {
    if (auto* data = GetOrCreateSaveData<LocalLeaderboardModuleSaveData>()) data->SetLeaderboardEntries(GenerateEntries());
}

// Fills only an empty list. Entries loaded from the save stay, so the player keeps the same
// opponents and scores during a run.
void LocalLeaderboardModule::Initialize() {
    auto* data = GetOrCreateSaveData<LocalLeaderboardModuleSaveData>();
    if (data && data->LeaderboardEntries().empty()) data->SetLeaderboardEntries(GenerateEntries());
}

void LocalLeaderboardModule::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    if (_areAboveHighestStage) dependencies.insert(typeid(WorldManager));
}

LocalLeaderboardModuleSaveData::Entries LocalLeaderboardModule::GenerateEntries() const {
    Orvo::Utils::IRandom& random = RandomHelper::GlobalRng();
    LocalLeaderboardModuleSaveData::Entries entries;
    auto* world = _areAboveHighestStage ? AGame::Service<WorldManager>() : nullptr;
    // The index counts from 0, so adding 1 gives the number of stages: index 11 becomes 12.
    // Without the option or the service, nothing is added to the scores.
    int highestStage = world ? world->HighestStageIndexCompleted() + 1 : 0;
    for (const std::string& name : RandomHelper::RandomItems(_names, static_cast<int>(_scores.size()))) {
        // entries.size() is the index of the score for this name, because the entry is added only
        // afterwards. With 12 stages and a score of 20, the random factor gives 18 to 22, so the
        // entry gets 30 to 34. The stages are added after the variation and count in full.
        double score = highestStage + std::round(_scores[entries.size()] * random.NextFloat(0.9f, 1.1f));
        entries.push_back({name, name, score, _metadata ? _metadata->GenerateMetadata(random) : LeaderboardMetadata()});
    }
    return entries;
}

std::optional<LeaderboardSeasonModule::Window> LeaderboardSeasonModule::TryGetWindowWithContext() {
    return _windowDefinition && _leaderboard ? std::optional(Window{_windowDefinition.Get(), _leaderboard}) : std::nullopt;
}

void LeaderboardSeasonModule::OpenWindow() const {
    if (_windowDefinition) _windowDefinition->OpenWindow(_leaderboard);
    else Debug::LogWarning(fmt::format("[LeaderboardSeasonModule] No window definition assigned on {}.", UniqueID()), this);
}

// Without the season service there are no subscriptions, and FindSeason finds nothing. A season
// event can make another run the current one, so both handlers dispatch Changed.
void SeasonalityLocalLeaderboardProvider::Initialize(const std::string& leaderboardId) {
    ALocalLeaderboardProvider::Initialize(leaderboardId);
    _seasons = AGame::Service<SeasonalityManager>();
    if (!_seasons) return;
    _subscriptions.Listen(_seasons->SeasonStateChanged, {this, &SeasonalityLocalLeaderboardProvider::OnSeasonStateChanged});
    _subscriptions.Listen(_seasons->SeasonsRefreshed, {this, &SeasonalityLocalLeaderboardProvider::OnSeasonsRefreshed});
}

void SeasonalityLocalLeaderboardProvider::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    dependencies.insert(typeid(SeasonalityManager));
}

// A given version is matched by ID text alone, whatever the state of the run. An empty version
// picks the current run: one in progress if there is one, otherwise one in overtime.
SeasonInstance* SeasonalityLocalLeaderboardProvider::FindSeason(const std::string& version) const {
    if (!_seasons) return nullptr;
    if (!version.empty()) return _seasons->TryGetSeason([&](const SeasonInstance& season) { return season.IDText() == version; });
    auto withState = [this, now = Orvo::Timer::TimerUtils::UtcNow()](SeasonState state) {
        return _seasons->TryGetSeason([&](const SeasonInstance& season) {
            if (season.CurrentState() != state || !season.IsValid()) return false;
            // A closed season keeps the state that it got while the clock was ahead.
            bool isStateWrong = !season.Definition()->Enabled() && season.StartDate() > now;
            // Seasons without data of this module are passed over, so they can't hide the one that
            // has the leaderboard. A disabled season that starts tomorrow is skipped too, even if
            // its state is InProgress.
            return !isStateWrong && DataOf(&season);
        });
    };
    SeasonInstance* running = withState(SeasonState::InProgress);
    return running ? running : withState(SeasonState::Overtime);
}

LocalLeaderboardModuleSaveData* SeasonalityLocalLeaderboardProvider::DataOf(const SeasonInstance* season) const {
    return season && _seasonModuleID ? season->TryGetModuleData<LocalLeaderboardModuleSaveData>(_seasonModuleID->SaveID()) : nullptr;
}

LeaderboardEntry SeasonalityLocalLeaderboardProvider::PlayersEntry(const LocalLeaderboardModuleSaveData& data) const {
    LeaderboardEntry entry;
    entry.PlayerId = PlayerId();
    entry.Score = data.PlayerScore();
    if (auto* profile = AGame::Service<Profile::IProfileManager>()) entry.PlayerName = profile->ShownName();
    // The player may have changed the name or picture since the score was saved.
    if (auto* leaderboards = AGame::Service<Leaderboards::LeaderboardsManager>()) entry.Metadata = leaderboards->GetPlayerMetadata();
    // Only what the current metadata lacks is taken from the saved metadata, so an old value
    // doesn't replace a current one. The rank isn't set here, because it depends on the other
    // entries.
    entry.Metadata.Merge(data.PlayerMetadata().Without(entry.Metadata));
    return entry;
}

std::optional<LeaderboardEntries> SeasonalityLocalLeaderboardProvider::TryGetEntries(const std::string& version) const {
    LeaderboardEntries entries;
    auto* data = DataOf(FindSeason(version));
    if (!data) return _seasons && !version.empty() ? std::optional(entries) : std::nullopt;  // an empty list means that the run was removed
    for (const LocalLeaderboardEntry& other : data->LeaderboardEntries()) entries.push_back({other});
    // Must come after the generated entries, because the stable sort keeps the order of equal
    // scores.
    entries.push_back(PlayersEntry(*data));
    // If scores are equal, generated entries rank above the player, because they had the score first.
    std::ranges::stable_sort(entries, std::greater(), &LeaderboardEntry::Score);
    // Ranks count from 0, and equal scores still get different ranks. Scores of 30, 30, 12 and 0
    // get 0, 1, 2 and -1. The sort has put scores of 0 at the end, so the ranks have no gaps.
    for (int rank = 0; LeaderboardEntry & entry : entries) entry.RankIndex = entry.Score > 0 ? rank++ : -1;
    return entries;
}

Leaderboards::Answer<std::vector<LeaderboardVersion>> SeasonalityLocalLeaderboardProvider::GetVersions(int) {
    SeasonInstance* season = FindSeason("");
    // FindSeason may also return a run in overtime, which isn't reported here. In that case, and
    // with no run at all, the answer is one default version, not an empty list. The limit is
    // ignored, because at most one version is returned.
    if (season && season->CurrentState() == SeasonState::InProgress) {
        co_return std::vector{LeaderboardVersion{season->IDText(), season->StartDate(), season->EndDate()}};
    }
    co_return std::vector{LeaderboardVersion()};
}

Leaderboards::Answer<LeaderboardEntry> SeasonalityLocalLeaderboardProvider::TrySetScoreForPlayer(double score, LeaderboardMetadata metadata,
                                                                                                 std::string version) {
    SeasonInstance* season = FindSeason(version);
    auto* data = DataOf(season);
    // If data isn't null, the season was found, so its state can be read. A run in overtime still
    // shows its entries but takes no new score.
    if (!data || season->CurrentState() != SeasonState::InProgress) co_return std::nullopt;
    auto* leaderboards = AGame::Service<Leaderboards::LeaderboardsManager>();
    // Takes out the player's current metadata, because PlayersEntry adds the up-to-date values on
    // each read.
    data->SetPlayerScore(score, leaderboards ? metadata.Without(leaderboards->GetPlayerMetadata()) : metadata);
    co_return co_await GetPlayerScore("");
}

void LeaderboardSeasonModule::Describe(Engine::TypeBuilder<LeaderboardSeasonModule>& type) {
    type.SaveName("LeaderboardSeasonModule").FormerName("ChallengeLeaderboardModule").Base<ASeasonModule>();
    type.Field<&LeaderboardSeasonModule::_uniqueID>();
    type.Field<&LeaderboardSeasonModule::_leaderboard>().Needed("The season has no leaderboard. Set one.");
    type.Field("window", &LeaderboardSeasonModule::_windowDefinition);
}
void LocalLeaderboardModuleSaveData::Describe(Engine::TypeBuilder<LocalLeaderboardModuleSaveData>& type) {
    type.Name("Entities.Seasonality.ModuleBundles.Leaderboards.Data.LocalLeaderboardModuleSaveData");
    type.Saved<&LocalLeaderboardModuleSaveData::_playerScore>().AtLeast(0);
    type.Saved<&LocalLeaderboardModuleSaveData::_playerMetadata>();
    type.Saved<&LocalLeaderboardModuleSaveData::_leaderboardEntries>().Replace();
}
void AvatarLocalLeaderboardMetadataPopulator::Describe(Engine::TypeBuilder<AvatarLocalLeaderboardMetadataPopulator>& type) {
    type.Field("avatars", &AvatarLocalLeaderboardMetadataPopulator::_definitions);
}
void LocalLeaderboardMetadataGenerator::Describe(Engine::TypeBuilder<LocalLeaderboardMetadataGenerator>& type) {
    type.Field<&LocalLeaderboardMetadataGenerator::_populators>();
}
void LocalLeaderboardModule::Describe(Engine::TypeBuilder<LocalLeaderboardModule>& type) {
    type.Base<UniqueSeasonModule>();
    type.Fields<&LocalLeaderboardModule::_names, &LocalLeaderboardModule::_scores, &LocalLeaderboardModule::_areAboveHighestStage,
                &LocalLeaderboardModule::_metadata>();
    // An empty text means that the check passed. GenerateEntries draws one name per score, so 10
    // scores need at least 10 names.
    type.Check([](const LocalLeaderboardModule& leaderboard) {
        return leaderboard._names.size() < leaderboard._scores.size() ? "There are more scores than names. Add a name for each score." : "";
    });
}
void SeasonalityLocalLeaderboardProvider::Describe(Engine::TypeBuilder<SeasonalityLocalLeaderboardProvider>& type) {
    type.Field("module", &SeasonalityLocalLeaderboardProvider::_seasonModuleID);
}
// Only the authored scores have to rise. The random factor can swap close ones, such as 100 and
// 110 turning into 110 and 99, so TryGetEntries has to sort.
static const Engine::RulesOf<LocalLeaderboardModule> rules({.rising = {{"scores", ""}}});

}  // namespace Entities::Seasonality

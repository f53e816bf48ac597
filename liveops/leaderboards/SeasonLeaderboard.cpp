#include "liveops/leaderboards/SeasonLeaderboard.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/random/RandomHelper.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "services/account/IPlayerAccount.h"

namespace Entities::Seasonality {

using Leaderboards::LeaderboardEntries;
using Leaderboards::LeaderboardEntry;
using Leaderboards::LocalLeaderboardEntry;
using Orvo::Core::AGame;
using Orvo::Seasonality::SeasonalityManager;
using Orvo::Seasonality::SeasonInstance;
using Orvo::Seasonality::SeasonState;
using Orvo::Utils::RandomHelper;
using Profile::AProfileCosmeticDefinition;
using Profile::LocalProfileManager;

void LocalLeaderboardModuleSaveData::SetLeaderboardEntries(Entries entries) {
    _leaderboardEntries = std::move(entries);
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

// The others

void AvatarLocalLeaderboardMetadataPopulator::PopulateMetadata(LeaderboardMetadata& metadata, Orvo::Utils::IRandom& random) const {
    metadata.SetValue(LeaderboardMetadata::AVATAR, RandomHelper::RandomItem(_definitions, &random));
}

LeaderboardMetadata LocalLeaderboardMetadataGenerator::GenerateMetadata(Orvo::Utils::IRandom& random) const {
    LeaderboardMetadata metadata;
    for (const auto& populator : _populators) populator->PopulateMetadata(metadata, random);
    return metadata;
}

void LocalLeaderboardModule::Initialize() {
    auto* data = GetOrCreateSaveData<LocalLeaderboardModuleSaveData>();
    if (data && data->LeaderboardEntries().empty()) data->SetLeaderboardEntries(MakeUpEntries());
}

LocalLeaderboardModuleSaveData::Entries LocalLeaderboardModule::MakeUpEntries() const {
    Orvo::Utils::IRandom& random = RandomHelper::GlobalRng();
    LocalLeaderboardModuleSaveData::Entries entries;
    for (const std::string& name : RandomHelper::RandomItems(_names, static_cast<int>(_scores.size()))) {
        double score = std::round(_scores[entries.size()] * random.NextFloat(0.9f, 1.1f));
        entries.push_back({name, name, score, _metadata ? _metadata->GenerateMetadata(random) : LeaderboardMetadata()});
    }
    return entries;
}

// The player

static LeaderboardEntry PlayersEntry(double score) {
    LeaderboardEntry entry;
    entry.IsPlayer = true;
    entry.Score = score;
    if (auto* account = AGame::Service<Orvo::Accounts::IPlayerAccount>()) entry.PlayerId = account->PlayerId();
    auto* profile = AGame::Service<LocalProfileManager>();
    if (!profile) return entry;
    entry.PlayerName = profile->GetName();
    for (const auto& module : profile->CosmeticModules()) {
        if (Engine::Is<Profile::AvatarCosmeticModule>(module.Get())) {
            entry.Metadata.SetValue(LeaderboardMetadata::AVATAR, Engine::Ref<AProfileCosmeticDefinition>(module->EquippedCosmetic()));
        }
    }
    return entry;
}

// All of them

void SeasonalityLocalLeaderboardProvider::Start() {
    _seasons = AGame::Service<SeasonalityManager>();
    if (!_seasons) return;
    _seasons->SeasonStateChanged.AddListener({this, &SeasonalityLocalLeaderboardProvider::OnSeasonStateChanged});
    _seasons->SeasonsRefreshed.AddListener({this, &SeasonalityLocalLeaderboardProvider::OnSeasonsRefreshed});
}

void SeasonalityLocalLeaderboardProvider::Stop() {
    if (!_seasons) return;
    _seasons->SeasonStateChanged.RemoveListener({this, &SeasonalityLocalLeaderboardProvider::OnSeasonStateChanged});
    _seasons->SeasonsRefreshed.RemoveListener({this, &SeasonalityLocalLeaderboardProvider::OnSeasonsRefreshed});
    _seasons = nullptr;
}

void SeasonalityLocalLeaderboardProvider::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    dependencies.insert(typeid(SeasonalityManager));
}

SeasonInstance* SeasonalityLocalLeaderboardProvider::FindSeason(const std::string& cycle) const {
    if (!_seasons || cycle.empty()) return nullptr;
    return _seasons->TryGetSeason([&](const SeasonInstance& season) { return season.IDText() == cycle; });
}

LocalLeaderboardModuleSaveData* SeasonalityLocalLeaderboardProvider::DataOf(const std::string& cycle) const {
    SeasonInstance* season = FindSeason(cycle);
    return season && _seasonModuleID ? season->TryGetModuleData<LocalLeaderboardModuleSaveData>(_seasonModuleID->SaveID()) : nullptr;
}

std::string SeasonalityLocalLeaderboardProvider::CurrentCycle() const {
    auto* module = _seasons ? _seasons->TryGetActiveUniqueModule<LocalLeaderboardModule>(_seasonModuleID.Get()) : nullptr;
    return module ? module->ParentSeason()->IDText() : "";
}

bool SeasonalityLocalLeaderboardProvider::IsOver(const std::string& cycle) const {
    SeasonInstance* season = FindSeason(cycle);
    return season && (season->CurrentState() == SeasonState::Overtime || season->CurrentState() == SeasonState::Ended);
}

LeaderboardEntries SeasonalityLocalLeaderboardProvider::Entries(const std::string& cycle) const {
    auto* data = DataOf(cycle);
    if (!data) return {};
    LeaderboardEntries entries;
    for (const LocalLeaderboardEntry& other : data->LeaderboardEntries()) entries.push_back({other});
    entries.push_back(PlayersEntry(data->PlayerScore()));
    // Whoever had a score first stands before the player.
    std::ranges::stable_sort(entries, std::greater(), &LeaderboardEntry::Score);
    for (int rank = 1; LeaderboardEntry& entry : entries) entry.Rank = entry.Score > 0 ? rank++ : 0;
    return entries;
}

bool SeasonalityLocalLeaderboardProvider::TrySetScore(double score) {
    std::string cycle = CurrentCycle();
    auto* data = DataOf(cycle);
    if (!data || FindSeason(cycle)->CurrentState() != SeasonState::InProgress) return false;
    data->SetPlayerScore(score);
    return true;
}

void LeaderboardSeasonModule::Describe(Engine::TypeBuilder<LeaderboardSeasonModule>& type) {
    type.SaveName("LeaderboardSeasonModule").FormerName("ChallengeLeaderboardModule").Base<ASeasonModule>();
    type.Field("uniqueID", &LeaderboardSeasonModule::_uniqueID);
    type.Field("leaderboard", &LeaderboardSeasonModule::_leaderboard);
}
void LocalLeaderboardModuleSaveData::Describe(Engine::TypeBuilder<LocalLeaderboardModuleSaveData>& type) {
    type.Name("Entities.Seasonality.ModuleBundles.Leaderboards.Data.LocalLeaderboardModuleSaveData");
    type.Saved("playerScore", &LocalLeaderboardModuleSaveData::_playerScore);
    type.Saved("leaderboardEntries", &LocalLeaderboardModuleSaveData::_leaderboardEntries).Replace();
}
void AvatarLocalLeaderboardMetadataPopulator::Describe(Engine::TypeBuilder<AvatarLocalLeaderboardMetadataPopulator>& type) {
    type.Field("avatars", &AvatarLocalLeaderboardMetadataPopulator::_definitions);
}
void LocalLeaderboardMetadataGenerator::Describe(Engine::TypeBuilder<LocalLeaderboardMetadataGenerator>& type) {
    type.Field("populators", &LocalLeaderboardMetadataGenerator::_populators);
}
void LocalLeaderboardModule::Describe(Engine::TypeBuilder<LocalLeaderboardModule>& type) {
    type.Base<UniqueSeasonModule>();
    type.Field("names", &LocalLeaderboardModule::_names);
    type.Field("scores", &LocalLeaderboardModule::_scores);
    type.Field("metadata", &LocalLeaderboardModule::_metadata);
}
void SeasonalityLocalLeaderboardProvider::Describe(Engine::TypeBuilder<SeasonalityLocalLeaderboardProvider>& type) {
    type.Field("module", &SeasonalityLocalLeaderboardProvider::_seasonModuleID);
}
static const Engine::Described<LeaderboardSeasonModule> shown;
static const Engine::Described<LocalLeaderboardModuleSaveData> data;
static const Engine::Described<AvatarLocalLeaderboardMetadataPopulator> avatars;
static const Engine::Described<LocalLeaderboardMetadataGenerator> metadata;
static const Engine::Described<LocalLeaderboardModule> kept;
static const Engine::Described<SeasonalityLocalLeaderboardProvider> provider;

}  // namespace Entities::Seasonality

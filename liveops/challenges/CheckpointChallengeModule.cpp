/*
 * Keeps a player's progress through a staged challenge and decides when an attempt may start, a
 * reward may be claimed and the checkpoint may move. The save data of one season hold the current
 * stage and the unpaid reward, while a persistent entry carries the highest stage, the checkpoint
 * and the claimed rewards into later seasons. TryStartRun() takes an attempt and loads the level,
 * TrySetCurrentStage() records reached stages, and after the claim Advance() moves the checkpoint.
 * Listeners notified on the way can remove the module, so claiming and advancing test a reference
 * to it before they go on.
 */
#include "liveops/challenges/CheckpointChallengeModule.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/draft/progression/InGameLevelDefinition.h"
#include "game/level/fight/flow/LevelDifficultyScaling.h"
#include "game/level/fight/run/ALevelMutator.h"
#include "game/level/fight/run/AfterLevelData.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/world/StageDefinitions.h"
#include "liveops/challenges/ChallengeEntryCostModule.h"
#include "liveops/challenges/ChallengeLevelContext.h"
#include "liveops/challenges/ChallengeMutatorModule.h"
#include "liveops/challenges/ChallengeProgressRewards.h"
#include "liveops/seasons/modules/SeasonBadge.h"
#include "services/news/INewsFeed.h"
#include "services/news/Leftovers.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Core::Announce;
using Orvo::Rewards::TieredBundleGeneratorContext;

// Only warns. The module keeps working without a provider, but Entry() is then null and the
// getters return their defaults, such as checkpoint 0 and highest stage -1.
void WarnWithoutProvider(const Orvo::Seasonality::UniqueSeasonModule& owner, const Orvo::Seasonality::PersistenceProviderReference& reference) {
    if (reference.TryResolve(owner)) return;
    Debug::LogWarning(fmt::format("[{}] No PersistenceProviderModule found on season {} for {}.", Engine::Type::NameOf(owner),
                                  owner.ParentSeason() ? owner.ParentSeason()->IDText() : "", owner.UniqueID()));
}

CheckpointChallengePersistentEntry* CheckpointChallengeModule::Entry() const {
    return PersistentEntryOf<CheckpointChallengePersistentEntry>(*this, _persistenceProvider);
}
ChallengeEntryCostModule* CheckpointChallengeModule::EntryCost() const { return TryGetModule<ChallengeEntryCostModule>(); }
AChallengeProgressRewardsModule* CheckpointChallengeModule::ProgressRewards() const { return TryGetModule<AChallengeProgressRewardsModule>(); }

std::vector<Engine::Ref<Level::ALevelMutator>> CheckpointChallengeModule::LevelMutators() const {
    auto* mutators = TryGetModule<ChallengeMutatorModule>();
    return mutators ? mutators->ActiveMutators() : std::vector<Engine::Ref<Level::ALevelMutator>>();
}

// Returns at least the checkpoint, because the saved stage is missing or 0 until the season has started.
int CheckpointChallengeModule::CurrentStageIndex() const {
    return std::max(SavedData<ChallengeModuleSaveData>().CurrentStageIndex(), CheckpointStageIndex());
}
int CheckpointChallengeModule::CheckpointStageIndex() const {
    auto* entry = Entry();
    return entry ? entry->CheckpointStageIndex : 0;
}
int CheckpointChallengeModule::MaxReachedStageIndex() const {
    auto* entry = Entry();
    return entry ? entry->MaxReachedStageIndex : -1;
}

// The rewards of earlier checkpoints count as claimed, because the player must claim a reward before advancing.
int CheckpointChallengeModule::IntervalRewardsClaimed() const {
    auto* entry = Entry();
    if (!entry) return 0;
    // With checkpoint 20 and interval 10, two rewards count as claimed, whatever the ladder says.
    // If the ladder also contains number 3, the result is 3. Counting stops at the first gap.
    int claimed = entry->CheckpointStageIndex / _checkpointStageInterval;
    while (entry->Claimed.IsClaimed(claimed + 1)) ++claimed;
    return claimed;
}

// The limit itself is a valid index: with a limit of 25, 30 becomes 25, and HasReachedMaxStage()
// is then true. Without a limit, only negative values change.
int CheckpointChallengeModule::Clamp(int stageIndex) const {
    return std::clamp(stageIndex, 0, HasMaxStageLimit() ? _maxStageLimit : std::numeric_limits<int>::max());
}

void CheckpointChallengeModule::RecordStageReached(int index) {
    auto* entry = Entry();
    // Clamped before the comparison, so that an index beyond the limit can't raise the record
    // above it.
    index = Clamp(index);
    if (!entry || index <= entry->MaxReachedStageIndex) return;
    entry->MaxReachedStageIndex = index;
    entry->SetChanged();
}

void CheckpointChallengeModule::TrySetCurrentStage(int index) {
    // Must come first, because the upper bound below depends on the highest stage reached.
    RecordStageReached(index);
    // With checkpoint 10, interval 10 and index 23, the record becomes 23 but the current stage
    // only 19. The player gets past the next checkpoint through Advance(), not by playing on.
    int checkpoint = CheckpointStageIndex(), last = checkpoint + _checkpointStageInterval - 1;
    if (HasMaxStageLimit()) last = std::min(last, _maxStageLimit);
    // Raising the bound to the checkpoint keeps the range for std::clamp valid. Without an entry,
    // the highest stage is -1 and the checkpoint 0, and a lower bound above the upper one would be
    // undefined behaviour.
    last = std::max(std::min(last, MaxReachedStageIndex()), checkpoint);
    if (auto* data = SaveData()) data->SetCurrentStageIndex(Clamp(std::clamp(index, checkpoint, last)));
    DispatchStateChanged();
}

// Skips the bounds of the checkpoints but not the stage limit. A stage below the checkpoint is
// stored, yet CurrentStageIndex() still returns the checkpoint.
void CheckpointChallengeModule::ForceSetCurrentStage(int index) {
    RecordStageReached(index);
    if (auto* data = SaveData()) data->SetCurrentStageIndex(Clamp(index));
    DispatchStateChanged();
}

// Clears both the persistent entry and the data of this season. Seen and InfoSeen stay set, so the
// badge doesn't come back, and an unpaid reward is kept as well.
void CheckpointChallengeModule::ResetProgress() {
    if (auto* entry = Entry()) {
        entry->MaxReachedStageIndex = -1;
        entry->CheckpointStageIndex = 0;
        entry->Claimed = {};
        entry->SetChanged();
    }
    SetLastSeenStageIndex(0);
    if (auto* data = SaveData()) data->SetCurrentStageIndex(0);
    DispatchStateChanged();
}

bool CheckpointChallengeModule::HasAttemptAvailable() const { return !EntryCost() || EntryCost()->HasAttempt(); }

bool CheckpointChallengeModule::IsPlayActionAvailable() const {
    // EntryCost() can't be null in the last term, because HasAttemptAvailable() is true for a
    // challenge without a cost module.
    return IsInProgress() && IsUnlocked() && !IsAdvanceAvailable() && (HasAttemptAvailable() || EntryCost()->CanPurchaseMoreAttempts());
}

std::shared_ptr<Level::ALevelContext> CheckpointChallengeModule::GenerateLevelContext() { return std::make_shared<ChallengeLevelContext>(*this); }

// TryStartRun() doesn't wait for this task, so a loading error must be handled here. The
// parameters are references held by value, because the coroutine can outlive the call that started
// it. paidTo is null if the attempt was free.
static Engine::Task<> Play(Engine::Ref<CheckpointChallengeModule> challenge, Engine::Ref<ChallengeEntryCostModule> paidTo) {
    try {
        co_await AGame::Service<Level::LevelManager>()->StartLevelAsync(challenge->GenerateLevelContext());
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("The challenge didn't start: {}", error.what()));
        if (paidTo) paidTo->ReturnAttempt();
    }
}

bool CheckpointChallengeModule::TryStartRun() {
    auto* levels = AGame::Service<Level::LevelManager>();
    if (!levels || !levels->CanStartLevel() || !IsInProgress() || !_stageGroup) return false;
    if (!IsUnlocked()) {
        Debug::LogWarning(fmt::format("Cannot start challenge {}: unlock requirement not met.", UniqueID()));
        return false;
    }
    auto* cost = EntryCost();
    // The attempt is consumed as the very last check, so none of the refusals above costs the
    // player anything. A waiting checkpoint also blocks the start until the player advances.
    if (IsAdvanceAvailable() || (cost && !cost->TryConsumeAttempt())) return false;
    SendLeftovers();  // sends the reward of an earlier attempt that ended because its next floor failed to load
    // Set before the level starts, because OnRunStarting() reads it.
    _isAttemptNew = true;
    Play(this, cost);
    // Means that the attempt was taken and loading has begun. A later failure is handled in Play()
    // and doesn't reach the caller.
    return true;
}

// Sends the event only now, when the attempt can no longer be returned. Otherwise, a player could start and leave again and again to earn points.
void CheckpointChallengeModule::OnRunStarting(Level::RunInstance&) {
    // Reads and clears the flag in one step, so the later battles of the same attempt don't send
    // the event again.
    if (std::exchange(_isAttemptNew, false)) Announce("A challenge has begun", ChallengeRunStartedEvent{{}, this});
}

void CheckpointChallengeModule::SetUnpaidFloors(Orvo::Rewards::Reward pay) {
    if (auto* data = SaveData()) data->SetUnpaidFloors(std::move(pay));
}

// Includes earlier runs of the season. If one of them ended during its last attempt, it isn't initialised after a restart, so it can't send the reward.
void CheckpointChallengeModule::SendLeftovers() {
    for (const auto& season : ParentSeason()->AllSeasons()) {
        // The module's own season has an equal start date and therefore isn't later, so its
        // leftovers are included.
        bool isLater = season && season->StartDate() > ParentSeason()->StartDate();  // the player may be in a battle of the later run
        auto* data = season && !isLater && ID() ? season->TryGetModuleData<ChallengeModuleSaveData>(ID()->SaveID()) : nullptr;
        if (!data || !data->UnpaidFloors()) continue;
        Orvo::Rewards::Reward reward = data->UnpaidFloors();
        // Emptied before sending, so that a nested call finds nothing to send twice. If sending
        // fails, the reward is put back for the next try.
        data->SetUnpaidFloors(nullptr);
        if (!Orvo::News::TrySendLeftovers(season->IDText() + "_" + UniqueID(), reward, "Challenges/Title")) data->SetUnpaidFloors(reward);
    }
}

void CheckpointChallengeModule::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    // Initialize() can send leftovers straight away, so the news feed has to be loaded before the
    // challenge.
    dependencies.insert(typeid(Orvo::News::INewsFeed));
}

// Doesn't wait until the window is closed, so that later windows open above it.
Engine::Task<> CheckpointChallengeModule::OnRunLevelClosed(std::shared_ptr<Level::RunInstance>) {
    if (IsInProgress()) OpenWindow();
    co_return;
}

bool CheckpointChallengeModule::IsCheckpointRewardClaimable() const {
    // With highest stage 20 and interval 10, two rewards are earned, so one is claimable if only
    // one was claimed. Before the first attempt, -1 / 10 is 0 in integer division, and nothing is
    // claimable.
    return _checkpointRewardGenerator && IntervalRewardsClaimed() < MaxReachedStageIndex() / _checkpointStageInterval;
}

TieredBundleGeneratorContext CheckpointChallengeModule::CurrentCheckpointRewardGeneratorContext() const {
    // Tiers count from 1, and the earliest unclaimed one comes first. A player who has passed
    // several checkpoints claims their rewards one by one.
    return TieredBundleGeneratorContext(IntervalRewardsClaimed() + 1);
}

bool CheckpointChallengeModule::TryToClaimIntervalReward(Orvo::Rewards::ClaimMetaData metaData) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    if (!claimer || !IsCheckpointRewardClaimable()) return false;
    auto context = CurrentCheckpointRewardGeneratorContext();
    Orvo::Rewards::Reward reward = _checkpointRewardGenerator->GenerateReward(true, &context);
    Engine::Ref<CheckpointChallengeModule> self(this);
    // Can't be null here: without an entry the highest stage is -1, and no reward would be
    // claimable.
    auto* entry = Entry();
    // Marked before the claim, because the module may be gone afterwards. The flag delays saving
    // until the end of the frame, so the claim made below is included.
    entry->SetChanged();
    if (!entry->Claimed.TryClaim({context.Tier}, [&] { return claimer->TryClaim(reward, std::move(metaData)); })) {
        Debug::LogError("Failed to claim interval reward.");
        return false;
    }
    // The reward has been paid, so the result is true even if the module no longer exists. The
    // same holds after each notification below, which is why the reference is tested every time.
    if (!self) return true;
    Announce("The reward of a checkpoint was claimed",
             ChallengeCheckpointRewardClaimedEvent{{}, ParentSeason(), context.Tier, context.Tier * _checkpointStageInterval, reward});
    if (self) DispatchStateChanged();
    if (self) TryAutoAdvance();
    return true;
}

bool CheckpointChallengeModule::IsAdvanceAvailable() const {
    int checkpoint = CheckpointStageIndex();
    // With checkpoint 10 and interval 10, this becomes true at highest stage 20. A checkpoint at
    // the limit is the last one.
    return !(HasMaxStageLimit() && checkpoint >= _maxStageLimit) && MaxReachedStageIndex() >= checkpoint + _checkpointStageInterval;
}

bool CheckpointChallengeModule::CanAdvance() const {
    return IsAdvanceAvailable() && !IsCheckpointRewardClaimable() && !(ProgressRewards() && ProgressRewards()->HasClaimableRewards());
}

int CheckpointChallengeModule::NextStageIndex() const {
    int checkpoint = Clamp(CheckpointStageIndex() + _checkpointStageInterval);
    // With checkpoint 10, interval 10 and highest stage 23, the next attempt starts at 23. With
    // highest stage 35 it starts at 29, the last stage before the checkpoint after next.
    return IsAdvanceAvailable() ? Clamp(std::clamp(MaxReachedStageIndex(), checkpoint, checkpoint + _checkpointStageInterval - 1))
                                : CurrentStageIndex();
}

bool CheckpointChallengeModule::Advance() {
    if (!CanAdvance()) return false;
    // Must happen before the checkpoint moves. With highest stage 23, moving from 10 to 20 first
    // would make advancing unavailable, and NextStageIndex() would return the old current stage or
    // the checkpoint instead of 23.
    if (auto* data = SaveData()) data->SetCurrentStageIndex(NextStageIndex());
    auto* entry = Entry();
    entry->CheckpointStageIndex = Clamp(entry->CheckpointStageIndex + _checkpointStageInterval);
    entry->SetChanged();
    Engine::Ref<CheckpointChallengeModule> self(this);
    // Resets only after the checkpoint has moved. A state change of the rewards leads back to
    // TryAutoAdvance(), which must then judge the new checkpoint and not advance from the old one
    // again.
    if (ProgressRewards()) ProgressRewards()->ResetRewards();
    if (self) DispatchStateChanged();
    return true;
}

void CheckpointChallengeModule::TryAutoAdvance() {
    // Needs no check of its own, because Advance() does nothing while a reward is unclaimed. Each
    // call moves by one interval at most.
    if (_autoAdvance) Advance();
}

int CheckpointChallengeModule::LastSeenStageIndex() const { return SavedData<ChallengeModuleSaveData>().LastSeenStageIndex(); }
void CheckpointChallengeModule::SetLastSeenStageIndex(int index) {
    if (auto* data = SaveData()) data->SetLastSeenStageIndex(index);
}

bool CheckpointChallengeModule::IsNew() const {
    auto* entry = Entry();
    // Without an entry, a challenge is never new, since MarkSeen() would have nowhere to record
    // that the player has seen it.
    return IsUnlocked() && entry && !entry->Seen;
}

void CheckpointChallengeModule::MarkSeen() {
    auto* entry = Entry();
    // Returning early means that the badge and the listeners are updated only the first time,
    // although OpenWindow() calls this on each opening.
    if (!entry || entry->Seen) return;
    entry->Seen = true;
    entry->SetChanged();
    UpdateBadge();
    DispatchStateChanged();
}

bool CheckpointChallengeModule::HasSeenInfo() const {
    auto* entry = Entry();
    return entry && entry->InfoSeen;
}

void CheckpointChallengeModule::OpenInfoWindow() {
    if (!_infoWindow) return;
    if (auto* entry = Entry(); entry && !entry->InfoSeen) {
        // Recorded before the window opens, so code that runs during the opening already gets true
        // from HasSeenInfo().
        entry->InfoSeen = true;
        entry->SetChanged();
    }
    _infoWindow->OpenWindow(ParentSeason());
}

void CheckpointChallengeModule::OpenWindow(Engine::Action<Orvo::View::WindowReturnData> onClosed) {
    if (!_window) return;
    // Copies what is needed later, because MarkSeen() notifies listeners that may remove the
    // module. No member is used after that call.
    Engine::Ref<Orvo::View::WindowDefinition> window = _window;
    Engine::Ref<SeasonInstance> season = ParentSeason();
    MarkSeen();
    window->OpenWindow(season.Get(), std::move(onClosed));
}

std::optional<CheckpointChallengeModule::Window> CheckpointChallengeModule::TryGetWindowWithContext() {
    return _window && IsUnlocked() ? std::optional(Window{_window.Get(), ParentSeason()}) : std::nullopt;
}

bool CheckpointChallengeModule::NeedsBadge() const { return IsInProgress() && IsNew(); }
void CheckpointChallengeModule::UpdateBadge() {
    Orvo::Seasonality::SetSeasonBadge(_notificationHolder.Get(), *this, &CheckpointChallengeModule::NeedsBadge);
}

// Stores the floor of the next attempt for the window after a defeat, because a defeat on the first floor of an attempt costs one floor. If the season
// has ended during the attempt, there is no next one.
void CheckpointChallengeModule::OnRunEnded(const Level::RunEndedEvent& event) {
    auto* level = ChallengeLevelContext::Of(event.Run.get());
    // The event arrives for every run, including those of other challenges and normal levels, so
    // anything that doesn't belong to this one is filtered out.
    if (!level || level->Challenge() != this || event.Run->IsWin() || !IsInProgress()) return;
    // Adds 1 because stage indices count from 0 while floors count from 1: index 12 is floor 13.
    event.Run->AfterLevelData().Set(_nextFloorKey.Get(), NextStageIndex() + 1);
}

void CheckpointChallengeModule::OnSeasonStarting() {
    // A new season begins at the checkpoint, not at the last stage. A player with checkpoint 20
    // who had got to stage 27 starts at 20 again, but the highest stage is kept.
    if (auto* data = SaveData()) data->SetCurrentStageIndex(CheckpointStageIndex());
}

void CheckpointChallengeModule::Initialize() {
    WarnWithoutProvider(*this, _persistenceProvider);
    // Evaluated before UpdateBadge() below, because the badge depends on IsUnlocked().
    _isUnlockRequirementMet = _unlockRequirement && _unlockRequirement->Evaluate();
    if (_unlockRequirement) _unlockRequirement->AddFollower({this, &CheckpointChallengeModule::OnUnlockRequirementChanged}, _subscriptions);
    if (ProgressRewards()) _subscriptions.Listen(ProgressRewards()->StateChanged, {this, &CheckpointChallengeModule::OnProgressRewardsChanged});
    _subscriptions.ListenToEvent<Level::RunEndedEvent>({this, &CheckpointChallengeModule::OnRunEnded});
    UpdateBadge();
    auto* levels = AGame::Service<Level::LevelManager>();
    if (!levels || levels->CanStartLevel()) SendLeftovers();  // otherwise the attempt is still running
}

// An unlocked challenge stays unlocked until its season is initialised again, for example after a restart.
void CheckpointChallengeModule::OnUnlockRequirementChanged() {
    // The requirement can't be null, because Initialize() registers this handler only if there is
    // one.
    if (_isUnlockRequirementMet || !_unlockRequirement->Evaluate()) return;
    _isUnlockRequirementMet = true;
    UpdateBadge();
    DispatchStateChanged();
}

std::shared_ptr<const Level::RunRewardContext> ChallengeRunRewardsModule::BuildRewardContext(Level::RunResultType result) const {
    auto* challenge = TryGetModule<CheckpointChallengeModule>();
    if (!challenge) return nullptr;
    int highestStage = challenge->MaxReachedStageIndex(),
        newStages = challenge->NextStageIndex() + challenge->StagesPerAttempt() - std::max(highestStage, 0);
    return std::make_shared<Level::RunRewardContext>(highestStage, result, 1.f, 0.f, std::max(newStages, 0));
}

void ChallengeModuleSaveData::Describe(Engine::TypeBuilder<ChallengeModuleSaveData>& type) {
    type.SaveName("ChallengeModuleSaveData").Base<ASeasonModuleSaveData>();
    type.Saved<&ChallengeModuleSaveData::_currentStageIndex>().Between(0, MaxStageNumber);
    type.Saved<&ChallengeModuleSaveData::_lastSeenStageIndex>().Between(0, MaxStageNumber);
    type.Saved<&ChallengeModuleSaveData::_unpaidFloors>();
}
void CheckpointChallengePersistentEntry::Describe(Engine::TypeBuilder<CheckpointChallengePersistentEntry>& type) {
    using Self = CheckpointChallengePersistentEntry;
    type.SaveName("CheckpointChallengePersistentEntry").Base<APersistenceProviderEntry>();
    // The range starts at -1, unlike the others, because -1 means that no stage has been reached
    // yet.
    type.Saved<&Self::MaxReachedStageIndex>().Between(-1, MaxStageNumber);
    type.Saved<&Self::CheckpointStageIndex>().Between(0, MaxStageNumber);
    type.Saved<&Self::Claimed, &Self::InfoSeen, &Self::Seen>();
}
void CheckpointChallengeModule::Describe(Engine::TypeBuilder<CheckpointChallengeModule>& type) {
    using Self = CheckpointChallengeModule;
    type.SaveName("CheckpointChallengeModule").FormerName("ChallengeLevelModule").Base<UniqueSeasonModule>();
    type.Both<&Self::_stageGroup>().field.Needed();
    type.Field<&Self::_difficultyScalingPreset>();
    type.Field<&Self::_stagesPerAttempt>().AtLeast(1);
    type.Field<&Self::_towerCountLimit>().AtLeast(0);
    // The interval is used as a divisor when rewards are counted, so 0 must be impossible.
    type.Field<&Self::_checkpointStageInterval>().AtLeast(1);
    type.Field<&Self::_window>().Needed();
    type.Fields<&Self::_maxStageLimit, &Self::_autoAdvance, &Self::_initialSkillChoices, &Self::_subsequentSkillChoices, &Self::_inGameLevelOverride,
                &Self::_persistenceProvider, &Self::_checkpointRewardGenerator, &Self::_infoWindow, &Self::_afterLevelWindow, &Self::_levelUiOverride,
                &Self::_unlockRequirement, &Self::_notificationHolder, &Self::_nextFloorKey>();
}
void ChallengeRunRewardsModule::Describe(Engine::TypeBuilder<ChallengeRunRewardsModule>& type) {
    type.SaveName("ChallengeRunRewardsModule").Base<UniqueSeasonModule>();
    type.Fields<&ChallengeRunRewardsModule::_runReward, &ChallengeRunRewardsModule::_successfulRunReward>();
}
// Checks the combination of modules, which no single module can see. Run rewards without a
// challenge are useless, because BuildRewardContext() then returns null.
static void FindMissingModules(const Orvo::Seasonality::SeasonDefinition& season, Engine::AssetReview& review) {
    bool isChallenge = !season.GetModuleTemplates<CheckpointChallengeModule>().empty();
    bool hasRules = !season.GetModuleTemplates<ChallengeMutatorModule>().empty();
    bool hasRewards = !season.GetModuleTemplates<ChallengeRunRewardsModule>().empty();
    if (isChallenge && !hasRules) review.Report("The challenge has no special rules. Add a ChallengeMutatorModule.", "modules");
    if (!isChallenge && hasRewards) review.Report("Nobody gets the rewards for runs. Add a CheckpointChallengeModule.", "modules");
}
// Exists only for its constructor, which hands the check to the asset review. Nothing else refers
// to the object.
static const Engine::Reviewed<Orvo::Seasonality::SeasonDefinition> reviewed(FindMissingModules);

}  // namespace Entities::Seasonality

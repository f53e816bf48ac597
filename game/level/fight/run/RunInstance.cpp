/*
 * Carries one run from its first wave to its reward and the final event. The wave index lives in
 * the shared level context, and SetWaveResult advances it and settles the outcome. A new run gets
 * its ID in Initialize, while a saved one keeps its own and is adjusted by AfterRead once its
 * fields are read. Missing services lead to defaults such as empty lists or index 0, but the wave,
 * result and target methods need a level context.
 */
#include "game/level/fight/run/RunInstance.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/IOrvoUserIDProvider.h"
#include "framework/core/time/DateTimeHelper.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/saving/BinaryFormatterUtils.h"
#include "framework/saving/Crypt.h"
#include "game/level/fight/flow/LevelDifficultyScaling.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/run/AfterLevelData.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/grid/Grid.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

using Orvo::Core::AGame;

Orvo::Rewards::Reward RunRewardsState::GenerateReward() const {
    // An empty reward instead of null lets RunInstance::GenerateReward put the result into its
    // list without a test.
    if (_rewardEntries.empty()) return std::make_shared<Orvo::Rewards::EmptyRewardInstance>();
    auto rewards = std::make_shared<Orvo::Rewards::MultiRewardInstance>();
    for (const RunRewardEntry& entry : _rewardEntries) rewards->AddReward(entry.Generator->GenerateReward(true, entry.Context.get()));
    return rewards;
}

RunInstance::RunInstance(std::shared_ptr<ALevelContext> context)
    : _levelContext(std::move(context)), _grid(std::make_unique<Level::Grid>(MaxGridWidth, MaxGridHeight)),
      _afterLevelData(std::make_unique<AfterLevelDataBag>()) {
    AStageDefinition* stage = _levelContext ? _levelContext->StageDefinition() : nullptr;
    // The bonus cells are the last ones and start locked. With 5 cells and 2 bonus cells, 1 and 2
    // are unlocked because 2 + 2 < 5, while 3 and 4 stay locked. Without a stage all are unlocked.
    auto& cells = _grid->Cells();
    // The first cell belongs to the hero and is always unlocked.
    for (std::size_t i = 1; i < cells.size(); ++i) cells[i].SetUnlocked(!stage || i + stage->BonusCells() < cells.size());
}

// The enemies go while the run's own members still exist, since those are destroyed only after
// this body.
RunInstance::~RunInstance() { _enemies.Clear(); }

void RunInstance::Initialize(const Engine::Ref<PlayerController>& player) {
    // Set before the test of the ID, because a continued run needs its player too.
    _player = player;
    if (!_id.empty()) return;  // a continued run already has an ID
    auto* world = AGame::Service<IWorldProgress>();
    _runIndex = world ? world->TakeNextRunIndex() : 0;
    auto* user = AGame::Service<Orvo::UserIdentification::IOrvoUserIDProvider>();
    auto now = Orvo::Utils::DateTimeHelper::ToEpochTimeMilliseconds(Orvo::DateTime::UtcNow());
    // User "u7", index 3 and time 1000 give "u7_3_1000". The time keeps the seeds of two runs
    // apart even if the index falls back to 0.
    std::string seed = fmt::format("{}_{}_{}", user ? user->GetOrvoUserID() : "", _runIndex, now);
    auto hash = Orvo::Saving::BinaryFormatterUtils::GetMD5Hash({reinterpret_cast<const std::uint8_t*>(seed.data()), seed.size()});
    _id = Orvo::Saving::ToBase64({reinterpret_cast<const char*>(hash.data()), hash.size()});
}

bool RunInstance::CanContinue() const {
    AStageDefinition* stage = _levelContext ? _levelContext->StageDefinition() : nullptr;
    // The stage is tested first because WaveCount needs the context. Endless levels have a count
    // of -1 and therefore can't be continued.
    return stage && stage->IsValid() && _levelContext->CanBeContinued() && WaveCount() > 0;
}

// Removes towers and skills that this version of the game doesn't know, so that the rest of the run can continue.
void RunInstance::AfterRead() {
    std::erase_if(_gridTowers, [](const auto& tower) { return !tower || !tower->Definition() || !tower->Definition()->IsValid(); });
    std::erase_if(_currentSkills, [](const auto& skill) { return !skill || !skill->IsValid(); });
    // The cell count is tested besides the size, since the two could disagree in a save.
    if (!_grid || _grid->Size() != Coords(MaxGridWidth, MaxGridHeight) || std::ssize(_grid->Cells()) != MaxGridWidth * MaxGridHeight)
        _grid = std::make_unique<Level::Grid>(MaxGridWidth, MaxGridHeight);
    // The level may have fewer waves than when the run was saved: index 12 of now 10 waves becomes
    // 9. CanContinue ensures at least one wave, so the limit is never negative.
    if (CanContinue()) _levelContext->CurrentWaveIndex = std::min(WaveIndex(), WaveCount() - 1);
}

void RunInstance::Describe(Engine::TypeBuilder<RunInstance>& type) {
    using Self = RunInstance;
    // The quoted strings name the values in the save, so they must stay the same even if a member
    // is renamed, as with "kills" for _enemyKills.
    type.Saved("ID", &Self::_id);
    type.Saved("Index", &Self::_runIndex);
    type.Saved("LvlCtx", &Self::_levelContext);
    type.Saved("Grid", &Self::_grid);
    type.Saved("GridTowers", &Self::_gridTowers);
    type.Saved("CurrentSkills", &Self::_currentSkills);
    type.Saved("AdRerollCount", &Self::AdRerollCount).AtLeast(0);
    type.Saved("FreeRerollCount", &Self::FreeRerollCount).AtLeast(0);
    type.Saved("CurrencyRerollCount", &Self::CurrencyRerollCount).AtLeast(0);
    type.Saved("PlayerInGameLevel", &Self::PlayerInGameLevel).AtLeast(0);
    type.Saved<&Self::FirstInGameLevel>().AtLeast(0);
    type.Saved("ElapsedTime", &Self::ElapsedTime).AtLeast(0);
    type.Saved("AutoPlayElapsedTime", &Self::AutoPlayElapsedTime).AtLeast(0);
    type.Saved("ReviveCount", &Self::ReviveCount).AtLeast(0);
    type.Saved("ReviveResult", &Self::ReviveResult);
    type.Saved<&Self::DroneResult, &Self::MagicButtonResult, &Self::SkillChoiceTakeAll>();
    type.Saved<&Self::Spoils>();
    type.Saved("kills", &Self::_enemyKills);
    type.AfterRead(&Self::AfterRead);
}

bool RunInstance::IsStageCleared() const {
    // Outside the campaign the service stays null, which also keeps the missing mode from being
    // dereferenced below.
    auto* world = _levelContext->CampaignMode() ? AGame::Service<IWorldProgress>() : nullptr;
    return world && world->IsStageCleared(_levelContext->CampaignStageIndex(), *_levelContext->CampaignMode());
}

int RunInstance::WaveCount() const { return _levelContext->LevelFlowDefinition() ? _levelContext->LevelFlowDefinition()->WaveCount() : -1; }
// With 10 waves this is true from index 9. Endless levels need their own test, as every index is
// above -1 - 1 = -2.
bool RunInstance::IsInLastWave() const { return WaveCount() != -1 && WaveIndex() >= WaveCount() - 1; }
const WavePreset* RunInstance::GetCurrentWave() const {
    return _levelContext->LevelFlowDefinition() ? _levelContext->LevelFlowDefinition()->GetWavePreset(WaveIndex()) : nullptr;
}

void RunInstance::SetWaveResult(WaveResultType result) {
    if (result == WaveResultType::Undefined) return;
    // Must come before the switch, which can change the wave index; the result belongs to the wave
    // that has just been played.
    if (auto* analytics = AGame::Service<LevelAnalyticsController>()) analytics->TrackWaveCompleted(*this, WaveIndex(), result);
    switch (result) {
        case WaveResultType::AllUnitsSpawned:
            // The exchange uses up the override, so it applies to one change only. Without it,
            // index 8 of 10 waves becomes 9, and index 9 stays and marks the last wave as over.
            // Endless levels keep counting.
            if (NextWaveIndex) _levelContext->CurrentWaveIndex = *std::exchange(NextWaveIndex, std::nullopt);
            else if (WaveIndex() < WaveCount() - 1 || WaveCount() == -1) ++_levelContext->CurrentWaveIndex;
            else IsLastWaveOver = true;
            break;
        case WaveResultType::Finished:
            IsLastWaveOver = true;
            Result = RunResultType::Win;
            break;
        // A surrender isn't replaced by a loss.
        case WaveResultType::Failure: Result = Result == RunResultType::Surrender ? Result : RunResultType::Loss; return;
        // A victory isn't replaced by a surrender.
        case WaveResultType::Surrender: Result = IsWin() ? Result : RunResultType::Surrender; return;
        case WaveResultType::Undefined: return;
    }
    // Only AllUnitsSpawned and Finished get here, as the other results return above. The scaling
    // receives the index after the change.
    if (LevelDifficultyScaling) LevelDifficultyScaling->SetWave(WaveIndex());
}

std::optional<AccumulatedAffinity> RunInstance::MostSignificantWeakness() const {
    AStageDefinition* stage = _levelContext->HidesWeaknessHint() ? nullptr : _levelContext->StageDefinition();
    // The stage number is lowered by one, so stage 1 is looked up as 0.
    return stage ? stage->GetMostSignificantWeakness(_levelContext->StageNumber() - 1) : std::nullopt;
}

bool RunInstance::TryStartNextPass() {
    if (!_levelContext->StartNextPass()) return false;
    // The flag still stands from the last wave of the previous pass and would mark the new pass as
    // over.
    IsLastWaveOver = false;
    if (LevelDifficultyScaling) LevelDifficultyScaling->SetWave(WaveIndex());
    return true;
}

void RunInstance::Surrender() {
    // The result is set before the signal, so listeners can already read it. A run that is won
    // stays won, but the signal is sent all the same.
    SetWaveResult(WaveResultType::Surrender);
    _surrenderSignal.Dispatch();
}

// There are no steps in between: a win gives all 3 stars, any other result none.
int ALevelContext::EvaluateAchievedStars(const RunInstance& run) const { return run.IsWin() ? RunInstance::MAX_STARS : 0; }

TowerDefinitions GetUnlockedTowers() {
    TowerDefinitions towers;
    if (auto* loadout = AGame::Service<ILoadout>()) {
        for (ATowerDefinition* tower : loadout->AllUnlockedTowers()) towers.emplace_back(tower);
    }
    return towers;
}

Orvo::Rewards::Reward RunInstance::GenerateReward() const {
    RunRewardsState state = GetCurrentRewardState();
    Orvo::Rewards::RewardList rewards{state.GenerateReward()};
    // Spoils only come on top of other reward entries. A state without entries pays none, even if
    // some were found.
    if (!state.RewardEntries().empty() && Spoils.Definition()) rewards.push_back(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(Spoils));
    return Orvo::Rewards::StackRewards(std::make_shared<Orvo::Rewards::MultiRewardInstance>(std::move(rewards)));
}

void RunInstance::DispatchRunEndedEvent(std::shared_ptr<Orvo::Rewards::IRewardInstance> reward) {
    RunEndedEvent event;
    // The run must be owned by a shared pointer, or this call throws.
    event.Run = shared_from_this();
    auto* analytics = AGame::Service<LevelAnalyticsController>();
    // Without the analytics service, listeners get empty statistics instead of null.
    event.Stats = analytics ? analytics->LevelAggregativeStats() : std::make_shared<LevelAggregativeStats>();
    event.Loadout = GetUnlockedTowers();
    event.Reward = std::move(reward);
    event.AchievedStars = EvaluateAchievedStars();
    Orvo::Core::Announce("A run has ended", event);
}

IUnit* RunInstance::GetTargetByFilter(AAttachmentController& owner, ITargetResolver& resolver, const TargetFilter* filter) {
    // Without this test rule the claims are neither read nor written.
    if (!TestRules().SpreadWeaponTargets) return resolver.GetTargetByFilter(*this, owner, filter);
    IUnit* target = nullptr;
    // A single targetable enemy leaves nothing to spread, so the search for an unclaimed one is
    // skipped.
    if (std::ranges::count_if(_enemies.Entries(), &EnemyField::Entry::IsTargetable) > 1) {
        auto isUnclaimed = [&](IUnit& unit) { return (!filter || (*filter)(unit)) && !_targetClaims.IsClaimedByOther(owner, unit); };
        TargetFilter unclaimed = isUnclaimed;
        target = resolver.GetTargetByFilter(*this, owner, &unclaimed);
    }
    // Sharing a target is better than having none: with two enemies and three weapons, the third
    // finds both claimed and gets its target here, by the caller's filter alone.
    if (!target) target = resolver.GetTargetByFilter(*this, owner, filter);
    _targetClaims.Claim(owner, target);
    return target;
}

// A kind without an entry starts at 0, so its first kill gives 1.
void RunInstance::RegisterKill(EnemyDefinition& definition) { ++_enemyKills[&definition]; }

void RunInstance::SetGridTowers(Towers towers) {
    // The old towers leave the save tree while the list still holds them, and the new ones join
    // after the move. Assigning the list directly would leave the tree with the wrong nodes.
    UnregisterNodes(_gridTowers);
    _gridTowers = std::move(towers);
    RegisterNodes(_gridTowers);
}

void RunInstance::SetCurrentSkills(Skills skills) {
    // The same order as for the towers, for the same reason.
    UnregisterNodes(_currentSkills);
    _currentSkills = std::move(skills);
    RegisterNodes(_currentSkills);
}

const LevelTestRules& LevelTestRules::None() {
    // Built on the first call and kept until the program ends, so the returned reference stays
    // valid.
    static const LevelTestRules none{false, false, false, false, false, false};
    return none;
}

std::string LevelTestRules::Text() const {
    std::string text;
    auto add = [&](bool isOn, std::string_view label) {
        // The separator depends on the text so far, so two active rules read "ignore affinities,
        // no damage variability".
        if (isOn) text += (text.empty() ? "" : ", ") + std::string(label);
    };
    add(SpreadWeaponTargets, "spread weapon targets");
    add(IgnoreEnemyAffinities, "ignore affinities");
    add(IgnoreEnemyEffectImmunities, "ignore effect immunities");
    add(DisableDamageVariability, "no damage variability");
    add(SuppressAccountModifiers, "account modifiers suppressed");
    add(DisableStageDifficultyScaling, "no stage difficulty scaling");
    return text.empty() ? "none (plain gameplay rules)" : text;
}

void LevelTestRules::Describe(Engine::TypeBuilder<LevelTestRules>& type) {
    using Self = LevelTestRules;
    type.Fields<&Self::SpreadWeaponTargets, &Self::IgnoreEnemyAffinities, &Self::IgnoreEnemyEffectImmunities, &Self::DisableDamageVariability,
                &Self::SuppressAccountModifiers, &Self::DisableStageDifficultyScaling>();
}

void ALevelContext::Describe(Engine::TypeBuilder<ALevelContext>& type) {
    type.Saved("currWaveIndex", &ALevelContext::CurrentWaveIndex).AtLeast(0);
    // Stored as a fraction despite its name: half is 0.5, not 50.
    type.Saved<&ALevelContext::RemainingPlayerHpPct>().Between(0, 1);
}
static const Engine::Described<AfterLevelDataKey> described;

}  // namespace Entities::Level

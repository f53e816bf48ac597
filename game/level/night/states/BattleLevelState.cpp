#include "engine/Time.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/sound/MusicChange.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/pace/BonusSpeedup.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pace/PowerMonitors.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/VitalNumbers.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/feedback/HealthBars.h"
#include "game/level/view/skills/EliteDrops.h"
#include "game/level/view/ui/CellUnlockController.h"
#include "game/level/view/ui/Revive.h"
#include "services/ads/IAds.h"

namespace Entities::Level {

using Engine::Seconds;
using Orvo::Adverts::IAds;
using Orvo::Core::AGame;

enum class WaveResultType;

// The battle. Waves start at fixed times, even if enemies are left. It ends when the last enemy or the hero is dead.
class BattleLevelState : public ALevelState {
public:
    static void Describe(Engine::TypeBuilder<BattleLevelState>& type);
    LevelStateType StateType() const override { return LevelStateType::Battle; }
    void OnEnter() override;

    // Stops everything on the field. Until the battle continues, only the deaths of enemies are processed. Calls are counted: each call with true
    // needs one with false.
    void SetSuspended(bool suspend);
    bool IsSuspended() const override { return _suspensionCount > 0; }
    bool HasMoreToFight() const override;

private:
    using SharedRun = std::shared_ptr<RunInstance>;

    void OnExit() override;
    Engine::Task<> Fight(SharedRun run, std::stop_token token);
    bool TryDecide(WaveResultType outcome);
    Engine::Task<> WinLevel(SharedRun run, std::stop_token token);
    Engine::Task<> LoseLevel(SharedRun run, bool playAnimation, std::stop_token token);
    Engine::Task<bool> OfferRevive(SharedRun run);
    bool CanRevive(const RunInstance& run) const;
    Engine::Task<> CountTime(SharedRun run, std::stop_token token);
    Engine::Task<> OfferTimedSkills(SharedRun run, LevelSkillChoiceEntry entry, std::stop_token token);
    Engine::Task<> ShowEliteSkillChoice(Engine::Ref<EnemyController> enemy, std::stop_token token);
    int AddSpoils(int chests);
    Engine::Task<> FindMoney(Engine::Ref<EnemyController> enemy, std::stop_token token);
    Engine::Task<> BlockSkillChoiceWhileDying(Engine::Ref<EnemyController> enemy, std::stop_token token);

    void ToggleField(bool fights);
    void ResumeFight();
    void PauseFight();
    void OnForceWin();
    void OnPlayerHealthChanged(float before, float now);
    void OnEnemySpawned(EnemyController& enemy, EnemyClassDefinition* rank);
    bool WillMoreEnemiesSpawn() const;
    bool AreLeadersLeft() const;
    bool IsNearlyWon() const;
    void OnEnemyDied(EnemyController& enemy);
    void OnEnemyTerminated(EnemyController& enemy);
    void OnTakeAllSkillChoice(const EventTakeAllSkillChoice& event);
    void SaveRun();
    void OnChestExpired();
    void RefreshAutoPlayActive();

    Engine::Ref<Level::ReviveConfig> _reviveConfig;
    Engine::Ref<Orvo::View::WindowDefinition> _reviveWindow;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _winAnimation;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _loseAnimation;
    Engine::Ref<SkillChoiceFlyingEntitiesController> _skillChoiceAnimation;
    float _eliteSkillChoicePostAnimWindowDelay = 0.4f;
    float _eliteSkillChoiceTimeStopDuration = 0.3f;
    Orvo::Audio::MusicChange _battleStartMusic{"mus_fight", 0.1f, true};
    Orvo::Audio::MusicChange _battleEndMusic{"mus_menu", 1, false};

    std::stop_source _stay;   // cancels tasks at the end of the state
    std::stop_source _waves;  // cancels the spawning of enemies, at the end of the state or if a victory is forced
    int _suspensionCount = 0;
    Orvo::Core::Subscriptions _whileFighting;
    bool _isDecided = false;
    Engine::Ref<AutoPlayManager> _autoPlayManager;
    bool _isAutoPlayActive = false;
};

namespace {

bool IsStillPlaying(const Engine::Ref<Orvo::Tweening::TweenAnimationController>& animation) {
    return animation && animation->IsPlaying() && Engine::Time::Scale() > 0;
}

void OpenSkillChoice(const LevelSkillChoiceEntry& entry, const char* source) {
    if (auto* skills = AGame::Service<SkillManager>()) skills->OpenSkillChoiceWindow(entry.BuildWindowContext(), source, false);
}

void NotifyClosestEnemy(const RunInstance& run) {
    float closest = run.ArenaSize, front = run.Player() ? run.Player()->GetFrontPosition().z : 0;
    for (const EnemyField::Entry& enemy : run.Enemies().Entries()) closest = std::min(closest, enemy.position.z - front);
    RuntimeDifficultyMonitor::NotifyClosestEnemyDistance(std::max(closest, 0.0f));
}

// Appends an entry to a list such as "Drone:3:1,Drone:5:0".
void Append(std::string& records, const std::string& entry) { records += (records.empty() ? "" : ",") + entry; }

}  // namespace

void BattleLevelState::OnEnter() {
    SharedRun run = Run();
    _isDecided = false;
    _suspensionCount = 0;
    EnemySpawnerController& spawner = *SceneHandler()->Get<EnemySpawnerController>();
    spawner.ClearSpawnedEnemies();
    WhileCurrent().Listen(spawner.EnemySpawnedSignal(), {this, &BattleLevelState::OnEnemySpawned});
    // Receives the deaths of enemies even while the battle is suspended, because burning enemies can die while the player decides about a revive.
    WhileCurrent().Listen(spawner.EnemyDiedSignal(), {this, &BattleLevelState::OnEnemyDied});
    WhileCurrent().Listen(spawner.EnemyTerminatedSignal(), {this, &BattleLevelState::OnEnemyTerminated});
    PlayerController& hero = *run->Player();
    hero.SetShield(hero.ShieldBonus());
    OnPlayerHealthChanged(0, hero.CurrentHealth());
    if (auto* shield = SceneHandler()->Get<ShieldDisplay>()) shield->Initialize(hero);

    _autoPlayManager = AGame::Service<AutoPlayManager>();
    if (_autoPlayManager) {
        WhileCurrent().Listen(_autoPlayManager->AutoPlayActiveChanged(), {this, &BattleLevelState::RefreshAutoPlayActive});
        WhileCurrent().Listen(_autoPlayManager->AvailabilityChanged(), {this, &BattleLevelState::RefreshAutoPlayActive});
    }
    RefreshAutoPlayActive();
    if (auto* skills = AGame::Service<SkillManager>()) {
        WhileCurrent().Listen(skills->Choices().PromisedChanged, {this, &BattleLevelState::SaveRun});
        WhileCurrent().Listen(skills->Choices().ChestExpired, {this, &BattleLevelState::OnChestExpired});
    }
    if (auto* rubble = AGame::Service<CellUnlockController>()) WhileCurrent().Listen(rubble->PlaceCleared, {this, &BattleLevelState::SaveRun});
    _stay = {};
    _waves = {};
    ResumeFight();
    CountTime(run, _stay.get_token());
    Fight(run, _waves.get_token());
    _battleStartMusic.TryApply();
    // The game was closed while the player could revive the hero, so this is offered again.
    if (!hero.IsAlive()) LoseLevel(run, true, _stay.get_token());
}

void BattleLevelState::OnExit() {
    SharedRun run = Run();
    _autoPlayManager = nullptr;
    if (_suspensionCount == 0) PauseFight();
    _suspensionCount = 0;
    _stay.request_stop();
    _waves.request_stop();
    EnemySpawnerController* spawner = SceneHandler() ? SceneHandler()->Get<EnemySpawnerController>() : nullptr;
    run->LevelContext().CallHooks(&IBattleExitingHook::OnBattleExiting, *run);
    // After a defeat, the enemies stay visible.
    if (run->Result != RunResultType::Loss && spawner) spawner->ClearSpawnedEnemies();
    run->Enemies().Clear();
    if (run->Player()) run->Player()->SetShield(0);
    _battleEndMusic.TryApply();
}

Engine::Task<> BattleLevelState::Fight(SharedRun run, std::stop_token token) {
    ALevelContext& level = run->LevelContext();
    EnemySpawnerController& spawner = *SceneHandler()->Get<EnemySpawnerController>();
    level.CallHooks(&IRunStartingHook::OnRunStarting, *run);
    SaveRun();
    auto* skills = AGame::Service<SkillManager>();
    bool isNew = run->ElapsedTime == 0 && run->WaveIndex() == 0 && (!skills || skills->SkillChoiceIndex() < 0);
    auto* entry = isNew ? level.SkillChoices().Get(LevelSkillChoiceTrigger::OnBattleStart) : nullptr;
    if (entry) OpenSkillChoice(*entry, "BattleStart");
    if (auto* entry = level.SkillChoices().Get(LevelSkillChoiceTrigger::OnScheduledTime)) OfferTimedSkills(run, *entry, token);
    co_await Seconds(0.5);
    do {
        while (!run->IsLastWaveOver) {
            const WavePreset* wave = run->GetCurrentWave();
            if (!wave && run->WaveCount() == -1) co_return;  // GetCurrentWave has logged the error
            RuntimeDifficultyMonitor::NotifyWaveStarted(run->WaveIndex());
            if (auto* analytics = AGame::Service<LevelAnalyticsController>()) analytics->TrackWaveStarted(*run, run->WaveIndex());
            run->WaveStarted().Dispatch(run->WaveIndex());
            if (wave) {
                Engine::Task<> wavePassage = spawner.SpawnWave(run, *wave, token);
                SaveRun();
                co_await wavePassage;
            }
            run->SetWaveResult(WaveResultType::AllUnitsSpawned);
        }
        co_await spawner.WaitForAllEnemiesToDie(run, token);
        // If the hero died before the last enemy, the defeat is already decided. Waits, because the player may still revive the hero and win.
        co_await Engine::While([this] { return _isDecided; });
    } while (run->TryStartNextPass());
    WinLevel(run, _stay.get_token());
}

// Sets the result of the battle. Only the first call has an effect, and a dead hero can't win. Returns whether the result was set.
bool BattleLevelState::TryDecide(WaveResultType outcome) {
    bool canWin = Run()->Player() && Run()->Player()->IsAlive();
    if (_isDecided || (outcome == WaveResultType::Finished && !canWin)) return false;
    _isDecided = true;
    bool hasGivenUp = outcome == WaveResultType::Failure && Run()->Result == RunResultType::Surrender;  // keeps the surrender as the result
    if (!hasGivenUp) Run()->SetWaveResult(outcome);
    auto* skills = AGame::Service<SkillManager>();
    bool isLastFloorWon = outcome == WaveResultType::Finished && !Run()->LevelContext().HasNextFloor();
    if (skills && isLastFloorWon) AddSpoils(skills->Choices().UnopenedChests());
    SaveRun();
    if (Run()->IsWin()) Run()->LevelContext().SaveVictory(*Run());
    SetSuspended(true);
    return true;
}

Engine::Task<> BattleLevelState::WinLevel(SharedRun run, std::stop_token) {
    if (!TryDecide(WaveResultType::Finished)) co_return;
    co_await Engine::UnscaledSeconds(1);
    Orvo::Core::Announce("The night is won", GameplayEvents::VictoryEvent());
    if (_winAnimation) _winAnimation->Play();
    co_await Engine::While([animation = _winAnimation] { return IsStillPlaying(animation); });
    auto* levels = AGame::Service<LevelManager>();
    if (run->LevelContext().HasNextFloor() && levels) {
        levels->StartNextFloor();  // the battle stays suspended, because the field remains visible for a moment
        co_return;
    }
    SetSuspended(false);
    RequestExit(LevelStateType::AfterLevel, true);
}

void BattleLevelState::OnForceWin() {
    WinLevel(Run(), _stay.get_token());
    if (Run()->IsWin()) _waves.request_stop();
}

Engine::Task<> BattleLevelState::LoseLevel(SharedRun run, bool playAnimation, std::stop_token) {
    if (!TryDecide(WaveResultType::Failure)) co_return;
    if (playAnimation) {
        if (_loseAnimation) _loseAnimation->Play().SetAutoKill(false);  // keeps it, so that a revival can undo it
        co_await Seconds(0.1);  // also without an animation, because the level may still be starting if the run was interrupted
        co_await Engine::While([animation = _loseAnimation] { return IsStillPlaying(animation); });
    }
    if (run->ReviveResult.empty()) run->ReviveResult = "0:0";
    if (run->Result == RunResultType::Loss) {
        bool revives = co_await OfferRevive(run);
        run->ReviveResult = revives ? "1:1" : "1:0";
        if (revives && run->Player()) {
            run->Player()->HealByPercent(_reviveConfig->ReviveHealthFraction * 100);
            run->Player()->EnableBehaviour();
            if (_loseAnimation) _loseAnimation->Rewind();
            // Updates the hero's health here, because the listener for it is inactive until SetSuspended(false) is called below.
            OnPlayerHealthChanged(0, run->Player()->CurrentHealth());
            ++run->ReviveCount;
            _isDecided = false;
            // The window has kept the reward of the video ad. It is removed here, so that it is saved together with the revived hero.
            if (auto* ads = AGame::Service<IAds>()) ads->TakeReward(_reviveConfig->ReviveAdPlacement);
            SaveRun();
            co_return SetSuspended(false);
        }
    }
    Orvo::Core::Announce("The night is lost", GameplayEvents::DefeatEvent());
    RequestExit(LevelStateType::AfterLevel, true);
}

bool BattleLevelState::CanRevive(const RunInstance& run) const {
    if (!_reviveConfig || !_reviveWindow || _reviveConfig->ReviveAdPlacement.empty()) return false;
    if (_reviveConfig->MaxRevivesCount >= 0 && run.ReviveCount >= _reviveConfig->MaxRevivesCount) return false;
    auto* ads = AGame::Service<IAds>();
    return ads && ads->GrantsRewardAt(_reviveConfig->ReviveAdPlacement) && !run.LevelContext().IsChallenge() && !run.IsInLastWave();
}

Engine::Task<bool> BattleLevelState::OfferRevive(SharedRun run) {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    if (!windows || !CanRevive(*run)) co_return false;
    TimeScaleManager::Pause pause;
    if (auto* time = AGame::Service<TimeScaleManager>()) pause = TimeScaleManager::Pause(*time);
    Orvo::View::WindowReturnData answer = co_await Orvo::View::AnswerOf(windows->OpenWindowOnRoot(_reviveWindow.Get(), _reviveConfig));
    const auto* result = answer.TryCastResult<ReviveWindowResult>();
    co_return result && result->Revive;
}

Engine::Task<> BattleLevelState::CountTime(SharedRun run, std::stop_token) {
    for (;;) {
        co_await Engine::NextFrame();
        float delta = FrameSeconds();
        bool isNextSecond = std::floor(run->ElapsedTime) != std::floor(run->ElapsedTime + delta);
        run->ElapsedTime += delta;
        if (isNextSecond) NotifyClosestEnemy(*run);
        if (_isAutoPlayActive) run->AutoPlayElapsedTime += delta;
        auto* bonus = AGame::Service<BonusSpeedupManager>();
        auto* time = AGame::Service<TimeScaleManager>();
        if (bonus && bonus->IsBonusSpeedupActive() && time && time->IsTimeRunning()) {
            bonus->SetRemainingSeconds(bonus->RemainingSeconds() - static_cast<float>(Engine::Time::UnscaledDelta()));
        }
    }
}

void BattleLevelState::RefreshAutoPlayActive() { _isAutoPlayActive = _autoPlayManager && _autoPlayManager->IsAutoPlayActiveForRun(Run().get()); }

void BattleLevelState::SetSuspended(bool suspend) {
    bool wasSuspended = IsSuspended();
    _suspensionCount = std::max(_suspensionCount + (suspend ? 1 : -1), 0);
    if (wasSuspended != IsSuspended()) wasSuspended ? ResumeFight() : PauseFight();
}

void BattleLevelState::ToggleField(bool fights) {
    LevelScene* scene = SceneHandler();
    if (!scene) return;
    for (const auto& tower : std::vector(scene->Get<GridController>()->CurrentTowers())) {
        if (tower) fights ? tower->EnableBehaviour() : tower->DisableBehaviour();
    }
    for (EnemyController* enemy : std::vector(Run()->Enemies().Enemies())) enemy->SetSuspended(!fights);
    if (!scene->ProjectileRoot()) return;
    for (const auto& child : scene->ProjectileRoot()->GetObject().Children()) {
        if (auto* projectile = child->GetComponent<AProjectile>()) projectile->SetTargetCollisionsDisabled(!fights);
    }
}

void BattleLevelState::ResumeFight() {
    if (PlayerController* hero = Run()->Player()) {
        _whileFighting.Listen(hero->DiedSignal(), {this, [this] { LoseLevel(Run(), true, _stay.get_token()); }});
        _whileFighting.Listen(hero->HealthChangedSignal(), {this, &BattleLevelState::OnPlayerHealthChanged});
    }
    _whileFighting.Listen(Run()->SurrenderSignal(), {this, [this] { LoseLevel(Run(), false, _stay.get_token()); }});
    _whileFighting.Listen(Run()->ForceWinSignal(), {this, &BattleLevelState::OnForceWin});
    _whileFighting.ListenToEvent<EventTakeAllSkillChoice>({this, &BattleLevelState::OnTakeAllSkillChoice});
    ToggleField(true);
}

void BattleLevelState::PauseFight() {
    _whileFighting.End();
    ToggleField(false);
}

// Counts whole points, as the health bar shows them. So 127 of 141 is enough for a star at 90%, even if the exact values are 127.2 of 141.8.
void BattleLevelState::OnPlayerHealthChanged(float, float now) {
    float maxHealth = std::floor(std::max(Run()->Player()->MaxHealth().CurrentValue(), 1.0f));
    Run()->LevelContext().RemainingPlayerHpPct = (now < 1 ? now : std::floor(now)) / maxHealth;
}

void BattleLevelState::OnEnemySpawned(EnemyController& enemy, EnemyClassDefinition*) {
    if (IsSuspended()) enemy.SetSuspended(true);
}

void BattleLevelState::OnEnemyDied(EnemyController& enemy) {
    EnemyDefinition& definition = enemy.Definition();
    auto* skills = AGame::Service<SkillManager>();
    if (skills && skills->ShouldBlockSkillChoiceDuringDeathAnim(enemy.SpawnRank())) BlockSkillChoiceWhileDying(&enemy, _stay.get_token());
    if (definition.IsDrone()) Append(Run()->DroneResult, fmt::format("Drone:{}:1", Run()->WaveIndex()));
    if (!definition.DropsEliteSkillChoice()) return;
    if (IsNearlyWon()) FindMoney(&enemy, _stay.get_token());
    else ShowEliteSkillChoice(&enemy, _stay.get_token());
}

bool BattleLevelState::WillMoreEnemiesSpawn() const {
    EnemySpawnerController* spawner = SceneHandler()->Get<EnemySpawnerController>();
    return !Run()->IsLastWaveOver || (spawner && spawner->IsSpawningInProgress()) || Run()->LevelContext().HasNextFloor();
}

// Returns false if the last wave is defeated, or if only its last few enemies are left. Then no skills are offered or sold, because the player could
// hardly use them.
bool BattleLevelState::HasMoreToFight() const {
    constexpr int Few = 8;
    EnemySpawnerController* spawner = SceneHandler()->Get<EnemySpawnerController>();
    bool isFieldCleared = Run()->IsInLastWave() && Run()->Enemies().IsEmpty() && spawner && spawner->IsWaitingForEndOfWave();
    if (isFieldCleared && !Run()->LevelContext().HasNextFloor()) return false;
    return WillMoreEnemiesSpawn() || Run()->Enemies().Count() > Few || AreLeadersLeft();
}

// Returns true if a boss or an enemy with a chest is alive or will still spawn.
bool BattleLevelState::AreLeadersLeft() const {
    auto isLeader = [](const EnemyDefinition& enemy) { return enemy.DropsEliteSkillChoice() || enemy.IsBoss(); };
    auto isAlive = [&](const EnemyController* enemy) { return enemy->IsAlive() && isLeader(enemy->Definition()); };
    EnemySpawnerController* spawner = SceneHandler()->Get<EnemySpawnerController>();
    return (spawner && spawner->WillSpawn(isLeader)) || std::ranges::any_of(Run()->Enemies().Enemies(), isAlive);
}

// Returns true if only common enemies are left in the last wave. Further cards would be useless then.
bool BattleLevelState::IsNearlyWon() const { return Run()->IsInLastWave() && !Run()->LevelContext().HasNextFloor() && !AreLeadersLeft(); }

// Adds the money for some chests to the reward of the night. Returns the added amount.
int BattleLevelState::AddSpoils(int chests) {
    auto* settings = GameplayGlobalData::Instance();
    if (!settings || !settings->Spoils || chests <= 0) return 0;
    auto found = settings->Spoils->GetPrice(std::max(Run()->LevelContext().CampaignStageIndex(), 0)).Multiply(chests);
    Run()->Spoils = found.CopyWithValue(found.ExactValue() + Run()->Spoils.ExactValue());
    return static_cast<int>(found.Value());
}

// Pays coins for a chest, and shows them when the animation of the chest has ended. Without an enemy, shows them immediately.
Engine::Task<> BattleLevelState::FindMoney(Engine::Ref<EnemyController> enemy, std::stop_token) {
    int addedCoins = AddSpoils(1);
    if (addedCoins == 0) co_return;
    SaveRun();
    if (_skillChoiceAnimation) co_await _skillChoiceAnimation->PlayAnimation(enemy.Get());
    VitalNumberSpawnerService::Show(addedCoins, Run()->Player()->Position(), VitalNumberType::Coin, false);
}

void BattleLevelState::OnEnemyTerminated(EnemyController& enemy) {
    if (enemy.Definition().IsDrone()) Append(Run()->DroneResult, fmt::format("Drone:{}:0", Run()->WaveIndex()));
}

void BattleLevelState::OnTakeAllSkillChoice(const EventTakeAllSkillChoice& event) {
    Append(Run()->SkillChoiceTakeAll, fmt::format("{}:{}:{}", event.Source, Run()->WaveIndex(), event.Result));
}

// Saves the run, so that it can be continued from here. If it is decided, only its reward is granted after a restart. A defeat doesn't count as
// decided while the player can revive the hero. Must be called in the same frame as a payment or a random result, such as the offered cards or a found
// tower, so that a restart can't change them.
void BattleLevelState::SaveRun() {
    bool canContinue = !_isDecided || (Run()->Result == RunResultType::Loss && CanRevive(*Run()));
    if (auto* levels = AGame::Service<LevelManager>()) levels->Night().SaveProgress(canContinue ? std::nullopt : std::optional(Run()->Result));
}

// Pays coins for the chest. If the night is already won, TryDecide has paid them.
void BattleLevelState::OnChestExpired() {
    if (!_isDecided) FindMoney(nullptr, _stay.get_token());
}

Engine::Task<> BattleLevelState::BlockSkillChoiceWhileDying(Engine::Ref<EnemyController> enemy, std::stop_token) {
    SkillManager::Hold block = AGame::Service<SkillManager>()->BlockSkillChoice();
    UnitRef body(enemy.Get());  // becomes null if the object is used for another enemy
    co_await Engine::While([&] { return body && enemy->GetObject().IsActive(); });
}

Engine::Task<> BattleLevelState::ShowEliteSkillChoice(Engine::Ref<EnemyController> enemy, std::stop_token) {
    auto* skills = AGame::Service<SkillManager>();
    if (!skills) co_return;
    SkillManager::Hold pending = skills->PrepareSkillChoice();
    const EnemyDefinition& definition = enemy->Definition();
    SkillChoiceWindowContext context{.SkillChoiceType = definition.SkillChoiceType(),
                                     .SkillOptionCount = 3,
                                     .ChoicesPerRound = definition.SkillChoiceType() == SkillChoiceType::EliteReveal ? 3 : 1,
                                     .RequireVideoAd = definition.SkillChoiceRequiresVideoAd(),
                                     .TimeStopDuration = _eliteSkillChoiceTimeStopDuration};
    SkillChoiceQueue::Choice choice = skills->Choices().Promise(context, definition.IsDrone() ? "2" : "0");
    choice->ComesByItself = true;
    if (_skillChoiceAnimation) co_await _skillChoiceAnimation->PlayAnimation(enemy.Get());
    co_await Seconds(_eliteSkillChoicePostAnimWindowDelay);
    skills->Choices().Open(choice, false);
}

Engine::Task<> BattleLevelState::OfferTimedSkills(SharedRun run, LevelSkillChoiceEntry entry, std::stop_token) {
    float startTime = run->ElapsedTime;  // choices before this time were already offered before the run was interrupted
    for (float time : entry.TriggerTimes) {
        if (time < startTime) continue;
        co_await Engine::While([&] { return run->ElapsedTime < time; });
        OpenSkillChoice(entry, "TimedInterval");
    }
}

void BattleLevelState::Describe(Engine::TypeBuilder<BattleLevelState>& type) {
    using Self = BattleLevelState;
    type.Base<ALevelState>();
    type.Fields<&Self::_reviveConfig, &Self::_reviveWindow, &Self::_winAnimation, &Self::_loseAnimation, &Self::_skillChoiceAnimation>();
    type.Field<&Self::_eliteSkillChoicePostAnimWindowDelay>().AtLeast(0);
    type.Field<&Self::_eliteSkillChoiceTimeStopDuration>().AtLeast(0);
    type.Fields<&Self::_battleStartMusic, &Self::_battleEndMusic>();
}

}  // namespace Entities::Level

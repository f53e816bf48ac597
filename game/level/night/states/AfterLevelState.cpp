#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LiftedCovers.h"
#include "framework/core/game/AGame.h"
#include "framework/core/scene/CanvasGroupExtensions.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/ui/AfterLevelAnswer.h"

namespace Entities::Level {

using Orvo::Core::AGame;
namespace CanvasGroupExtensions = Orvo::Core::CanvasGroupExtensions;
using Orvo::Rewards::CurrencyIntRewardInstance;
using Orvo::Rewards::Reward;
using Orvo::Rewards::RewardUtils;

// Ends a run. Grants the rewards and saves the progress before the result is shown, then returns to the previous screen or starts the next stage.
class AfterLevelState : public ALevelState {
public:
    static void Describe(Engine::TypeBuilder<AfterLevelState>& type);
    LevelStateType StateType() const override { return LevelStateType::AfterLevel; }
    void OnEnter() override { Finish(Run()); }

private:
    using SharedRun = std::shared_ptr<RunInstance>;
    void OnExit() override;
    Engine::Task<> Finish(SharedRun run);
    void StoreResultAndReward(RunInstance& run, AfterLevelWindowContext& context) const;
    Engine::Task<Orvo::View::WindowReturnData> ShowWindow(SharedRun run, std::shared_ptr<AfterLevelWindowContext> context) const;
    Engine::Task<> Celebrate() const;
    void HideField() const;

    Engine::Ref<Orvo::View::WindowDefinition> _afterLevelWindow;
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _gamesPlayedVariable;
    std::vector<std::shared_ptr<Orvo::TaskQueue::AQueueableTask>> _celebrations;  // shown after the result, for example new achievements
    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> _taskQueueToSuspendOnNextStage;
    Engine::Ref<Engine::CanvasGroup> _fieldCover;  // visible in this state, below all windows
};

// The result of doubling a reward by a video ad: the whole doubled reward, and the part that is added to the original one.
struct DoubledReward {
    explicit DoubledReward(const Orvo::Rewards::Reward& reward);
    std::shared_ptr<Orvo::Rewards::MultiRewardInstance> Display;
    std::shared_ptr<Orvo::Rewards::MultiRewardInstance> Remainder;
    Orvo::Rewards::RewardList Doubled;     // the doubled parts of Display
    Orvo::Rewards::RewardList Doubleable;  // the same parts of the original reward
};

namespace {

// Logs exceptions, so that a faulty feature doesn't keep the player in a finished level.
Engine::Task<> Attempt(const char* action, Engine::Task<> work) {
    try {
        co_await work;
    } catch (...) {
        Engine::ReportGuarded(action, std::current_exception());
    }
}

void ResumeTime() {
    if (auto* time = AGame::Service<TimeScaleManager>()) time->ResumeTimeImmediately();
}

// Returns a copy of the reward with the doubled amount. Returns null for rewards that are never doubled, such as profile experience.
Reward GetDoubled(const Reward& part) {
    if (auto* doubled = Engine::As<IDoubledByVideo>(part.get())) return doubled->GetDoubled();
    auto* money = Engine::As<CurrencyIntRewardInstance>(part.get());
    auto* currencies = Orvo::Currencies::CurrencyGlobalData::Instance();
    if (!money || (currencies && money->CurrencyDefinition() == currencies->ProfileXP.Get())) return nullptr;
    return std::make_shared<CurrencyIntRewardInstance>(money->CurrencyAmount().Multiply(2));
}

}  // namespace

DoubledReward::DoubledReward(const Reward& reward)
    : Display(std::make_shared<Orvo::Rewards::MultiRewardInstance>()), Remainder(std::make_shared<Orvo::Rewards::MultiRewardInstance>()) {
    for (const Reward& part : RewardUtils::FlattenRewardInstanceToList(reward)) {
        Reward copy = part->GetCopy();
        copy->SetClaimed(false);
        Reward doubled = GetDoubled(part);
        Display->AddReward(doubled ? doubled : copy);
        if (!doubled) continue;
        Remainder->AddReward(copy);
        Doubled.push_back(doubled);
        Doubleable.push_back(part);
    }
}

// Generates and grants the reward, and stores the result of the run. Must not wait for anything, so that all changes are written in one save.
void AfterLevelState::StoreResultAndReward(RunInstance& run, AfterLevelWindowContext& context) const {
    ALevelContext& level = run.LevelContext();
    context.ResultType = run.Result;
    context.LevelContext = run.SharedContext();
    context.AchievedStars = run.EvaluateAchievedStars();
    // Starts with an empty reward, so that a victory counts even if the reward can't be generated.
    context.Reward = std::make_shared<Orvo::Rewards::EmptyRewardInstance>();
    Engine::Guarded("Generating the reward of a run", [&] { context.Reward = run.GenerateReward(); });
    DoubledReward doubled(context.Reward);
    context.DoubleRewardForDisplay = doubled.Display;
    context.DoubleRewardRemainderToClaim = doubled.Remainder;
    context.DoubledRewardInstances = std::move(doubled.Doubled);
    context.DoubleableRewardInstances = std::move(doubled.Doubleable);

    auto* world = level.CampaignMode() && !level.IsTest() ? AGame::Service<IWorldProgress>() : nullptr;
    bool hasUnlockedStage = world && world->RecordResult({.StageIndex = level.CampaignStageIndex(),
                                                          .Mode = *level.CampaignMode(),
                                                          .IsWin = run.IsWin(),
                                                          .RemainingHealth = level.RemainingPlayerHpPct,
                                                          .ElapsedTime = run.ElapsedTime});
    if (auto* levels = AGame::Service<LevelManager>()) levels->PreviousLevelUnlockedNewStage = hasUnlockedStage;
    Engine::Guarded("Storing the result of a run", [&] { level.RecordResult(run); });
    if (_gamesPlayedVariable) _gamesPlayedVariable->SetValue(_gamesPlayedVariable->GetValue() + 1, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    if (auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>())
        claimer->TryClaimSilently(context.Reward, context.RewardClaimResultContext,
                                  false);  // false also grants the other parts if one can't be claimed
    if (auto* levels = AGame::Service<LevelManager>()) levels->Night().DeleteSavedRun();
    run.DispatchRunEndedEvent(context.Reward);
}

Engine::Task<> AfterLevelState::Finish(SharedRun run) {
    auto context = std::make_shared<AfterLevelWindowContext>();
    Engine::Guarded("Storing the result and the reward of a run", [&] { StoreResultAndReward(*run, *context); });
    // Closes all windows without animations, because a window that is still opening would otherwise stay open.
    if (auto* windows = AGame::Service<Orvo::View::WindowManager>()) windows->CloseAllWindowsImmediately();
    ResumeTime();
    HideField();
    for (const auto& hook : run->LevelContext().HooksOf<IRunFinishedHook>()) {
        if (hook) co_await Attempt("A hook after a run", hook->OnRunFinished(run));
    }
    context->ExtraData = run->AfterLevelData();  // the hooks can add values
    if (auto* skills = AGame::Service<SkillManager>()) skills->EndBonuses();

    AfterLevelWindowResult choice;
    try {
        Orvo::View::WindowReturnData answer = co_await ShowWindow(run, context);
        if (const auto* result = answer.TryCastResult<AfterLevelWindowResult>()) choice = *result;
    } catch (...) {
        Engine::ReportGuarded("The result window", std::current_exception());
    }
    if (!AGame::HasInstance()) co_return;  // the game was closed while the window was open, so waiting for the next frame would never end
    ResumeTime();
    if (!choice.AutoNextStage) co_await Celebrate();
    for (const auto& hook : run->LevelContext().HooksOf<IRunFinishedAfterWindowHook>()) {
        if (hook) co_await Attempt("A hook after the result window", hook->OnRunFinishedAfterWindow(run));
    }
    auto* levels = AGame::Service<LevelManager>();
    if (!levels || CurrentLevel::Run() != run.get()) co_return;
    if (!choice.StartNextStage && !choice.AutoNextStage) levels->CloseLevel();
    else levels->CloseLevelAndStartNext(run->SharedContext(), choice.AutoNextStage, _taskQueueToSuspendOnNextStage.Get());
}

Engine::Task<Orvo::View::WindowReturnData> AfterLevelState::ShowWindow(SharedRun run, std::shared_ptr<AfterLevelWindowContext> context) const {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    auto* replacement = run->LevelContext().AfterLevelWindow();
    auto* detail = windows ? windows->OpenWindowOnRoot(replacement ? replacement : _afterLevelWindow.Get(), *context) : nullptr;
    if (!detail) co_return Orvo::View::WindowReturnData();
    co_return co_await detail->WaitForClosed();
}

// Shows celebrations after all other windows, such as a video ad, are closed. Then waits until the last window has disappeared, so that it isn't visible
// on the next screen. Not called if the next stage starts automatically.
Engine::Task<> AfterLevelState::Celebrate() const {
    auto hasWindow = [windows = Engine::Ref(AGame::Service<Orvo::View::WindowManager>())] { return windows && !windows->OpenedWindows().empty(); };
    co_await Engine::While(hasWindow);
    for (const auto& task : std::vector(_celebrations)) {
        if (task) co_await Attempt("A celebration after a run", task->Execute({}));
    }
    co_await Engine::While(hasWindow);
}

// Hides the field, so that it doesn't flash between two windows. It fades, unless a window has hidden it until now.
void AfterLevelState::HideField() const {
    if (!_fieldCover) return;
    _fieldCover->GetObject().SetActive(true);  // takes a blurred picture of the field
    bool wasHidden = Engine::LiftedCovers::IgnoresTap(_fieldCover->GetObject(), Engine::Screen::Size() / 2.0f);
    if (wasHidden) CanvasGroupExtensions::SetVisible(*_fieldCover, true);
    else CanvasGroupExtensions::SetVisible(*_fieldCover, true, 0.15f);
}

void AfterLevelState::OnExit() {
    if (!_fieldCover) return;
    CanvasGroupExtensions::SetVisible(*_fieldCover, false);
    _fieldCover->GetObject().SetActive(false);
}

void AfterLevelState::Describe(Engine::TypeBuilder<AfterLevelState>& type) {
    type.Base<ALevelState>();
    type.Fields<&AfterLevelState::_afterLevelWindow, &AfterLevelState::_gamesPlayedVariable, &AfterLevelState::_celebrations,
                &AfterLevelState::_taskQueueToSuspendOnNextStage, &AfterLevelState::_fieldCover>();
}

}  // namespace Entities::Level

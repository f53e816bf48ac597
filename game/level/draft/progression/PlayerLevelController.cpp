/*
 * Turns collected experience into levels, each with a skill choice. Initialize binds a run,
 * selects its level costs and listens to the experience pocket. A change of the pocket starts
 * LevelUpRoutine, or only refreshes the state if the routine is already running. The routine waits
 * until a level is due, pays for it and opens the choice. UpdateState and OnFrame prepare the
 * values for display and announce them through _stateChanged.
 */
#include "game/level/draft/progression/PlayerLevelController.h"

#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "game/level/draft/progression/InGameLevelDefinition.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Core::Log;
using Orvo::Currencies::CurrencyPocket;
using Orvo::Currencies::ICurrencyManager;

void PlayerLevelController::Initialize(RunInstance& run) {
    // Ends a previous run first, so its subscriptions don't remain beside the new ones.
    Terminate();
    _run = run.shared_from_this();
    _runEnd = {};
    // A limit of 1 leaves the experience bar unrestricted, and a time of 0 lets the first level
    // come without a pause.
    _progressLimit = 1;
    _nextLevelTime = 0;
    const ALevelContext& context = run.LevelContext();
    InGameLevelDefinition* replacement = context.OverrideInGameLevelingDefinition();
    _levelDefinition = replacement ? replacement : _defaultInGameLevelDefinition.Get();
    const ALevelFlowDefinition* flow = context.LevelFlowDefinition();
    // GetTotalXp counts stages from 0, but StageNumber starts at 1. Without a flow or a stage the
    // pool is 0.
    _stageXpPool = flow && context.StageDefinition() ? flow->GetTotalXp(context.StageDefinition()->UnitPresets(), context.StageNumber() - 1) : 0;

    if (CurrencyPocket* pocket = XpPocket())
        _runSubscriptions.Listen(pocket->SignalOnCurrencyChange, {this, &PlayerLevelController::GrantEarnedLevels});
    else Debug::LogError(Log::I(this) + "Currency manager not found", this);
    if (auto* skills = AGame::Service<SkillManager>()) {
        _runSubscriptions.Listen(skills->SkillChoiceInProgressChangedSignal(), {this, &PlayerLevelController::OnSkillChoiceInProgressChanged});
        _isSkillChoiceInProgress = skills->IsSkillChoiceInProgress();
    } else {
        Debug::LogError(Log::I(this) + "Skill manager not found", this);
    }
    UpdateState();
}

void PlayerLevelController::Terminate() {
    _runEnd.request_stop();
    _runSubscriptions.End();
    // Without a definition and a run, SkillChoice returns null and no level can be granted.
    _levelDefinition = nullptr;
    _run = nullptr;
}

CurrencyPocket* PlayerLevelController::XpPocket() const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    return currencies ? currencies->GetCurrencyPocket(_playerXpCurrencyDefinition.Get()) : nullptr;
}

void PlayerLevelController::OnSkillChoiceInProgressChanged() {
    auto* skills = AGame::Service<SkillManager>();
    _isSkillChoiceInProgress = skills && skills->IsSkillChoiceInProgress();
    _stateChanged.Dispatch();
}

void PlayerLevelController::GrantEarnedLevels() {
    // The flag stays set while the routine waits, so further experience can't start a second
    // routine that grants levels in parallel.
    if (_isCheckingLevelUp) UpdateState();
    else LevelUpRoutine(_runEnd.get_token());
}

// If several levels were earned at once, grants them one after the other, each with its own skill choice.
Engine::Task<> PlayerLevelController::LevelUpRoutine(std::stop_token run) {
    Engine::Busy checking(_isCheckingLevelUp);
    while (HasEarnedLevel()) {
        UpdateState();
        // Taken before the wait, so a delay by another skill choice doesn't push back later
        // levels. With 10 seconds between levels and _nextLevelTime at 105, a level earned at 100
        // sets the next time to 115, even if it is granted only at 108.
        double earnedTime = std::max(Engine::Time::Now(), _nextLevelTime);
        if (SecondsUntilDue() > 0) co_await Engine::While([this] { return SecondsUntilDue() > 0; });
        // Checks everything again, because the run may have ended or the experience may have been
        // spent during the wait.
        if (!TryLevelUp()) break;
        _nextLevelTime = earnedTime + _levelDefinition->SecondsBetweenLevels();
        // If the next level has to wait, the bar starts empty and OnFrame fills it.
        _progressLimit = SecondsUntilDue() > 0 ? 0 : 1;
        UpdateState();
        co_await Engine::NextFrame();
    }
    UpdateState();
}

// Returns the seconds until the next level can be granted, including the wait for other skill choices.
float PlayerLevelController::SecondsUntilDue() const {
    auto* skills = AGame::Service<SkillManager>();
    // Subtracts before the cast, because large times lose their fractions as float.
    float pause = static_cast<float>(_nextLevelTime - Engine::Time::Now());
    return std::max({pause, skills ? skills->Choices().SecondsUntilFree() : 0, 0.0f});
}

// Fills the rest of the experience bar during the remaining wait. If another choice makes the wait longer, the bar slows down, but never moves back.
void PlayerLevelController::OnFrame() {
    if (!_run) return;
    float secondsLeft = SecondsUntilDue();
    if (secondsLeft <= 0 && _progressLimit >= 1) return;
    auto deltaTime = static_cast<float>(Engine::Time::Delta());
    // A wait has just begun, so the bar continues from the progress shown so far.
    if (_progressLimit >= 1) _progressLimit = std::min(_xpProgress, 1.0f);
    else _progressLimit += (1 - _progressLimit) * (secondsLeft > deltaTime ? deltaTime / secondsLeft : 1);
    _stateChanged.Dispatch();
}

bool PlayerLevelController::HasEarnedLevel() const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    // SkillChoice must come first, because it also checks the two pointers that the cost needs.
    return SkillChoice() && currencies && currencies->HasEnoughCurrency(_levelDefinition->GetRequiredXpForLevel(_run->LevelsGained(), _stageXpPool));
}

bool PlayerLevelController::TryLevelUp() {
    auto* skills = AGame::Service<SkillManager>();
    const LevelSkillChoiceEntry* choice = SkillChoice();
    // Checked before the purchase, so no experience is spent when no choice can be opened.
    if (!choice || !skills) return false;
    auto levelUp = [this] { return ++_run->PlayerInGameLevel, true; };
    // The cost is computed before levelUp raises the level, so it is the cost of the current step.
    if (!Orvo::Currencies::TryBuy({_levelDefinition->GetRequiredXpForLevel(_run->LevelsGained(), _stageXpPool)}, levelUp)) return false;
    skills->OpenSkillChoiceWindow(choice->BuildWindowContext(), "", true);
    return true;
}

const LevelSkillChoiceEntry* PlayerLevelController::SkillChoice() const {
    // With a maximum of 20, the last choice comes at 19 gained levels.
    if (!_run || !_levelDefinition || _run->LevelsGained() >= _levelDefinition->MaximalLevel()) return nullptr;
    return _run->LevelContext().SkillChoices().Get(LevelSkillChoiceTrigger::OnLevelUp);
}

void PlayerLevelController::UpdateState() {
    if (!_run) return;
    _playerLevel = _run->PlayerInGameLevel;
    // Tells only that another level exists, not that the experience suffices for it.
    _canLevelUp = SkillChoice();
    int required = _levelDefinition ? _levelDefinition->GetRequiredXpForLevel(_run->LevelsGained(), _stageXpPool).Value() : 0;
    const CurrencyPocket* pocket = XpPocket();
    // 30 of 120 gives 0.25. The value can exceed 1 while an earned level waits, and a cost of 0
    // gives 0 instead of a division by zero.
    _xpProgress = pocket && required > 0 ? static_cast<float>(pocket->Value()) / static_cast<float>(required) : 0;
    _stateChanged.Dispatch();
}

void PlayerLevelController::Describe(Engine::TypeBuilder<PlayerLevelController>& type) {
    type.Fields<&PlayerLevelController::_defaultInGameLevelDefinition, &PlayerLevelController::_playerXpCurrencyDefinition>();
}

}  // namespace Entities::Level

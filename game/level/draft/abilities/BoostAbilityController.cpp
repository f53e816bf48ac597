/*
 * Runs the boost, which drains a store of time while its modifiers are in force and refills it
 * afterwards. One task at a time, held in _routine, either drains or refills. Presses, releases,
 * UseUp and changes of the level state first call Cancel, which stops that task and ends the
 * boost, and then start the next task if one is needed. Initialize has to run first, and the boost
 * can only be used in battle.
 */
#include "game/level/draft/abilities/BoostAbilityController.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Slider.h"
#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/stats/modifiers/NumberedID.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/BoostAbilityConfig.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/grid/GridController.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::View::SafeRatio;
using Orvo::View::SetToggle;

void BoostAbilityView::SetUnlocked(bool unlocked) { SetToggle(_unlockedToggle, unlocked); }
void BoostAbilityView::SetActive(bool active) { SetToggle(_toggleState, active); }
void BoostAbilityView::SetDuration(float remaining, float max) {
    if (_slider) _slider->SetValue(SafeRatio(remaining, max));
}

void BoostAbilityController::OnCreate() {
    if (_boostAbilityButton) _boostAbilityButton->OnPressedStateChanged.AddListener({this, &BoostAbilityController::OnPressedStateChanged});
}

void BoostAbilityController::OnDestroy() {
    // The manager was given this object as a provider in Initialize, so it has to let go of it
    // before the object disappears.
    if (_modifierManager) _modifierManager->RemoveProvider(this);
}

void BoostAbilityController::Initialize(BoostAbilityConfig* config) {
    // Ends a boost that is still running before its configuration and times are replaced.
    Cancel();
    _config = config;
    // Starts with a full store. Without a configuration both times are 0 and IsUsable returns
    // false.
    _totalDuration = _remainingDuration = config ? config->TotalDuration : 0;
    _lastCooldownResetTime = 0;
    _wasHeld = false;
    RefreshView();
    _modifierManager = AGame::Service<Orvo::Modifiers::ModifierManager>();
    if (_modifierManager) _modifierManager->AddAccountProvider(*this);
    _levelStates = CurrentLevel::States();
    if (_levelStates) {
        // Ends the boost before the state changes. OnStateChanged then starts the refill if the
        // new state is battle. In other states the boost time stays as it is.
        _levelStates->OnBeforeCurrentStateChangedSignal().AddListener({this, &BoostAbilityController::Cancel});
        _levelStates->OnCurrentStateChangedSignal().AddListener({this, &BoostAbilityController::OnStateChanged});
    }
    bool isUnlocked = config && Orvo::Conditions::ConditionExtensions::TryEvaluate(config->UnlockRequirement);
    if (_boostAbilityView) _boostAbilityView->SetUnlocked(isUnlocked);
}

void BoostAbilityController::OnStateChanged(ALevelState* state) {
    Cancel();
    if (state && state->StateType() == LevelStateType::Battle) _routine = Refill();
}

bool BoostAbilityController::IsUsable() const { return _config && _levelStates && _levelStates->CurrentStateType() == LevelStateType::Battle; }

void BoostAbilityController::OnPressedStateChanged(bool pressed) {
    if (!IsUsable()) return;
    // On release, this is what ends the boost. It also stops a refill before a press starts to
    // drain, so the two never run together.
    Cancel();
    if (pressed) {
        _pressTime = Engine::Time::UnscaledNow();
        auto* tutorials = AGame::Service<Orvo::Tutorials::ITutorialsManager>();
        _isTutorialPress = tutorials && tutorials->IsTutorialActive();  // the activation can end the tutorial
        Activate();
    }
    _routine = pressed ? Drain() : Refill();
    if (!pressed) ExplainShortPress();
}

void BoostAbilityController::ExplainShortPress() {
    constexpr double shortPress = 0.4;  // seconds
    // Stays true once a press has lasted long enough: a release after 0.3 seconds can show the
    // explanation, but after one of 0.5 seconds it isn't shown again. Unscaled time is used so
    // that slowed or stopped game time doesn't shorten the press.
    _wasHeld = _wasHeld || Engine::Time::UnscaledNow() - _pressTime > shortPress;
    bool wasInterrupted = Engine::Time::Scale() == 0;  // by a window, such as the choice of skills
    if (!_wasHeld && !wasInterrupted && !_isTutorialPress && _explanation) _explanation->TryShowBubble();
}

void BoostAbilityController::UseUp() {
    // Leaves a running boost alone, because its task already drains the time.
    if (!IsUsable() || _isActive) return;
    Cancel();
    Activate();
    _routine = DrainAndRefill();
}

// Needs a configuration, which both callers ensure through IsUsable. Tower cooldowns are reset
// only if enough time has passed since the last reset. With a pause of 20 seconds and a reset at
// 100, an activation at 115 resets nothing, and one at 121 does. The signal is sent before Drain
// applies the modifiers.
void BoostAbilityController::Activate() {
    bool resetsCooldowns = Engine::Time::Now() > _lastCooldownResetTime + _config->TowerCooldownResetCooldown;
    if (resetsCooldowns) _lastCooldownResetTime = Engine::Time::Now();
    if (resetsCooldowns) ResetTowerCooldowns();
    BoostAbilityActivatedSignal.Dispatch({resetsCooldowns});
}

void BoostAbilityController::ResetTowerCooldowns() {
    GridController* grid = CurrentLevel::Get<GridController>();
    if (!grid) return;
    for (const auto& tower : grid->CurrentTowers()) {
        if (tower && tower->Attachment()) tower->Attachment()->ResetCooldown();
    }
}

Engine::Task<> BoostAbilityController::Drain() {
    // Without time left, no modifiers are applied and the boost doesn't become active.
    if (_remainingDuration <= 0) co_return;
    _isActive = true;
    RefreshView();
    for (const auto& modifier : _config->ModifiableVariables) {
        if (!modifier) continue;
        // Numbers the copies by the current size of the list, so each gets its own number and
        // skipped null entries leave no gap.
        std::string id = Orvo::Modifiers::NumberedID("BoostAbility", _currentModifiers.size());
        _currentModifiers.push_back(modifier->GetCopy(std::move(id), modifier->Constraint(), this));
    }
    _modifiersUpdated.Dispatch(*this);
    while (_isActive && _remainingDuration > 0) {
        co_await Engine::NextFrame();
        // The last frame can take the time slightly below 0, for example from 0.01 to -0.006.
        // AddDuration brings it back into range.
        _remainingDuration -= FrameSeconds();
        RefreshView();
    }
    EndBoost();
}

Engine::Task<> BoostAbilityController::Refill() {
    while (_remainingDuration < _totalDuration) {
        co_await Engine::NextFrame();
        float refillDuration = _config ? _config->FullRefillDuration : 0;
        // Refills at a steady rate. With 10 seconds in total and a refill duration of 20, a frame
        // of 0.02 seconds adds 0.01. A refill duration of 0 or less fills everything in one step.
        AddDuration(refillDuration > 0 ? FrameSeconds() * _totalDuration / refillDuration : _totalDuration);
    }
}

Engine::Task<> BoostAbilityController::DrainAndRefill() {
    co_await Drain();
    co_await Refill();
}

void BoostAbilityController::EndBoost() {
    // Both Drain and Cancel end up here. Only the first call for each boost passes, so the signals
    // are sent once.
    if (!std::exchange(_isActive, false)) return;
    // Cleared before the update is sent, so listeners that ask for the modifiers get an empty
    // list.
    _currentModifiers.clear();
    _modifiersUpdated.Dispatch(*this);
    BoostAbilityDeactivatedSignal.Dispatch();
    RefreshView();
}

void BoostAbilityController::Cancel() {
    // Empties _routine before the task is cancelled. A cancelled Drain doesn't reach its own
    // EndBoost, so that is called here.
    std::exchange(_routine, {}).Cancel();
    EndBoost();
}

void BoostAbilityController::AddDuration(float duration) {
    // Keeps the time between 0 and the total, so callers may add too much.
    _remainingDuration = std::clamp(_remainingDuration + duration, 0.0f, _totalDuration);
    RefreshView();
}

void BoostAbilityController::RefreshView() const {
    if (!_boostAbilityView) return;
    _boostAbilityView->SetDuration(_remainingDuration, _totalDuration);
    _boostAbilityView->SetActive(_isActive);
}

void BoostAbilityView::Describe(Engine::TypeBuilder<BoostAbilityView>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&BoostAbilityView::_toggleState, &BoostAbilityView::_slider, &BoostAbilityView::_unlockedToggle>();
}
void BoostAbilityController::Describe(Engine::TypeBuilder<BoostAbilityController>& type) {
    type.Field<&BoostAbilityController::_boostAbilityButton>().FormerName("burstAbilityButton");
    type.Field<&BoostAbilityController::_boostAbilityView>().FormerName("burstAbilityView");
    type.Field<&BoostAbilityController::_explanation>();
}
static const Engine::Described<BoostAbilityButton> described;

}  // namespace Entities::Level

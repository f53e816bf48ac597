#pragma once

#include "engine/input/Pointer.h"
#include "engine/tasks/Task.h"
#include "framework/stats/Fwd.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/InfoBubbleButtons.h"

namespace Entities::Level {

class ALevelState;
class BoostAbilityConfig;
class LevelStateController;

// Notifies when it is pressed, and when it is released or the pointer leaves it.
class BoostAbilityButton : public Engine::Component,
                           public Engine::IPointerDownHandler,
                           public Engine::IPointerUpHandler,
                           public Engine::IPointerExitHandler {
public:
    Engine::Signal<bool> OnPressedStateChanged;

    void OnPointerDown(Engine::PointerEvent&) override { SetPressed(true); }
    void OnPointerUp(Engine::PointerEvent&) override { SetPressed(false); }
    void OnPointerExit(Engine::PointerEvent&) override { SetPressed(false); }

protected:
    void OnDisable() override { SetPressed(false); }

private:
    void SetPressed(bool pressed) {
        if (std::exchange(_isPressed, pressed) != pressed) OnPressedStateChanged.Dispatch(pressed);
    }

    bool _isPressed = false;
};

// Shows how much boost time is left.
class BoostAbilityView : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BoostAbilityView>& type);
    void SetUnlocked(bool unlocked);
    void SetActive(bool active);
    void SetDuration(float remaining, float max);

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleState;
    Engine::Ref<Engine::Slider> _slider;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _unlockedToggle;
};

struct BoostAbilityActivatedContext {
    bool ResetCooldown = false;
};

// Strengthens the towers while the player holds a button and boost time is left. The boost time refills after the button is released.
class BoostAbilityController : public Engine::Component, public Orvo::Modifiers::IModifierProvider {
public:
    static void Describe(Engine::TypeBuilder<BoostAbilityController>& type);

    void Initialize(BoostAbilityConfig* config);
    float TotalDuration() const { return _totalDuration; }
    float RemainingDuration() const { return _remainingDuration; }
    void AddDuration(float duration);
    // Activates the boost without a press of the button. Uses all remaining boost time, then refills it.
    void UseUp();
    // Ends the boost and stops the refill. The boost time doesn't change until the next press, release, UseUp or battle.
    void Cancel();

    Engine::Signal<BoostAbilityActivatedContext> BoostAbilityActivatedSignal;  // sent for each activation, even if no boost time is left
    Engine::Signal<> BoostAbilityDeactivatedSignal;

    Orvo::Modifiers::ModifierList GetCurrentModifiers() override { return _currentModifiers; }
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnPressedStateChanged(bool pressed);
    void ExplainShortPress();
    void OnStateChanged(ALevelState* state);
    bool IsUsable() const;
    void Activate();
    void ResetTowerCooldowns();
    Engine::Task<> Drain();
    Engine::Task<> Refill();
    Engine::Task<> DrainAndRefill();
    void EndBoost();
    void RefreshView() const;

    Engine::Ref<BoostAbilityButton> _boostAbilityButton;
    Engine::Ref<BoostAbilityView> _boostAbilityView;
    Engine::Ref<Orvo::InfoBubbles::AInfoBubbleButton> _explanation;  // shown after short presses, until the player has held the button in this battle
    Engine::Ref<BoostAbilityConfig> _config;
    Engine::Ref<LevelStateController> _levelStates;
    Engine::Ref<Orvo::Modifiers::ModifierManager> _modifierManager;
    float _totalDuration = 0;
    float _remainingDuration = 0;
    bool _isActive = false;
    double _pressTime = 0;
    bool _isTutorialPress = false;  // whether a tutorial was running when the button was pressed. The player needs no second explanation then
    bool _wasHeld = false;
    double _lastCooldownResetTime = 0;
    Orvo::Modifiers::ModifierList _currentModifiers;
    Engine::Task<> _routine;  // drains or refills the boost time
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Level

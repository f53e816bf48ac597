/*
 * Shows active abilities and activates them, by a click or automatically. In a level, the bar
 * takes an ActiveAbilityManager and gives each of its abilities to a button, again whenever one is
 * added or removed. A button redraws on the signals of its ability's controller, and in each frame
 * in which it is visible it updates the cooldown and tries an automatic activation. Outside
 * levels, ActiveAbilityDisplay shows a definition alone, and the info bubble classes read the
 * definition from such a display and show it in another.
 */
#include "game/level/view/ui/ActiveAbilityViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void ActiveAbilityButtonController::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &ActiveAbilityButtonController::OnButtonClicked});
    if (_autoToggle) _autoToggle->ValueChanged.AddListener({this, &ActiveAbilityButtonController::OnAutoToggleChanged});
}

// Ends the old subscriptions first, so that signals of the previous controller no longer redraw
// this button. Null is allowed: the state toggles then go off and the button can't be clicked.
void ActiveAbilityButtonController::SetController(AActiveAbilityController* controller) {
    _subscriptions.End();
    _controller = controller;
    // The answer belongs to the previous ability and level, so the next check must search the
    // enemies again.
    _isWorthLastUse.reset();
    AActiveAbilityDefinition* definition = controller ? controller->Definition() : nullptr;
    if (definition) _visualSwitcher.ApplyPresets(&definition->Visuals());
    if (_autoToggle && definition) {
        // A normal change would call OnAutoToggleChanged, which writes the value back to the
        // definition and may activate the ability at once. Without that call, _isAutoToggle has to
        // be set here by hand.
        _autoToggle->SetOnWithoutNotify(definition->IsAutoActive());
        SetToggle(_isAutoToggle, _autoToggle->IsOn());
    }
    RefreshDisplay();
    if (!controller) return;
    _subscriptions.Listen(controller->Activated, {this, &ActiveAbilityButtonController::RefreshDisplay});
    _subscriptions.Listen(controller->Deactivated, {this, &ActiveAbilityButtonController::RefreshDisplay});
}

void ActiveAbilityButtonController::OnFrame() {
    // A hidden button doesn't activate its ability automatically either.
    if (!_controller || IsHidden()) return;
    UpdateCooldown();
    TryAutoActivate();
}

void ActiveAbilityButtonController::RefreshDisplay() {
    AActiveAbilityDefinition* definition = _controller ? _controller->Definition() : nullptr;
    if (definition && _usesText) {
        _usesText->GetObject().SetActive(definition->HasLimitedUses());
        // Shows the uses that are left: with 3 allowed and 1 used, the text is 2.
        SetNumber(_usesText, definition->MaxUses() - _controller->UseCount());
    }
    SetToggle(_exhaustedOverlay, _controller && _controller->IsExhausted());
    SetToggle(_isActiveToggle, _controller && _controller->IsActive());
    UpdateCooldown();
}

// Runs in each visible frame as well as on signals, because the remaining cooldown changes between
// them. With 3 left of a cooldown of 12, the fill is 0.25.
void ActiveAbilityButtonController::UpdateCooldown() const {
    if (_button) _button->SetInteractable(_controller && _controller->CanActivate());
    AActiveAbilityDefinition* definition = _controller ? _controller->Definition() : nullptr;
    if (_cooldownFill && definition) _cooldownFill->SetFillAmount(SafeRatio(_controller->RemainingCooldown(), definition->Cooldown()));
}

void ActiveAbilityButtonController::OnButtonClicked() {
    if (_controller && _controller->TryActivate()) RefreshDisplay();
}

void ActiveAbilityButtonController::OnAutoToggleChanged(bool isOn) {
    if (!_controller || !_controller->Definition()) return;
    // The choice is kept in the definition, not in this button, so SetController can restore it
    // when the ability is shown again.
    _controller->Definition()->SetAutoActive(isOn);
    SetToggle(_isAutoToggle, isOn);
    TryAutoActivate();
}

// These are plain functions so that _isWorthLastUse can hold a pointer to either. An enemy counts
// as elite if it drops an elite skill choice.
static bool IsBoss(const EnemyDefinition& enemy) { return enemy.IsBoss(); }
static bool IsElite(const EnemyDefinition& enemy) { return enemy.DropsEliteSkillChoice(); }

// Returns true if the last automatic use of a limited ability must be saved for the boss of this level, or for an elite enemy if there is no boss.
bool ActiveAbilityButtonController::IsReservedForGiant() {
    const AActiveAbilityDefinition& definition = *_controller->Definition();
    // With 3 uses, the first two (UseCount 0 and 1) are free to go and the check goes on only at
    // 2. With a single use, that one is the last from the start.
    if (!definition.HasLimitedUses() || _controller->UseCount() < definition.MaxUses() - 1) return false;
    RunInstance* run = CurrentLevel::Run();
    EnemySpawnerController* spawner = CurrentLevel::Get<EnemySpawnerController>();
    if (!run || !spawner) return false;
    // Tests the optional, not the pointer in it. A level without bosses and elites stores null,
    // which counts as an answer and saves the search in later frames.
    if (!_isWorthLastUse) {
        auto enemies = spawner->GetSpawnableEnemyDefinitions(*run);
        auto canSpawn = [&](auto* kind) {
            return std::ranges::any_of(enemies, [kind](const EnemyDefinition* enemy) { return enemy && kind(*enemy); });
        };
        // Bosses come first: if one can spawn, elites no longer count, and an elite on the field
        // doesn't release the last use.
        _isWorthLastUse = canSpawn(&IsBoss) ? &IsBoss : canSpawn(&IsElite) ? &IsElite : nullptr;
    }
    auto isWorthLastUse = [this](const EnemyController* enemy) { return enemy && (*_isWorthLastUse)(enemy->Definition()); };
    // The null check must come first, because the lambda calls through the pointer. Null means
    // there is nothing to wait for, so the use isn't reserved. Otherwise it is held back until a
    // matching enemy is among the run's enemies.
    return *_isWorthLastUse && std::ranges::none_of(run->Enemies().Enemies(), isWorthLastUse);
}

void ActiveAbilityButtonController::TryAutoActivate() {
    if (!_autoToggle || !_autoToggle->IsOn() || !_controller || !_controller->CanActivate()) return;
    // The reservation applies to automatic use only. A click goes straight to TryActivate, so the
    // player can spend the last use at any time.
    if (!_controller->IsWorthwhile() || IsReservedForGiant()) return;
    try {
        if (_controller->TryActivate()) RefreshDisplay();
    } catch (const std::exception& error) {
        // This can run in every frame, so an ability that throws is logged here instead of
        // breaking the frame. The next frame may try again.
        Debug::LogException(error, this);
    }
}

void ActiveAbilitiesBarController::Initialize(ActiveAbilityManager* manager) {
    // A repeated call with the same manager changes nothing. Null always goes on, so that the
    // buttons are cleared.
    if (_manager == manager && manager) return;
    _subscriptions.End();
    _manager = manager;
    if (!manager) return Clear();
    if (!_abilityButtons.Template()) return Debug::LogWarning("[ActiveAbilitiesBarController] _AbilityButtons is not assigned", this);
    _subscriptions.Listen(manager->AbilityAdded, {this, &ActiveAbilitiesBarController::RefreshFromManager});
    _subscriptions.Listen(manager->AbilityRemoved, {this, &ActiveAbilitiesBarController::RefreshFromManager});
    RefreshFromManager();
}

// Assigns all buttons anew. Empty entries are skipped without leaving a gap: for A, null, B, the
// buttons 0 and 1 show A and B, and the rest from 2 on are deactivated. Needs a manager, which
// Initialize ensures by ending the subscriptions before it stores null.
void ActiveAbilitiesBarController::RefreshFromManager() {
    int count = 0;
    for (const auto& ability : _manager->Abilities()) {
        if (!ability) continue;
        ActiveAbilityButtonController& button = _abilityButtons[count++];
        button.GetObject().SetActive(true);
        button.SetController(ability.Get());
    }
    _abilityButtons.DeactivateRest(count);
}

void ActiveAbilityDisplay::DisplayAbility(AActiveAbilityDefinition* definition) {
    // Kept for the info bubble button, which asks for it through Definition().
    _definition = definition;
    if (definition) _visualSwitcher.ApplyPresets(&definition->Visuals());
    else GetObject().SetActive(false);
}

void ActiveAbilityListDisplay::DisplayAbilities(const std::vector<AActiveAbilityDefinition*>& abilities) {
    SetToggle(_hasAbilitiesToggle, !abilities.empty());
    // Must come before the loop, in which DisplayAbility hides the entry of a null definition. In
    // the other order, this call could show that entry again.
    _abilityList.UpdateActiveStates(static_cast<int>(abilities.size()));
    for (std::size_t i = 0; i < abilities.size(); ++i) _abilityList[static_cast<int>(i)].DisplayAbility(abilities[i]);
}

class ActiveAbilityInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<ActiveAbilityBubbleData> {
public:
    static void Describe(Engine::TypeBuilder<ActiveAbilityInfoBubbleButton>& type) {
        BaseInfoBubbleButton::Describe(type);
        type.Field<&ActiveAbilityInfoBubbleButton::_display>();
    }

protected:
    Orvo::InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override {
        // Read at each request, because the display may have changed its ability since the last
        // one.
        if (_display) Data = _display->Definition();
        // Data can be missing altogether or hold an empty reference. Both mean that there is no
        // ability to describe.
        if (!Data || !*Data) return nullptr;
        return BaseInfoBubbleButton::TryGetBubbleDefinition();
    }

private:
    Engine::Ref<ActiveAbilityDisplay> _display;
};

class ActiveAbilityInfoBubbleController
    : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<ActiveAbilityBubbleData>> {
public:
    static void Describe(Engine::TypeBuilder<ActiveAbilityInfoBubbleController>& type) {
        type.Base<ABaseInfoBubbleController>();
        type.Field<&ActiveAbilityInfoBubbleController::_display>();
    }

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<ActiveAbilityBubbleData>& definition) override {
        _display->DisplayAbility(definition.Data().Get());
    }

private:
    Engine::Ref<ActiveAbilityDisplay> _display;
};

void ActiveAbilityButtonController::Describe(Engine::TypeBuilder<ActiveAbilityButtonController>& type) {
    using Self = ActiveAbilityButtonController;
    type.Base<AViewBehaviour>();
    // State that arises while running, such as _controller, _subscriptions and _isWorthLastUse,
    // isn't listed here.
    type.Fields<&Self::_visualSwitcher, &Self::_cooldownFill, &Self::_isActiveToggle, &Self::_autoToggle, &Self::_isAutoToggle, &Self::_button,
                &Self::_usesText, &Self::_exhaustedOverlay>();
}
void ActiveAbilitiesBarController::Describe(Engine::TypeBuilder<ActiveAbilitiesBarController>& type) {
    type.Field<&ActiveAbilitiesBarController::_abilityButtons>();
}
void ActiveAbilityDisplay::Describe(Engine::TypeBuilder<ActiveAbilityDisplay>& type) { type.Field<&ActiveAbilityDisplay::_visualSwitcher>(); }
void ActiveAbilityListDisplay::Describe(Engine::TypeBuilder<ActiveAbilityListDisplay>& type) {
    type.Fields<&ActiveAbilityListDisplay::_abilityList, &ActiveAbilityListDisplay::_hasAbilitiesToggle>();
}

}  // namespace Entities::Level

#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/level/draft/abilities/ActiveAbilities.h"

namespace Entities::Level {

class EnemyDefinition;

// The button of an ability. Activates it, shows its state, and has a switch for automatic activation.
class ActiveAbilityButtonController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ActiveAbilityButtonController>& type);
    void SetController(AActiveAbilityController* controller);
    void RefreshDisplay();

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnButtonClicked();
    void OnAutoToggleChanged(bool isOn);
    void TryAutoActivate();
    bool IsReservedForGiant();
    void UpdateCooldown() const;

    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcher;
    Engine::Ref<Engine::Image> _cooldownFill;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isActiveToggle;
    Engine::Ref<Engine::Toggle> _autoToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isAutoToggle;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Text> _usesText;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _exhaustedOverlay;
    Engine::Ref<AActiveAbilityController> _controller;
    Engine::Subscriptions _subscriptions;
    // Returns whether an enemy is one for which the last use of the ability is kept: a boss, or an elite if the level has no boss. The pointer is
    // null if the level has neither. The optional is empty until the first check.
    std::optional<bool (*)(const EnemyDefinition&)> _isWorthLastUse;
};

// Shows a button for each ability of the level.
class ActiveAbilitiesBarController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ActiveAbilitiesBarController>& type);
    void Initialize(ActiveAbilityManager* manager);
    void Clear() { _abilityButtons.DeactivateAll(); }

private:
    void RefreshFromManager();

    Orvo::CustomUI::DynamicStageObjectList<ActiveAbilityButtonController> _abilityButtons;
    Engine::Ref<ActiveAbilityManager> _manager;
    Engine::Subscriptions _subscriptions;
};

// Shows an ability outside levels, for example that of a piece of equipment.
class ActiveAbilityDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ActiveAbilityDisplay>& type);
    AActiveAbilityDefinition* Definition() const { return _definition.Get(); }
    void DisplayAbility(AActiveAbilityDefinition* definition);

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcher;
    Engine::Ref<AActiveAbilityDefinition> _definition;
};

class ActiveAbilityListDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ActiveAbilityListDisplay>& type);
    void DisplayAbilities(const std::vector<AActiveAbilityDefinition*>& abilities);
    void Clear() { DisplayAbilities({}); }

private:
    Orvo::CustomUI::DynamicStageObjectList<ActiveAbilityDisplay> _abilityList;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasAbilitiesToggle;
};

using ActiveAbilityBubbleData = Engine::Ref<AActiveAbilityDefinition>;

}  // namespace Entities::Level

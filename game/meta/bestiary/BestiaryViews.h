#pragma once

#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicButtonList.h"
#include "game/level/view/ui/EnemyDetails.h"
#include "game/meta/bestiary/BestiaryManager.h"

namespace Engine {
class Slider;
}
namespace Orvo::Rewards {
class RewardInstanceDisplayController;
}

// The views of the bestiary.
namespace Entities::Bestiary {

using Orvo::View::TextRef;
using Orvo::View::ToggleRef;

// The card of an enemy. Shows the kills and the reward of the next tier. Hides the enemy until the player has killed one.
class BestiaryEntryController : public Engine::Component, public Orvo::CustomUI::IClickableComponent {
public:
    static void Describe(Engine::TypeBuilder<BestiaryEntryController>& type);
    // enemy is null for empty cards that fill the page.
    void SetEnemy(EnemyDefinition* enemy);
    EnemyDefinition* Enemy() const { return _enemy.Get(); }
    void Refresh();
    Engine::Signal<IClickableComponent&>& OnClicked() override { return _clicked; }

protected:
    void OnCreate() override;

private:
    void OnClaimClicked();

    Engine::Ref<Orvo::CustomUI::ParentAtomicDisplay> _enemyDisplay;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Engine::Slider> _progressBar;
    TextRef _totalKillsText;
    TextRef _currentTierKillsText;
    TextRef _requiredKillsText;
    TextRef _tierNumberText;
    ToggleRef _isMaxTierToggle;
    ToggleRef _isClaimableToggle;
    ToggleRef _isVisibleToggle;
    Engine::Ref<Engine::Button> _openWindowButton;
    Engine::Ref<Engine::Button> _claimRewardButton;
    Engine::Ref<EnemyDefinition> _enemy;
    Engine::Signal<IClickableComponent&> _clicked;
};

// Shows the card as part of an enemy's display.
class EnemyBestiaryAtomicDisplay : public Orvo::CustomUI::AChildAtomicDisplay<EnemyDefinition> {
public:
    static void Describe(Engine::TypeBuilder<EnemyBestiaryAtomicDisplay>& type);

protected:
    void DisplayTargetType(EnemyDefinition& enemy) override;

private:
    Engine::Ref<BestiaryEntryController> _entry;
};

class BestiarySelectionButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BestiarySelectionButton>& type);
    void SetIsSelected(bool isSelected) { Orvo::View::SetToggle(_isSelectedToggle, isSelected); }
    void SetHasUnclaimedReward(bool hasReward) { Orvo::View::SetToggle(_hasUnclaimedReward, hasReward); }
    void SetLabel(const Orvo::Localization::EngineLocalizedString& label);
    Engine::Signal<BestiarySelectionButton&> OnButtonClickedSignal;

protected:
    void OnCreate() override;

private:
    Engine::Ref<Engine::Button> _button;
    ToggleRef _isSelectedToggle;
    ToggleRef _hasUnclaimedReward;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _label;
};

// One page of the bestiary, with the enemies of some classes.
struct BestiarySelection {
    static void Describe(Engine::TypeBuilder<BestiarySelection>& type);
    void TakeSingleClass();

    Engine::Ref<BestiarySelectionButton> ButtonView;
    Orvo::Localization::EngineLocalizedString Label;
    std::vector<Engine::Ref<EnemyClassDefinition>> Classes;
    int MinimumEnemiesToShow = 12;  // if there are fewer, empty cards fill the page

private:
    Engine::Ref<EnemyClassDefinition> _class;  // only used by older data
};

class BestiaryOverviewController : public Orvo::View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BestiaryOverviewController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void OnSelected(BestiarySelectionButton& button);
    void Refresh();
    void RefreshSelectionButtons();
    void ShowPage(const BestiarySelection& selection);
    BestiaryManager::Enemies GetEnemies(const BestiarySelection& selection) const;
    void OnEntryClicked(BestiaryEntryController& entry);

    Orvo::CustomUI::DynamicButtonList<BestiaryEntryController> _entries;
    std::vector<BestiarySelection> _selections;
    Engine::Ref<Orvo::View::WindowDefinition> _unitDetailWindow;
    int _current = 0;
};

}  // namespace Entities::Bestiary

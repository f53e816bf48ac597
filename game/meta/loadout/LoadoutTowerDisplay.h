/*
 * Declares the cards for towers outside of battles: a base card that shows a tower and opens its
 * windows, and a variant that can also be picked in a selection. The owner passes a tower to
 * SetTower and calls RefreshDisplay when the tower or the loadout changes, as the card listens to
 * no signals but its buttons. Between calls, the base card keeps the tower, its instances for the
 * tiers and the last animation; its other fields are widgets and settings.
 */
#pragma once

#include "framework/economy/displays/PriceDisplays.h"
#include "framework/stats/attributes/AttributeDisplay.h"
#include "game/level/view/ui/TowerInfo.h"

namespace Entities::Loadout {

using Level::ATowerDefinition;

class TowerMaterialDisplay;

// Shows an attribute of a tower including all modifiers that apply outside of battles.
class LoadoutAttributeDisplay : public Orvo::Attributes::AttributeDisplay {
protected:
    Level::AttributeValue ModifyValue(Level::AttributeDefinition& attribute, const Orvo::Attributes::IAttributeSetHolder& holder,
                                      Level::AttributeValue value) override;
};

// Shows the card of a tower outside of battles. All widgets are optional.
class LoadoutTowerDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LoadoutTowerDisplay>& type);

    // Shows an empty card if tower is null.
    void SetTower(ATowerDefinition* tower);
    ATowerDefinition* TowerDefinition() const { return _tower.Get(); }
    void RefreshDisplay();
    // Only animates the attribute displays. New values appear through RefreshDisplay.
    void PlayLevelUpAnimation();
    // Returns the first active button that opens the tower's window, or null.
    Engine::Button* OpenWindowButton() const;

protected:
    void OnCreate() override;

private:
    using Toggle = Engine::Ref<Orvo::StateControls::AToggleableBehaviour>;

    void ShowState();
    void ShowNumbers();
    void ShowPerks();
    void ScrollToPerk(std::size_t index);
    void OnOpenWindowButtonClicked();
    void OnSkillOverviewButtonClicked();

    std::vector<Engine::Ref<Engine::Button>> _openWindowButtons;
    Toggle _emptyToggle;
    Toggle _lockedToggle;
    Toggle _maxLevelToggle;
    Toggle _canUpgradeToggle;
    Toggle _equippedToggle;
    Toggle _cantAttackFlyingToggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _towerCategoryState;
    Engine::Ref<Engine::Text> _unlocksAtLevelText;
    Toggle _isUnlockableToggle;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::Text> _levelText;
    Engine::Ref<Engine::Text> _powerText;
    Engine::Ref<TowerMaterialDisplay> _upgradeMaterialsDisplay;
    Orvo::Currencies::PriceDisplays _upgradePriceDisplays;
    Engine::Ref<Level::TowerCategoryDisplay> _categoryDisplay;
    std::vector<Engine::Ref<Level::TowerInstanceDisplay>> _cardDisplays;  // one for each tier
    // Perks beyond the number of these displays are not shown.
    std::vector<Engine::Ref<Level::TowerPerkDisplay>> _perkDisplays;
    Engine::Ref<Orvo::Attributes::AttributeDisplay> _cooldownDisplay;
    Engine::Ref<Engine::Text> _targetingText;
    std::vector<Engine::Ref<Orvo::Attributes::AttributeDisplay>> _attributeDisplays;
    float _levelUpAnimationDelay = 0.1f;
    // Added after each animated attribute, so with the defaults the third one starts at 0.1 + 2 *
    // 0.1 = 0.3.
    float _levelUpAnimationIntervalBetweenAttributes = 0.1f;
    Engine::Ref<Engine::Button> _skillOverviewButton;
    // If null, the window from LoadoutManager is used.
    Engine::Ref<Orvo::View::WindowDefinition> _skillOverviewWindowOverride;

    // Null for an empty card.
    Engine::Ref<ATowerDefinition> _tower;
    // Holds the instances whose plain pointers are passed to _cardDisplays. ShowNumbers rebuilds
    // it, with one entry for each card.
    std::vector<std::shared_ptr<Level::TowerInstance>> _tiers;
    // Kept so that a new animation can stop the last one.
    Engine::Ref<Engine::Tween> _levelUp;
};

// A card that can be selected between InitializeSelection and TerminateSelection.
class EquipLoadoutTowerDisplay : public LoadoutTowerDisplay {
public:
    static void Describe(Engine::TypeBuilder<EquipLoadoutTowerDisplay>& type);
    void InitializeSelection(Engine::Action<ATowerDefinition&> onSelected);
    void TerminateSelection();

protected:
    void OnCreate() override;

private:
    void OnSelectClicked();

    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _equipSelectionToggle;
    Engine::Ref<Engine::Button> _equipSelectButton;
    // Empty while no selection is running, which is how OnCreate tells whether one has already
    // begun.
    Engine::Action<ATowerDefinition&> _onSelected;
};

}  // namespace Entities::Loadout

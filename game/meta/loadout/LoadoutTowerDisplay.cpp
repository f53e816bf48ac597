/*
 * Fills a tower's card outside of battles with its state, numbers, perks and upgrade prices.
 * SetTower stores the tower and calls RefreshDisplay, which runs the Show methods in turn. They
 * read _tower without a null check and rely on RefreshDisplay to return early for an empty card.
 * Clicks go the other way, from the buttons through LoadoutManager to a window.
 * EquipLoadoutTowerDisplay adds a button that hands the tower to a callback, which is stored only
 * while a selection is running.
 */
#include "game/meta/loadout/LoadoutTowerDisplay.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/scrolling/AutoScroller.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/draft/mutators/LevelMutatorManager.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/level/fight/towers/progression/TowerLevelOverrides.h"
#include "game/level/view/ui/TowerBonuses.h"
#include "game/level/view/ui/TowerPower.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/TowerMaterialDisplays.h"

namespace Entities::Loadout {

using Orvo::Core::AGame;
using Orvo::View::SetNumber;
using Orvo::View::SetText;
using Orvo::View::SetToggle;

// Applies the modifiers that currently hold for the tower. If the holder is not a tower, the cast
// gives null, which is passed on in its place.
Level::AttributeValue LoadoutAttributeDisplay::ModifyValue(Level::AttributeDefinition& attribute, const Orvo::Attributes::IAttributeSetHolder& holder,
                                                           Level::AttributeValue value) {
    return Level::WithCurrentModifiers(&attribute, Engine::As<const ATowerDefinition>(&holder), value);
}

// Shows an attribute on the card of a new tower. Unlike windows that upgrade the tower, includes the level's rules about damage types.
class CardAttributeDisplay : public LoadoutAttributeDisplay {
protected:
    Level::AttributeValue ModifyValue(Level::AttributeDefinition& attribute, const Orvo::Attributes::IAttributeSetHolder& holder,
                                      Level::AttributeValue value) override {
        // The base class goes first, so the factor multiplies a value that already contains the
        // modifiers. A modified damage of 50 with a factor of 1.5 becomes 75.
        value = LoadoutAttributeDisplay::ModifyValue(attribute, holder, value);
        // For attributes other than damage, tower stays null and the value is returned as the base
        // class gave it. The same happens if the value doesn't hold a float.
        auto* tower = &attribute == Level::GlobalAttributes::Damage() ? Engine::As<const ATowerDefinition>(&holder) : nullptr;
        if (float* damage = std::get_if<float>(&value); damage && tower) *damage *= Level::LevelMutatorManager::DamageFactorOf(*tower);
        return value;
    }
};

void LoadoutTowerDisplay::OnCreate() {
    for (const auto& button : _openWindowButtons) {
        if (button) button->Clicked.AddListener({this, &LoadoutTowerDisplay::OnOpenWindowButtonClicked});
    }
    if (_skillOverviewButton) _skillOverviewButton->Clicked.AddListener({this, &LoadoutTowerDisplay::OnSkillOverviewButtonClicked});
}

void LoadoutTowerDisplay::SetTower(ATowerDefinition* tower) {
    _tower = tower;
    RefreshDisplay();
}

void LoadoutTowerDisplay::RefreshDisplay() {
    // Without a tower, only this toggle changes. The other widgets keep what they last showed.
    SetToggle(_emptyToggle, !_tower);
    if (!_tower) return;
    _visual.ApplyPresets(_tower->GetVisuals(1));
    ShowState();
    if (auto* loadout = AGame::Service<LoadoutManager>()) _upgradePriceDisplays.Show(loadout->GetNextUpgradePrices(*_tower));
    ShowNumbers();
    ShowPerks();
}

void LoadoutTowerDisplay::ShowState() {
    auto* loadout = AGame::Service<LoadoutManager>();
    std::optional<int> unlockLevel = _tower->UnlockProfileLevel();
    SetToggle(_lockedToggle, !_tower->IsUnlocked());
    SetToggle(_maxLevelToggle, _tower->IsAtMaxLoadoutLevel());
    // Tests only whether there is an unlock level. Whether the tower is still locked is left to
    // _lockedToggle.
    SetToggle(_isUnlockableToggle, unlockLevel.has_value());
    if (unlockLevel) SetNumber(_unlocksAtLevelText, *unlockLevel);
    if (_categoryDisplay) _categoryDisplay->SetTowerCategory(_tower->Category());
    if (_towerCategoryState && _tower->Category()) _towerCategoryState->ApplyState(_tower->Category()->UniqueID());
    // Without a loadout manager, the tower counts as not equipped.
    SetToggle(_equippedToggle, loadout && loadout->IsEquipped(*_tower));
    // On only if the tower has target layers and none of them is a flying one. With a target mask
    // of 0b0100 and flying layers of 0b1000, the result of & is 0 and the toggle is on; with
    // 0b1100 it is off. A tower without any target layers leaves it off too.
    SetToggle(_cantAttackFlyingToggle,
              !_tower->TargetLayerMasks().empty() && !(_tower->TargetMask() & Level::GameplayGlobalData::FlyingEnemyLayers()));
    SetToggle(_canUpgradeToggle, loadout && loadout->HasEnoughForNextUpgrade(*_tower));
    if (_upgradeMaterialsDisplay) _upgradeMaterialsDisplay->ShowTotalAmount(_tower.Get());
}

void LoadoutTowerDisplay::ShowNumbers() {
    SetNumber(_levelText, _tower->CurrentLoadoutLevel());
    if (_powerText) SetNumber(_powerText, Level::TowerPower(*_tower, 1));
    if (_cooldownDisplay && Level::GlobalAttributes::Cooldown()) _cooldownDisplay->SetValue(*Level::GlobalAttributes::Cooldown(), *_tower, 1);
    Level::AttachmentConfig* config = _targetingText ? _tower->TryGetAttachmentConfig(1) : nullptr;
    if (config) SetText(_targetingText, Level::TowerStatsDisplay::DescribeTargeting(*config));

    _tiers.clear();
    for (const auto& card : _cardDisplays) {
        // The tier is the number of instances so far plus one, so the first card gets tier 1 and
        // the third gets tier 3. An instance is also created for a missing card, so that the cards
        // after it keep their tier.
        _tiers.push_back(_tower->CreateInstance(static_cast<int>(_tiers.size()) + 1));
        if (card) card->SetTower(_tiers.back().get());
    }
    Orvo::Attributes::AttributeDisplay::ShowAll(_attributeDisplays, _tower->DisplayedAttributes(), *_tower, _tower->CurrentLoadoutLevel());
}

void LoadoutTowerDisplay::ShowPerks() {
    // Also keeps _perkDisplays.size() - 1 below from wrapping around to a huge index, because the
    // size is unsigned.
    if (_perkDisplays.empty()) return;
    std::vector<std::shared_ptr<Level::TowerLevelOverrides>> perks;
    std::ranges::copy_if(_tower->LoadoutLevelOverrides(), std::back_inserter(perks), &Level::TowerLevelOverrides::ShowInDisplay);
    for (std::size_t i = 0; i < _perkDisplays.size(); ++i) {
        if (!_perkDisplays[i]) continue;
        // Displays beyond the last perk are switched off, since the card may have shown a tower
        // with more perks before.
        _perkDisplays[i]->GetObject().SetActive(i < perks.size());
        if (i < perks.size()) _perkDisplays[i]->SetPerk(*_tower, perks[i], _tower->CurrentLoadoutLevel() >= perks[i]->Level);
    }
    // Scrolls to the first perk that is still locked, which relies on the overrides being sorted
    // by level. With perks at levels 2, 4 and 6 and a tower at level 4, two are unlocked, and
    // index 2 is the perk of level 6. At level 6 the count is 3, which is limited to the last perk
    // at index 2, or to index 1 if there are only two displays.
    std::size_t unlockedCount = std::ranges::count_if(perks, [&](const auto& perk) { return _tower->CurrentLoadoutLevel() >= perk->Level; });
    if (!perks.empty()) ScrollToPerk(std::min({unlockedCount, perks.size() - 1, _perkDisplays.size() - 1}));
}

// The index must be less than the number of perk displays, which ShowPerks ensures by taking the
// minimum. A missing display or scroller is skipped.
void LoadoutTowerDisplay::ScrollToPerk(std::size_t index) {
    const auto& perk = _perkDisplays[index];
    auto* scroller = perk ? perk->GetObject().GetComponentInParent<UI::AutoScroller>(true) : nullptr;
    if (!scroller) return;
    // ShowPerks has just switched displays on or off. Without a rebuild, the scroller could aim at
    // positions from before that change.
    Engine::Layout::RebuildNow(*perk->GetObject().Parent());
    scroller->ScrollTo(&Engine::RectTransform::Of(perk->GetObject()), {.immediate = true});
}

void LoadoutTowerDisplay::PlayLevelUpAnimation() {
    // An upgrade soon after the last one stops the running sequence, so that its remaining
    // callbacks don't mix with the new ones.
    if (_levelUp) _levelUp->Kill();
    Engine::Sequence& sequence = Engine::NewSequence();
    float delay = _levelUpAnimationDelay;
    for (const auto& attribute : _attributeDisplays) {
        // Skipped attributes take up no time. If both delays are 0.1 and only the first and third
        // display qualify, they start at 0.1 and 0.2.
        if (!attribute || !attribute->GetObject().IsActive() || !attribute->IsLevelable) continue;
        sequence.InsertCallback(delay, {attribute.Get(), &Orvo::Attributes::AttributeDisplay::PlayLevelUpAnimation});
        delay += _levelUpAnimationIntervalBetweenAttributes;
    }
    _levelUp = &sequence;
}

Engine::Button* LoadoutTowerDisplay::OpenWindowButton() const {
    auto activeButton = std::ranges::find_if(_openWindowButtons, [](const auto& button) { return button && button->IsActiveAndEnabled(); });
    return activeButton == _openWindowButtons.end() ? nullptr : activeButton->Get();
}

void LoadoutTowerDisplay::OnOpenWindowButtonClicked() {
    auto* loadout = AGame::Service<LoadoutManager>();
    // A click on the card of a locked tower does nothing.
    if (_tower && _tower->IsUnlocked() && loadout && loadout->TowerWindow()) loadout->TowerWindow()->OpenWindow(_tower);
}

void LoadoutTowerDisplay::OnSkillOverviewButtonClicked() {
    auto* loadout = AGame::Service<LoadoutManager>();
    if (!_tower || !_tower->IsUnlocked() || !loadout) return;
    // The override takes precedence. The manager may have no window for this, hence the check
    // below.
    auto* window = _skillOverviewWindowOverride ? _skillOverviewWindowOverride.Get() : loadout->TowerSkillOverviewWindow();
    if (window) window->OpenWindow(_tower);
}

void EquipLoadoutTowerDisplay::OnCreate() {
    // The base class connects the buttons that open windows, so its version must run too.
    LoadoutTowerDisplay::OnCreate();
    if (_equipSelectButton) _equipSelectButton->Clicked.AddListener({this, &EquipLoadoutTowerDisplay::OnSelectClicked});
    // InitializeSelection may have been called before this. Its callback is then already stored,
    // and ending the selection here would discard it.
    if (!_onSelected) TerminateSelection();
}

void EquipLoadoutTowerDisplay::InitializeSelection(Engine::Action<ATowerDefinition&> onSelected) {
    // Replaces the callback of an earlier selection, so a click calls only the latest one.
    _onSelected = std::move(onSelected);
    if (_equipSelectButton) _equipSelectButton->SetInteractable(true);
    SetToggle(_equipSelectionToggle, true);
}

void EquipLoadoutTowerDisplay::TerminateSelection() {
    _onSelected = {};
    if (_equipSelectButton) _equipSelectButton->SetInteractable(false);
    SetToggle(_equipSelectionToggle, false);
}

void EquipLoadoutTowerDisplay::OnSelectClicked() {
    // The copy keeps the callback alive while it runs, because it may end the selection or start
    // another and so overwrite _onSelected.
    auto onSelected = _onSelected;
    if (onSelected && TowerDefinition()) onSelected(*TowerDefinition());
}

void LoadoutTowerDisplay::Describe(Engine::TypeBuilder<LoadoutTowerDisplay>& type) {
    using Self = LoadoutTowerDisplay;
    // _tower, _tiers and _levelUp are not listed, because they are set while the card is in use.
    type.Fields<&Self::_openWindowButtons, &Self::_emptyToggle, &Self::_lockedToggle, &Self::_maxLevelToggle, &Self::_canUpgradeToggle,
                &Self::_equippedToggle, &Self::_cantAttackFlyingToggle, &Self::_towerCategoryState, &Self::_unlocksAtLevelText,
                &Self::_isUnlockableToggle, &Self::_visual, &Self::_levelText, &Self::_powerText, &Self::_upgradeMaterialsDisplay,
                &Self::_upgradePriceDisplays, &Self::_categoryDisplay, &Self::_cardDisplays, &Self::_perkDisplays, &Self::_cooldownDisplay,
                &Self::_targetingText, &Self::_attributeDisplays, &Self::_levelUpAnimationDelay, &Self::_levelUpAnimationIntervalBetweenAttributes,
                &Self::_skillOverviewButton, &Self::_skillOverviewWindowOverride>();
}
static const Engine::Described<LoadoutAttributeDisplay, CardAttributeDisplay> described;
void EquipLoadoutTowerDisplay::Describe(Engine::TypeBuilder<EquipLoadoutTowerDisplay>& type) {
    type.Base<LoadoutTowerDisplay>();
    type.Fields<&EquipLoadoutTowerDisplay::_equipSelectionToggle, &EquipLoadoutTowerDisplay::_equipSelectButton>();
}

}  // namespace Entities::Loadout

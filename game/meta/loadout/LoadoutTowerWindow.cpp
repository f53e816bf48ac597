/*
 * Shows a tower's window, the equipped towers and a bubble for choosing the hero's weapon, and
 * checks that windows have room for a tower's attributes. The views read from LoadoutManager, and
 * the window and the bubble also change it by upgrading or equipping towers. The window and the
 * list of equipped towers listen to the manager's StateChangedSignal while they are shown, so
 * changes made elsewhere reach them in the same way as their own. The bubble instead fills its
 * list each time it opens and closes after a choice.
 */
#include "engine/content/AssetReview.h"
#include "engine/content/Assets.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/economy/IShopping.h"
#include "framework/stats/attributes/AttributeDisplay.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleDefinitions.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/common/Messages.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/level/fight/towers/progression/TowerUpgradeTrack.h"
#include "game/level/view/ui/TowerUpgradeTrackWindow.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/LoadoutTowerDisplay.h"

namespace Entities::Loadout {

using Orvo::Core::AGame;
using Orvo::View::SetToggle;

// Shows all details of a tower. The player can upgrade it here, or equip it in the first slot of its category.
class LoadoutTowerWindowController : public Orvo::View::WindowController<ATowerDefinition> {
public:
    static void Describe(Engine::TypeBuilder<LoadoutTowerWindowController>& type) {
        using Self = LoadoutTowerWindowController;
        type.Base<BaseWindowController>();
        type.Fields<&Self::_towerDisplays, &Self::_upgradeButton, &Self::_equipButton, &Self::_trackButton, &Self::_trackWindow,
                    &Self::_nextStepDisplay, &Self::_nextRaisesStatsToggle, &Self::_reachedStepDisplay, &Self::_hasReachedStepToggle,
                    &Self::_canUpgradeToggle, &Self::_hasEnoughMaterialToUpgradeToggle, &Self::_isEquippedToggle, &Self::_maxLevelToggle,
                    &Self::_towerCategoryState, &Self::_upgradeAnimation, &Self::_upgradeSound, &Self::_tooFewCardsMessage>();
    }
    ATowerDefinition& CurrentTower() const { return CurrentContext(); }

protected:
    void OnCreate() override {
        if (_upgradeButton) _upgradeButton->Clicked.AddListener({this, &LoadoutTowerWindowController::OnUpgradeButtonClicked});
        if (_equipButton) _equipButton->Clicked.AddListener({this, &LoadoutTowerWindowController::OnEquipButtonClicked});
        if (_trackButton) _trackButton->Clicked.AddListener({this, &LoadoutTowerWindowController::OnTrackButtonClicked});
        WindowController::OnCreate();
    }
    void PrepareToOpenWindow(Context& tower) override {
        // Must be stored before UpdateDisplays runs, because ShowSteps compares the current level
        // with it. With the value from the last opening, a tower could appear as just upgraded
        // although nothing was bought in this window.
        _levelAtOpening = tower.CurrentLoadoutLevel();
        for (const auto& display : _towerDisplays) {
            if (display) display->SetTower(&tower);
        }
        // OnShow only subscribes to signals, so the first content has to be set here.
        UpdateDisplays();
    }
    // Updates while the window is open, because the tower can also be upgraded in the window with its levels, the player's money can change, and a
    // building can finish that makes towers stronger.
    void OnShow() override {
        // Either service may be missing. The window then just doesn't follow the changes of that
        // one.
        if (auto* loadout = AGame::Service<LoadoutManager>())
            ListenWhileShown(loadout->StateChangedSignal, {this, &LoadoutTowerWindowController::UpdateDisplays});
        if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>())
            ListenWhileShown(modifiers->ModifiersUpdated(), {this, &LoadoutTowerWindowController::UpdateDisplays});
    }

private:
    using Toggle = Engine::Ref<Orvo::StateControls::AToggleableBehaviour>;

    // Brings the whole window up to date. It runs before the window opens and then on each signal
    // of the two managers, so it must not change the loadout itself, or the signal could call it
    // again.
    void UpdateDisplays() {
        auto* loadout = AGame::Service<LoadoutManager>();
        // CurrentTower() returns a reference, so there must be a context before it is used.
        if (!loadout || !HasContext()) return;
        const ATowerDefinition& tower = CurrentTower();
        for (const auto& display : _towerDisplays) {
            // A refresh is enough here, because PrepareToOpenWindow has already given the cards
            // their tower.
            if (display) display->RefreshDisplay();
        }
        ShowSteps();
        // This toggle needs everything the upgrade costs, the next one only the cards. If only the
        // next one is on, money is missing, which is the case in which a click on the upgrade
        // button leads to the shop.
        SetToggle(_canUpgradeToggle, loadout->HasEnoughForNextUpgrade(tower));
        SetToggle(_hasEnoughMaterialToUpgradeToggle, loadout->HasEnoughMaterialForNextUpgrade(tower));
        SetToggle(_maxLevelToggle, tower.IsAtMaxLoadoutLevel());
        SetToggle(_isEquippedToggle, loadout->IsEquipped(tower));
        if (_towerCategoryState && tower.Category()) _towerCategoryState->ApplyState(tower.Category()->UniqueID());
    }
    // Shows the step ahead and the step just reached. If the window opened at level 3 and the
    // tower is now at level 4, the next step is that of level 5 and the reached step that of level
    // 4. Right after opening, the level equals _levelAtOpening, so no step counts as reached.
    // After several upgrades, only the step of the latest level is shown.
    void ShowSteps() {
        const ATowerDefinition& tower = CurrentTower();
        const Level::TowerUpgradeTrack* track = tower.UpgradeTrack();
        int level = tower.CurrentLoadoutLevel();
        // Null for a tower without a track and at the maximum level, so that no step beyond the
        // last level is requested.
        const Level::TowerUpgradeStepPreset* next = track && !tower.IsAtMaxLoadoutLevel() ? track->GetStepForLevel(level + 1) : nullptr;
        if (_nextStepDisplay && next) _nextStepDisplay->SetData(tower, level + 1, next);
        const Level::TowerUpgradeStepPreset* reachedStep = track && level > _levelAtOpening ? track->GetStepForLevel(level) : nullptr;
        // Set even if there is no next step, so that it doesn't stay on from an earlier level. The
        // same goes for _hasReachedStepToggle when the window opens again.
        SetToggle(_nextRaisesStatsToggle, next && !next->AttributeUpgrades.empty());
        if (_reachedStepDisplay && reachedStep) _reachedStepDisplay->SetData(tower, level, reachedStep);
        SetToggle(_hasReachedStepToggle, reachedStep);
    }
    // Called only after a successful upgrade. Sound, animation and cards start together, and each
    // card then spaces out its own attributes.
    void PlayUpgradeAnimation() {
        if (_upgradeSound) Orvo::Audio::ISoundManager::Play(_upgradeSound.Get());
        if (_upgradeAnimation) _upgradeAnimation->Play();
        for (const auto& display : _towerDisplays) {
            if (display) display->PlayLevelUpAnimation();
        }
    }
    // Upgrades the tower. If only money is missing, opens the shop. Missing cards can't be bought there.
    void OnUpgradeButtonClicked() {
        auto* loadout = AGame::Service<LoadoutManager>();
        if (!loadout) return;
        // The upgrade is tried first, and its result decides what follows. If it fails although
        // there are enough cards, the shop opens with the prices of the next upgrade. Otherwise
        // the message appears at _upgradeButton, which is set at this point because only its click
        // calls this method.
        if (loadout->UpgradeTower(CurrentTower())) PlayUpgradeAnimation();
        else if (loadout->HasEnoughMaterialForNextUpgrade(CurrentTower()))
            Orvo::Currencies::IShopping::TryOpenShopForMissing(loadout->GetNextUpgradePrices(CurrentTower()));
        else Global::MessagesManager::Show(_tooFewCardsMessage, _upgradeButton->GetObject());
    }
    void OnEquipButtonClicked() {
        auto* loadout = AGame::Service<LoadoutManager>();
        // A locked tower can't be equipped from here.
        if (loadout && CurrentTower().IsUnlocked()) loadout->SetTowerEquipped(0, CurrentTower());
    }
    void OnTrackButtonClicked() {
        // The track window gets a pointer to the same tower, so an upgrade made there shows up
        // here through UpdateDisplays.
        if (_trackWindow) _trackWindow->OpenWindow(Level::TowerUpgradeTrackWindowContext{&CurrentTower()});
    }

    std::vector<Engine::Ref<LoadoutTowerDisplay>> _towerDisplays;
    Engine::Ref<Engine::Button> _upgradeButton;
    Engine::Ref<Engine::Button> _equipButton;
    Engine::Ref<Engine::Button> _trackButton;
    Engine::Ref<Orvo::View::WindowDefinition> _trackWindow;  // lists the effects of all levels
    Engine::Ref<Level::TowerUpgradeStepDisplay> _nextStepDisplay;
    // On if the next step has attribute upgrades, off if it has none or there is no next step.
    Toggle _nextRaisesStatsToggle;
    Engine::Ref<Level::TowerUpgradeStepDisplay> _reachedStepDisplay;  // the level that the player has just paid for
    Toggle _hasReachedStepToggle;                                     // on if the tower was upgraded since the window opened
    Toggle _canUpgradeToggle;
    Toggle _hasEnoughMaterialToUpgradeToggle;
    Toggle _isEquippedToggle;
    Toggle _maxLevelToggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _towerCategoryState;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _upgradeAnimation;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _upgradeSound;
    // Shown at the upgrade button if an upgrade fails for lack of cards.
    Orvo::Localization::EngineLocalizedString _tooFewCardsMessage;
    // The tower's level when the window was prepared. Upgrades don't change it, so a higher
    // current level means that the tower was upgraded since then.
    int _levelAtOpening = 0;
};

// Shows the equipped towers of _towerCategory, or of all categories if it is null.
class LoadoutEquippedTowersDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LoadoutEquippedTowersDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&LoadoutEquippedTowersDisplay::_towerCategory, &LoadoutEquippedTowersDisplay::_towerDisplays>();
    }
    // Returns an empty list if there is no loadout manager, so that Refresh shows no towers.
    std::vector<ATowerDefinition*> GetEquippedTowers() const {
        auto* loadout = AGame::Service<LoadoutManager>();
        if (!loadout) return {};
        return _towerCategory ? loadout->GetEquippedTowers(*_towerCategory) : loadout->AllEquippedTowers();
    }

protected:
    void OnShow() override {
        if (auto* loadout = AGame::Service<LoadoutManager>())
            ListenWhileShown(loadout->StateChangedSignal, {this, &LoadoutEquippedTowersDisplay::Refresh});
        // Signals arrive only while the display is shown, so this catches up on changes made while
        // it was hidden.
        Refresh();
    }

private:
    void Refresh() {
        std::vector<ATowerDefinition*> towers = GetEquippedTowers();
        // Must come before the loop, which needs a display for each index. With three towers,
        // displays 0 to 2 are filled.
        _towerDisplays.UpdateActiveStates(static_cast<int>(towers.size()));
        for (int i = 0; i < std::ssize(towers); ++i) _towerDisplays[i].SetTower(towers[i]);
    }

    Engine::Ref<Level::TowerCategoryDefinition> _towerCategory;
    Orvo::CustomUI::DynamicStageObjectList<LoadoutTowerDisplay> _towerDisplays;
};

// Lists the unlocked weapons of the hero. A tap equips one.
class SelectHeroTowerInfoBubbleController : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::InfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<SelectHeroTowerInfoBubbleController>& type) {
        type.Base<ABaseInfoBubbleController>();
        type.Field<&SelectHeroTowerInfoBubbleController::_towerDisplays>();
    }
    bool ShowBubble(const Vector3& position, const Orvo::InfoBubbles::InfoBubbleDefinitionRef& definition,
                    Orvo::InfoBubbles::InfoBubblePlacement preferredPlacement) override {
        // If the base class doesn't show the bubble, the list stays as it is and the caller gets
        // false.
        if (!AInfoBubbleController::ShowBubble(position, definition, preferredPlacement)) return false;
        auto* loadout = AGame::Service<LoadoutManager>();
        auto* categories = Level::TowerCategoryDefinitionTranslator::Instance();
        std::vector<ATowerDefinition*> weapons = loadout ? loadout->AllUnlockedTowers() : std::vector<ATowerDefinition*>();
        // Keeps only towers of the hero's category. If the categories aren't available, all towers
        // are removed, so the bubble is empty rather than offering towers of other categories.
        std::erase_if(weapons, [&](const ATowerDefinition* tower) { return !categories || tower->Category() != categories->HeroTower(); });
        _towerDisplays.UpdateActiveStates(static_cast<int>(weapons.size()));
        for (int i = 0; i < std::ssize(weapons); ++i) {
            _towerDisplays[i].SetTower(weapons[i]);
            // Makes the card clickable. On a card that is reused from an earlier opening, this
            // replaces the callback, so one tap still leads to one call of OnSelected.
            _towerDisplays[i].InitializeSelection({this, &SelectHeroTowerInfoBubbleController::OnSelected});
        }
        return true;
    }

private:
    // Runs when a card is tapped and receives that card's tower. Equips it in slot 0, like the
    // button in the tower window. The bubble closes even if there is no manager to equip the
    // tower.
    void OnSelected(ATowerDefinition& tower) {
        if (auto* loadout = AGame::Service<LoadoutManager>()) loadout->SetTowerEquipped(0, tower);
        HideBubble();
    }

    Orvo::CustomUI::DynamicStageObjectList<EquipLoadoutTowerDisplay> _towerDisplays;
};

// Compares the number of attributes that a tower displays with the attribute displays in each
// tower window among the reviewed assets. With 8 attributes and 6 displays, the window is reported
// as having room for 6 of 8. Equal numbers are not reported.
static const Engine::Reviewed<ATowerDefinition> reviewed([](const ATowerDefinition& tower, Engine::AssetReview& review) {
    // Nothing is reported for placeholder towers, or if the review is not intact.
    if (!review.IsIntact() || Engine::Is<Level::PlaceholderTowerDefinition>(&tower)) return;
    for (const auto& [asset, name] : review.All()) {
        auto* window = Engine::AssetAs<LoadoutTowerWindowController>(asset);
        if (!window) continue;
        std::size_t displayCount = window->GetObject().GetComponentsInChildren<Orvo::Attributes::AttributeDisplay>(true).size();
        if (tower.DisplayedAttributes().size() > displayCount)
            review.Report(fmt::format("'{}' has room for {} of {}.", name, displayCount, tower.DisplayedAttributes().size()), "displayedAttributes");
    }
});

}  // namespace Entities::Loadout

/*
 * Shows enemies as cards on pages, and lets the player claim kill rewards and open an enemy's
 * details. BestiaryOverviewController holds the pages: a page's button changes _current, ShowPage
 * collects the enemies of its classes, and each card gets one enemy or null. The cards store no
 * kills or tiers but read them from BestiaryManager in Refresh, so they must be refreshed after a
 * change. A claim goes from the card to the manager, whose RewardStateChanged signal makes the
 * overview refresh its buttons and cards while it is shown. EnemyBestiaryAtomicDisplay uses the
 * same card without the overview.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Slider.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicButtonList.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/view/ui/EnemyDetails.h"
#include "game/meta/bestiary/BestiaryManager.h"

// The views of the bestiary.
namespace Entities::Bestiary {

using Orvo::Core::AGame;
using Orvo::View::TextRef;
using Orvo::View::ToggleRef;

// The card of an enemy. Shows the kills and the reward of the next tier. Hides the enemy until the player has killed one.
class BestiaryEntryController : public Engine::Component, public Orvo::CustomUI::IClickableComponent {
public:
    static void Describe(Engine::TypeBuilder<BestiaryEntryController>& type) {
        using Self = BestiaryEntryController;
        type.Fields<&Self::_enemyDisplay, &Self::_rewardDisplay, &Self::_progressBar, &Self::_totalKillsText, &Self::_currentTierKillsText,
                    &Self::_requiredKillsText, &Self::_tierNumberText, &Self::_isMaxTierToggle, &Self::_isClaimableToggle, &Self::_isVisibleToggle,
                    &Self::_openWindowButton, &Self::_claimRewardButton>();
    }
    // enemy is null for empty cards that fill the page.
    void SetEnemy(EnemyDefinition* enemy) {
        _enemy = enemy;
        // For null, the display keeps its last enemy, but Refresh then hides the card with
        // _isVisibleToggle.
        if (_enemyDisplay && enemy) _enemyDisplay->DisplayObject(enemy);
        Refresh();
    }
    EnemyDefinition* Enemy() const { return _enemy.Get(); }
    void Refresh() {
        auto* bestiary = AGame::Service<BestiaryManager>();
        const BestiaryGroupConfig* group = bestiary && _enemy ? bestiary->GetEnemyGroup(*_enemy) : nullptr;
        // Empty cards and enemies without a group end here, because everything below needs the
        // group.
        if (!group) return Orvo::View::SetToggle(_isVisibleToggle, false, true);

        int total = bestiary->GetTotalKills(*_enemy), tier = bestiary->GetClaimedTiers(*_enemy);
        bool isMaxTier = tier >= group->GetTiersCount();
        // Counts only the kills since the last claimed tier. If the tiers require 10 and 20 kills,
        // one is claimed and the total is 25, the card shows 15 of 20 as tier 2. Before the first
        // claim the index is -1, for which the group returns 0, so nothing is subtracted. After
        // the last tier the total is shown.
        int kills = isMaxTier ? total : total - group->GetTotalKillsRequiredForReward(tier - 1);
        int required = group->GetRequiredKillsForReward(tier);
        Orvo::View::SetToggle(_isVisibleToggle, total > 0, true);
        Orvo::View::SetToggle(_isMaxTierToggle, isMaxTier, true);
        Orvo::View::SetToggle(_isClaimableToggle, bestiary->IsRewardClaimable(*_enemy), true);
        Orvo::View::SetNumber(_totalKillsText, total);
        Orvo::View::SetNumber(_currentTierKillsText, kills);
        Orvo::View::SetNumber(_requiredKillsText, required);
        Orvo::View::SetNumber(_tierNumberText, tier + 1);
        // After the last tier, required is 0 and the bar is shown full instead of computing a
        // ratio.
        if (_progressBar)
            _progressBar->SetNormalizedValue(required > 0 ? Orvo::View::SafeRatio(static_cast<float>(kills), static_cast<float>(required)) : 1);
        if (!_rewardDisplay) return;
        // After the last tier there is no next reward, so the display must be emptied first or it
        // would keep the claimed one.
        _rewardDisplay->CleanDisplay();
        if (Reward reward = bestiary->GetNextReward(*_enemy)) _rewardDisplay->SetRewardInstance(reward);
    }
    Engine::Signal<IClickableComponent&>& OnClicked() override { return _clicked; }

protected:
    void OnCreate() override {
        // Only this button sends _clicked, so claiming a reward doesn't also open the details.
        if (_openWindowButton) _openWindowButton->Clicked.AddListener({this, [this] { _clicked.Dispatch(*this); }});
        if (_claimRewardButton) _claimRewardButton->Clicked.AddListener({this, &BestiaryEntryController::OnClaimClicked});
    }

private:
    void OnClaimClicked() {
        auto* bestiary = AGame::Service<BestiaryManager>();
        if (!bestiary || !_enemy) return;
        Orvo::Rewards::VisualSourcePosition source(_rewardDisplay ? &_rewardDisplay->GetTransform() : nullptr);
        bestiary->TryClaimReward(*_enemy, std::make_shared<Orvo::Rewards::FlyInClaimMetaData>(source));
        // The overview refreshes its cards after a claim, but a card in EnemyBestiaryAtomicDisplay
        // has no listener for that. If the claim fails, the card shows the same tier again.
        Refresh();
    }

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

// Shows the bestiary card of the enemy that the parent display shows.
class EnemyBestiaryAtomicDisplay : public Orvo::CustomUI::AChildAtomicDisplay<EnemyDefinition> {
public:
    static void Describe(Engine::TypeBuilder<EnemyBestiaryAtomicDisplay>& type) {
        // Data written with the former field name can still be read.
        type.Base<AViewBehaviour>().Field("entry", &EnemyBestiaryAtomicDisplay::_entry).FormerName("bestiaryEntryController");
    }

protected:
    void DisplayTargetType(EnemyDefinition& enemy) override {
        if (_entry) _entry->SetEnemy(&enemy);
    }

private:
    Engine::Ref<BestiaryEntryController> _entry;
};

// A button that selects a page. It doesn't know its page: it sends itself, and the overview looks
// for the page with this ButtonView. A click changes nothing here, because the overview sets the
// selected state of all page buttons together.
class BestiarySelectionButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BestiarySelectionButton>& type) {
        type.Fields<&BestiarySelectionButton::_button, &BestiarySelectionButton::_isSelectedToggle, &BestiarySelectionButton::_hasUnclaimedReward,
                    &BestiarySelectionButton::_label>();
    }
    void SetIsSelected(bool isSelected) { Orvo::View::SetToggle(_isSelectedToggle, isSelected); }
    void SetHasUnclaimedReward(bool hasReward) { Orvo::View::SetToggle(_hasUnclaimedReward, hasReward); }
    void SetLabel(const Orvo::Localization::EngineLocalizedString& label) {
        // An empty label keeps the text that the button already has.
        if (_label && !label.IsEmpty()) _label->SetTerm(label);
    }
    Engine::Signal<BestiarySelectionButton&> OnButtonClickedSignal;

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, [this] { OnButtonClickedSignal.Dispatch(*this); }});
    }

private:
    Engine::Ref<Engine::Button> _button;
    ToggleRef _isSelectedToggle;
    ToggleRef _hasUnclaimedReward;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _label;
};

// A page of the bestiary, with the enemies of some classes.
struct BestiarySelection {
    static void Describe(Engine::TypeBuilder<BestiarySelection>& type) {
        using Self = BestiarySelection;
        // _class must stay in this list, or ConvertOldClass would have nothing to convert.
        type.Fields<&Self::ButtonView, &Self::Label, &Self::Classes, &Self::_class, &Self::MinimumEnemiesToShow>();
        type.AfterLoad(&Self::ConvertOldClass);
    }
    void ConvertOldClass() {
        // If both are set, Classes wins. _class isn't cleared, so this check also keeps a second
        // run from adding the class again.
        if (Classes.empty() && _class) Classes.push_back(_class);
    }

    Engine::Ref<BestiarySelectionButton> ButtonView;
    Orvo::Localization::EngineLocalizedString Label;
    std::vector<Engine::Ref<EnemyClassDefinition>> Classes;
    int MinimumEnemiesToShow = 12;  // if there are fewer, empty cards fill the page

private:
    Engine::Ref<EnemyClassDefinition> _class;  // only set in older data, in which a page has a single class
};

// Shows one page at a time. ShowPage builds it anew, with the order and scroll position that this
// brings, while Refresh only updates what the buttons and cards show. OnShow doesn't reset
// _current, so the page that was selected last is shown again.
class BestiaryOverviewController : public Orvo::View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BestiaryOverviewController>& type) {
        type.Base<ParentViewBehaviour>();
        type.Field<&BestiaryOverviewController::_entries>();
        type.Field<&BestiaryOverviewController::_selections>().FormerName("selectionButtons");
        type.Field<&BestiaryOverviewController::_unitDetailWindow>().Needed();
    }

protected:
    void OnCreate() override {
        ParentViewBehaviour::OnCreate();
        for (const BestiarySelection& selection : _selections) {
            if (selection.ButtonView) selection.ButtonView->OnButtonClickedSignal.AddListener({this, &BestiaryOverviewController::OnSelected});
        }
        _entries.OnButtonClicked.AddListener({this, &BestiaryOverviewController::OnEntryClicked});
    }
    void OnShow() override {
        auto* bestiary = AGame::Service<BestiaryManager>();
        if (!bestiary) return;
        // Kills don't send this signal, so ShowPage below has to read the current state whenever
        // the view is shown.
        ListenWhileShown(bestiary->RewardStateChanged, {this, &BestiaryOverviewController::Refresh});
        ShowPage();
    }

private:
    void OnSelected(BestiarySelectionButton& button) {
        // Only the buttons of _selections have this listener, so the search finds a page and
        // _current stays a valid index. If two pages shared a button, the first would be chosen.
        auto selection = std::ranges::find(_selections, &button, [](const BestiarySelection& candidate) { return candidate.ButtonView.Get(); });
        _current = static_cast<int>(selection - _selections.begin());
        ShowPage();
    }
    // Called when rewards change, because the player can claim them in the window of an enemy, which opens above this view. The enemies keep their places.
    void Refresh() {
        RefreshSelectionButtons();
        for (BestiaryEntryController& entry : _entries.Items()) entry.Refresh();
    }
    void RefreshSelectionButtons() {
        auto* bestiary = AGame::Service<BestiaryManager>();
        for (const BestiarySelection& selection : _selections) {
            if (!selection.ButtonView) continue;
            // Compares addresses, so the loop must use references to the elements and not copies.
            // Without pages the loop doesn't run, and _selections[_current] isn't read.
            selection.ButtonView->SetIsSelected(&selection == &_selections[_current]);
            selection.ButtonView->SetLabel(selection.Label);
            // Also marks pages that aren't selected, so the player can see where a reward waits. A
            // class without a group counts as having no reward.
            selection.ButtonView->SetHasUnclaimedReward(std::ranges::any_of(selection.Classes, [&](const auto& enemyClass) {
                const BestiaryGroupConfig* group = bestiary->GetGroupByClass(enemyClass.Get());
                return group && bestiary->HasUnclaimedRewardForGroup(*group);
            }));
        }
    }
    void ShowPage() {
        RefreshSelectionButtons();
        if (_selections.empty()) return;
        const BestiarySelection& selection = _selections[_current];
        BestiaryManager::Enemies enemies = GetEnemies(selection);
        // Adds null pointers up to the minimum: 5 enemies with a minimum of 12 give 12 cards, 7 of
        // them empty, while 15 enemies stay 15. The inner max turns a negative minimum into 0, as
        // it would otherwise become a huge unsigned size.
        enemies.resize(std::max(enemies.size(), static_cast<std::size_t>(std::max(selection.MinimumEnemiesToShow, 0))));
        _entries.UpdateActiveStates(static_cast<int>(enemies.size()));
        // The empty places are set too, because a card that was used before would otherwise keep
        // an enemy of the previous page.
        for (int i = 0; i < std::ssize(enemies); ++i) _entries[i].SetEnemy(enemies[i]);
        // Done here and not in Refresh, so that the player keeps their place in the list after a
        // claim.
        if (auto* list = GetObject().GetComponentInChildren<Engine::ScrollRect>()) list->ScrollToStart();
    }
    // Returns the enemies of the page. Enemies with a reward come first, then the others that the player has killed.
    BestiaryManager::Enemies GetEnemies(const BestiarySelection& selection) const {
        auto* bestiary = AGame::Service<BestiaryManager>();
        BestiaryManager::Enemies enemies;
        for (const auto& enemyClass : selection.Classes) {
            const BestiaryGroupConfig* group = bestiary->GetGroupByClass(enemyClass.Get());
            if (!group) continue;
            for (EnemyDefinition* enemy : bestiary->GetEnemiesForGroup(*group)) {
                // Avoids a second card for an enemy that was already collected, for example when a
                // class is listed twice.
                if (!Engine::Holds(enemies, enemy)) enemies.push_back(enemy);
            }
        }
        // The second partition decides first, so the order of these two lines matters. With kills
        // of 0, 5, 0 and 50, where only the last enemy has a reward, the first gives 5, 50, 0, 0
        // and the second 50, 5, 0, 0. Both are stable, so enemies of equal rank stay in the order
        // in which they were collected.
        std::ranges::stable_partition(enemies, [&](const EnemyDefinition* enemy) { return bestiary->GetTotalKills(*enemy) > 0; });
        std::ranges::stable_partition(enemies, [&](const EnemyDefinition* enemy) { return bestiary->IsRewardClaimable(*enemy); });
        return enemies;
    }
    void OnEntryClicked(BestiaryEntryController& entry) {
        // Empty cards have no enemy and open nothing.
        if (entry.Enemy() && _unitDetailWindow) _unitDetailWindow->OpenWindow(Level::EnemyDetailContext::WithoutBiome(entry.Enemy()));
    }

    Orvo::CustomUI::DynamicButtonList<BestiaryEntryController> _entries;
    std::vector<BestiarySelection> _selections;
    Engine::Ref<Orvo::View::WindowDefinition> _unitDetailWindow;
    int _current = 0;
};

}  // namespace Entities::Bestiary

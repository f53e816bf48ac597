/*
 * Implements the widgets for construction, upgrades, skipping, battle bonuses and the health gain
 * of a building. Each widget takes a building or module, subscribes to the signals that can change
 * its content where it needs them, and redraws everything from the current state instead of
 * tracking single changes. Clicks go to the module, which decides whether the action succeeds, and
 * only a success closes the window or plays effects. Most references to widgets are optional and
 * are checked before use.
 */
#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/PriceDisplays.h"
#include "framework/stats/features/LockedDisplayView.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/WindowReturnData.h"
#include "game/common/ViewExtensions.h"
#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/units/HeroOnPaper.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/meta/buildings/BuildingDisplays.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Buildings {

using Orvo::Currencies::PriceDisplays;
using Orvo::View::SetNumber;
using Orvo::View::SetText;
using Orvo::View::SetToggle;

// Falls back to the plain text form of the time if no formatter is assigned, so the label is
// filled either way.
static std::string FormatTime(const Engine::Ref<Orvo::Localization::ATimeFormatter>& formatter, Orvo::TimeSpan time) {
    return formatter ? formatter->Format(time) : Orvo::ToText(time);
}

// Shows the state of the construction, and lets the player start it.
class ConstructionModuleDisplay : public ARefreshingModuleDisplay<ConstructionModule> {
public:
    // Names the fields that the engine may fill. A new field that should be assigned from outside
    // has to be added here too.
    static void Describe(Engine::TypeBuilder<ConstructionModuleDisplay>& type) {
        using Display = ConstructionModuleDisplay;
        DescribeModuleDisplay(type);
        type.Fields<&Display::_constructionButton, &Display::_constructionTimer, &Display::_costDisplay, &Display::_constructionDurationText,
                    &Display::_timeFormatter, &Display::_lockedDisplayView>();
        // This field is described separately, because its description also names the enum whose
        // values Refresh passes to ApplyState.
        type.Field<&Display::_constructionState>().Shows<ConstructionState>();
    }

protected:
    void OnShow() override {
        // The button is connected each time the display is shown, and the connection is meant to
        // last only while it's visible.
        if (_constructionButton) ListenWhileShown(_constructionButton->Clicked, {this, &ConstructionModuleDisplay::OnClicked});
    }
    void Refresh() override {
        const ConstructionModule* module = Module();
        // Refresh can run while there's no module to show, and then leaves the widgets as they
        // are.
        if (!module) return;
        if (_constructionState) _constructionState->ApplyState(module->CurrentState());
        // The timer gets its ID only while construction runs. In the other states it keeps its
        // previous ID.
        if (_constructionTimer && module->CurrentState() == ConstructionState::UnderConstruction) _constructionTimer->SetTimerID(module->TimerId());
        _costDisplay.Show(module->ConstructionCost());
        SetText(_constructionDurationText, FormatTime(_timeFormatter, module->ConstructionDuration()));
        // The unlock condition matters only in the locked state, so it isn't passed on in the
        // others.
        if (_lockedDisplayView && module->CurrentState() == ConstructionState::Locked) {
            _lockedDisplayView->SetLockedWithCondition(module->UnlockRequirement());
        }
    }

private:
    void OnClicked() {
        // The button stays connected in every state, so the state is checked here. A click while
        // the building is locked, under construction or already constructed does nothing.
        if (Module() && Module()->CurrentState() == ConstructionState::ReadyForConstruction) Construct();
    }
    Engine::Task<> Construct() {
        // The window closes only after the awaited call returns true. If construction doesn't
        // start, the window stays open and the player can try again.
        if (co_await Module()->TryStartConstruction(true))
            SendGameEvent(Orvo::View::CloseWindowEvent::EventName, Orvo::View::CloseWindowEvent{false});
    }

    Engine::Ref<Engine::Button> _constructionButton;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _constructionTimer;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _constructionState;
    PriceDisplays _costDisplay;
    TextRef _constructionDurationText;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Unlockables::LockedDisplayView> _lockedDisplayView;
};

// Shows the level of the building, and lets the player start or skip an upgrade.
class BuildingUpgradeDisplay : public ARefreshingModuleDisplay<UpgradingModule> {
public:
    // FindState picks one of these values, and Refresh passes it to the widget that switches
    // between the looks of the display.
    enum class UpgradingState { Locked = 0, MaxLevel = 1, Available = 2, Upgrading = 3 };
    static void Describe(Engine::TypeBuilder<BuildingUpgradeDisplay>& type) {
        using Display = BuildingUpgradeDisplay;
        DescribeModuleDisplay(type);
        type.Fields<&Display::_level, &Display::_upgradeDurationText, &Display::_timeFormatter, &Display::_upgradeButton,
                    &Display::_skipUpgradeButton, &Display::_upgradeCostDisplay, &Display::_upgradeTimer, &Display::_stageUnlockText,
                    &Display::_hasEnoughCurrencyForUpgradeToggle, &Display::_isBreakthroughToggle, &Display::_upgradeAnimation,
                    &Display::_upgradeParticles, &Display::_registerRequiredCurrencies>();
        type.Field<&Display::_upgradingState>().Shows<BuildingUpgradeDisplay::UpgradingState>();
    }

protected:
    void OnCreate() override {
        ARefreshingModuleDisplay::OnCreate();
        // These listeners are added once at creation, not at each showing, so opening the display
        // repeatedly doesn't connect the buttons again.
        if (_upgradeButton) _upgradeButton->Clicked.AddListener({this, &BuildingUpgradeDisplay::Upgrade});
        if (_skipUpgradeButton) _skipUpgradeButton->Clicked.AddListener({this, &BuildingUpgradeDisplay::OnSkipClicked});
    }
    // The currencies are registered only while the display is visible. OnHide withdraws them, so a
    // hidden display doesn't keep them in the menu.
    void OnShow() override { RequireCurrencies(true); }
    void OnHide() override { RequireCurrencies(false); }
    // Shows the module. Refreshes when its notification changes, because the notification shows whether the player can pay for the upgrade.
    void DisplayModule(UpgradingModule& module) override {
        _subscriptions.Listen(module.NotificationStateChanged, {this, &BuildingUpgradeDisplay::Refresh});
        // The base class subscribes to StateChanged and draws the first state, so Refresh runs for
        // either signal.
        ARefreshingModuleDisplay::DisplayModule(module);
    }
    void Refresh() override {
        const UpgradingModule* module = Module();
        if (!module) return;
        SetNumber(_level, module->CurrentLevel());
        if (_upgradingState) _upgradingState->ApplyState(FindState());
        SetToggle(_hasEnoughCurrencyForUpgradeToggle, module->CanUpgrade());
        if (_upgradeTimer) _upgradeTimer->SetTimerID(module->UpgradeTimerID());
        // A finished upgrade can change which currencies the next level costs, so they're
        // registered again at each refresh. Passing the visibility keeps a hidden display from
        // registering any.
        RequireCurrencies(IsVisible());
        auto entry = module->GetNextUpgradeEntry();
        // Without a next entry there's no price or duration to show, so the widgets below keep
        // their last values. The state was already applied above.
        if (!entry) return;
        SetText(_upgradeDurationText, FormatTime(_timeFormatter, entry->BuildTime));
        _upgradeCostDisplay.Show(entry->Costs);
        // The stage index counts from zero and players count from one, so index 4 is shown as 5.
        SetNumber(_stageUnlockText, entry->UnlockInStageIndex + 1);
        SetToggle(_isBreakthroughToggle, entry->IsBreakout);
    }

private:
    // The order decides which state wins: the maximum level comes before a running upgrade, and
    // both come before availability. The caller must make sure that a module exists, because it's
    // used here without a check.
    UpgradingState FindState() const {
        if (Module()->IsMaxLevel()) return UpgradingState::MaxLevel;
        if (Module()->IsUpgradeInProgress()) return UpgradingState::Upgrading;
        return Module()->IsNextLevelUpgradeAvailable() ? UpgradingState::Available : UpgradingState::Locked;
    }
    // Replaces the currencies that this display has registered with those of the next upgrade. It
    // does nothing unless _registerRequiredCurrencies is set and the service exists.
    void RequireCurrencies(bool isVisible) const {
        auto* shell = _registerRequiredCurrencies ? Orvo::Core::AGame::Service<Global::ViewExtensions>() : nullptr;
        if (!shell) return;
        // The old entry is removed first on every path, so repeated calls don't pile up, and
        // hiding or reaching a level without a next entry leaves nothing registered.
        shell->RemoveFromRequiredCurrencies(*this);
        auto entry = isVisible && Module() ? Module()->GetNextUpgradeEntry() : std::nullopt;
        if (!entry) return;
        Global::ViewExtensions::Currencies currencies;
        // Only the currency of each cost is passed on, not its amount.
        for (const auto& cost : entry->Costs) currencies.push_back(cost.Definition());
        shell->AddToRequiredCurrencies(currencies, *this);
    }
    void OnSkipClicked() {
        if (Module()) Module()->TrySkipUpgrade();
    }
    Engine::Task<> Upgrade() {
        // The coroutine waits until the module has answered. If the upgrade doesn't start, neither
        // the animation nor the particles play.
        if (!Module() || !co_await Module()->TryStartUpgrade(true)) co_return;
        if (_upgradeAnimation) _upgradeAnimation->Play();
        if (!_upgradeParticles) co_return;
        // Stopping first lets the effect start over if the particles of an earlier upgrade are
        // still running.
        _upgradeParticles->Stop();
        _upgradeParticles->Play();
    }

    TextRef _level;
    TextRef _upgradeDurationText;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _upgradingState;
    Engine::Ref<Engine::Button> _upgradeButton;
    Engine::Ref<Engine::Button> _skipUpgradeButton;
    PriceDisplays _upgradeCostDisplay;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _upgradeTimer;
    TextRef _stageUnlockText;
    ToggleRef _hasEnoughCurrencyForUpgradeToggle;
    ToggleRef _isBreakthroughToggle;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _upgradeAnimation;
    Engine::Ref<Engine::ParticleSystem> _upgradeParticles;
    bool _registerRequiredCurrencies = false;  // if true, the menu shows the balances of the currencies that the next level costs
};

// Shows the price for finishing the running upgrade immediately.
class SkipUpgradeDisplay : public ABaseBuildingModuleDisplay<UpgradingModule> {
public:
    static void Describe(Engine::TypeBuilder<SkipUpgradeDisplay>& type) {
        using Display = SkipUpgradeDisplay;
        DescribeModuleDisplay(type);
        type.Fields<&Display::_skipButton, &Display::_skipCostDisplay, &Display::_isFreeToggle, &Display::_closeWindow>();
    }

protected:
    void OnShow() override {
        if (_skipButton) ListenWhileShown(_skipButton->Clicked, {this, &SkipUpgradeDisplay::Skip});
    }
    // Updates the price, because it falls each minute.
    void OnFrame() override {
        // Redraws only if the shown amount differs from the current price, so most frames cost
        // just a comparison. It calls DisplayModule directly, which here adds no subscriptions and
        // can therefore run any number of times.
        if (Module() && _skipCostDisplay && _skipCostDisplay->CurrentAmount() != Module()->CurrentSkipCost()) DisplayModule(*Module());
    }
    void DisplayModule(UpgradingModule& module) override {
        // The price is read once, so the amount and the free toggle can't disagree.
        CurrencyAmount cost = module.CurrentSkipCost();
        if (_skipCostDisplay) _skipCostDisplay->SetAmount(cost);
        Orvo::View::SetToggle(_isFreeToggle, cost.IsFree());
    }

private:
    // Asks the player to confirm, then finishes the upgrade.
    Engine::Task<> Skip() {
        // The window closes only if the upgrade was really skipped and _closeWindow is set. With
        // the flag off, the upgrade is still skipped but the window stays open.
        if (!Module() || !co_await Module()->TrySkipUpgrade() || !_closeWindow) co_return;
        SendGameEvent(Orvo::View::CloseWindowEvent::EventName, Orvo::View::CloseWindowEvent{false});
    }

    Engine::Ref<Engine::Button> _skipButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _skipCostDisplay;
    Orvo::View::ToggleRef _isFreeToggle;
    bool _closeWindow = true;
};

// Shows the bonuses for battles that grow with the level of the building, at the current and at the next level.
class BuildingModifiersDisplay : public ABaseBuildingDisplay {
public:
    static void Describe(Engine::TypeBuilder<BuildingModifiersDisplay>& type) {
        using Display = BuildingModifiersDisplay;
        type.Base<AViewBehaviour>();
        type.Fields<&Display::_rows, &Display::_hasNextLevelToggle>();
    }

protected:
    void DisplayBuilding(BuildingDefinition& building) override {
        // Both modules are optional. Talents are watched as well as levels, because a change to
        // either can alter the bonuses.
        if (auto* upgrading = building.TryGetBuildingModule<UpgradingModule>())
            _subscriptions.Listen(upgrading->StateChanged, {this, &BuildingModifiersDisplay::Refresh});
        if (auto* talents = building.TryGetBuildingModule<TalentModule>())
            _subscriptions.Listen(talents->StateChanged, {this, &BuildingModifiersDisplay::Refresh});
        Refresh();
    }

private:
    // Rebuilds the whole list: it gathers the bonuses of all modules that own modifiers, sets the
    // number of rows and fills them in the same order.
    void Refresh() {
        if (!Building()) return;
        IModifierOwnerModule::Templates bonuses;
        for (auto* owner : Building()->GetModulesOfType<IModifierOwnerModule>()) {
            for (const auto& bonus : owner->ModifierTemplates()) bonuses.push_back(bonus);
        }
        auto* upgrading = Building()->TryGetBuildingModule<UpgradingModule>();
        // A building without an UpgradingModule has no next level, so the toggle is off for it
        // too.
        SetToggle(_hasNextLevelToggle, upgrading && !upgrading->IsMaxLevel());
        // The number of rows must be set before the loop, because row i shows bonus i. With three
        // bonuses, rows 0 to 2 are active.
        _rows.UpdateActiveStates(static_cast<int>(bonuses.size()));
        for (int i = 0; i < std::ssize(bonuses); ++i) {
            if (bonuses[i]) _rows[i].SetValue(*bonuses[i], UpgradingModule::LevelOf(Building(), 1));
        }
    }

    Orvo::CustomUI::DynamicStageObjectList<Level::LevelableModifierValueDisplay> _rows;
    ToggleRef _hasNextLevelToggle;
};

// Shows how much health the next level of the building adds to the player's hero.
class BuildingUpgradeHealthChangeDisplay : public ABaseBuildingDisplay {
public:
    static void Describe(Engine::TypeBuilder<BuildingUpgradeHealthChangeDisplay>& type) {
        using Display = BuildingUpgradeHealthChangeDisplay;
        type.Base<AViewBehaviour>();
        type.Fields<&Display::_healthIncrement, &Display::_hasChange>();
    }

protected:
    void DisplayBuilding(BuildingDefinition& building) override {
        if (auto* upgrading = building.TryGetBuildingModule<UpgradingModule>())
            _subscriptions.Listen(upgrading->LevelChanged, {this, &BuildingUpgradeHealthChangeDisplay::Refresh});
        Refresh();
    }

private:
    // Measures the gain on a temporary hero. It receives the current modifiers, its health is
    // read, the modifiers of the next level are applied, and the difference is shown.
    void Refresh() {
        auto* manager = Orvo::Core::AGame::Service<Orvo::Modifiers::ModifierManager>();
        if (!manager || !Building()) return;
        Level::HeroOnPaper hero;
        // The hero is a local object, so it must be removed from the manager before this method
        // ends. A return added between the two calls would leave the manager with a receiver that
        // no longer exists.
        manager->AddReceiver(hero);
        float currentHealth = hero.MaxHealth();
        // Calculates the health at the next level. The modifiers of the next level replace the current ones, because they have the same IDs.
        for (auto* owner : Building()->GetModulesOfType<IModifierOwnerModule>()) {
            for (const auto& modifier : owner->GetNextLevelModifiers()) modifier->TryApplyTo(hero);
        }
        // Rounds to whole points, with halves away from zero. From 1250 to 1312.5 the change is
        // 62.5, which becomes 63 and is shown as "+63". A gain of 0.4 becomes 0 and turns the
        // toggle off.
        auto change = std::lround(hero.MaxHealth() - currentHealth);
        manager->RemoveReceiver(hero);
        SetText(_healthIncrement, fmt::format("{:+}", change));
        SetToggle(_hasChange, change != 0);
    }

    TextRef _healthIncrement;
    ToggleRef _hasChange;
};

}  // namespace Entities::Buildings

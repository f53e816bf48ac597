/*
 * Carries out tutorial steps that act on the game itself: they pause the battle, move between
 * stages, open windows, switch parts of the UI on or off and hand out what a player lacks for an
 * upgrade. A step looks up its services and scene objects when it runs and keeps none of them for
 * the next run. Its fields are settings that Describe lists, and no step changes them.
 * EnsureUpgradeableTowerAction runs on as a coroutine, because it may have to wait for cards to
 * appear. What outlasts a step is the one static pause, which Hold and Release share, and the
 * flags that mark a grant as done.
 */
#include "game/meta/tutorials/GameActions.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScrollRect.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/meta/equipment/EquipmentItemWindow.h"
#include "game/meta/loadout/LoadoutController.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/tutorials/SceneSearch.h"
#include "game/meta/world/StageSelectorScrollView.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::Tutorials {

using Engine::CanvasGroup;
using Engine::StageObject;
using Equipment::SocketedEquipmentManager;
using Loadout::LoadoutManager;
using Loadout::LoadoutTowerDisplay;
using Orvo::Core::AGame;
using Orvo::Tutorials::ITutorialsManager;
using Orvo::Tutorials::TutorialsManager;
using Orvo::View::WindowManager;
using WorldProgress::StageSelectorScrollView;
using WorldProgress::WorldManager;

// The one pause that tutorials can hold at a time. It means something only while isPausing is
// true; otherwise it is an empty handle. Hold and Release have to change both together.
static Level::TimeScaleManager::Pause pause;
static bool isPausing = false;
// Runs Release on a reboot, because a static handle would otherwise outlive the game session that
// it was made for.
static const Orvo::Core::ExecuteOnReboot forgetPause(0, TutorialPause::Release);

// Starts a new pause after ending the one before, so calling it twice still leaves a single pause
// for Release to end. Without a TimeScaleManager the old pause is gone and no new one begins.
void TutorialPause::Hold() {
    Release();  // ends the pause of a previous level
    auto* time = AGame::Service<Level::TimeScaleManager>();
    if (!time) return;
    isPausing = true;
    pause = Level::TimeScaleManager::Pause(*time);
    // Ends the pause even if the tutorial stops before it reaches a step that calls Release. If
    // such a step did run, the later call from the event finds isPausing false and returns.
    if (auto* tutorials = AGame::Service<ITutorialsManager>()) tutorials->TutorialDeactivated.AddListener(TutorialPause::Release);
}

// Clears the flag first and returns if it was already false, so a second or nested call does
// nothing.
void TutorialPause::Release() {
    if (!std::exchange(isPausing, false)) return;
    // Moves the handle out of the static variable into a local one, which is destroyed when the
    // function returns. The static is then empty and ready for the next Hold.
    Level::TimeScaleManager::Pause endedPause = std::exchange(pause, {});
}

// Claims the first chest of the selected stage.
class ClaimChestRewardAction : public ATutorialAction {
public:
    void Execute() override {
        auto* world = AGame::Service<WorldManager>();
        auto stage = world ? world->GetCurrentStage() : nullptr;
        // Index 0 is the first chest. The mode is fixed to Normal, whatever mode the player has
        // selected.
        if (stage) stage->GetModeInstance(Level::StageDiffMode::Normal).TryClaimStarReward(0);
    }
};

// Scrolls to the first stage that isn't completed yet.
class NextStageTutorialAction : public ATutorialAction {
public:
    void Execute() override {
        auto* stages = FindInScene<StageSelectorScrollView>();
        auto* world = AGame::Service<WorldManager>();
        if (!stages || !world) return Debug::LogWarning("NextStageTutorialAction: StageSelectorScrollView or WorldManager not found.");
        // The stage after the highest completed one: if index 4 is the highest, the list scrolls
        // to index 5.
        stages->ScrollToIndex(world->HighestStageIndexCompleted() + 1);
    }
};

// Scrolls to the stage before the current one. It starts from the stage that WorldManager holds as
// current, not from the cell that the list shows at the moment.
class PreviousStageTutorialAction : public ATutorialAction {
public:
    void Execute() override {
        auto* stages = FindInScene<StageSelectorScrollView>();
        if (!stages) return Debug::LogWarning("PreviousStageTutorialAction: StageSelectorScrollView not found.");
        auto* world = AGame::Service<WorldManager>();
        if (!world) return Debug::LogWarning("PreviousStageTutorialAction: WorldManager not found.");
        // Stays at the first stage instead of going below it: index 3 gives 2, and index 0 gives
        // max(-1, 0) = 0.
        stages->ScrollToIndex(std::max(world->GetCurrentStage()->StageIndex() - 1, 0));
    }
};

// Changes the state of the level, for example from preparation to battle.
class ChangeLevelStateTutorialAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<ChangeLevelStateTutorialAction>& type) {
        type.Fields<&ChangeLevelStateTutorialAction::_targetState, &ChangeLevelStateTutorialAction::_immediate>();
    }
    void Execute() override {
        Level::LevelStateController* states = Level::CurrentLevel::States();
        // Leaves a level alone that is already in the target state, so that the state isn't set a
        // second time. Outside a level there is no controller and nothing happens.
        if (states && states->CurrentStateType() != _targetState) states->SetState(_targetState, _immediate);
    }

private:
    Level::LevelStateType _targetState = Level::LevelStateType::Battle;
    bool _immediate = false;
};

class SkipTutorialAction : public ATutorialAction {
public:
    void Execute() override {
        if (auto* tutorials = AGame::Service<TutorialsManager>()) tutorials->SkipCurrentTutorial();
    }
};

// Adds a fixed amount each time it runs. It has no flag and doesn't look at what the player owns,
// so a repeated tutorial pays again, unlike the steps that go through GrantMissing.
class AddCurrencyAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<AddCurrencyAction>& type) { type.Field<&AddCurrencyAction::_currencyAmount>(); }
    void Execute() override {
        if (auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>()) currencies->AddCurrency(_currencyAmount);
    }

private:
    Orvo::Currencies::CurrencyAmount _currencyAmount;
};

// Adds cards of a tower. If no tower is set, adds them for the hero's weapon.
class AddTowerMaterialsAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<AddTowerMaterialsAction>& type) { type.Field<&AddTowerMaterialsAction::_materialAmount>(); }
    void Execute() override {
        auto* loadout = AGame::Service<LoadoutManager>();
        if (!loadout || _materialAmount.Value() == 0) return;
        // The tower of the amount wins over the hero's weapon. Both can be null, which is why the
        // result is checked again before cards are added.
        auto* tower = _materialAmount.Tower() ? _materialAmount.Tower() : loadout->HeroTower();
        if (tower) loadout->AddMaterials(*tower, _materialAmount.Value());
    }

private:
    Loadout::TowerMaterialAmount _materialAmount;
};

// Tells whether the tower still has a level to gain, without regard to the price.
// LoadoutManager::CanUpgrade also depends on what the player owns, so a tower can pass here and
// fail there. Grant closes exactly that gap.
static bool CanUpgrade(const Loadout::ATowerDefinition* tower) { return tower && tower->IsUnlocked() && !tower->IsAtMaxLoadoutLevel(); }

static void WarnOfTower(std::string_view warning) { Debug::LogWarning(fmt::format("EnsureUpgradeableTowerAction: {}", warning)); }

// Returns the tower that the step names or points at, or null if it can't be upgraded.
Loadout::ATowerDefinition* EnsureUpgradeableTowerAction::Target() const {
    // A usable _tower is returned without a look at the scene. A _tower that is set but locked or
    // at its highest level is reported, while one that isn't set leads to the spotlight target
    // silently.
    if (CanUpgrade(_tower.Get())) return _tower.Get();
    if (_tower) {
        WarnOfTower(fmt::format("'{}' cannot be upgraded (unlocked {}, max level {}), falling back to the spotlight target.", _tower->Name(),
                                _tower->IsUnlocked(), _tower->IsAtMaxLoadoutLevel()));
    }
    StageObject* object = _targetReference ? _targetReference->GetValue() : nullptr;
    if (!object) return nullptr;
    // Searches below the object first and then above it, so the reference may point at a frame
    // around the card or at a part inside it, such as its button.
    auto* display = object->GetComponentInChildren<LoadoutTowerDisplay>(true);
    if (!display) display = object->GetComponentInParent<LoadoutTowerDisplay>(true);
    auto* tower = display ? display->TowerDefinition() : nullptr;
    if (CanUpgrade(tower)) return tower;
    // The order of the cases matters: null is ruled out before the tower is asked for its level. A
    // tower that exists, failed CanUpgrade and isn't at its highest level can only be locked.
    WarnOfTower(fmt::format("spotlight target '{}' {}", object->Name(),
                            !tower                         ? "carries no LoadoutTowerDisplay."
                            : tower->IsAtMaxLoadoutLevel() ? "is already at max loadout level."
                                                           : "is still locked."));
    return nullptr;
}

// Returns the unlocked towers: first those on the screen, from top to bottom, then all others.
static std::vector<Loadout::ATowerDefinition*> TowersAsShown(const LoadoutManager& loadout) {
    auto displays = FindAllInScene<LoadoutTowerDisplay>();
    SortTopLeftFirst(displays);
    std::vector<Loadout::ATowerDefinition*> towers;
    for (const auto* display : displays) towers.push_back(display->TowerDefinition());
    // An unlocked tower with a card on the screen now appears twice. Grant only searches the list
    // with any_of and find_if, so the copy further back doesn't change the result, and the front
    // keeps the order of the screen.
    std::ranges::copy(loadout.AllUnlockedTowers(), std::back_inserter(towers));
    // Needed for the part that came from the cards, since a card can have no tower or show a
    // locked one. Callers may use the pointers without a check.
    std::erase_if(towers, [](const auto* tower) { return !tower || !tower->IsUnlocked(); });
    return towers;
}

// Writes one warning with a line for each tower, locked ones included, so that the log shows why
// no upgrade was possible. A pair such as "materials 4/20" means 4 cards owned and 20 needed for
// the next level.
static void LogTowers(const LoadoutManager& loadout) {
    std::string report = "diagnostics";
    for (auto* tower : LoadoutManager::AllTowers()) {
        report += fmt::format("\n  {}: unlocked {}, level {}/{}, materials {}/{}, affordable {}", tower->Name(), tower->IsUnlocked(),
                              tower->CurrentLoadoutLevel(), tower->MaxLoadoutLevel(), tower->MaterialCount(), loadout.GetNextMaterialPrice(*tower),
                              loadout.CanUpgrade(*tower));
    }
    WarnOfTower(report);
}

// Grants the player the money that is missing to pay the prices.
static void GrantMissing(Orvo::Currencies::ICurrencyManager& currencies, std::span<const Orvo::Currencies::CurrencyAmount> prices) {
    // Works on sums, because each price is compared with the whole pocket. Two prices of 60 in one
    // currency would both seem covered by 100 coins, but their sum of 120 shows that 20 are
    // missing.
    for (const auto& price : Orvo::Currencies::CurrencyAmount::SumUp(prices)) {
        auto* pocket = price.IsDefined() ? currencies.GetCurrencyPocket(price.Definition()) : nullptr;
        // Adds only the difference, so a player with 70 of 100 gets 30 and a player with 100 or
        // more gets nothing. Prices without a currency and currencies without a pocket are
        // skipped.
        if (pocket && pocket->Value() < price.Value())
            currencies.AddCurrency({price.Definition(), static_cast<double>(price.Value() - pocket->Value())});
    }
}

// A flag that isn't set counts as not granted, so a step without one can grant every time it runs.
static bool WasGranted(const Engine::Ref<Orvo::Tutorials::TutorialFlag>& flag) { return flag && flag->IsCompleted(); }

// Chooses a tower, adds the missing cards and money, then checks that the upgrade has become
// possible. The flag is set only after a grant: leaving early because the player can already pay
// keeps it open for a later run.
Engine::Task<> EnsureUpgradeableTowerAction::Grant(EnsureUpgradeableTowerAction action) {
    constexpr int maxWaitFrames = 60;
    if (WasGranted(action._flag)) co_return;
    if (!AGame::Service<LoadoutManager>()) co_return WarnOfTower("LoadoutManager is not available, nothing granted.");
    // Captures action by reference, which holds across the waits because the parameter is a copy
    // that lives as long as the coroutine.
    auto isKnown = [&] { return action._tower || (action._targetReference && action._targetReference->GetValue()); };
    // Stops waiting as soon as a tower is named, the reference finds its object or any card is in
    // the scene. After 60 frames it goes on anyway, and the search then relies on the list of
    // unlocked towers.
    for (int frame = 0; frame < maxWaitFrames && !isKnown() && FindAllInScene<LoadoutTowerDisplay>().empty(); ++frame) co_await Engine::NextFrame();
    // Fetched again after the wait, because a service may have gone or been replaced while the
    // coroutine was suspended.
    auto* loadout = AGame::Service<LoadoutManager>();
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    if (!loadout || !currencies) co_return;

    Loadout::ATowerDefinition* tower = action.Target();
    if (!tower) {
        auto towers = TowersAsShown(*loadout);
        // Without a tower of its own, the step only needs some tower to be upgradeable, so it
        // gives nothing if the player can already pay for one. A tower found by Target skips this
        // test and is helped even if another is affordable.
        if (std::ranges::any_of(towers, [&](const auto* tower) { return loadout->CanUpgrade(*tower); })) co_return;
        auto first = std::ranges::find_if(towers, CanUpgrade);
        if (first == towers.end()) {
            WarnOfTower("no unlocked tower below its max loadout level, nothing granted.");
            if (action._logDiagnostics) LogTowers(*loadout);
            co_return;
        }
        tower = *first;
    }
    if (loadout->CanUpgrade(*tower)) co_return;
    // With a price of 20 cards, a surplus of 5 and 8 cards owned, cards is 25 and 17 are added.
    // The first comparison below is true only for a price above 0, so a level that costs no cards
    // doesn't hand out the surplus alone.
    int cards = loadout->GetNextMaterialPrice(*tower) + action._materialSurplus;
    if (cards > action._materialSurplus && cards > tower->MaterialCount()) loadout->AddMaterials(*tower, cards - tower->MaterialCount());
    GrantMissing(*currencies, loadout->GetNextUpgradePrices(*tower));
    if (action._flag) action._flag->SetIsCompleted(true);  // in the same frame, so that both are saved together
    // The flag is set by now, so a grant that didn't suffice isn't repeated. It is only reported.
    if (loadout->CanUpgrade(*tower)) co_return;
    WarnOfTower(fmt::format("'{}' is still not upgradeable after the top-up.", tower->Name()));
    if (action._logDiagnostics) LogTowers(*loadout);
}

// Grants what the player lacks to upgrade the _upgradeCount cheapest items of the hero's equipment. With a _flag, grants only once.
class EnsureUpgradeableEquipmentAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<EnsureUpgradeableEquipmentAction>& type) {
        // Keeps the count from being negative, which std::views::take doesn't allow.
        type.Field<&EnsureUpgradeableEquipmentAction::_upgradeCount>().AtLeast(0);
        type.Field<&EnsureUpgradeableEquipmentAction::_flag>();
    }
    void Execute() override {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
        if (!equipment || !currencies)
            return Debug::LogWarning("EnsureUpgradeableEquipmentAction: the equipment or the wallet is not available, nothing granted.");
        // Returns without setting the flag if enough upgrades are available already, so the single
        // grant is saved for a run that needs it.
        if (WasGranted(_flag) || equipment->AvailableUpgradeCount() >= _upgradeCount) return;
        auto items = SocketedEquipmentManager::AllEquipmentTypeDefinitions();
        // Sorts by the soft price. Items with the same price keep their order, so the choice is
        // the same on each run with the same prices.
        std::ranges::stable_sort(items, {}, [&](auto* item) {
            double price = SocketedEquipmentManager::SoftPrice(equipment->GetLevelUpPricing(*item));
            // Puts items without a soft price last, as they would otherwise count as the cheapest:
            // 300, 0, 100 becomes 100, 300, 0.
            return price > 0 ? price : std::numeric_limits<double>::infinity();
        });
        SocketedEquipmentManager::Prices prices;
        // Collects the prices of all chosen items before granting, so that the player can pay for
        // them together and not just for one of them. If there are fewer items than _upgradeCount,
        // take ends with the last one.
        for (auto* item : items | std::views::take(_upgradeCount)) std::ranges::copy(equipment->GetLevelUpPricing(*item), std::back_inserter(prices));
        GrantMissing(*currencies, prices);
        if (_flag) _flag->SetIsCompleted(true);
    }

private:
    int _upgradeCount = 1;
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _flag;
};

// Closes every window, by default with CloseAllWindows and, if _closeImmediately is set, with
// CloseAllWindowsImmediately.
class CloseAllWindowsAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<CloseAllWindowsAction>& type) { type.Field<&CloseAllWindowsAction::_closeImmediately>(); }
    void Execute() override {
        auto* windows = AGame::Service<WindowManager>();
        if (windows) _closeImmediately ? windows->CloseAllWindowsImmediately() : windows->CloseAllWindows();
    }

private:
    bool _closeImmediately = false;
};

// Shows or hides the object, as _state says. The default is to hide it, despite the name of the
// class. Only hiding can fade; showing takes effect at once.
class EnableReferencedObject : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<EnableReferencedObject>& type) {
        type.SaveName("EnableReferencedObject");
        type.Field<&EnableReferencedObject::_reference>().Needed();
        type.Field<&EnableReferencedObject::_state>();
        type.Field<&EnableReferencedObject::_fadeOutDuration>().AtLeast(0);
    }
    void Execute() override {
        StageObject* object = _reference ? _reference->GetValue() : nullptr;
        if (!object) return;
        auto* group = object->GetComponent<CanvasGroup>();
        if (_state) {
            if (group) {
                // Stops a fade that is still running, as its end would switch the object off
                // again. Alpha goes back to 1 because a fade leaves it at 0, or in between if
                // stopped, and the object would be active but not fully visible.
                Engine::Tweens::KillTarget(group);
                group->SetAlpha(1);
            }
            return object->SetActive(true);
        }
        // An object that isn't visible in the hierarchy has nothing to fade, so it is switched off
        // directly, just as with a duration of 0.
        if (_fadeOutDuration <= 0 || !object->IsActiveInHierarchy()) return object->SetActive(false);
        if (!group) group = &object->AddComponent<CanvasGroup>();
        // Ends an earlier fade of the same group, so that two of them don't change alpha at once.
        Engine::Tweens::KillTarget(group);
        // Uses unscaled time, so the fade doesn't depend on the speed of the battle. The object
        // stays active until alpha has reached 0.
        Engine::Animate(*group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0, _fadeOutDuration).SetUnscaled().OnComplete({object, [object] {
                                                                                                                                object->SetActive(
                                                                                                                                    false);
                                                                                                                            }});
    }

private:
    Engine::Ref<ATutorialSceneObjectReference> _reference;
    bool _state = false;
    float _fadeOutDuration = 0;
};

// Gives the sort key, lowest first: 0 for the hero's weapon, 1 for towers of other categories, 2
// for other weapons, which share its category. Without a weapon all towers get 0, so their place
// on the screen decides.
static int UpgradePriority(const LoadoutManager& loadout, const Loadout::ATowerDefinition& tower) {
    auto* weapon = loadout.HeroTower();
    if (!weapon || &tower == weapon) return 0;
    return tower.Category() == weapon->Category() ? 2 : 1;
}

// Opens the window of the first tower that the player can upgrade. The hero's current weapon comes first, and other weapons come last.
class OpenUpgradeableTowerWindowAction : public ATutorialAction {
public:
    void Execute() override {
        auto* loadout = AGame::Service<LoadoutManager>();
        auto* windows = AGame::Service<WindowManager>();
        if (!loadout || !windows || !loadout->TowerWindow()) return;
        auto displays = FindAllInScene<LoadoutTowerDisplay>();
        SortTopLeftFirst(displays);
        auto canUpgrade = [&](const LoadoutTowerDisplay* display) {
            return display->TowerDefinition() && loadout->CanUpgrade(*display->TowerDefinition());
        };
        // Has to come before the sort, whose key uses the tower of each card without a check for
        // null.
        std::erase_if(displays, std::not_fn(canUpgrade));
        if (displays.empty()) return;
        // The stable sort keeps the order from top left among equals. Cards shown as other weapon,
        // tower, hero's weapon become hero's weapon, tower, other weapon.
        std::ranges::stable_sort(displays, {},
                                 [&](const LoadoutTowerDisplay* display) { return UpgradePriority(*loadout, *display->TowerDefinition()); });
        auto* tower = displays.front()->TowerDefinition();
        // Scrolling is optional: without a LoadoutController the window still opens.
        if (auto* screen = AGame::Service<Loadout::LoadoutController>()) screen->ScrollTo(tower, true);
        windows->OpenWindowOnRoot(loadout->TowerWindow(), tower);
    }
};

// Opens the window of an equipment item with the first gem on the screen.
class OpenGemDetailsWindowAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<OpenGemDetailsWindowAction>& type) {
        type.Field("window", &OpenGemDetailsWindowAction::_windowDefinition).FormerName("windowDefinition").Needed();
    }
    void Execute() override {
        auto displays = FindAllInScene<Equipment::GemDisplay>();
        // Empty cells go first, so the front of the sorted list is a cell with a gem. Cells
        // anywhere in the scene count, not just those in the inventory.
        std::erase_if(displays, [](const auto* display) { return !display->Gem(); });
        SortTopLeftFirst(displays);
        if (displays.empty() || !_windowDefinition) return;
        Equipment::GemInstance* gem = displays.front()->Gem();
        _windowDefinition->OpenWindow(Equipment::EquipmentItemDetailsWindowContext{gem->ItemType(), gem});
    }

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
};

// Lets the player use the main UI of the level or keeps them from it. Nothing here restores the UI
// by itself, so a tutorial that turns it off needs another step with _enableInteractibility set.
class ToggleLevelUIInteractibility : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<ToggleLevelUIInteractibility>& type) {
        type.Field<&ToggleLevelUIInteractibility::_enableInteractibility>();
    }
    void Execute() override {
        auto* scene = Level::CurrentLevel::Scene();
        if (!scene || !scene->MainUICanvasGroup()) return;
        scene->MainUICanvasGroup()->SetInteractable(_enableInteractibility);
        scene->MainUICanvasGroup()->SetBlocksRaycasts(_enableInteractibility);
    }

private:
    bool _enableInteractibility = false;
};

class ToggleScrollerInteractibility : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<ToggleScrollerInteractibility>& type) {
        type.Field<&ToggleScrollerInteractibility::_scrollerReference>().Needed();
        type.Field<&ToggleScrollerInteractibility::_enableScrolling>();
    }
    void Execute() override {
        StageObject* object = _scrollerReference ? _scrollerReference->GetValue() : nullptr;
        auto* scroller = object ? object->GetComponent<Engine::ScrollRect>() : nullptr;
        if (!scroller) return;
        // Stops a list that is still gliding from a swipe, so that it stays where it is when
        // scrolling is turned off and doesn't glide on when it is turned on.
        scroller->SetVelocity({0, 0});
        scroller->SetEnabled(_enableScrolling);
    }

private:
    Engine::Ref<ATutorialSceneObjectReference> _scrollerReference;
    bool _enableScrolling = false;
};

// Holds or ends the shared pause. A step that releases needs no link to the one that paused,
// because both go through TutorialPause.
class TogglePauseGameAction : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<TogglePauseGameAction>& type) { type.Field<&TogglePauseGameAction::_pause>(); }
    void Execute() override { _pause ? TutorialPause::Hold() : TutorialPause::Release(); }

private:
    bool _pause = true;
};

void EnsureUpgradeableTowerAction::Describe(Engine::TypeBuilder<EnsureUpgradeableTowerAction>& type) {
    type.Fields<&EnsureUpgradeableTowerAction::_tower, &EnsureUpgradeableTowerAction::_targetReference,
                &EnsureUpgradeableTowerAction::_logDiagnostics, &EnsureUpgradeableTowerAction::_flag>();
    // With a surplus of 0 or more, the number of cards that Grant aims for can't fall below the
    // price of the next level.
    type.Field<&EnsureUpgradeableTowerAction::_materialSurplus>().AtLeast(0);
}

// Lists the actions that have no Describe function, since they have no settings. A new action
// without fields belongs here, too.
static const Engine::Described<ClaimChestRewardAction, NextStageTutorialAction, PreviousStageTutorialAction, SkipTutorialAction,
                               OpenUpgradeableTowerWindowAction>
    described;

}  // namespace Entities::Tutorials

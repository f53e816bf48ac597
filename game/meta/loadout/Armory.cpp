/*
 * Fills the armory screen and keeps its badge up to date. When the screen opens, it creates a
 * section for each tower, and the section hands one tower instance per tier to its buttons.
 * ArmoryManager works apart from the screen: it listens to the save data of the towers and shows
 * the badge while one of them is new. Both sides share the IsNew flag in that save data, which the
 * screen clears on closing.
 */
#include "game/meta/loadout/Armory.h"

#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollRect.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace Entities::Loadout {

// The states that the _lockedState of both buttons and sections can show. Describe names this enum
// for each of them, so the two places must agree.
enum class Lock { Locked, Unlocked };

Engine::Task<> ArmoryManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // Waits for the LoadoutManager, because its signal tells when the listeners of the towers must
    // be connected again.
    auto& loadout = co_await Orvo::Core::AGame::WaitForService<LoadoutManager>();
    loadout.StateChangedSignal.AddListener({this, &ArmoryManager::ListenToTowers});
    ListenToTowers();
}

// Listens to changes of all towers. Must be called again after the save was replaced, because the towers then have new save data.
void ArmoryManager::ListenToTowers() {
    for (ATowerDefinition* tower : LoadoutManager::AllTowers())
        tower->SaveData()->StateChanged.AddListener({this, &ArmoryManager::UpdateNotification});
    // Needed even if no tower reports a change, because the badge must match the towers from the
    // start.
    UpdateNotification();
}

void ArmoryManager::UpdateNotification() {
    // One new tower is enough for the badge, and it goes out when the last one has lost its flag.
    bool isAnyNew = std::ranges::any_of(LoadoutManager::AllTowers(), [](const ATowerDefinition* tower) { return tower->SaveData()->IsNew(); });
    if (_armoryNotificationHolder) _armoryNotificationHolder->SetOwnNotificationEnabled(isAnyNew);
}

// The tower must not be null. The button shares its ownership, because the display receives just a
// plain pointer.
void ArmoryTowerButton::SetTower(std::shared_ptr<Level::TowerInstance> tower) {
    _tower = std::move(tower);
    if (_towerDisplay) _towerDisplay->SetTower(_tower.get());
    const TowerSaveData* data = _tower->Definition()->SaveData();
    // If the highest seen stage is 2, tiers 1 and 2 are unlocked and tier 3 is locked. Without
    // save data, no tier counts as seen.
    bool isSeen = data && data->MaxSeenStage() >= _tower->Tier();
    if (_lockedState) _lockedState->ApplyState(isSeen ? Lock::Unlocked : Lock::Locked);
    if (_button) _button->SetInteractable(isSeen);
}

void ArmoryTowerSection::DisplayTower(ATowerDefinition& tower) {
    _tower = &tower;
    _visual.ApplyPresets(tower.GetVisuals(1));
    if (_lockedState) _lockedState->ApplyState(tower.IsUnlocked() ? Lock::Unlocked : Lock::Locked);
    Orvo::View::SetToggle(_notificationToggle, tower.SaveData() && tower.SaveData()->IsNew(), true);
    // Tiers start at 1 and buttons at 0. With 3 tiers and 5 buttons, the first three buttons get
    // tiers 1 to 3, and the other two stay as the template has them. Tiers beyond the last button
    // aren't shown.
    for (int i = 0; i < std::min(tower.MaxTier(), static_cast<int>(_towerButtons.size())); ++i) {
        if (_towerButtons[i]) _towerButtons[i]->SetTower(tower.CreateInstance(i + 1));
    }
    if (!_levelUnlockText) return;
    std::optional<int> level = tower.UnlockProfileLevel();
    // A tower that no profile level unlocks shows the term for "coming soon", which gets no
    // parameter.
    _levelUnlockText->SetTerm(level ? _unlockedAtLevel : _comingSoon);
    if (level) _levelUnlockText->SetParameterValue("LEVEL", *level);
}

// Shows the towers as they are when the screen opens, new ones first. When it closes, no tower counts as new any more.
class ArmoryScreenController : public Orvo::View::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<ArmoryScreenController>& type) {
        type.Base<BaseScreenController>();
        // PrepareScreen uses these three fields without a null check, so they are marked as
        // needed.
        type.Field<&ArmoryScreenController::_ownedContainer>().Needed();
        type.Field<&ArmoryScreenController::_lockedContainer>().Needed();
        type.Field<&ArmoryScreenController::_towerSection>().Needed();
    }

protected:
    void PrepareScreen(const Orvo::Core::Params& params) override {
        // Removes the sections of the previous opening, which would otherwise appear twice.
        DestroyTowerSections();
        auto towers = LoadoutManager::AllTowers();
        // Keeps the order within both groups: with B and D new, A, B, C, D becomes B, D, A, C. The
        // loop then splits this list between the containers, so new towers come first in each.
        std::ranges::stable_partition(towers, [](const ATowerDefinition* tower) { return tower->SaveData()->IsNew(); });
        for (ATowerDefinition* tower : towers) {
            Engine::StageObject& container = tower->IsUnlocked() ? *_ownedContainer : *_lockedContainer;
            Engine::Instantiate(*_towerSection, &container).DisplayTower(*tower);
        }
        if (auto* list = _ownedContainer->GetComponentInParent<Engine::ScrollRect>(true)) list->ScrollToStart();
    }
    // The flags are cleared on closing rather than on opening, because PrepareScreen needs them to
    // sort and mark the new towers.
    void OnScreenClosing() override {
        for (ATowerDefinition* tower : LoadoutManager::AllTowers()) {
            if (tower->SaveData()->IsNew()) tower->SaveData()->SetNew(false);
        }
    }

private:
    void DestroyTowerSections() {
        for (const auto& container : {_ownedContainer, _lockedContainer}) {
            // Destroys every child, so the containers must not hold anything else, such as the
            // template _towerSection.
            for (const auto& section : container->Children()) Engine::Destroy(section.get());
        }
    }

    Engine::Ref<Engine::StageObject> _ownedContainer;
    Engine::Ref<Engine::StageObject> _lockedContainer;
    Engine::Ref<ArmoryTowerSection> _towerSection;
};

void ArmoryManager::Describe(Engine::TypeBuilder<ArmoryManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&ArmoryManager::_armoryNotificationHolder>();
}
void ArmoryTowerButton::Describe(Engine::TypeBuilder<ArmoryTowerButton>& type) {
    type.Fields<&ArmoryTowerButton::_towerDisplay, &ArmoryTowerButton::_button>();
    type.Field<&ArmoryTowerButton::_lockedState>().Shows<Lock>();
}
void ArmoryTowerSection::Describe(Engine::TypeBuilder<ArmoryTowerSection>& type) {
    using Self = ArmoryTowerSection;
    type.Fields<&Self::_visual, &Self::_towerButtons, &Self::_levelUnlockText, &Self::_comingSoon, &Self::_notificationToggle>();
    type.Field<&Self::_lockedState>().Shows<Lock>();
    // DisplayTower fills this placeholder, so the name must be the same in both places.
    type.Field<&Self::_unlockedAtLevel>().Placeholders({"LEVEL"});
}

}  // namespace Entities::Loadout

/*
 * Moves a building from locked to constructed and keeps its state in the save data. Initialize()
 * picks up wherever the saved state left off: it waits for the requirement, or follows the
 * construction timer until Complete() runs. TryStartConstruction() is the step that the player
 * triggers. Each transition stores the new state before it sends signals, so listeners already
 * read the new one.
 */
#include "game/meta/buildings/ConstructionModule.h"
#include "engine/content/KnownNames.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"

namespace Entities::Buildings {

// For the ID "mill" this gives "mill_construction". The result must stay the same between
// sessions, because Initialize() finds the running timer by it, and a construction without its
// timer is completed at once.
static std::string ConstructionTimerOf(const BuildingDefinition& building) { return building.UniqueID() + "_construction"; }
static const Engine::NamesOf<BuildingDefinition> constructionTimers("timer", &ConstructionTimerOf);

using Orvo::Core::AGame;
using Orvo::Timer::TimerState;

void ConstructionModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    _isNotificationEnabled = false;
    // Must come before the first CurrentState(), which reports Locked as long as there is no data.
    _data = &building.GetOrCreateDataModule<ConstructionModuleData>();
    if (CurrentState() == ConstructionState::Locked) _unlocking.Begin(_unlockRequirement.get(), {this, &ConstructionModule::Unlock});
    // Completes the construction if an update of the game has set _autoConstructionWhenUnlocked after this save was written.
    else if (CurrentState() == ConstructionState::ReadyForConstruction && _autoConstructionWhenUnlocked) Complete();
    // Reads the state again, because Complete() may just have changed it. A constructed building
    // needs neither prices nor a timer.
    if (CurrentState() == ConstructionState::Constructed) return;

    // With automatic construction there is no price to wait for, as Unlock() goes straight to
    // Constructed.
    if (!_autoConstructionWhenUnlocked) ListenToPrices(_constructionCost, {this, &ConstructionModule::UpdateNotification});
    _timer.SignalOnTimerStateChange.AddListener({this, &ConstructionModule::UpdateConstruction});
    _timer.Enable(ConstructionTimerOf(building));
    // Looks at the timer once directly, so a construction whose time is already over completes
    // here.
    UpdateConstruction();
}

void ConstructionModule::Terminate() {
    // Ends the wait before the data is cleared. Without data the state reads as Locked, so a late
    // Unlock() would pass its check and then use a null _data.
    _unlocking.End();
    _timer.Dispose();
    _timer.SetTimerID("");
    _data = nullptr;
    ABuildingModule::Terminate();
}

void ConstructionModule::Unlock() {
    if (CurrentState() != ConstructionState::Locked) {
        return Debug::LogError("Trying to unlock already unlocked building " + OwnerBuilding()->UniqueID());
    }
    _data->SetState(_autoConstructionWhenUnlocked ? ConstructionState::Constructed : ConstructionState::ReadyForConstruction);
    if (_autoConstructionWhenUnlocked) OnConstructionCompleted.Dispatch();
    OnUnlocked.Dispatch();
    StateChanged.Dispatch();
    UpdateNotification();
    // Sent in any case, because the notifications of the other modules are shown as soon as the building is constructed.
    NotificationStateChanged.Dispatch();
}

Engine::Task<bool> ConstructionModule::TryStartConstruction(bool costEnabled) {
    if (CurrentState() != ConstructionState::ReadyForConstruction) co_return false;
    if (costEnabled && !co_await ConfirmPrices(_constructionCost)) co_return false;
    // Checks the state again, because the construction may have started while the player was confirming the price.
    if (CurrentState() != ConstructionState::ReadyForConstruction) co_return false;
    // The timer starts before the state changes, so that the state is never UnderConstruction
    // without a started timer, which UpdateConstruction() would take for a finished one.
    auto begin = [this] {
        _timer.StartTimer(_constructionDuration);
        _data->SetState(ConstructionState::UnderConstruction);
        return true;
    };
    // The free path runs the same steps directly, and they always succeed.
    if (!(costEnabled ? TryPay(_constructionCost, begin) : begin())) co_return false;

    BuildingUpgradeStartedEvent started;
    started.Building = OwnerBuilding();
    started.LevelTo = 1;
    started.SpentCurrencies = _constructionCost;
    Orvo::Core::Announce("The construction of a building was started", started);
    StateChanged.Dispatch();
    UpdateNotification();
    co_return true;
}

void ConstructionModule::UpdateConstruction() {
    bool isBuilding = CurrentState() == ConstructionState::UnderConstruction;
    // If the timer is missing, the construction is completed, because the player has paid for it.
    if (isBuilding && _timer.State() != TimerState::Running && _timer.State() != TimerState::Paused) Complete();
    else UpdateNotification();
}

void ConstructionModule::Complete() {
    _data->SetState(ConstructionState::Constructed);
    OnConstructionCompleted.Dispatch();
    StateChanged.Dispatch();
    UpdateNotification();
    // Needed in addition to UpdateNotification(), which stays silent here if the flag was already
    // false, as it is during construction.
    NotificationStateChanged.Dispatch();
}

void ConstructionModule::UpdateNotification() {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    bool isReady = CurrentState() == ConstructionState::ReadyForConstruction && currencies && currencies->HasEnoughCurrencyTotal(_constructionCost);
    // Stores the new value and compares it with the old one: false to true sends the signal, true
    // to true doesn't.
    if (std::exchange(_isNotificationEnabled, isReady) != isReady) NotificationStateChanged.Dispatch();
}

void ConstructionModuleData::Describe(Engine::TypeBuilder<ConstructionModuleData>& type) {
    type.Base<ABuildingDataModule>();
    type.Saved<&ConstructionModuleData::_state>();
}
void ConstructionModule::Describe(Engine::TypeBuilder<ConstructionModule>& type) {
    type.Base<ABuildingModule>();
    type.Both<&ConstructionModule::_unlockRequirement>();
    type.Both("autoConstr", &ConstructionModule::_autoConstructionWhenUnlocked);
    type.Both<&ConstructionModule::_constructionCost, &ConstructionModule::_constructionDuration>();
}

}  // namespace Entities::Buildings

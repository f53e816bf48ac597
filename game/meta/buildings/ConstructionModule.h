/*
 * Describes how a building gets built: the states it passes through, the saved part that remembers
 * the state, and the module that drives it. The module holds the settings from the data, while
 * progress lives in ConstructionModuleData, which it is attached to between Initialize() and
 * Terminate().
 */
#pragma once

#include "framework/core/time/UTimeSpan.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/stats/unlockables/RequirementWait.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Entities::Buildings {

// The order matters, because conditions compare states with >=. ConstructionModule only moves
// forward, but may jump from Locked to Constructed.
enum class ConstructionState { Locked = 0, ReadyForConstruction = 1, UnderConstruction = 2, Constructed = 3 };

class ConstructionModuleData : public ABuildingDataModule {
public:
    static void Describe(Engine::TypeBuilder<ConstructionModuleData>& type);
    ConstructionState State() const { return _state; }
    // Setting the same state again doesn't mark the save as changed.
    void SetState(ConstructionState state) { Change(_state, state); }

private:
    ConstructionState _state = ConstructionState::Locked;
};

// Constructs the building in three steps: the requirement is met, the player pays, and the construction time passes.
class ConstructionModule : public ABuildingModule, public INotificationProviderModule {
public:
    static void Describe(Engine::TypeBuilder<ConstructionModule>& type);
    std::string UniqueID() const override { return "ConstructionModule"; }
    float DisplayOrder() const override { return -100; }
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;

    // Locked before Initialize() and after Terminate(), whatever the save contains.
    ConstructionState CurrentState() const { return _data ? _data->State() : ConstructionState::Locked; }
    Orvo::Unlockables::IRequirement* UnlockRequirement() const { return _unlockRequirement.get(); }
    const Prices& ConstructionCost() const { return _constructionCost; }
    Orvo::TimeSpan ConstructionDuration() const { return _constructionDuration; }
    const std::string& TimerId() const { return _timer.TimerID(); }

    // Takes the price and starts the construction. Returns false and takes nothing if it can't start. If costEnabled is false, the construction is
    // free.
    Engine::Task<bool> TryStartConstruction(bool costEnabled);

    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::OnlyGlobalNotificationHolder; }
    bool IsNotificationEnabled() const override { return _isNotificationEnabled; }

    Orvo::Utils::SafeSignal<> OnUnlocked;
    // Sent after each transition, and after the more specific signals OnUnlocked and
    // OnConstructionCompleted where those apply.
    Orvo::Utils::SafeSignal<> StateChanged;
    Orvo::Utils::SafeSignal<> OnConstructionCompleted;

private:
    void Unlock();
    void Complete();
    void UpdateConstruction();
    void UpdateNotification();

    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
    // If true, meeting the requirement completes the building without payment or construction
    // time.
    bool _autoConstructionWhenUnlocked = false;
    Prices _constructionCost;
    Orvo::DataStructures::UTimeSpan _constructionDuration;

    Engine::Ref<ConstructionModuleData> _data;
    Orvo::Timer::TimerHandler _timer;
    Orvo::Unlockables::RequirementWait _unlocking;
    // The last value reported to listeners, kept so that UpdateNotification() can detect a change.
    bool _isNotificationEnabled = false;
};

}  // namespace Entities::Buildings

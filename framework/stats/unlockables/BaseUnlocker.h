#pragma once

#include <memory>
#include <vector>

#include "framework/stats/unlockables/IRequirement.h"

namespace Orvo::Unlockables {

struct WeightedRequirementEntry {
    static void Describe(Engine::TypeBuilder<WeightedRequirementEntry>& type);

    std::shared_ptr<IRequirement> Requirement;
    float ProgressWeight = 1;
};

// Unlocked while all its requirements are met. Otherwise its progress is the weighted progress of the requirements. Between Initialize and Terminate,
// the unlocker is notified of changes of its requirements.
class BaseUnlocker : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<BaseUnlocker>& type);
    explicit BaseUnlocker(std::vector<WeightedRequirementEntry> requirements = {}) : _unlockRequirements(std::move(requirements)) {}

    virtual void Initialize();
    virtual void Terminate();

    bool IsUnlocked() const { return _state.isMet; }
    float UnlockProgress() const { return _state.progress; }

    Engine::Signal<>& UnlockProgressChangedSignal() { return _unlockProgressChangedSignal; }
    Engine::Signal<>& UnlockedStateChangedSignal() { return _unlockedStateChangedSignal; }
    Engine::Signal<>& UnlockedSignal() { return _unlockedSignal; }

protected:
    virtual void OnUnlockedStateChanged() { _unlockedStateChangedSignal.Dispatch(); }
    virtual void OnNewlyUnlocked() { _unlockedSignal.Dispatch(); }
    void SetUnlocked() { _state = {true, 1}; }

    Core::Subscriptions _followed;  // the subscriptions to the requirements; Terminate ends them

private:
    void UpdateState();
    RequirementState Evaluate() const;

    std::vector<WeightedRequirementEntry> _unlockRequirements;
    RequirementState _state;
    Engine::Signal<> _unlockProgressChangedSignal;
    Engine::Signal<> _unlockedStateChangedSignal;
    Engine::Signal<> _unlockedSignal;
};

// Stays unlocked permanently after all requirements were met once. The subclass stores the state.
class APersistentUnlocker : public BaseUnlocker {
public:
    using BaseUnlocker::BaseUnlocker;
    void Initialize() override;

protected:
    virtual bool GetSavedState() const = 0;
    virtual void SetSavedState(bool isUnlocked) = 0;
    void OnUnlockedStateChanged() override;
    void OnNewlyUnlocked() override;
};

}  // namespace Orvo::Unlockables

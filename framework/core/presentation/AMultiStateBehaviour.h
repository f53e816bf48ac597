#pragma once

#include "engine/types/EnumNames.h"
#include "engine/types/IHasParts.h"
#include "framework/core/presentation/StatePreset.h"

namespace Orvo::StateControls {

// Shows one of several named states. A state is selected by its name or by an enumeration's value:
//
//     _look->ApplyState(OfferState::Claimable);
class AMultiStateBehaviour : public Engine::Component, public Engine::IHasParts {
public:
    static void Describe(Engine::TypeBuilder<AMultiStateBehaviour>& type);

    const std::string& CurrentState() const { return _currentState; }
    // Shows the state. Returns false if it doesn't exist, but CurrentState changes nevertheless.
    bool ApplyState(std::string_view stateID);
    template <class E>
        requires std::is_enum_v<E>
    bool ApplyState(E value) {
        return ApplyState(Engine::EnumText(value));
    }
    virtual std::vector<std::string> GetAvailableStates() const = 0;
    std::vector<std::string> PartNames() const override { return GetAvailableStates(); }

protected:
    void OnCreate() override { Show(_currentState); }
    virtual bool Show(const std::string& stateID) = 0;

private:
    std::string _currentState;
};

// Applies a set of property values for each state.
class MultiStatePresetBehaviour : public AMultiStateBehaviour {
public:
    static void Describe(Engine::TypeBuilder<MultiStatePresetBehaviour>& type);
    std::vector<std::string> GetAvailableStates() const override;

    std::vector<StatePreset> StatePresets;

protected:
    bool Show(const std::string& stateID) override;
};

// Activates the objects of the current state and deactivates those of all others.
class MultiStateStageObjectBehaviour : public AMultiStateBehaviour {
public:
    struct StageObjectItem {
        std::string StateID;
        std::vector<Engine::Ref<Engine::StageObject>> Targets;

        static void Describe(Engine::TypeBuilder<StageObjectItem>& type);
    };
    static void Describe(Engine::TypeBuilder<MultiStateStageObjectBehaviour>& type);
    std::vector<std::string> GetAvailableStates() const override;

    std::vector<StageObjectItem> StatePresets;

protected:
    bool Show(const std::string& stateID) override;
};

// Activates and deactivates the objects that are listed for the current state. Other objects aren't changed.
class MultiStateStageObjectActiveBehaviour : public AMultiStateBehaviour {
public:
    struct Target {
        Engine::Ref<Engine::StageObject> object;
        bool isActive = true;

        static void Describe(Engine::TypeBuilder<Target>& type);
    };
    struct StageObjectActiveItem {
        std::string StateID;
        std::vector<Target> Targets;

        static void Describe(Engine::TypeBuilder<StageObjectActiveItem>& type);
    };
    static void Describe(Engine::TypeBuilder<MultiStateStageObjectActiveBehaviour>& type);
    std::vector<std::string> GetAvailableStates() const override;

    std::vector<StageObjectActiveItem> StatePresets;

protected:
    bool Show(const std::string& stateID) override;
};

}  // namespace Orvo::StateControls

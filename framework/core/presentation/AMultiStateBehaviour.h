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

// Base of components that store an item for each state. The item's StateID is the name of the state.
template <class Item>
class AMultiStateItemsBehaviour : public AMultiStateBehaviour {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<AMultiStateBehaviour>();
        type.Field("states", &Kind::StatePresets).FormerName("statePresets").Needed();
    }
    std::vector<std::string> GetAvailableStates() const override {
        std::vector<std::string> ids;
        for (const Item& item : StatePresets) ids.push_back(item.StateID);
        return ids;
    }

    std::vector<Item> StatePresets;
};

// Applies a set of property values for each state.
class MultiStatePresetBehaviour : public AMultiStateItemsBehaviour<StatePreset> {
    bool Show(const std::string& stateID) override;
};

struct StageObjectItem {
    static void Describe(Engine::TypeBuilder<StageObjectItem>& type);

    std::string StateID;
    std::vector<Engine::Ref<Engine::StageObject>> Targets;
};
// Activates the objects of the current state and deactivates those of all others.
class MultiStateStageObjectBehaviour : public AMultiStateItemsBehaviour<StageObjectItem> {
    bool Show(const std::string& stateID) override;
};

struct StageObjectActiveItem {
    struct Target {
        static void Describe(Engine::TypeBuilder<Target>& type);

        Engine::Ref<Engine::StageObject> object;
        bool isActive = true;
    };
    static void Describe(Engine::TypeBuilder<StageObjectActiveItem>& type);

    std::string StateID;
    std::vector<Target> Targets;
};
// Activates and deactivates the objects that are listed for the current state. Other objects aren't changed.
class MultiStateStageObjectActiveBehaviour : public AMultiStateItemsBehaviour<StageObjectActiveItem> {
    bool Show(const std::string& stateID) override;
};

}  // namespace Orvo::StateControls

#pragma once

#include "framework/core/presentation/AStateValuePreset.h"

namespace Orvo::StateControls {

class AToggleableBehaviour;

using StateValuePresets = std::vector<std::unique_ptr<IStateValuePreset>>;

// Returns a message to designers if the target lacks one of the properties, otherwise an empty string.
std::string FindMisfit(Engine::Object* target, const StateValuePresets& values);

class IStatePreset {
public:
    virtual ~IStatePreset() = default;
    virtual void Apply() = 0;
};

// Property values for one object or component.
class ObjectStatePreset : public IStatePreset {
public:
    static void Describe(Engine::TypeBuilder<ObjectStatePreset>& type);

    ObjectStatePreset() = default;
    explicit ObjectStatePreset(Engine::Object* target, StateValuePresets valuePresets = {}) : Target(target), ValuePresets(std::move(valuePresets)) {}
    void Apply() override;

    Engine::Ref<Engine::Object> Target;
    StateValuePresets ValuePresets;
};

// Property values for several objects in one state. Objects that aren't listed keep their last values.
class BaseStatePreset : public IStatePreset {
public:
    static void Describe(Engine::TypeBuilder<BaseStatePreset>& type);
    void Apply() override;

    std::vector<std::unique_ptr<ObjectStatePreset>> ObjectPresets;
};

class StatePreset : public BaseStatePreset {
public:
    static void Describe(Engine::TypeBuilder<StatePreset>& type);

    StatePreset() = default;
    explicit StatePreset(std::string stateID) : StateID(std::move(stateID)) {}

    std::string StateID;
};

// The type of presets that are fields of other components. They need no StateID.
using StatePresetField = BaseStatePreset;

class StatePresetBehaviour : public Engine::Component, public IStatePreset {
public:
    static void Describe(Engine::TypeBuilder<StatePresetBehaviour>& type);
    void Apply() override { Preset.Apply(); }

    StatePreset Preset;
};

enum class StateBehaviour { None = 0, Activate = 1, Deactivate = 2, ToggleOn = 3, ToggleOff = 4, AnimateState = 5 };

struct StateAction {
    static void Describe(Engine::TypeBuilder<StateAction>& type);
    void Apply() const;

    StateBehaviour Behaviour = StateBehaviour::None;
    Engine::Ref<Engine::StageObject> TargetObject;
    Engine::Ref<AToggleableBehaviour> TargetToggle;
    Engine::Ref<Engine::Animator> TargetAnimator;
    std::string AnimationState;
};

}  // namespace Orvo::StateControls

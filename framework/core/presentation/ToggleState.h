#pragma once

#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/StatePreset.h"

namespace Orvo::StateControls {

// Switches one object between two sets of property values, one for on and one for off.
class ObjectToggleStatePreset : public IToggleable {
public:
    static void Describe(Engine::TypeBuilder<ObjectToggleStatePreset>& type);

    ObjectToggleStatePreset() = default;
    explicit ObjectToggleStatePreset(Engine::Object* target) : Target(target) {}

    bool State() const override { return _state; }
    void SetState(bool state, bool immediate = false) override;
    void UpdateState();

    Engine::Ref<Engine::Object> Target;
    StateValuePresets OnStateValuePresets;
    StateValuePresets OffStateValuePresets;

private:
    bool _state = false;
};

class ToggleObjectState : public Engine::Component, public IToggleable {
public:
    static void Describe(Engine::TypeBuilder<ToggleObjectState>& type);
    bool State() const override { return Preset.State(); }
    void SetState(bool state, bool immediate = false) override { Preset.SetState(state, immediate); }

    ObjectToggleStatePreset Preset;
};

// Switches several objects between two sets of property values, one for on and one for off.
class ToggleState : public AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleState>& type);
    void UpdateState(bool immediate) override;

    std::vector<std::unique_ptr<ObjectToggleStatePreset>> ObjectPresets;
};

}  // namespace Orvo::StateControls

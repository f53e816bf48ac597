/*
 * Switches objects between an on and an off list of property values. ToggleState passes its state
 * to each of its object presets, and each preset remembers it and applies the matching list to its
 * target. Values are set at once, without a transition.
 */
#include "framework/core/presentation/ToggleState.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::StateControls {

void ObjectToggleStatePreset::Describe(Engine::TypeBuilder<ObjectToggleStatePreset>& type) {
    type.Field<&ObjectToggleStatePreset::Target>().Needed();
    type.Field("on", &ObjectToggleStatePreset::OnStateValuePresets).FormerName("onStateValuePresets");
    type.Field("off", &ObjectToggleStatePreset::OffStateValuePresets).FormerName("offStateValuePresets");
    // The state is part of the data, but loading it applies nothing. The target changes only when
    // SetState or UpdateState is called.
    type.Field<&ObjectToggleStatePreset::_state>();
    type.Check([](const ObjectToggleStatePreset& preset) {
        // The off values are checked only if the on values fit, so one mistake is reported at a
        // time.
        std::string mistake = FindMisfit(preset.Target.Get(), preset.OnStateValuePresets);
        return mistake.empty() ? FindMisfit(preset.Target.Get(), preset.OffStateValuePresets) : mistake;
    });
}

// Doesn't compare with the old state, so setting the same state again restores values that other
// code has changed.
void ObjectToggleStatePreset::SetState(bool state, bool) {
    _state = state;
    UpdateState();
}

void ObjectToggleStatePreset::UpdateState() {
    // The list is chosen once, so a value that changes the state while it is applied doesn't mix
    // both lists in this loop.
    const StateValuePresets& presets = _state ? OnStateValuePresets : OffStateValuePresets;
    for (std::size_t i = 0; i < presets.size() && Target; ++i) {
        if (presets[i]) presets[i]->ApplyTo(Target.Get());
        else Debug::LogError(fmt::format("[ObjectToggleStatePreset] Value preset in '{}' at index {} is null!", Target->Name(), i), Target.Get());
    }
}

void ToggleObjectState::Describe(Engine::TypeBuilder<ToggleObjectState>& type) {
    type.Field<&ToggleObjectState::Preset>().FormerName("objectToggleStatePreset");
}

void ToggleState::Describe(Engine::TypeBuilder<ToggleState>& type) {
    type.Base<AToggleableBehaviour>();
    type.Field("objects", &ToggleState::ObjectPresets).FormerName("objectToggleStatePreset");
}

void ToggleState::UpdateState(bool immediate) {
    for (const auto& preset : ObjectPresets) {
        if (preset) preset->SetState(State(), immediate);
    }
}

}  // namespace Orvo::StateControls

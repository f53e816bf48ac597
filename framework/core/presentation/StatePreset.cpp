/*
 * Applies stored property values to objects when a state is entered. A state preset holds object
 * presets, and each of these passes its target to its value presets in list order, so a later
 * value wins over an earlier one for the same property. StateAction is a smaller alternative that
 * does a single thing to a single target. Missing presets are logged and skipped, and the rest
 * still apply.
 */
#include "framework/core/presentation/StatePreset.h"

#include "engine/animation/Animator.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"

namespace Orvo::StateControls {

std::string FindMisfit(Engine::Object* target, const StateValuePresets& values) {
    for (const auto& value : values) {
        // An unset target or value is not a misfit, so the check passes for them. Only the first
        // real misfit is reported.
        if (!target || !value || value->IsValidFor(target)) continue;
        return fmt::format("The target is no {}, which {} needs.", Engine::Type::NameOf(value->TargetType().Info()), Engine::Type::NameOf(*value));
    }
    return "";
}

void ObjectStatePreset::Describe(Engine::TypeBuilder<ObjectStatePreset>& type) {
    type.Field<&ObjectStatePreset::Target>().Needed();
    type.Field("values", &ObjectStatePreset::ValuePresets).FormerName("valuePresets");
    type.Check([](const ObjectStatePreset& preset) { return FindMisfit(preset.Target.Get(), preset.ValuePresets); });
}

void ObjectStatePreset::Apply() {
    for (const auto& preset : ValuePresets) {
        // Checked again before each value, because applying the previous one can run other code
        // that ends the target.
        if (!Target) return;
        if (preset) preset->ApplyTo(Target.Get());
        else Debug::LogError(fmt::format("Name: {}, Value preset is null!", Target->Name()), Target.Get());
    }
}

void BaseStatePreset::Describe(Engine::TypeBuilder<BaseStatePreset>& type) {
    type.Field("objects", &BaseStatePreset::ObjectPresets).FormerName("objectPresets");
}

void BaseStatePreset::Apply() {
    for (const auto& preset : ObjectPresets) {
        if (preset) preset->Apply();
        else Debug::LogError("Object preset is null!");
    }
}

void StatePreset::Describe(Engine::TypeBuilder<StatePreset>& type) {
    type.Field("state", &StatePreset::StateID).FormerName("stateID");
    type.Base<BaseStatePreset>();
}

void StatePresetBehaviour::Describe(Engine::TypeBuilder<StatePresetBehaviour>& type) {
    type.Field<&StatePresetBehaviour::Preset>().FormerName("statePreset");
}

void StateAction::Describe(Engine::TypeBuilder<StateAction>& type) {
    using Self = StateAction;
    type.Field<&Self::Behaviour>();
    type.Field("object", &Self::TargetObject).FormerName("targetObject");
    type.Field("toggle", &Self::TargetToggle).FormerName("targetToggle");
    type.Field("animator", &Self::TargetAnimator).FormerName("targetAnimator");
    type.Field<&Self::AnimationState>();
}

// Behaviour decides which target is used, and the other fields are ignored. If that target is
// unset, nothing happens.
void StateAction::Apply() const {
    switch (Behaviour) {
        case StateBehaviour::None: return;
        case StateBehaviour::Activate:
        case StateBehaviour::Deactivate:
            if (TargetObject) TargetObject->SetActive(Behaviour == StateBehaviour::Activate);
            return;
        case StateBehaviour::ToggleOn:
        case StateBehaviour::ToggleOff:
            if (TargetToggle) TargetToggle->SetState(Behaviour == StateBehaviour::ToggleOn);
            return;
        case StateBehaviour::AnimateState:
            if (TargetAnimator) TargetAnimator->Play(AnimationState);
            return;
    }
    // Each named value returns above, so only a number outside the enum gets here, for example 6
    // read from data.
    throw std::out_of_range(fmt::format("Unknown StateBehaviour {}", static_cast<int>(Behaviour)));
}

}  // namespace Orvo::StateControls

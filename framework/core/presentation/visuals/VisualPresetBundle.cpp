/*
 * Stores a bundle's presets and hands them out for display. AddPresets sorts after each addition,
 * EnumeratePresets keeps the stored order, and a bundle with Definitions puts the shared presets
 * ahead of its own. The returned lists hold plain pointers to presets that the bundles still own.
 */
#include "framework/core/presentation/visuals/VisualPresetBundle.h"

#include "engine/types/Type.h"
#include "framework/core/json/JsonUtils.h"

namespace Orvo::VisualPresets {

void VisualPresetBundle::Describe(Engine::TypeBuilder<VisualPresetBundle>& type) { type.Both<&VisualPresetBundle::_presets>(); }

// The presets are only known by their interface here, so each is copied through JSON. Empty
// entries are dropped.
VisualPresetBundle::VisualPresetBundle(const VisualPresetBundle& other) {
    for (const auto& preset : other._presets) {
        if (preset) _presets.push_back(Utils::JsonUtils::JsonCopy(*preset));
    }
}

// The parameter is already a separate bundle, so a copy that throws leaves this one unchanged.
VisualPresetBundle& VisualPresetBundle::operator=(VisualPresetBundle other) {
    _presets.swap(other._presets);
    return *this;
}

void VisualPresetBundle::AddPresets(Presets presets) {
    for (auto& preset : presets) {
        if (preset) _presets.push_back(std::move(preset));
    }
    // Stable, so presets with equal numbers stay in the order they were added: a second 20 added
    // to 9, 20, 50 lands after the first.
    std::ranges::stable_sort(_presets, {}, [](const auto& preset) { return preset ? preset->SortOrder() : 0; });
}

std::vector<const IVisualPreset*> VisualPresetBundle::EnumeratePresets() const {
    std::vector<const IVisualPreset*> presets;
    for (const auto& preset : _presets) {
        if (preset) presets.push_back(preset.get());
    }
    return presets;
}

bool VisualPresetBundle::TrySet(ABaseVisualID* visualID, const VisualValue& value) {
    return std::ranges::any_of(_presets, [&](const auto& preset) { return preset && preset->TrySet(visualID, value); });
}

void VisualPresetDefinedBundle::Describe(Engine::TypeBuilder<VisualPresetDefinedBundle>& type) {
    type.Base<VisualPresetBundle>();
    type.Both<&VisualPresetDefinedBundle::Definitions>();
}

std::vector<const IVisualPreset*> VisualPresetDefinedBundle::EnumeratePresets() const {
    std::vector<const IVisualPreset*> presets;
    for (const auto& definition : Definitions) {
        if (!definition) continue;
        for (const IVisualPreset* preset : definition->Bundle.EnumeratePresets()) presets.push_back(preset);
    }
    // Own presets come last so that their values replace shared ones for the same ID. The two
    // groups aren't sorted together: a shared 50 still precedes an own 9.
    for (const IVisualPreset* preset : VisualPresetBundle::EnumeratePresets()) presets.push_back(preset);
    return presets;
}

void VisualPresetDefinition::Describe(Engine::TypeBuilder<VisualPresetDefinition>& type) {
    type.Base<Saving::SavedDefinition>();
    type.Field<&VisualPresetDefinition::Bundle>();
}

}  // namespace Orvo::VisualPresets

#pragma once

#include "framework/core/presentation/visuals/AVisualPreset.h"

namespace Orvo::VisualPresets {

class VisualPresetDefinition;

// The visual properties of one thing in the game, as presets of several kinds. Copying a bundle copies its presets.
//
//     const auto* tower = tier.Visuals().TryGetPreset<PrefabVisualPreset>();
//     const std::string* name = visuals.TryGetValueByUniqueID<StringVisualPreset>("DamageTypeString");
class VisualPresetBundle {
public:
    using Presets = std::vector<std::unique_ptr<IVisualPreset>>;

    static void Describe(Engine::TypeBuilder<VisualPresetBundle>& type);

    VisualPresetBundle() = default;
    VisualPresetBundle(const VisualPresetBundle& other);
    VisualPresetBundle(VisualPresetBundle&&) = default;
    VisualPresetBundle& operator=(VisualPresetBundle other);
    virtual ~VisualPresetBundle() = default;

    void AddPresets(Presets presets);
    void AddPresets(const VisualPresetBundle& other) { AddPresets(VisualPresetBundle(other)._presets); }
    template <class TPreset>
    TPreset& AddPreset() {
        Presets presets;
        auto& added = static_cast<TPreset&>(*presets.emplace_back(std::make_unique<TPreset>()));
        AddPresets(std::move(presets));
        return added;
    }

    // Returns the presets that displays show, in the order in which they are applied.
    virtual std::vector<const IVisualPreset*> EnumeratePresets() const;

    // The following functions only search the bundle's own presets, not shared definitions.
    template <class TPreset>
    TPreset* TryGetPreset() const {
        for (const auto& preset : _presets) {
            if (auto* fitting = Engine::As<TPreset>(preset.get())) return fitting;
        }
        return nullptr;
    }
    template <class TPreset>
    const typename TPreset::Value* TryGetValueByUniqueID(std::string_view uniqueID) const {
        for (const auto& preset : _presets) {
            auto* fitting = Engine::As<TPreset>(preset.get());
            if (const auto* value = fitting ? fitting->Find(uniqueID) : nullptr) return value;
        }
        return nullptr;
    }
    // Sets the value in the first preset that accepts it.
    template <class T>
    bool TrySet(ABaseVisualID* visualID, const T& value) {
        return TrySet(visualID, VisualValue(value));
    }
    bool TrySet(ABaseVisualID* visualID, const VisualValue& value);

private:
    Presets _presets;
};

// A bundle that also shows the presets of shared definitions.
class VisualPresetDefinedBundle : public VisualPresetBundle {
public:
    static void Describe(Engine::TypeBuilder<VisualPresetDefinedBundle>& type);
    std::vector<const IVisualPreset*> EnumeratePresets() const override;

    std::vector<Engine::Ref<VisualPresetDefinition>> Definitions;
};

// A data sheet with a bundle of visual presets, so that several objects of the game can use the same look.
class VisualPresetDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<VisualPresetDefinition>& type);

    VisualPresetBundle Bundle;  // the images, colours and texts
};

}  // namespace Orvo::VisualPresets

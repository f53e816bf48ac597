#pragma once

#include "framework/core/presentation/visuals/AVisualPreset.h"

namespace Orvo::VisualPresets {

class VisualPresetDefinition;

// How one thing of the game looks: presets of several kinds. A copy is independent of its original.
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
        Presets one;
        auto& added = static_cast<TPreset&>(*one.emplace_back(std::make_unique<TPreset>()));
        AddPresets(std::move(one));
        return added;
    }

    // What displays show, in this order.
    virtual std::vector<const IVisualPreset*> EnumeratePresets() const;

    // These look at the bundle's own presets only.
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
    // Goes to the first preset that takes it.
    template <class T>
    bool TrySet(ABaseVisualID* visualID, const T& value) {
        return TrySet(visualID, VisualValue(value));
    }
    bool TrySet(ABaseVisualID* visualID, const VisualValue& value);

private:
    Presets _presets;
};

// One that also shows what several things have in common.
class VisualPresetDefinedBundle : public VisualPresetBundle {
public:
    static void Describe(Engine::TypeBuilder<VisualPresetDefinedBundle>& type);
    std::vector<const IVisualPreset*> EnumeratePresets() const override;

    std::vector<Engine::Ref<VisualPresetDefinition>> Definitions;
};

// A bundle that several things share.
class VisualPresetDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<VisualPresetDefinition>& type);

    VisualPresetBundle Bundle;
};

}  // namespace Orvo::VisualPresets

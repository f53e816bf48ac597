#pragma once

#include "framework/core/definitions/SavedDefinition.h"

namespace Orvo::VisualPresets {

// Names a place in the look of things, such as "tier icon". Presets give it a value, and switchers show that value.
class ABaseVisualID : public Saving::SavedDefinition {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<Saving::SavedDefinition>();
    }
};

// The kind says which presets and switchers may use it.
class ColorVisualID : public ABaseVisualID {};
class GradientVisualID : public ABaseVisualID {};
class MaterialVisualID : public ABaseVisualID {};
class PrefabVisualID : public ABaseVisualID {};
class SpriteNameVisualID : public ABaseVisualID {};
class SpriteSheetVisualID : public ABaseVisualID {};
class SpriteVisualID : public ABaseVisualID {};
class StringVisualID : public ABaseVisualID {};

// Fills a parameter of a localised text.
class LocalizedParamVisualID : public ABaseVisualID {
public:
    static void Describe(Engine::TypeBuilder<LocalizedParamVisualID>& type);
    const std::string& ParamKey() const { return _paramKey; }
    void SetParamKey(std::string key) { _paramKey = std::move(key); }

private:
    std::string _paramKey;
};

}  // namespace Orvo::VisualPresets

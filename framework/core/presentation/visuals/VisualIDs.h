#pragma once

#include "framework/core/definitions/SavedDefinition.h"

namespace Orvo::VisualPresets {

// Identifies one visual property, such as "tier icon". Presets assign a value to it, and switchers show that value.
class ABaseVisualID : public Saving::SavedDefinition {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<Saving::SavedDefinition>();
    }
};

// The class of an ID determines which presets and switchers can use it.
class ColorVisualID : public ABaseVisualID {};
class GradientVisualID : public ABaseVisualID {};
class MaterialVisualID : public ABaseVisualID {};
class PrefabVisualID : public ABaseVisualID {};
class SpriteNameVisualID : public ABaseVisualID {};
class SpriteSheetVisualID : public ABaseVisualID {};
class SpriteVisualID : public ABaseVisualID {};
class StringVisualID : public ABaseVisualID {};

// Sets a parameter of a localized text.
class LocalizedParamVisualID : public ABaseVisualID {
public:
    static void Describe(Engine::TypeBuilder<LocalizedParamVisualID>& type);
    const std::string& ParamKey() const { return _paramKey; }

private:
    std::string _paramKey;
};

}  // namespace Orvo::VisualPresets

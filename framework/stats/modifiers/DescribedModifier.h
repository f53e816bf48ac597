#pragma once

#include "engine/types/Type.h"
#include "framework/stats/modifiers/ModifierTemplates.h"

namespace Orvo::Modifiers {

// Registers a modifier and its templates for use in content, such as "FloatLevelableModifierTemplate<DamageModifier>":
//
//     static const DescribedModifier<DamageModifier> damage;
template <class TModifier>
struct DescribedModifier : Engine::Described<TModifier> {
    DescribedModifier() {
        if constexpr (std::is_base_of_v<AFloatValueModifier, TModifier>) {
            Engine::Described<FloatSimpleModifierTemplate<TModifier>>();
            Engine::Described<FloatLevelableModifierTemplate<TModifier>>();
        } else if constexpr (std::is_base_of_v<AIntValueModifier, TModifier>) {
            Engine::Described<IntSimpleModifierTemplate<TModifier>>();
            Engine::Described<IntLevelableModifierTemplate<TModifier>>();
        }
    }
};

}  // namespace Orvo::Modifiers

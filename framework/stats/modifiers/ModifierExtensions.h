#pragma once

#include <span>

#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/modifiers/IModifierReceiver.h"

namespace Orvo::Modifiers {

// Apply modifiers to the stats of a receiver, or remove them again. Null entries in the list are skipped.
void ApplyModifiers(IModifierReceiver& receiver, std::span<const std::shared_ptr<IModifier>> modifiers);
void RemoveModifiers(IModifierReceiver& receiver, std::span<const std::shared_ptr<IModifier>> modifiers);
void RemoveModifiersWithProvider(IModifierReceiver& receiver, const Engine::Ref<IModifierProvider>& provider);

}  // namespace Orvo::Modifiers

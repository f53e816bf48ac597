/*
 * Applies or removes a list of modifiers on one receiver, withdraws whatever one provider gave it,
 * and keeps the receiver's list of filter strings free of duplicates.
 */
#include "framework/stats/modifiers/ModifierExtensions.h"

#include "framework/stats/modifiers/ModifiableVariable.h"

namespace Orvo::Modifiers {

void ApplyModifiers(IModifierReceiver& receiver, std::span<const std::shared_ptr<IModifier>> modifiers) {
    for (const auto& modifier : modifiers) {
        if (modifier) modifier->TryApplyTo(receiver);
    }
}

void RemoveModifiers(IModifierReceiver& receiver, std::span<const std::shared_ptr<IModifier>> modifiers) {
    for (const auto& modifier : modifiers) {
        if (modifier) modifier->TryRemoveFrom(receiver);
    }
}

// Searches the receiver's variables by provider instead of taking a modifier list, so the caller
// doesn't need to know which modifiers the provider had given before.
void RemoveModifiersWithProvider(IModifierReceiver& receiver, const Engine::Ref<IModifierProvider>& provider) {
    for (AModifiableVariable* variable : receiver.GetAllModifiableVariables()) variable->RemoveModifiersFrom(provider);
}

// The list works as a set: adding a string twice stores it once, so that one RemoveModifierFilter
// call, which erases just the first match, is enough.
void IModifierReceiverFilter::AddModifierFilter(std::string filter) {
    if (!HasModifierFilter(filter)) ModifierFiltersList().push_back(std::move(filter));
}

void IModifierReceiverFilter::RemoveModifierFilter(std::string_view filter) {
    std::vector<std::string>& filters = ModifierFiltersList();
    auto found = std::find(filters.begin(), filters.end(), filter);
    if (found != filters.end()) filters.erase(found);
}

bool IModifierReceiverFilter::HasModifierFilter(std::string_view filter) {
    const std::vector<std::string>& filters = ModifierFiltersList();
    return std::find(filters.begin(), filters.end(), filter) != filters.end();
}

}  // namespace Orvo::Modifiers

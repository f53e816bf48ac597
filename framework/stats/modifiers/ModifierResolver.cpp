/*
 * Keeps one merged list of the modifiers of its providers and brings the stats of its receivers in
 * line with it. A change on the provider side rebuilds the merged list, drops the selections
 * cached per class, replaces the records in the receivers as one batch and then announces the
 * update. A change on the receiver side skips the rebuild and uses the cached selection for the
 * receiver's class. The list of providers must be changed before the replacement starts, because
 * the rebuild reads it.
 */
#include "framework/stats/modifiers/ModifierResolver.h"

#include "engine/Log.h"
#include "framework/stats/modifiers/ModifiableVariable.h"
#include "framework/stats/modifiers/ModifierExtensions.h"

namespace Orvo::Modifiers {

ModifierResolver::~ModifierResolver() {
    // Stops listening first, so that a provider that changes during the cleanup can't apply its
    // modifiers again.
    for (const Provider& provider : _providers) {
        if (provider) StopListening(*provider);
    }
    Engine::Guarded("Removing modifiers", [this] {
        AModifiableVariable::ChangeTogether([this] {
            for (const Receiver& receiver : std::vector(_receivers.values_container())) {
                for (const Provider& provider : _providers) {
                    if (receiver) RemoveModifiersWithProvider(*receiver, provider);
                }
                if (receiver) RemoveCurrentFrom(*receiver);
            }
        });
    });
}

ModifierResolver::SupportedModifiers ModifierResolver::SupportedBy(IModifierReceiver& receiver) {
    // The key is the dynamic class of the receiver, so IsVariableOwner has to give the same answer
    // for all instances of a class. An empty selection is cached too.
    SupportedModifiers& cached = _supportedModifiers[typeid(receiver)];
    if (cached) return cached;
    ModifierList supported;
    for (const auto& modifier : _currentModifiers) {
        if (modifier && modifier->IsVariableOwner(receiver)) supported.push_back(modifier);
    }
    return cached = SupportedModifiers::Make(std::move(supported));
}

void ModifierResolver::AddReceiver(IModifierReceiver& receiver) {
    // A receiver that is already known must stop here, or its modifiers would be applied a second
    // time.
    if (!_receivers.insert(&receiver).second) return;
    AModifiableVariable::ChangeTogether([&] {
        for (const auto& modifier : *SupportedBy(receiver)) modifier->TryApplyTo(receiver);
    });
}

void ModifierResolver::RemoveReceiver(IModifierReceiver& receiver) {
    if (_receivers.unordered_erase(&receiver) == 0) return;
    AModifiableVariable::ChangeTogether([&] { RemoveCurrentFrom(receiver); });
}

void ModifierResolver::ClearReceivers() {
    // Empties the member before the stats change, so that listeners already see a resolver without
    // receivers.
    Receivers receivers = std::exchange(_receivers, {});
    AModifiableVariable::ChangeTogether([&] {
        for (const Receiver& receiver : receivers) {
            if (receiver) RemoveCurrentFrom(*receiver);
        }
    });
}

void ModifierResolver::RemoveCurrentFrom(IModifierReceiver& receiver) {
    for (const auto& modifier : *SupportedBy(receiver)) modifier->TryRemoveFrom(receiver);
}

void ModifierResolver::AddProvider(IModifierProvider* provider) {
    if (!provider || std::find(_providers.begin(), _providers.end(), provider) != _providers.end()) return;
    _providers.emplace_back(provider);
    provider->ModifiersUpdatedSignal().AddListener({this, &ModifierResolver::OnProviderUpdated});
    // No provider is passed for removal, as a new one has no records in the receivers yet.
    ReplaceModifiers({}, provider->GetCurrentModifiers());
}

void ModifierResolver::StopListening(IModifierProvider& provider) {
    provider.ModifiersUpdatedSignal().RemoveListener({this, &ModifierResolver::OnProviderUpdated});
}

void ModifierResolver::RemoveProvider(IModifierProvider* provider) {
    auto found = std::find(_providers.begin(), _providers.end(), provider);
    if (!provider || found == _providers.end()) return;
    // Must come before ReplaceModifiers, or the rebuilt list would still contain the modifiers of
    // this provider.
    _providers.erase(found);
    StopListening(*provider);
    ReplaceModifiers({provider}, {});
}

void ModifierResolver::ClearProviders() {
    std::vector<Provider> providers = std::exchange(_providers, {});
    for (const Provider& provider : providers) {
        if (provider) StopListening(*provider);
    }
    ReplaceModifiers(providers, {});
}

void ModifierResolver::ReplaceModifiers(const std::vector<Provider>& providers, const ModifierList& newModifiers) {
    // Listeners that run at the end of the batch may destroy this resolver. The id is a local
    // copy, so it can still be asked afterwards whether the signal exists.
    Engine::ObjectId self = Id();
    RefreshCurrentModifiers();
    AModifiableVariable::ChangeTogether([&] {
        // Works on a copy, because ended receivers are erased on the way, and unordered_erase
        // moves the last element into the gap.
        for (const Receiver& receiver : std::vector(_receivers.values_container())) {
            if (!receiver) {
                _receivers.unordered_erase(receiver);
                continue;
            }
            for (const Provider& provider : providers) RemoveModifiersWithProvider(*receiver, provider);
            ApplyModifiers(*receiver, newModifiers);
        }
    });
    if (!self.HasEnded()) _modifiersUpdated.Dispatch();
}

void ModifierResolver::RefreshCurrentModifiers() {
    ModifierList modifiers;
    // Asks the providers through a copy of the list and collects into a local one, so the members
    // stay unchanged until the new list is complete.
    for (const Provider& provider : std::vector(_providers)) {
        if (!provider) continue;
        ModifierList provided = provider->GetCurrentModifiers();
        modifiers.insert(modifiers.end(), provided.begin(), provided.end());
    }
    _currentModifiers = std::move(modifiers);
    // The cached selections were made from the old list, so they are rebuilt when a receiver next
    // needs them.
    _supportedModifiers.clear();
}

}  // namespace Orvo::Modifiers

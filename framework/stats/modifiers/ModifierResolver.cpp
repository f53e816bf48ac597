#include "framework/stats/modifiers/ModifierResolver.h"

#include "framework/stats/modifiers/ModifierExtensions.h"

namespace Orvo::Modifiers {

ModifierResolver::~ModifierResolver() {
    for (const auto& provider : _providers) RemoveFromAll(provider);
    ClearReceivers();
}

ModifierResolver::Receivers::iterator ModifierResolver::Find(IModifierReceiver& receiver) {
    return std::find(_receivers.begin(), _receivers.end(), &receiver);
}

const std::vector<IModifier*>& ModifierResolver::Fitting(IModifierReceiver& receiver) {
    auto [entry, isNew] = _fitting.try_emplace(typeid(receiver));
    if (isNew) {
        for (const auto& modifier : _currentModifiers) {
            if (modifier && modifier->IsVariableOwner(receiver)) entry->second.push_back(modifier.get());
        }
    }
    return entry->second;
}

void ModifierResolver::AddReceiver(IModifierReceiver& receiver) {
    if (Find(receiver) != _receivers.end()) return;
    for (IModifier* modifier : Fitting(receiver)) modifier->TryApplyTo(receiver);
    _receivers.emplace_back(&receiver);
}

void ModifierResolver::RemoveReceiver(IModifierReceiver& receiver) {
    auto known = Find(receiver);
    if (known == _receivers.end()) return;
    for (IModifier* modifier : Fitting(receiver)) modifier->TryRemoveFrom(receiver);
    _receivers.erase(known);
}

void ModifierResolver::ClearReceivers() {
    for (const auto& receiver : _receivers) {
        if (!receiver) continue;
        for (IModifier* modifier : Fitting(*receiver)) modifier->TryRemoveFrom(*receiver);
    }
    _receivers.clear();
}

void ModifierResolver::AddProvider(IModifierProvider* provider) {
    if (!provider || std::find(_providers.begin(), _providers.end(), provider) != _providers.end()) return;
    _providers.emplace_back(provider);
    provider->ModifiersUpdatedSignal().AddListener({this, &ModifierResolver::OnProviderUpdated});
    ApplyToAll(*provider);
    RefreshCurrentModifiers();
}

void ModifierResolver::RemoveProvider(IModifierProvider* provider) {
    auto known = std::find(_providers.begin(), _providers.end(), provider);
    if (!provider || known == _providers.end()) return;
    _providers.erase(known);
    provider->ModifiersUpdatedSignal().RemoveListener({this, &ModifierResolver::OnProviderUpdated});
    RemoveFromAll(provider);
    RefreshCurrentModifiers();
}

void ModifierResolver::ClearProviders() {
    for (const auto& provider : _providers) {
        if (provider) provider->ModifiersUpdatedSignal().RemoveListener({this, &ModifierResolver::OnProviderUpdated});
        RemoveFromAll(provider);
    }
    _providers.clear();
    RefreshCurrentModifiers();
}

void ModifierResolver::OnProviderUpdated(IModifierProvider& provider) {
    RemoveFromAll(&provider);
    ApplyToAll(provider);
    RefreshCurrentModifiers();
}

void ModifierResolver::ApplyToAll(IModifierProvider& provider) {
    ModifierList modifiers = provider.GetCurrentModifiers();
    for (const auto& receiver : _receivers) {
        if (receiver) ApplyModifiers(*receiver, modifiers);
    }
}

void ModifierResolver::RemoveFromAll(const Engine::Ref<IModifierProvider>& provider) {
    for (const auto& receiver : _receivers) {
        if (receiver) RemoveModifiersWithProvider(*receiver, provider);
    }
}

void ModifierResolver::RefreshCurrentModifiers() {
    _fitting.clear();
    _currentModifiers.clear();
    for (const auto& provider : _providers) {
        if (!provider) continue;
        ModifierList modifiers = provider->GetCurrentModifiers();
        _currentModifiers.insert(_currentModifiers.end(), modifiers.begin(), modifiers.end());
    }
    _modifiersUpdated.Dispatch();
}

}  // namespace Orvo::Modifiers

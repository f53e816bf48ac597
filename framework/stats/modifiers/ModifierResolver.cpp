#include "framework/stats/modifiers/ModifierResolver.h"

#include "engine/Log.h"
#include "framework/stats/modifiers/ModifiableVariable.h"
#include "framework/stats/modifiers/ModifierExtensions.h"

namespace Orvo::Modifiers {

ModifierResolver::~ModifierResolver() {
    for (const Provider& provider : _providers) {
        if (provider) Unfollow(*provider);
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

ModifierResolver::Fitting ModifierResolver::FittingFor(IModifierReceiver& receiver) {
    Fitting& cached = _fitting[typeid(receiver)];
    if (cached) return cached;
    ModifierList fitting;
    for (const auto& modifier : _currentModifiers) {
        if (modifier && modifier->IsVariableOwner(receiver)) fitting.push_back(modifier);
    }
    return cached = Fitting::Make(std::move(fitting));
}

void ModifierResolver::AddReceiver(IModifierReceiver& receiver) {
    if (!_receivers.insert(&receiver).second) return;
    AModifiableVariable::ChangeTogether([&] {
        for (const auto& modifier : *FittingFor(receiver)) modifier->TryApplyTo(receiver);
    });
}

void ModifierResolver::RemoveReceiver(IModifierReceiver& receiver) {
    if (_receivers.unordered_erase(&receiver) == 0) return;
    AModifiableVariable::ChangeTogether([&] { RemoveCurrentFrom(receiver); });
}

void ModifierResolver::ClearReceivers() {
    Receivers receivers = std::exchange(_receivers, {});
    AModifiableVariable::ChangeTogether([&] {
        for (const Receiver& receiver : receivers) {
            if (receiver) RemoveCurrentFrom(*receiver);
        }
    });
}

void ModifierResolver::RemoveCurrentFrom(IModifierReceiver& receiver) {
    for (const auto& modifier : *FittingFor(receiver)) modifier->TryRemoveFrom(receiver);
}

void ModifierResolver::AddProvider(IModifierProvider* provider) {
    if (!provider || std::find(_providers.begin(), _providers.end(), provider) != _providers.end()) return;
    _providers.emplace_back(provider);
    provider->ModifiersUpdatedSignal().AddListener({this, &ModifierResolver::OnProviderUpdated});
    Renew({}, provider->GetCurrentModifiers());
}

void ModifierResolver::Unfollow(IModifierProvider& provider) {
    provider.ModifiersUpdatedSignal().RemoveListener({this, &ModifierResolver::OnProviderUpdated});
}

void ModifierResolver::RemoveProvider(IModifierProvider* provider) {
    auto found = std::find(_providers.begin(), _providers.end(), provider);
    if (!provider || found == _providers.end()) return;
    _providers.erase(found);
    Unfollow(*provider);
    Renew({provider}, {});
}

void ModifierResolver::ClearProviders() {
    std::vector<Provider> providers = std::exchange(_providers, {});
    for (const Provider& provider : providers) {
        if (provider) Unfollow(*provider);
    }
    Renew(providers, {});
}

void ModifierResolver::Renew(const std::vector<Provider>& providers, const ModifierList& granted) {
    Engine::ObjectId self = Id();
    RefreshCurrentModifiers();
    AModifiableVariable::ChangeTogether([&] {
        for (const Receiver& receiver : std::vector(_receivers.values_container())) {
            if (!receiver) {
                _receivers.unordered_erase(receiver);
                continue;
            }
            for (const Provider& provider : providers) RemoveModifiersWithProvider(*receiver, provider);
            ApplyModifiers(*receiver, granted);
        }
    });
    if (!self.HasEnded()) _modifiersUpdated.Dispatch();
}

void ModifierResolver::RefreshCurrentModifiers() {
    ModifierList modifiers;
    for (const Provider& provider : std::vector(_providers)) {
        if (!provider) continue;
        ModifierList granted = provider->GetCurrentModifiers();
        modifiers.insert(modifiers.end(), granted.begin(), granted.end());
    }
    _currentModifiers = std::move(modifiers);
    _fitting.clear();
}

}  // namespace Orvo::Modifiers

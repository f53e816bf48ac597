/*
 * Puts a second list, that of the account providers, next to the shared resolver, so that they can
 * be switched off together without being forgotten. While they are suppressed, a new account
 * provider is just noted in the list; it reaches the resolver when the suppression ends.
 */
#include "framework/stats/modifiers/ModifierManager.h"

#include "engine/types/Type.h"

namespace Orvo::Modifiers {

void ModifierManager::RemoveProvider(IModifierProvider* provider) {
    // Without this, the end of a suppression would add the removed provider to the resolver again.
    std::erase(_accountProviders, provider);
    _resolver.RemoveProvider(provider);
}

void ModifierManager::AddAccountProvider(IModifierProvider& provider) {
    if (std::ranges::find(_accountProviders, &provider) == _accountProviders.end()) _accountProviders.emplace_back(&provider);
    if (!_areAccountModifiersSuppressed) _resolver.AddProvider(&provider);
}

void ModifierManager::SuppressAccountModifiers(bool isSuppressed) {
    if (std::exchange(_areAccountModifiersSuppressed, isSuppressed) == isSuppressed) return;
    // Loops over a copy, because the resolver notifies listeners on each change, and these may add
    // or remove account providers.
    for (const auto& provider : std::vector(_accountProviders)) {
        if (!provider) continue;
        if (isSuppressed) _resolver.RemoveProvider(provider.Get());
        else _resolver.AddProvider(provider.Get());
    }
}

void ModifierManager::AddAccountProvider(IModifierProvider& provider, Core::Subscriptions& subscriptions) {
    // The callback can run later than this call, so the provider and the subscriptions, both
    // captured by reference, must still exist then. The manager is held as a Ref, because it may
    // end before the subscriptions do.
    subscriptions.WhenService<ModifierManager>([&](ModifierManager& manager) {
        manager.AddAccountProvider(provider);
        subscriptions.EndWith([manager = Engine::Ref(&manager), &provider] {
            if (manager) manager->RemoveProvider(&provider);
        });
    });
}

static const Engine::Described<ModifierManager> described;

}  // namespace Orvo::Modifiers

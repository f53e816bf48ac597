#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/stats/modifiers/ModifierResolver.h"

namespace Orvo::Modifiers {

// Provides the ModifierResolver that all stats of the game share.
class ModifierManager : public Core::AServiceManager<ModifierManager> {
public:
    void AddReceiver(IModifierReceiver& receiver) { _resolver.AddReceiver(receiver); }
    void RemoveReceiver(IModifierReceiver& receiver) { _resolver.RemoveReceiver(receiver); }
    void ClearReceivers() { _resolver.ClearReceivers(); }
    void AddProvider(IModifierProvider* provider) { _resolver.AddProvider(provider); }
    void RemoveProvider(IModifierProvider* provider);
    void ClearProviders() { _resolver.ClearProviders(); }

    // Adds a provider whose modifiers the player keeps from battle to battle, such as the equipment or a building.
    void AddAccountProvider(IModifierProvider& provider);
    // Adds the provider as soon as the manager is registered, and removes it when the subscriptions end.
    static void AddAccountProvider(IModifierProvider& provider, Core::Subscriptions& subscriptions);
    // Switches the modifiers of all account providers off or on again, for levels that measure the damage of towers.
    void SuppressAccountModifiers(bool isSuppressed);

    const ModifierList& CurrentModifiers() const { return _resolver.CurrentModifiers(); }
    Engine::Signal<>& ModifiersUpdated() { return _resolver.ModifiersUpdated(); }

private:
    ModifierResolver _resolver;
    std::vector<Engine::Ref<IModifierProvider>> _accountProviders;
    bool _areAccountModifiersSuppressed = false;
};

}  // namespace Orvo::Modifiers

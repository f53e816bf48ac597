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
    void RemoveProvider(IModifierProvider* provider) { _resolver.RemoveProvider(provider); }
    // Adds the provider as soon as there is a manager, and removes it when the subscriptions end.
    static void AddProvider(IModifierProvider& provider, Core::Subscriptions& until);
    void ClearProviders() { _resolver.ClearProviders(); }
    const ModifierList& CurrentModifiers() const { return _resolver.CurrentModifiers(); }
    Engine::Signal<>& ModifiersUpdated() { return _resolver.ModifiersUpdated(); }

private:
    ModifierResolver _resolver;
};

}  // namespace Orvo::Modifiers

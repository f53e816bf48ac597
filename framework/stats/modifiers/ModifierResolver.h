#pragma once

#include <tsl/ordered_set.h>

#include <typeindex>
#include <unordered_map>

#include "engine/callbacks/Held.h"
#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/modifiers/IModifierReceiver.h"

namespace Orvo::Modifiers {

// Applies the modifiers of all providers to all matching receivers, regardless of the order in which they are added. If a provider announces a
// change, its records are replaced in all receivers. Listeners of the stats are notified after all receivers are updated, so that they can safely
// change or destroy the resolver.
class ModifierResolver : public Engine::Tracked {
public:
    ModifierResolver() = default;
    ~ModifierResolver() override;

    void AddReceiver(IModifierReceiver& receiver);
    void RemoveReceiver(IModifierReceiver& receiver);
    void ClearReceivers();

    void AddProvider(IModifierProvider* provider);
    void RemoveProvider(IModifierProvider* provider);
    void ClearProviders();

    // The modifiers of all providers, in the order of the providers, as of the last change.
    const ModifierList& CurrentModifiers() const { return _currentModifiers; }
    Engine::Signal<>& ModifiersUpdated() { return _modifiersUpdated; }

private:
    using Provider = Engine::Ref<IModifierProvider>;
    using Receiver = Engine::Ref<IModifierReceiver>;
    using Receivers = tsl::ordered_set<Receiver, std::hash<Receiver>, std::equal_to<Receiver>, std::allocator<Receiver>, std::vector<Receiver>>;
    using SupportedModifiers = Engine::Held<ModifierList>;

    void OnProviderUpdated(IModifierProvider& provider) { ReplaceModifiers({&provider}, provider.GetCurrentModifiers()); }
    // Removes all modifiers of these providers from the receivers, and then applies `newModifiers`.
    void ReplaceModifiers(const std::vector<Provider>& providers, const ModifierList& newModifiers);
    void RefreshCurrentModifiers();
    void StopListening(IModifierProvider& provider);
    SupportedModifiers SupportedBy(IModifierReceiver& receiver);
    void RemoveCurrentFrom(IModifierReceiver& receiver);

    std::vector<Provider> _providers;
    Receivers _receivers;
    ModifierList _currentModifiers;
    Engine::Signal<> _modifiersUpdated;
    // Caches which of the current modifiers a class of receivers supports, so that new receivers don't check all modifiers.
    std::unordered_map<std::type_index, SupportedModifiers> _supportedModifiers;
};

}  // namespace Orvo::Modifiers

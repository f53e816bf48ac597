#pragma once

#include <tsl/ordered_set.h>

#include <typeindex>
#include <unordered_map>

#include "engine/callbacks/Held.h"
#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/modifiers/IModifierReceiver.h"

namespace Orvo::Modifiers {

// Joins providers and receivers: every modifier of every provider reaches every receiver that it fits, whichever of the
// two came first, and a provider that announces a change has its records replaced everywhere. Listeners of the stats hear of
// it when all receivers are done, so whatever these do then, such as ending the resolver, disturbs nothing.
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

    // The modifiers of all providers, one provider after another, as of the last change.
    const ModifierList& CurrentModifiers() const { return _currentModifiers; }
    Engine::Signal<>& ModifiersUpdated() { return _modifiersUpdated; }

private:
    using Provider = Engine::Ref<IModifierProvider>;
    using Receiver = Engine::Ref<IModifierReceiver>;
    using Receivers = tsl::ordered_set<Receiver, std::hash<Receiver>, std::equal_to<Receiver>, std::allocator<Receiver>, std::vector<Receiver>>;
    using Fitting = Engine::Held<ModifierList>;

    void OnProviderUpdated(IModifierProvider& provider) { Renew({&provider}, provider.GetCurrentModifiers()); }
    // Puts these in place of all that the providers have granted until now.
    void Renew(const std::vector<Provider>& providers, const ModifierList& granted);
    void RefreshCurrentModifiers();
    void Unfollow(IModifierProvider& provider);
    Fitting FittingFor(IModifierReceiver& receiver);
    void RemoveCurrentFrom(IModifierReceiver& receiver);

    std::vector<Provider> _providers;
    Receivers _receivers;
    ModifierList _currentModifiers;
    Engine::Signal<> _modifiersUpdated;
    // Which of the current modifiers a class of receivers owns a variable for, so that spawning one doesn't ask them all.
    std::unordered_map<std::type_index, Fitting> _fitting;
};

}  // namespace Orvo::Modifiers

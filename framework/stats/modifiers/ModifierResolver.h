#pragma once

#include <typeindex>
#include <unordered_map>

#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/modifiers/IModifierReceiver.h"

namespace Orvo::Modifiers {

// Joins providers and receivers: every modifier of every provider reaches every receiver that it fits, whichever of the
// two came first, and a provider that announces a change has its records replaced everywhere.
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
    using Providers = std::vector<Engine::Ref<IModifierProvider>>;
    using Receivers = std::vector<Engine::Ref<IModifierReceiver>>;

    void OnProviderUpdated(IModifierProvider& provider);
    void ApplyToAll(IModifierProvider& provider);
    void RemoveFromAll(const Engine::Ref<IModifierProvider>& provider);
    void RefreshCurrentModifiers();
    const std::vector<IModifier*>& Fitting(IModifierReceiver& receiver);
    Receivers::iterator Find(IModifierReceiver& receiver);

    Providers _providers;
    Receivers _receivers;
    ModifierList _currentModifiers;
    Engine::Signal<> _modifiersUpdated;
    // Which of the current modifiers a class of receivers owns a variable for, so that spawning one doesn't ask them all.
    std::unordered_map<std::type_index, std::vector<IModifier*>> _fitting;
};

}  // namespace Orvo::Modifiers

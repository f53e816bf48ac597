#pragma once

#include "engine/callbacks/Signal.h"

namespace Orvo::Modifiers {

class AModifier;
class IModifier;
using ModifierList = std::vector<std::shared_ptr<IModifier>>;

// A source of modifiers, such as a skill, a gem or a building.
class IModifierProvider {
public:
    virtual ~IModifierProvider() = default;

    // Returns the modifiers that are active now. Each must refer to this provider, so that its records can be removed later.
    virtual ModifierList GetCurrentModifiers() = 0;
    // Dispatch this signal with the provider itself whenever its modifiers change.
    virtual Engine::Signal<IModifierProvider&>& ModifiersUpdatedSignal() = 0;

    // Returns the provider that is used for records without a provider of their own.
    static IModifierProvider& Undefined();
};

// Provides a fixed list of modifiers.
class SimpleModifierProvider : public Engine::Tracked, public IModifierProvider {
public:
    explicit SimpleModifierProvider(ModifierList modifiers = {}) : _modifiers(std::move(modifiers)) {}
    ModifierList GetCurrentModifiers() override { return _modifiers; }
    Engine::Signal<IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdatedSignal; }

private:
    ModifierList _modifiers;
    Engine::Signal<IModifierProvider&> _modifiersUpdatedSignal;
};

}  // namespace Orvo::Modifiers

#pragma once

#include "engine/callbacks/Signal.h"

namespace Orvo::Modifiers {

class AModifier;
class IModifier;
using ModifierList = std::vector<std::shared_ptr<IModifier>>;

// A source of stat bonuses, such as a skill, a gem or a building.
class IModifierProvider {
public:
    virtual ~IModifierProvider() = default;

    // What it grants at this moment. Each carries this provider, by which its records are found again.
    virtual ModifierList GetCurrentModifiers() = 0;
    // To be dispatched, with itself, whenever that changes.
    virtual Engine::Signal<IModifierProvider&>& ModifiersUpdatedSignal() = 0;

    // Stands for whoever sets a record without a provider.
    static IModifierProvider& Undefined();
};

// Grants a fixed list.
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

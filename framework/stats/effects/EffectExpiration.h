#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "framework/core/definitions/SavedDefinition.h"

namespace Orvo::EffectSystem {

// A trigger that effects can react to. It is identified by its data asset.
class EffectTriggerDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<EffectTriggerDefinition>& type);
};
using EffectTriggers = std::vector<Engine::Ref<EffectTriggerDefinition>>;
bool Contains(const EffectTriggers& triggers, const EffectTriggerDefinition& trigger);

// Defines when an effect expires automatically.
class AEffectExpiration {
public:
    virtual ~AEffectExpiration() = default;
    virtual bool IsExpired() const = 0;
    virtual std::unique_ptr<AEffectExpiration> GetCopy() const = 0;
};

class TurnsEffectExpiration : public AEffectExpiration {
public:
    static void Describe(Engine::TypeBuilder<TurnsEffectExpiration>& type);
    explicit TurnsEffectExpiration(std::int16_t remainingTurns = 0) : RemainingTurns(remainingTurns) {}
    bool IsExpired() const override { return RemainingTurns < 1; }
    std::unique_ptr<AEffectExpiration> GetCopy() const override { return std::make_unique<TurnsEffectExpiration>(*this); }

    std::int16_t RemainingTurns;
};

class UseCountEffectExpiration : public AEffectExpiration {
public:
    static void Describe(Engine::TypeBuilder<UseCountEffectExpiration>& type);
    explicit UseCountEffectExpiration(std::int16_t remainingUses = 0) : RemainingUses(remainingUses) {}
    bool IsExpired() const override { return RemainingUses < 1; }
    std::unique_ptr<AEffectExpiration> GetCopy() const override { return std::make_unique<UseCountEffectExpiration>(*this); }

    std::int16_t RemainingUses;
};

// Expires when any of its triggers is activated.
class TriggerEffectExpiration : public AEffectExpiration {
public:
    static void Describe(Engine::TypeBuilder<TriggerEffectExpiration>& type);
    explicit TriggerEffectExpiration(EffectTriggers triggers = {}) : _triggers(std::move(triggers)) {}
    bool IsExpired() const override { return _isExpired; }
    std::unique_ptr<AEffectExpiration> GetCopy() const override { return std::make_unique<TriggerEffectExpiration>(*this); }
    // Expires the effect if the trigger is in the list. Returns true if the effect has expired now or earlier.
    bool TryExpire(const EffectTriggerDefinition& trigger);

private:
    bool _isExpired = false;
    EffectTriggers _triggers;
};

}  // namespace Orvo::EffectSystem

#pragma once

#include <any>

#include "engine/callbacks/Signal.h"
#include "framework/core/collections/PriorityList.h"
#include "framework/stats/effects/EffectExpiration.h"

namespace Orvo::EffectSystem {

// Base class for information about the source of an effect.
class AEffectOrigin {
public:
    virtual ~AEffectOrigin() = default;
    virtual std::shared_ptr<AEffectOrigin> GetCopy() const = 0;
};

// A temporary effect on an object. It ends after a number of turns or uses, when a trigger is activated, or when Expire is called. Effects with a
// higher priority are processed first.
class AEffect : public Engine::Tracked, public DataStructures::AIntPriorityItem, public std::enable_shared_from_this<AEffect> {
public:
    using Event = Engine::Signal<AEffect&>;
    using ExpirationMods = std::vector<std::unique_ptr<AEffectExpiration>>;
    static void Describe(Engine::TypeBuilder<AEffect>& type);

    int ItemPriority() const override { return _priority; }
    void SetItemPriority(int priority) { _priority = priority; }
    virtual std::shared_ptr<AEffect> GetCopy() const = 0;

    // OnEffectApplied counts one use of the effect, OnTurnIncrement one turn. Both return true if the effect has now expired. OnTriggerActivated
    // expires the effect if the trigger is one that ends it.
    bool OnEffectApplied();
    virtual bool OnTurnIncrement();
    virtual void OnTriggerActivated(const EffectTriggerDefinition& trigger, Engine::Tracked* target, const std::any& args);
    void Expire() { Raise(OnExpiredEvent); }
    void InvokeEventChanged() { Raise(OnEffectChanged); }
    // Removes the effect from all containers, and removes all its listeners.
    virtual void Dispose();

    Event OnExpiredEvent;
    Event OnEffectChanged;
    Event OnDisposeEvent;

    void SetExpirationMods(ExpirationMods mods) { _expirationMods = std::move(mods); }
    // Returns the first expiration of type T, or null.
    template <class T>
    T* TryGetExpirationMod() const {
        for (const auto& mod : _expirationMods) {
            if (T* found = Engine::As<T>(mod.get())) return found;
        }
        return nullptr;
    }
    template <class T>
    T* TryGetEffectOrigin() const {
        return Engine::As<T>(_effectOrigin.get());
    }
    void SetEffectOrigin(std::shared_ptr<AEffectOrigin> origin);

protected:
    virtual void CopyValuesTo(AEffect& target) const;

private:
    void Raise(Event& event);
    template <class Mod>
    bool CountDown(std::int16_t Mod::* remaining);

    int _priority = 0;
    ExpirationMods _expirationMods;
    std::shared_ptr<AEffectOrigin> _effectOrigin;
};

// Runs OnEffectTriggered when one of its triggers is activated.
class ATriggerEffect : public AEffect {
public:
    static void Describe(Engine::TypeBuilder<ATriggerEffect>& type);
    const EffectTriggers& Triggers() const { return _triggers; }
    bool HasTriggers() const { return !_triggers.empty(); }
    bool Reacts(const EffectTriggerDefinition& trigger) const { return Contains(_triggers, trigger); }
    void OnTriggerActivated(const EffectTriggerDefinition& trigger, Engine::Tracked* target, const std::any& args) override;

protected:
    virtual void OnEffectTriggered(const EffectTriggerDefinition& trigger, Engine::Tracked* target, const std::any& args) = 0;
    void CopyValuesTo(AEffect& target) const override;

    EffectTriggers _triggers;
};

// An effect that modifies a number.
template <class T>
class ABaseStatEffect : public AEffect {
public:
    virtual T ApplyToValue(T value) const = 0;
    virtual T ApplyToBaseValue(T value, T baseValue) const = 0;
    virtual T GetEffectDiff(T value) const = 0;
    virtual T GetEffectDiffWithBaseValue(T value, T baseValue) const = 0;
};
using AIntStatEffect = ABaseStatEffect<int>;
using AFloatStatEffect = ABaseStatEffect<float>;

enum class StatusEffectType { Neutral = 0, Positive = 1, Negative = 2 };

struct StatusEffect {
    StatusEffectType EffectType = StatusEffectType::Neutral;
    int UsesLeft = 0;
    int TurnsLeft = 0;
};

}  // namespace Orvo::EffectSystem

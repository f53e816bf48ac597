#pragma once

#include "game/level/fight/units/effects/EffectsController.h"

namespace Entities::Level {

// Decides when one application of a status effect ends.
class AEffectExpiration {
public:
    virtual ~AEffectExpiration() = default;
    virtual bool IsExpired(float effectTime) const = 0;
    virtual std::shared_ptr<AEffectExpiration> GetCopy() const = 0;
    virtual bool operator==(const AEffectExpiration& other) const = 0;
};
using EffectExpiration = std::shared_ptr<AEffectExpiration>;

// Ends after some seconds.
class DurationEffectExpiration : public AEffectExpiration {
public:
    static void Describe(Engine::TypeBuilder<DurationEffectExpiration>& type);
    explicit DurationEffectExpiration(float duration = 1) : Duration(duration) {}
    bool IsExpired(float effectTime) const override { return effectTime >= Duration; }
    EffectExpiration GetCopy() const override { return std::make_shared<DurationEffectExpiration>(Duration); }
    bool operator==(const AEffectExpiration& other) const override;

    float Duration;  // seconds
};

// Ends when its token is expired by code. Several applications can share a token.
class TokenExpiration : public AEffectExpiration {
public:
    class Token {
    public:
        bool IsExpired() const { return _expired; }
        void Expire() { _expired = true; }

    private:
        bool _expired = false;
    };

    explicit TokenExpiration(std::shared_ptr<Token> token = std::make_shared<Token>()) : _token(std::move(token)) {}
    bool IsExpired(float) const override { return _token->IsExpired(); }
    EffectExpiration GetCopy() const override { return std::make_shared<TokenExpiration>(_token); }
    bool operator==(const AEffectExpiration& other) const override;

private:
    std::shared_ptr<Token> _token;
};

// The expiration of effects that never end.
class NoExpiration : public AEffectExpiration {
public:
    bool IsExpired(float) const override { return false; }
    EffectExpiration GetCopy() const override { return std::make_shared<NoExpiration>(); }
    bool operator==(const AEffectExpiration& other) const override;
};

// An active type of effect on a unit, with all its applications. Only the effects controller calls it.
class AEffectInstance {
public:
    virtual ~AEffectInstance() = default;
    virtual AEffectTypeDefinition& EffectDefinition() const = 0;
    virtual bool IsActive() const = 0;
    // Adds an application with these settings. Does nothing if the effect needs settings of another type.
    virtual void AddEffectEntry(const std::shared_ptr<AEffectConfig>& config, EffectsController& effects) = 0;
    virtual void TickEffect(float deltaTime, EffectsController& effects) = 0;
    virtual void RemoveExpiredEffects() = 0;
    // Removes all applications and undoes the changes to the unit.
    virtual void Terminate(EffectsController& effects) = 0;
    // Returns the processor that changes the unit's incoming or outgoing hits, or null if there is none.
    virtual const AttackProcessor* Processor(EffectAttackProcessorType) const { return nullptr; }
};

// A single application of an effect: its settings and its age in seconds. Subclasses may add data.
template <class TConfig>
struct EffectEntry {
    explicit EffectEntry(std::shared_ptr<TConfig> config) : Config(std::move(config)) {}
    bool IsExpired() const { return Config->Expiration() && Config->Expiration()->IsExpired(CurrentTime); }

    std::shared_ptr<TConfig> Config;
    float CurrentTime = 0;
};

template <class TDefinition, class TConfig, class TEntry = EffectEntry<TConfig>>
class EffectInstanceOf : public AEffectInstance {
public:
    explicit EffectInstanceOf(TDefinition& definition) : _definition(definition) {}

    TDefinition& EffectDefinition() const override { return _definition; }
    bool IsActive() const override { return !_entries.empty(); }
    void AddEffectEntry(const std::shared_ptr<AEffectConfig>& config, EffectsController& effects) override {
        if (auto fitting = std::dynamic_pointer_cast<TConfig>(config)) Add(TEntry(std::move(fitting)), effects);
    }
    void TickEffect(float deltaTime, EffectsController& effects) override {
        for (TEntry& entry : _entries) entry.CurrentTime += deltaTime;
    }
    void RemoveExpiredEffects() override {
        std::erase_if(_entries, [](const TEntry& entry) { return entry.IsExpired(); });
    }
    void Terminate(EffectsController&) override { _entries.clear(); }

protected:
    virtual void Add(TEntry entry, EffectsController&) { _entries.push_back(std::move(entry)); }

    std::vector<TEntry> _entries;

private:
    TDefinition& _definition;
};

class EffectTypeDefinitions;  // defined in EffectKinds.h

}  // namespace Entities::Level

#pragma once

#include "framework/saving/DefinitionsTranslator.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/Attack.h"

namespace Entities::Level {

// The settings of a status effect, such as its strength and duration. Each application has a copy of its own.
class AEffectConfig : public IAttributeApplier, public Orvo::Modifiers::IModifierReceiverFilter, public Engine::Tracked {
public:
    virtual std::shared_ptr<AEffectConfig> GetCopy() const = 0;
    // Returns a copy with this expiration. Freezing ignores it, because it ends by its own duration.
    virtual std::shared_ptr<AEffectConfig> GetCopyWithExpiration(std::shared_ptr<class AEffectExpiration> expiration) const = 0;
    virtual const std::shared_ptr<AEffectExpiration>& Expiration() const = 0;
    virtual bool operator==(const AEffectConfig& other) const = 0;
    // Sets the parameters of a text that describes the effect.
    virtual void PopulateParams(Orvo::Localization::LocalizedString&) const {}
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {}; }
    void ApplyAttribute(const AttributeDefinition&, AttributeValue) override {}

    std::vector<std::string>& ModifierFiltersList() override { return _modifierFilters; }

private:
    std::vector<std::string> _modifierFilters;
};

// A kind of status effect, such as burning or slowness. A unit has at most one instance of each kind.
class AEffectTypeDefinition : public Orvo::Saving::SavedDefinition {
public:
    // Creates the object that applies this type of effect to one unit. Returns null if this version of the game doesn't know the type.
    virtual std::unique_ptr<AEffectInstance> CreateEffectInstance() = 0;
    virtual std::shared_ptr<AEffectConfig> CreateDefaultEffectData() const = 0;
    // Copies values from the hit that applies the effect, such as its damage.
    virtual void ProcessEffectData(AEffectConfig&, const AttackInfo&) const {}
};

// An effect in data: its type and its settings.
class EffectWithConfig {
public:
    static void Describe(Engine::TypeBuilder<EffectWithConfig>& type);
    EffectWithConfig() = default;
    EffectWithConfig(AEffectTypeDefinition* effect, std::shared_ptr<AEffectConfig> config) : _effect(effect), _config(std::move(config)) {}

    AEffectTypeDefinition* Effect() const { return _effect.Get(); }
    const std::shared_ptr<AEffectConfig>& Config() const { return _config; }
    EffectWithConfig GetCopy() const { return {_effect.Get(), _config ? _config->GetCopy() : nullptr}; }
    bool operator==(const EffectWithConfig& other) const;

private:
    Engine::Ref<AEffectTypeDefinition> _effect;  // type of the effect
    std::shared_ptr<AEffectConfig> _config;      // its settings, of the class that fits the type
};

enum class EffectAttackProcessorType : std::uint8_t { Incoming = 0, Outgoing = 1 };

// All status effects of one unit. Ended effects are deleted in the next frame, because an effect that kills the unit ends all effects
// while it is still running.
class EffectsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EffectsController>& type);
    using EffectTypes = std::vector<Engine::Ref<AEffectTypeDefinition>>;

    // Removes all effects. Called whenever a unit is taken from its pool.
    void Initialize(IUnit& unit, const EffectTypes& ignoredEffects = {});
    void DisableBehaviour();  // removes all effects

    // Applies the effect to the unit. Returns null if the unit is dead or immune. config must be a copy that no other code uses.
    AEffectInstance* ApplyEffect(AEffectTypeDefinition& effect, std::shared_ptr<AEffectConfig> config);
    void RemoveEffect(AEffectInstance& effect);
    void RemoveAllEffects();
    bool IsEffectActive(const AEffectTypeDefinition& effect) const;

    // Makes the unit immune to this type of effect until the unit returns to its pool.
    void AddIgnoredEffect(AEffectTypeDefinition& effect);
    void RemoveIgnoredEffect(const AEffectTypeDefinition& effect);

    void CollectAttackProcessors(AttackProcessorList& into, EffectAttackProcessorType side) const;
    const std::vector<std::unique_ptr<AEffectInstance>>& Effects() const { return _effects; }
    IUnit* Unit() const { return _unit.Get(); }

protected:
    void OnDestroy() override;

private:
    Engine::Task<> EffectsRoutine(std::uint32_t routineNumber);
    AEffectInstance* TryGetEffectInstance(const AEffectTypeDefinition& effectType) const;
    void End(std::size_t index);
    void ToggleEffect(const AEffectTypeDefinition& effectType, bool active);
    void DespawnAllVisuals();

    // Shown while the unit has an effect of this type: a pooled object, a toggle, or both.
    struct EffectsVisualEntry {
        static void Describe(Engine::TypeBuilder<EffectsVisualEntry>& type);
        Engine::Ref<AEffectTypeDefinition> effectType;
        Engine::Ref<Engine::StageObject> visual;                                    // template of the object
        Engine::Ref<Engine::Transform> anchor;                                      // parent of the object; if null, the unit is the parent
        Engine::Ref<Orvo::StateControls::AToggleableBehaviour> effectActiveToggle;  // switched on with the effect
        Engine::Ref<Engine::StageObject> spawnedVisual;

        void Spawn(LevelPools* pools, Engine::Transform& defaultParent);
        void Despawn(LevelPools* pools);
    };

    Engine::Ref<IUnit> _unit;
    Engine::Ref<LevelPools> _levelPools;
    std::vector<std::unique_ptr<AEffectInstance>> _effects;
    std::vector<std::unique_ptr<AEffectInstance>> _endedEffects;
    EffectTypes _ignoredEffects;
    std::vector<EffectsVisualEntry> _visuals;
    std::uint32_t _routineNumber = 0;  // number of the newest routine; older ones end when they see a higher number
    bool _isRunning = false;
};

}  // namespace Entities::Level

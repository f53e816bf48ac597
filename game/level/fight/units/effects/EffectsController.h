#pragma once

#include "framework/saving/DefinitionsTranslator.h"
#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/Attack.h"

namespace Orvo::Localization {
class LocalizedString;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Entities::Level {

class AEffectInstance;
class EffectsController;
class LevelPools;

// How strong one application of a status effect is, and how long it lasts. Each application has a copy of its own.
class AEffectConfig : public IAttributeApplier, public Orvo::Modifiers::IModifierReceiverFilter, public Engine::Tracked {
public:
    virtual std::shared_ptr<AEffectConfig> GetCopy() const = 0;
    // Shares the given end instead of having one of its own.
    virtual std::shared_ptr<AEffectConfig> GetCopyWithExpiration(std::shared_ptr<class AEffectExpiration> expiration) const = 0;
    virtual const std::shared_ptr<AEffectExpiration>& Expiration() const = 0;
    virtual bool operator==(const AEffectConfig& other) const = 0;
    // Fills the parameters of a text that describes it.
    virtual void PopulateParams(Orvo::Localization::LocalizedString&) const {}
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {}; }
    void ApplyAttribute(const AttributeDefinition&, AttributeValue) override {}

    std::vector<std::string>& ModifierFiltersList() override { return _modifierFilters; }

private:
    std::vector<std::string> _modifierFilters;
};

// A kind of status effect, such as one burn or one slow. A unit carries at most one instance of each.
class AEffectTypeDefinition : public Orvo::Saving::SavedDefinition {
public:
    // None from the stand-in for a kind that this version doesn't know.
    virtual std::unique_ptr<AEffectInstance> CreateEffectInstance() = 0;
    virtual std::shared_ptr<AEffectConfig> CreateDefaultEffectData() const = 0;
    // Takes over what the hit that applies it decides.
    virtual void ProcessEffectData(AEffectConfig&, const AttackInfo&) const {}
};

// What designers place wherever an effect is to be applied.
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
    Engine::Ref<AEffectTypeDefinition> _effect;
    std::shared_ptr<AEffectConfig> _config;
};

enum class EffectAttackProcessorType : std::uint8_t { Incoming = 0, Outgoing = 1 };

// All status effects of one unit. An effect may kill its unit, which ends all of them: what has ended is freed in the next
// frame.
class EffectsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EffectsController>& type);
    using EffectTypes = std::vector<Engine::Ref<AEffectTypeDefinition>>;

    // Begins a new life of the unit.
    void Initialize(IUnit& unit, const EffectTypes& ignoredEffects = {});
    void DisableBehaviour();  // ends all of them

    // The config must be the caller's own copy. None when the unit is immune.
    AEffectInstance* ApplyEffect(AEffectTypeDefinition& effect, std::shared_ptr<AEffectConfig> config);
    void RemoveEffect(AEffectInstance& effect);
    void RemoveAllEffects();
    bool IsEffectActive(const AEffectTypeDefinition& effect) const;

    // For this life only.
    void AddIgnoredEffect(AEffectTypeDefinition& effect);
    void RemoveIgnoredEffect(const AEffectTypeDefinition& effect);

    void CollectAttackProcessors(AttackProcessorList& into, EffectAttackProcessorType side) const;
    const std::vector<std::unique_ptr<AEffectInstance>>& Effects() const { return _effects; }
    IUnit* Unit() const { return _unit.Get(); }

protected:
    void OnDestroy() override;

private:
    Engine::Task<> EffectsRoutine(std::uint32_t turn);
    AEffectInstance* TryGetEffectInstance(const AEffectTypeDefinition& effectType) const;
    void End(std::size_t index);
    void ToggleEffect(const AEffectTypeDefinition& effectType, bool active);
    void DespawnAllVisuals();

    // Shown while an effect of its type is on the unit: a pooled object, a toggle, or both.
    struct EffectsVisualEntry {
        static void Describe(Engine::TypeBuilder<EffectsVisualEntry>& type);
        Engine::Ref<AEffectTypeDefinition> effectType;
        Engine::Ref<Engine::StageObject> visual;
        Engine::Ref<Engine::Transform> anchor;
        Engine::Ref<Orvo::StateControls::AToggleableBehaviour> effectActiveToggle;
        Engine::Ref<Engine::StageObject> spawnedVisual;

        void Spawn(LevelPools* pools, Engine::Transform& defaultParent);
        void Despawn(LevelPools* pools);
    };

    Engine::Ref<IUnit> _unit;
    Engine::Ref<LevelPools> _levelPools;
    std::vector<std::unique_ptr<AEffectInstance>> _effects;
    std::vector<std::unique_ptr<AEffectInstance>> _ended;
    EffectTypes _ignoredEffects;
    std::vector<EffectsVisualEntry> _visuals;
    std::uint32_t _turn = 0;  // the newest routine, which runs while there are effects
    bool _isRunning = false;
};

}  // namespace Entities::Level

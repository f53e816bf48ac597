#pragma once

#include "engine/physics/Collider.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AService.h"
#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/Attack.h"
#include "game/level/fight/pooling/IPooledObject.h"
#include "game/level/fight/units/effects/AEffect.h"

namespace Engine {
class ParticleSystem;
}

namespace Entities::Level {

class AAreaEffect;
class AreaEffectFollowUp;
class AreaEffectShapeConfig;

// What an area does and for how long. Designers' data that all areas of one weapon share.
class AAreaEffectConfig : public Engine::Tracked, public IAttributeApplier, public IAttributeScopeOwner {
public:
    static void Describe(Engine::TypeBuilder<AAreaEffectConfig>& type);
    ~AAreaEffectConfig() override;

    float Duration() const { return _duration; }
    float AreaRadius() const { return _areaRadius; }
    bool ApplyToSelf() const { return _applyToSelf; }
    const AreaEffectShapeConfig* Shape() const { return _shape.get(); }
    const std::vector<EffectWithConfig>& OnEnterEffects() const { return _onEnterEffects; }
    const std::vector<EffectWithConfig>& IntervalEffects() const { return _intervalEffects; }
    float EffectInterval() const { return _effectInterval; }
    // That which it keeps on everybody inside, if it does.
    virtual AEffectTypeDefinition* Effect() const { return nullptr; }
    const std::vector<std::shared_ptr<AreaEffectFollowUp>>& OnEndAreaEffects() const { return _onEndAreaEffects; }

    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) final {
        if (_attributeScopeID.empty()) ApplyAttributeCore(attribute, value);
    }
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level);
    const std::string& AttributeScopeID() const override { return _attributeScopeID; }

protected:
    AAreaEffectConfig();
    virtual void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value);

private:
    float _duration = 2;
    bool _applyToSelf = false;
    float _areaRadius = 2;
    std::shared_ptr<AreaEffectShapeConfig> _shape;
    std::vector<EffectWithConfig> _onEnterEffects;
    std::vector<EffectWithConfig> _intervalEffects;
    float _effectInterval = 0.5f;
    std::vector<std::shared_ptr<AreaEffectFollowUp>> _onEndAreaEffects;
    std::string _attributeScopeID;
};

// What designers place wherever an area is to appear.
struct AreaEffectWithConfig {
    static void Describe(Engine::TypeBuilder<AreaEffectWithConfig>& type);
    bool IsValid() const { return Prefab && Config; }

    Engine::Ref<AAreaEffect> Prefab;
    std::shared_ptr<AAreaEffectConfig> Config;
};

// An area that a projectile or a weapon takes along.
struct CarriedAreaEffect {
    static void Describe(Engine::TypeBuilder<CarriedAreaEffect>& type);

    AreaEffectWithConfig AreaEffect;
    bool TerminateWithCarrier = true;
    bool FollowScale = false;
    bool FollowRotation = false;
};

class IAreaEffectCarrierConfig {
public:
    virtual ~IAreaEffectCarrierConfig() = default;
    virtual const std::vector<CarriedAreaEffect>& CarriedAreaEffects() const = 0;
};

// What a unit gets from an area: some effects when it comes in, which may end when it leaves, and others again and again.
class AreaEffectStatusApplier {
public:
    ~AreaEffectStatusApplier() { Terminate(); }
    void Initialize(const AAreaEffectConfig& config, std::string_view modifierFilter);
    void Terminate();
    void ApplyTo(IUnit& unit);
    void ApplyIntervalTo(IUnit& unit) const;
    void RemoveFrom(const IUnit& unit);
    bool HasIntervalEffects() const { return !_intervalEffects.empty(); }

private:
    // Copies that bonuses reach, one for each of the designers' entries.
    static void Copy(const std::vector<EffectWithConfig>& from, std::string_view modifierFilter, std::vector<EffectWithConfig>& into);

    std::vector<EffectWithConfig> _onEnterEffects;
    std::vector<EffectWithConfig> _intervalEffects;
    struct Token {
        UnitRef unit;
        std::shared_ptr<TokenExpiration::Token> token;  // ends what lasts as long as the unit is inside
    };
    std::vector<Token> _tokens;
};

// A pooled zone that knows who is inside and does something to them for a while. Its kinds stand in AreaEffectKinds.h.
class AAreaEffect : public WithStats<Engine::Component,
                                     Stat<IAreaEffectDurationVariableOwner>,
                                     Stat<IAreaEffectSizeMultiplierVariableOwner, 1>,
                                     Stat<IAreaEffectBoxWidthVariableOwner>,
                                     Stat<IAreaEffectBoxDepthVariableOwner>,
                                     Stat<IAreaEffectGrowthSpeedVariableOwner>,
                                     Stat<IAreaEffectMaxGrowthVariableOwner>>,
                    public IPooledObject,
                    public Engine::IContactListener,
                    public Orvo::Modifiers::IModifierReceiverFilter {
public:
    static void Describe(Engine::TypeBuilder<AAreaEffect>& type);

    // False, and an error in the log, for the settings of another kind.
    bool Initialize(const std::shared_ptr<AAreaEffectConfig>& config);
    // Which of its lives this is. What was begun in an earlier one must not reach this one.
    std::uint32_t Activation() const { return _activation; }
    bool IsInitialized() const { return _initialized; }
    // Ends it early; does nothing when it has ended already.
    void Terminate();
    Engine::Signal<>& TerminatedSignal() { return _terminatedSignal; }
    // Lets its particles fade.
    Engine::Task<> DeactivateParticles();

    // Fixes who is to be hit and for whom the damage counts.
    virtual void SetAttackInfo(const AttackInfo& attack);
    const std::optional<AttackInfo>& Attack() const { return _attack; }
    void SetEffectSource(IUnit* source) { _effectSource = source; }

    virtual bool IsConfigValid(const AAreaEffectConfig& config) const = 0;
    // How large it is before bonuses and growth. Another may decide that.
    const Engine::Vector3& ShapeScale() const { return _shapeScale; }
    void OverrideShapeScale(const Engine::Vector3& scale);
    void AddEndAreaEffect(std::shared_ptr<AreaEffectFollowUp> followUp);

    const std::vector<UnitRef>& AffectedUnits() const { return _affectedUnits; }

    std::vector<std::string>& ModifierFiltersList() override { return _modifierFilters; }

    void OnDespawned() override { Terminate(); }
    void OnTriggerEnter(Engine::Collider& own, Engine::Collider& other) override;
    void OnTriggerExit(Engine::Collider& own, Engine::Collider& other) override;

protected:
    void OnFrame() override;
    void OnDestroy() override { Terminate(); }
    // Once the common part stands.
    virtual void OnInitialize() {}
    // Its work, once per frame. False when it is done.
    virtual bool Act(float elapsed, float deltaTime) { return elapsed < AreaEffectDuration(); }
    virtual void UnitEnteredArea(IUnit& unit) { _statusApplier.ApplyTo(unit); }
    virtual void UnitExitedArea(IUnit& unit) { _statusApplier.RemoveFrom(unit); }
    virtual void OnTerminate() {}

    const std::shared_ptr<AAreaEffectConfig>& BaseConfig() const { return _config; }
    // Calls visit(IUnit&) for each that lives. It may kill some of them, or all.
    template <class Visit>
    void ForEachUnit(Visit&& visit) {
        std::uint32_t activation = _activation;
        std::vector<UnitRef>& units = _visited;
        units = _affectedUnits;
        for (std::size_t i = units.size(); i-- > 0 && _initialized && activation == _activation;) {
            if (IUnit* unit = units[i].Get(); unit && unit->IsAlive()) visit(*unit);
        }
    }

    std::uint32_t _affectedUnitsLayerMask = 0;

private:
    void ForgetAttack();
    void Leave(const UnitRef& unit);
    void ApplyShape();
    void FindBoxScale();
    void ApplyGrownScale();
    void Grow(float deltaTime);
    void SpawnFollowUps();
    bool RollFollowUp(const AreaEffectFollowUp& followUp);

    std::vector<Engine::Ref<Engine::ParticleSystem>> _particles;
    std::vector<UnitRef> _affectedUnits;  // in the order in which they came
    std::vector<UnitRef> _visited;
    std::shared_ptr<AAreaEffectConfig> _config;
    std::optional<AttackInfo> _attack;
    Engine::Ref<IUnit> _effectSource;
    std::uint32_t _activation = 0;
    bool _initialized = false;
    float _elapsed = 0;
    float _intervalClock = 0;
    AreaEffectStatusApplier _statusApplier;
    std::vector<std::shared_ptr<AreaEffectFollowUp>> _endAreaEffects;
    std::vector<std::string> _modifierFilters;

    std::optional<Engine::Vector3> _baseScale;  // the template's own
    Engine::Vector3 _shapeScale{1, 1, 1};
    bool _isShapeOverridden = false;
    float _grown = 0;
    float _appliedSizeMultiplier = 1;
    Engine::Vector2 _appliedBox{0, 0};

    Orvo::Utils::SafeSignal<> _terminatedSignal;
};

// Puts areas into the level and takes them back.
class AreaEffectSpawner : public Orvo::Core::AService<AreaEffectSpawner> {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectSpawner>& type);

    // None, and an error in the log, where template or config are missing or don't fit each other.
    AAreaEffect* SpawnAreaEffect(const AreaEffectWithConfig& area, const Engine::Vector3& position, const AttackInfo* attack = nullptr);
    Engine::Signal<AAreaEffect&>& AreaEffectSpawnedSignal() { return _spawnedSignal; }

private:
    Engine::Ref<Engine::Transform> _areaEffectParent;
    Orvo::Utils::SafeSignal<AAreaEffect&> _spawnedSignal;
};

}  // namespace Entities::Level

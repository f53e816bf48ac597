#pragma once

#include "engine/physics/Collider.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AService.h"
#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/Attack.h"
#include "game/level/fight/pooling/IPooledObject.h"
#include "game/level/fight/units/effects/AEffect.h"

namespace Entities::Level {

class AAreaEffect;
class AreaEffectFollowUp;
class AreaEffectShapeConfig;

// The settings of an area on the ground. All areas of one weapon share one object.
class AAreaEffectConfig : public Engine::Tracked, public IAttributeApplier, public IAttributeScopeOwner {
public:
    static void Describe(Engine::TypeBuilder<AAreaEffectConfig>& type);

    float Duration() const { return _duration; }
    float AreaRadius() const { return _areaRadius; }
    bool ApplyToSelf() const { return _applyToSelf; }
    const AreaEffectShapeConfig* Shape() const { return _shape.get(); }
    const std::vector<EffectWithConfig>& OnEnterEffects() const { return _onEnterEffects; }
    const std::vector<EffectWithConfig>& IntervalEffects() const { return _intervalEffects; }
    float EffectInterval() const { return _effectInterval; }
    // Returns the effect that all units have while they are inside, or null if there is none.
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
    float _duration = 2;                             // seconds
    bool _applyToSelf = false;                       // if true, the area also affects the unit that created it
    float _areaRadius = 2;                           // in world units
    std::shared_ptr<AreaEffectShapeConfig> _shape;   // shape and growth of the area; null for a circle that doesn't grow
    std::vector<EffectWithConfig> _onEnterEffects;   // applied to each unit that enters; effects without a duration end when the unit leaves
    std::vector<EffectWithConfig> _intervalEffects;  // applied to all units inside, every effectInterval seconds
    float _effectInterval = 0.5f;                    // seconds between two applications of intervalEffects
    std::vector<std::shared_ptr<AreaEffectFollowUp>> _onEndAreaEffects;  // areas that may appear when this one ends
    // ID of the group of tower attributes that sets the values of this area; if empty, uses the attributes of the tower itself.
    std::string _attributeScopeID;
};

// An area in data: its template and its settings.
struct AreaEffectWithConfig {
    static void Describe(Engine::TypeBuilder<AreaEffectWithConfig>& type);
    bool IsValid() const { return Prefab && Config; }

    Engine::Ref<AAreaEffect> Prefab;  // template; its type must fit the settings
    std::shared_ptr<AAreaEffectConfig> Config;
};

// An area that moves with a projectile.
struct CarriedAreaEffect {
    static void Describe(Engine::TypeBuilder<CarriedAreaEffect>& type);

    AreaEffectWithConfig AreaEffect;
    bool TerminateWithCarrier = true;  // if true, the area ends with the projectile; if false, it stays where the projectile ended
    bool FollowScale = false;          // if true, the area grows and shrinks with the projectile
    bool FollowRotation = false;       // if true, the area turns with the projectile
};

class IAreaEffectCarrierConfig {
public:
    virtual ~IAreaEffectCarrierConfig() = default;
    virtual const std::vector<CarriedAreaEffect>& CarriedAreaEffects() const = 0;
};

// Applies the status effects of an area to units: some effects when a unit enters, others in intervals while it is inside.
class AreaEffectStatusApplier {
public:
    ~AreaEffectStatusApplier() { Terminate(); }
    void Initialize(const AAreaEffectConfig& config, std::string_view modifierFilter);
    // Adds an effect for units that enter. Without an expiration, it ends when the unit leaves.
    void AddOnEnter(EffectWithConfig effect) { _onEnterEffects.push_back(std::move(effect)); }
    void Terminate();
    void ApplyTo(IUnit& unit);
    void ApplyIntervalTo(IUnit& unit) const;
    void RemoveFrom(const IUnit& unit);
    bool HasIntervalEffects() const { return !_intervalEffects.empty(); }

private:
    // Adds copies of the effects in from to into. Bonuses with the filter modifierFilter change only the copies.
    static void Copy(const std::vector<EffectWithConfig>& from, std::string_view modifierFilter, std::vector<EffectWithConfig>& into);

    std::vector<EffectWithConfig> _onEnterEffects;
    std::vector<EffectWithConfig> _intervalEffects;
    struct UnitToken {
        UnitRef unit;
        std::shared_ptr<TokenExpiration::Token> token;  // ends the effects that last while the unit is inside
    };
    std::vector<UnitToken> _tokens;
};

// A pooled area on the ground that affects the units inside for some seconds. Its subclasses are in AreaEffectKinds.h.
class AAreaEffect : public WithStats<Engine::Component, Stat<IAreaEffectDurationVariableOwner>, Stat<IAreaEffectSizeMultiplierVariableOwner, 1>,
                                     Stat<IAreaEffectBoxWidthVariableOwner>, Stat<IAreaEffectBoxDepthVariableOwner>,
                                     Stat<IAreaEffectGrowthSpeedVariableOwner>, Stat<IAreaEffectMaxGrowthVariableOwner>>,
                    public IPooledObject,
                    public Engine::IContactListener,
                    public Orvo::Modifiers::IModifierReceiverFilter {
public:
    static void Describe(Engine::TypeBuilder<AAreaEffect>& type);

    // Starts the area with these settings. Logs an error and returns false if this class of areas needs settings of another type.
    bool Initialize(const std::shared_ptr<AAreaEffectConfig>& config);
    // Increases whenever the area is taken from its pool. Tasks compare it, so that they don't affect a later use of the same object.
    std::uint32_t Activation() const { return _activation; }
    bool IsInitialized() const { return _initialized; }
    // Ends the area. Does nothing if it has ended already.
    void Terminate();
    Engine::Signal<>& TerminatedSignal() { return _terminatedSignal; }
    // Stops the particles and waits until they have faded out.
    Engine::Task<> DeactivateParticles();

    // Sets which layers are affected and which tower is credited with the damage.
    virtual void SetAttackInfo(const AttackInfo& attack);
    const std::optional<AttackInfo>& Attack() const { return _attack; }
    void SetEffectSource(IUnit* source) { _effectSource = source; }

    virtual bool IsConfigValid(const AAreaEffectConfig& config) const = 0;
    // Returns the scale without bonuses and growth. It is calculated from the settings, or was set by OverrideShapeScale.
    const Engine::Vector3& ShapeScale() const { return _shapeScale; }
    void OverrideShapeScale(const Engine::Vector3& scale);
    void AddEndAreaEffect(std::shared_ptr<AreaEffectFollowUp> followUp);

    const std::vector<UnitRef>& AffectedUnits() const { return _affectedUnits; }

    std::vector<std::string>& ModifierFiltersList() override { return _modifierFilters; }

    void OnDespawned() override { Terminate(); }
    void OnTriggerEnter(Engine::Collider& ownCollider, Engine::Collider& other) override;
    void OnTriggerExit(Engine::Collider& ownCollider, Engine::Collider& other) override;

protected:
    void OnFrame() override;
    void OnDestroy() override { Terminate(); }
    // Called at the end of the initialization.
    virtual void OnInitialize() {}
    // Called once per frame. Returns false if the area must end.
    virtual bool Act(float elapsed, float deltaTime) { return elapsed < AreaEffectDuration(); }
    virtual void UnitEnteredArea(IUnit& unit) { _statusApplier.ApplyTo(unit); }
    virtual void UnitExitedArea(IUnit& unit) { _statusApplier.RemoveFrom(unit); }
    virtual void OnTerminate() {}

    const std::shared_ptr<AAreaEffectConfig>& BaseConfig() const { return _config; }
    // Calls visit(IUnit&) for all living units inside. visit may kill units and end the area.
    template <class Visit>
    void ForEachUnit(Visit&& visit) {
        std::uint32_t activation = _activation;
        std::vector<UnitRef>& units = _unitsToVisit;
        units = _affectedUnits;
        for (std::size_t i = units.size(); i-- > 0 && _initialized && activation == _activation;) {
            if (IUnit* unit = units[i].Get(); unit && unit->IsAlive()) visit(*unit);
        }
    }

    std::uint32_t _affectedUnitsLayerMask = 0;
    AreaEffectStatusApplier _statusApplier;

private:
    void ClearAttack();
    void Leave(const UnitRef& unit);
    void ApplyShape();
    void FindBoxScale();
    void ApplyGrownScale();
    void Grow(float deltaTime);
    void SpawnFollowUps();
    bool RollFollowUp(const AreaEffectFollowUp& followUp);

    std::vector<Engine::Ref<Engine::ParticleSystem>> _particles;  // played while the area is active
    std::vector<UnitRef> _affectedUnits;                          // units inside, in the order in which they entered
    std::vector<UnitRef> _unitsToVisit;                           // a copy for ForEachUnit, kept to avoid allocations
    std::shared_ptr<AAreaEffectConfig> _config;
    std::optional<AttackInfo> _attack;
    Engine::Ref<IUnit> _effectSource;
    std::uint32_t _activation = 0;
    bool _initialized = false;
    float _elapsed = 0;
    float _intervalClock = 0;
    std::vector<std::shared_ptr<AreaEffectFollowUp>> _endAreaEffects;
    std::vector<std::string> _modifierFilters;

    std::optional<Engine::Vector3> _baseScale;  // scale of the template from which this object was created
    Engine::Vector3 _shapeScale{1, 1, 1};
    bool _isShapeOverridden = false;
    float _grown = 0;
    float _appliedSizeMultiplier = 1;
    Engine::Vector2 _appliedBox{0, 0};

    Orvo::Utils::SafeSignal<> _terminatedSignal;
};

// Creates areas from the pools of the level, and returns them when they have ended.
class AreaEffectSpawner : public Orvo::Core::AService<AreaEffectSpawner> {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectSpawner>& type);

    // Creates an area at position. Logs an error and returns null if the template or the settings are missing or don't fit each other.
    AAreaEffect* SpawnAreaEffect(const AreaEffectWithConfig& area, const Engine::Vector3& position, const AttackInfo* attack = nullptr);
    Engine::Signal<AAreaEffect&>& AreaEffectSpawnedSignal() { return _spawnedSignal; }

private:
    Engine::Ref<Engine::Transform> _areaEffectParent;
    Orvo::Utils::SafeSignal<AAreaEffect&> _spawnedSignal;
};

// Creates an area that moves with the projectile. carried defines whether the area ends with the projectile or stays where it ended.
AAreaEffect* AttachAreaEffect(const CarriedAreaEffect& carried, AProjectile& carrier);

}  // namespace Entities::Level

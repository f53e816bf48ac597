#pragma once

#include "engine/objects/Component.h"
#include "framework/core/game/AService.h"
#include "game/level/attributes/IAttributeApplier.h"
#include "game/level/lifecycle/Attack.h"
#include "game/level/pooling/IPooledObject.h"
#include "game/level/units/effects/EffectsController.h"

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

// A pooled zone that knows who is inside and does something to them for a while. Its kinds stand in AreaEffectKinds.h.
class AAreaEffect : public Engine::Component, public IPooledObject {
public:
    static void Describe(Engine::TypeBuilder<AAreaEffect>& type);

    // Which of its lives this is. A wait that was begun in an earlier one must not end this one.
    std::uint32_t Activation() const { return _activation; }
    bool IsInitialized() const { return _initialized; }
    // Ends it early; does nothing when it has ended already.
    virtual void Terminate();
    Engine::Signal<>& TerminatedSignal() { return _terminatedSignal; }

    // Fixes who is to be hit and for whom the damage counts. Only areas that deal damage keep it.
    virtual void SetAttackInfo(const AttackInfo& attack) {}
    virtual bool KeepsAttackInfo() const { return false; }
    virtual void SetEffectSource(IUnit* source) {}
    virtual IUnit* EffectSource() const { return nullptr; }

    virtual bool IsConfigValid(const AAreaEffectConfig& config) const = 0;
    virtual void Initialize(const std::shared_ptr<AAreaEffectConfig>& config) = 0;
    virtual void OverrideShapeScale(const Engine::Vector3& scale) = 0;

    const std::vector<UnitRef>& AffectedUnits() const { return _affectedUnits; }

protected:
    std::vector<UnitRef> _affectedUnits;  // in the order in which they came
    std::uint32_t _affectedUnitsLayerMask = 0;
    std::uint32_t _activation = 0;
    bool _initialized = false;

private:
    Engine::Signal<> _terminatedSignal;
};

// Puts areas into the level and takes them back.
class AreaEffectSpawner : public Orvo::Core::AService<AreaEffectSpawner> {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectSpawner>& type);

    // None, and an error in the log, where template or config are missing or don't fit each other.
    AAreaEffect* SpawnAreaEffect(const AreaEffectWithConfig& area, const Engine::Vector3& position, const AttackInfo* attack = nullptr);
    Engine::Signal<AAreaEffect&>& AreaEffectSpawnedSignal() { return _spawnedSignal; }

private:
    Engine::Task<> ReturnWhenFaded(Engine::Ref<AAreaEffect> area, std::uint32_t activation);

    Engine::Ref<Engine::Transform> _areaEffectParent;
    Engine::Signal<AAreaEffect&> _spawnedSignal;
};

}  // namespace Entities::Level

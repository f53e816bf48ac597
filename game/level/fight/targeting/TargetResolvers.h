#pragma once

#include "game/level/fight/Fwd.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Orvo::DataStructures {
template <class T>
class AVariable;
}

namespace Entities::Level {

// The base of most resolvers. They are copied by the copy constructor.
template <class Self>
class TargetResolverOf : public ITargetResolver {
public:
    std::shared_ptr<ITargetResolver> GetCopy() const override { return std::make_shared<Self>(static_cast<const Self&>(*this)); }
};

#define SIMPLE_RESOLVER(name)                                                                                                                        \
    class name : public TargetResolverOf<name> {                                                                                                     \
    public:                                                                                                                                          \
        static void Describe(Engine::TypeBuilder<name>& type);                                                                                       \
        IUnit* GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) override;                               \
    };
SIMPLE_RESOLVER(ClosestEnemyResolver)
SIMPLE_RESOLVER(FurthestEnemyResolver)
SIMPLE_RESOLVER(ClosestPriorityEnemyResolver)  // highest targeting priority (of the rank, plus 1 if the enemy shoots), then the nearest
SIMPLE_RESOLVER(StrongestEnemyResolver)
SIMPLE_RESOLVER(WeakestEnemyResolver)
SIMPLE_RESOLVER(RandomEnemyResolver)
SIMPLE_RESOLVER(PlayerTargetResolver)
#undef SIMPLE_RESOLVER

// Chooses the enemy with the smallest distance along one axis.
class ClosestEnemyOnAxisResolver : public TargetResolverOf<ClosestEnemyOnAxisResolver> {
public:
    enum class Axis { X = 0, Y = 1, Z = 2 };
    static void Describe(Engine::TypeBuilder<ClosestEnemyOnAxisResolver>& type);
    IUnit* GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) override;
    Axis AxisToCheck = Axis::Z;
};

// Chooses a random enemy that has a status effect, or that doesn't have it.
class RandomEnemyWithEffectResolver : public TargetResolverOf<RandomEnemyWithEffectResolver> {
public:
    enum class EffectRule { PreferWith = 0, PreferWithout = 1, OnlyWith = 2, OnlyWithout = 3 };
    static void Describe(Engine::TypeBuilder<RandomEnemyWithEffectResolver>& type);
    IUnit* GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) override;

private:
    Engine::Ref<AEffectTypeDefinition> _effectType;  // status effect that the target has or doesn't have
    // PreferWith and PreferWithout choose any other enemy if no enemy fits, OnlyWith and OnlyWithout choose none then.
    EffectRule _effectRule = EffectRule::PreferWith;
    std::vector<EnemyController*> _withEffect, _withoutEffect;
};

// Chooses a new enemy for each shot of a burst: by default first the nearest one, then the one for which the weapon turns least.
class DistributeEnemyResolver : public TargetResolverOf<DistributeEnemyResolver> {
public:
    enum class TargetPriorityOrdering { Closest = 0, Furthest = 1, ClosestByAngle = 2 };
    static void Describe(Engine::TypeBuilder<DistributeEnemyResolver>& type);
    IUnit* GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) override;
    void HandleTargetFiredAt(RunInstance&, AAttachmentController&, IDamageable& target) override { _hitEnemies.emplace_back(&target); }
    void HandleBurstEnded(RunInstance&, AAttachmentController&) override { _hitEnemies.clear(); }
    std::shared_ptr<ITargetResolver> GetCopy() const override;

private:
    struct PotentialTarget {
        EnemyController* target;
        float distance;
        float angle;
        bool hasLineOfSight;
    };
    void Sort(TargetPriorityOrdering ordering);
    bool HasLineOfSight(const Engine::Vector3& muzzle, const EnemyController& enemy, float range) const;

    bool _requireLineOfSight = true;
    TargetPriorityOrdering _initialOrdering = TargetPriorityOrdering::Closest;
    TargetPriorityOrdering _orderingDuringBurst = TargetPriorityOrdering::ClosestByAngle;
    std::vector<UnitRef> _hitEnemies;
    std::vector<PotentialTarget> _candidates;
};

// Always aims at a point that moves and turns with the weapon.
class StaticTargetResolver : public TargetResolverOf<StaticTargetResolver> {
public:
    static void Describe(Engine::TypeBuilder<StaticTargetResolver>& type);
    void Initialize(RunInstance& run, AAttachmentController& owner) override;
    void Terminate() override;
    IUnit* GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) override;
    bool IsFixedPoint() const override { return true; }

private:
    Engine::Vector3 _targetOffset{0, 0, 0};  // position of the point relative to the weapon
    Engine::Ref<ManualAimTarget> _currentTarget;
};

// Uses one of two resolvers, depending on a setting of the player.
class ToggledTargetResolver : public ITargetResolver {
public:
    static void Describe(Engine::TypeBuilder<ToggledTargetResolver>& type);
    void Initialize(RunInstance& run, AAttachmentController& owner) override;
    void Terminate() override;
    IUnit* GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) override;
    void HandleTargetFiredAt(RunInstance& run, AAttachmentController& owner, IDamageable& target) override;
    void HandleBurstEnded(RunInstance& run, AAttachmentController& owner) override;
    bool IsReadyToDisplayAimPreview() const override;
    bool ShouldRotateTowardsTargetInstantly() const override;
    std::shared_ptr<ITargetResolver> GetCopy() const override;
    ITargetResolver* Active() const;

private:
    Engine::Ref<Orvo::DataStructures::AVariable<bool>> _toggleVariable;
    std::shared_ptr<ITargetResolver> _resolverWhenOff;
    std::shared_ptr<ITargetResolver> _resolverWhenOn;
};

}  // namespace Entities::Level

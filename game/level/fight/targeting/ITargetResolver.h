#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

// The shape of a range: a circle, or a band across the arena. The numeric values are stored in data.
enum class WeaponRangeAreaType { Radius = 0, Rectangle = 1 };

// Returns whether a weapon can shoot at a unit. A null pointer to a filter accepts all units.
struct TargetFilter : Engine::FunctionRef<bool(IUnit&)> {
    using FunctionRef::FunctionRef;
    // Units farther than reach from centre are never accepted. Searches can skip them without calling the filter.
    Engine::Vector3 centre{0, 0, 0};
    float reach = std::numeric_limits<float>::infinity();
};

// Chooses the next target of a weapon. Data contains a template; each weapon uses its own copy, which can remember previous targets.
// Weapons must only call GetTargetByFilter through the function of RunInstance with the same name.
class ITargetResolver {
public:
    virtual ~ITargetResolver() = default;

    virtual void Initialize(RunInstance& run, AAttachmentController& owner) {}
    virtual void Terminate() {}
    virtual IUnit* GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) = 0;
    virtual void HandleTargetFiredAt(RunInstance& run, AAttachmentController& owner, IDamageable& target) {}
    virtual void HandleBurstEnded(RunInstance& run, AAttachmentController& owner) {}
    // Returns whether the target is always the same point, so that the weapon also shoots without enemies.
    virtual bool IsFixedPoint() const { return false; }
    virtual bool IsReadyToDisplayAimPreview() const { return false; }
    virtual bool ShouldRotateTowardsTargetInstantly() const { return false; }
    virtual std::shared_ptr<ITargetResolver> GetCopy() const = 0;
};

// Stores which weapon aims at which enemy, for test levels in which each weapon gets an enemy of its own.
class TargetClaimRegistry {
public:
    static bool IsClaimable(const IUnit* target) { return target && target->Kind() == UnitKind::Enemy; }
    bool IsClaimedByOther(const AAttachmentController& owner, const IUnit& target) const;
    // Replaces the previous claim of the weapon. If target can't be claimed, only removes it.
    void Claim(AAttachmentController& owner, IUnit* target);
    void Release(const AAttachmentController& owner);
    void Clear() { _claims.clear(); }

private:
    struct TargetClaim {
        Engine::Ref<AAttachmentController> owner;
        UnitRef target;
    };
    std::vector<TargetClaim> _claims;
};

}  // namespace Entities::Level

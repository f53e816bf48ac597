#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

class AAttachmentController;
class RunInstance;

// How far a weapon reaches: round about, or as a band across the arena. The numbers stand in designers' data.
enum class WeaponRangeAreaType { Radius = 0, Rectangle = 1 };

// Whether a weapon may shoot at a unit: range, life, layer. None accepts all.
struct TargetFilter : Engine::FunctionRef<bool(IUnit&)> {
    using FunctionRef::FunctionRef;
    // It refuses everybody farther from here than that, so most of a crowd needn't be asked about.
    Engine::Vector3 centre{0, 0, 0};
    float reach = std::numeric_limits<float>::infinity();
};

// Chooses whom a weapon shoots at next. Data holds a template of it; each weapon asks a copy of its own, which may
// remember what it has shot at. Searches go through RunInstance::GetTargetByFilter.
class ITargetResolver {
public:
    virtual ~ITargetResolver() = default;

    virtual void Initialize(RunInstance& run, AAttachmentController& owner) {}
    virtual void Terminate() {}
    virtual IUnit* GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) = 0;
    virtual void HandleTargetFiredAt(RunInstance& run, AAttachmentController& owner, IDamageable& target) {}
    virtual void HandleBurstEnded(RunInstance& run, AAttachmentController& owner) {}
    virtual bool IsReadyToDisplayAimPreview() const { return false; }
    virtual bool ShouldRotateTowardsTargetInstantly() const { return false; }
    virtual std::shared_ptr<ITargetResolver> GetCopy() const = 0;
};

// Which weapon has claimed which enemy, for test levels that spread weapons over all enemies.
class TargetClaimRegistry {
public:
    static bool IsClaimable(const IUnit* target) { return target && target->Kind() == UnitKind::Enemy; }
    bool IsClaimedByOther(const AAttachmentController& owner, const IUnit& target) const;
    // Anything that can't be claimed ends the claim that the weapon had.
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

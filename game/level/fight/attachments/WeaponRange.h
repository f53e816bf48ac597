#pragma once

#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/attachments/RangeVisualizer.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Entities::Level {

// The range of a weapon, and the check whether the weapon can hit a unit. Relative ranges are fractions of the arena's depth.
class WeaponRange : public IWeaponAttachmentWithRange, public IWeaponWithRangeVisualizer, public Stat<IMaxRelativeRangeVariableOwner> {
public:
    float CurrentRelativeRange() override { return MaxRelativeRange(); }
    float CurrentRelativeMinimalRange() override { return _relativeMinimalRange; }
    void OverrideRange(float relativeRange) override;
    void OverrideMinimalRange(float relativeRange) override;
    void ResetRange() override;
    // Changes the shape in which the range is shown. The weapon still hits the same enemies.
    void SetCurrentRangeMode(WeaponRangeAreaType mode);
    bool IsRangeVisualizerActive() const override;
    void SetRangeVisualizerActive(bool active) override;

    // Returns whether the target is alive, can be targeted, and is on a layer that the weapon can hit. Also returns true for the point at which the
    // player aims by hand.
    bool IsTargetValid(IUnit* target) const;
    bool IsTargetInRange(IUnit* target, float rangeMultiplier = 1) const;
    // Makes the filter skip units that are too far away, to save time. The filter must still check IsTargetInRange.
    void Limit(TargetFilter& filter, float rangeMultiplier = 1) const;
    // Returns the target that the resolver chooses among the units in range. Returns null if no unit is in range, the resolver is null or no run is
    // active.
    IUnit* FindInRange(ITargetResolver* resolver) const;
    float CalculateRealRange(float relative) const;

protected:
    static void DescribeRange(auto& type) { type.template Field<&WeaponRange::_rangeVisualizer>(); }
    void InitializeRange(AAttachmentController& weapon, const IWeaponWithRangeConfig& config);
    void TerminateRange();
    // Updates the shown range. Returns true if it differs from the range that was shown before.
    bool UpdateRangeVisualizer(bool animate = false);
    Engine::Vector3 GetRangeRoot() const;
    // Returns the center of a round range.
    virtual Engine::Vector3 RangeOrigin(AAttachmentController& weapon) const;

private:
    void HandleRangeUpgraded();

    Engine::Ref<RangeVisualizer> _rangeVisualizer;
    AAttachmentController* _weapon = nullptr;  // the weapon of which this object is a base class
    const IWeaponWithRangeConfig* _rangeConfig = nullptr;
    float _relativeMinimalRange = 0;
    WeaponRangeAreaType _currentRangeMode = WeaponRangeAreaType::Radius;
};

}  // namespace Entities::Level

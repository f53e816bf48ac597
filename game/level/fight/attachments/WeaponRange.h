#pragma once

#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/attachments/RangeVisualizer.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Entities::Level {

// How far a weapon reaches, and whom it may shoot at there. Ranges are parts of the arena's depth.
class WeaponRange : public IWeaponAttachmentWithRange, public IWeaponWithRangeVisualizer, public Stat<IMaxRelativeRangeVariableOwner> {
public:
    float CurrentRelativeRange() override { return MaxRelativeRange(); }
    float CurrentRelativeMinimalRange() override { return _relativeMinimalRange; }
    void OverrideRange(float relativeRange) override;
    void OverrideMinimalRange(float relativeRange) override;
    void ResetRange() override;
    bool IsRangeVisualizerActive() const override;
    void SetRangeVisualizerActive(bool active) override;

    // Alive, to be aimed at, and on a layer that the weapon may hit.
    bool IsTargetValid(IUnit* target) const;
    bool IsTargetInRange(IUnit* target, float rangeMultiplier = 1) const;
    // For a filter that accepts only who is in range.
    void Limit(TargetFilter& filter, float rangeMultiplier = 1) const;
    // Whom the resolver chooses among those in range. None without one, or outside a run.
    IUnit* FindInRange(ITargetResolver* resolver) const;
    float CalculateRealRange(float relative) const;

protected:
    static void DescribeRange(auto& type) { type.template Field<&WeaponRange::_rangeVisualizer>(); }
    void InitializeRange(AAttachmentController& weapon, const IWeaponWithRangeConfig& config);
    void TerminateRange();
    // True when another range is shown than before.
    bool UpdateRangeVisualizer(bool animate = false);
    Engine::Vector3 GetRangeRoot() const;
    // From where a round range is measured.
    virtual Engine::Vector3 RangeOrigin(AAttachmentController& weapon) const;

private:
    void HandleRangeUpgraded();

    Engine::Ref<RangeVisualizer> _rangeVisualizer;
    AAttachmentController* _weapon = nullptr;  // this very object
    const IWeaponWithRangeConfig* _rangeConfig = nullptr;
    float _relativeMinimalRange = 0;
};

}  // namespace Entities::Level

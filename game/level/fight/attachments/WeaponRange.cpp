/*
 * Keeps a weapon's range as fractions, converts them into real distances when needed, and tests
 * units against them. The target checks and the visualizer share one conversion and one root
 * position, so both work from the same numbers. InitializeRange has to come first, because the
 * checks read the weapon and its settings directly. A change of the maximum range comes back
 * through the listener and redraws the visualizer.
 */
#include "game/level/fight/attachments/WeaponRange.h"

#include "framework/core/scene/LayerExtensions.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

void WeaponRange::InitializeRange(AAttachmentController& weapon, const IWeaponWithRangeConfig& config) {
    _weapon = &weapon;
    _rangeConfig = &config;
    ResetRange();
    MaxRelativeRange().ValueChanged().AddEOFListener({&weapon, [this] { HandleRangeUpgraded(); }});
}

// Removes all listeners of this value, not only the one that InitializeRange added.
void WeaponRange::TerminateRange() { MaxRelativeRange().ValueChanged().RemoveAllListeners(); }

void WeaponRange::OverrideRange(float relativeRange) {
    MaxRelativeRange().SetBaseValue(relativeRange);
    UpdateRangeVisualizer();
}

void WeaponRange::OverrideMinimalRange(float relativeRange) {
    _relativeMinimalRange = relativeRange;
    UpdateRangeVisualizer();
}

void WeaponRange::SetCurrentRangeMode(WeaponRangeAreaType mode) {
    _currentRangeMode = mode;
    UpdateRangeVisualizer();
}

// OverrideRange comes last because it also redraws, and by then the shape and the minimal range
// have to be set.
void WeaponRange::ResetRange() {
    if (!_rangeConfig) return;
    _currentRangeMode = _rangeConfig->WeaponRangeAreaType();
    _relativeMinimalRange = _rangeConfig->WeaponRelativeMinimalRange();
    OverrideRange(_rangeConfig->WeaponRelativeRange());
}

bool WeaponRange::IsRangeVisualizerActive() const { return _rangeVisualizer && _rangeVisualizer->IsActive(); }

void WeaponRange::SetRangeVisualizerActive(bool active) {
    // Hiding a hidden visualizer is skipped, but showing a visible one still refreshes it.
    if (!_rangeVisualizer || (!active && !_rangeVisualizer->IsActive())) return;
    if (active) UpdateRangeVisualizer();
    _rangeVisualizer->SetActive(active);
}

bool WeaponRange::UpdateRangeVisualizer(bool animate) {
    if (!_rangeVisualizer || !_weapon) return false;
    _rangeVisualizer->SetRangeType(_currentRangeMode);
    _rangeVisualizer->SetRoot(GetRangeRoot());
    return _rangeVisualizer->SetRange(CalculateRealRange(_relativeMinimalRange), CalculateRealRange(MaxRelativeRange()), animate);
}

// Shows the visualizer only if the level is in play and the update reports a changed range.
void WeaponRange::HandleRangeUpgraded() {
    bool animate = _weapon->IsLevelInPlay();
    if (UpdateRangeVisualizer(animate) && animate) _rangeVisualizer->SetActive(true);
}

float WeaponRange::CalculateRealRange(float relative) const { return CombatUtility::CalculateRealRange(relative); }

Engine::Vector3 WeaponRange::RangeOrigin(AAttachmentController& weapon) const { return weapon.GetTransform().Position(); }

// Uses the configured shape, not _currentRangeMode, so SetCurrentRangeMode doesn't affect the hit
// test.
Engine::Vector3 WeaponRange::GetRangeRoot() const {
    return CombatUtility::GetRangeRoot(_rangeConfig->WeaponRangeAreaType(), _weapon->OwnerUnit(), RangeOrigin(*_weapon));
}

bool WeaponRange::IsTargetValid(IUnit* target) const {
    if (!target || target->Kind() == UnitKind::AimTarget) return target;
    return target->IsAlive() && CombatUtility::IsWeaponTarget(target) &&
           Orvo::Utils::LayerExtensions::IsInLayerMask(target->RootStageObject(), _weapon->TargetMask());
}

bool WeaponRange::IsTargetInRange(IUnit* target, float rangeMultiplier) const {
    if (!target || target->Kind() == UnitKind::AimTarget) return target;
    if (!_weapon->OwnerUnit()) return false;
    Engine::Vector3 offset = target->GetFrontPosition() - GetRangeRoot();
    // A rectangle counts depth alone: an offset of (3, 0, 4) is 4 away, but 5 in the other shapes.
    float distance = _rangeConfig->WeaponRangeAreaType() == WeaponRangeAreaType::Rectangle ? std::abs(offset.z) : glm::length(offset);
    // The multiplier stretches only the outer limit. With real limits 2 and 10 and a multiplier of
    // 1.5, distances from 2 to 15 pass, both ends included.
    return distance <= CalculateRealRange(MaxRelativeRange()) * rangeMultiplier && distance >= CalculateRealRange(_relativeMinimalRange) &&
           IsTargetValid(target);
}

void WeaponRange::Limit(TargetFilter& filter, float rangeMultiplier) const {
    // A round limit would drop units far to the side whose depth is still in range.
    if (_rangeConfig->WeaponRangeAreaType() == WeaponRangeAreaType::Rectangle) return;
    filter.centre = GetRangeRoot();
    filter.reach = CalculateRealRange(MaxRelativeRange()) * rangeMultiplier;
}

IUnit* WeaponRange::FindInRange(ITargetResolver* resolver) const {
    RunInstance* run = resolver ? _weapon->Run() : nullptr;
    if (!run) return nullptr;
    auto isInRange = [this](IUnit& unit) { return IsTargetInRange(&unit); };
    TargetFilter filter = isInRange;
    Limit(filter);
    return run->GetTargetByFilter(*_weapon, *resolver, &filter);
}

}  // namespace Entities::Level

/*
 * Turns a least and a greatest range into the scale of a disc and the places of the parts of a
 * rectangle. SetRange either applies a range at once or sets up an animation that OnFrame carries
 * on, and both paths end in UpdateVisual. A separate timer, started by SetActive, hides the
 * display again.
 */
#include "game/level/fight/attachments/RangeVisualizer.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "game/level/fight/pace/Clock.h"

namespace Entities::Level {

bool RangeVisualizer::IsActive() const { return _activeToggle && _activeToggle->State(); }

void RangeVisualizer::OnStart() {
    // If SetActive(true) ran before the start, its timer is running and the display stays visible.
    if (_activeToggle && _timeLeft <= 0) _activeToggle->SetState(false, true);
}

void RangeVisualizer::SetActive(bool active) {
    if (_activeToggle && _activeToggle->State() != active) _activeToggle->SetState(active);
    _timeLeft = active ? AUTO_HIDE_DELAY : 0;
}

void RangeVisualizer::OnFrame() {
    float delta = FrameSeconds();
    if (_timeLeft > 0 && (_timeLeft -= delta) <= 0) SetActive(false);
    if (_changeTime >= RANGE_CHANGE_DURATION) return;
    _changeTime = std::min(_changeTime + delta, RANGE_CHANGE_DURATION);
    _range = glm::mix(_from, _goal, glm::smoothstep(0.0f, 1.0f, _changeTime / RANGE_CHANGE_DURATION));
    UpdateVisual();
}

// Corrects the size in each frame, because new towers grow.
void RangeVisualizer::OnLateFrame() {
    if (_root && IsActive()) GetTransform().SetWorldPose(*_root, {1, 0, 0, 0}, {1, 1, 1});
}

bool RangeVisualizer::SetRange(float minRange, float maxRange, bool animate) {
    Engine::Vector2 range(minRange, maxRange);
    bool hasChanged = _range && glm::distance(*_range, range) > 1e-5f;
    if (animate && hasChanged) {
        // A call during an animation starts from the range shown at that moment, so the display
        // doesn't jump.
        _from = *_range;
        _goal = range;
        _changeTime = 0;
        return true;
    }
    _range = range;
    // Ends a running animation, which would otherwise overwrite this range in the next frame.
    _changeTime = RANGE_CHANGE_DURATION;
    UpdateVisual();
    return hasChanged;
}

void RangeVisualizer::SetRangeType(WeaponRangeAreaType rangeType) {
    _rangeType = rangeType;
    UpdateVisual();
}

void RangeVisualizer::UpdateVisual() {
    if (_rangeTypeSwitcher) _rangeTypeSwitcher->ApplyState(_rangeType);
    if (!_range) return;
    // For a range from 2 to 10, the disc is scaled to 20, length is 8, the rectangle is placed at
    // 6 and its ends at -4 and 4.
    float length = _range->y - _range->x;
    if (_rangeDisc) _rangeDisc->SetLocalScale(Engine::Vector3(2 * _range->y));
    auto setDepth = [](const Engine::Ref<Engine::Transform>& part, float z) {
        if (!part) return;
        Engine::Vector3 position = part->LocalPosition();
        part->SetLocalPosition({position.x, position.y, z});
    };
    setDepth(_rangeRect, _range->x + length / 2);
    setDepth(_rangeRectMin, -length / 2);
    setDepth(_rangeRectMax, length / 2);
    if (_rangeRectFill) _rangeRectFill->SetLocalScale({1, 1, length});
}

void RangeVisualizer::Describe(Engine::TypeBuilder<RangeVisualizer>& type) {
    using Self = RangeVisualizer;
    type.Fields<&Self::_activeToggle, &Self::_rangeTypeSwitcher, &Self::_rangeDisc, &Self::_rangeRect, &Self::_rangeRectMin, &Self::_rangeRectMax,
                &Self::_rangeRectFill>();
}

}  // namespace Entities::Level

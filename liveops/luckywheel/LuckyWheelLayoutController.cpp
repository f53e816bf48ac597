/*
 * Connects the segments of a wheel with the animations that run over them. OnCreate must come
 * first, as it fills the segment list and gives each animation its wheel. Then Initialize picks
 * the spin animation for the count type, PlayCurrentAnimation runs it, and SkipAnimation cuts it
 * short and lights the won segments at once.
 */
#include "liveops/luckywheel/LuckyWheelLayoutController.h"

#include "engine/types/Type.h"
#include "framework/economy/displays/RewardDisplays.h"

namespace Entities::LuckyWheel {

void LuckyWheelSegmentDisplay::Initialize(const Orvo::Rewards::Reward& reward) {
    _rewardInstance = reward;
    ShowReward(_rewardDisplay, reward);
}

void LuckyWheelLayoutController::OnCreate() {
    for (const auto& segment : _segmentDisplays) {
        // Empty references are left out, so the indices in _segments have no gaps and may differ
        // from those in _segmentDisplays.
        if (segment) _segments.Add(*segment);
    }
    _enableAnimation.Initialize(*this);
    _singleAnimation.Initialize(*this);
    _tripleAnimation.Initialize(*this);
    _quintupleAnimation.Initialize(*this);
}

void LuckyWheelLayoutController::Initialize(LuckyWheelCountType countType, std::vector<int> selectedIndices) {
    _selectedIndices = std::move(selectedIndices);
    // Stops the previous spin while _currentAnimation still points to it.
    if (_currentAnimation) _currentAnimation->Kill();
    switch (countType) {
        case LuckyWheelCountType::Single: _currentAnimation = &_singleAnimation; break;
        case LuckyWheelCountType::Triple: _currentAnimation = &_tripleAnimation; break;
        case LuckyWheelCountType::Quintuple: _currentAnimation = &_quintupleAnimation; break;
        default: throw std::out_of_range("countType");
    }
    _segments.DeselectAll();
}

Engine::Sequence& LuckyWheelLayoutController::PlayCurrentAnimation() {
    _segments.DeselectAll();
    return _currentAnimation->Play();
}

void LuckyWheelLayoutController::SkipAnimation() {
    // The animation is killed first, so that it can't change the segments after the final
    // selection is shown.
    if (_currentAnimation) _currentAnimation->Kill();
    _segments.ShowSelection(_selectedIndices);
}

void LuckyWheelSegmentDisplay::Describe(Engine::TypeBuilder<LuckyWheelSegmentDisplay>& type) {
    type.Base<AWheelSegmentDisplay>();
    type.Field<&LuckyWheelSegmentDisplay::_rewardDisplay>();
}
void LuckyWheelLayoutController::Describe(Engine::TypeBuilder<LuckyWheelLayoutController>& type) {
    using Self = LuckyWheelLayoutController;
    type.Field("segments", &Self::_segmentDisplays);
    type.Fields<&Self::_enableAnimation, &Self::_singleAnimation, &Self::_tripleAnimation, &Self::_quintupleAnimation>();
}

}  // namespace Entities::LuckyWheel

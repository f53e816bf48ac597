/*
 * Declares the wheel as a component that owns its segment list, the won indices and its
 * animations. The caller sets a spin up with Initialize before playing it, and gets a sequence
 * back to which it can attach callbacks.
 */
#pragma once

#include "framework/economy/Fwd.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "liveops/luckywheel/LuckyWheelAnimations.h"

namespace Entities::LuckyWheel {

// Keeps the reward next to its display, so that other code can ask a segment what it shows.
class LuckyWheelSegmentDisplay : public AWheelSegmentDisplay {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelSegmentDisplay>& type);
    // Shows the reward in the segment. If reward is null, the segment stays empty.
    void Initialize(const Orvo::Rewards::Reward& reward);
    const Orvo::Rewards::Reward& RewardInstance() const { return _rewardInstance; }

private:
    Engine::Ref<Orvo::Rewards::ARewardInstanceDisplayController> _rewardDisplay;
    Orvo::Rewards::Reward _rewardInstance;
};

// A ring of segments with a highlight that runs around it.
class LuckyWheelLayoutController : public Engine::Component, public IWheel {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelLayoutController>& type);

    void Initialize(LuckyWheelCountType countType, std::vector<int> selectedIndices);
    // The cast holds because OnCreate adds only LuckyWheelSegmentDisplay objects to _segments. The
    // index wraps around; the result is null if there are no segments.
    LuckyWheelSegmentDisplay* SegmentAt(int index) const { return static_cast<LuckyWheelSegmentDisplay*>(_segments.At(index)); }
    const WheelSegments& Segments() const override { return _segments; }
    const std::vector<int>& SelectedIndices() const { return _selectedIndices; }
    ALuckyWheelSpinAnimation* CurrentAnimation() const { return _currentAnimation; }

    Engine::Sequence& PlayEnable() { return _enableAnimation.Play(); }
    Engine::Sequence& PlayCurrentAnimation();
    void SkipAnimation();

protected:
    void OnCreate() override;

private:
    std::vector<Engine::Ref<LuckyWheelSegmentDisplay>> _segmentDisplays;
    LuckyWheelEnableAnimation _enableAnimation;
    LuckyWheelSpinAnimationSingle _singleAnimation;
    LuckyWheelSpinAnimationTriple _tripleAnimation;
    LuckyWheelSpinAnimationQuintuple _quintupleAnimation;

    WheelSegments _segments;
    std::vector<int> _selectedIndices;
    // Points to one of the three spin animations above and doesn't own it; null until Initialize
    // has run.
    ALuckyWheelSpinAnimation* _currentAnimation = nullptr;
};

}  // namespace Entities::LuckyWheel

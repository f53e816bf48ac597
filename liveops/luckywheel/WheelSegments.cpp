/*
 * Holds the behavior that wheels share: lighting and flashing segments, reaching them by a
 * wrapping index, and building tweens and sequences that count steps or chain several turns.
 * WheelSegments passes calls on to the segments and skips missing ones. CountSteps turns a running
 * tween into calls for whole steps, which LuckyWheelEnableAnimation uses to light the ring.
 */
#include "liveops/luckywheel/WheelSegments.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"

namespace Entities::LuckyWheel {

using Orvo::Audio::ISoundManager;

void AWheelSegmentDisplay::SetSelected(bool state, bool immediate) {
    Orvo::View::SetToggle(_selectedToggle, state, immediate);
    // Sounds only for an animated selection, so resetting the wheel or showing the result after a
    // skip makes no selection sound.
    if (state && !immediate) ISoundManager::Play(_selectedSound.Get());
}

void AWheelSegmentDisplay::PlayHighlightAnimation(bool fast) {
    const auto& animation = fast ? _fastHighlightAnimation : _smoothHighlightAnimation;
    if (animation) animation->Play();
    ISoundManager::Play(_highlightSound.Get());
}

void AWheelSegmentDisplay::KillHighlightAnimation() {
    // Which of the two was played isn't remembered, so both are killed.
    for (const auto& animation : {_smoothHighlightAnimation, _fastHighlightAnimation}) {
        if (animation) animation->Kill(true);
    }
}

// With 16 segments, -1 gives 15 and 17 gives 1. WrapIndex returns 0 for an empty wheel too, so
// Count() must be checked before the access.
AWheelSegmentDisplay* WheelSegments::At(int index) const { return Count() ? _segments[WrapIndex(index)].Get() : nullptr; }

void WheelSegments::Highlight(int index, bool fast) const {
    if (auto* segment = At(index)) segment->PlayHighlightAnimation(fast);
}

void WheelSegments::SetAllDisabled() const {
    ForEach([](AWheelSegmentDisplay& segment) { segment.SetEnabled(false, true); });
}

void WheelSegments::DeselectAll() const {
    ForEach([](AWheelSegmentDisplay& segment) { segment.SetSelected(false, true); });
}

void WheelSegments::ShowSelection(const std::vector<int>& indices) const {
    // Highlights are stopped first, so that none keeps flashing over the result.
    ForEach([](AWheelSegmentDisplay& segment) { segment.KillHighlightAnimation(); });
    DeselectAll();
    for (int index : indices) {
        if (auto* segment = At(index)) segment->SetSelected(true, true);
    }
}

Engine::Tween& CountSteps(const Engine::Tracked& owner, int from, int to, float duration, const Orvo::Tweening::EaseBundle& ease,
                          std::function<void(int)> onStep) {
    // last starts empty, so the first value is reported too, even if it is 0. For the updates 0,
    // 0, 1, 3, onStep gets 0, 1 and 3.
    auto notify = [onStep = std::move(onStep), last = std::optional<int>()](const int& step) mutable {
        if (std::exchange(last, step) != step) onStep(step);
    };
    auto& tween = Engine::Animate<int>([from] { return from; }, notify, to, duration);
    return tween.SetSubject(owner).SetEase(ease.Function());
}

// Three draws give the first turn, a pause, a next turn, a pause and a next turn. DurationOf adds
// up the same parts, so the two must be changed together.
void SpinTimes::AppendTurns(Engine::Sequence& sequence, int draws, Turn spin, Engine::FunctionRef<void(int draw)> show) const {
    for (int draw = 0; draw < draws; ++draw) {
        if (draw > 0) sequence.AppendInterval(_nextDelay);
        if (draw == 0) spin(draw, _rotations, _duration, _ease);
        else spin(draw, _nextRotations, _nextDuration, _nextEase);
        show(draw);
    }
}

void LuckyWheelEnableAnimation::PopulateSequenceDynamic(Engine::Sequence& sequence) {
    Engine::Ref<IWheel> wheel(&Parent());
    // next is the first step not yet done and is kept between calls: if step jumps from 0 to 2,
    // steps 1 and 2 are both done. With 16 segments, step 1 lights the segments 1, 5, 9 and 13.
    auto enable = [wheel, next = 0](int step) mutable {
        const WheelSegments& segments = wheel->Segments();
        for (; next <= step; ++next) {  // a long frame may skip steps
            for (int i = next; i < segments.Count(); i += 4) {
                if (auto* segment = segments.At(i)) segment->SetEnabled(true);
            }
        }
    };
    // The cast is needed because IWheel doesn't derive from Tracked, which the owner of the tween
    // must be.
    sequence.Append(CountSteps(*Engine::As<Engine::Tracked>(&Parent()), 0, 3, _duration, _ease, enable));
}

void AWheelSegmentDisplay::Describe(Engine::TypeBuilder<AWheelSegmentDisplay>& type) {
    using Self = AWheelSegmentDisplay;
    type.Field("smoothHighlight", &Self::_smoothHighlightAnimation);
    type.Field("fastHighlight", &Self::_fastHighlightAnimation);
    type.Fields<&Self::_highlightSound, &Self::_selectedSound, &Self::_enabledToggle, &Self::_selectedToggle>();
}
void LuckyWheelEnableAnimation::Describe(Engine::TypeBuilder<LuckyWheelEnableAnimation>& type) {
    AParentedTweenAnimationField::Describe(type);
    type.Field<&LuckyWheelEnableAnimation::_duration>().AtLeast(0);
    type.Field<&LuckyWheelEnableAnimation::_ease>();
}

}  // namespace Entities::LuckyWheel

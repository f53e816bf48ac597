/*
 * Builds the tween sequences that show the drawn segments, either with a moving highlight or by
 * turning the ring. The highlight versions count steps over the segments that can be won: one
 * round has as many steps as there are such segments, and a modulo turns a step into a position.
 * Each movement is paired with a reveal callback that passes the index of the draw to the layout
 * controller.
 */
#include "liveops/seasons/luckydraw/LuckyDrawAnimations.h"

#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "liveops/seasons/luckydraw/LuckyDrawLayoutController.h"

namespace Entities::Seasonality {

void ALuckyDrawAnimation::AppendReveal(Engine::Sequence& sequence, int draw) {
    sequence.AppendCallback([wheel = Engine::Ref<LuckyDrawLayoutController>(&Parent()), draw] {
        if (wheel) wheel->Reveal(draw);
    });
}

void ALuckyDrawAnimation::AppendLight(Engine::Sequence& sequence, int from, int to, float duration, const EaseBundle& ease, std::vector<int> order) {
    auto highlightStep = [wheel = &Parent(), validIndices = Parent().GetValidIndices(), order = std::move(order)](int step) {
        auto count = static_cast<int>(validIndices.size());
        wheel->SetInnerWheelStep(step, count);
        // A step beyond the entries of order uses its own number as the position, which the modulo
        // wraps: with 5 valid segments, position 17 highlights validIndices[2]. The populate
        // methods that call this return early if there are no valid segments, so count isn't 0
        // here.
        int position = step < std::ssize(order) ? order[std::max(step, 0)] : step;
        wheel->Segments().Highlight(validIndices[(position % count + count) % count]);
    };
    sequence.Append(LuckyWheel::CountSteps(Parent(), from, to, duration, ease, std::move(highlightStep)));
}

// The result is an index into the valid segments, not into the whole wheel: if segments 1, 4 and 6
// can be won and 6 was drawn, it is 2. A segment that isn't among them gives 3 % 3 = 0. There must
// be at least one valid segment, or the modulo divides by zero.
int ALuckyDrawAnimation::PositionOf(int draw) const {
    std::vector<int> validIndices = Parent().GetValidIndices();
    return static_cast<int>(std::ranges::find(validIndices, Parent().SelectedIndices()[draw]) - validIndices.begin()) %
           static_cast<int>(validIndices.size());
}

void LuckyDrawAnimationSingle::PopulateSequenceDynamic(Engine::Sequence& sequence) {
    auto count = static_cast<int>(Parent().GetValidIndices().size());
    if (count == 0) return;
    // With 5 valid segments, the reward at position 2 and 3 rotations, this is 17, and 17 % 5 = 2
    // stops at the reward. The random order is made for the steps before the last one, so the last
    // still uses its own number.
    int steps = PositionOf(0) + count * _rotations;
    std::vector<int> order;
    if (_randomize) {
        for (int index : Orvo::Utils::RandomHelper::RandomIndexEnumerate(steps)) order.push_back(index);
    }
    AppendLight(sequence, 0, steps, _duration, _ease, std::move(order));
    AppendReveal(sequence, 0);
}

void LuckyDrawAnimationMultiple::PopulateSequenceDynamic(Engine::Sequence& sequence) {
    auto count = static_cast<int>(Parent().GetValidIndices().size());
    if (count == 0) return;
    int end = 0;
    auto spin = [&](int draw, int rotations, float duration, const EaseBundle& ease) {
        int stepsToReward = PositionOf(draw) - (draw > 0 ? PositionOf(draw - 1) : 0);
        bool isBehind = draw > 0 && stepsToReward < 1;  // the same or an earlier segment can only be reached in the next round
        // Each draw starts at the step where the previous one ended. With 5 valid segments, no
        // rotations and rewards at positions 3 and 1, the first ends at 3. The second needs -2 + 5
        // = 3 steps and ends at 6, and 6 % 5 = 1.
        int start = std::exchange(end, end + (isBehind ? stepsToReward + count : stepsToReward) + count * rotations);
        AppendLight(sequence, start, end, duration, ease);
    };
    AppendTurns(sequence, static_cast<int>(Parent().SelectedIndices().size()), spin, [&](int draw) { AppendReveal(sequence, draw); });
}

float LuckyDrawAnimationWheel::TotalDuration() const {
    auto draws = static_cast<int>(Parent().SelectedIndices().size());
    // Must match the spins in PopulateSequenceDynamic, where the first of several draws takes
    // _multiDuration instead of its normal time.
    return draws < 2 ? DurationOf(1) : _multiDuration + NextDurationOf(draws);
}

void LuckyDrawAnimationWheel::PopulateSequenceDynamic(Engine::Sequence& sequence) {
    const std::vector<int>& drawn = Parent().SelectedIndices();
    if (Parent().Segments().Count() == 0) return;
    float angle = Parent().RingAngle();
    auto spin = [&](int draw, int rotations, float duration, const EaseBundle& ease) {
        bool isFirstOfMany = draw == 0 && drawn.size() > 1;
        sequence.Append(Parent().CreateRingSpinTween(drawn[draw], isFirstOfMany ? _multiRotations : rotations,
                                                     isFirstOfMany ? _multiDuration : duration, ease, angle));
    };
    AppendTurns(sequence, static_cast<int>(drawn.size()), spin, [&](int draw) { AppendReveal(sequence, draw); });
}

void LuckyDrawAnimationSingle::Describe(Engine::TypeBuilder<LuckyDrawAnimationSingle>& type) {
    AParentedTweenAnimationField::Describe(type);
    type.Field<&LuckyDrawAnimationSingle::_rotations>().AtLeast(0);
    type.Field<&LuckyDrawAnimationSingle::_randomize>();
    type.Field<&LuckyDrawAnimationSingle::_duration>().AtLeast(0);
    type.Field<&LuckyDrawAnimationSingle::_ease>();
}
void LuckyDrawAnimationMultiple::Describe(Engine::TypeBuilder<LuckyDrawAnimationMultiple>& type) {
    AParentedTweenAnimationField::Describe(type);
    DescribeTimes(type);
}
void LuckyDrawAnimationWheel::Describe(Engine::TypeBuilder<LuckyDrawAnimationWheel>& type) {
    AParentedTweenAnimationField::Describe(type);
    DescribeTimes(type);
    type.Field<&LuckyDrawAnimationWheel::_multiRotations>().AtLeast(0);
    type.Field<&LuckyDrawAnimationWheel::_multiDuration>().AtLeast(0);
}

}  // namespace Entities::Seasonality

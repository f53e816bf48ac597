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

void ALuckyDrawAnimation::AppendLight(Engine::Sequence& sequence, int from, int to, float duration, const EaseBundle& ease,
                                      std::vector<int> order) {
    auto light = [wheel = &Parent(), valid = Parent().GetValidIndices(), order = std::move(order)](int step) {
        auto count = static_cast<int>(valid.size());
        wheel->SetInnerWheelStep(step, count);
        int position = step < std::ssize(order) ? order[std::max(step, 0)] : step;
        wheel->Segments().Highlight(valid[(position % count + count) % count]);
    };
    sequence.Append(LuckyWheel::CountSteps(Parent(), from, to, duration, ease, std::move(light)));
}

int ALuckyDrawAnimation::PositionOf(int draw) const {
    std::vector<int> valid = Parent().GetValidIndices();
    return static_cast<int>(std::ranges::find(valid, Parent().SelectedIndices()[draw]) - valid.begin()) % static_cast<int>(valid.size());
}

void LuckyDrawAnimationSingle::PopulateSequenceDynamic(Engine::Sequence& sequence) {
    auto count = static_cast<int>(Parent().GetValidIndices().size());
    if (count == 0) return;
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
    int end = PositionOf(0) + count * _rotations;
    AppendLight(sequence, 0, end, _duration, _ease);
    AppendReveal(sequence, 0);
    for (int draw = 1; draw < std::ssize(Parent().SelectedIndices()); ++draw) {
        int ahead = PositionOf(draw) - PositionOf(draw - 1);
        int start = std::exchange(end, end + (ahead < 1 ? ahead + count : ahead) + count * _nextRotations);
        sequence.AppendInterval(_nextDelay);
        AppendLight(sequence, start, end, _nextDuration, _nextEase);
        AppendReveal(sequence, draw);
    }
}

float LuckyDrawAnimationWheel::TotalDuration() const {
    auto draws = static_cast<float>(Parent().SelectedIndices().size());
    return draws < 2 ? _duration : _multiDuration + (_nextDelay + _nextDuration) * (draws - 1);
}

void LuckyDrawAnimationWheel::PopulateSequenceDynamic(Engine::Sequence& sequence) {
    const std::vector<int>& drawn = Parent().SelectedIndices();
    if (Parent().Segments().Count() == 0 || drawn.empty()) return;
    bool isSingle = drawn.size() < 2;
    float angle = Parent().RingAngle();
    sequence.Append(
        Parent().CreateRingSpinTween(drawn[0], isSingle ? _rotations : _multiRotations, isSingle ? _duration : _multiDuration, _ease, angle));
    AppendReveal(sequence, 0);
    for (int draw = 1; draw < std::ssize(drawn); ++draw) {
        sequence.AppendInterval(_nextDelay);
        sequence.Append(Parent().CreateRingSpinTween(drawn[draw], _nextRotations, _nextDuration, _nextEase, angle));
        AppendReveal(sequence, draw);
    }
}

void LuckyDrawAnimationSingle::Describe(Engine::TypeBuilder<LuckyDrawAnimationSingle>& type) {
    AParentedTweenAnimationField::Describe(type);
    type.Field("rotations", &LuckyDrawAnimationSingle::_rotations).AtLeast(0);
    type.Field("randomize", &LuckyDrawAnimationSingle::_randomize);
    type.Field("duration", &LuckyDrawAnimationSingle::_duration).AtLeast(0);
    type.Field("ease", &LuckyDrawAnimationSingle::_ease);
}
void LuckyDrawAnimationMultiple::Describe(Engine::TypeBuilder<LuckyDrawAnimationMultiple>& type) {
    AParentedTweenAnimationField::Describe(type);
    type.Field("rotations", &LuckyDrawAnimationMultiple::_rotations).AtLeast(0);
    type.Field("duration", &LuckyDrawAnimationMultiple::_duration).AtLeast(0);
    type.Field("ease", &LuckyDrawAnimationMultiple::_ease);
    type.Field("nextDelay", &LuckyDrawAnimationMultiple::_nextDelay).AtLeast(0);
    type.Field("nextRotations", &LuckyDrawAnimationMultiple::_nextRotations).AtLeast(0);
    type.Field("nextDuration", &LuckyDrawAnimationMultiple::_nextDuration).AtLeast(0);
    type.Field("nextEase", &LuckyDrawAnimationMultiple::_nextEase);
}
void LuckyDrawAnimationWheel::Describe(Engine::TypeBuilder<LuckyDrawAnimationWheel>& type) {
    AParentedTweenAnimationField::Describe(type);
    type.Field("rotations", &LuckyDrawAnimationWheel::_rotations).AtLeast(0);
    type.Field("duration", &LuckyDrawAnimationWheel::_duration).AtLeast(0);
    type.Field("ease", &LuckyDrawAnimationWheel::_ease);
    type.Field("multiRotations", &LuckyDrawAnimationWheel::_multiRotations).AtLeast(0);
    type.Field("multiDuration", &LuckyDrawAnimationWheel::_multiDuration).AtLeast(0);
    type.Field("nextDelay", &LuckyDrawAnimationWheel::_nextDelay).AtLeast(0);
    type.Field("nextRotations", &LuckyDrawAnimationWheel::_nextRotations).AtLeast(0);
    type.Field("nextDuration", &LuckyDrawAnimationWheel::_nextDuration).AtLeast(0);
    type.Field("nextEase", &LuckyDrawAnimationWheel::_nextEase);
}

}  // namespace Entities::Seasonality

/*
 * Builds the light runs of a wheel spin as steps and callbacks in a sequence. Each animation reads
 * the selected segments of the wheel, appends runs that end on them and then marks them, so the
 * selection must be set before the sequence is built. Steps count on past the number of segments
 * to make full rotations. The callbacks run later, while the sequence plays.
 */
#include "liveops/luckywheel/LuckyWheelAnimations.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "liveops/luckywheel/LuckyWheelLayoutController.h"

namespace Entities::LuckyWheel {

// Also fails for a wheel without segments. The caller then appends nothing, although TotalDuration
// still returns the full time.
bool ALuckyWheelSpinAnimation::CheckValidity(int requiredCount) const {
    auto selectedCount = std::ssize(Parent().SelectedIndices());
    if (selectedCount >= requiredCount && Parent().Segments().Count() > 0) return true;
    Debug::LogError(
        fmt::format("Not enough selected indices for the {} spin animation. ({}/{})", Engine::EnumText(CountType()), selectedCount, requiredCount),
        &Parent());
    return false;
}

// Steps may go beyond the number of segments, and from may be greater than to, as in the quintuple
// intro, which counts down from 10 to 2.
void ALuckyWheelSpinAnimation::AppendLight(Engine::Sequence& sequence, int from, int to, float duration, const EaseBundle& ease,
                                           std::function<void(int)> onStep) {
    if (!onStep) onStep = [wheel = &Parent()](int step) { wheel->Segments().Highlight(step); };
    sequence.Append(CountSteps(Parent(), from, to, duration, ease, std::move(onStep)));
}

void ALuckyWheelSpinAnimation::AppendSelection(Engine::Sequence& sequence, int index) {
    // The segment is looked up when the callback runs. The wheel may be gone by then, or have no
    // such segment, and then nothing is marked.
    sequence.AppendCallback([wheel = Engine::Ref<LuckyWheelLayoutController>(&Parent()), index] {
        auto* segment = wheel ? wheel->Segments().At(index) : nullptr;
        if (segment) segment->SetSelected(true);
    });
}

void LuckyWheelSpinAnimationSingle::PopulateSequenceDynamic(Engine::Sequence& sequence) {
    if (!CheckValidity(1)) return;
    int wonIndex = Parent().SelectedIndices()[0];
    // With 12 segments, 3 rotations and won index 5, the light runs from 0 to 41, which is segment
    // 5 after three full turns.
    AppendLight(sequence, 0, wonIndex + Parent().Segments().Count() * _rotations, _duration, _ease);
    AppendSelection(sequence, wonIndex);
}

void LuckyWheelSpinAnimationTriple::PopulateSequenceDynamic(Engine::Sequence& sequence) {
    if (!CheckValidity(3)) return;
    const WheelSegments& segments = Parent().Segments();
    // Steps count on through all three turns, so the intro happens once and not again in each
    // turn. introCount is copied, because the steps run after this function has returned.
    auto highlightStep = [&segments, introCount = _introCount](int step) {
        bool isIntro = step < introCount;
        segments.Highlight(step, isIntro);
        if (!isIntro) return;
        segments.Highlight(step + 5, true);
        segments.Highlight(step + 10, true);
    };
    const std::vector<int>& wonIndices = Parent().SelectedIndices();
    int end = 0;
    // Each run starts where the previous one ended. With 15 segments, one rotation per turn and
    // won indices 4 and 9, the first run goes from 0 to 19 and the second from 19 to 39, which are
    // segments 4 and 9.
    auto spin = [&](int draw, int rotations, float duration, const EaseBundle& ease) {
        int stepsToReward = segments.GetIndexDiff(draw > 0 ? wonIndices[draw - 1] : 0, wonIndices[draw]);
        int start = std::exchange(end, end + stepsToReward + rotations * segments.Count());
        AppendLight(sequence, start, end, duration, ease, highlightStep);
    };
    AppendTurns(sequence, 3, spin, [&](int draw) { AppendSelection(sequence, wonIndices[draw]); });
}

void LuckyWheelSpinAnimationQuintuple::AppendIntro(Engine::Sequence& sequence) {
    const WheelSegments& segments = Parent().Segments();
    auto highlightBothSides = [&segments](int step) {
        segments.Highlight(step);
        segments.Highlight(segments.GetMirrorIndex(step));
    };
    for (int i = 0; i < _intro1Count; ++i) {
        AppendLight(sequence, 10, 2, _intro1Duration, _intro1Ease, highlightBothSides);
        sequence.AppendInterval(i + 1 < _intro1Count ? _intro1Delay : _intro1EndDelay);
    }
    for (int i = 0; i < _intro2Count; ++i) {
        sequence.AppendCallback([wheel = Engine::Ref<LuckyWheelLayoutController>(&Parent())] {
            for (int segment = 0; wheel && segment < wheel->Segments().Count(); ++segment) wheel->Segments().Highlight(segment);
        });
        sequence.AppendInterval(i + 1 < _intro2Count ? _intro2Delay : _intro2EndDelay);
    }
}

// One selected index is enough, because only the last one is read and the other four are counted
// back from it: 7 gives 7, 6, 5, 4 and 3.
void LuckyWheelSpinAnimationQuintuple::PopulateSequenceDynamic(Engine::Sequence& sequence) {
    if (!CheckValidity(1)) return;
    AppendIntro(sequence);
    int last = Parent().SelectedIndices().back();
    AppendLight(sequence, 0, last + Parent().Segments().Count() * _rotations, _duration, _ease);
    for (int i = 0; i < 5; ++i) {
        AppendSelection(sequence, last - i);
        sequence.AppendInterval(_selectionDelay);
    }
}

// Must be changed together with AppendIntro and PopulateSequenceDynamic, because it adds up the
// same times. The defaults give 1.7 for the first intro, 0.3 for the flashes, 1 for the run and
// 0.5 for the selections, 3.5 in all. A count of 0 also drops the end delay, as in the loops.
float LuckyWheelSpinAnimationQuintuple::TotalDuration() const {
    auto totalTime = [](int count, float each, float between, float after) {
        return count < 1 ? 0 : static_cast<float>(count) * each + static_cast<float>(count - 1) * between + after;
    };
    return totalTime(_intro1Count, _intro1Duration, _intro1Delay, _intro1EndDelay) + totalTime(_intro2Count, 0, _intro2Delay, _intro2EndDelay) +
           _duration + 5 * _selectionDelay;
}

void LuckyWheelSpinAnimationSingle::Describe(Engine::TypeBuilder<LuckyWheelSpinAnimationSingle>& type) {
    AParentedTweenAnimationField::Describe(type);
    type.Field<&LuckyWheelSpinAnimationSingle::_rotations>().AtLeast(0);
    type.Field<&LuckyWheelSpinAnimationSingle::_duration>().AtLeast(0);
    type.Field<&LuckyWheelSpinAnimationSingle::_ease>();
}
void LuckyWheelSpinAnimationTriple::Describe(Engine::TypeBuilder<LuckyWheelSpinAnimationTriple>& type) {
    AParentedTweenAnimationField::Describe(type);
    DescribeTimes(type);
    // With 0, the spin shows a single light from the first step.
    type.Field<&LuckyWheelSpinAnimationTriple::_introCount>().AtLeast(0);
}
void LuckyWheelSpinAnimationQuintuple::Describe(Engine::TypeBuilder<LuckyWheelSpinAnimationQuintuple>& type) {
    using Self = LuckyWheelSpinAnimationQuintuple;
    AParentedTweenAnimationField::Describe(type);
    type.Field<&Self::_intro1Count>().AtLeast(0);
    type.Field<&Self::_intro1Delay>().AtLeast(0);
    type.Field<&Self::_intro1Duration>().AtLeast(0);
    type.Field<&Self::_intro1Ease>();
    type.Field<&Self::_intro1EndDelay>().AtLeast(0);
    type.Field<&Self::_intro2Count>().AtLeast(0);
    type.Field<&Self::_intro2Delay>().AtLeast(0);
    type.Field<&Self::_intro2EndDelay>().AtLeast(0);
    type.Field<&Self::_rotations>().AtLeast(0);
    type.Field<&Self::_duration>().AtLeast(0);
    type.Field<&Self::_ease>();
    type.Field<&Self::_selectionDelay>().AtLeast(0);
}

}  // namespace Entities::LuckyWheel

#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "framework/core/Fwd.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/view/OptionalWidgets.h"

// Common parts of all wheels with rewards.
namespace Entities::LuckyWheel {

// A segment of a wheel. It flashes when the highlight passes it, and stays lit if it was won.
class AWheelSegmentDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AWheelSegmentDisplay>& type);

    void SetEnabled(bool state, bool immediate = false) { Orvo::View::SetToggle(_enabledToggle, state, immediate); }
    void SetSelected(bool state, bool immediate = false);
    void PlayHighlightAnimation(bool fast = false);
    void KillHighlightAnimation();

private:
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _smoothHighlightAnimation, _fastHighlightAnimation;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _highlightSound, _selectedSound;
    Orvo::View::ToggleRef _enabledToggle, _selectedToggle;
};

// The segments of a wheel, in order. Indices wrap around, so every integer is valid.
class WheelSegments {
public:
    int Count() const { return static_cast<int>(_segments.size()); }
    AWheelSegmentDisplay* At(int index) const;
    void Clear() { _segments.clear(); }
    void Add(AWheelSegmentDisplay& segment) { _segments.emplace_back(&segment); }
    template <class Call>
    void ForEach(Call&& call) const {
        for (int i = 0; i < Count(); ++i) {
            if (auto* segment = At(i)) call(*segment);
        }
    }

    void Highlight(int index, bool fast = false) const;
    void SetAllDisabled() const;
    void DeselectAll() const;
    // Shows the final state of the wheel.
    void ShowSelection(const std::vector<int>& indices) const;

    // Returns the index of the segment on the other side of the wheel, at the same height. The line of symmetry passes through the segment with the
    // index 2.
    int GetMirrorIndex(int index) const { return WrapIndex(4 - index); }
    // Returns the number of steps forwards from one segment to the other.
    int GetIndexDiff(int from, int to) const { return to - from + (to < from ? Count() : 0); }

private:
    int WrapIndex(int index) const { return Count() ? (index % Count() + Count()) % Count() : 0; }

    std::vector<Engine::Ref<AWheelSegmentDisplay>> _segments;
};

class IWheel {
public:
    virtual ~IWheel() = default;
    virtual const WheelSegments& Segments() const = 0;
};

// Creates a tween that counts from one number to the other, and calls onStep when the number changes. A long frame may skip numbers. The tween ends
// when owner is destroyed.
Engine::Tween& CountSteps(const Engine::Tracked& owner, int from, int to, float duration, const Orvo::Tweening::EaseBundle& ease,
                          std::function<void(int)> onStep);

// Durations of a wheel's turn to the first reward and of the turns to further rewards.
class SpinTimes {
protected:
    using EaseBundle = Orvo::Tweening::EaseBundle;
    using Turn = Engine::FunctionRef<void(int draw, int rotations, float duration, const EaseBundle& ease)>;
    SpinTimes(int rotations, float duration, float nextDelay, float nextDuration)
        : _rotations(rotations), _duration(duration), _nextDelay(nextDelay), _nextDuration(nextDuration) {}

    static void DescribeTimes(auto& type) {
        type.template Field<&SpinTimes::_rotations>().AtLeast(0);
        type.template Field<&SpinTimes::_duration>().AtLeast(0);
        type.template Field<&SpinTimes::_ease>();
        type.template Field<&SpinTimes::_nextDelay>().AtLeast(0);
        type.template Field<&SpinTimes::_nextRotations>().AtLeast(0);
        type.template Field<&SpinTimes::_nextDuration>().AtLeast(0);
        type.template Field<&SpinTimes::_nextEase>();
    }
    // For each draw, calls spin and then show, which must append their animations to sequence. Appends a pause between two draws.
    void AppendTurns(Engine::Sequence& sequence, int draws, Turn spin, Engine::FunctionRef<void(int draw)> show) const;
    float DurationOf(int draws) const { return _duration + NextDurationOf(draws); }
    float NextDurationOf(int draws) const { return (_nextDelay + _nextDuration) * static_cast<float>(draws - 1); }

private:
    int _rotations;
    float _duration;
    EaseBundle _ease;
    float _nextDelay;
    int _nextRotations = 1;
    float _nextDuration;
    EaseBundle _nextEase;
};

// Switches the segments on in four steps, every fourth segment at the same time.
class LuckyWheelEnableAnimation : public Orvo::Tweening::AParentedTweenAnimationField<IWheel> {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelEnableAnimation>& type);

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;

private:
    float _duration = 1;
    Orvo::Tweening::EaseBundle _ease;
};

}  // namespace Entities::LuckyWheel

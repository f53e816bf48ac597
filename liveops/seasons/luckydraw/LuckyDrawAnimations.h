#pragma once

#include "liveops/luckywheel/WheelSegments.h"

// Animations that show a draw on the wheel.
namespace Entities::Seasonality {

class LuckyDrawLayoutController;

class ALuckyDrawAnimation : public Orvo::Tweening::AParentedTweenAnimationField<LuckyDrawLayoutController> {
public:
    virtual float TotalDuration() const = 0;

protected:
    using EaseBundle = Orvo::Tweening::EaseBundle;
    void AppendReveal(Engine::Sequence& sequence, int draw);
    // Appends the movement of a highlight over the segments that can be won, and turns the inner wheel with it. from and to are numbers of steps. If
    // order is set, it contains the position of the highlight for each step.
    void AppendLight(Engine::Sequence& sequence, int from, int to, float duration, const EaseBundle& ease, std::vector<int> order = {});
    // Returns the position of a drawn segment among the segments that can be won.
    int PositionOf(int draw) const;
};

// Moves the highlight until it stops at the reward.
class LuckyDrawAnimationSingle : public ALuckyDrawAnimation {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawAnimationSingle>& type);
    float TotalDuration() const override { return _duration; }

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;

private:
    int _rotations = 3;
    bool _randomize = false;  // the highlight jumps in random order
    float _duration = 1;
    EaseBundle _ease;
};

// Moves the highlight from each reward to the next.
class LuckyDrawAnimationMultiple : public ALuckyDrawAnimation, public LuckyWheel::SpinTimes {
public:
    LuckyDrawAnimationMultiple() : SpinTimes(3, 1, 1, 1) {}
    static void Describe(Engine::TypeBuilder<LuckyDrawAnimationMultiple>& type);
    float TotalDuration() const override { return DurationOf(3); }

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;
};

// Turns the ring until the reward is under the pointer.
class LuckyDrawAnimationWheel : public ALuckyDrawAnimation, public LuckyWheel::SpinTimes {
public:
    LuckyDrawAnimationWheel() : SpinTimes(4, 3.5f, 0.7f, 1.6f) {}
    static void Describe(Engine::TypeBuilder<LuckyDrawAnimationWheel>& type);
    float TotalDuration() const override;

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;

private:
    int _multiRotations = 2;  // full turns before the first reward if there are several draws
    float _multiDuration = 1;
};

}  // namespace Entities::Seasonality

#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"

// How a wheel shows what was drawn.
namespace Entities::Seasonality {

class LuckyDrawLayoutController;

class ALuckyDrawAnimation : public Orvo::Tweening::AParentedTweenAnimationField<LuckyDrawLayoutController> {
public:
    virtual float TotalDuration() const = 0;

protected:
    using EaseBundle = Orvo::Tweening::EaseBundle;
    void AppendReveal(Engine::Sequence& sequence, int draw);
    // A light runs over the segments that can be won, the inner wheel with it.
    void AppendLight(Engine::Sequence& sequence, int from, int to, float duration, const EaseBundle& ease, std::vector<int> order = {});
    // Which of those segments a draw has brought.
    int PositionOf(int draw) const;
};

// The light stops at the reward.
class LuckyDrawAnimationSingle : public ALuckyDrawAnimation {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawAnimationSingle>& type);
    float TotalDuration() const override { return _duration; }

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;

private:
    int _rotations = 3;
    bool _randomize = false;  // it jumps to and fro
    float _duration = 1;
    EaseBundle _ease;
};

// It goes on from each reward to the next.
class LuckyDrawAnimationMultiple : public ALuckyDrawAnimation {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawAnimationMultiple>& type);
    float TotalDuration() const override { return _duration + 2 * (_nextDelay + _nextDuration); }  // for three

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;

private:
    int _rotations = 3;
    float _duration = 1;
    EaseBundle _ease;
    float _nextDelay = 1;
    int _nextRotations = 1;
    float _nextDuration = 1;
    EaseBundle _nextEase;
};

// The ring itself turns until the reward is under the pointer.
class LuckyDrawAnimationWheel : public ALuckyDrawAnimation {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawAnimationWheel>& type);
    float TotalDuration() const override;

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;

private:
    int _rotations = 4;
    float _duration = 3.5f;
    EaseBundle _ease;
    int _multiRotations = 2;  // of the first of several
    float _multiDuration = 1;
    float _nextDelay = 0.7f;
    int _nextRotations = 1;
    float _nextDuration = 1.6f;
    EaseBundle _nextEase;
};

}  // namespace Entities::Seasonality

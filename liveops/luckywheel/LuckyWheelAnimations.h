#pragma once

#include "liveops/luckywheel/WheelSegments.h"

// Animations of the highlight that runs around the wheel and stops at the won rewards.
namespace Entities::LuckyWheel {

class LuckyWheelLayoutController;

// Number of rewards that one spin wins.
enum class LuckyWheelCountType { Single = 1, Triple = 3, Quintuple = 5 };

class ALuckyWheelSpinAnimation : public Orvo::Tweening::AParentedTweenAnimationField<LuckyWheelLayoutController> {
public:
    virtual LuckyWheelCountType CountType() const = 0;
    virtual float TotalDuration() const = 0;

protected:
    using EaseBundle = Orvo::Tweening::EaseBundle;
    // Logs an error and returns false if too few segments are selected.
    bool CheckValidity(int requiredCount) const;
    void AppendLight(Engine::Sequence& sequence, int from, int to, float duration, const EaseBundle& ease, std::function<void(int)> onStep = {});
    void AppendSelection(Engine::Sequence& sequence, int index);
};

class LuckyWheelSpinAnimationSingle : public ALuckyWheelSpinAnimation {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelSpinAnimationSingle>& type);
    LuckyWheelCountType CountType() const override { return LuckyWheelCountType::Single; }
    float TotalDuration() const override { return _duration; }

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;

private:
    int _rotations = 3;
    float _duration = 1;
    EaseBundle _ease;
};

// Starts with three highlights. Then one of them moves to each reward.
class LuckyWheelSpinAnimationTriple : public ALuckyWheelSpinAnimation, public SpinTimes {
public:
    LuckyWheelSpinAnimationTriple() : SpinTimes(3, 1, 1, 1) {}
    static void Describe(Engine::TypeBuilder<LuckyWheelSpinAnimationTriple>& type);
    LuckyWheelCountType CountType() const override { return LuckyWheelCountType::Triple; }
    float TotalDuration() const override { return DurationOf(3); }

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;

private:
    int _introCount = 25;  // the number of steps at the start of the spin that show three highlights
};

// Moves two highlights up both sides and flashes the whole wheel. Then one highlight runs to the rewards, which are next to each other.
class LuckyWheelSpinAnimationQuintuple : public ALuckyWheelSpinAnimation {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelSpinAnimationQuintuple>& type);
    LuckyWheelCountType CountType() const override { return LuckyWheelCountType::Quintuple; }
    float TotalDuration() const override;

protected:
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override;

private:
    void AppendIntro(Engine::Sequence& sequence);

    int _intro1Count = 2;
    float _intro1Delay = 0.5f;
    float _intro1Duration = 0.5f;
    EaseBundle _intro1Ease;
    float _intro1EndDelay = 0.2f;
    int _intro2Count = 2;
    float _intro2Delay = 0.1f;
    float _intro2EndDelay = 0.2f;
    int _rotations = 3;
    float _duration = 1;
    EaseBundle _ease;
    float _selectionDelay = 0.1f;
};

}  // namespace Entities::LuckyWheel

#pragma once

#include "engine/ui/Graphic.h"
#include "framework/economy/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "liveops/luckywheel/WheelSegments.h"
#include "liveops/seasons/luckydraw/LuckyDrawAnimations.h"
#include "liveops/seasons/luckydraw/LuckyDrawOdds.h"

namespace Entities::Seasonality {

class LuckyDrawSegmentDisplay : public LuckyWheel::AWheelSegmentDisplay {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawSegmentDisplay>& type);

    void SetReward(const Orvo::Rewards::GeneratorRecord& record);
    void SetIsJackpotReward(bool isJackpot) { Orvo::View::SetToggle(_isJackpotToggle, isJackpot); }
    void SetLocked(bool isLocked, bool immediate = false) { Orvo::View::SetToggle(_isLockedToggle, isLocked, immediate); }
    // Odd segments look slightly different, so that neighbours can be distinguished.
    void SetIsOdd(bool isOdd) { Orvo::View::SetToggle(_isOddToggle, isOdd, true); }

protected:
    void OnDestroy() override;

private:
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplay;
    Orvo::View::ToggleRef _isJackpotToggle, _isLockedToggle, _isOddToggle;
};

// The wheel: its ring of segments, the pointer that each segment knocks aside, and the lights and sparks around it. The speed of the ring controls
// all effects. Angles are in degrees and run counter-clockwise from the right.
class LuckyDrawLayoutController : public Orvo::View::AViewBehaviour, public LuckyWheel::IWheel {
public:
    using OnRevealed = std::function<void(int draw)>;
    static void Describe(Engine::TypeBuilder<LuckyDrawLayoutController>& type);

    void SetPossibleRewards(const std::vector<LuckyDrawEntry>& entries);
    void SetInitState();
    // Shows one draw after another. Completes when the last draw was shown or the player has skipped the animation.
    Engine::Task<> PlayDrawAnimation(std::vector<int> indicesToSelect, std::vector<int> indicesToIgnore, OnRevealed onDrawItemSelected);
    void SkipAnimation();
    void PlayEnable();

    const LuckyWheel::WheelSegments& Segments() const override { return _segments; }
    LuckyDrawSegmentDisplay* SegmentAt(int index) const { return static_cast<LuckyDrawSegmentDisplay*>(_segments.At(index)); }

    // The following functions are for the animations.
    const std::vector<int>& SelectedIndices() const { return _selectedIndices; }
    std::vector<int> GetValidIndices() const;
    void Reveal(int draw);
    // Turns the ring from fromAngle until the segment is under the pointer. Sets fromAngle to the final angle.
    Engine::Tween& CreateRingSpinTween(int index, int rotations, float duration, const Orvo::Tweening::EaseBundle& ease, float& fromAngle);
    float RingAngle() const { return _ringAngle; }
    void SetRingAngle(float angle);
    void SetInnerWheelStep(int step, int slotCount);

protected:
    void OnCreate() override;
    void OnFrame() override;
    void OnHide() override;

private:
    bool SpinsSegmentRing() const;
    float RingSlotAngle() const;
    float GetRingAngleFor(int index) const { return _pointerAngle - RingSlotAngle() * static_cast<float>(index); }
    // Returns the speed of the ring, from 0 to 1.
    float SpinStrength() const { return std::clamp(_ringSpeed / std::max(_pointerFullKickSpeed, 1.0f), 0.0f, 1.0f); }
    void Celebrate();
    void UpdatePointedSegment();
    void KickPointer();
    void UpdateSparks();
    void UpdateWheelLights();
    void StopRingEffects();
    void SetInnerWheelAngle(float angle);

    Orvo::CustomUI::DynamicStageObjectList<LuckyDrawSegmentDisplay> _segmentsDynamicList;
    LuckyWheel::LuckyWheelEnableAnimation _enableAnimation;
    LuckyDrawAnimationSingle _singleAnimation;
    LuckyDrawAnimationMultiple _multipleAnimation;
    LuckyDrawAnimationWheel _wheelAnimation;

    bool _spinSegmentRing = true;  // if false, a highlight moves around the ring instead
    Engine::Ref<Engine::RadialLayoutGroup> _segmentRing;
    float _pointerAngle = 90;
    float _highlightMinInterval = 0.06f;  // In seconds. At full speed, segments pass too fast to play a sound for each.

    Engine::Ref<Engine::ParticleSystem> _jackpotBurst;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _jackpotSound;

    Engine::Ref<Engine::ParticleSystem> _spinSparks;
    float _sparksPerDegree = 0.35f;
    float _sparksRateMax = 220;

    std::vector<Engine::Ref<Engine::Graphic>> _wheelLights;  // lights that flash in turn, faster if the ring turns faster
    float _lightsChaseSpeed = 5;                             // lights per second while the ring is at rest
    float _lightsSpinChaseSpeed = 16;                        // added to _lightsChaseSpeed while the ring turns at full speed
    float _lightsTail = 0.35f;                               // brightness of the light behind the current one, from 0 to 1
    float _lightsIdleAlpha = 0.45f;
    float _lightsMaxAlpha = 1;

    Engine::Ref<Engine::Transform> _pointer;
    Engine::Ref<Engine::ParticleSystem> _pointerSparks;
    float _pointerKickAngle = 14;
    float _pointerKickDuration = 0.16f;
    float _pointerFullKickSpeed = 600;  // degrees per second at which all effects have full strength
    int _pointerSparksPerHit = 20;
    float _pointerSparksRate = 140;

    Engine::Ref<Engine::Transform> _innerWheel;
    float _innerWheelStepDuration = 0.09f;
    bool _innerWheelClockwise = true;

    LuckyWheel::WheelSegments _segments;
    std::vector<LuckyDrawEntry> _entries;  // the entries that the segments show
    std::vector<int> _selectedIndices;
    std::vector<int> _indicesToIgnore;
    OnRevealed _onDrawItemSelected;
    ALuckyDrawAnimation* _currentAnimation = nullptr;

    float _ringBaseAngle = 0;
    float _ringAngle = 0;
    float _ringSpeed = 0;
    int _pointedIndex = -1;
    double _lastHighlight = -1;
    float _lightsPhase = 0;
    float _innerWheelAngle = 0;
    Engine::Ref<Engine::Tween> _pointerTween, _innerWheelTween;
};

}  // namespace Entities::Seasonality

#pragma once

#include "engine/ui/Graphic.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "liveops/luckywheel/WheelSegments.h"
#include "liveops/seasons/luckydraw/LuckyDrawAnimations.h"
#include "liveops/seasons/luckydraw/LuckyDrawOdds.h"

namespace Engine {
class ParticleSystem;
class RadialLayoutGroup;
}  // namespace Engine
namespace Orvo::Rewards {
class RewardGeneratorDisplayController;
}

namespace Entities::Seasonality {

class LuckyDrawSegmentDisplay : public LuckyWheel::AWheelSegmentDisplay {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawSegmentDisplay>& type);

    void SetReward(const Orvo::Rewards::GeneratorRecord& record);
    void SetIsJackpotReward(bool isJackpot) { Orvo::View::SetToggle(_isJackpotToggle, isJackpot); }
    void SetLocked(bool isLocked, bool immediate = false) { Orvo::View::SetToggle(_isLockedToggle, isLocked, immediate); }
    // Every other one looks a little different, so that they can be told apart.
    void SetIsOdd(bool isOdd) { Orvo::View::SetToggle(_isOddToggle, isOdd, true); }

protected:
    void OnDestroy() override;

private:
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplay;
    Orvo::View::ToggleRef _isJackpotToggle, _isLockedToggle, _isOddToggle;
};

// The wheel: its ring of segments, the flapper that each of them knocks aside, and the lights and sparks around. All of it follows from how
// fast the ring turns. Angles are in degrees and run counter-clockwise from the right.
class LuckyDrawLayoutController : public Orvo::View::AViewBehaviour, public LuckyWheel::IWheel {
public:
    using OnRevealed = std::function<void(int draw)>;
    static void Describe(Engine::TypeBuilder<LuckyDrawLayoutController>& type);

    void SetPossibleRewards(const std::vector<LuckyDrawEntry>& entries);
    void SetInitState();
    // Shows one draw after another. Done when the last is shown, or when the player doesn't want to see it.
    Engine::Task<> PlayDrawAnimation(std::vector<int> indicesToSelect, std::vector<int> indicesToIgnore, OnRevealed onDrawItemSelected);
    void SkipAnimation();
    void PlayEnable();

    const LuckyWheel::WheelSegments& Segments() const override { return _segments; }
    LuckyDrawSegmentDisplay* SegmentAt(int index) const { return static_cast<LuckyDrawSegmentDisplay*>(_segments.At(index)); }

    // For the animations.
    const std::vector<int>& SelectedIndices() const { return _selectedIndices; }
    std::vector<int> GetValidIndices() const;
    void Reveal(int draw);
    // From one angle on to where that segment is under the pointer; the angle is the one that it ends at.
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
    // From 0 to 1.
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

    bool _spinSegmentRing = true;  // else a light runs around it
    Engine::Ref<Engine::RadialLayoutGroup> _segmentRing;
    float _pointerAngle = 90;
    float _highlightMinInterval = 0.06f;  // at full speed the segments pass faster than their sound can be told apart

    Engine::Ref<Engine::ParticleSystem> _jackpotBurst;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _jackpotSound;

    Engine::Ref<Engine::ParticleSystem> _spinSparks;
    float _sparksPerDegree = 0.35f;
    float _sparksRateMax = 220;

    std::vector<Engine::Ref<Engine::Graphic>> _wheelLights;  // they run around, the faster the faster the ring turns
    float _lightsChaseSpeed = 5;                             // per second, at rest
    float _lightsSpinChaseSpeed = 16;                        // as much more at full speed
    float _lightsTail = 0.35f;                               // how bright the one behind it is
    float _lightsIdleAlpha = 0.45f;
    float _lightsMaxAlpha = 1;

    Engine::Ref<Engine::Transform> _pointer;
    Engine::Ref<Engine::ParticleSystem> _pointerSparks;
    float _pointerKickAngle = 14;
    float _pointerKickDuration = 0.16f;
    float _pointerFullKickSpeed = 600;  // degrees per second at which everything is at its strongest
    int _pointerSparksPerHit = 20;
    float _pointerSparksRate = 140;

    Engine::Ref<Engine::Transform> _innerWheel;
    float _innerWheelStepDuration = 0.09f;
    bool _innerWheelClockwise = true;

    LuckyWheel::WheelSegments _segments;
    std::vector<LuckyDrawEntry> _entries;  // that they show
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

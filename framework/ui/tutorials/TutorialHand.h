#pragma once

#include "engine/math/Rect.h"
#include "engine/ui/GraphicRaycaster.h"
#include "framework/core/Fwd.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/tutorials/TutorialController.h"

namespace Orvo::Tutorials {

// An animated hand that shows the player what to tap, swipe or drag. It is visible only while the target can be touched. Touches reach the target
// through the hand, but no other element below it.
class TutorialHand : public Engine::Component, public Engine::IRaycastFilter {
public:
    static void Describe(Engine::TypeBuilder<TutorialHand>& type);
    bool IsRaycastValid(const Engine::Vector2& screenPoint, const Engine::Camera*) const override;

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnStepEntered(TutorialStep& step, int index);
    void OnWillExitStep(TutorialStep& step, int index);
    // Returns whether a touch at this point would reach the target. Returns false if another part of the game covers the target there.
    bool CanBeTouched(const Engine::StageObject& target, const Engine::Vector2& point) const;
    // Returns true if a window covers the text of a step without a target. Ignores windows that were open when the step began, or that its actions
    // have opened.
    bool IsBehindNewWindow();
    // The durations of the phases of the animations, in seconds.
    struct DragTimes {
        static void Describe(Engine::TypeBuilder<DragTimes>& type);
        float Appear = 0.4f, Press = 0.27f, Move = 0.64f, Hold = 0.28f, Release = 0.12f, HoldReleased = 0.73f, Disappear = 0.37f, Pause = 0.1f;
    };
    struct SwipeTimes {
        static void Describe(Engine::TypeBuilder<SwipeTimes>& type);
        float Appear = 0.35f, Press = 0.4f;
        float Swipe = 0.45f;  // from the middle to a side
        float Release = 0.2f, Disappear = 0.3f, Pause = 0.5f;
        float BandFadeIn = 0.5f, BandPulse = 1.2f;  // of the band that shows the area of the swipe
    };
    // The hand at one moment of its animation.
    struct Pose {
        float Alpha = 1;
        float Press = 0;  // 0 if the hand is above the screen, 1 if it touches the screen
        float Way = 0;    // the part of the way that the hand has moved
    };
    static Pose Tap(float time);
    Pose Drag(float time) const;
    Pose Swipe(float time) const;
    float BandAlpha(float time) const;
    void Show();

    Engine::Ref<TutorialController> _tutorialController;
    Engine::Ref<TutorialBubbleController> _bubble;  // hidden while something covers the target of the step
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::RectTransform> _hand;
    Engine::Ref<StateControls::AToggleableBehaviour> _pressed;  // on while the hand touches the screen
    Engine::Ref<Engine::CanvasGroup> _touchCircle;
    Engine::Ref<Engine::CanvasGroup> _swipeBand;  // shows the area of a swipe
    float _length = 230;                          // length of the hand; if there is less space below the target, the hand points from the side
    float _travelDistance = 180;
    DragTimes _dragTimes;
    SwipeTimes _swipeTimes;

    Engine::Ref<Engine::StageObject> _target;
    Engine::Ref<Engine::StageObject> _dragTarget;
    Engine::Ref<View::WindowDetail> _windowOfStep;  // the top window in the first moments of the step, or null
    double _stepStart = 0;
    Engine::Rect _targetArea;    // the area of the target on the screen, in pixels
    Engine::Vector2 _way{0, 0};  // the vector from the target to the drag target; zero if the step has no drag target
    HandGesture _gesture = HandGesture::Tap;
    bool _isFree = false;
    bool _stepTakesTouches = false;
    int _side = 0;  // 0 if the hand points from below, 1 from the right, -1 from the left
    double _nextLook = 0;
    float _time = 0;                          // since the step began, while the hand is visible
    Engine::Quaternion _upright{1, 0, 0, 0};  // the rotation of a hand that points from below
};

}  // namespace Orvo::Tutorials

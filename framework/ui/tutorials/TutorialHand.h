#pragma once

#include "engine/math/Rect.h"
#include "engine/ui/GraphicRaycaster.h"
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
    void Show(float part);

    Engine::Ref<TutorialController> _tutorialController;
    Engine::Ref<TutorialBubbleController> _bubble;  // hidden and shown together with the hand, if the step has a hand
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::RectTransform> _hand;
    Engine::Ref<Engine::CanvasGroup> _touchCircle;
    float _length = 230;  // length of the hand; if there is less space below the target, the hand points from the side
    float _travelDistance = 180;
    float _loopDuration = 1.5f;

    Engine::Ref<Engine::StageObject> _target;
    Engine::Ref<Engine::StageObject> _dragTarget;
    Engine::Rect _targetArea;    // the area of the target on the screen, in pixels
    Engine::Vector2 _way{0, 0};  // the vector from the target to the drag target; zero if the step has no drag target
    HandGesture _gesture = HandGesture::Tap;
    bool _isFree = false;
    bool _stepTakesTouches = false;
    int _side = 0;  // 0 if the hand points from below, 1 from the right, -1 from the left
    double _nextLook = 0;
    float _time = 0;
    Engine::Quaternion _upright{1, 0, 0, 0};  // the rotation of a hand that points from below
};

}  // namespace Orvo::Tutorials

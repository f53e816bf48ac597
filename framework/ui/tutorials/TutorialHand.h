#pragma once

#include "framework/ui/tutorials/TutorialController.h"

namespace Engine {
class CanvasGroup;
class RectTransform;
}  // namespace Engine

namespace Orvo::Tutorials {

// A hand that shows what to touch, to draw aside, or to drag somewhere, as long as that can be touched.
class TutorialHand : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TutorialHand>& type);

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnStepEntered(TutorialStep& step, int index);
    void OnWillExitStep(TutorialStep& step, int index);
    // Nothing of the game lies over it.
    bool CanBeTouched(const Engine::StageObject& target, const Engine::Vector2& point) const;
    void Show(float seconds);

    Engine::Ref<TutorialController> _tutorialController;
    Engine::Ref<TutorialBubbleController> _bubble;  // goes and comes with the hand, in a step that has one
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::RectTransform> _hand;
    Engine::Ref<Engine::CanvasGroup> _touchCircle;
    float _length = 230;  // comes from above where there is less room below
    float _travelDistance = 180;
    float _loopDuration = 1.5f;

    Engine::Ref<Engine::StageObject> _target;
    Engine::Ref<Engine::StageObject> _dragTarget;
    Engine::Vector2 _way{0, 0};  // from the one to the other
    HandGesture _gesture = HandGesture::Tap;
    bool _isFree = false;
    bool _comesFromAbove = false;
    double _nextLook = 0;
    float _time = 0;
};

}  // namespace Orvo::Tutorials

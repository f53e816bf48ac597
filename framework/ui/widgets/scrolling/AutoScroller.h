#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"
#include "engine/tween/Tween.h"

namespace Engine {
class RectTransform;
class ScrollRect;
}  // namespace Engine

namespace UI {

struct ScrollOptions {
    bool immediate = false;
    Engine::Action<> completed;  // also when something else ended it
    std::optional<float> duration;
};

// Scrolls the view on its object to where something can be seen.
//
//     _scroller->ScrollTo(newItem.GetRectTransform());
class AutoScroller : public Engine::Component, public Engine::IDragInitHandler {
public:
    static void Describe(Engine::TypeBuilder<AutoScroller>& type);

    using Options = ScrollOptions;
    // Brings a point of the world to the middle of the view, or as near to it as the content goes.
    void ScrollTo(const Engine::Vector3& point, const Options& options = {});
    void ScrollTo(const Engine::RectTransform* target, const Options& options = {});  // nothing for none
    void ScrollToTop(const Options& options = {});
    void ScrollToBottom(const Options& options = {});
    void CancelScroll();

    Engine::Signal<> OnScrollEnded;
    Engine::ScrollRect& AttachedScroller() const;

    void OnInitializePotentialDrag(Engine::PointerEvent&) override;

private:
    // How far the target is from its place, in units of the content.
    Engine::Vector2 DistanceTo(const Engine::Vector3& point) const;
    Engine::Vector2 PositionAfter(const Engine::Vector2& distance) const;
    void Animate(const Engine::Vector2& position, float duration, const Engine::Action<>& completed);
    void End(const Engine::Action<>& completed);

    Engine::Ease _ease = Engine::Ease::InOutQuad;
    float _tweenTime = 0.4f;
    bool _scaleTimeByDistance = false;  // then the time is for so many units
    float _distancePerGivenTime = 1000;
    Engine::Ref<Engine::RectTransform> _centerViewPort;  // whose pivot is the place, if not that of the view
    bool _allowUserInterruption = false;                 // a finger on the view stops it
    bool _useUnscaledTime = false;

    Engine::Ref<Engine::Tween> _tween;
};

}  // namespace UI

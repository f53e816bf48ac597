#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/input/Pointer.h"
#include "engine/tween/Tween.h"

namespace UI {

struct ScrollOptions {
    bool immediate = false;
    Engine::Action<> completed;  // also called if the scroll was interrupted
    std::optional<float> duration;
};

// Scrolls the view on its object to a target.
//
//     _scroller->ScrollTo(&newItem.GetRectTransform());
class AutoScroller : public Engine::Component, public Engine::IDragInitHandler {
public:
    static void Describe(Engine::TypeBuilder<AutoScroller>& type);

    using Options = ScrollOptions;
    // Scrolls a point in world space to the center of the view, as far as the content allows.
    void ScrollTo(const Engine::Vector3& point, const Options& options = {});
    void ScrollTo(const Engine::RectTransform* target, const Options& options = {});  // does nothing if target is null
    void ScrollToTop(const Options& options = {});
    void ScrollToBottom(const Options& options = {});
    void CancelScroll();

    Engine::Signal<> OnScrollEnded;
    Engine::ScrollRect& AttachedScroller() const;

    void OnInitializePotentialDrag(Engine::PointerEvent&) override;

private:
    // Returns the distance of the point from its target position, in units of the content.
    Engine::Vector2 DistanceTo(const Engine::Vector3& point) const;
    Engine::Vector2 PositionAfter(const Engine::Vector2& distance) const;
    void Animate(const Engine::Vector2& position, float duration, const Engine::Action<>& completed);
    void End(const Engine::Action<>& completed);

    Engine::Ease _ease = Engine::Ease::InOutQuad;
    float _tweenTime = 0.4f;
    // If true, _tweenTime is the time for a distance of _distancePerGivenTime; if false, it is the time for any distance.
    bool _scaleTimeByDistance = false;
    float _distancePerGivenTime = 1000;
    // The scroll ends when the target is at the pivot of this element; if null, at the pivot of the scroll view.
    Engine::Ref<Engine::RectTransform> _centerViewPort;
    bool _allowUserInterruption = false;  // if true, a touch on the view stops the scroll
    bool _useUnscaledTime = false;

    Engine::Ref<Engine::Tween> _tween;
};

}  // namespace UI

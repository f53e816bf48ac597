#pragma once

#include "engine/input/Pointer.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/window/IInfoBubbleDefinition.h"

namespace Engine {
class RectTransform;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Orvo::InfoBubbles {

// A small panel that explains something and points at it. It hides when it is touched, when something else is, or after a
// while, as its definition says, and waits to be shown again.
class ABaseInfoBubbleController : public Engine::Component, public Engine::IPointerClickHandler, public Engine::IDeselectHandler {
public:
    using Vector3 = Engine::Vector3;
    using Translation = std::function<Vector3(const Vector3&)>;
    static void Describe(Engine::TypeBuilder<ABaseInfoBubbleController>& type);

    // Points at a place among the windows, from the preferred side where the screen has room for it. False when it is
    // shown already or has no use for the definition.
    virtual bool ShowBubble(const Vector3& position, const InfoBubbleDefinitionRef& definition, InfoBubblePlacement preferredPlacement);
    // Goes on pointing at something that moves, or is seen by a camera that does. The translation leads from there to the
    // windows. An element of an overlay is its own camera.
    virtual void FollowTransform(Engine::Transform& target, Engine::Transform& cameraTransform, Translation translatePosition);
    virtual void HideBubble();
    virtual void SetDefaultState();  // hidden, as it waits for its next turn

    bool IsVisible() const { return _isVisible; }  // also while it is going
    Utils::SafeSignal<bool> VisibilityChanged;
    const IInfoBubbleDefinition* CurrentBaseDefinition() const { return _definition.Get(); }
    virtual bool CanShowDefinition(const IInfoBubbleDefinition& definition) const = 0;

    void OnPointerClick(Engine::PointerEvent&) override { HideBubble(); }
    void OnDeselect(Engine::PointerEvent* event) override;

protected:
    virtual void OnDefinitionChanged(const IInfoBubbleDefinition& definition) = 0;

private:
    Engine::RectTransform& Rect() const;
    void UpdatePlacement(InfoBubblePlacement preferred);
    void AdjustPivot();
    void UpdatePosition();
    void OnMoved(Engine::Transform&) { UpdatePosition(); }
    void StopFollowing();
    void FinishHiding();
    Engine::Task<> HideOnRelease();

    Engine::Ref<Engine::RectTransform> _pivot;  // what points: the tip of its arrow
    Engine::Ref<StateControls::AMultiStateBehaviour> _arrowStatePresetBehaviour;  // a state for each placement
    Tweening::TweenAnimationField _showAnimation;
    Tweening::TweenAnimationField _hideAnimation;

    InfoBubbleDefinitionRef _definition;
    bool _isVisible = false;
    Vector3 _targetPosition{0, 0, 0};  // among the windows
    Engine::Ref<Engine::Transform> _target;
    Engine::Ref<Engine::Transform> _cameraTransform;
    Translation _translatePosition;
};

// A bubble for one kind of definition. Subclasses override SetDefinition to fill themselves.
template <class TDefinition>
class AInfoBubbleController : public ABaseInfoBubbleController {
public:
    const TDefinition* CurrentDefinition() const { return Engine::As<const TDefinition>(CurrentBaseDefinition()); }
    bool CanShowDefinition(const IInfoBubbleDefinition& definition) const override { return Engine::Is<const TDefinition>(&definition); }

protected:
    virtual void SetDefinition(const TDefinition& definition) {}

private:
    void OnDefinitionChanged(const IInfoBubbleDefinition& definition) final { SetDefinition(*Engine::As<const TDefinition>(&definition)); }
};

}  // namespace Orvo::InfoBubbles

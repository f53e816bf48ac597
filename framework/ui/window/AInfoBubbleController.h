#pragma once

#include "engine/input/Pointer.h"
#include "framework/core/Fwd.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/window/IBackKeyHandler.h"
#include "framework/ui/window/IInfoBubbleDefinition.h"

namespace Orvo::InfoBubbles {

// A small panel that explains an object and points at it. It hides when it is tapped, when something else is tapped, or after a while, depending on
// its definition. The back key hides it, too. Then it is reused.
class ABaseInfoBubbleController : public Engine::Component,
                                  public Engine::IPointerClickHandler,
                                  public Engine::IDeselectHandler,
                                  public View::IBackKeyHandler {
public:
    using Vector3 = Engine::Vector3;
    using Translation = std::function<Vector3(const Vector3&)>;
    static void Describe(Engine::TypeBuilder<ABaseInfoBubbleController>& type);

    // Shows the bubble at a position on the canvas of the windows. If there is no room on the preferred side, another side is used. Returns false
    // if the bubble is already visible or doesn't support the definition.
    virtual bool ShowBubble(const Vector3& position, const InfoBubbleDefinitionRef& definition, InfoBubblePlacement preferredPlacement);
    // Keeps pointing at the target while it or its camera moves. translatePosition converts a position of the target to the canvas of the windows.
    // For an element of an overlay canvas, pass the target as cameraTransform, too.
    virtual void FollowTransform(Engine::Transform& target, Engine::Transform& cameraTransform, Translation translatePosition);
    virtual void HideBubble();
    virtual void SetDefaultState();  // hides the bubble without an animation and resets it, so that it can be reused

    bool IsVisible() const { return _isVisible; }  // also true during the hide animation
    Utils::SafeSignal<bool> VisibilityChanged;
    const IInfoBubbleDefinition* CurrentBaseDefinition() const { return _definition.Get(); }
    virtual bool CanShowDefinition(const IInfoBubbleDefinition& definition) const = 0;

    void OnPointerClick(Engine::PointerEvent&) override { HideBubble(); }
    void OnDeselect(Engine::PointerEvent* event) override;
    void HandleBackKeyPress() override { HideBubble(); }

protected:
    virtual void OnDefinitionChanged(const IInfoBubbleDefinition& definition) = 0;

private:
    Engine::RectTransform& Rect() const;
    InfoBubbleCloseOnDeselectTiming CloseTiming() const;
    void SetTakesBackKey(bool isTaken);
    void UpdatePlacement(InfoBubblePlacement preferred);
    void AdjustPivot();
    void MoveOntoScreen();
    void UpdatePosition();
    void OnMoved(Engine::Transform&) { UpdatePosition(); }
    void StopFollowing();
    void FinishHiding();
    Engine::Task<> HideAfter(double seconds);
    Engine::Task<> HideOnRelease();

    Engine::Ref<Engine::RectTransform> _pivot;                                    // the tip of the arrow
    Engine::Ref<StateControls::AMultiStateBehaviour> _arrowStatePresetBehaviour;  // has one state for each placement
    Tweening::TweenAnimationField _showAnimation;
    Tweening::TweenAnimationField _hideAnimation;

    InfoBubbleDefinitionRef _definition;
    bool _isVisible = false;
    Vector3 _targetPosition{0, 0, 0};  // the position that the bubble points at, on the canvas of the windows
    Engine::Ref<Engine::Transform> _target;
    Engine::Ref<Engine::Transform> _cameraTransform;
    Translation _translatePosition;
};

// The base of bubbles for one type of definition. Override SetDefinition to show its content.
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

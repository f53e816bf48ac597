/*
 * Connects a tap on a button with the bubble that explains it. TryShowBubble gets a definition
 * from the subclass, has InfoBubbleManager show it at BubbleRoot and remembers the bubble until
 * its visibility changes. While one is remembered, further taps do nothing.
 */
#include "framework/ui/window/InfoBubbleButtons.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/window/InfoBubbleControllers.h"
#include "framework/ui/window/InfoBubbleManager.h"

namespace Orvo::InfoBubbles {

void AInfoBubbleButton::TryShowBubble() {
    auto* manager = Core::AGame::Service<InfoBubbleManager>();
    if (_currentBubble || !manager) return;
    InfoBubbleDefinitionRef definition = TryGetBubbleDefinition();
    if (!definition) return;
    ABaseInfoBubbleController* bubble = manager->ShowBubble(definition, BubbleRoot(), _preferredPlacement);
    // OnBubbleHidden clears _currentBubble at the next visibility change, whichever it is. Only
    // for a bubble that is already visible is that change the hiding.
    if (!bubble || !bubble->IsVisible()) return;
    _currentBubble = bubble;
    bubble->VisibilityChanged.AddOnce({this, &AInfoBubbleButton::OnBubbleHidden});
    BubbleCreated.Dispatch(*bubble);
}

Engine::Transform& AInfoBubbleButton::BubbleRoot() const {
    if (_bubbleRoot) return *_bubbleRoot;
    auto* popup = GetObject().GetComponentInParent<IInfoBubblePopupTransform>(true);
    Engine::Transform* anchor = popup ? popup->InfoBubbleTransform() : nullptr;
    return anchor ? *anchor : GetTransform();
}

bool AInfoBubbleButton::IsRaycastValid(const Engine::Vector2&, const Engine::Camera*) const {
    auto* button = _yieldsToButtons ? GetObject().GetComponentInParent<Engine::Button>(true) : nullptr;
    // Rejecting the touch leaves it to the surrounding button. If that button isn't interactable,
    // this object takes the touch, so a disabled button can still be explained.
    return !button || !button->IsInteractable();
}

void AInfoBubbleButton::TryHideBubble() {
    // _currentBubble isn't reset here; that happens in OnBubbleHidden.
    if (_currentBubble) _currentBubble->HideBubble();
}

InfoBubbleDefinitionRef UniversalInfoBubbleButton::TryGetBubbleDefinition() {
    if (!_baseDefinition) return nullptr;
    // Written into Data itself on every attempt, so removing a default parameter by code lasts
    // only until the next tap.
    for (const auto& [key, value] : _defaultParameters) Data.AddParameter(key, value);
    return std::make_shared<UniversalInfoBubbleDefinition>(_baseDefinition.Get(), Data);
}

void AInfoBubbleButton::Describe(Engine::TypeBuilder<AInfoBubbleButton>& type) {
    type.Fields<&AInfoBubbleButton::_bubbleRoot, &AInfoBubbleButton::_preferredPlacement, &AInfoBubbleButton::_yieldsToButtons>();
}

void InfoBubbleButton::Describe(Engine::TypeBuilder<InfoBubbleButton>& type) {
    type.Base<AInfoBubbleButton>();
    type.Field<&InfoBubbleButton::_definition>().Needed();
}

void UniversalInfoBubbleButton::Describe(Engine::TypeBuilder<UniversalInfoBubbleButton>& type) {
    type.Base<AInfoBubbleButton>();
    type.Field<&UniversalInfoBubbleButton::_baseDefinition>().Needed().Placeholders({});
    type.Field<&UniversalInfoBubbleButton::_defaultParameters>().Names("placeholder");
}

}  // namespace Orvo::InfoBubbles

/*
 * Fills bubbles from a list of visual presets. A button merges its own visuals with those of its
 * definition into a runtime definition, and the controller applies that list in order. The lists
 * hold plain pointers, so the bundles must outlive the definitions that refer to them.
 */
#include "framework/ui/window/VisualInfoBubbles.h"

#include "engine/types/Type.h"

namespace Orvo::InfoBubbles {

DynamicVisualInfoBubbleDefinition::DynamicVisualInfoBubbleDefinition(const InfoBubbleDefinition* baseDefinition, const Visuals& additions)
    : ABaseRuntimeInfoBubbleDefinition(baseDefinition) {
    // Null entries are dropped here, so the additions need no check by the caller.
    std::ranges::copy_if(additions, std::back_inserter(_visuals), [](const auto* visual) { return visual; });
    // A base definition without visuals is valid, and leaves only the additions.
    if (auto* definition = Engine::As<const IVisualInfoBubbleDefinition>(baseDefinition))
        std::ranges::copy(definition->GetVisuals(), std::back_inserter(_visuals));
}

InfoBubbleDefinitionRef VisualInfoBubbleButton::TryGetBubbleDefinition() {
    if (!_definition) return nullptr;
    // A copy, because otherwise each call would add _additiveVisual to the member once more. With
    // dynamic visuals A and B, the final order is A, B, _additiveVisual, then the visuals of
    // _definition.
    DynamicVisualInfoBubbleDefinition::Visuals visuals = DynamicAdditiveVisuals;
    visuals.push_back(&_additiveVisual);
    return std::make_shared<DynamicVisualInfoBubbleDefinition>(_definition.Get(), visuals);
}

void VisualInfoBubbleButton::SetVisuals(const Engine::StageObject& card, DynamicVisualInfoBubbleDefinition::Visuals visuals) {
    if (auto* button = card.GetComponent<VisualInfoBubbleButton>()) button->DynamicAdditiveVisuals = std::move(visuals);
}

void VisualInfoBubbleController::SetDefinition(const IVisualInfoBubbleDefinition& definition) { _visual.ApplyPresets(definition.GetVisuals()); }

void VisualInfoBubbleDefinition::Describe(Engine::TypeBuilder<VisualInfoBubbleDefinition>& type) {
    type.Base<InfoBubbleDefinition>().Field<&VisualInfoBubbleDefinition::_visual>();
}
void VisualInfoBubbleButton::Describe(Engine::TypeBuilder<VisualInfoBubbleButton>& type) {
    type.Base<AInfoBubbleButton>();
    type.Field<&VisualInfoBubbleButton::_definition>().Needed();
    type.Field<&VisualInfoBubbleButton::_additiveVisual>();
}
void VisualInfoBubbleController::Describe(Engine::TypeBuilder<VisualInfoBubbleController>& type) {
    type.Base<ABaseInfoBubbleController>().Field<&VisualInfoBubbleController::_visual>();
}

}  // namespace Orvo::InfoBubbles

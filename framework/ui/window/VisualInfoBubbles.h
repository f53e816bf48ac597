#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"

// Info bubbles whose content is defined by visual presets.
namespace Orvo::InfoBubbles {

// Defines the visuals of a bubble, in the order in which they are applied.
class IVisualInfoBubbleDefinition {
public:
    using Visuals = std::vector<const VisualPresets::VisualPresetBundle*>;
    virtual ~IVisualInfoBubbleDefinition() = default;
    virtual Visuals GetVisuals() const = 0;
};

// A definition with one bundle of visuals.
class VisualInfoBubbleDefinition : public InfoBubbleDefinition, public IVisualInfoBubbleDefinition {
public:
    static void Describe(Engine::TypeBuilder<VisualInfoBubbleDefinition>& type);
    Visuals GetVisuals() const override { return {&_visual}; }

private:
    VisualPresets::VisualPresetBundle _visual;
};

// Combines the visuals of a VisualInfoBubbleDefinition with additional ones from the button. The additional ones come first.
class DynamicVisualInfoBubbleDefinition : public ABaseRuntimeInfoBubbleDefinition, public IVisualInfoBubbleDefinition {
public:
    DynamicVisualInfoBubbleDefinition(const InfoBubbleDefinition* baseDefinition, const Visuals& additions);
    Visuals GetVisuals() const override { return _visuals; }

private:
    Visuals _visuals;
};

class VisualInfoBubbleButton : public AInfoBubbleButton {
public:
    static void Describe(Engine::TypeBuilder<VisualInfoBubbleButton>& type);
    DynamicVisualInfoBubbleDefinition::Visuals DynamicAdditiveVisuals;
    // Sets the visuals of the info bubble button on a card. Does nothing if the card has no such button.
    static void SetVisuals(const Engine::StageObject& card, DynamicVisualInfoBubbleDefinition::Visuals visuals);

protected:
    InfoBubbleDefinitionRef TryGetBubbleDefinition() override;

private:
    Engine::Ref<InfoBubbleDefinition> _definition;
    VisualPresets::VisualPresetBundle _additiveVisual;
};

class VisualInfoBubbleController : public AInfoBubbleController<IVisualInfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<VisualInfoBubbleController>& type);

protected:
    void SetDefinition(const IVisualInfoBubbleDefinition& definition) override;

private:
    VisualPresets::VisualSwitcherBundle _visual;
};

}  // namespace Orvo::InfoBubbles

#pragma once

#include "engine/input/Pointer.h"
#include "engine/ui/GraphicRaycaster.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleDefinitions.h"

namespace Orvo::InfoBubbles {

// Shows an info bubble when it is tapped. Subclasses provide the definition.
class AInfoBubbleButton : public Engine::Component, public Engine::IPointerClickHandler, public Engine::IRaycastFilter {
public:
    static void Describe(Engine::TypeBuilder<AInfoBubbleButton>& type);

    void TryShowBubble();  // does nothing if the bubble is already visible
    void TryHideBubble();
    Utils::SafeSignal<ABaseInfoBubbleController&> BubbleCreated;

    void OnPointerClick(Engine::PointerEvent&) override { TryShowBubble(); }
    bool IsRaycastValid(const Engine::Vector2&, const Engine::Camera*) const override;

protected:
    // Also hides the bubble, because the button can be hidden without a touch, for example by the back key.
    void OnDisable() override { TryHideBubble(); }
    // Returns the definition of the bubble, or null if there is nothing to explain.
    virtual InfoBubbleDefinitionRef TryGetBubbleDefinition() = 0;
    // Returns the object that the bubble points at: _bubbleRoot if it is set, otherwise the object that the surrounding popup defines, otherwise the
    // button itself.
    Engine::Transform& BubbleRoot() const;

private:
    void OnBubbleHidden(bool) { _currentBubble = nullptr; }

    Engine::Ref<Engine::Transform> _bubbleRoot;
    InfoBubblePlacement _preferredPlacement = InfoBubblePlacement::TopMiddle;
    bool _yieldsToButtons = false;                          // if true, and an interactable button contains this object, touches go to that button
    Engine::Ref<ABaseInfoBubbleController> _currentBubble;  // null if no bubble is visible
};

class InfoBubbleButton : public AInfoBubbleButton {
public:
    static void Describe(Engine::TypeBuilder<InfoBubbleButton>& type);

protected:
    InfoBubbleDefinitionRef TryGetBubbleDefinition() override { return _definition.Get(); }

private:
    Engine::Ref<InfoBubbleDefinition> _definition;
};

// Shows an info bubble with an object of type TData, which other code assigns to Data. Without data, no bubble is shown.
template <class TData>
class BaseInfoBubbleButton : public AInfoBubbleButton {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<AInfoBubbleButton>();
        type.template Field<&Kind::_baseDefinition>();
    }

    std::optional<TData> Data;

protected:
    InfoBubbleDefinitionRef TryGetBubbleDefinition() override {
        if (!_baseDefinition || !Data) return nullptr;
        return std::make_shared<RuntimeInfoBubbleDefinition<TData>>(_baseDefinition.Get(), *Data);
    }

    Engine::Ref<InfoBubbleDefinition> _baseDefinition;
};

// Shows an info bubble with a text whose parameters can be set.
class UniversalInfoBubbleButton : public AInfoBubbleButton {
public:
    static void Describe(Engine::TypeBuilder<UniversalInfoBubbleButton>& type);

    void AddParameter(const std::string& key, std::string value) { Data.AddParameter(key, std::move(value)); }
    void RemoveParameter(const std::string& key) { Data.RemoveParameter(key); }

    UniversalInfoBubbleData Data;

protected:
    InfoBubbleDefinitionRef TryGetBubbleDefinition() override;

private:
    Engine::Ref<SimpleInfoBubbleDefinition> _baseDefinition;
    // Parameters that designers define; they replace those of the same name that are set by code.
    UniversalInfoBubbleData::ParameterTable _defaultParameters;
};

}  // namespace Orvo::InfoBubbles

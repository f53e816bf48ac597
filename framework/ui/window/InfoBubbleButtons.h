#pragma once

#include "engine/input/Pointer.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/window/InfoBubbleDefinitions.h"

namespace Orvo::InfoBubbles {

// Touched, it explains itself in a bubble. Subclasses say with which definition.
class AInfoBubbleButton : public Engine::Component, public Engine::IPointerClickHandler {
public:
    static void Describe(Engine::TypeBuilder<AInfoBubbleButton>& type);

    void TryShowBubble();  // nothing while its bubble is there
    void TryHideBubble();
    Utils::SafeSignal<ABaseInfoBubbleController&> BubbleCreated;

    void OnPointerClick(Engine::PointerEvent&) override { TryShowBubble(); }

protected:
    void OnDisable() override { TryHideBubble(); }  // it may go without a touch, as with the back key
    // None when there is nothing to explain now.
    virtual InfoBubbleDefinitionRef TryGetBubbleDefinition() = 0;
    // What the bubble points at: what designers name here, or for all of a popup on that, or the button itself.
    Engine::Transform& BubbleRoot() const;

private:
    void OnBubbleVisibilityChanged(bool visible);

    Engine::Ref<Engine::Transform> _bubbleRoot;
    InfoBubblePlacement _preferredPlacement = InfoBubblePlacement::TopMiddle;
    Engine::Ref<ABaseInfoBubbleController> _currentBubble;  // while it is visible
};

class InfoBubbleButton : public AInfoBubbleButton {
public:
    static void Describe(Engine::TypeBuilder<InfoBubbleButton>& type);

protected:
    InfoBubbleDefinitionRef TryGetBubbleDefinition() override { return _definition.Get(); }

private:
    Engine::Ref<InfoBubbleDefinition> _definition;
};

// Explains whatever its owner has given it.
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

// Explains itself in a text with placeholders.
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
    UniversalInfoBubbleData::ParameterTable _defaultParameters;  // count before those set by code
};

}  // namespace Orvo::InfoBubbles

#pragma once

#include "framework/core/Fwd.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleDefinitions.h"

namespace Orvo::InfoBubbles {

// An info bubble with a title and a description.
class SimpleInfoBubbleController : public AInfoBubbleController<SimpleInfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<SimpleInfoBubbleController>& type);
    void SetDefaultState() override;

protected:
    void SetDefinition(const SimpleInfoBubbleDefinition& definition) override;

private:
    Engine::Ref<Localization::LocalizeStringEvent> _titleText;
    Engine::Ref<Localization::LocalizeStringEvent> _descText;
};

// An info bubble with a title and a description whose parameters can be set.
class UniversalInfoBubbleController : public AInfoBubbleController<UniversalInfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<UniversalInfoBubbleController>& type);

protected:
    void SetDefinition(const UniversalInfoBubbleDefinition& definition) override;

private:
    Engine::Ref<Localization::LocalizeStringEvent> _title;
    Engine::Ref<Localization::LocalizeStringEvent> _description;
};

// Defines the object that info bubbles inside a popup point at.
class IInfoBubblePopupTransform {
public:
    virtual ~IInfoBubblePopupTransform() = default;
    virtual Engine::Transform* InfoBubbleTransform() const = 0;
};

class InfoBubblePopupTransform : public Engine::Component, public IInfoBubblePopupTransform {
public:
    static void Describe(Engine::TypeBuilder<InfoBubblePopupTransform>& type);
    Engine::Transform* InfoBubbleTransform() const override { return _infoBubbleTransform.Get(); }

private:
    Engine::Ref<Engine::Transform> _infoBubbleTransform;
};

}  // namespace Orvo::InfoBubbles

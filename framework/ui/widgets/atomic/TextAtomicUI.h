/*
 * Shows the name or description of an object, and switches toggles by whether the object offers
 * one. An object takes part by implementing a source interface, which the displays look up in the
 * parameter. The availability displays test only for the interface and never read the text, so an
 * object with an empty name still turns its toggle on.
 */
#pragma once

#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"

namespace Orvo::CustomUI {

class INameTextSource {
public:
    virtual ~INameTextSource() = default;
    virtual std::string Name() const = 0;
};

class IDescriptionTextSource {
public:
    virtual ~IDescriptionTextSource() = default;
    virtual std::string Description() const = 0;
};

// Shows a text of the displayed object, such as its name.
template <class T, std::string (T::*getText)() const>
class ATextAtomicUI : public AChildAtomicDisplay<T> {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<View::AViewBehaviour>();
        // Two former names are listed because the name display and the description display share
        // this field.
        type.Field("text", &Kind::_text).FormerName("nameText").FormerName("descriptionText").Needed();
    }

protected:
    // Isn't reached for an object that isn't a T, so the text of the previous object stays.
    void DisplayTargetType(T& target) override {
        if (_text) _text->SetText((target.*getText)());
    }

    Engine::Ref<Engine::Text> _text;
};

class NameTextAtomicUI : public ATextAtomicUI<INameTextSource, &INameTextSource::Name> {};
class DescriptionTextAtomicUI : public ATextAtomicUI<IDescriptionTextSource, &IDescriptionTextSource::Description> {};

// Turns a toggle on if the displayed object is a T, and off otherwise. Use it to hide a row that would be empty.
template <class T>
class AAvailableToggleAtomicUI : public View::AViewBehaviour, public IAtomicDisplay {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<AViewBehaviour>();
        type.Field("toggle", &Kind::_availabilityToggle).FormerName("availabilityToggle");
    }
    bool CanDisplay(const Core::Param& target) const override { return target.Get<T>(); }
    void DisplayObject(const Core::Param& target) override {
        // Acts on unsupported objects too, since those are the ones that must turn the toggle off.
        if (_availabilityToggle) _availabilityToggle->SetState(CanDisplay(target));
    }

protected:
    Engine::Ref<StateControls::AToggleableBehaviour> _availabilityToggle;
};

class NameTextAvailabilityAtomicUI : public AAvailableToggleAtomicUI<INameTextSource> {};
class DescriptionTextAvailabilityAtomicUI : public AAvailableToggleAtomicUI<IDescriptionTextSource> {};

}  // namespace Orvo::CustomUI

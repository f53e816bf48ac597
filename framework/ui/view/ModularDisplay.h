#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::View {

// Shows an object with several independent elements, such as a name, an icon and a price. Each element is a separate view that gets the object from
// this display.
//
//     _offerDisplay->LinkData(&offer);
template <class TData>
class AModularDisplay : public AViewBehaviour {
public:
    TData* LinkedData() const { return _linkedData.Get(); }
    void LinkData(TData* data);

    Engine::Signal<TData*> SignalDataWillUnlink;  // sent before another object is linked, with the previous one
    Engine::Signal<TData*> SignalLinkedDataChanged;

protected:
    virtual void OnDataWillUnlink(TData& data) {}
    virtual void OnDataLinked(TData* data) {}

private:
    Engine::Ref<TData> _linkedData;
};

// Shows one element of the object in a ModularDisplay, such as its name. Is updated whenever the display gets another object.
template <class TData>
class AModularDisplayElement : public AViewBehaviour {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<AViewBehaviour>();
        type.template Field<&Kind::_parentModularDisplay>().FormerName("parentModularView");
    }
    // Returns the display that provides the object, or null if the assigned display has a different type of data.
    AModularDisplay<TData>* ParentModularDisplay() const { return Engine::As<AModularDisplay<TData>>(_parentModularDisplay); }

protected:
    virtual void OnLinkedDataChanged(TData* data) = 0;
    virtual void OnDataWillUnlink(TData* data) {}

    void OnShow() override;
    void OnHide() override;

    Engine::Ref<Engine::Component> _parentModularDisplay;
};

template <class TData>
void AModularDisplay<TData>::LinkData(TData* data) {
    if (_linkedData == Engine::Ref<TData>(data)) return;
    if (TData* previousData = LinkedData()) {
        OnDataWillUnlink(*previousData);
        SignalDataWillUnlink.Dispatch(previousData);
    }
    _linkedData = data;
    OnDataLinked(data);
    SignalLinkedDataChanged.Dispatch(data);
}

template <class TData>
void AModularDisplayElement<TData>::OnShow() {
    AViewBehaviour::OnShow();
    AModularDisplay<TData>* display = ParentModularDisplay();
    if (!display) return;
    ListenWhileShown(display->SignalLinkedDataChanged, {this, &AModularDisplayElement::OnLinkedDataChanged});
    ListenWhileShown(display->SignalDataWillUnlink, {this, &AModularDisplayElement::OnDataWillUnlink});
    OnLinkedDataChanged(display->LinkedData());
}

template <class TData>
void AModularDisplayElement<TData>::OnHide() {
    if (AModularDisplay<TData>* display = ParentModularDisplay()) OnDataWillUnlink(display->LinkedData());
    AViewBehaviour::OnHide();
}

}  // namespace Orvo::View

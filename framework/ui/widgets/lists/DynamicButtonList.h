/*
 * Forwards the clicks and holds of single items to signals of their list, first with the item and
 * then with its index. The list connects each item when it is added, whether it was copied or
 * already placed under the parent. The items pass themselves to the handler, so one handler serves
 * them all.
 */
#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"

namespace Orvo::CustomUI {

class IClickableComponent {
public:
    virtual ~IClickableComponent() = default;
    virtual Engine::Signal<IClickableComponent&>& OnClicked() = 0;
};

class IClickAndHoldComponent {
public:
    virtual ~IClickAndHoldComponent() = default;
    virtual Engine::Signal<IClickAndHoldComponent&>& OnHold() = 0;
};

// A list that reports which item was clicked, or held if the items support that.
template <class T>
class DynamicButtonList : public DynamicStageObjectList<T> {
public:
    using DynamicStageObjectList<T>::DynamicStageObjectList;

    Engine::Signal<T&> OnButtonClicked;
    Engine::Signal<int> OnButtonClickedIndex;
    Engine::Signal<T&> OnButtonHold;
    Engine::Signal<int> OnButtonHoldIndex;

private:
    void OnItemAdded(Engine::Component& item) override {
        static_cast<T&>(item).OnClicked().AddListener({this, &DynamicButtonList::ItemClicked});
        // Holding is optional: for items without this interface, the hold signals stay silent.
        if (auto* holdableItem = Engine::As<IClickAndHoldComponent>(&item)) holdableItem->OnHold().AddListener({this, &DynamicButtonList::ItemHeld});
    }
    void ItemClicked(IClickableComponent& item) { Notify(*Engine::As<T>(&item), OnButtonClicked, OnButtonClickedIndex); }
    void ItemHeld(IClickAndHoldComponent& item) { Notify(*Engine::As<T>(&item), OnButtonHold, OnButtonHoldIndex); }
    void Notify(T& item, Engine::Signal<T&>& signal, Engine::Signal<int>& indexSignal) {
        signal.Dispatch(item);
        // Looks up the index after the listeners of the first signal have run, so it reflects
        // their changes to the list.
        indexSignal.Dispatch(this->IndexOf(item));
    }
};

}  // namespace Orvo::CustomUI

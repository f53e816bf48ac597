/*
 * Manages a list of items that grows on demand and keeps surplus items inactive for reuse.
 * Children that already exist under the parent are included before an item is accessed or created,
 * so they are used before copies of the template. New entries go through Add, which tells the
 * subclass about them.
 */
#include "framework/ui/widgets/lists/ADynamicObjectList.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::CustomUI {

void ADynamicObjectList::UpdateActiveStates(int activeItemsCount, bool createMissingItems) {
    ActivateFirstXItems(activeItemsCount, createMissingItems);
    DeactivateRest(activeItemsCount);
}

void ADynamicObjectList::ActivateFirstXItems(int count, bool createMissingItems) {
    IncludePlacedItems();
    // ItemAt would create missing items: with 3 items and a count of 5, this stops at 3.
    if (!createMissingItems) count = std::min(count, Count());
    for (int i = 0; i < count; ++i) {
        if (Engine::Component* item = ItemAt(i)) item->GetObject().SetActive(true);
    }
}

void ADynamicObjectList::DeactivateRest(int fromIndex) {
    IncludePlacedItems();
    for (int i = std::max(fromIndex, 0); i < Count(); ++i) {
        if (_items[i]) _items[i]->GetObject().SetActive(false);
    }
}

void ADynamicObjectList::IncludePlacedItems() {
    if (!_hasPlacedItems && _parent) TryFindAndIncludeExistingObjects();
}

int ADynamicObjectList::TryFindAndIncludeExistingObjects() {
    if (!_parent) {
        Debug::LogError(fmt::format("[{}] ParentTransform is not set", Engine::Type::NameOf(*this)));
        return 0;
    }
    // Set before the loop, so that a list access from OnItemAdded doesn't start a second scan.
    _hasPlacedItems = true;
    int previousCount = Count();
    for (const auto& child : _parent->Children()) {
        Engine::Component* item = ItemOn(*child);
        // Skips items that are already listed, so repeated calls add only new children.
        if (item && IndexOf(*item) < 0) Add(*item);
    }
    return Count() - previousCount;
}

Engine::Component* ADynamicObjectList::ItemAt(int index) {
    if (index < 0) return nullptr;
    IncludePlacedItems();
    while (Count() <= index) Add(CopyTemplate(_parent.Get()));
    return _items[index].Get();
}

int ADynamicObjectList::IndexOf(const Engine::Component& item) const {
    auto found = std::find(_items.begin(), _items.end(), &item);
    return found == _items.end() ? -1 : static_cast<int>(found - _items.begin());
}

void ADynamicObjectList::Add(Engine::Component& item) {
    _items.emplace_back(&item);
    OnItemAdded(item);
}

}  // namespace Orvo::CustomUI

#pragma once

#include <vector>

#include "engine/objects/StageObject.h"

namespace Orvo::CustomUI {

// The common part of all item lists, independent of the type of the items. A list that designers define first uses the items that they have placed
// under its parent.
class ADynamicObjectList : public Engine::Tracked {
public:
    int Count() const { return static_cast<int>(_items.size()); }

    // Activates exactly the first activeItemsCount items and deactivates all others.
    void UpdateActiveStates(int activeItemsCount, bool createMissingItems = true);
    void ActivateFirstXItems(int count, bool createMissingItems = true);
    void DeactivateRest(int fromIndex);
    void ActivateAll() { ActivateFirstXItems(Count(), false); }
    void DeactivateAll() { DeactivateRest(0); }

    // Adds existing children of the parent to the list. Returns the number of added items.
    int TryFindAndIncludeExistingObjects();

    Engine::StageObject* Parent() const { return _parent.Get(); }
    void SetParent(Engine::StageObject* parent) { _parent = parent; }

protected:
    ADynamicObjectList() = default;
    explicit ADynamicObjectList(Engine::StageObject* parent) : _parent(parent), _hasPlacedItems(true) {}

    virtual Engine::Component& CopyTemplate(Engine::StageObject* parent) const = 0;
    virtual Engine::Component* ItemOn(const Engine::StageObject& object) const = 0;
    virtual void OnItemAdded(Engine::Component& item) {}

    // Returns the item at the index. If the list is shorter, creates the missing items first.
    Engine::Component* ItemAt(int index);
    int IndexOf(const Engine::Component& item) const;
    void Add(Engine::Component& item);
    void IncludePlacedItems();

    Engine::Ref<Engine::StageObject> _parent;
    std::vector<Engine::Ref<Engine::Component>> _items;
    bool _hasPlacedItems = false;  // true after the list has included the items that designers have placed
};

}  // namespace Orvo::CustomUI

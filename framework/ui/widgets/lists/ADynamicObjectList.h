#pragma once

#include <vector>

#include "engine/objects/StageObject.h"

namespace Orvo::CustomUI {

// What a list of items under one parent does, whatever the items are.
class ADynamicObjectList : public Engine::Tracked {
public:
    int Count() const { return static_cast<int>(_items.size()); }

    // Leaves exactly the first items active.
    void UpdateActiveStates(int activeItemsCount, bool createMissingItems = true);
    void ActivateFirstXItems(int count, bool createMissingItems = true);
    void DeactivateRest(int fromIndex);
    void ActivateAll() { ActivateFirstXItems(Count(), false); }
    void DeactivateAll() { DeactivateRest(0); }

    // Takes in the items that stand under the parent already, and tells how many are new.
    int TryFindAndIncludeExistingObjects();

    Engine::StageObject* Parent() const { return _parent.Get(); }
    void SetParent(Engine::StageObject* parent) { _parent = parent; }

protected:
    ADynamicObjectList() = default;
    explicit ADynamicObjectList(Engine::StageObject* parent) : _parent(parent) {}

    virtual Engine::Component& CopyTemplate(Engine::StageObject* parent) const = 0;
    virtual Engine::Component* ItemOn(const Engine::StageObject& object) const = 0;
    virtual void OnItemAdded(Engine::Component& item) {}

    // Makes what is missing up to there.
    Engine::Component* ItemAt(int index);
    int IndexOf(const Engine::Component& item) const;
    void Add(Engine::Component& item);

    Engine::Ref<Engine::StageObject> _parent;
    std::vector<Engine::Ref<Engine::Component>> _items;
};

}  // namespace Orvo::CustomUI

#pragma once

#include <functional>
#include <ranges>

#include "engine/objects/Instantiate.h"
#include "framework/ui/widgets/lists/ADynamicObjectList.h"

namespace Orvo::CustomUI {

// Shows a variable number of similar items. It creates missing items from a template and deactivates unused ones. Use it as a field of a view, so
// that designers can set the template and the parent.
//
//     _rewards.ShowAll(rewards, &RewardDisplay::SetReward);
template <class T>
class DynamicStageObjectList : public ADynamicObjectList {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Field<&Kind::_template>().FormerName("prefab");
        type.template Field<&Kind::_parent>().FormerName("parentTransform");
    }

    DynamicStageObjectList() = default;
    DynamicStageObjectList(T* itemTemplate, Engine::StageObject* parent) : ADynamicObjectList(parent), _template(itemTemplate) {}

    T* Template() const { return _template.Get(); }

    // Returns the item at the index. If the list is shorter, creates the missing items first.
    T& operator[](int index) { return *Engine::Ref<T>(GetObjectAt(index)); }
    // Activates one item for each value, deactivates all others, and calls show(item, value) for each pair.
    template <class Values, class Show>
    void ShowAll(const Values& values, Show show) {
        UpdateActiveStates(static_cast<int>(std::size(values)));
        for (int i = 0; const auto& value : values) std::invoke(show, (*this)[i++], value);
    }
    T* GetObjectAt(int index) { return static_cast<T*>(ItemAt(index)); }
    // Returns all existing items, including inactive ones.
    auto Items() const {
        return _items | std::views::filter([](const Engine::Ref<Engine::Component>& item) { return static_cast<bool>(item); }) |
               std::views::transform([](const Engine::Ref<Engine::Component>& item) -> T& { return static_cast<T&>(*item); });
    }

protected:
    Engine::Component& CopyTemplate(Engine::StageObject* parent) const override { return Engine::Instantiate(*_template, parent); }
    Engine::Component* ItemOn(const Engine::StageObject& object) const override { return object.GetComponent<T>(); }

    Engine::Ref<T> _template;
};

}  // namespace Orvo::CustomUI

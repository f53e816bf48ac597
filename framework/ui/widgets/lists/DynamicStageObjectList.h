#pragma once

#include <ranges>

#include "engine/objects/Instantiate.h"
#include "framework/ui/widgets/lists/ADynamicObjectList.h"

namespace Orvo::CustomUI {

// Shows as many like items as there are things to show: it copies a template under a parent when more are needed, and
// switches off what isn't. Views have one as a field that designers fill in.
//
//     _rewards.UpdateActiveStates(rewards.size());
//     for (std::size_t i = 0; i < rewards.size(); ++i) _rewards[i].Show(rewards[i]);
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

    // Makes the items that are missing up to there.
    T& operator[](int index) { return *Engine::Ref<T>(GetObjectAt(index)); }
    T* GetObjectAt(int index) { return static_cast<T*>(ItemAt(index)); }
    // All there are, active or not.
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

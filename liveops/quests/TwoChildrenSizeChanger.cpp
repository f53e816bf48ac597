#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/scene/TransformExtensions.h"

namespace Orvo::QuestSystem {

// Resizes a frame around two children. If the scale of one child is reduced, the frame gets the width of the other child.
class TwoChildrenSizeChanger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TwoChildrenSizeChanger>& type) {
        type.Fields<&TwoChildrenSizeChanger::_parent, &TwoChildrenSizeChanger::_child1, &TwoChildrenSizeChanger::_child2,
                    &TwoChildrenSizeChanger::_padding>();
    }

protected:
    void OnCreate() override {
        if (!_parent || !_child1 || !_child2) return;
        _size = _parent->Size();
        _scale1 = _child1->LocalScale().x;
        _scale2 = _child2->LocalScale().x;
        for (const auto& child : {_child1, _child2}) {
            Core::TransformExtensions::RegisterChangeSignalListener(child->GetObject(), {this, &TwoChildrenSizeChanger::OnChildSizeChanged});
        }
    }

private:
    void OnChildSizeChanged(Engine::Transform&) {
        if (!_parent || !_child1 || !_child2) return;
        bool isChild1Reduced = _child1->LocalScale().x < _scale1, isChild2Reduced = _child2->LocalScale().x < _scale2;
        float width = isChild1Reduced ? _child2->Size().x : _child1->Size().x;
        _parent->SetSize(isChild1Reduced || isChild2Reduced ? Engine::Vector2(width, _size.y) + _padding : _size);
    }

    Engine::Ref<Engine::RectTransform> _parent, _child1, _child2;
    Engine::Vector2 _padding{0, 0};
    // The size of the frame and the scales of the children when this component was created.
    Engine::Vector2 _size{0, 0};
    float _scale1 = 1, _scale2 = 1;
};

}  // namespace Orvo::QuestSystem

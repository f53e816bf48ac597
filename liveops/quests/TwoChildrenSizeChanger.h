#pragma once

#include "engine/ui/RectTransform.h"

namespace Orvo::QuestSystem {

// Resizes a frame around two children. If one of them shrinks to nothing, the frame closes around the other.
class TwoChildrenSizeChanger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TwoChildrenSizeChanger>& type);

protected:
    void OnCreate() override;

private:
    void OnChildSizeChanged(Engine::Transform&);

    Engine::Ref<Engine::RectTransform> _parent, _child1, _child2;
    Engine::Vector2 _padding{0, 0};
    // The original sizes.
    Engine::Vector2 _size{0, 0};
    float _scale1 = 1, _scale2 = 1;
};

}  // namespace Orvo::QuestSystem

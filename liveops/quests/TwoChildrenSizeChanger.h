#pragma once

#include "engine/ui/RectTransform.h"

namespace Orvo::QuestSystem {

// A frame around two things. When one of them shrinks away, the frame closes around the other, and it opens again for both.
class TwoChildrenSizeChanger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TwoChildrenSizeChanger>& type);

protected:
    void OnCreate() override;

private:
    void OnChildSizeChanged(Engine::Transform&);

    Engine::Ref<Engine::RectTransform> _parent, _child1, _child2;
    Engine::Vector2 _padding{0, 0};
    // As all were in the beginning.
    Engine::Vector2 _size{0, 0};
    float _scale1 = 1, _scale2 = 1;
};

}  // namespace Orvo::QuestSystem

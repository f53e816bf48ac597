#pragma once

#include "engine/ui/RectTransform.h"
#include "framework/core/scene/IWorldPlane.h"

namespace Entities::Utils {

// Places its object on the ground of the level, below a UI element.
class ViewportAnchorToPlane : public Engine::Component {
public:
    Engine::Ref<Engine::RectTransform> Anchor;
    Engine::Ref<IWorldPlane> WorldPlane;

    static void Describe(Engine::TypeBuilder<ViewportAnchorToPlane>& type);

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    Engine::Ref<Engine::Camera> _anchorCamera;
};

}  // namespace Entities::Utils

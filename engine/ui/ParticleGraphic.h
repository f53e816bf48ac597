#pragma once

#include "engine/ui/Graphic.h"

namespace Engine {

// Shows the particle system on its object as a UI element. Cameras don't draw that system. Its particles must move with its object.
class ParticleGraphic : public Graphic {
public:
    static void Describe(TypeBuilder<ParticleGraphic>& type);
    void Paint(Painter& painter) const override;

protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    Ref<ParticleSystem> _system;
    bool _isEmpty = true;
};

}  // namespace Engine

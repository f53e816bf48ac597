/*
 * Paints each particle of the object's system as a soft round dot and repaints every frame while
 * there are any. Without a system it paints nothing.
 */
#include "engine/ui/ParticleGraphic.h"

#include "engine/draw/Painter.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"

namespace Engine {

void ParticleGraphic::OnCreate() {
    Graphic::OnCreate();
    SetRaycastTarget(false);
    _system = GetComponent<ParticleSystem>();
    if (_system) _system->IsOnCanvas = true;
}

void ParticleGraphic::OnLateFrame() {
    bool wasEmpty = std::exchange(_isEmpty, !_system || _system->Particles().empty());
    // One more repaint follows after the last particle is gone, to remove it from the picture.
    // After that, an empty system causes none.
    if (!wasEmpty || !_isEmpty) Repaint();
}

void ParticleGraphic::Paint(Painter& painter) const {
    if (!_system) return;
    for (const ParticleSystem::Particle& particle : _system->Particles()) {
        float size = _system->SizeOf(particle);
        painter.Fill({Vector2(particle.position) - size * 0.5f, Vector2(size)}, _system->ColorOf(particle) * ShownColor(),
                     {.radius = size * 0.5f, .softness = size * 0.15f});
    }
}

void ParticleGraphic::Describe(TypeBuilder<ParticleGraphic>& type) { type.Base<Graphic>(); }

}  // namespace Engine

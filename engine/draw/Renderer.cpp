/*
 * Switches a renderer between a material that others may share and a private copy of it. The copy
 * takes precedence while it exists, and is destroyed when another material is set or when the
 * renderer itself is destroyed.
 */
#include "engine/draw/Renderer.h"

#include "engine/draw/world/Sparks.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"

namespace Engine {

void Renderer::SetMaterial(Material* material) {
    Destroy(std::exchange(_ownMaterial, nullptr).Get());
    _material = material;
    OnMaterialChanged();
}

Material& Renderer::OwnMaterial() {
    if (_ownMaterial) return *_ownMaterial;
    // Without a shared material there is nothing to copy, so a new material with the renderer's
    // name is created.
    _ownMaterial = _material ? &Instantiate(*_material) : &DataSheet::Create<Material>(Name());
    OnMaterialChanged();
    return *_ownMaterial;
}

void Renderer::OnCreate() { Sparks::Add(*this); }

void Renderer::OnDestroy() {
    Sparks::Remove(*this);
    Destroy(_ownMaterial.Get());
}

Bounds Renderer::WorldBounds() const {
    Vector3 position = GetTransform().Position();
    return {position, position};
}

void Renderer::Describe(TypeBuilder<Renderer>& type) { type.Field<&Renderer::_material>(); }

}  // namespace Engine

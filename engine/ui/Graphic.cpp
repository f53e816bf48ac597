/*
 * Connects a graphic to its rectangle, its material and the layout.
 */
#include "engine/ui/Graphic.h"

#include "engine/draw/Material.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "engine/ui/Layout.h"
#include "engine/ui/PaintedGraphic.h"

namespace Engine {

// Both are defined here because destroying the unique_ptr needs the complete PaintedGraphic, which
// the header only declares.
Graphic::Graphic() = default;
Graphic::~Graphic() = default;

void Graphic::OnCreate() { RectTransform::Of(GetObject()); }

// Unlike Set, this repaints even if the material is the same.
void Graphic::SetMaterial(Material* material) {
    _material = material;
    Repaint();
}

void Graphic::MarkLayoutDirty() const { Layout::MarkDirty(GetObject()); }

void Graphic::Describe(TypeBuilder<Graphic>& type) {
    type.Fields<&Graphic::_color, &Graphic::_material, &Graphic::_raycastTarget, &Graphic::_raycastPadding>();
}

}  // namespace Engine

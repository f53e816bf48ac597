#include "engine/ui/Graphic.h"

#include "engine/draw/Material.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/StageObject.h"

namespace Engine {

void Graphic::OnCreate() { RectTransform::Of(GetObject()); }

Canvas* Graphic::GetCanvas() const { return Canvas::Of(GetObject()); }

void Graphic::SetMaterial(Material* material) { _material = material; }

void Graphic::MarkLayoutDirty() const { Layout::MarkDirty(GetObject()); }

}  // namespace Engine

/*
 * Fills the element's rectangle with a texture in the shown colour. SetTexture asks for a repaint
 * only if the texture differs, and Paint passes texture, visible part and colour on as one brush.
 */
#include "engine/ui/RawImage.h"

#include "engine/draw/Painter.h"
#include "engine/draw/Texture.h"
#include "engine/types/Type.h"

namespace Engine {

void RawImage::SetTexture(Texture* texture) {
    if (_texture == texture) return;
    _texture = texture;
    Repaint();
}

void RawImage::Paint(Painter& painter) const {
    Brush brush(ShownColor());
    brush.texture = _texture.Get();
    brush.window = _uvRect;
    brush.repeats = true;
    painter.Fill(GetRectTransform().GetRect(), brush);
}

void RawImage::Describe(TypeBuilder<RawImage>& type) {
    type.Base<Graphic>();
    type.Fields<&RawImage::_texture, &RawImage::_uvRect>();
}

}  // namespace Engine

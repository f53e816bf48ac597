#include "engine/ui/RawImage.h"

#include "engine/draw/Painter.h"
#include "engine/draw/Texture.h"

namespace Engine {

void RawImage::SetTexture(Texture* texture) { _texture = texture; }

void RawImage::Paint(Painter& painter) const {
    Brush brush(ShownColor());
    brush.texture = _texture.Get();
    brush.window = _uvRect;
    brush.repeats = true;
    painter.Fill(GetRectTransform().GetRect(), brush);
}

}  // namespace Engine

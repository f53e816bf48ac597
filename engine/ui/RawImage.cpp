#include "engine/ui/RawImage.h"

#include "engine/draw/Texture.h"

namespace Engine {

void RawImage::SetTexture(Texture* texture) { _texture = texture; }

void RawImage::Paint(Painter& painter) const {}

}  // namespace Engine

#include "engine/draw/Sprite.h"

#include "engine/draw/Texture.h"

namespace Engine {

void Sprite::SetTexture(Texture* texture) { _texture = texture; }

Vector2 Sprite::Size() const { return _texture ? _texture->Size() : Vector2(0); }

}  // namespace Engine

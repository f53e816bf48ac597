/*
 * Paints a rectangle with a texture or an area of one. Changes are counted in a single number for
 * all sprites, so a reader learns that some sprite has changed, but not which one.
 */
#include "engine/draw/Sprite.h"

#include "engine/draw/Texture.h"
#include "engine/types/Type.h"

namespace Engine {

Sprite& Sprite::Create(Texture& texture, const Vector4& border) {
    auto& sprite = DataSheet::Create<Sprite>(texture.Name());
    sprite._texture = &texture;
    sprite._border = border;
    return sprite;
}

static std::uint32_t changes = 0;

std::uint32_t Sprite::ChangeCount() { return changes; }
void Sprite::Changed() { ++changes; }

void Sprite::ShowItself(Texture& texture) { _texture = &texture; }

void Sprite::SetTexture(Texture* texture) {
    _texture = texture;
    Changed();
}

Rect Sprite::Area() const {
    if (!_area.IsEmpty()) return _area;
    return _texture ? Rect{{0, 0}, _texture->Size()} : Rect{};
}

void Sprite::Paint(Painter& painter, const Rect& area, const SpriteLook& look) const {
    Brush brush(look.colors);
    if (const Texture* texture = _texture.Get()) {
        // Measured in the texture's pixels. It hides the parameter of the same name, which is the
        // target and is used again after this block.
        Rect area = Area();
        brush.texture = texture;
        // The window is given in fractions of the whole texture. If the area starts at x = 64 and
        // is 32 wide in a texture of 128, the full sprite starts at 0.5 and is 0.25 wide.
        brush.window = {area.At(look.window.min) / texture->Size(), area.size * look.window.size / texture->Size()};
        if (look.sliced || look.tiled) brush.border = _border;
        brush.tiles = look.tiled;
        brush.isHollow = look.hollow && brush.border != Vector4(0);
        brush.stretchesBorder = look.stretchesBorder;
    }
    painter.Fill(area, brush, {.wedge = look.wedge});
}

void Sprite::Describe(TypeBuilder<Sprite>& type) { type.Fields<&Sprite::_texture, &Sprite::_area, &Sprite::_border>(); }

}  // namespace Engine

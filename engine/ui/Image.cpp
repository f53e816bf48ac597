#include "engine/ui/Image.h"

#include "engine/draw/Sprite.h"

namespace Engine {

void Image::SetSprite(Sprite* sprite) {
    _sprite = sprite;
    MarkLayoutDirty();
}

void Image::SetOverrideSprite(Sprite* sprite) {
    _overrideSprite = sprite;
    MarkLayoutDirty();
}

void Image::SetNativeSize() {
    if (const Sprite* sprite = ShownSprite()) GetRectTransform().SetSize(sprite->Size());
}

LayoutSizes Image::GetLayoutSizes(Axis axis) const {
    const Sprite* sprite = ShownSprite();
    return {0, sprite ? sprite->Size()[static_cast<int>(axis)] : 0, -1};
}

void Image::Paint(Painter& painter) const {}

}  // namespace Engine

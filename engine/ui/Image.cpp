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

void Image::Paint(Painter& painter) const {}

}  // namespace Engine

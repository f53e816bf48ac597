#pragma once

#include "engine/ui/Graphic.h"

namespace Engine {

// Shows a texture, or a part of it.
class RawImage : public Graphic {
public:
    static void Describe(TypeBuilder<RawImage>& type);

    Texture* GetTexture() const { return _texture.Get(); }
    void SetTexture(Texture* texture);
    // The visible part of the texture. (0, 0) to (1, 1) is the whole texture, which is repeated beyond.
    const Rect& UvRect() const { return _uvRect; }
    void SetUvRect(const Rect& rect) { Set(_uvRect, rect); }

    void Paint(Painter& painter) const override;

private:
    Ref<Texture> _texture;
    Rect _uvRect{{0, 0}, {1, 1}};
};

}  // namespace Engine

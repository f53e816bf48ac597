#pragma once

#include "engine/DataSheet.h"
#include "engine/Rect.h"

namespace Engine {

class Texture;

// A picture for images: a texture or an area of it.
class Sprite : public DataSheet {
public:
    Texture* GetTexture() const { return _texture.Get(); }
    void SetTexture(Texture* texture);

    virtual Vector2 Size() const;

private:
    Ref<Texture> _texture;
};

}  // namespace Engine

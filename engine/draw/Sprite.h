#pragma once

#include "engine/draw/Painter.h"
#include "engine/objects/DataSheet.h"

namespace Engine {

// The settings with which an image draws its sprite.
struct SpriteLook {
    CornerColors colors;
    Rect window{{0, 0}, {1, 1}};  // the part of the sprite that is shown
    bool sliced = false;          // if true, the borders of the sprite keep their size, and only the area between them is stretched
    bool tiled = false;
    bool hollow = false;           // if true, only the borders are drawn; ignored if the sprite has none
    bool stretchesBorder = false;  // if true, a sliced sprite is stretched as a whole
    std::optional<Wedge> wedge;
};

// An image for UI elements and renderers: a texture, or an area of one.
class Sprite : public DataSheet {
public:
    static void Describe(TypeBuilder<Sprite>& type);

    static Sprite& Create(Texture& texture, const Vector4& border = Vector4(0));

    Texture* GetTexture() const { return _texture.Get(); }
    void SetTexture(Texture* texture);
    // Returns the sprite's part of the texture, in pixels from the lower left corner. If the sprite names no part, that is the whole texture.
    Rect Area() const;
    // The widths of the left, bottom, right and top border.
    const Vector4& Border() const { return _border; }

    virtual Vector2 Size() const { return Area().size; }
    virtual void Paint(Painter& painter, const Rect& area, const SpriteLook& look) const;

    // Returns how often any existing sprite has changed. UI elements paint their sprite again if the number has changed.
    static std::uint32_t ChangeCount();

protected:
    static void Changed();
    void ShowItself(Texture& texture);  // used by the class Texture, which is a sprite of itself

private:
    Ref<Texture> _texture;
    Rect _area;
    Vector4 _border{0, 0, 0, 0};
};

}  // namespace Engine

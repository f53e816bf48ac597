#pragma once

#include "engine/draw/Painter.h"
#include "engine/objects/DataSheet.h"

namespace Engine {

// How an image shows its sprite.
struct SpriteLook {
    CornerColors colors;
    Rect window{{0, 0}, {1, 1}};  // the part of the sprite that is shown
    bool sliced = false;          // the borders keep their size
    bool tiled = false;
    std::optional<Wedge> wedge;
};

// An image for UI elements and renderers: a texture, or an area of one.
class Sprite : public DataSheet {
public:
    static void Describe(TypeBuilder<Sprite>& type);

    static Sprite& Create(Texture& texture, const Vector4& border = Vector4(0));

    Texture* GetTexture() const { return _texture.Get(); }
    void SetTexture(Texture* texture);
    // In pixels from the lower left corner of the texture. If empty, the whole texture is used.
    Rect Area() const;
    void SetArea(const Rect& area);
    // The widths of the left, bottom, right and top border.
    const Vector4& Border() const { return _border; }
    void SetBorder(const Vector4& border);

    virtual Vector2 Size() const { return Area().size; }
    virtual void Paint(Painter& painter, const Rect& area, const SpriteLook& look) const;

    // Returns how often any existing sprite has changed. UI elements paint their sprite again if the number has changed.
    static std::uint32_t ChangeCount();

protected:
    static void Changed();
    void ShowItself(Texture& texture);  // makes a texture its own sprite

private:
    Ref<Texture> _texture;
    Rect _area;
    Vector4 _border{0, 0, 0, 0};
};

}  // namespace Engine

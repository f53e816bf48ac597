#pragma once

#include "engine/draw/Renderer.h"

namespace Engine {

// Whether a sprite is visible inside or outside the area of SpriteMasks.
enum class SpriteMaskInteraction { None = 0, VisibleInsideMask = 1, VisibleOutsideMask = 2 };

// Shows a sprite in the world at the position of its object.
class SpriteRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<SpriteRenderer>& type);

    // Returns all active and enabled sprite renderers.
    static const std::vector<SpriteRenderer*>& Active();

    Sprite* GetSprite() const { return _sprite.Get(); }
    void SetSprite(Sprite* sprite);
    const Color& GetColor() const { return _color; }
    void SetColor(const Color& color) { _color = color; }
    // The size in local units. Borders and corners keep their size in pixels, at 100 pixels per unit; the rest is stretched.
    const Vector2& Size() const { return _size; }
    void SetSize(const Vector2& size) { _size = size; }

    SpriteMaskInteraction MaskInteraction() const { return _maskInteraction; }
    void SetMaskInteraction(SpriteMaskInteraction interaction) { _maskInteraction = interaction; }

    Bounds WorldBounds() const override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Sprite> _sprite;
    Color _color;
    Vector2 _size{1, 1};
    SpriteMaskInteraction _maskInteraction = SpriteMaskInteraction::None;
};

// An invisible area in the shape of its sprite. Other sprites are only visible inside or outside it.
class SpriteMask : public Component {
public:
    static void Describe(TypeBuilder<SpriteMask>& type);
    static const std::vector<SpriteMask*>& Active();

    const Sprite* GetSprite() const { return _sprite.Get(); }
    void SetSprite(Sprite* sprite);
    const Vector2& Size() const { return _size; }  // width and height in local units

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Sprite> _sprite;
    Vector2 _size{1, 1};
};

}  // namespace Engine

#include "engine/draw/SpriteRenderer.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Engine {

static std::vector<SpriteRenderer*> active;

const std::vector<SpriteRenderer*>& SpriteRenderer::Active() { return active; }

void SpriteRenderer::OnEnable() { active.push_back(this); }

void SpriteRenderer::OnDisable() {
    auto place = std::ranges::find(active, this);
    if (place == active.end()) return;
    *place = active.back();
    active.pop_back();
}

void SpriteRenderer::SetSprite(Sprite* sprite) { _sprite = sprite; }

Bounds SpriteRenderer::WorldBounds() const { return Bounds::Around(Vector3(0), Vector3(_size, 0)).Moved(GetTransform().LocalToWorld()); }

void SpriteRenderer::Describe(TypeBuilder<SpriteRenderer>& type) {
    type.Base<Renderer>();
    type.Field("sprite", &SpriteRenderer::_sprite);
    type.Field("color", &SpriteRenderer::_color);
    type.Field("size", &SpriteRenderer::_size);
}
static const Described<SpriteRenderer> described;

}  // namespace Engine

/*
 * Keeps one list of the enabled sprite renderers and one of the enabled masks, for the code that
 * draws them. The lists hold plain pointers, so a component must be disabled before it is
 * destroyed. Their order is the order of enabling, which decides between sprites at the same
 * distance.
 */
#include "engine/draw/SpriteRenderer.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Engine {

static std::vector<SpriteRenderer*> activeRenderers;
static std::vector<SpriteMask*> masks;

const std::vector<SpriteRenderer*>& SpriteRenderer::Active() { return activeRenderers; }
void SpriteRenderer::OnEnable() { activeRenderers.push_back(this); }
void SpriteRenderer::OnDisable() { std::erase(activeRenderers, this); }

const std::vector<SpriteMask*>& SpriteMask::Active() { return masks; }
void SpriteMask::OnEnable() { masks.push_back(this); }
void SpriteMask::OnDisable() { std::erase(masks, this); }

void SpriteRenderer::SetSprite(Sprite* sprite) { _sprite = sprite; }
void SpriteMask::SetSprite(Sprite* sprite) { _sprite = sprite; }

// The box is flat in local space, but can get a depth when the object is rotated.
Bounds SpriteRenderer::WorldBounds() const { return Bounds::Around(Vector3(0), Vector3(_size, 0)).Moved(GetTransform().LocalToWorld()); }

void SpriteRenderer::Describe(TypeBuilder<SpriteRenderer>& type) {
    type.Base<Renderer>();
    type.Fields<&SpriteRenderer::_sprite, &SpriteRenderer::_color, &SpriteRenderer::_size, &SpriteRenderer::_maskInteraction>();
}

void SpriteMask::Describe(TypeBuilder<SpriteMask>& type) { type.Fields<&SpriteMask::_sprite, &SpriteMask::_size>(); }

}  // namespace Engine

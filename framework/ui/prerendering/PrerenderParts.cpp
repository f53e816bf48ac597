/*
 * Converts a figure's box between local and world space and looks up the parts that its sprite
 * leaves out. The setters of BoundsProvider that accept a box end in Set, which stores centre and
 * size in local space and then dispatches BoundsChangedSignal. Empty boxes never get that far.
 */
#include "framework/ui/prerendering/PrerenderParts.h"

#include "engine/draw/Renderer.h"
#include "engine/draw/world/Lines.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"

namespace Orvo::Render {

using Engine::Bounds;

void BoundsProvider::SetLocalBounds(const Bounds& bounds) {
    if (!bounds.IsEmpty()) Set(bounds, std::nullopt);
}

// A nullopt for explicitBounds discards the remembered world box, so GetBounds derives it from the
// local box again.
void BoundsProvider::Set(const Bounds& local, std::optional<ExplicitBounds> explicitBounds) {
    _center = local.Center();
    _size = local.Size();
    _explicitBounds = explicitBounds;
    BoundsChangedSignal.Dispatch();
}

Bounds BoundsProvider::GetBounds() const {
    Engine::Matrix4 transformation = GetTransform().LocalToWorld();
    // The remembered box counts only while the matrix equals the one from SetBounds. Without it,
    // the round trip through local space would enlarge the box: on an object turned by 45 degrees,
    // a side of 2 becomes 2.83 locally and 4 back in world space.
    return _explicitBounds && _explicitBounds->localToWorld == transformation ? _explicitBounds->bounds : LocalBounds().Moved(transformation);
}

void BoundsProvider::SetBounds(const Bounds& bounds) {
    Engine::Matrix4 transformation = GetTransform().LocalToWorld();
    if (!bounds.IsEmpty()) Set(bounds.Moved(glm::inverse(transformation)), ExplicitBounds{bounds, transformation});
}

void BoundsProvider::AutoDetectBounds() {
    Bounds bounds;
    Engine::Matrix4 toObject = glm::inverse(GetTransform().LocalToWorld());
    GetObject().ForEachInChildren<Engine::Renderer>(false, [&](const Engine::Renderer& part) {
        if (Engine::As<Engine::ParticleSystem>(&part) || Engine::As<Engine::TrailRenderer>(&part)) return;
        bounds.Grow(part.WorldBounds().Moved(toObject));
    });
    // If no part contributes and the box is empty, SetLocalBounds keeps the previous one and sends
    // no signal.
    SetLocalBounds(bounds);
}

bool ObjectPrerenderDisabler::Hides(const Engine::StageObject& part) const {
    return std::ranges::any_of(_objectsToDisablePrerendering, [&](const auto& hidden) { return hidden.Get() == &part; });
}

void BoundsProvider::Describe(Engine::TypeBuilder<BoundsProvider>& type) { type.Fields<&BoundsProvider::_center, &BoundsProvider::_size>(); }
void ObjectPrerenderDisabler::Describe(Engine::TypeBuilder<ObjectPrerenderDisabler>& type) {
    type.Field<&ObjectPrerenderDisabler::_objectsToDisablePrerendering>();
}

}  // namespace Orvo::Render

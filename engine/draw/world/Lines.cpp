#include "engine/draw/world/Lines.h"

#include "engine/Time.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace Engine {

void TrailRenderer::Clear() {
    Points.clear();
    _born.clear();
}

float TrailRenderer::RemainingLife() const {
    return _born.empty() ? 0 : std::max(0.0f, _born.front() + Lifetime - static_cast<float>(Time::Now()));
}

// The newest point comes first and follows the object.
void TrailRenderer::OnLateFrame() {
    auto now = static_cast<float>(Time::Now());
    while (!_born.empty() && _born.back() + Lifetime <= now) {
        _born.pop_back();
        Points.pop_back();
    }
    if (!IsEmitting) return;
    Vector3 here = GetTransform().Position();
    if (Points.size() > 1 && glm::length(here - Points[1]) < MinDistance) {
        Points.front() = here;
        _born.front() = now;
        return;
    }
    Points.insert(Points.begin(), here);
    _born.insert(_born.begin(), now);
}

void LineRenderer::Describe(TypeBuilder<LineRenderer>& type) {
    type.Base<Renderer>();
    type.Field("points", &LineRenderer::Points);
    type.Field("isLocal", &LineRenderer::IsLocal);
    type.Field("startWidth", &LineRenderer::StartWidth);
    type.Field("endWidth", &LineRenderer::EndWidth);
    type.Field("startColor", &LineRenderer::StartColor);
    type.Field("endColor", &LineRenderer::EndColor);
    type.Field("isGlowing", &LineRenderer::IsGlowing);
}

void TrailRenderer::Describe(TypeBuilder<TrailRenderer>& type) {
    type.Base<LineRenderer>();
    type.Field("lifetime", &TrailRenderer::Lifetime);
    type.Field("isEmitting", &TrailRenderer::IsEmitting);
    type.Field("minDistance", &TrailRenderer::MinDistance);
}

static const Described<LineRenderer> line;
static const Described<TrailRenderer> trail;

}  // namespace Engine

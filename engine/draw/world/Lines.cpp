#include "engine/draw/world/Lines.h"

#include "engine/Time.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace Engine {

void TrailRenderer::Clear() {
    Points.clear();
    _born.clear();
}

float TrailRenderer::RemainingLife() const { return _born.empty() ? 0 : std::max(0.0f, _born.front() + Lifetime - static_cast<float>(Time::Now())); }

// The first point of the trail is the newest one. It moves with the object until it is far enough from the second point.
void TrailRenderer::OnLateFrame() {
    auto now = static_cast<float>(Time::Now());
    _born.resize(Points.size(), now);  // points that were copied from another trail, or set in data, have no age yet
    while (!_born.empty() && _born.back() + Lifetime <= now) {
        _born.pop_back();
        Points.pop_back();
    }
    if (!IsEmitting) return;
    Vector3 position = GetTransform().Position();
    if (Points.size() > 1 && glm::length(position - Points[1]) < MinDistance) {
        Points.front() = position;
        _born.front() = now;
        return;
    }
    Points.insert(Points.begin(), position);
    _born.insert(_born.begin(), now);
}

void LineRenderer::Describe(TypeBuilder<LineRenderer>& type) {
    using Self = LineRenderer;
    type.Base<Renderer>();
    type.Fields<&Self::Points, &Self::IsLocal, &Self::StartWidth, &Self::EndWidth, &Self::StartColor, &Self::EndColor, &Self::IsGlowing>();
}

void TrailRenderer::Describe(TypeBuilder<TrailRenderer>& type) {
    type.Base<LineRenderer>();
    type.Fields<&TrailRenderer::Lifetime, &TrailRenderer::IsEmitting, &TrailRenderer::MinDistance>();
}

}  // namespace Engine

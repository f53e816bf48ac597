/*
 * Draws lasers with beams borrowed from the level's pools. Show uses one beam for each segment of
 * a path and ShowCurve one beam for a whole curve, and both fade out the beams they no longer
 * need. BeamAt takes missing beams from the pool and fades them in, while RemoveBeamsAfter fades
 * them out and gives them back. Each LaserBeamController writes the points into its line renderer
 * and moves its end objects there. Initialize must come before Show, since no beam appears without
 * a pool.
 */
#include "game/level/fight/lasers/LaserBeamController.h"

#include "engine/draw/world/Lines.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Angles.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "game/level/fight/pooling/LevelPools.h"

namespace Entities::Level {

using Engine::Vector3;

void LaserBeamController::UpdateBeam(const Vector3& startPoint, const Vector3& endPoint) {
    if (_lineRenderer) _lineRenderer->Points.assign({startPoint, endPoint});
    // The beam has a single direction here, so both ends are also turned along it. The overloads
    // for several points leave the rotation as it is.
    PlaceEnds(Engine::LookRotation(endPoint - startPoint));
}

void LaserBeamController::UpdateBeam(Points positions) {
    if (_lineRenderer) _lineRenderer->Points.assign(positions.begin(), positions.end());
    PlaceEnds();
}

void LaserBeamController::UpdateBeamCurve(Points positions, int resolutionPerSegment) {
    if (!_lineRenderer || positions.empty()) return;
    std::vector<Vector3>& line = _lineRenderer->Points;
    line.clear();
    for (std::size_t i = 0; i + 1 < positions.size(); ++i) {
        const Vector3 &p1 = positions[i], &p2 = positions[i + 1];
        // A Catmull-Rom curve needs a neighbour on both sides, so the first and last parts use
        // their own end point in place of the missing one.
        const Vector3 &p0 = i == 0 ? p1 : positions[i - 1], &p3 = i + 2 < positions.size() ? positions[i + 2] : p2;
        for (int step = 0; step < resolutionPerSegment; ++step) {
            float t = static_cast<float>(step) / static_cast<float>(resolutionPerSegment);
            line.push_back(0.5f * (2.0f * p1 + (p2 - p0) * t + (2.0f * p0 - 5.0f * p1 + 4.0f * p2 - p3) * (t * t) +
                                   (3.0f * p1 - p0 - 3.0f * p2 + p3) * (t * t * t)));
        }
    }
    // t stops short of 1, since each part ends where the next one starts. With 3 positions and a
    // resolution of 4, the loops give 8 points and this adds the ninth.
    line.push_back(positions.back());
    PlaceEnds();
}

void LaserBeamController::PlaceEnds(const std::optional<Engine::Quaternion>& rotation) {
    if (!_lineRenderer || _lineRenderer->Points.empty()) return;
    auto placeEnd = [&](const Engine::Ref<Engine::Transform>& end, const Vector3& position) {
        if (!end) return;
        end->SetPosition(position);
        if (rotation) end->SetRotation(*rotation);
    };
    placeEnd(_startPoint, _lineRenderer->Points.front());
    placeEnd(_endPoint, _lineRenderer->Points.back());
}

void LaserBeamController::OnEnable() {
    SetTransparency(1);
    SetStartParticlesEnabled(true);
    SetEndParticlesEnabled(true);
}

void LaserBeamController::SetBeamWidth(float width) {
    if (_lineRenderer) _lineRenderer->StartWidth = _lineRenderer->EndWidth = width;
    for (const auto& particles : {_laserStartParticles, _laserEndParticles}) {
        if (particles) particles->GetTransform().SetLocalScale(Vector3(width));
    }
}

void LaserBeamController::SetTransparency(float alpha) {
    alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (_lineRenderer) {
        _lineRenderer->StartColor.a = alpha;
        _lineRenderer->EndColor.a = alpha;
    }
    for (const auto& particles : {_laserStartParticles, _laserEndParticles}) {
        if (particles) particles->StartColor.a = alpha;
    }
}

void LaserBeamController::Play(const Engine::Ref<Engine::ParticleSystem>& particles, bool state) {
    if (particles) state ? particles->Play() : particles->Stop();
}

void LaserBeamController::Describe(Engine::TypeBuilder<LaserBeamController>& type) {
    using Self = LaserBeamController;
    type.Fields<&Self::_lineRenderer, &Self::_startPoint, &Self::_endPoint, &Self::_laserStartParticles, &Self::_laserEndParticles>();
}

void LaserVisuals::Initialize(LevelPools* pools, LaserBeamController* prefab, float fadeIn, float fadeOut) {
    // Must come first, because the old beams still need the old pool and fade-out time.
    Hide();
    _pools = pools;
    _prefab = prefab;
    _fadeIn = fadeIn;
    _fadeOut = fadeOut;
}

LaserBeamController* LaserVisuals::BeamAt(std::size_t index) {
    while (_beams.size() <= index) {
        LaserBeamController* beam = _pools ? _pools->GetInstance(_prefab.Get(), Vector3(0, 0, 0), Engine::Quaternion(1, 0, 0, 0)) : nullptr;
        if (!beam) return nullptr;
        Engine::Tweens::KillTarget(beam);
        beam->SetTransparency(0);
        // Only the first beam shows start particles. A laser with one reflection has them at its
        // origin, and end particles at the wall and at its far end.
        beam->SetStartParticlesEnabled(_beams.empty());
        beam->SetEndParticlesEnabled(true);
        Engine::Animate(0, 1, _fadeIn, [beam](float alpha) { beam->SetTransparency(alpha); }).SetTarget(beam);
        _beams.emplace_back(beam);
    }
    return _beams[index].Get();
}

void LaserVisuals::Show(std::span<const Segment> segments, float width) {
    for (std::size_t i = 0; i < segments.size(); ++i) {
        LaserBeamController* beam = BeamAt(i);
        if (!beam) continue;
        beam->SetBeamWidth(width);
        beam->UpdateBeam(segments[i].from, segments[i].to);
    }
    // If the path had 3 segments in the last frame and has 1 now, the other two beams fade out
    // here.
    RemoveBeamsAfter(segments.size());
}

void LaserVisuals::ShowCurve(std::span<const Vector3> points, int resolutionPerSegment, float width) {
    // One point makes no line, so fewer than two points hide the laser.
    if (LaserBeamController* beam = points.size() > 1 ? BeamAt(0) : nullptr) {
        beam->SetBeamWidth(width);
        beam->UpdateBeamCurve(points, resolutionPerSegment);
    }
    RemoveBeamsAfter(points.size() > 1 ? 1 : 0);
}

void LaserVisuals::Hide() { RemoveBeamsAfter(0); }

// Fades out all beams beyond count, then returns them to their pool.
void LaserVisuals::RemoveBeamsAfter(std::size_t count) {
    for (; _beams.size() > count; _beams.pop_back()) {
        LaserBeamController* beam = _beams.back().Get();
        if (!beam) continue;
        // Stops a fade-in that is still running, because both tweens would set the transparency.
        Engine::Tweens::KillTarget(beam);
        beam->SetStartParticlesEnabled(false);
        beam->SetEndParticlesEnabled(false);
        // The beam leaves _beams at once but stays in use until the fade ends, so a new Show takes
        // another one from the pool. The callbacks hold the beam and the pool themselves, because
        // this object may be destroyed before they run.
        Engine::Animate(1, 0, _fadeOut, [beam](float alpha) { beam->SetTransparency(alpha); })
            .SetTarget(beam)
            .OnComplete({beam, [beam, pools = _pools] {
                             if (pools) pools->ReturnInstance(beam);
                         }});
    }
}

}  // namespace Entities::Level

#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"

namespace Entities::Level {

class LevelPools;

// Draws one beam with particles at its start and its end.
class LaserBeamController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LaserBeamController>& type);
    using Points = std::span<const Engine::Vector3>;

    // Makes the beam fully visible again, because pooled beams have faded out before.
    void OnEnable() override;
    void UpdateBeam(const Engine::Vector3& startPoint, const Engine::Vector3& endPoint);
    void UpdateBeam(Points positions);
    // Draws a smooth curve through all points.
    void UpdateBeamCurve(Points positions, int resolutionPerSegment);
    void SetBeamWidth(float width);
    void SetTransparency(float alpha);
    void SetStartParticlesEnabled(bool state) { Play(_laserStartParticles, state); }
    void SetEndParticlesEnabled(bool state) { Play(_laserEndParticles, state); }

private:
    static void Play(const Engine::Ref<Engine::ParticleSystem>& particles, bool state);
    void PlaceEnds(const std::optional<Engine::Quaternion>& rotation = {});

    Engine::Ref<Engine::LineRenderer> _lineRenderer;
    Engine::Ref<Engine::Transform> _startPoint;
    Engine::Ref<Engine::Transform> _endPoint;
    Engine::Ref<Engine::ParticleSystem> _laserStartParticles;
    Engine::Ref<Engine::ParticleSystem> _laserEndParticles;
};

// Draws one laser with a pooled beam for each straight part of its path. Beams fade in and out.
class LaserVisuals {
public:
    LaserVisuals() = default;
    LaserVisuals(LaserVisuals&&) = default;
    LaserVisuals& operator=(LaserVisuals&&) = default;
    ~LaserVisuals() { Hide(); }
    void Initialize(LevelPools* pools, LaserBeamController* prefab, float fadeIn, float fadeOut);

    // A straight part of the laser's path.
    struct Segment {
        Engine::Vector3 from;
        Engine::Vector3 to;
    };
    void Show(std::span<const Segment> segments, float width);
    // Draws the laser as one smooth curve through several points.
    void ShowCurve(std::span<const Engine::Vector3> points, int resolutionPerSegment, float width);
    void Hide();
    bool HasVisibleBeams() const { return !_beams.empty(); }

private:
    LaserBeamController* BeamAt(std::size_t index);
    void RemoveBeamsAfter(std::size_t count);

    Engine::Ref<LevelPools> _pools;
    Engine::Ref<LaserBeamController> _prefab;
    float _fadeIn = 0;
    float _fadeOut = 0;
    std::vector<Engine::Ref<LaserBeamController>> _beams;
};

}  // namespace Entities::Level

#pragma once

#include "engine/draw/SpriteRenderer.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"

namespace Engine {

// Many small particles, such as sparks, smoke or dust. Designers define how they start and how they change. They are updated on the CPU once per
// frame, and drawn with one call.
class ParticleSystem : public Renderer {
public:
    // A range from which each particle gets a random value.
    struct Spread {
        float from = 1;
        float to = 1;
        static void Describe(TypeBuilder<Spread>& type);
    };
    struct Burst {
        float time = 0;
        int count = 10;
        static void Describe(TypeBuilder<Burst>& type);
    };
    // The place where particles appear, and the direction in which they fly. In a ball or a flat circle, they fly away from the centre; in a cone,
    // they fly upwards.
    enum class Source { Ball = 0, Circle = 1, Cone = 2 };

    struct Particle {
        Vector3 position;
        Vector3 velocity;
        Color color;
        float size;
        float angle;
        float spin;
        float age;
        float lifetime;
        float Progress() const { return age / lifetime; }
    };

    static void Describe(TypeBuilder<ParticleSystem>& type);

    float Duration = 1;  // the duration of one round in which particles are emitted, in seconds
    bool Loop = false;
    bool PlayOnEnable = true;
    bool RunsWhileTimeStands = false;
    float StartDelay = 0;
    Spread StartLifetime{1, 1};
    Spread StartSpeed{1, 1};
    Spread StartSize{0.2f, 0.2f};
    Spread StartAngle{0, 0};  // the rotation of a new particle, in degrees
    Spread Spin{0, 0};        // the speed of a particle's rotation, in degrees per second
    Color StartColor;
    std::vector<Color> Colors;  // the colours that a particle takes one after another, evenly distributed over its lifetime
    AnimationCurve SizeOverLifetime;
    float Gravity = 0;
    float Drag = 0;
    float Rate = 0;  // the number of new particles per second
    std::vector<Burst> Bursts;
    int MaxParticles = 200;
    bool MovesWithObject = false;
    Source Shape = Source::Ball;
    float Radius = 0;
    float ConeAngle = 25;
    bool IsGlowing = false;   // if true, particles make the background brighter instead of covering it
    float Stretch = 0;        // if above 0, particles are stretched along their flight, by this factor times their speed
    bool IsOnCanvas = false;  // if true, the particles are drawn by a UI element instead of cameras

    void Play(bool withChildren = true);
    // Stops emitting. Existing particles continue unless clear is true.
    void Stop(bool withChildren = true, bool clear = false);
    void Clear(bool withChildren = true);
    void Emit(int count);
    bool IsPlaying() const { return _isPlaying; }
    // Returns true if particles exist or may still be emitted.
    bool IsAlive(bool withChildren = true) const;
    // Returns the time in seconds until the last existing particle disappears.
    float RemainingLife(bool withChildren = true) const;

    const std::vector<Particle>& Particles() const { return _particles; }
    Color ColorOf(const Particle& particle) const;
    float SizeOf(const Particle& particle) const {
        return particle.size * (SizeOverLifetime.IsEmpty() ? 1 : SizeOverLifetime.Evaluate(particle.Progress()));
    }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    void EmitBetween(float from, float to);
    void EmitOne();
    // Uses a random generator of its own, because effects must not change the course of the game.
    float NextRandom();
    float RandomFrom(const Spread& spread) { return spread.from + (spread.to - spread.from) * NextRandom(); }

    std::vector<Particle> _particles;
    bool _isPlaying = false;
    float _time = 0;
    float _unemittedFraction = 0;
    std::uint32_t _random = 0x9e3779b9;
};

}  // namespace Engine

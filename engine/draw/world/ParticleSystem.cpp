/*
 * Emits and moves particles on the CPU. Play starts the clock in _time, and OnFrame first updates
 * the living particles and then passes the elapsed stretch of time to EmitBetween, which turns
 * bursts and rate into a count for Emit. Positions and velocities are relative to the object if
 * MovesWithObject is set, otherwise they are in world space, so the flag should not change while
 * particles live. The order of _particles is not stable.
 */
#include "engine/draw/world/ParticleSystem.h"

#include "engine/Time.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace Engine {

// Calls visit for the system and, if withChildren is true, for all systems below it.
template <class System, class Visit>
static void ForEach(System& system, bool withChildren, Visit visit) {
    if (withChildren) system.GetObject().template ForEachInChildren<ParticleSystem>(true, visit);
    else visit(system);
}

void ParticleSystem::Play(bool withChildren) {
    ForEach(*this, withChildren, [](ParticleSystem& system) {
        // A system that is already playing goes on undisturbed; it doesn't start again.
        if (std::exchange(system._isPlaying, true)) return;
        // A delay is a negative time: with a StartDelay of 0.5 the clock starts at -0.5, and
        // EmitBetween does nothing until it reaches 0.
        system._time = -system.StartDelay;
        system._unemittedFraction = 0;
        // EmitBetween excludes its lower bound, so the start lies just below 0 to include bursts
        // at time 0.
        if (system.StartDelay <= 0) system.EmitBetween(-1e-6f, 0);
    });
}

void ParticleSystem::Stop(bool withChildren, bool clear) {
    ForEach(*this, withChildren, [&](ParticleSystem& system) {
        system._isPlaying = false;
        // Without clear, the living particles run out their time, as OnFrame keeps updating them.
        if (clear) system._particles.clear();
    });
}

void ParticleSystem::Clear(bool withChildren) {
    ForEach(*this, withChildren, [](ParticleSystem& system) { system._particles.clear(); });
}

bool ParticleSystem::IsAlive(bool withChildren) const {
    bool isAlive = _isPlaying || !_particles.empty();
    if (isAlive || !withChildren) return isAlive;
    ForEach(*this, withChildren, [&](const ParticleSystem& system) { isAlive = isAlive || system._isPlaying || !system._particles.empty(); });
    return isAlive;
}

// Looks only at particles that exist now. A system that is still playing can outlast the result,
// and without particles the result is 0.
float ParticleSystem::RemainingLife(bool withChildren) const {
    float longest = 0;
    ForEach(*this, withChildren, [&](const ParticleSystem& system) {
        for (const Particle& particle : system._particles) longest = std::max(longest, particle.lifetime - particle.age);
    });
    return longest;
}

void ParticleSystem::OnEnable() {
    // Gives systems with different ids different random sequences, so that copies of one effect
    // don't look the same.
    _random += static_cast<std::uint32_t>(InstanceId()) * 2654435761u;
    if (PlayOnEnable) Play(false);
}

void ParticleSystem::OnDisable() {
    _isPlaying = false;
    _particles.clear();
}

void ParticleSystem::OnFrame() {
    if (!_isPlaying && _particles.empty()) return;
    float seconds = static_cast<float>(RunsWhileTimeStands ? Time::UnscaledDelta() : Time::Delta());
    // The lower limit of 0 keeps strong drag in a long frame from reversing the motion: a Drag of
    // 5 over 0.3 seconds stops the particle instead of giving a factor of -0.5.
    const float speedFromGravity = Gravity * seconds, speedFactor = std::max(0.0f, 1 - Drag * seconds);
    for (std::size_t i = 0; i < _particles.size();) {
        Particle& particle = _particles[i];
        particle.age += seconds;
        if (particle.age >= particle.lifetime) {
            // Fills the gap with the last particle, which avoids moving all the others. The index
            // stays, so that the moved particle is also updated in this frame.
            particle = _particles.back();
            _particles.pop_back();
            continue;
        }
        particle.velocity.y -= speedFromGravity;
        particle.velocity *= speedFactor;
        particle.position += particle.velocity * seconds;
        particle.angle += particle.spin * seconds;
        ++i;
    }
    if (!_isPlaying) return;
    float previousTime = std::exchange(_time, _time + seconds);
    // Runs after the update, so new particles are first aged and moved in the next frame.
    EmitBetween(previousTime, std::min(_time, Duration));
    if (_time < Duration) return;
    if (!Loop) {
        _isPlaying = false;
        return;
    }
    // Carries the excess into the next round: with a Duration of 2, a time of 2.1 becomes 0.1, and
    // the call below emits for that stretch. The check avoids fmod by zero.
    _time = Duration > 0 ? std::fmod(_time, Duration) : 0;
    EmitBetween(-1e-6f, _time);
}

void ParticleSystem::EmitBetween(float from, float to) {
    if (to < 0) return;
    int count = 0;
    for (const Burst& burst : Bursts) {
        // Leaving out from and including to keeps a burst on the border of two frames from firing
        // twice.
        if (burst.time > from && burst.time <= to) count += burst.count;
    }
    // Counts only time after the delay and keeps the fraction for later frames. At a Rate of 10
    // and 0.016 seconds per frame, each frame adds 0.16, so the seventh reaches 1.12, emits one
    // particle and keeps 0.12.
    _unemittedFraction += Rate * std::max(0.0f, to - std::max(from, 0.0f));
    count += static_cast<int>(_unemittedFraction);
    _unemittedFraction -= std::floor(_unemittedFraction);
    Emit(count);
}

void ParticleSystem::Emit(int count) {
    // Particles beyond the limit are dropped and not made up for later. A count of zero or less
    // emits nothing.
    count = std::min(count, MaxParticles - static_cast<int>(_particles.size()));
    for (int i = 0; i < count; ++i) EmitOne();
}

void ParticleSystem::EmitOne() {
    float angle = NextRandom() * 2 * glm::pi<float>();
    Vector3 direction(std::cos(angle), 0, std::sin(angle));
    // The square root makes the density even across the disc: a draw of 0.25 lands at half the
    // Radius.
    Vector3 position = direction * Radius * std::sqrt(NextRandom());
    if (Shape == Source::Ball) {
        // An evenly drawn height gives an even spread over the surface of a ball, and the root
        // below keeps the direction at length 1.
        float up = NextRandom() * 2 - 1;
        direction = direction * std::sqrt(1 - up * up) + Vector3(0, up, 0);
        position = direction * Radius;
    } else if (Shape == Source::Cone) {
        // Tilts the direction outwards from the object's up axis, while the start position stays
        // on the disc.
        float tilt = glm::radians(ConeAngle) * std::sqrt(NextRandom());
        direction = direction * std::sin(tilt) + Vector3(0, std::cos(tilt), 0);
    }
    if (!MovesWithObject) {
        const Matrix4& world = GetTransform().LocalToWorld();
        position = Vector3(world * Vector4(position, 1));
        direction = GetTransform().Rotation() * direction;
    }
    // Particles in world space take on the object's scale here. Only x is read, so an uneven scale
    // is not reproduced.
    float scale = MovesWithObject ? 1 : GetTransform().LossyScale().x;
    // The minimum keeps every lifetime above zero, even if the range holds zero or negative
    // values.
    _particles.push_back({.position = position,
                          .velocity = direction * (RandomFrom(StartSpeed) * scale),
                          .color = StartColor,
                          .size = RandomFrom(StartSize) * scale,
                          .angle = RandomFrom(StartAngle),
                          .spin = RandomFrom(Spin),
                          .age = 0,
                          .lifetime = std::max(RandomFrom(StartLifetime), 0.01f)});
}

float ParticleSystem::NextRandom() {
    _random ^= _random << 13;
    _random ^= _random >> 17;
    _random ^= _random << 5;
    // Keeps 24 bits, which a float holds exactly, so the result stays below 1.
    return static_cast<float>(_random >> 8) / static_cast<float>(1 << 24);
}

Color ParticleSystem::ColorOf(const Particle& particle) const {
    if (Colors.empty()) return particle.color;
    // Spreads the colors evenly over the lifetime: with three colors, a progress of 0.75 gives
    // position 1.5, halfway between the second and the third. At the end, both indices stop at the
    // last color.
    float position = particle.Progress() * static_cast<float>(Colors.size() - 1);
    std::size_t index = std::min(static_cast<std::size_t>(position), Colors.size() - 1);
    const Color& next = Colors[std::min(index + 1, Colors.size() - 1)];
    return particle.color * (Colors[index] + (next - Colors[index]) * (position - static_cast<float>(index)));
}

void ParticleSystem::Spread::Describe(TypeBuilder<Spread>& type) { type.Fields<&Spread::from, &Spread::to>(); }

void ParticleSystem::Burst::Describe(TypeBuilder<Burst>& type) { type.Fields<&Burst::time, &Burst::count>(); }

void ParticleSystem::Describe(TypeBuilder<ParticleSystem>& type) {
    using Self = ParticleSystem;
    type.Base<Renderer>();
    type.Fields<&Self::Duration, &Self::Loop, &Self::PlayOnEnable, &Self::RunsWhileTimeStands, &Self::StartDelay, &Self::StartLifetime,
                &Self::StartSpeed, &Self::StartSize, &Self::StartAngle, &Self::Spin, &Self::StartColor, &Self::Colors, &Self::SizeOverLifetime,
                &Self::Gravity, &Self::Drag, &Self::Rate, &Self::Bursts, &Self::MaxParticles, &Self::MovesWithObject, &Self::Shape, &Self::Radius,
                &Self::ConeAngle, &Self::IsGlowing, &Self::Stretch>();
    type.Action("Play", [](Self& particles) { particles.Play(); });
}

}  // namespace Engine

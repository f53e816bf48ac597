/*
 * Spreads the emission of particles over several frames, and measures how long particles of a
 * system and its children can last. The measuring functions share Longest, which takes the value
 * to compare as a function.
 */
#include "framework/core/presentation/ParticleSystemExtensions.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"

namespace Orvo::Core {

using Engine::ParticleSystem;

Engine::Task<> ParticleSystemExtensions::EmitParticlesOverTime(ParticleSystem& system, int count, float duration) {
    // The system may be destroyed while the coroutine waits, so it is checked after each wait,
    // before the next use.
    Engine::Ref<ParticleSystem> reference = &system;
    int emitted = 0;
    // Takes a total, not an amount to add, so a slow frame simply emits more particles at once.
    auto emitUpTo = [&](int target) {
        if (target > emitted) reference->Emit(target - emitted);
        emitted = std::max(emitted, target);
    };
    emitUpTo(1);
    double time = 0;
    while (emitted < count) {
        co_await Engine::NextFrame();
        if (!reference) co_return;
        time += Engine::Time::Delta();
        // With 5 particles over 2 seconds, the total after 1 second is 0.5 * 4 + 1 = 3. Once time
        // is up, the total is exactly count. This also covers a duration of 0 without dividing by
        // it.
        emitUpTo(time < duration ? static_cast<int>(std::lround(time / duration * (count - 1) + 1)) : count);
    }
}

static float Longest(const ParticleSystem& system, float (*measure)(const ParticleSystem&)) {
    float longest = 0;
    system.GetObject().ForEachInChildren<ParticleSystem>(false, [&](const ParticleSystem& child) { longest = std::max(longest, measure(child)); });
    return longest;
}

// The lifetime is a range, of which the longer end counts.
static float Lifetime(const ParticleSystem& system) { return std::max(system.StartLifetime.from, system.StartLifetime.to); }

float ParticleSystemExtensions::GetDuration(const ParticleSystem& system) { return Longest(system, &Lifetime); }

float ParticleSystemExtensions::GetMaxRemainingDuration(const ParticleSystem* system, bool includeChildren) {
    if (!system) return 0;
    auto measure = [](const ParticleSystem& particles) { return particles.StartDelay + Lifetime(particles); };
    float ownValue = measure(*system);  // includes the system itself even if it is inactive, while inactive child systems are ignored
    return includeChildren ? std::max(ownValue, Longest(*system, measure)) : ownValue;
}

}  // namespace Orvo::Core

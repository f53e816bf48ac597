#pragma once

#include "engine/draw/world/ParticleSystem.h"

namespace Orvo::Core {

class ParticleSystemExtensions {
public:
    // One at once, the others evenly over the time. Ends with the system.
    static Engine::Task<> EmitParticlesOverTime(Engine::ParticleSystem& system, int count, float duration);
    // How long the longest-lived of its particles can be seen, those of active systems below it included.
    static float GetDuration(const Engine::ParticleSystem& system);
    // The same with the time before the first of them appears, as designers set it.
    static float GetMaxRemainingDuration(const Engine::ParticleSystem* system, bool includeChildren = true);
};

}  // namespace Orvo::Core

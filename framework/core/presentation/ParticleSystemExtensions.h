#pragma once

#include "engine/draw/world/ParticleSystem.h"

namespace Orvo::Core {

namespace ParticleSystemExtensions {

// Emits the first particle immediately and the others evenly over the duration. Stops if the system is destroyed.
Engine::Task<> EmitParticlesOverTime(Engine::ParticleSystem& system, int count, float duration);
// Returns the longest lifetime of a particle in seconds, including active child systems.
float GetDuration(const Engine::ParticleSystem& system);
// Returns the longest time in seconds from the start of the system to the end of its first particle: start delay plus lifetime.
float GetMaxRemainingDuration(const Engine::ParticleSystem* system, bool includeChildren = true);

}  // namespace ParticleSystemExtensions

}  // namespace Orvo::Core

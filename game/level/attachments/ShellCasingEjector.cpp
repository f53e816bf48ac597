/*
 * Sets up the particle system on the same object once, at creation, from the described fields, and
 * then emits casings when Eject is called. Later changes to the fields don't reach the particle
 * system.
 */
#include "game/level/attachments/ShellCasingEjector.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"

namespace Entities::Level {

void ShellCasingEjector::OnCreate() {
    constexpr float EarthGravity = 9.81f;
    auto* casings = GetComponent<Engine::ParticleSystem>();
    if (!casings) return;
    // These three settings keep the system from emitting by itself, so that casings come only from
    // Eject.
    casings->PlayOnEnable = false;
    casings->Loop = false;
    casings->Rate = 0;
    casings->Duration = _lifetime;
    casings->StartLifetime = {_lifetime, _lifetime};
    casings->StartSpeed = {_ejectSpeedRange.x, _ejectSpeedRange.y};
    casings->StartSize = {_casingSize, _casingSize};
    casings->StartAngle = {0, 360};
    // Casings spin either way, by default between -720 and 720.
    casings->Spin = {-_spinSpeed, _spinSpeed};
    casings->Gravity = _gravityModifier * EarthGravity;
    casings->Shape = Engine::ParticleSystem::Source::Cone;
    casings->ConeAngle = _spreadAngle;
    // With the defaults, casings live 3 seconds, so more than about 13 a second reach the limit of
    // 40.
    casings->MaxParticles = _maxCasings;
}

void ShellCasingEjector::Eject(int count) {
    if (auto* casings = GetComponent<Engine::ParticleSystem>()) casings->Emit(count);
}

void ShellCasingEjector::Describe(Engine::TypeBuilder<ShellCasingEjector>& type) {
    type.Field("casingSize", &ShellCasingEjector::_casingSize);
    type.Field("ejectSpeedRange", &ShellCasingEjector::_ejectSpeedRange);
    type.Field("spreadAngle", &ShellCasingEjector::_spreadAngle);
    type.Field("spinSpeed", &ShellCasingEjector::_spinSpeed);
    type.Field("gravityModifier", &ShellCasingEjector::_gravityModifier);
    type.Field("lifetime", &ShellCasingEjector::_lifetime);
    type.Field("maxCasings", &ShellCasingEjector::_maxCasings);
}
static const Engine::Described<ShellCasingEjector> described;

}  // namespace Entities::Level

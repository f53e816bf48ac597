/*
 * Throws out casings and computes their flight itself. The first _flyingCount entries of _casings
 * are in flight, and the entries behind them keep hidden objects for reuse. Eject takes an entry
 * and gives it a random velocity, spin and rotation; OnFrame moves it until its lifetime is over
 * and then puts it back behind the flying ones.
 */
#include "game/level/fight/attachments/ShellCasingEjector.h"

#include "engine/draw/Mesh.h"
#include "engine/math/Angles.h"
#include "engine/objects/Instantiate.h"
#include "engine/physics/Physics.h"
#include "engine/types/Type.h"
#include "framework/core/scene/GlobalLayerMask.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/targeting/CombatUtility.h"

namespace Entities::Level {

using Engine::Vector3;

namespace {

// Uses its own random numbers, because decoration must not change the outcome of a battle with a fixed seed.
float Chance(float from, float to) {
    // Shared by all ejectors. It must not be 0, because the shifts below would then keep it at 0.
    static std::uint32_t state = 0x9e3779b9;
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    // The upper 24 bits fit a float exactly and give a fraction from 0 to just below 1.
    return from + (to - from) * static_cast<float>(state >> 8) / static_cast<float>(1 << 24);
}

}  // namespace

void ShellCasingEjector::Eject(int count) {
    for (; count > 0; --count) {
        Casing* casing = TakeCasing();
        if (!casing) return;
        Throw(*casing);
    }
}

ShellCasingEjector::Casing* ShellCasingEjector::TakeCasing() {
    // At the limit, new casings are left out instead of cutting short the flight of older ones.
    if (!_casing || static_cast<int>(_flyingCount) >= _maxCasings) return nullptr;
    if (_flyingCount == _casings.size()) _casings.emplace_back();
    Casing& casing = _casings[_flyingCount++];
    LevelScene* scene = CurrentLevel::Scene();
    Engine::Transform* root = scene ? scene->ProjectileRoot() : nullptr;
    if (!casing.Body) casing.Body = &Engine::Instantiate(*_casing, root ? &root->GetObject() : nullptr);
    return &casing;
}

void ShellCasingEjector::Throw(Casing& casing) const {
    constexpr float Deepest = 20;
    // The square root keeps casings from crowding around the middle of the cone. With a spread of
    // 30 degrees, a random 0.25 gives a lean of 15, so only a quarter of them stay within half the
    // angle.
    float direction = Chance(0, 360), lean = _spreadAngle * std::sqrt(Chance(0, 1));
    Vector3 offset = Engine::FromEuler({0, 0, direction}) * Engine::FromEuler({lean, 0, 0}) * Vector3(0, 0, 1);
    Vector3 position = GetTransform().Position();
    casing.Velocity = GetTransform().Rotation() * offset * Chance(_ejectSpeedRange.x, _ejectSpeedRange.y);
    casing.Spin = {Chance(-_spinSpeed, _spinSpeed), Chance(-_spinSpeed, _spinSpeed), Chance(-_spinSpeed, _spinSpeed)};
    casing.Age = 0;
    // The ground is looked up once per throw and stays the same for the whole flight. It is the
    // highest hit below the ejector, or the height -20 if there is none.
    casing.Ground = -Deepest;
    std::uint32_t ground = _groundMask ? _groundMask->Mask() : 0;
    for (const auto& hit : CombatUtility::Raycast(position, {0, -1, 0}, Deepest, ground, Engine::TriggerQuery::Collide))
        if (hit.Distance > 0) casing.Ground = std::max(casing.Ground, hit.Point.y);
    casing.Body->GetTransform().SetPosition(position);
    casing.Body->GetTransform().SetRotation(Engine::FromEuler({Chance(0, 360), Chance(0, 360), Chance(0, 360)}));
    // A reused casing may still be faded out from its last flight.
    casing.Body->OwnValues.SetFloat("_Alpha", 1);
    casing.Body->GetObject().SetActive(true);
}

void ShellCasingEjector::OnFrame() {
    float seconds = FrameSeconds();
    for (std::size_t i = 0; i < _flyingCount;) {
        Casing& casing = _casings[i];
        casing.Age += seconds;
        if (casing.Body && casing.Age < _lifetime) {
            Move(casing, seconds);
            ++i;
            continue;
        }
        if (casing.Body) casing.Body->GetObject().SetActive(false);
        // The last flying casing takes this place, so i must not advance. If casing 0 of 3
        // expires, casing 2 moves to 0 and is handled next.
        std::swap(casing, _casings[--_flyingCount]);
    }
}

void ShellCasingEjector::Move(Casing& casing, float seconds) const {
    constexpr float EarthGravity = 9.81f;
    Engine::Transform& body = casing.Body->GetTransform();
    casing.Velocity.y -= EarthGravity * _gravityModifier * seconds;
    Vector3 position = body.Position() + casing.Velocity * seconds;
    if (position.y < casing.Ground) {
        position.y = casing.Ground;
        // With a bounce of 0.3 and a dampen of 0.2, a casing falling at 4 rises at 1.2 and keeps
        // 80% of its sideways speed.
        casing.Velocity *= Vector3(1 - _dampen, -_bounce, 1 - _dampen);
        casing.Spin *= 1 - _dampen;
    }
    body.SetPosition(position);
    body.SetRotation(Engine::FromEuler(casing.Spin * seconds) * body.Rotation());
    float lifeLeft = 1 - casing.Age / _lifetime;
    // With a lifetime of 2 and a fraction of 0.25, fading takes the last 0.5 seconds, and alpha is
    // 0.5 at age 1.75. A fraction of 0 never gets here, so nothing is divided by 0.
    if (lifeLeft < _fadeOutFraction) casing.Body->OwnValues.SetFloat("_Alpha", std::max(lifeLeft / _fadeOutFraction, 0.0f));
}

void ShellCasingEjector::OnDestroy() {
    // The casings may hang below the projectile root instead of this object, so they are destroyed
    // here, including the hidden ones.
    for (const Casing& casing : _casings) {
        if (casing.Body) Engine::Destroy(&casing.Body->GetObject());
    }
}

void ShellCasingEjector::Describe(Engine::TypeBuilder<ShellCasingEjector>& type) {
    using Self = ShellCasingEjector;
    type.Field<&Self::_casing>().Needed("Nothing is thrown out. Set a casing, such as templates/effects/casing.");
    type.Field<&Self::_ejectSpeedRange>();
    type.Field<&Self::_spreadAngle>().Between(0, 60);
    type.Fields<&Self::_spinSpeed, &Self::_gravityModifier, &Self::_groundMask>();
    type.Field<&Self::_bounce>().Between(0, 1);
    type.Field<&Self::_dampen>().Between(0, 1);
    // Move divides by the lifetime, so it must stay above 0.
    type.Field<&Self::_lifetime>().AtLeast(0.1f);
    type.Field<&Self::_fadeOutFraction>().Between(0, 1);
    type.Field<&Self::_maxCasings>().AtLeast(0);
}

}  // namespace Entities::Level

/*
 * Spawns an area at a projectile's position, then runs a task that copies the projectile's
 * position, and optionally its rotation and scale, to the area in each frame.
 */
#include "game/level/fight/area_effects/CarriedAreaEffects.h"

#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "game/level/fight/projectiles/AProjectile.h"

namespace Entities::Level {

namespace {

Engine::Task<> MoveWithCarrier(CarriedAreaEffect carried, Engine::Ref<AAreaEffect> area, std::uint32_t activation, Engine::Ref<AProjectile> carrier) {
    Engine::Vector3 ownScale = area->ShapeScale();
    // A different activation number ends the loop, so it neither moves nor terminates a later use
    // of the same area object.
    while (area && area->IsInitialized() && area->Activation() == activation) {
        if (!carrier || carrier->IsDestroyed()) {
            if (carried.TerminateWithCarrier) area->Terminate();
            co_return;
        }
        Engine::Transform& from = carrier->GetTransform();
        area->GetTransform().SetPosition(from.Position());
        if (carried.FollowRotation) area->GetTransform().SetRotation(from.Rotation());
        // ownScale was read before the first override, so the factors don't accumulate: 2 with a
        // carrier scale of 1.5 gives 3 in each frame.
        if (carried.FollowScale) area->OverrideShapeScale(ownScale * from.LocalScale());
        co_await Engine::NextFrame();
    }
}

}  // namespace

AAreaEffect* AttachAreaEffect(const CarriedAreaEffect& carried, AProjectile& carrier) {
    auto* areas = Orvo::Core::AGame::Service<AreaEffectSpawner>();
    AAreaEffect* area = areas ? areas->SpawnAreaEffect(carried.AreaEffect, carrier.GetTransform().Position(), &carrier.Attack()) : nullptr;
    if (area) MoveWithCarrier(carried, area, area->Activation(), &carrier);
    return area;
}

}  // namespace Entities::Level

/*
 * Keeps the target at a fixed distance along +z from the followed transform, or leaves it in place
 * when nothing is followed.
 */
#include "game/level/fight/targeting/ManualAimTarget.h"

#include "engine/types/Type.h"
#include "game/level/fight/run/GameplayGlobalData.h"

namespace Entities::Level {

void ManualAimTarget::FollowStraightAheadOf(Engine::Transform* root, float distance) {
    _followedRoot = root;
    _followedDistance = distance;
    // Moves the target at once, so that its old position isn't read before the next late frame.
    OnLateFrame();
}

void ManualAimTarget::OnLateFrame() {
    if (_followedRoot) GetTransform().SetPosition(_followedRoot->Position() + STRAIGHT_UP_DIRECTION * _followedDistance);
}

Engine::Vector3 ManualAimTarget::GetAimPointFor(const AttackerPosition& attacker) const {
    // Attackers at x = -1 and x = 1 get points at the same x, so their shots run parallel.
    return _followedRoot && attacker ? *attacker + STRAIGHT_UP_DIRECTION * _followedDistance : Position();
}

std::uint32_t ManualAimTarget::TargetCollisionMask() const { return GameplayGlobalData::PlayerLayers(); }

static const Engine::Described<ManualAimTarget> described;

}  // namespace Entities::Level

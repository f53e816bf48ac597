/*
 * Moves scenery each frame by direction, speed and elapsed time, and shifts it back when it has
 * gone too far. Tiles wrap around within a row centred on their controller, whereas the other
 * scroller measures each target's distance from itself. A scroller for groups moves nothing and
 * only hands its speed to its children. Tweens change speeds through the same setters as other
 * callers.
 */
#include "framework/core/scene/ObjectScrollers.h"

#include "engine/Time.h"
#include "engine/types/Type.h"
#include "framework/core/numbers/VectorExtensionMethods.h"
#include "framework/core/presentation/tweens/APropertyTweenAction.h"

namespace Entities::Utils {

using Engine::Ref;
using Engine::Transform;
using Engine::Vector3;
using Orvo::Core::VectorExtensionMethods;

void TileScrollController::Describe(Engine::TypeBuilder<TileScrollController>& type) {
    type.Field<&TileScrollController::Tiles>().Needed();
    type.Fields<&TileScrollController::_speed, &TileScrollController::MoveDirection, &TileScrollController::TileSize>();
}

void TileScrollController::ResetPositions() {
    Vector3 direction = VectorExtensionMethods::Normalize(MoveDirection), middle = GetTransform().Position();
    // The centre of the first tile lies half the distance between the outer centres behind the
    // middle. Three tiles of size 10 are placed at -10, 0 and 10.
    float first = -TileSize * (static_cast<float>(Tiles.size()) - 1) / 2;
    for (std::size_t i = 0; i < Tiles.size(); ++i) {
        if (Tiles[i]) Tiles[i]->SetPosition(middle + direction * (first + TileSize * static_cast<float>(i)));
    }
}

void TileScrollController::OnFrame() {
    Vector3 direction = VectorExtensionMethods::Normalize(MoveDirection), middle = GetTransform().Position();
    // Half the length of the whole row, outer tile edges included: 15 for three tiles of size 10.
    Vector3 half = direction * (TileSize * static_cast<float>(Tiles.size()) / 2);
    Vector3 step = direction * (_speed * static_cast<float>(Engine::Time::Delta()));
    for (const Ref<Transform>& tile : Tiles) {
        if (!tile) continue;
        Vector3 position = tile->Position() + step;
        float beyond = glm::dot(direction, position - (middle + half));
        // The overshoot is carried over, so that gaps don't grow with varying frame times. With a
        // half length of 15, a tile reaching 16 is placed at -14, exactly one row length back.
        tile->SetPosition(beyond > 0 ? middle - half + direction * beyond : position);
    }
}

void ABaseObjectScroller::Describe(Engine::TypeBuilder<ABaseObjectScroller>& type) { type.Field<&ABaseObjectScroller::_speed>(); }

void StageObjectScroller::Describe(Engine::TypeBuilder<StageObjectScroller>& type) {
    type.Base<ABaseObjectScroller>();
    type.Field<&StageObjectScroller::Targets>().Needed();
    type.Fields<&StageObjectScroller::Multiplier, &StageObjectScroller::MoveDirection, &StageObjectScroller::MaxDistance>();
}

void StageObjectScroller::OnFrame() {
    // The multiplier is applied on top of the speed, so scrollers given the same speed by a group
    // can still move at different rates: speed 2 with multiplier 0.5 moves at 1.
    Vector3 step = VectorExtensionMethods::Normalize(MoveDirection) * (FinalSpeed() * static_cast<float>(Engine::Time::Delta()));
    for (const Ref<Transform>& target : Targets) {
        if (!target) continue;
        Vector3 position = target->Position() + step;
        if (glm::distance(GetTransform().Position(), position) > MaxDistance) position -= MoveDirection * MaxDistance;
        target->SetPosition(position);
    }
}

void MultiObjectScroller::Describe(Engine::TypeBuilder<MultiObjectScroller>& type) {
    type.Base<ABaseObjectScroller>();
    type.Field<&MultiObjectScroller::Children>().Needed();
}

void MultiObjectScroller::SetSpeed(float speed) {
    // The base call stores the value, so that Speed() reports it. A child can itself be a group
    // and passes the speed further down, so the children must not lead back to this object, or the
    // calls would never end.
    ABaseObjectScroller::SetSpeed(speed);
    for (const Ref<ABaseObjectScroller>& child : Children) {
        if (child) child->SetSpeed(speed);
    }
}

using Orvo::Tweening::APropertyTweenAction;
class TileScrollSpeedTweenAction : public APropertyTweenAction<&TileScrollController::Speed, &TileScrollController::SetSpeed> {};
// SetSpeed is virtual, so animating a group through this action also reaches its children.
class ObjectScrollerSpeedTweenAction : public APropertyTweenAction<&ABaseObjectScroller::Speed, &ABaseObjectScroller::SetSpeed> {};
static const Engine::Described<TileScrollSpeedTweenAction, ObjectScrollerSpeedTweenAction> described;

}  // namespace Entities::Utils

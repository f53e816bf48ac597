/*
 * Keeps a fixed number of shots flying from one box to another, with an optional effect at each
 * impact. OnStart creates all objects, and later they are only reused: OnFrame moves each shot
 * along an arc, and when it arrives, plays an effect and calls Fire to send the same shot off
 * again.
 */
#include "devtools/show/Volley.h"

#include "engine/Time.h"
#include "engine/draw/world/Lines.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Random.h"
#include "engine/objects/Instantiate.h"

namespace DevTools {

using Engine::Random;
using Engine::StageObject;
using Engine::Vector3;

// The size is the full extent of the box, so each axis varies by half of it: a size of 4 gives the
// middle plus or minus 2.
static Vector3 Within(const Vector3& middle, const Vector3& size) {
    return middle + size * Vector3(Random::Range(-0.5f, 0.5f), Random::Range(-0.5f, 0.5f), Random::Range(-0.5f, 0.5f));
}

void Volley::OnStart() {
    std::erase_if(_shots, [](const Engine::Ref<StageObject>& shot) { return !shot; });
    for (int i = 0; i < _count && !_shots.empty(); ++i) {
        Shot& shot = _flyingShots.emplace_back(&Engine::Instantiate(*_shots[static_cast<std::size_t>(i) % _shots.size()], &GetObject()));
        if (_hit) _hits.push_back(&Engine::Instantiate(*_hit, &GetObject()));
        Fire(shot);
        // Has to follow Fire, which resets the progress to 0. The random value spreads the shots
        // along their paths, so they don't all arrive together.
        shot.progress = Random::Value();
    }
}

void Volley::Fire(Shot& shot) {
    shot.from = Within(_from, _fromSize);
    shot.to = Within(_to, _toSize);
    shot.progress = 0;
    // The speed is random while the distance is given: 14 units at a speed of 7 to 10 take between
    // 2 and 1.4 seconds.
    shot.seconds = glm::length(shot.to - shot.from) / Random::Range(7.0f, 10.0f);
    shot.object->GetTransform().SetLocalPosition(shot.from);
    // Comes after the move to the new start. Otherwise the trail would draw a streak from the last
    // target back to it.
    shot.object->ForEachInChildren<Engine::TrailRenderer>(true, [](Engine::TrailRenderer& trail) { trail.Clear(); });
}

void Volley::OnFrame() {
    for (Shot& shot : _flyingShots) {
        shot.progress += static_cast<float>(Engine::Time::Delta()) / shot.seconds;
        Vector3 position = glm::mix(shot.from, shot.to, shot.progress);
        // Adds an arc that is 0 at both ends and 1.2 high in the middle. The last step can take
        // the progress beyond 1, where the sine would turn negative, hence the limit.
        position.y += std::sin(std::min(shot.progress, 1.0f) * glm::pi<float>()) * 1.2f;
        shot.object->GetTransform().SetLocalPosition(position);
        if (shot.progress < 1) continue;
        // Runs before Fire, which replaces shot.to. The effects take turns, and the modulo starts
        // again with the one used longest ago.
        if (!_hits.empty()) {
            StageObject& hit = *_hits[_nextHit++ % _hits.size()];
            hit.GetTransform().SetLocalPosition(shot.to);
            hit.GetComponent<Engine::ParticleSystem>()->Play();
        }
        Fire(shot);
    }
}

void Volley::Describe(Engine::TypeBuilder<Volley>& type) {
    type.Fields<&Volley::_shots, &Volley::_hit, &Volley::_count, &Volley::_from, &Volley::_fromSize, &Volley::_to, &Volley::_toSize>();
}

}  // namespace DevTools

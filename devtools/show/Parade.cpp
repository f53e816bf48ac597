/*
 * Fills a field with copies of a few figures and keeps them walking in a loop. OnStart gives each
 * copy a random lane, pace and starting distance; OnFrame advances the distance and derives the
 * position, hop and squash from it.
 */
#include "devtools/show/Parade.h"

#include "engine/Time.h"
#include "engine/math/Random.h"
#include "engine/objects/Instantiate.h"

namespace DevTools {

using Engine::Random;
using Engine::Vector3;

void Parade::OnStart() {
    // Empty references go first, so the modulo below deals the copies out over usable figures
    // only.
    std::erase_if(_figures, [](const Engine::Ref<Engine::StageObject>& figure) { return !figure; });
    for (int i = 0; i < _count && !_figures.empty(); ++i) {
        Engine::Transform& transform = Engine::Instantiate(*_figures[static_cast<std::size_t>(i) % _figures.size()], &GetObject()).GetTransform();
        // Half a turn about the vertical axis, give or take 0.3 radians (about 17 degrees), so
        // that the crowd doesn't look aligned.
        transform.SetLocalRotation(glm::angleAxis(glm::pi<float>() + Random::Range(-0.3f, 0.3f), Vector3(0, 1, 0)));
        _walkers.push_back({&transform, transform.LocalScale(), Random::Range(-0.5f, 0.5f), Random::Range(0.7f, 1.2f), Random::Value() * _length});
    }
}

void Parade::OnFrame() {
    for (Walker& walker : _walkers) {
        // Past the end of the field the remainder carries over: with a length of 12, a distance of
        // 12.1 becomes 0.1.
        walker.distance = std::fmod(walker.distance + static_cast<float>(Engine::Time::Delta()) * _speed * walker.speed, _length);
        // The hop runs from 0 to 1. Dividing by the scale gives larger figures longer hops, and
        // the side position puts neighbours out of step.
        float bend = std::sin(walker.distance * 0.7f) * 0.25f,
              hop = std::abs(std::sin(walker.distance * 7 / walker.scale.x + walker.sidePosition * 20));
        walker.transform->SetLocalPosition({(walker.sidePosition + bend) * _width, hop * 0.08f, -walker.distance});
        // Starts from the stored scale, as changes to the current one would pile up. On the ground
        // a figure is 1.06 wide and 0.92 high; at the top of a hop it is 0.96 wide and 1.06 high.
        walker.transform->SetLocalScale(walker.scale * Vector3(1.06f - hop * 0.1f, 0.92f + hop * 0.14f, 1.06f - hop * 0.1f));
    }
}

void Parade::Describe(Engine::TypeBuilder<Parade>& type) {
    type.Fields<&Parade::_figures, &Parade::_count, &Parade::_width, &Parade::_length, &Parade::_speed>();
}

}  // namespace DevTools

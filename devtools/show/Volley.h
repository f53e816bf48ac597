#pragma once

#include "engine/objects/StageObject.h"

namespace DevTools {

// Lets projectiles fly from one area to another without end, to see and measure how the world is drawn.
class Volley : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Volley>& type);

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    struct Shot {
        Engine::StageObject* object;
        Engine::Vector3 from, to;
        float progress = 1;  // fraction of the flight
        float seconds = 1;
    };
    void Fire(Shot& shot);

    std::vector<Engine::Ref<Engine::StageObject>> _shots;
    Engine::Ref<Engine::StageObject> _hit;
    int _count = 40;
    Engine::Vector3 _from{0, 0.8f, -4};  // the centre of the area in which projectiles start; _to is the centre of the area in which they end
    Engine::Vector3 _fromSize{8, 0, 5};
    Engine::Vector3 _to{0, 0.2f, 6};
    Engine::Vector3 _toSize{4, 0, 8};
    std::vector<Shot> _flyingShots;
    std::vector<Engine::StageObject*> _hits;
    std::size_t _nextHit = 0;
};

}  // namespace DevTools

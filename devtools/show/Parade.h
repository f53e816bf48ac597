#pragma once

#include "engine/objects/StageObject.h"

namespace DevTools {

// Lets a crowd of figures walk across a field repeatedly, to see and measure how the world is drawn.
class Parade : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Parade>& type);

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    struct Walker {
        Engine::Transform* transform;
        Engine::Vector3 scale;
        float sidePosition;
        float speed;
        float distance;
    };

    std::vector<Engine::Ref<Engine::StageObject>> _figures;
    int _count = 300;
    float _width = 4;
    float _length = 12;  // the length of the field in world units, from this object towards the player
    float _speed = 0.6f;
    std::vector<Walker> _walkers;
};

}  // namespace DevTools

#pragma once

#include "engine/objects/Transform.h"

namespace Entities::Level {

// Weapons turn about their upright axis only.
struct Turning {
    // In degrees, from 0 to 360.
    static float YawOf(const Engine::Quaternion& rotation);
    // The shortest way from one to the other.
    static float Difference(float fromYaw, float toYaw);
    static Engine::Quaternion Towards(const Engine::Vector3& from, const Engine::Vector3& to);

    // How fast a part is turning, from one frame to the next.
    struct Speed {
        float durationPer180Degrees = 1;
        float accelerationDuration = 0.1f;
        float current = 0;
    };
    static void Step(Engine::Transform& part, const Engine::Quaternion& goal, Speed& speed);
};

// The sounds of a weapon: one when it begins to fire, one that lasts as long as it does, and one when it stops.
class ShootingSounds {
public:
    void Initialize(const std::string& start, const std::string& loop, const std::string& end) { _start = &start, _loop = &loop, _end = &end; }
    void Start();
    void Stop();

private:
    const std::string* _start = nullptr;  // designers' data
    const std::string* _loop = nullptr;
    const std::string* _end = nullptr;
    bool _isActive = false;
};

}  // namespace Entities::Level

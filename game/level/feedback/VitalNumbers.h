#pragma once

#include "framework/core/game/AService.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"

namespace Engine {
class Camera;
class WorldText;
}  // namespace Engine

namespace Entities::Level {

class LevelPools;

enum class VitalNumberType { Default = 0, Critical = 1, Dodge = 2, Heal = 3, Shield = 4, Coin = 5, BoostAbilityTime = 6 };

// A number that rises over the battlefield and fades.
class VitalNumberController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VitalNumberController>& type);
    // 12345 becomes "12K".
    static std::string FormatDigits(std::int64_t number);

    void SetValue(std::int64_t value);
    // None without an animation.
    Engine::Sequence* PlayAnimation();

private:
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _lifetimeAnimation;
    Engine::Ref<Engine::WorldText> _text;
    std::string _prefix;  // such as a plus
    std::string _word;    // in place of a nought
};

// Shows what hits, heals and finds are worth.
class VitalNumberSpawnerService : public Orvo::Core::AService<VitalNumberSpawnerService> {
public:
    static void Describe(Engine::TypeBuilder<VitalNumberSpawnerService>& type);
    // Does nothing where there is no such service.
    static void Show(int value, const Engine::Vector3& position, VitalNumberType type, bool jitter = true);

    void SpawnVitalNumber(int value, const Engine::Vector3& position, VitalNumberType type, bool jitter);
    VitalNumberController* GetPrefab(VitalNumberType type) const;

private:
    struct Prefab {
        static void Describe(Engine::TypeBuilder<Prefab>& type);
        VitalNumberType type = VitalNumberType::Default;
        Engine::Ref<VitalNumberController> prefab;
    };

    Engine::Ref<LevelPools> _levelPools;
    Engine::Ref<Engine::Camera> _camera;  // that the numbers face
    float _randomPositionRange = 0.5f;
    std::vector<Prefab> _prefabs;
};

}  // namespace Entities::Level

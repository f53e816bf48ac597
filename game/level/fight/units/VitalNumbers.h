#pragma once

#include "framework/core/game/AService.h"
#include "framework/core/localization/LocalizedString.h"

namespace Engine {
class Camera;
class WorldText;
}  // namespace Engine

namespace Entities::Level {

enum class VitalNumberType { Default = 0, Critical = 1, Dodge = 2, Heal = 3, Shield = 4, Coin = 5, BoostAbilityTime = 6 };

// How the numbers of one kind look, and how they rise over the battlefield and fade. One object shows all of them.
class VitalNumberController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VitalNumberController>& type);
    // 12345 becomes "12K".
    static std::string FormatDigits(std::int64_t number);

    std::string TextOf(std::int64_t value) const;
    float HeightAfter(float seconds) const;
    float SizeAfter(float seconds) const;
    float Lifetime() const { return _riseDuration + _fadeDuration; }
    Engine::WorldText* Text() const { return _text.Get(); }

private:
    Engine::Ref<Engine::WorldText> _text;
    std::string _prefix;  // such as a plus
    Orvo::Localization::EngineLocalizedString _word;  // in place of a nought
    float _rise = 0.7f;
    float _growDuration = 0.14f;
    float _riseDuration = 0.55f;
    float _fadeDuration = 0.12f;
};

// Shows what hits, heals and finds are worth. In a crowd, what happens at one place becomes one number.
class VitalNumberSpawnerService : public Orvo::Core::AService<VitalNumberSpawnerService> {
public:
    static void Describe(Engine::TypeBuilder<VitalNumberSpawnerService>& type);
    // Does nothing where there is no such service.
    static void Show(int value, const Engine::Vector3& position, VitalNumberType type, bool jitter = true);

    void SpawnVitalNumber(int value, const Engine::Vector3& position, VitalNumberType type, bool jitter);
    VitalNumberController* GetPrefab(VitalNumberType type) const;
    int Count() const { return static_cast<int>(_numbers.size()); }

protected:
    void OnLateFrame() override;

private:
    struct Prefab {
        static void Describe(Engine::TypeBuilder<Prefab>& type);
        VitalNumberType type = VitalNumberType::Default;
        Engine::Ref<VitalNumberController> prefab;
        Engine::Ref<VitalNumberController> shown;
    };
    struct Number {
        int kind;  // its place in the prefabs
        std::int64_t value;
        float age;
        Engine::Vector3 cause;  // where it was hit
        Engine::Vector3 place;
        std::string text;
    };

    int FindKind(VitalNumberType type) const;
    Number* FindNear(int kind, const Engine::Vector3& position);
    Engine::Vector3 Aside(const Engine::Vector3& position) const;
    void Draw(Prefab& kind, int index);

    Engine::Ref<Engine::Camera> _camera;  // that the numbers face
    float _randomPositionRange = 0.5f;
    int _maxCount = 60;
    float _mergeDistance = 0.6f;
    float _mergeDuration = 0.3f;
    std::vector<Prefab> _prefabs;
    std::vector<Number> _numbers;
};

}  // namespace Entities::Level

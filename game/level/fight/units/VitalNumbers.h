#pragma once

#include "framework/core/game/AService.h"
#include "framework/core/localization/LocalizedString.h"

namespace Entities::Level {

enum class VitalNumberType { Default = 0, Critical = 1, Dodge = 2, Heal = 3, Shield = 4, Coin = 5, BoostAbilityTime = 6 };

// The look and movement of one type of numbers, such as damage. One object draws all numbers of this type.
class VitalNumberController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VitalNumberController>& type);
    // Shortens a number for display: 12345 becomes "12K".
    static std::string FormatDigits(std::int64_t number);

    std::string TextOf(std::int64_t value) const;
    bool HasTextFor(std::int64_t value) const { return value != 0 || !_word.IsEmpty(); }  // "+0" isn't shown
    float HeightAfter(float seconds) const;
    float SizeAfter(float seconds) const;
    float Lifetime() const { return _riseDuration + _fadeDuration; }
    Engine::WorldText* Text() const { return _text.Get(); }

private:
    Engine::Ref<Engine::WorldText> _text;             // font and color
    std::string _prefix;                              // text before the number, such as "+"
    Orvo::Localization::EngineLocalizedString _word;  // shown in place of 0
    float _rise = 0.7f;                               // height by which a number rises
    float _growDuration = 0.14f;                      // seconds in which a number grows to its full size
    float _riseDuration = 0.55f;                      // seconds in which a number rises
    float _fadeDuration = 0.12f;                      // seconds in which a number fades out after it has risen
};

// Shows damage, healing and other amounts as numbers above the field. Nearby numbers of the same type are merged.
class VitalNumberSpawnerService : public Orvo::Core::AService<VitalNumberSpawnerService> {
public:
    static void Describe(Engine::TypeBuilder<VitalNumberSpawnerService>& type);
    // Shows a number at this position. Does nothing if the service isn't registered.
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
        Engine::Ref<VitalNumberController> instance;
    };
    struct Number {
        int kind;  // index in _prefabs
        std::int64_t value;
        float age;
        Engine::Vector3 hitPosition;  // position of the hit
        Engine::Vector3 position;
        std::string text;
    };

    int FindKind(VitalNumberType type) const;
    Number* FindNear(int kind, const Engine::Vector3& position);
    Engine::Vector3 RandomOffset(const Engine::Vector3& position) const;
    void Draw(Prefab& kind, int index);

    Engine::Ref<Engine::Camera> _camera;  // numbers face this camera
    float _randomPositionRange = 0.5f;    // distance from the hit, in a random direction
    int _maxCount = 60;                   // most numbers at once; further ones are merged with the nearest
    float _mergeDistance = 0.6f;          // numbers within this distance are merged
    float _mergeDuration = 0.3f;          // seconds during which others can be merged into a number
    std::vector<Prefab> _prefabs;
    std::vector<Number> _numbers;
};

}  // namespace Entities::Level

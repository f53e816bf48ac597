#pragma once

#include <stop_token>

#include "framework/core/sound/SoundEffectPlayer.h"

namespace Entities::Level {

// What a weapon sounds like, as a part of its config.
struct WeaponSoundConfig {
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> ShootingStartSound;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> ShootingLoopSound;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> ShootingEndSound;  // only ever follows the loop
    bool WaitForLoopEndBeforeEndSound = false;
    bool HoldLoopForShotCount = false;  // the loop has a pass for each shot, however fast they came
    float ShootingLoopExtension = 0;    // seconds

protected:
    static void DescribeSounds(auto& type) {
        type.template Fields<&WeaponSoundConfig::ShootingStartSound, &WeaponSoundConfig::ShootingLoopSound, &WeaponSoundConfig::ShootingEndSound,
                             &WeaponSoundConfig::WaitForLoopEndBeforeEndSound, &WeaponSoundConfig::HoldLoopForShotCount,
                             &WeaponSoundConfig::ShootingLoopExtension>();
    }
};

// Lets a weapon be heard: once when it begins to fire, as long as it does, and once when it stops.
class WeaponSounds {
public:
    ~WeaponSounds();

    // The seconds between two shots are those without anything that makes the weapon faster.
    void Initialize(const WeaponSoundConfig& config, float secondsPerShot = 0) { _config = config, _secondsPerShot = secondsPerShot; }

    // After every shot, or in every frame of a beam.
    void Start();
    void Stop();

private:
    float TailSeconds() const;

    WeaponSoundConfig _config;
    float _secondsPerShot = 0;
    bool _isActive = false;
    int _shots = 0;
    double _startTime = 0;
    std::optional<Orvo::Audio::SoundHandle> _loop;
    std::stop_source _tail;  // of the last loop, which may outlast the shooting
};

}  // namespace Entities::Level

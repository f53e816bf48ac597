#pragma once

#include <stop_token>

#include "framework/core/sound/SoundEffectPlayer.h"

namespace Entities::Level {

// The sounds of a weapon, as a part of its settings.
struct WeaponSoundConfig {
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> ShootingStartSound;  // played once when the weapon starts to fire
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> ShootingLoopSound;   // repeated while the weapon fires
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> ShootingEndSound;    // played once after the loop sound
    bool WaitForLoopEndBeforeEndSound = false;                           // if true, the loop sound is played to its end before the end sound starts
    // If true, the loop sound lasts as long as the shots would without bonuses to the fire rate.
    bool HoldLoopForShotCount = false;
    // Seconds that the loop sound continues after the last shot; only used if one of the two settings above is true.
    float ShootingLoopExtension = 0;

protected:
    static void DescribeSounds(auto& type) {
        type.template Fields<&WeaponSoundConfig::ShootingStartSound, &WeaponSoundConfig::ShootingLoopSound, &WeaponSoundConfig::ShootingEndSound,
                             &WeaponSoundConfig::WaitForLoopEndBeforeEndSound, &WeaponSoundConfig::HoldLoopForShotCount,
                             &WeaponSoundConfig::ShootingLoopExtension>();
    }
};

// Plays the sounds of a weapon: one when it starts to fire, a loop while it fires, and one when it stops.
class WeaponSounds {
public:
    ~WeaponSounds();

    // secondsPerShot is the time between two shots without bonuses.
    void Initialize(const WeaponSoundConfig& config, float secondsPerShot = 0) { _config = config, _secondsPerShot = secondsPerShot; }

    // Called after every shot, or in every frame of a beam. Starts the sounds if they aren't playing, and counts the shots.
    void Start();
    void Stop();

private:
    float TailSeconds() const;

    WeaponSoundConfig _config;
    float _secondsPerShot = 0;
    bool _isActive = false;
    int _shots = 0;
    double _startTime = 0;
    std::optional<Orvo::Audio::SoundHandle> _loopSound;
    std::stop_source _tail;  // stops the last loop sound, which may continue after the shooting
};

}  // namespace Entities::Level

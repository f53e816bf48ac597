#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/IService.h"

namespace Orvo::Audio {

class PlaylistController;
class SoundEffectDefinition;
class SoundEffectPlayer;

enum class VolumeType { Music = 0, Effects = 1 };

// Plays sounds and music and stores their volumes. The game is silent until this service is registered.
class ISoundManager : public Core::IService {
public:
    // Plays a sound effect once. Does nothing if name is empty or effect is null.
    static void Play(std::string_view name, float volume = 1);
    static void Play(SoundEffectDefinition* effect, float volume = 1);

    virtual PlaylistController* GetPlaylistController() = 0;
    virtual SoundEffectPlayer* GetSoundEffectPlayer() = 0;
    // Returns all effects that can be played by name.
    virtual const std::vector<Engine::Ref<SoundEffectDefinition>>& SoundEffects() const = 0;

    // Volumes as set by the player, from 0 to 1.
    virtual float MusicVolume() const = 0;
    virtual void SetMusicVolume(float volume) = 0;
    virtual float EffectsVolume() const = 0;
    virtual void SetEffectsVolume(float volume) = 0;
    virtual float GetVolume(VolumeType type) const = 0;
    virtual void SetVolume(VolumeType type, float volume) = 0;
    virtual bool IsMuted(VolumeType type) const = 0;

    Engine::Signal<float> EffectsVolumeChangedSignal;
    Engine::Signal<float> MusicVolumeChangedSignal;
    Engine::Signal<VolumeType, float> VolumeChangedSignal;
};

}  // namespace Orvo::Audio

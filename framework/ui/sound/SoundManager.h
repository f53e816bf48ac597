/*
 * Declares the sound service that other code uses through ISoundManager. It hands out the players
 * for music and effects, lists the sound effects and holds the volumes. The getters and setters
 * for a single volume lead to GetVolume and SetVolume, so the limits, the storing and the signals
 * are handled in one place.
 */
#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/variables/AVariable.h"

namespace Orvo::Audio {

// Holds the definitions that SoundManager::SoundEffects returns. The class passes itself to its
// base as a template argument, so that the base can work with the derived type.
class SoundEffectDefinitionsTranslator : public Saving::DefinitionsTranslator<SoundEffectDefinition, SoundEffectDefinitionsTranslator> {};

// Provides the players for sound effects and music, and stores the player's volume settings.
class SoundManager : public Core::AServiceManager<ISoundManager>, public ISoundManager {
public:
    // These names must match the parameters of the mixer, because values are set and read by name.
    static constexpr std::string_view MUSIC_VOLUME_PARAMETER = "_MusicVolume";
    static constexpr std::string_view SFX_VOLUME_PARAMETER = "_SFXVolume";
    static constexpr std::string_view LOW_PASS_THRESHOLD_PARAMETER = "_LowPass";
    static void Describe(Engine::TypeBuilder<SoundManager>& type);

    // Can be null, so callers check the result before they play a song.
    PlaylistController* GetPlaylistController() override { return _playlistController.Get(); }
    SoundEffectPlayer* GetSoundEffectPlayer() override { return _soundEffectPlayer.Get(); }
    const std::vector<Engine::Ref<SoundEffectDefinition>>& SoundEffects() const override;

    float MusicVolume() const override { return GetVolume(VolumeType::Music); }
    void SetMusicVolume(float volume) override { SetVolume(VolumeType::Music, volume); }
    float EffectsVolume() const override { return GetVolume(VolumeType::Effects); }
    void SetEffectsVolume(float volume) override { SetVolume(VolumeType::Effects, volume); }
    float GetVolume(VolumeType type) const override;
    void SetVolume(VolumeType type, float volume) override;
    bool IsMuted(VolumeType type) const override;

    // The limit of the low-pass filter in hertz. Higher frequencies are damped, so that the sound seems to come through a wall.
    float LowPassThreshold() const;
    void SetLowPassThreshold(float threshold);
    void TryPlayDefaultSong();

protected:
    void OnLoaded() override;

private:
    using Variable = DataStructures::AVariable<float>;
    // Both variables must be assigned, because the result is a reference. Throws std::out_of_range
    // for a value outside the enumeration.
    Variable& VariableOf(VolumeType type) const;
    void UpdateMixer();

    Engine::Ref<Variable> _musicVolumeVariable;
    Engine::Ref<Variable> _effectsVolumeVariable;
    Engine::Ref<Engine::AudioMixer> _audioMixer;
    // If this is empty, TryPlayDefaultSong does nothing.
    std::string _defaultSongName;
    Engine::Ref<PlaylistController> _playlistController;
    Engine::Ref<SoundEffectPlayer> _soundEffectPlayer;
};

}  // namespace Orvo::Audio

/*
 * Keeps the volumes of music and effects as stored values from 0 to 1 and passes them to the audio
 * mixer in decibels. A change goes through SetVolume, which clamps and stores it, updates the
 * mixer and then signals the listeners. OnLoaded brings the stored volumes to the mixer at the
 * start.
 */
#include "framework/ui/sound/SoundManager.h"

#include <cmath>

#include "engine/types/Type.h"
#include "framework/core/sound/PlaylistController.h"
#include "framework/core/sound/SoundEffectPlayer.h"

namespace Orvo::Audio {

static const Engine::Described<SoundEffectDefinitionsTranslator> described;

namespace {

// For floats, min() is the smallest positive normal number, about 1.2e-38, not the most negative
// one.
constexpr float Epsilon = std::numeric_limits<float>::min();

// The tolerance is a millionth of the larger value. The small lower limit is needed for two zeros,
// because 0 < 0 would be false.
bool Approximately(float a, float b) { return std::abs(a - b) < std::max(0.000001f * std::max(std::abs(a), std::abs(b)), 8 * Epsilon); }

// Volume 1 gives 0 dB and 0.5 about -6 dB. Epsilon keeps log10 away from 0, where it would return
// minus infinity; silence becomes about -759 dB.
float ToDecibels(float volume) { return 20 * std::log10(std::clamp(volume, 0.0f, 1.0f) + Epsilon); }

}  // namespace

void SoundManager::Describe(Engine::TypeBuilder<SoundManager>& type) {
    using Self = SoundManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_musicVolumeVariable, &Self::_effectsVolumeVariable, &Self::_audioMixer, &Self::_playlistController,
                &Self::_soundEffectPlayer>();
    type.Field<&Self::_defaultSongName>().Names("song");
}

void SoundManager::OnLoaded() {
    UpdateMixer();
    AServiceManager::OnLoaded();
}

const std::vector<Engine::Ref<SoundEffectDefinition>>& SoundManager::SoundEffects() const {
    // Static because the method returns a reference, which must stay valid after the call.
    static const std::vector<Engine::Ref<SoundEffectDefinition>> none;
    auto* translator = SoundEffectDefinitionsTranslator::Instance();
    return translator ? translator->GetDefinitions() : none;
}

SoundManager::Variable& SoundManager::VariableOf(VolumeType type) const {
    switch (type) {
        case VolumeType::Music: return *_musicVolumeVariable;
        case VolumeType::Effects: return *_effectsVolumeVariable;
    }
    throw std::out_of_range(fmt::format("There is no volume of type {}", static_cast<int>(type)));
}

// Replaces invalid values, because the stored value may be damaged.
float SoundManager::GetVolume(VolumeType type) const {
    float volume = VariableOf(type).GetValue();
    return std::isnan(volume) ? 1 : std::clamp(volume, 0.0f, 1.0f);
}
bool SoundManager::IsMuted(VolumeType type) const { return Approximately(GetVolume(type), 0); }

void SoundManager::SetVolume(VolumeType type, float volume) {
    if (std::isnan(volume)) return;
    Variable& variable = VariableOf(type);
    volume = std::clamp(volume, 0.0f, 1.0f);
    // Also ends a loop of listeners that set the same volume again. A stored NaN doesn't compare
    // as equal, so the new value replaces it.
    if (Approximately(volume, variable.GetValue())) return;
    // The value is stored before the signals go out, so a listener that calls GetVolume or IsMuted
    // gets the new state.
    variable.SetValue(volume);
    UpdateMixer();
    (type == VolumeType::Music ? MusicVolumeChangedSignal : EffectsVolumeChangedSignal).Dispatch(volume);
    VolumeChangedSignal.Dispatch(type, volume);
}

void SoundManager::UpdateMixer() {
    if (!_audioMixer) return;
    _audioMixer->SetFloat(MUSIC_VOLUME_PARAMETER, ToDecibels(MusicVolume()));
    _audioMixer->SetFloat(SFX_VOLUME_PARAMETER, ToDecibels(EffectsVolume()));
}

float SoundManager::LowPassThreshold() const { return _audioMixer ? _audioMixer->GetFloat(LOW_PASS_THRESHOLD_PARAMETER).value_or(0) : 0; }
void SoundManager::SetLowPassThreshold(float threshold) {
    if (_audioMixer) _audioMixer->SetFloat(LOW_PASS_THRESHOLD_PARAMETER, threshold);
}

void SoundManager::TryPlayDefaultSong() {
    if (!_defaultSongName.empty() && _playlistController) _playlistController->PlaySong(_defaultSongName);
}

}  // namespace Orvo::Audio

#pragma once

#include "engine/objects/Component.h"
#include "framework/core/Fwd.h"
#include "framework/core/sound/ISoundManager.h"

namespace Orvo::Audio {

// Controls the volume of the music or the effects by a slider, a switch or both.
class VolumeController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VolumeController>& type);

protected:
    void OnCreate() override;

private:
    void OnSliderChanged(float value);
    void OnToggleChanged(bool isOn);
    void OnVolumeChanged(VolumeType type, float volume);
    void ShowMuted();
    // Returns the slider's position for a volume. On a logarithmic slider, the middle stands for a quarter of the full volume, because that sounds
    // half as loud.
    float ToSlider(float volume) const;
    float ToVolume(float value) const { return _logarithmicSlider ? value * value : value; }

    VolumeType _volumeType = VolumeType::Music;
    Engine::Ref<Engine::Slider> _volumeSlider;
    Engine::Ref<Engine::Toggle> _enabledToggle;
    Engine::Ref<StateControls::AToggleableBehaviour> _mutedToggle;
    bool _logarithmicSlider = true;
    Engine::Ref<ISoundManager> _soundManager;
};

enum class MuteOptions { MuteAll = 0, MuteMusic = 1, MuteEffects = 2 };

// Mutes the music, the effects or both when its button is clicked, and restores the full volume with the next click.
class ToggleSoundButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ToggleSoundButton>& type);

protected:
    void OnEnable() override;

private:
    bool Concerns(VolumeType type) const;
    void OnVolumeChanged(VolumeType type, float volume);
    void OnClicked();

    Engine::Ref<StateControls::AToggleableBehaviour> _soundToggle;
    MuteOptions _muteOption = MuteOptions::MuteAll;
    Engine::Ref<ISoundManager> _soundManager;
};

}  // namespace Orvo::Audio

/*
 * Connects the volume controls on the screen with the sound manager. Input from a slider, a toggle
 * or a button goes to SetVolume, and VolumeChangedSignal comes back to move the slider and refresh
 * the displays of the muted state. A volume that is changed elsewhere takes the same way back.
 * VolumeController listens from its creation on, ToggleSoundButton only while it is enabled.
 */
#include <cmath>

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/sound/ISoundManager.h"

namespace Orvo::Audio {

// Controls the volume of the music or the effects by a slider, a switch or both.
class VolumeController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VolumeController>& type) {
        using Self = VolumeController;
        type.Fields<&Self::_volumeType, &Self::_volumeSlider, &Self::_enabledToggle, &Self::_mutedToggle, &Self::_logarithmicSlider>();
    }

protected:
    void OnCreate() override {
        _soundManager = Core::AGame::Service<ISoundManager>();
        if (!_soundManager) return;
        if (_volumeSlider) {
            // The first value is set without notification and before the listener is added, so
            // that showing the stored volume doesn't count as input.
            _volumeSlider->SetValueWithoutNotify(ToSlider(_soundManager->GetVolume(_volumeType)));
            _volumeSlider->ValueChanged.AddListener({this, &VolumeController::OnSliderChanged});
        }
        if (_enabledToggle) {
            _enabledToggle->SetOnWithoutNotify(!_soundManager->IsMuted(_volumeType));
            _enabledToggle->ValueChanged.AddListener({this, &VolumeController::OnToggleChanged});
        }
        _soundManager->VolumeChangedSignal.AddListener({this, &VolumeController::OnVolumeChanged});
        // The signal reports only later changes, so the present state is shown once here.
        ShowMuted();
    }

private:
    void OnSliderChanged(float value) {
        if (!_soundManager) return;
        _soundManager->SetVolume(_volumeType, ToVolume(value));
        // SetVolume sends no signal if the volume hardly differs, so the display is refreshed here
        // too.
        ShowMuted();
    }
    void OnToggleChanged(bool isOn) {
        if (!_soundManager) return;
        // The toggle knows only silence and full volume. Switching it on gives 1, whatever the
        // volume was before.
        _soundManager->SetVolume(_volumeType, isOn ? 1 : 0);
        if (_mutedToggle) _mutedToggle->SetState(!isOn);
    }
    void OnVolumeChanged(VolumeType type, float volume) {
        if (type != _volumeType) return;
        // With a notification, the slider would send the value back through OnSliderChanged while
        // the signal is still being handled.
        if (_volumeSlider) _volumeSlider->SetValueWithoutNotify(ToSlider(volume));
        ShowMuted();
    }
    void ShowMuted() {
        if (_mutedToggle && _soundManager) _mutedToggle->SetState(_soundManager->IsMuted(_volumeType));
    }
    // Returns the slider's position for a volume. On a logarithmic slider, the middle stands for a quarter of the full volume, because that sounds
    // half as loud.
    float ToSlider(float volume) const { return _logarithmicSlider ? std::sqrt(volume) : volume; }
    // Reverses ToSlider for values from 0 to 1: position 0.5 gives 0.5 * 0.5 = 0.25, and the
    // square root of 0.25 is 0.5 again.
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
    static void Describe(Engine::TypeBuilder<ToggleSoundButton>& type) {
        type.Fields<&ToggleSoundButton::_soundToggle, &ToggleSoundButton::_muteOption>();
    }

protected:
    void OnEnable() override {
        _soundManager = Core::AGame::Service<ISoundManager>();
        auto* button = GetComponent<Engine::Button>();
        if (!_soundManager || !button) return;
        ListenWhileEnabled(button->Clicked, {this, &ToggleSoundButton::OnClicked});
        ListenWhileEnabled(_soundManager->VolumeChangedSignal, {this, &ToggleSoundButton::OnVolumeChanged});
        bool isMuted = _soundManager->IsMuted(_muteOption == MuteOptions::MuteMusic ? VolumeType::Music : VolumeType::Effects);
        if (_soundToggle) _soundToggle->SetState(!isMuted, true);
    }

private:
    bool Concerns(VolumeType type) const {
        // Without MuteAll, both comparisons must agree. MuteEffects with Effects gives false ==
        // false, so it concerns the button; MuteEffects with Music gives false == true, so it
        // doesn't.
        return _muteOption == MuteOptions::MuteAll || (_muteOption == MuteOptions::MuteMusic) == (type == VolumeType::Music);
    }
    void OnVolumeChanged(VolumeType type, float volume) {
        if (_soundToggle && Concerns(type)) _soundToggle->SetState(volume > 0);
    }
    // Needs no null check, because OnEnable connects the click only after it has found the
    // manager. The toggle isn't set here either: SetVolume sends the signal, and OnVolumeChanged
    // shows the result.
    void OnClicked() {
        for (VolumeType type : {VolumeType::Music, VolumeType::Effects}) {
            if (Concerns(type)) _soundManager->SetVolume(type, _soundManager->IsMuted(type) ? 1 : 0);
        }
    }

    Engine::Ref<StateControls::AToggleableBehaviour> _soundToggle;
    MuteOptions _muteOption = MuteOptions::MuteAll;
    Engine::Ref<ISoundManager> _soundManager;
};

}  // namespace Orvo::Audio

#include "framework/ui/sound/VolumeController.h"

#include <cmath>

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::Audio {

void VolumeController::Describe(Engine::TypeBuilder<VolumeController>& type) {
    using Self = VolumeController;
    type.Fields<&Self::_volumeType, &Self::_volumeSlider, &Self::_enabledToggle, &Self::_mutedToggle, &Self::_logarithmicSlider>();
}

void VolumeController::OnCreate() {
    _soundManager = Core::AGame::Service<ISoundManager>();
    if (!_soundManager) return;
    if (_volumeSlider) {
        _volumeSlider->SetValueWithoutNotify(ToSlider(_soundManager->GetVolume(_volumeType)));
        _volumeSlider->ValueChanged.AddListener({this, &VolumeController::OnSliderChanged});
    }
    if (_enabledToggle) {
        _enabledToggle->SetOnWithoutNotify(!_soundManager->IsMuted(_volumeType));
        _enabledToggle->ValueChanged.AddListener({this, &VolumeController::OnToggleChanged});
    }
    _soundManager->VolumeChangedSignal.AddListener({this, &VolumeController::OnVolumeChanged});
    ShowMuted();
}

float VolumeController::ToSlider(float volume) const { return _logarithmicSlider ? std::sqrt(volume) : volume; }

void VolumeController::OnSliderChanged(float value) {
    if (!_soundManager) return;
    _soundManager->SetVolume(_volumeType, ToVolume(value));
    ShowMuted();
}

void VolumeController::OnToggleChanged(bool isOn) {
    if (!_soundManager) return;
    _soundManager->SetVolume(_volumeType, isOn ? 1 : 0);
    if (_mutedToggle) _mutedToggle->SetState(!isOn);
}

void VolumeController::OnVolumeChanged(VolumeType type, float volume) {
    if (type != _volumeType) return;
    if (_volumeSlider) _volumeSlider->SetValueWithoutNotify(ToSlider(volume));
    ShowMuted();
}

void VolumeController::ShowMuted() {
    if (_mutedToggle && _soundManager) _mutedToggle->SetState(_soundManager->IsMuted(_volumeType));
}

// ToggleSoundButton

void ToggleSoundButton::OnEnable() {
    _soundManager = Core::AGame::Service<ISoundManager>();
    auto* button = GetComponent<Engine::Button>();
    if (!_soundManager || !button) return;
    ListenWhileEnabled(button->Clicked, {this, &ToggleSoundButton::OnClicked});
    ListenWhileEnabled(_soundManager->VolumeChangedSignal, {this, &ToggleSoundButton::OnVolumeChanged});
    bool isMuted = _soundManager->IsMuted(_muteOption == MuteOptions::MuteMusic ? VolumeType::Music : VolumeType::Effects);
    if (_soundToggle) _soundToggle->SetState(!isMuted, true);
}

bool ToggleSoundButton::Concerns(VolumeType type) const {
    return _muteOption == MuteOptions::MuteAll || (_muteOption == MuteOptions::MuteMusic) == (type == VolumeType::Music);
}

void ToggleSoundButton::OnVolumeChanged(VolumeType type, float volume) {
    if (_soundToggle && Concerns(type)) _soundToggle->SetState(volume > 0);
}

void ToggleSoundButton::OnClicked() {
    for (VolumeType type : {VolumeType::Music, VolumeType::Effects}) {
        if (Concerns(type)) _soundManager->SetVolume(type, _soundManager->IsMuted(type) ? 1 : 0);
    }
}

void ToggleSoundButton::Describe(Engine::TypeBuilder<ToggleSoundButton>& type) {
    type.Fields<&ToggleSoundButton::_soundToggle, &ToggleSoundButton::_muteOption>();
}

}  // namespace Orvo::Audio

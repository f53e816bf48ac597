#include "framework/core/sound/ButtonSounds.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectPlayer.h"

namespace Orvo::Audio {

namespace {
const Engine::Described<SoundOnButtonClick> describedSound;
const Engine::Described<SoundOnButtonClickByName> describedByName;
const Engine::Described<UIClickButtonSound> describedClick;
const Engine::Described<SoundOnButtonClickSoundEffectPreset> describedPreset;
const Engine::NeedsComponent<ASoundOnButtonClick, Engine::Button> clickNeedsButton;
}  // namespace

void SoundOnButtonClick::Describe(Engine::TypeBuilder<SoundOnButtonClick>& type) { type.Field<&SoundOnButtonClick::_soundEffect>().Needed(); }
void SoundOnButtonClickByName::Describe(Engine::TypeBuilder<SoundOnButtonClickByName>& type) {
    type.Field<&SoundOnButtonClickByName::_soundName>().Needed().Names("sound");
}

void ASoundOnButtonClick::OnCreate() { _button = GetComponent<Engine::Button>(); }
void ASoundOnButtonClick::OnEnable() {
    if (_button) _subscriptions.Listen(_button->Clicked, {this, &ASoundOnButtonClick::OnClicked});
}

void ASoundOnButtonClick::OnClicked() {
    if (SoundEffectPlayer* player = SoundEffectPlayer::Current()) PlayClickSound(*player);
}

void SoundOnButtonClick::PlayClickSound(SoundEffectPlayer& player) { player.PlaySound(_soundEffect.Get()); }
void SoundOnButtonClickByName::PlayClickSound(SoundEffectPlayer& player) { player.PlaySound(_soundName); }
void UIClickButtonSound::PlayClickSound(SoundEffectPlayer& player) { player.PlaySound(CLICK_SOUND); }

}  // namespace Orvo::Audio

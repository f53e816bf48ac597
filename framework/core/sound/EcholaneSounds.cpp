#include "framework/core/sound/EcholaneSounds.h"

#include "engine/objects/Names.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Sounds {

namespace {
const Engine::Described<AnimatorTriggerSounds> describedAnimator;
const Engine::Described<PlaySoundEcholane> describedPlay;
const Engine::Described<ButtonSound> describedButton;
const Engine::Described<PlaySoundOnCollision> describedCollision;
}  // namespace

void AnimatorTriggerSounds::SoundPreset::Describe(Engine::TypeBuilder<SoundPreset>& type) {
    type.Field("groupName", &SoundPreset::groupName);
    type.Field("variationName", &SoundPreset::variationName);
    type.Field("volume", &SoundPreset::volume);
    type.Field("overridePitch", &SoundPreset::overridePitch);
    type.Field("pitch", &SoundPreset::pitch);
}
void AnimatorTriggerSounds::Describe(Engine::TypeBuilder<AnimatorTriggerSounds>& type) { type.Field("sounds", &AnimatorTriggerSounds::_sounds); }
void PlaySoundEcholane::Describe(Engine::TypeBuilder<PlaySoundEcholane>& type) {
    type.Field("groupName", &PlaySoundEcholane::_groupName);
    type.Field("variationType", &PlaySoundEcholane::_variationType);
    type.Field("variationName", &PlaySoundEcholane::_variationName);
    type.Field("volume", &PlaySoundEcholane::_volume);
    type.Field("pitch", &PlaySoundEcholane::_pitch);
    type.Field("delay", &PlaySoundEcholane::_delay);
}
void ButtonSound::Describe(Engine::TypeBuilder<ButtonSound>& type) { type.Base<PlaySoundEcholane>(); }
void PlaySoundOnCollision::Describe(Engine::TypeBuilder<PlaySoundOnCollision>& type) { type.Field("groupName", &PlaySoundOnCollision::_groupName); }

void AnimatorTriggerSounds::PlaySound(int index) {
    if (index >= 0 && index < std::ssize(_sounds)) return;
    Debug::LogError(fmt::format("[AnimatorTriggerSounds] Index out of bounds ({})", GetObject().Name()), this);
}

void PlaySoundOnCollision::OnCollisionEnter(Engine::Collider&, Engine::Collider& other) {
    if (!Filter(other)) return;
    Debug::LogWarning(fmt::format("[{}] Echolane is deactivated by missing define. ({})", Engine::ShortName(typeid(*this)), _groupName), this);
    TriggerEvent();
}

}  // namespace Orvo::Sounds

/*
 * Describes the Echolane components to the engine and holds the little that they still do.
 * PlaySound checks its index against the designers' list, and OnCollisionEnter logs a warning for
 * each collision that passes the filter, then calls TriggerEvent. Neither of them starts a sound.
 */
#include "framework/core/sound/EcholaneSounds.h"

#include "engine/content/AssetReview.h"
#include "engine/objects/Names.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Sounds {

namespace {
const Engine::Described<AnimatorTriggerSounds> describedAnimator;
const Engine::Described<PlaySoundEcholane> describedPlay;
const Engine::Described<ButtonSound> describedButton;
// ButtonSound inherits everything from PlaySoundEcholane; this requirement for a button is what
// sets it apart.
const Engine::NeedsComponent<ButtonSound, Engine::Button> echolaneNeedsButton;
const Engine::Described<PlaySoundOnCollision> describedCollision;
}  // namespace

void AnimatorTriggerSounds::SoundPreset::Describe(Engine::TypeBuilder<SoundPreset>& type) {
    using Self = SoundPreset;
    type.Fields<&Self::groupName, &Self::variationName, &Self::volume, &Self::overridePitch, &Self::pitch>();
}
void AnimatorTriggerSounds::Describe(Engine::TypeBuilder<AnimatorTriggerSounds>& type) {
    type.Field<&AnimatorTriggerSounds::_sounds>();
    type.Action<&AnimatorTriggerSounds::PlaySound>();
}
void PlaySoundEcholane::Describe(Engine::TypeBuilder<PlaySoundEcholane>& type) {
    using Self = PlaySoundEcholane;
    type.Fields<&Self::_groupName, &Self::_variationType, &Self::_variationName, &Self::_pitch, &Self::_delay>();
    type.Field<&Self::_volume>().Between(0, 1);
    type.Action<&Self::PlaySoundAndForget>();
}
void PlaySoundOnCollision::Describe(Engine::TypeBuilder<PlaySoundOnCollision>& type) { type.Field<&PlaySoundOnCollision::_groupName>(); }

void AnimatorTriggerSounds::PlaySound(int index) {
    // With three entries, 0 to 2 return silently, while -1 and 3 go on to the error.
    if (index >= 0 && index < std::ssize(_sounds)) return;
    Debug::LogError(fmt::format("[AnimatorTriggerSounds] Index out of bounds ({})", GetObject().Name()), this);
}

void PlaySoundOnCollision::OnCollisionEnter(Engine::Collider&, Engine::Collider& other) {
    // Rejected collisions cause neither the warning nor TriggerEvent.
    if (!Filter(other)) return;
    // typeid(*this) gives the dynamic type, so the warning names the subclass if there is one.
    Debug::LogWarning(fmt::format("[{}] Echolane is deactivated by missing define. ({})", Engine::ShortName(typeid(*this)), _groupName), this);
    TriggerEvent();
}

}  // namespace Orvo::Sounds

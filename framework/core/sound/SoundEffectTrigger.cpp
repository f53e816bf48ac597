/*
 * Plays the sound effects that are assigned to the life cycle of an object and to clicks on its
 * button. The event methods pass their event to PlayFor, which plays the matching entries and
 * keeps the handles it gets in _loopingSounds. OnFrame adapts the volume of these sounds to the
 * distance, and OnDisable and OnDestroy stop them.
 */
#include "framework/core/sound/SoundEffectTrigger.h"

#include "engine/draw/Camera.h"
#include "engine/objects/StageObject.h"
#include "engine/types/EnumNames.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/sound/SoundEffectPlayer.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Audio {

void SoundEffectTriggerEvent::Describe(Engine::TypeBuilder<SoundEffectTriggerEvent>& type) {
    type.Field<&SoundEffectTriggerEvent::triggerEvent>();
    type.Field<&SoundEffectTriggerEvent::soundEffect>().Needed();
}

void SoundEffectTrigger::Describe(Engine::TypeBuilder<SoundEffectTrigger>& type) {
    using Self = SoundEffectTrigger;
    type.Fields<&Self::_soundEffects, &Self::_useAttenuation, &Self::_attenuationSource, &Self::_attenuationListener, &Self::_maxDistance,
                &Self::_minDistance, &Self::_attenuationCurve>();
}

void SoundEffectTrigger::OnCreate() {
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &SoundEffectTrigger::OnClicked});
    PlayFor(TriggerEvents::OnAwake);
}

void SoundEffectTrigger::OnDisable() {
    PlayFor(TriggerEvents::OnDisable);
    StopLoopingSounds();
}

void SoundEffectTrigger::OnDestroy() {
    PlayFor(TriggerEvents::OnDestroy);
    // Must come after PlayFor, so that it includes a looping sound that was started for this very
    // event. Nothing else would stop that sound once the trigger is gone.
    StopLoopingSounds();
}

void SoundEffectTrigger::PlayFor(TriggerEvents event) {
    for (const SoundEffectTriggerEvent& entry : _soundEffects) {
        if (entry.triggerEvent != event) continue;
        if (!entry.soundEffect) {
            Debug::LogWarning(fmt::format("[SoundEffectTrigger] SoundEffect is null on StageObject '{}' for TriggerEvent '{}'", GetObject().Path(),
                                          Engine::EnumText(event)),
                              this);
            continue;
        }
        SoundEffectPlayer* player = SoundEffectPlayer::Current();
        if (!player) return;
        // Without playback options only looping sounds return a handle. They start without a fade,
        // so the volume read here is already the full one.
        if (auto handle = player->PlaySound(entry.soundEffect.Get())) _loopingSounds.push_back({*handle, player->GetSoundVolume(*handle)});
    }
}

void SoundEffectTrigger::PlaySoundManual(int index) {
    if (index < 0 || index >= std::ssize(_soundEffects)) {
        return Debug::LogError(fmt::format("[AnimatorTriggerSounds] Index out of bounds ({})", GetObject().Name()), this);
    }
    // The handle isn't kept, so the volume of a loop started here doesn't follow the distance
    // either.
    if (SoundEffectPlayer* player = SoundEffectPlayer::Current()) player->PlaySound(_soundEffects[index].soundEffect.Get());
}

void SoundEffectTrigger::StopLoopingSounds() {
    SoundEffectPlayer* player = SoundEffectPlayer::Current();
    // Empties the list before stopping anything, so a second call, such as from OnDestroy after
    // OnDisable, finds nothing to do. StopSound ignores handles of sounds that have already ended.
    for (const LoopingSound& sound : std::exchange(_loopingSounds, {})) {
        if (player) player->StopSound(sound.id);
    }
}

// Returns nullopt if no listener is set and no camera is active. OnFrame then uses the full
// volume.
std::optional<float> SoundEffectTrigger::DistanceToListener() const {
    const auto& cameras = Engine::Camera::Active();
    const Engine::Transform* listener = _attenuationListener.Get();
    if (!listener && !cameras.empty()) listener = &cameras.front()->GetTransform();
    if (!listener) return std::nullopt;
    const Engine::Transform& source = _attenuationSource ? *_attenuationSource : GetTransform();
    return glm::distance(source.Position(), listener->Position());
}

void SoundEffectTrigger::OnFrame() {
    SoundEffectPlayer* player = _useAttenuation && !_loopingSounds.empty() ? SoundEffectPlayer::Current() : nullptr;
    if (!player) return;
    float loudness = 1;
    if (std::optional<float> distance = DistanceToListener()) {
        float range = _maxDistance - _minDistance;
        // With distances from 1 to 10, a listener at 5.5 gives (5.5 - 1) / 9 = 0.5. Equal
        // distances would divide by zero, so they count as fraction 0.
        float fraction = range == 0 ? 0 : std::clamp((*distance - _minDistance) / range, 0.0f, 1.0f);
        loudness = std::clamp(_attenuationCurve.Evaluate(fraction), 0.0f, 1.0f);
    }
    // Scales the initial volume, not the current one, or the sound would get quieter with each
    // frame. An initial 0.8 at loudness 0.5 gives 0.4 in every frame.
    for (const LoopingSound& sound : _loopingSounds) player->ChangeSoundVolume(sound.id, sound.initialVolume * loudness);
}

}  // namespace Orvo::Audio

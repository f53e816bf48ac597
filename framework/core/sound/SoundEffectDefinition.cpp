/*
 * Describes sound effects to the engine and makes the random choices for playing one: which
 * variation to use and at what pitch. Both draws go through Random::Separately.
 */
#include "framework/core/sound/SoundEffectDefinition.h"

#include "engine/content/KnownNames.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"

namespace Orvo::Audio {

void AudioClipVariation::Describe(Engine::TypeBuilder<AudioClipVariation>& type) {
    type.Field<&AudioClipVariation::clip>().FormerName("AudioClip").Needed();
    type.Field<&AudioClipVariation::volume>().Between(0, 1);
    type.Field<&AudioClipVariation::loop>();
}

void SoundEffectDefinition::Describe(Engine::TypeBuilder<SoundEffectDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&SoundEffectDefinition::_volume>().Between(0, 1);
    type.Fields<&SoundEffectDefinition::_mixerGroup, &SoundEffectDefinition::_pitch>();
    type.Field("variations", &SoundEffectDefinition::_audioClipVariations).FormerName("AudioClipVariations").Needed();
}

const AudioClipVariation* SoundEffectDefinition::PickVariation() const {
    auto count = static_cast<int>(std::ranges::count_if(_audioClipVariations, &AudioClipVariation::IsValid));
    // With fewer than two valid variations there is nothing to choose, so no random number is
    // drawn.
    int skipped = count > 1 ? Engine::Random::Separately([&] { return Engine::Random::Range(0, count); }) : 0;
    for (const AudioClipVariation& variation : _audioClipVariations) {
        // Only valid entries lower the counter. If the second of four entries is invalid and
        // skipped is 1, the third is returned. Without valid entries, the result is null.
        if (variation.IsValid() && skipped-- == 0) return &variation;
    }
    return nullptr;
}

float SoundEffectDefinition::PickPitch() const {
    return Engine::Random::Separately([this] { return Engine::Random::Range(_pitch.x, _pitch.y); });
}

static const Engine::NamesOf<SoundEffectDefinition> sounds("sound", &SoundEffectDefinition::UniqueID);

}  // namespace Orvo::Audio

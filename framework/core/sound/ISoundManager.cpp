/*
 * Forwards static play requests to the current SoundEffectPlayer and drops them silently if there
 * is none, so callers needn't check whether sound is available.
 */
#include "framework/core/sound/ISoundManager.h"

#include "framework/core/game/AGame.h"
#include "framework/core/sound/SoundEffectPlayer.h"

namespace Orvo::Audio {

void ISoundManager::Play(std::string_view name, float volume) {
    if (SoundEffectPlayer* player = name.empty() ? nullptr : SoundEffectPlayer::Current()) player->PlaySound(name, volume);
}

void ISoundManager::Play(SoundEffectDefinition* effect, float volume) {
    if (SoundEffectPlayer* player = effect ? SoundEffectPlayer::Current() : nullptr) player->PlaySound(effect, volume);
}

}  // namespace Orvo::Audio

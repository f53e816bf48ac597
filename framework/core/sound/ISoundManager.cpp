#include "framework/core/sound/ISoundManager.h"

#include "framework/core/game/AGame.h"
#include "framework/core/sound/SoundEffectPlayer.h"

namespace Orvo::Audio {

static SoundEffectPlayer* Player() {
    auto* sounds = Core::AGame::Service<ISoundManager>();
    return sounds ? sounds->GetSoundEffectPlayer() : nullptr;
}

void ISoundManager::Play(std::string_view name, float volume) {
    if (SoundEffectPlayer* player = name.empty() ? nullptr : Player()) player->PlaySound(name, volume);
}

void ISoundManager::Play(SoundEffectDefinition* effect, float volume) {
    if (SoundEffectPlayer* player = effect ? Player() : nullptr) player->PlaySound(effect, volume);
}

}  // namespace Orvo::Audio

/*
 * Turns repeated calls of Start and one call of Stop into a start sound, a loop and an end sound.
 * Stop either ends the loop at once or hands it to a coroutine, which lets it run on before it
 * plays the end sound.
 */
#include "game/level/fight/attachments/WeaponSounds.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/core/sound/ISoundManager.h"

namespace Entities::Level {

using namespace Orvo::Audio;

namespace {

void StopLoop(SoundHandle loop) {
    if (SoundEffectPlayer* player = SoundEffectPlayer::Current()) player->StopSound(loop);
}

// Stops the loop on leaving the scope, also if the coroutine is destroyed while it waits.
struct LoopToStop {
    SoundHandle loop;
    ~LoopToStop() { StopLoop(loop); }
};

// Plays the end sound after the loop sound has ended. Isn't a member of the weapon, because the loop sound continues when the weapon is disabled. If
// cancellation is requested, the end sound isn't played.
Engine::Task<> EndAfterTail(SoundHandle loop, Engine::Ref<SoundEffectDefinition> end, float seconds, bool waitsForLoop,
                            std::stop_token cancellation) {
    {
        // The inner block makes the loop stop before the end sound plays.
        LoopToStop stopping{loop};
        if (seconds > 0) co_await Engine::UnscaledSeconds(seconds);
        if (SoundEffectPlayer* player = waitsForLoop ? SoundEffectPlayer::Current() : nullptr)
            co_await player->StopSoundAfterLoopEnds(loop, cancellation);
    }
    ISoundManager::Play(end.Get());
}

}  // namespace

WeaponSounds::~WeaponSounds() {
    _tail.request_stop();
    if (_loopSound) StopLoop(*_loopSound);
}

void WeaponSounds::Start() {
    // Only the first call after a Stop starts sounds; later ones just count.
    if (!std::exchange(_isActive, true)) {
        _shots = 0;
        _startTime = Engine::Time::UnscaledNow();
        ISoundManager::Play(_config.ShootingStartSound.Get());
        SoundEffectPlayer* player = _config.ShootingLoopSound ? SoundEffectPlayer::Current() : nullptr;
        if (player) _loopSound = player->PlaySound(_config.ShootingLoopSound.Get());
    }
    ++_shots;
}

float WeaponSounds::TailSeconds() const {
    if (!_config.HoldLoopForShotCount) return _config.ShootingLoopExtension;
    auto playedSeconds = static_cast<float>(Engine::Time::UnscaledNow() - _startTime);
    // With 5 shots, 0.2 seconds per shot, an extension of 0.1 and 0.5 seconds played, 4 * 0.2 +
    // 0.1 - 0.5 = 0.4 seconds remain. A negative result means no wait.
    return _secondsPerShot * static_cast<float>(std::max(_shots - 1, 0)) + _config.ShootingLoopExtension - playedSeconds;
}

void WeaponSounds::Stop() {
    if (!std::exchange(_isActive, false) || !_loopSound) return;
    SoundHandle loop = *std::exchange(_loopSound, std::nullopt);
    if (_config.HoldLoopForShotCount || _config.WaitForLoopEndBeforeEndSound) {
        _tail.request_stop();
        // A stop source can't be reset after a request, so the new tail needs a fresh one.
        _tail = {};
        EndAfterTail(loop, _config.ShootingEndSound, TailSeconds(), _config.WaitForLoopEndBeforeEndSound, _tail.get_token());
    } else {
        StopLoop(loop);
        ISoundManager::Play(_config.ShootingEndSound.Get());
    }
}

}  // namespace Entities::Level

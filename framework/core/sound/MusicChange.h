#pragma once

#include "framework/core/sound/PlaybackOptions.h"

namespace Orvo::Audio {

enum class MusicChangeMode { PlaySong = 0, StopMusic = 1, NoChange = 2 };

// A change of the music that designers can define for an event, such as the start of a battle.
class MusicChange {
public:
    static void Describe(Engine::TypeBuilder<MusicChange>& type);

    MusicChange() = default;
    MusicChange(std::string songId, float transitionDuration, bool playFromBeginning)
        : _mode(MusicChangeMode::PlaySong), _songId(std::move(songId)), _transition(transitionDuration, Engine::Ease::Linear),
          _playFromBeginning(playFromBeginning) {}

    void TryApply() const;

private:
    MusicChangeMode _mode = MusicChangeMode::NoChange;
    std::string _songId;
    TransitionParameters _transition{1, Engine::Ease::Linear};
    bool _playFromBeginning = false;
};

}  // namespace Orvo::Audio

#pragma once

#include "framework/core/sound/PlaybackOptions.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"

namespace Engine {
class AudioClip;
}

namespace Orvo::Audio {

// Begins a song, and lets the queue go on at once.
class PlaySongTask : public TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<PlaySongTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    std::string _songId;
    Engine::Ref<Engine::AudioClip> _song;  // names it where there is no id
    TransitionParameters _transitionParameters;
    bool _onlyIfNotAlreadyPlaying = false;
};

}  // namespace Orvo::Audio

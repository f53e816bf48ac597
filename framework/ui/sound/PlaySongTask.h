#pragma once

#include "framework/core/sound/PlaybackOptions.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"

namespace Orvo::Audio {

// Starts a song. The task queue continues immediately.
class PlaySongTask : public TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<PlaySongTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    std::string _songId;
    Engine::Ref<Engine::AudioClip> _song;  // used if _songId is empty
    TransitionParameters _transitionParameters;
    bool _onlyIfNotAlreadyPlaying = false;
};

}  // namespace Orvo::Audio

/*
 * Changes the music as a step of a task queue. The task works out the name of the song, gets the
 * playlist controller from the sound manager and hands it the song with the transition settings.
 * Without a name, a manager or a playlist it ends and leaves the music as it is.
 */
#include "engine/audio/AudioClip.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/PlaybackOptions.h"
#include "framework/core/sound/PlaylistController.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"

namespace Orvo::Audio {

// Starts a song. The task queue continues immediately.
class PlaySongTask : public TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<PlaySongTask>& type) {
        type.Base<AQueueableTask>();
        type.Fields<&PlaySongTask::_song, &PlaySongTask::_transitionParameters, &PlaySongTask::_onlyIfNotAlreadyPlaying>();
        type.Field<&PlaySongTask::_songId>().Names("song");
    }
    Engine::Task<> Execute(std::stop_token) override {
        std::string song = _songId;
        // An id of spaces counts as missing too. The name of the clip then takes its place, or an
        // empty string if there is no clip either.
        if (Core::StringExtensions::IsNullEmptyOrWhitespace(song)) song = _song ? _song->Name() : "";
        auto* sounds = Core::AGame::Service<ISoundManager>();
        PlaylistController* playlist = sounds ? sounds->GetPlaylistController() : nullptr;
        if (song.empty() || !playlist) co_return;
        const PlaylistItem* current = playlist->CurrentPlaylistItem();
        // Compares the resolved name, so the check also works for a song that is given by its
        // clip.
        if (_onlyIfNotAlreadyPlaying && current && current->Id() == song) co_return;
        playlist->PlaySong(song, PlaybackOptions{.TransitionParams = _transitionParameters});
    }

private:
    std::string _songId;
    Engine::Ref<Engine::AudioClip> _song;  // used if _songId is empty
    TransitionParameters _transitionParameters;
    bool _onlyIfNotAlreadyPlaying = false;
};

}  // namespace Orvo::Audio

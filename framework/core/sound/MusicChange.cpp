/*
 * Turns the designers' settings into a call to the playlist, or does nothing if there is no sound
 * service or playlist.
 */
#include "framework/core/sound/MusicChange.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/PlaylistController.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Audio {

void MusicChange::Describe(Engine::TypeBuilder<MusicChange>& type) {
    type.Fields<&MusicChange::_mode, &MusicChange::_transition, &MusicChange::_playFromBeginning>();
    type.Field<&MusicChange::_songId>().Names("song");
}

void MusicChange::TryApply() const {
    if (_mode == MusicChangeMode::NoChange) return;
    auto* sounds = Core::AGame::Service<ISoundManager>();
    PlaylistController* playlist = sounds ? sounds->GetPlaylistController() : nullptr;
    if (!playlist) return;
    // The last value is IgnoreTimescale, so the music also changes while the game is paused.
    PlaybackOptions options{_transition, _playFromBeginning, true};
    // A blank ID is skipped here, because PlaySong would log an error for it.
    if (_mode == MusicChangeMode::StopMusic) playlist->Stop(options);
    else if (!Core::StringExtensions::IsNullEmptyOrWhitespace(_songId)) playlist->PlaySong(_songId, options);
}

}  // namespace Orvo::Audio

#pragma once

#include <filesystem>

namespace Engine {

// The audio output of the whole game.
class Audio {
public:
    // If true, only sources with IgnoresPause continue to play.
    static inline bool IsPaused = false;
    // If true, all sources are paused, for example while an ad is shown.
    static inline bool IsMuted = false;

    // Opens the audio output of the device. If there is none, as in tests, clips play silently and take the same time.
    static void Open();
    // Writes all sounds to a file instead of playing them. The recording follows the game's time, even if frames take longer to draw.
    static void Record(const std::filesystem::path& file);
    static void Close();

    // Updates all sounds. Must be called once per frame.
    static void Update(float seconds);
    // Pauses all sounds when the game goes to the background, and resumes them when it returns.
    static void Suspend(bool suspended);

private:
    // Opens the output again if it was lost, for example because a headset was removed or the sound server has restarted.
    static void RestoreOutput(float seconds);
    static void ReleaseVoices();
};

}  // namespace Engine

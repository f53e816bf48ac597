#pragma once

#include <filesystem>

namespace Engine {

// All that is heard, as a whole.
class Audio {
public:
    // The game holds its breath: only sources that ignore it go on.
    static inline bool IsPaused = false;

    // Takes the machine's loudspeakers. Without them, as in a test, everything plays in silence and takes the same time.
    static void Open();
    // Takes a file in their place. It hears the game's own time, however long its frames take.
    static void Record(const std::filesystem::path& file);
    static void Close();

    // The frame calls it.
    static void Update(float seconds);
    // Mutes all sounds while the game is in the background.
    static void Suspend(bool suspended);
};

}  // namespace Engine

#pragma once

namespace Engine {

// All that is heard, as a whole. The host follows where it can play sound.
class Audio {
public:
    static inline bool IsPaused = false;
};

}  // namespace Engine

#pragma once

#include "engine/callbacks/Signal.h"

namespace Engine {

// The running program. Whoever hosts it calls Frame over and over; a host may be a window, a test or a benchmark. There
// is one at a time, and its end is the end of everything in it.
class Application {
public:
    Application();
    ~Application();
    Application(const Application&) = delete;

    // One frame: time; fixed steps (hooks, tasks, contacts, tasks after physics); update (start hooks, frame hooks,
    // tasks, tweens); late update (hooks, tasks); drawing; end of frame (tasks); destruction.
    void Frame(double seconds);

    // To the background and back again.
    static void Pause(bool paused);

    static bool IsPlaying();
    // The game ends after this frame, when the quit hooks have run.
    static void Quit();
    static void Quit(int status) {
        ExitStatus = status;
        Quit();
    }
    bool HasQuit() const;
    // What the program tells whoever started it; 0 when all is well.
    static inline int ExitStatus = 0;

    // Around the opening of the first scene. Listeners may be added while the program itself starts, and stay.
    static Signal<>& BeforeFirstScene();
    static Signal<>& AfterFirstScene();

    // What the game runs on, as its host names it.
    static inline std::string Platform = "LinuxPlayer";

    // Whether somebody sits before the screen who could press a button.
    static inline bool HasPlayer = true;

    // When all has moved and the frame can be shown.
    static Signal<>& Drawing();

    // What the game asked of the device; the host follows where it can.
    static inline int TargetFrameRate = 60;
    static inline int QualityLevel = 1;  // 0 spares the device, 1 looks best
    static inline bool RunInBackground = false;
    static inline bool SleepAllowed = true;
};

}  // namespace Engine

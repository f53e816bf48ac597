#pragma once

#include "engine/callbacks/Signal.h"

namespace Engine {

// Exists while something must be finished before the game ends or is suspended, such as an upload of progress. The game waits for it for a few
// seconds.
class WorkBeforeExit {
public:
    WorkBeforeExit() { ++_underWay; }
    ~WorkBeforeExit() { --_underWay; }
    WorkBeforeExit(const WorkBeforeExit&) = delete;
    static bool IsAnyLeft() { return _underWay > 0; }

private:
    static inline int _underWay = 0;
};

// The running program. Its host calls Frame repeatedly; a host can be a window, a test or a benchmark. Only one can exist at a time. Its destructor
// destroys all objects of the game.
class Application {
public:
    Application();
    ~Application();
    Application(const Application&) = delete;

    // Runs one frame in this order: clocks; OnStart of new components; fixed steps (each with OnFixedStep, tasks, tweens, contacts, and tasks after
    // physics); update (OnStart, OnFrame, tasks, tweens); late update (OnStart, OnLateFrame, tasks, tweens); OnStart of the newest
    // components; destruction of objects; tasks; drawing; tasks at the end of the frame; release of memory.
    void Frame(double seconds);

    // Notifies the game that it goes to the background, or that it returns. Called by the host.
    static void Pause(bool paused);
    static bool IsPaused();

    static bool IsPlaying();
    // Ends the game after this frame. If a WorkBeforeExit exists, the game's time stops until that work is finished, but at most for five seconds. Then the quit
    // hooks are called.
    static void Quit();
    static void Quit(int status) {
        ExitStatus = status;
        Quit();
    }
    static bool IsQuitting();
    bool HasQuit() const;
    // The exit code of the process; 0 means success.
    static inline int ExitStatus = 0;

    // Dispatched before and after the first scene is opened. Listeners can be added before the application exists, and are never removed
    // automatically.
    static Signal<>& BeforeFirstScene();
    static Signal<>& AfterFirstScene();

    // The name of the platform, set by the host.
    static inline std::string Platform = "LinuxPlayer";

    // False if no player is there to press buttons, for example in simulations.
    static inline bool HasPlayer = true;

    // Dispatched after the update, when the frame can be drawn.
    static Signal<>& Drawing();

    // Settings that the game requests from the device. The host applies those that it supports.
    static inline int TargetFrameRate = 60;
    static inline int QualityLevel = 1;          // 0 is the fastest, 1 the most beautiful
    static inline bool RunInBackground = false;  // if true, sounds continue in the background
    static inline bool SleepAllowed = true;
};

}  // namespace Engine

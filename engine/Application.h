#pragma once

#include "engine/callbacks/Signal.h"

namespace Engine {

// Something that has to be finished before the game ends or the device puts it to sleep, such as sending what the player has done. It gets some
// seconds for that.
class Errand {
public:
    Errand() { ++_underWay; }
    ~Errand() { --_underWay; }
    Errand(const Errand&) = delete;
    static bool AnyLeft() { return _underWay > 0; }

private:
    static inline int _underWay = 0;
};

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
    // The game ends after this frame, when the quit hooks have run. Where there are errands it stands still until they are done.
    static void Quit();
    static void Quit(int status) {
        ExitStatus = status;
        Quit();
    }
    static bool IsQuitting();
    bool HasQuit() const;
    // The exit code of the process; 0 means success.
    static inline int ExitStatus = 0;

    // Around the opening of the first scene. Listeners may be added while the program itself starts, and stay.
    static Signal<>& BeforeFirstScene();
    static Signal<>& AfterFirstScene();

    // The name of the platform, set by the host.
    static inline std::string Platform = "LinuxPlayer";

    // Whether somebody sits before the screen who could press a button.
    static inline bool HasPlayer = true;

    // When all has moved and the frame can be shown.
    static Signal<>& Drawing();

    // Settings that the game requests from the device. The host applies those that it supports.
    static inline int TargetFrameRate = 60;
    static inline int QualityLevel = 1;  // 0 is the fastest, 1 looks best
    static inline bool RunInBackground = false;
    static inline bool SleepAllowed = true;
};

}  // namespace Engine

#pragma once

#include "app/IWorkshop.h"
#include "engine/callbacks/Subscriptions.h"
#include "engine/draw/gpu/Target.h"

namespace App {

// Returns the CPU time of this thread, which hardly depends on other programs.
double CpuMilliseconds();

// Draws each frame as a window would, and prints the frames for which the CPU needs longer than a limit, with the place in the game.
// tools/long-frames uses it to count their instructions.
class LongFrames final : public StandIn {
public:
    explicit LongFrames(int milliseconds) : _limit(milliseconds) {}
    void Start() override;

    // Excludes the work of an automatic player from the measurement while it exists.
    class Aside {
    public:
        Aside();
        ~Aside();
        Aside(const Aside&) = delete;

    private:
        double _start;
    };

private:
    void OnDrawing();

    double _limit;       // in milliseconds
    static inline double _begin = 0;  // the CPU time at the beginning of the current frame, in milliseconds
    Engine::Gpu::Target _screen;
    Engine::Subscriptions _heard;
};

}  // namespace App

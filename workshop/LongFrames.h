#pragma once

#include <functional>

#include "app/IWorkshop.h"
#include "engine/callbacks/Subscriptions.h"
#include "engine/draw/gpu/Target.h"

namespace App {

// Returns the CPU time of this thread, which hardly depends on other programs.
double CpuMilliseconds();

// Finds the frames that take too long on a phone. Draws each frame as a window would, and prints those for which the CPU needs longer than a limit. A
// phone needs a whole frame for this work, so the game's clock advances by a 60th of a second meanwhile. tools/long-frames counts the instructions.
class LongFrames final : public StandIn {
public:
    // With isQuick, the game runs at a third of its frame rate after the start. This is enough for windows and screens, whose long frames don't repeat.
    LongFrames(int milliseconds, bool isQuick) : _limit(milliseconds), _isQuick(isQuick) {}
    void Start() override;

    // Runs work of an automatic player, which is excluded from the measurement. tools/long-frames looks for the name of this function.
    [[gnu::noinline]] static void RunUncounted(const std::function<void()>& work);

private:
    void OnDrawing();
    double SecondsInFrame() const;

    double _limit;  // in milliseconds
    bool _isQuick;
    double _frameAt = 0;              // the beginning of the current frame on a phone, in seconds
    static inline double _begin = 0;  // the CPU time at the beginning of the current frame, in milliseconds
    Engine::Gpu::Target _screen;
    Engine::Subscriptions _subscriptions;
};

}  // namespace App

#pragma once

#include <functional>

#include "app/IWorkshop.h"
#include "engine/callbacks/Subscriptions.h"
#include "engine/draw/gpu/Target.h"

namespace App {

// Finds the frames that take too long on a phone. Draws each frame as a window would, and prints those that need too many instructions. valgrind counts
// the instructions. They are also the game's clock: the phone needs a whole frame for 25 million. So the speed of this machine has no effect.
class LongFrames final : public AutomaticPlayer {
public:
    // valgrindLog is the file descriptor of a pipe with valgrind's messages; see tools/long-frames. With isQuick, the game runs at a third of its frame
    // rate after the start. This is enough for windows and screens, whose long frames don't repeat.
    LongFrames(int valgrindLog, bool isQuick) : _isQuick(isQuick) { _valgrindLog = valgrindLog; }
    void Start() override;

    // Runs work of an automatic player, which is excluded from the measurement. tools/long-frames looks for the name of this function.
    [[gnu::noinline]] static void RunUncounted(const std::function<void()>& work);

private:
    void OnDrawing();
    // Returns the number of instructions since the beginning of the frame, or 0 outside of valgrind.
    static double CountInstructions();
    static double SecondsInFrame();

    bool _isQuick;
    double _frameAt = 0;  // the beginning of the current frame on a phone, in seconds
    static inline int _valgrindLog = -1;
    static inline double _uncounted = 0;  // instructions of RunUncounted in the current frame
    Engine::Gpu::Target _screen;
    Engine::Subscriptions _subscriptions;
};

}  // namespace App

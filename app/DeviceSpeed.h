#pragma once

namespace App {

// Switches to the simpler picture if this device draws too slowly, unless the player has chosen the quality.
class DeviceSpeed {
public:
    // Takes how long each frame took that the player saw, in seconds.
    void Measure(double frame);

private:
    static constexpr double Start = 3;  // seconds in which the game mostly loads
    static constexpr double Block = 3;  // seconds of which the mean counts
    static constexpr double End = 60;   // then it is fast enough
    static constexpr double FewestFrames = 20;  // a second

    double _played = 0;
    double _blockBegan = Start;
    int _frames = 0;
};

}  // namespace App

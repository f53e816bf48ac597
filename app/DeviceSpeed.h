#pragma once

namespace App {

// Lowers the picture quality if this device draws too slowly, unless the player has chosen the quality.
class DeviceSpeed {
public:
    // Must be called once for each visible frame. frame is its duration in seconds.
    void Measure(double frame);

private:
    static constexpr double IgnoredSeconds = 3;    // after the start, because the game is usually loading then
    static constexpr double MeasuredSeconds = 6;   // time over which the mean is calculated. Loading a battle takes less
    static constexpr double LowestFrameRate = 20;  // the lowest acceptable frame rate, in frames per second

    double _played = 0;
    double _measureStart = IgnoredSeconds;
    int _frames = 0;
};

}  // namespace App

#pragma once

#include <vector>

#include "engine/input/Pointer.h"
#include "engine/objects/Component.h"

namespace Orvo::External {

// Calculates the average frame rate of the last frames, in real time.
class FPSCounter : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FPSCounter>& type);
    int AverageFPS() const { return _averageFPS; }
    int HighestFPS() const { return _highestFPS; }
    int LowestFPS() const { return _lowestFPS; }

protected:
    void OnFrame() override;

private:
    int _frameRange = 60;
    std::vector<int> _rates;  // the frame rates of the last frames; the newest one replaces the oldest
    std::size_t _next = 0;
    int _averageFPS = 0;
    int _highestFPS = 0;
    int _lowestFPS = 0;
};

// Shows the frame rate that the FPSCounter on its object has calculated. The display moves away from the pointer.
class FPSDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FPSDisplay>& type);

protected:
    void OnFrame() override;

private:
    void Jump();
    Engine::Ref<Engine::Text> _text;
    double _nextUpdate = 0;
};

}  // namespace Orvo::External
